#include "battle/hud/TeamOnStage.h"
#include "ZorvikCore/MainLoop.h"
#include "battle/hud/RunningBattle.h"
#include "battle/visuals/EntityLoading.h"
#include "engine/world/Chance.h"
#include "toolkit/ui/Resources.h"
#include <algorithm>
#include <cmath>

using namespace engine;

namespace battle
{
REFLECT(TeamOnStage, Component, Field(_place), Field(_room), Field(_delay), Field(_isBeaten))

void TeamOnStage::OnStarted()
{
    const auto* game = ServicesManager::Get<GameController>();
    if (_shown || !game) return; // the previous battle still exists while the next team is chosen
    std::vector<std::string> models;
    for (const sim::HeroSnapshot& hero : game->GetRun().heroes) models.push_back(ModelAddress(hero));
    Show(std::move(models));
}

void TeamOnStage::Show(std::vector<std::string> models)
{
    if (!_place || models == _shown) return;
    _shown = std::move(models);
    Bring(_turns.Next()).Forget();
}

Task<> TeamOnStage::Bring(Turns::Turn turn)
{
    std::vector<Task<Share<Template>>> loads;
    for (const std::string& model : *_shown)
        if (!model.empty()) loads.push_back(LoadForWidget<Template>(Host(), model, "main_combat"));
    std::vector<Share<Template>> models;
    for (const auto& load : loads)
        if (auto model = co_await load) models.push_back(std::move(model));
    if (!turn.IsLatest()) co_return;
    Place(models);

    co_await Delay(_delay);
    for (std::size_t i = 0; i < _places.size() && turn.IsLatest(); i++)
    {
        _places[i]->SetActive(true);
        if (Animator* hero = _heroes[i].Get())
        {
            hero->Play("deploy");
            hero->SetFlag("beaten", _isBeaten);
        }
        co_await Delay(0.09);
    }
    if (!_isBeaten) co_await Cheer(turn);
}

void TeamOnStage::Place(const std::vector<Share<Template>>& models)
{
    for (const auto& before : _places) Destroy(before.Get());
    _places.clear();
    _heroes.clear();
    for (const auto& model : models)
    {
        SceneObject* place = Copy(*_place->Root(), Host());
        place->SetActive(false);
        SceneObject* stand = place->FindChild("Hero");
        SceneObject* hero = Copy(*model->Root(), stand ? stand : place);
        hero->SetLocalPosition({});
        _places.emplace_back(place);
        _heroes.emplace_back(hero->Get<Animator>());
    }
    OnRectResized();
}

void TeamOnStage::OnRectResized()
{
    const Rect stage = Host()->LocalRect();
    const float last = static_cast<float>(_places.size()) - 1,
                room = last > 0 ? std::min(_room, stage.width / last) : 0;
    for (std::size_t i = 0; i < _places.size(); i++)
    {
        const float aside = static_cast<float>(i) - last / 2, share = last > 0 ? aside / (last / 2) : 0;
        // Many heroes stand in two rows. The second row is higher and moved aside, so that the weapons in front, held
        // on the right, don't hide its faces.
        const bool isCrowd = room < 180, isBehind = isCrowd && i % 2 == 1;
        _places[i]->SetLocalPosition(isBehind
                                         ? Vec3{aside * room + 6, 150, 0}
                                         : Vec3{aside * room - (isCrowd ? 30 : 0), share * share * stage.height, 0});
        _places[i]->SetLocalScale(_place->Root()->LocalScale() * (isCrowd ? 0.86f : 1.f));
    }
    auto fromBehind = _places;
    std::ranges::sort(fromBehind, std::greater(), [](const auto& place) { return place->LocalPosition().y; });
    for (std::size_t i = 0; i < fromBehind.size(); i++) fromBehind[i]->SetSiblingIndex(i);
}

Task<> TeamOnStage::Cheer(Turns::Turn turn)
{
    auto& chance = Engine::Current()->Part<Chance>();
    while (!_heroes.empty())
    {
        co_await Delay(chance.Between(0.25f, 0.9f));
        if (!turn.IsLatest()) co_return;
        const auto one = static_cast<std::size_t>(chance.Between(0, static_cast<int>(_heroes.size()) - 1));
        // Skips heroes of the second row: when they jump, they cover the text above.
        if (_places[one]->LocalPosition().y > Host()->LocalRect().height) continue;
        if (Animator* hero = _heroes[one].Get()) hero->CrossFade("barracks_fidget", 0.1f);
    }
}
} // namespace battle
