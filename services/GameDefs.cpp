#include "services/GameDefs.h"
#include "KeltoGameDataTypes/runtime/GameDataService.h"
#include "toolkit/ResourceCache.h"
#include "toolkit/StartupManager.h"

REFLECT_ENUM(ActionCamStyles, SlowZoom, Cinematic, None)
REFLECT_ENUM(BattleFloatyEnableFlags, None, Regular, Critical, ElementalAdvantage, Ability, Heal)

REFLECT(CamDefs, void, Field(LEVEL_START_CAMERA_LERP_TIME), Field(ACTION_CAM_LERP_IN), Field(ACTION_CAM_LERP_OUT),
        Field(ACTION_CAM_HIDE_HP), Field(ACTION_CAM_STYLE), Field(ACTION_CAM_DUR), Field(ACTION_CAM_ZOOM_DIST),
        Field(ACTION_CAM_SWIVEL_OFFSET), Field(ACTION_CAM_SWIVEL_ARC), Field(ACTION_CAM_SWIVEL_DELTA),
        Field(ACTION_CAM_MIN_CAST_EXTENSION), Field(ACTION_CAM_MIN_SLO_EXTENSION), Field(CAMERA_TRANSITION_DURATION),
        Field(HERO_FOCUS_MAP_BOUNDS_PADDING), Field(HERO_FOCUS_POS_OFFSET), Field(HERO_FOCUS_LOOKAT_OFFSET),
        Field(HERO_FOCUS_MAX_LOOKAT_X_DELTA), Field(HERO_FOCUS_TRANSITION_BASE),
        Field(HERO_FOCUS_TRANSITION_DISTANCE_MODIFIER_RANGE), Field(HERO_FOCUS_TRANSITION_DISTANCE_MODIFIER_AMOUNT),
        Field(HERO_SELECTION_BUFFER_BOT), Field(HERO_SELECTION_BUFFER_TOP), Field(HERO_SELECTION_BUFFER_HORIZONTAL))

REFLECT(PathPreviewDefs, void, Field(PATH_HALF_WIDTH), Field(CAP_SIZE_GROUND), Field(CAP_SIZE_AIR),
        Field(ARROW_LENGTH_AIR), Field(ARROW_SPACING_AIR), Field(ARROW_SCROLL_SPEED_AIR), Field(ARROW_LENGTH_GROUND),
        Field(ARROW_SPACING_GROUND), Field(ARROW_SCROLL_SPEED_GROUND), Field(INVISIBILITY_REVEAL_RANGE),
        Field(SECONDS_UNTIL_INITIAL_WAVE))

REFLECT(SimulationDefs, void, Field(COUNTER_STRONG_MULT), Field(COUNTER_WEAK_MULT), Field(ARMOR_DILUTION_VALUE),
        Field(STALL_DISTANCE), Field(HERO_REDEPLOY_COST_MULTIPLIER), Field(PVP_HERO_REDEPLOY_COST_MULTIPLIER),
        Field(HERO_REDEPLOY_COST_MAX), Field(HERO_DEPLOY_TIMER), Field(HERO_DEPLOY_ACTION_DURATION))

REFLECT(BattleDefs, void, Field(CONTEXT_MENU_HIDE_DELAY_MS), Field(Camera), Field(PathPreview), Field(SimDefs),
        Field(LEVEL_START_PATH_VISUAL_TIME), Field(PATH_VISUAL_FORECAST_TIME), Field(PATH_VISUAL_PULSE_COUNT),
        Field(PATH_VISUAL_PULSE_INTERVAL), Field(AIR_PATH_VISUAL_PULSE_INTERVAL), Field(AIR_PATH_VISUAL_PULSE_COUNT),
        Field(PATH_VISUAL_TRAVEL_SPEED), Field(PATH_OFFSET_VARIANCE), Field(DEPLOY_DRAG_FINGER_OFFSET),
        Field(HERO_SUMMON_STICKINESS), Field(PLACEMENT_CELL_TEMPLATE), Field(TARGETING_CELL_TEMPLATE),
        Field(SORT_HEROES_PURELY_BY_COST), Field(BATTLE_FLOATY_ENABLE_FLAGS), Field(DELAY_BEFORE_VICTORY_SCREEN),
        Field(DELAY_BEFORE_DEFEAT_SCREEN), Field(DELAY_BEFORE_WAITING_FOR_BATTLE_END),
        Field(DELAY_BEFORE_NEW_HERO_DISPLAY), Field(DELAY_BEFORE_HERO_REWARDS_PREVIEW),
        Field(INVISIBILITY_REVEAL_RANGE), Field(TUTORIAL_DIALOGUE_SCROLL_DELAY),
        Field(TUTORIAL_CONTINGENCY_REFRACTORY_PERIOD), Field(TUTORIAL_AUTO_ARGS), Field(OVERRIDING_SUMMON_CURRENCIES),
        Field(DISABLE_CONTINGENCIES_AT_UNSPAWNED_COUNT), Field(ENEMY_GOAL_VISUAL), Field(SPAWNPOINT_VISUAL),
        Field(DEBUG_DAMAGE_BOX_VISUAL), Field(DEBUG_DAMAGE_RADIUS_VISUAL), Field(GREYSCALE_MATERIAL),
        Field(PATH_PREVIEW), Field(ENEMY_OVERHEAD_UI), Field(OPPONENT_OVERHEAD_UI), Field(HERO_OVERHEAD_UI))

REFLECT(SO_GameDefs, BattleDefs, Field(FORUM_URL), Field(SUPPORT_URL), Field(DELETE_ACCOUNT_URL),
        Field(STORE_MAX_POPUP_OFFERS), Field(STORE_POPUP_CONDITION), Field(STORE_IGNORES_LIVE_REFRESHES_UNTIL_TUTORIAL),
        Field(STORE_NOTIFY_INTERVAL_MINUTES), Field(ALL_DUNGEONS_UNLOCKED_FOR_NEW_ACCOUNT_HOURS),
        Field(DELAY_AFTER_ABILITY_USAGE), Field(TUTORIAL_RESTORE_IS_FORCED), Field(FORCED_DEBUG_LATENCY_SECONDS),
        Field(NETWORK_HEALTH_LATENCY_THRESHOLD), Field(NETWORK_HEALTH_RECALL_EVENTS),
        Field(NETWORK_HEALTH_UPDATE_INTERVAL), Field(NETWORK_HEALTH_ENABLED_COLOR),
        Field(NETWORK_HEALTH_DISABLED_COLOR), Field(CHAT_USER_COLOR), Field(CHAT_LOCAL_USER_COLOR),
        Field(CHAT_MESSAGE_REFRESH_RATE), Field(CHAT_MAXIMUM_REPORTS_PER_5_MINUTES),
        Field(CHAT_HYPERLINK_CLICKABLE_DISTANCE), Field(DefaultMusicVolume), Field(DefaultSfxVolume),
        Field(mainMenuShowLevelOption), Field(mainMenuShowHomeOption), Field(mainMenuShowHeroViewerOption),
        Field(mainMenuShowBarracksOption), Field(mainMenuShowDebugOption), Field(showFullCampaignMapFlow),
        Field(mapScreenShowLevelList), Field(mapScreenShowNodeInfo), Field(levelShowDebugCurrencyButton),
        Field(DungeonUnlockReqCampaignId), Field(DungeonUnlockReqLevelCompleted), Field(directLoadIntoLevel1),
        Field(firstLevelId), Field(CommonRewardsLowestChance), Field(UncommonRewardsLowestChance),
        Field(RareRewardsLowestChance), Field(DebugShowExactChanceInLootTag), Field(ShowDownloadDebugOverlay),
        Field(ShowStartupOverlay), Field(SlowDownloadThresholdInBytesPerSec), Field(RecommendedDiskSpaceInMb),
        Field(LoadingSpinnerDelayInSecs), Field(ShopOfferCooldownInSecs), Field(DefaultAvatarHeroID),
        Field(MailboxRefreshFastIntervalInSeconds), Field(MailboxRefreshSlowIntervalInSeconds),
        Field(ShowPvpReconnectAtLaunch), Field(LowHealthWarningPercentageThreshold),
        Field(PlayerInfoCacheInvalidationDelayInSecs))

static const bool registered = engine::Assets::RegisterRecord<SO_GameDefs>();

const data::Family& FamilyOf(const SO_GameDefs*)
{
    static const data::Family family{"GameDefs", nullptr}; // comes from an asset, not from a file of rows
    return family;
}

const SO_GameDefs& SO_GameDefs::Current()
{
    static const SO_GameDefs defaults;
    const auto* gameData = ServicesManager::Get<GameDataService>();
    const auto* loaded = gameData ? gameData->GetResource<SO_GameDefs>(false) : nullptr;
    return loaded ? *loaded : defaults;
}

static Task<TaskResult> LoadGameDefs()
{
    auto asset = The<ResourceCache>().LoadAssetToGroup<SO_GameDefs>("game-defs", "game_data");
    const bool isLoaded = co_await The<GameDataService>().LoadSOResource<SO_GameDefs>(std::move(asset));
    co_return isLoaded ? TaskResult::Success() : TaskResult::Failure("GameDefs", TaskResult::criticalAsset);
}

static const StartStep step{"GameDefs", &LoadGameDefs, {.after = {"GameData"}}};
