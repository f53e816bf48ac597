#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/draft/mutators/LevelMutatorManager.h"
#include "game/level/fight/run/ALevelMutator.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/ILoadout.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Entities::Level {

using Orvo::Core::AGame;

static bool CanGrow(const ILoadout& loadout, const ATowerDefinition& tower) {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    return currencies && !tower.IsAtMaxLoadoutLevel() && loadout.HasEnoughMaterialForNextUpgrade(tower) &&
           std::ranges::all_of(loadout.GetNextUpgradePrices(tower), [&](const auto& price) { return currencies->HasEnoughCurrency(price); });
}

static ATowerDefinition* FindGrowingTower() {
    auto* loadout = AGame::Service<ILoadout>();
    auto* analytics = AGame::Service<LevelAnalyticsController>();
    if (!loadout || !analytics || !analytics->LevelAggregativeStats()) return nullptr;
    ATowerDefinition* best = nullptr;
    float highestDamage = 0;
    for (const auto& [tower, damage] : analytics->LevelAggregativeStats()->DamageDealtPerTower()) {
        if (!tower || (best && damage <= highestDamage) || !CanGrow(*loadout, *tower)) continue;
        // Skips a tower whose damage the level reduces, because the player can replace it next time. The hero's tower can't be replaced.
        if (tower != loadout->HeroTower() && LevelMutatorManager::DamageFactorOf(*tower) < 1) continue;
        best = tower.Get();
        highestDamage = damage;
    }
    return best;
}

// After a battle, shows the tower with the most damage among those that the player can upgrade now. Ignores towers whose damage is reduced by a rule
// of the level. A click opens the window to upgrade it.
class GrowingTowerButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GrowingTowerButton>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&GrowingTowerButton::_button, &GrowingTowerButton::_hasTower, &GrowingTowerButton::_towerVisual, &GrowingTowerButton::_window>();
    }

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, &GrowingTowerButton::OnClicked});
        AViewBehaviour::OnCreate();
    }
    void OnShow() override {
        if (auto* loadout = AGame::Service<ILoadout>()) ListenWhileShown(loadout->StateChangedSignal, {this, &GrowingTowerButton::Refresh});
        Refresh();
    }

private:
    void Refresh() {
        _tower = FindGrowingTower();
        SetToggle(_hasTower, static_cast<bool>(_tower), true);
        if (_tower) _towerVisual.ApplyPresets(_tower->GetVisuals(1));
    }
    void OnClicked() {
        if (_tower && _window) _window->OpenWindow(_tower);
    }

    Engine::Ref<Engine::Button> _button;
    ToggleRef _hasTower;
    Orvo::VisualPresets::VisualSwitcherBundle _towerVisual;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Ref<ATowerDefinition> _tower;
};

// After a battle, shows the number of empty places on the grid, including places under rubble.
class EmptyPlacesDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EmptyPlacesDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&EmptyPlacesDisplay::_hasAny, &EmptyPlacesDisplay::_excuses>();
        type.Field<&EmptyPlacesDisplay::_text>().Placeholders({"VALUE"});
    }

protected:
    void OnShow() override {
        GridController* grid = CurrentLevel::Get<GridController>();
        auto isEmpty = [](const auto& cell) { return !cell->IsOccupied(); };
        RunInstance* run = CurrentLevel::Run();
        bool forbidsTowers = run && std::ranges::any_of(run->LevelContext().GetLevelMutators(),
                                                        [&](const auto& mutator) { return Engine::Holds(_excuses, mutator.Get()); });
        int emptyCellCount = grid && !forbidsTowers ? static_cast<int>(std::ranges::count_if(grid->CellControllers(), isEmpty)) : 0;
        if (_text) _text->SetParameterValue("VALUE", emptyCellCount);
        SetToggle(_hasAny, emptyCellCount > 0, true);
    }

private:
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _text;
    ToggleRef _hasAny;
    std::vector<Engine::Ref<ALevelMutator>> _excuses;  // with one of these mutators, nothing is shown, because the player can't fill the places
};

}  // namespace Entities::Level
