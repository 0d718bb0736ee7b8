#include "sample/login/SampleLogin.h"
#include "ZorvikCore/WebRequestSender.h"
#include "engine/scene/Engine.h"
#include "net/ConnectionEvents.h"
#include "sample/game_server/SampleGameServer.h"
#include "services/Mark.h"
#include "services/above/CollectibleEvents.h"
#include "services/equipment/EquipmentInstance.h"
#include "services/heroes/Hero.h"
#include "shell/Settings.h"
#include "toolkit/StartupManager.h"
#include <nlohmann/json.hpp>

using namespace net;

// With the engine, it stays when the game starts again, and so does what the player has won.
struct LocalServer : engine::EnginePart
{
    SampleGameServer server{Settings::Current().DataFolder};
    void OnStep(engine::Step) override {}
};

SampleLogin::SampleLogin()
{
    ServicesManager::Share<ILogin>(this);
    ServicesManager::Share<ICollectibles>(this);
    StartingNewSession::RegisterListener<&SampleLogin::OnNewSession>(this);
}

bool SampleLogin::TryGetToken(std::string& token) const
{
    token = "sample";
    return _answer != nullptr;
}

Task<ILogin::Answer> SampleLogin::TryLogin()
{
    _answer = std::make_shared<PlatformLogin>(PlatformLogin{.succeeded = true, .token = "sample"});
    return DoneTask(_answer);
}

Task<VerificationAttemptResult> SampleLogin::VerificationRequired()
{
    return DoneTask(VerificationAttemptResult::Success);
}

std::string SampleLogin::GameServerUrl() const
{
    const std::string& platform = Settings::Current().PlatformAddress;
    return platform.empty() ? engine::Engine::Current()->Part<LocalServer>().server.Url() : platform;
}

static Task<TaskResult> MakeLogin()
{
    ServicesManager::Set<SampleLogin>(Make<SampleLogin>());
    return DoneTask(TaskResult::Success());
}

// --- Heroes and gear

static HeroRecord ReadHero(const nlohmann::json& json)
{
    HeroInstance hero{.HeroUniqueId = HeroUniqueId(json["id"].get<std::string>()),
                      .HeroId = json["hero"],
                      .Level = json["level"],
                      .Ascension = json["ascension"],
                      .Evolution = json["evolution"],
                      .Skill = json["skill"],
                      .EquipmentIds = json["equipment"]};
    hero.HeroScore = Hero::ComputeHeroScore(Hero::ConvertHeroInstanceToSnapshot(hero));
    return std::make_shared<const HeroInstance>(std::move(hero));
}

static EquipmentRecord ReadGear(const nlohmann::json& json)
{
    using enum data::StatTypes;
    constexpr data::StatTypes bySlot[] = {PercentAttackDamageIncrease,
                                          PercentMaxHealthIncrease,
                                          PercentArmorIncrease,
                                          PercentEvasion,
                                          CritChance,
                                          CritDamageMult,
                                          ManaRegenMult,
                                          PercentArmorPierce};
    const auto slot = json["slot"].get<std::size_t>();
    EquipmentInstance piece{.Id = json["id"],
                            .Slot = static_cast<data::EquipmentSlot>(slot),
                            .Type = json["type"],
                            .Stars = json["stars"],
                            .Rarity = json["rarity"],
                            .PrimaryStat = bySlot[slot % std::size(bySlot)],
                            .Level = json["level"]};
    if (const int xp = json["stored_xp"]) piece.StoredCurrency = {{"equip_xp_currency", xp}};
    return std::make_shared<const EquipmentInstance>(std::move(piece));
}

// Calls back for what is new or has changed, and answers what has gone.
template <class Changed>
static std::vector<std::string> Update(std::map<std::string, std::string>& known, const nlohmann::json& list,
                                       Changed changed)
{
    auto gone = std::exchange(known, {});
    for (const auto& json : list)
    {
        const std::string id = json["id"], text = json.dump();
        known[id] = text;
        if (const auto before = gone.extract(id); before.empty() || before.mapped() != text) changed(json);
    }
    std::vector<std::string> ids;
    for (const auto& [id, text] : gone) ids.push_back(id);
    return ids;
}

Task<> SampleLogin::FetchCollectibles()
{
    const Mark fetching(_isFetching);
    const auto reply = co_await WebRequestSender::SendHttpRequest({"GET", GameServerUrl() + "collectibles"});
    const auto all = reply ? nlohmann::json::parse(reply->body, nullptr, false) : nlohmann::json();
    if (!all.is_object()) co_return; // no local server

    // Gear first: heroes wear it.
    for (const std::string& id :
         Update(_gear, all["gear"], [](const auto& json) { EquipmentUpdated::Fire(ReadGear(json)); }))
        EquipmentRemoved::Fire(id);
    const auto gone = Update(_heroes, all["heroes"], [](const auto& json) { HeroUpdated::Fire(ReadHero(json)); });
    if (!gone.empty()) HeroesRemoved::Fire({gone.begin(), gone.end()});
    EquipmentRefreshed::Fire();
    HeroesRefreshed::Fire();
}

// The services have forgotten everything.
void SampleLogin::OnNewSession(ServerCommunicator&)
{
    _heroes.clear();
    _gear.clear();
    FetchCollectibles().Forget();
}

static Task<TaskResult> BringCollectibles()
{
    if (auto* login = ServicesManager::Get<SampleLogin>()) co_await login->FetchCollectibles();
    co_return TaskResult::Success();
}

static const StartStep login{"LoginService", &MakeLogin, {.after = {"login"}}};
static const StartStep heroes{
    "NftService-GetNfts", &BringCollectibles, {.after = {"systems", "AccountService-server"}}};
