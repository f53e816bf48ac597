#pragma once

#include "framework/core/game/IService.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"

namespace Entities::Loadout {

// Lists all towers by category. In each category, unlocked towers come first.
class LoadoutController : public Orvo::View::AViewBehaviour, public Orvo::CustomUI::IRecyclingListSource, public Orvo::Core::IService {
public:
    static void Describe(Engine::TypeBuilder<LoadoutController>& type);

    // Scrolls to the tower, or to the start if the list doesn't contain it. Returns true on arrival, and false if other code scrolls or reloads the
    // list before, or if tower is null.
    Engine::Task<bool> ScrollTo(const ATowerDefinition* tower, bool immediate = false);
    int GetElementIndex(const ATowerDefinition* tower) const;

    int RowCount() const override { return static_cast<int>(_rows.size()); }
    std::optional<float> RowSize(int index) const override { return _rows[index].isHeader ? _headerHeight : _towersHeight; }
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnCreate() override;
    void OnDestroy() override;
    void OnShow() override;

private:
    struct Row {
        Level::TowerCategoryDefinition* category;
        std::vector<ATowerDefinition*> towers;
        bool isHeader = false;
        int unlockedCount = 0;
    };
    void UpdateRows();
    // Scrolls to the first tower that the player can improve, unless one is visible.
    void ShowImprovableTower();
    void AddSection(Level::TowerCategoryDefinition& category, int cardsPerRow);

    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    std::vector<Engine::Ref<Level::TowerCategoryDefinition>> _displayedTowersCategories;
    float _headerHeight = 100;
    float _towersHeight = 400;
    float _scrollToTweenTime = 0.3f;
    // ScrollTo places this point of the tower's row at this point of the view. 0 is the upper edge and 1 is the lower one.
    float _scrollToCellOffset = 0.5f, _scrollToScrollerOffset = 0.5f;

    std::vector<Row> _rows;
};

}  // namespace Entities::Loadout
