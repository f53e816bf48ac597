#pragma once

#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleDefinitions.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"

namespace Entities::Level {
class TowerUpgradeStepDisplay;
}

namespace Entities::Loadout {

// Shows all details of a tower. The player can upgrade it here, or equip it in the first slot of its category.
class LoadoutTowerWindowController : public Orvo::View::WindowController<ATowerDefinition> {
public:
    static void Describe(Engine::TypeBuilder<LoadoutTowerWindowController>& type);
    ATowerDefinition& CurrentTower() const { return CurrentContext(); }

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& tower) override;
    void OnShow() override;

private:
    using Toggle = Engine::Ref<Orvo::StateControls::AToggleableBehaviour>;

    void UpdateDisplays();
    void PlayUpgradeAnimation();
    void OnUpgradeButtonClicked();
    void OnEquipButtonClicked();
    void OnTrackButtonClicked();

    std::vector<Engine::Ref<LoadoutTowerDisplay>> _towerDisplays;
    Engine::Ref<Engine::Button> _upgradeButton;
    Engine::Ref<Engine::Button> _equipButton;
    Engine::Ref<Engine::Button> _trackButton;
    Engine::Ref<Orvo::View::WindowDefinition> _trackWindow;  // lists the effects of all levels
    Engine::Ref<Level::TowerUpgradeStepDisplay> _nextStepDisplay;
    Toggle _canUpgradeToggle;
    Toggle _hasEnoughMaterialToUpgradeToggle;
    Toggle _isEquippedToggle;
    Toggle _maxLevelToggle;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _towerCategoryState;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _upgradeAnimation;
    Engine::Ref<Orvo::Audio::SoundEffectDefinition> _upgradeSound;
};

// Shows the equipped towers of _towerCategory, or of all categories if it is null.
class LoadoutEquippedTowersDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<LoadoutEquippedTowersDisplay>& type);
    std::vector<ATowerDefinition*> GetEquippedTowers() const;

protected:
    void OnShow() override;

private:
    void Refresh();

    Engine::Ref<Level::TowerCategoryDefinition> _towerCategory;
    Orvo::CustomUI::DynamicStageObjectList<LoadoutTowerDisplay> _towerDisplays;
};

// Lists the unlocked weapons of the hero. A tap equips one.
class SelectHeroTowerInfoBubbleController : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::InfoBubbleDefinition> {
public:
    static void Describe(Engine::TypeBuilder<SelectHeroTowerInfoBubbleController>& type);
    bool ShowBubble(const Vector3& position, const Orvo::InfoBubbles::InfoBubbleDefinitionRef& definition,
                    Orvo::InfoBubbles::InfoBubblePlacement preferredPlacement) override;

private:
    void OnSelected(ATowerDefinition& tower);

    Orvo::CustomUI::DynamicStageObjectList<EquipLoadoutTowerDisplay> _towerDisplays;
};

}  // namespace Entities::Loadout
