#include "battle/hud/TeamOnStage.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/client/EntityLoading.h"
#include "battle/hud/RunningBattle.h"
#include "engine/world/Chance.h"
#include "services/heroes/Hero.h"
#include "toolkit/ui/Resources.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace battle
{
REFLECT(TeamOnStage, Component, Field(_place), Field(_size), Field(_room), Field(_delay), Field(_isBeaten))

void TeamOnStage::OnStarted()
{
    Show().Forget();
}

Task<> TeamOnStage::Show()
{
    if (!_place) co_return;
    std::vector<Task<Share<Template>>> loads;
    for (const sim::HeroSnapshot& hero : Battle::Game().GetRun().heroes)
        if (const auto* row = Hero::GetHeroData(hero.Id))
            loads.push_back(LoadForWidget<Template>(Host(), ModelAddress(row->AssetName), "main_combat"));
    std::vector<Share<Template>> models;
    for (const auto& load : loads)
        if (auto model = co_await load) models.push_back(std::move(model));
    Place(models);

    co_await Delay(_delay);
    for (std::size_t i = 0; i < _places.size(); i++)
    {
        _places[i]->SetActive(true);
        if (Animator* hero = _heroes[i].Get())
        {
            hero->Play("deploy");
            hero->SetFlag("stunned", _isBeaten);
        }
        co_await Delay(0.09);
    }
    if (!_isBeaten && !_heroes.empty()) Cheer().Forget();
}

void TeamOnStage::Place(const std::vector<Share<Template>>& models)
{
    const float last = static_cast<float>(models.size()) - 1, room = last > 0 ? std::min(_room, _size.x / last) : 0;
    for (std::size_t i = 0; i < models.size(); i++)
    {
        const float aside = static_cast<float>(i) - last / 2, share = last > 0 ? aside / (last / 2) : 0;
        SceneObject* place = Copy(*_place->Root(), Host());
        place->SetLocalPosition({aside * room, share * share * _size.y, 0});
        place->SetActive(false);
        SceneObject* stand = place->FindChild("Hero");
        SceneObject* hero = Copy(*models[i]->Root(), stand ? stand : place);
        hero->SetLocalPosition({});
        _places.emplace_back(place);
        _heroes.emplace_back(hero->Get<Animator>());
    }
    auto fromBehind = _places;
    std::ranges::sort(fromBehind, std::greater(), [](const auto& place) { return place->LocalPosition().y; });
    for (std::size_t i = 0; i < fromBehind.size(); i++) fromBehind[i]->SetSiblingIndex(i);
}

Task<> TeamOnStage::Cheer()
{
    auto& chance = Engine::Current()->Part<Chance>();
    for (;;)
    {
        co_await Delay(chance.Between(0.25f, 0.9f));
        const auto one = static_cast<std::size_t>(chance.Between(0, static_cast<int>(_heroes.size()) - 1));
        if (Animator* hero = _heroes[one].Get()) hero->CrossFade("barracks_fidget", 0.1f);
    }
}
} // namespace battle
