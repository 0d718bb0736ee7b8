#pragma once
// The loading circle takes the touches while a reward is on its way. A tap on another row's button isn't lost if its flow
// asks afterwards which one it was:
//
//     const auto next = Make<TappedMeanwhile<RewardRow>>([](const RewardRow& row) { return row.IdIfReady(); });
//     co_await server.Claim(id);
//     if (!next->id.empty() && next->id != id) Claim(next->id).Forget();
#include "engine/ui/Pointers.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/ui/ZorvikButton.h"

template <class Row>
struct TappedMeanwhile : Object
{
    using IdOf = std::string (*)(const Row&); // empty for a row whose button does something else now

    explicit TappedMeanwhile(IdOf idOf) : _idOf(idOf)
    {
        InputEvents::OnTouchUp::RegisterListener<&TappedMeanwhile::OnTouchUp>(this);
    }

    std::string id; // of the row that was tapped last

  private:
    void OnTouchUp(int, Vec2 place)
    {
        std::vector<engine::SceneObject*> hits;
        engine::Pointers::HitTest(place, hits);
        const auto* button = hits.size() > 1 ? hits[1]->GetInParents<ZorvikButton>() : nullptr; // below the circle
        const auto* row = button ? button->Host()->GetInParents<Row>() : nullptr;
        if (row && !_idOf(*row).empty()) id = _idOf(*row);
    }

    const IdOf _idOf;
};
