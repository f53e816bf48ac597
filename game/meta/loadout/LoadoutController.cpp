/*
 * Turns the displayed categories into a flat list of rows, in which each category gives one header
 * row followed by rows of cards. The scrolling list reads these rows by index through RowCount,
 * RowSize and ShowRow, so _rows must be rebuilt before the list is told to refresh or reload.
 * While the view is shown, each state change of LoadoutManager rebuilds the rows. Showing the view
 * also moves the list to a tower that can be upgraded, if none is in sight.
 */
#include "game/meta/loadout/LoadoutController.h"

#include "engine/types/Type.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "game/meta/loadout/LoadoutManager.h"

namespace Entities::Loadout {

using Level::TowerCategoryDefinition;
using Orvo::Core::AGame;

// A row in the list of towers: either the header of a category, or several cards.
class LoadoutRowDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LoadoutRowDisplay>& type) {
        using Self = LoadoutRowDisplay;
        type.Field<&Self::_header>().Needed();
        type.Field<&Self::_towers>().Needed();
        type.Fields<&Self::_visual, &Self::_unlockedCountText, &Self::_displays>();
    }

    void ShowHeader(const TowerCategoryDefinition& category, int unlockedCount, int totalCount) {
        _header->SetActive(true);
        _towers->SetActive(false);
        _visual.ApplyPresets(&category.Visual());
        Orvo::View::SetText(_unlockedCountText, fmt::format("{}/{}", unlockedCount, totalCount));
    }
    void ShowTowers(std::span<ATowerDefinition* const> towers) {
        _header->SetActive(false);
        _towers->SetActive(true);
        for (std::size_t i = 0; i < _displays.size(); ++i) {
            // Displays beyond the end of the span get null, so that a row object used again for a
            // shorter row doesn't keep its old cards. With 3 displays and 1 tower, the last two
            // are set to null.
            if (_displays[i]) _displays[i]->SetTower(i < towers.size() ? towers[i] : nullptr);
        }
    }
    // The minimum of 1 matters to AddSection, whose loop advances by this number and would never
    // end with 0.
    int MaxItemCount() const { return std::max(static_cast<int>(_displays.size()), 1); }

private:
    Engine::Ref<Engine::StageObject> _header;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Engine::Text> _unlockedCountText;
    Engine::Ref<Engine::StageObject> _towers;
    std::vector<Engine::Ref<LoadoutTowerDisplay>> _displays;
};

void LoadoutController::OnCreate() {
    // Registration comes before the base's OnCreate and removal after its OnDestroy, so the
    // service can be found during both.
    AGame::RegisterService<LoadoutController>(this);
    AViewBehaviour::OnCreate();
}

void LoadoutController::OnDestroy() {
    AViewBehaviour::OnDestroy();
    AGame::UnregisterService<LoadoutController>(this);
}

void LoadoutController::OnShow() {
    if (auto* loadout = AGame::Service<LoadoutManager>()) ListenWhileShown(loadout->StateChangedSignal, {this, &LoadoutController::UpdateRows});
    if (_rows.empty()) _scroller->SetSource(this);  // scrolls to the start
    // Because the rows are cleared, UpdateRows sees a previous count of 0 and takes the Reload
    // path, even if the number of rows is the same as at the last showing.
    _rows.clear();                                  // reloads the list, so that its rows appear with their animation
    UpdateRows();
    ShowImprovableTower();
}

void LoadoutController::ShowImprovableTower() {
    auto* loadout = AGame::Service<LoadoutManager>();
    auto canImprove = [&](const ATowerDefinition* tower) { return loadout && tower->IsUnlocked() && loadout->CanUpgrade(*tower); };
    // A row counts as visible if its middle lies inside the view. A row from 900 to 1300 at offset
    // 500 has its middle at 600, which is visible in a view of 800 but not in one of 500.
    auto isVisible = [&](int row) {
        float middle = std::midpoint(_scroller->RowStart(row), _scroller->RowEnd(row)) - _scroller->Offset();
        return middle > 0 && middle < _scroller->ViewSize();
    };
    std::optional<int> first;
    // The loop goes on after the first match, because a later row may already be visible, and then
    // the list must stay where it is.
    for (int i = 0; i < RowCount(); ++i) {
        if (_rows[i].isHeader || std::ranges::none_of(_rows[i].towers, canImprove)) continue;
        if (isVisible(i)) return;
        if (!first) first = i;
    }
    if (first) _scroller->JumpTo(*first, 0, 0.5f);
}

// The number of cards per row comes from the list's row template, or is 1 if there is no such
// template. If the row count is unchanged, the existing rows are only refreshed; otherwise the
// list is reloaded.
void LoadoutController::UpdateRows() {
    auto* row = _scroller->Template() ? _scroller->Template()->GetComponent<LoadoutRowDisplay>() : nullptr;
    std::size_t previousRowCount = _rows.size();
    _rows.clear();
    for (const auto& category : _displayedTowersCategories) {
        if (category) AddSection(*category, row ? row->MaxItemCount() : 1);
    }
    if (_rows.size() == previousRowCount) _scroller->RefreshRows();
    else _scroller->Reload();
}

void LoadoutController::AddSection(TowerCategoryDefinition& category, int cardsPerRow) {
    std::vector<ATowerDefinition*> towers = LoadoutManager::AllTowers();
    std::erase_if(towers, [&](const ATowerDefinition* tower) { return tower->Category() != &category; });
    // The partition is stable, so unlocked and locked towers each keep their order from AllTowers.
    // The returned range starts at the first locked tower, which makes its distance from the start
    // the unlocked count: if the 2nd and 4th of 5 towers are locked, the order becomes 1, 3, 5, 2,
    // 4 and the count is 3.
    auto locked = std::ranges::stable_partition(towers, &ATowerDefinition::IsUnlocked);
    _rows.push_back({&category, towers, true, static_cast<int>(locked.begin() - towers.begin())});
    // Seven towers at 3 per row give the ranges 0-3, 3-6 and 6-7. The test for 0 gives even a
    // category without towers one row of cards, which is empty.
    for (std::size_t i = 0; i == 0 || i < towers.size(); i += cardsPerRow) {
        std::size_t end = std::min(i + cardsPerRow, towers.size());
        _rows.push_back({&category, {towers.begin() + static_cast<std::ptrdiff_t>(i), towers.begin() + static_cast<std::ptrdiff_t>(end)}});
    }
}

void LoadoutController::ShowRow(int index, Engine::StageObject& object) {
    auto* display = object.GetComponent<LoadoutRowDisplay>();
    if (!display) return;
    const Row& row = _rows[index];
    if (row.isHeader) display->ShowHeader(*row.category, row.unlockedCount, static_cast<int>(row.towers.size()));
    else display->ShowTowers(row.towers);
}

int LoadoutController::GetElementIndex(const ATowerDefinition* tower) const {
    // Header rows must be skipped, because a header holds all towers of its category and would
    // match before the row with the card.
    auto row = std::ranges::find_if(_rows, [&](const Row& candidate) { return !candidate.isHeader && Engine::Holds(candidate.towers, tower); });
    return row == _rows.end() ? 0 : static_cast<int>(row - _rows.begin());
}

Engine::Task<bool> LoadoutController::ScrollTo(const ATowerDefinition* tower, bool immediate) {
    if (!tower || _rows.empty()) co_return false;
    int row = GetElementIndex(tower);
    // With both offsets at 0.5, a row from 900 to 1300 has its point at 1100, and a view of 800
    // scrolls to 1100 - 400 = 700, which centers the row.
    float place = std::lerp(_scroller->RowStart(row), _scroller->RowEnd(row), _scrollToCellOffset);
    co_return co_await _scroller->ScrollTo(place - _scroller->ViewSize() * _scrollToScrollerOffset, immediate ? 0 : _scrollToTweenTime);
}

void LoadoutController::Describe(Engine::TypeBuilder<LoadoutController>& type) {
    using Self = LoadoutController;
    type.Base<AViewBehaviour>();
    type.Field<&Self::_scroller>().Needed();
    type.Fields<&Self::_displayedTowersCategories, &Self::_headerHeight, &Self::_towersHeight, &Self::_scrollToTweenTime>();
    type.Field<&Self::_scrollToCellOffset>().Between(0, 1);
    type.Field<&Self::_scrollToScrollerOffset>().Between(0, 1);
}

}  // namespace Entities::Loadout
