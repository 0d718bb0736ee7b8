#include "ui/home/AvatarDialog.h"
#include "KeltoGameDataTypes/runtime/Rows.h"
#include "KeltoGameDataTypes/schema/heroes_generated.h"
#include "ZorvikCore/Sort.h"
#include "engine/draw/Material.h"
#include "engine/ui/Image.h"
#include "services/account/AccountService.h"
#include "services/heroes/HeroService.h"
#include "toolkit/ui/Resources.h"
#include "toolkit/ui/ZorvikButton.h"
#include "widgets/ShowDialog.h"
#include <tuple>

using namespace engine;

namespace home
{
REFLECT(AvatarSelect, ScrollViewContentCell, Field(_hero), Field(_chosen), Field(_grayscaleMaterial))
REFLECT(GridSelectionModal, ScreenDialogController, Field(_controller))
REFLECT(GridSelectionAvatarModal, GridSelectionModal, Field(_currentHero), Method(ConfirmPressed))

// --- a portrait

void AvatarSelect::Init(const data::HeroDataT& hero, bool hasHero)
{
    _hasHero = hasHero;
    _hero->SetMaterial(hasHero ? nullptr : _grayscaleMaterial);
    _hero->SetOpacity(hasHero ? 1 : 0.45f);
    LoadPicture(hero.IconAddress.Str()).Forget();
}

Task<> AvatarSelect::LoadPicture(std::string icon)
{
    const auto turn = _pictures.Next();
    const auto picture = co_await LoadForWidget<Sprite>(Host(), icon, "ui_menus");
    if (picture && turn.IsLatest()) _hero->SetSprite(picture);
}

void AvatarSelect::SetChosen(bool isChosen)
{
    _chosen->SetActive(isChosen);
}

Task<> AvatarSelect::OnContentCellSelected()
{
    return _hasHero ? ScrollViewContentCell::OnContentCellSelected() : DoneTask();
}

// --- all portraits

void GridSelectionModal::RecreateCells()
{
    _controller->RecreateAllCells();
}

Task<std::string> GridSelectionAvatarModal::Ask()
{
    const auto answer = std::make_shared<std::string>();
    co_await ShowDialogUntilGone("ui-screen-edit_avatar", answer);
    co_return *answer;
}

Task<> GridSelectionAvatarModal::OnBeginScreen(Any userData)
{
    _answer = userData.GetOr(std::shared_ptr<std::string>());

    const auto& heroes = The<HeroService>();
    const auto* rows = AllRows<SO_HeroData>();
    if (rows)
        for (const std::string_view id : rows->GetKeys())
            if (HeroService::IsSummonable(id))
                _orderedHeroes.push_back(
                    {rows->GetItem(id), std::string(id), heroes.PlayerOwnsAtLeastOneWithHeroId(id)});
    StableSort(_orderedHeroes, [](const Choice& a, const Choice& b) {
        return std::tuple(a.isOwned, a.row->NatStar) > std::tuple(b.isOwned, b.row->NatStar);
    });
    bool isFallback = false;
    The<AccountService>().TryGetAccountAvatar(_selectedHeroId, isFallback);
    RecreateCells();
    ShowCurrentHero().Forget();
    return DoneTask();
}

void GridSelectionAvatarModal::ConfigureCellForIndex(ScrollViewContentCell& cell, int index)
{
    const Choice& hero = _orderedHeroes.at(static_cast<std::size_t>(index));
    if (auto* portrait = dynamic_cast<AvatarSelect*>(&cell))
    {
        portrait->Init(*hero.row, hero.isOwned);
        portrait->SetChosen(hero.id == _selectedHeroId);
    }
}

void GridSelectionAvatarModal::CellSelected(ScrollViewContentCell&, int index)
{
    _selectedHeroId = _orderedHeroes.at(static_cast<std::size_t>(index)).id;
    for (auto* portrait : Host()->GetInChildren<AvatarSelect>())
        if (portrait->Index() >= 0 && portrait->Index() < NumberOfCellsInTable())
            portrait->SetChosen(_orderedHeroes[static_cast<std::size_t>(portrait->Index())].id == _selectedHeroId);
    ShowCurrentHero().Forget();
}

Task<> GridSelectionAvatarModal::ShowCurrentHero()
{
    const auto turn = _pictures.Next();
    const auto* row = Row<SO_HeroData>(_selectedHeroId);
    if (!row || !_currentHero) co_return;
    const auto picture = co_await LoadForWidget<Sprite>(Host(), row->IconAddress.Str(), "ui_menus");
    if (picture && turn.IsLatest()) _currentHero->SetSprite(picture);
}

Task<> GridSelectionAvatarModal::ConfirmPressed()
{
    if (_answer) *_answer = _selectedHeroId;
    return PopDialog(true);
}
} // namespace home
