#pragma once
// The loading circle takes the touches while a reward is on its way. Taps on the buttons of other rows aren't lost if its
// flow asks afterwards which ones they were:
//
//     const auto taps = Make<TappedMeanwhile<Row>>(std::move(ids), [](const Row& row) { return row.IdIfReady(); });
//     co_await server.Claim(taps->ids.front());
//     if (taps->EndFirst()) Claim(taps->ids).Forget();
#include "engine/ui/Pointers.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/ui/ZorvikButton.h"
#include <algorithm>

template <class Row>
struct TappedMeanwhile : Object
{
    using IdOf = std::string (*)(const Row&); // empty for a row whose button does something else now

    TappedMeanwhile(std::vector<std::string> ids, IdOf idOf) : ids(std::move(ids)), _idOf(idOf)
    {
        InputEvents::OnTouchUp::RegisterListener<&TappedMeanwhile::OnTouchUp>(this);
    }

    // Whether others wait.
    bool EndFirst()
    {
        ids.erase(ids.begin());
        return !ids.empty();
    }

    std::vector<std::string> ids; // the first is on its way; the others follow in the order of their taps

  private:
    void OnTouchUp(int, Vec2 place)
    {
        std::vector<engine::SceneObject*> hits;
        engine::Pointers::HitTest(place, hits);
        const auto* button = hits.size() > 1 ? hits[1]->GetInParents<ZorvikButton>() : nullptr; // below the circle
        const auto* row = button ? button->Host()->GetInParents<Row>() : nullptr;
        const std::string id = row ? _idOf(*row) : std::string();
        if (!id.empty() && std::ranges::find(ids, id) == ids.end()) ids.push_back(id);
    }

    const IdOf _idOf;
};
