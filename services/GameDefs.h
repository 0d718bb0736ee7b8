#pragma once
// The client's tunables: delays, thresholds, default volumes, addresses of pages and templates. Their values are in the
// asset "game-defs.SO_GameDefs.json"; whatever it leaves out has the default below.
//
//     const float delay = SO_GameDefs::Current().DELAY_BEFORE_VICTORY_SCREEN;
#include "ZorvikCore/Vectors.h"
#include "engine/assets/Assets.h"
#include "engine/draw/Color.h"

namespace data
{
struct Family;
}

enum class ActionCamStyles : std::int32_t
{
    SlowZoom,
    Cinematic,
    None
};

// Selects the texts that float up from units that are hit or healed.
enum class BattleFloatyEnableFlags : std::int32_t // bits
{
    None = 0,
    Regular = 1,
    Critical = 2,
    ElementalAdvantage = 4,
    Ability = 8,
    Heal = 16
};

constexpr bool HasFlag(BattleFloatyEnableFlags flags, BattleFloatyEnableFlags flag)
{
    return (static_cast<int>(flags) & static_cast<int>(flag)) != 0;
}

// Times are in seconds.
struct CamDefs
{
    RECORD(CamDefs)

    float LEVEL_START_CAMERA_LERP_TIME = 3;
    bool ACTION_CAM_LERP_IN = true;
    bool ACTION_CAM_LERP_OUT = true;
    bool ACTION_CAM_HIDE_HP = true;
    ActionCamStyles ACTION_CAM_STYLE = ActionCamStyles::Cinematic;
    float ACTION_CAM_DUR = 4;
    float ACTION_CAM_ZOOM_DIST = 3;
    Vec3 ACTION_CAM_SWIVEL_OFFSET{0, 5, -5};
    float ACTION_CAM_SWIVEL_ARC = 55; // degrees
    float ACTION_CAM_SWIVEL_DELTA = 20;
    float ACTION_CAM_MIN_CAST_EXTENSION = 0.1f;
    float ACTION_CAM_MIN_SLO_EXTENSION = 0.2f;
    float CAMERA_TRANSITION_DURATION = 0.45f;
    float HERO_FOCUS_MAP_BOUNDS_PADDING = 0.5f;
    Vec3 HERO_FOCUS_POS_OFFSET{-1.4f, 9, -6.75f};
    Vec3 HERO_FOCUS_LOOKAT_OFFSET{-1.4f, 0, -0.5f};
    float HERO_FOCUS_MAX_LOOKAT_X_DELTA = 1.3f;
    float HERO_FOCUS_TRANSITION_BASE = 0.3f;
    float HERO_FOCUS_TRANSITION_DISTANCE_MODIFIER_RANGE = 8;
    float HERO_FOCUS_TRANSITION_DISTANCE_MODIFIER_AMOUNT = 0.55f;
    float HERO_SELECTION_BUFFER_BOT = 1.6f;
    float HERO_SELECTION_BUFFER_TOP = 2.5f;
    float HERO_SELECTION_BUFFER_HORIZONTAL = 1.65f;
};

struct PathPreviewDefs
{
    RECORD(PathPreviewDefs)

    float PATH_HALF_WIDTH = 0.13f;
    float CAP_SIZE_GROUND = 0.1f;
    float CAP_SIZE_AIR = 0.1f;
    float ARROW_LENGTH_AIR = 0.5f;
    float ARROW_SPACING_AIR = 1.1f;
    float ARROW_SCROLL_SPEED_AIR = 0.4f;
    float ARROW_LENGTH_GROUND = 1.2f;
    float ARROW_SPACING_GROUND = 0.6f;
    float ARROW_SCROLL_SPEED_GROUND = 0.4f;
    float INVISIBILITY_REVEAL_RANGE = 1;
    float SECONDS_UNTIL_INITIAL_WAVE = 5;
};

// Nothing reads these values: the simulation has its own, SO_SimDefs.
struct SimulationDefs
{
    RECORD(SimulationDefs)

    float COUNTER_STRONG_MULT = 1.2f;
    float COUNTER_WEAK_MULT = 0.8f;
    float ARMOR_DILUTION_VALUE = 1250;
    float STALL_DISTANCE = 1;
    float HERO_REDEPLOY_COST_MULTIPLIER = 0.1f;
    float PVP_HERO_REDEPLOY_COST_MULTIPLIER = 0;
    int HERO_REDEPLOY_COST_MAX = 99;
    float HERO_DEPLOY_TIMER = 0.1f;
    float HERO_DEPLOY_ACTION_DURATION = 0.5f;
};

struct BattleDefs : engine::Asset
{
    RECORD(BattleDefs)

    int CONTEXT_MENU_HIDE_DELAY_MS = 500;
    CamDefs Camera;
    PathPreviewDefs PathPreview;
    SimulationDefs SimDefs;

    // The paths of enemies.
    float LEVEL_START_PATH_VISUAL_TIME = 1.5f;
    float PATH_VISUAL_FORECAST_TIME = 4;
    int PATH_VISUAL_PULSE_COUNT = 3;
    float PATH_VISUAL_PULSE_INTERVAL = 0.4f;
    float AIR_PATH_VISUAL_PULSE_INTERVAL = 0.4f;
    int AIR_PATH_VISUAL_PULSE_COUNT = 2;
    float PATH_VISUAL_TRAVEL_SPEED = 4.7f;
    float PATH_OFFSET_VARIANCE = 0.46f;

    // Placing heroes. Templates are addresses.
    float DEPLOY_DRAG_FINGER_OFFSET = 0.3f;
    float HERO_SUMMON_STICKINESS = 0.5f;
    std::string PLACEMENT_CELL_TEMPLATE;
    std::string TARGETING_CELL_TEMPLATE;
    bool SORT_HEROES_PURELY_BY_COST = true;
    BattleFloatyEnableFlags BATTLE_FLOATY_ENABLE_FLAGS = BattleFloatyEnableFlags::None;

    float DELAY_BEFORE_VICTORY_SCREEN = 0.5f;
    float DELAY_BEFORE_DEFEAT_SCREEN = 0.5f;
    float DELAY_BEFORE_WAITING_FOR_BATTLE_END = 0.5f;
    float DELAY_BEFORE_NEW_HERO_DISPLAY = 1;
    float DELAY_BEFORE_HERO_REWARDS_PREVIEW = 1;
    float INVISIBILITY_REVEAL_RANGE = 1;

    float TUTORIAL_DIALOGUE_SCROLL_DELAY = 0.025f; // seconds for each letter
    float TUTORIAL_CONTINGENCY_REFRACTORY_PERIOD = 5;
    std::string TUTORIAL_AUTO_ARGS;
    std::vector<std::string> OVERRIDING_SUMMON_CURRENCIES;
    int DISABLE_CONTINGENCIES_AT_UNSPAWNED_COUNT = 1;

    std::string ENEMY_GOAL_VISUAL;
    std::string SPAWNPOINT_VISUAL;
    std::string DEBUG_DAMAGE_BOX_VISUAL;
    std::string DEBUG_DAMAGE_RADIUS_VISUAL;
    std::string GREYSCALE_MATERIAL; // not used: the cards' template names its material
    std::string PATH_PREVIEW;
    std::string ENEMY_OVERHEAD_UI;
    std::string OPPONENT_OVERHEAD_UI;
    std::string HERO_OVERHEAD_UI;
};

struct SO_GameDefs : BattleDefs
{
    RECORD(SO_GameDefs)

    // Returns the loaded values, or the defaults before they are loaded.
    static const SO_GameDefs& Current();

    std::string FORUM_URL;
    std::string SUPPORT_URL;
    std::string DELETE_ACCOUNT_URL;

    int STORE_MAX_POPUP_OFFERS = 0;
    std::string STORE_POPUP_CONDITION;
    std::string STORE_IGNORES_LIVE_REFRESHES_UNTIL_TUTORIAL;
    int STORE_NOTIFY_INTERVAL_MINUTES = 0;
    int ALL_DUNGEONS_UNLOCKED_FOR_NEW_ACCOUNT_HOURS = 0;
    float DELAY_AFTER_ABILITY_USAGE = 1.25f;
    bool TUTORIAL_RESTORE_IS_FORCED = false;
    float FORCED_DEBUG_LATENCY_SECONDS = 0;

    int NETWORK_HEALTH_LATENCY_THRESHOLD = 3000; // milliseconds
    int NETWORK_HEALTH_RECALL_EVENTS = 10;
    float NETWORK_HEALTH_UPDATE_INTERVAL = 5;
    Color NETWORK_HEALTH_ENABLED_COLOR{1, 1, 1, 1};
    Color NETWORK_HEALTH_DISABLED_COLOR{0.5f, 0.5f, 0.5f, 1};

    Color CHAT_USER_COLOR{5, 16, 25, 1};
    Color CHAT_LOCAL_USER_COLOR{26, 43, 58, 1};
    std::vector<int> CHAT_MESSAGE_REFRESH_RATE{5, 5, 5, 5, 5, 10, 30};
    int CHAT_MAXIMUM_REPORTS_PER_5_MINUTES = 5;
    float CHAT_HYPERLINK_CLICKABLE_DISTANCE = 1.5f;

    float DefaultMusicVolume = 0.8f; // from 0 to 1
    float DefaultSfxVolume = 1;

    bool mainMenuShowLevelOption = true;
    bool mainMenuShowHomeOption = true;
    bool mainMenuShowHeroViewerOption = true;
    bool mainMenuShowBarracksOption = true;
    bool mainMenuShowDebugOption = true;
    bool showFullCampaignMapFlow = true;
    bool mapScreenShowLevelList = true;
    bool mapScreenShowNodeInfo = true;
    bool levelShowDebugCurrencyButton = true;

    // The dungeons open after this many levels of this campaign.
    std::string DungeonUnlockReqCampaignId = "campaign_01";
    int DungeonUnlockReqLevelCompleted = 10;
    bool directLoadIntoLevel1 = false;
    std::string firstLevelId = "campaign_01_01";

    // The lowest chances at which a reward is tagged as common, uncommon or rare.
    float CommonRewardsLowestChance = 0.4f;
    float UncommonRewardsLowestChance = 0.25f;
    float RareRewardsLowestChance = 0.1f;
    bool DebugShowExactChanceInLootTag = false;

    bool ShowDownloadDebugOverlay = false;
    bool ShowStartupOverlay = true;
    std::int64_t SlowDownloadThresholdInBytesPerSec = 256000;
    int RecommendedDiskSpaceInMb = 1024;
    float LoadingSpinnerDelayInSecs = 1;
    float ShopOfferCooldownInSecs = 60;
    std::string DefaultAvatarHeroID = "human_infantryman";
    int MailboxRefreshFastIntervalInSeconds = 60;
    int MailboxRefreshSlowIntervalInSeconds = 300;
    bool ShowPvpReconnectAtLaunch = false;
    float LowHealthWarningPercentageThreshold = 0.33f; // from 0 to 1
    float PlayerInfoCacheInvalidationDelayInSecs = 300;
};

// Lets GameDataService return SO_GameDefs in the same way as data sets.
const data::Family& FamilyOf(const SO_GameDefs*);
