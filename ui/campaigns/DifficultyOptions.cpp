#include "ui/campaigns/DifficultyOptions.h"
#include "ZorvikCore/Words.h"
#include "engine/ui/DropDown.h"
#include "toolkit/LocalizationService.h"
#include "widgets/FloatingMessage.h"

using namespace engine;

namespace campaigns
{
REFLECT(DifficultyOptions, Component, Field(_difficultyOptionsOrder))

void DifficultyOptions::Init(data::Difficulty chosen, IsUnlocked isUnlocked, Selected onSelected)
{
    _chosen = chosen;
    _isUnlocked = std::move(isUnlocked);
    _onSelected = std::move(onSelected);
    auto* list = &Host()->Need<DropDown>();
    const Image* lock = list->ItemImage();
    std::vector<DropDownOption> options;
    for (const data::Difficulty difficulty : _difficultyOptionsOrder)
    {
        const std::string name = ToText(difficulty);
        options.push_back({TranslateOr("difficulty_" + ToLower(name), name),
                           _isUnlocked(difficulty) || !lock ? nullptr : lock->GetSprite()});
    }
    list->ClearOptions();
    list->AddOptions(options);
    list->SetValueSilently(OptionOf(chosen));
    list->changed.Add<&DifficultyOptions::OnDifficultySelected>(this);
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
        _chosen = difficulty;
        return _onSelected(difficulty);
    }
    Host()->Need<DropDown>().SetValueSilently(OptionOf(_chosen));
    FloatingMessage::Show(Host(), "difficulty_locked");
}
} // namespace campaigns
