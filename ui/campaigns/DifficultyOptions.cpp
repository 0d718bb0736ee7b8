#include "ui/campaigns/DifficultyOptions.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/DropDown.h"
#include "toolkit/LocalizationService.h"
#include "ui/campaigns/StarProgression.h"
#include "widgets/FloatingMessage.h"

using namespace engine;

namespace campaigns
{
REFLECT(DifficultyOptions, Component, Field(_difficultyOptionsOrder), Field(_mark))

void DifficultyOptions::Init(data::Difficulty chosen, IsUnlocked isUnlocked, Selected onSelected,
                             const char* lockedText)
{
    _lockedText = lockedText;
    _isUnlocked = std::move(isUnlocked);
    _onSelected = std::move(onSelected);
    Host()->Need<DropDown>().changed.Add<&DifficultyOptions::OnDifficultySelected>(this);
    StarRewardClaimed::RegisterListener<&DifficultyOptions::OnStarRewardClaimed>(this);
    Choose(chosen);
}

void DifficultyOptions::ShowOptions()
{
    auto& list = Host()->Need<DropDown>();
    const Image* lock = list.ItemImage();
    std::vector<DropDownOption> options;
    for (const data::Difficulty difficulty : _difficultyOptionsOrder)
    {
        const std::string name = ToText(difficulty);
        const Image* picture = !_isUnlocked(difficulty) ? lock : _marked.contains(difficulty) ? _mark.Get() : nullptr;
        options.push_back({TranslateOr("difficulty_" + ToLower(name), name), picture ? picture->GetSprite() : nullptr});
    }
    list.ClearOptions();
    list.AddOptions(options);
    list.SetValueSilently(OptionOf(_chosen));
    _mark->Host()->SetActive(!_marked.empty());
}

Task<> DifficultyOptions::MarkRewards()
{
    const auto turn = _searches.Next();
    std::set<data::Difficulty> found;
    for (const data::Difficulty difficulty : _difficultyOptionsOrder)
        if (difficulty != _chosen && co_await IsStarRewardWaiting(difficulty)) found.insert(difficulty);
    if (!turn.IsLatest()) co_return;
    _marked = std::move(found);
    ShowOptions();
}

void DifficultyOptions::Choose(data::Difficulty difficulty)
{
    _chosen = difficulty;
    _marked.clear();
    ShowOptions();
    if (Host()->Active()) MarkRewards().Forget();
}

int DifficultyOptions::OptionOf(data::Difficulty difficulty) const
{
    const auto found = std::ranges::find(_difficultyOptionsOrder, difficulty);
    return found == _difficultyOptionsOrder.end() ? 0 : static_cast<int>(found - _difficultyOptionsOrder.begin());
}

void DifficultyOptions::OnDifficultySelected(int option)
{
    const data::Difficulty difficulty = _difficultyOptionsOrder.at(static_cast<std::size_t>(option));
    if (difficulty == _chosen) return;
    if (_isUnlocked(difficulty))
    {
        Choose(difficulty);
        return _onSelected(difficulty);
    }
    Host()->Need<DropDown>().SetValueSilently(OptionOf(_chosen));
    FloatingMessage::Show(Host(), _lockedText);
}
} // namespace campaigns
