#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/meta/Fwd.h"

namespace Entities::Profile {

// Shows one cosmetic. All widgets are optional.
class ProfileCosmeticDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticDisplay>& type);
    // Shows the cosmetic. If cosmetic is null, the previous one stays visible.
    void SetCosmetic(AProfileCosmeticDefinition* cosmetic, bool isSelected = false);
    Engine::Signal<AProfileCosmeticDefinition*> CosmeticSelectedSignal;

protected:
    void OnCreate() override;

private:
    void ShowWhetherEquipped();
    void OnEquipClicked();

    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::ToggleRef _lockedToggle, _isEquippedToggle, _isNewToggle, _selectedToggle, _hasUnlockLevelToggle;
    Orvo::View::TextRef _unlockLevelText;  // the player level that unlocks the cosmetic, if there is one
    Engine::Ref<Engine::Button> _selectionButton;
    Engine::Ref<Engine::Button> _equipButton;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _moduleState;  // the states have the IDs of the modules, such as the one of all frames
    Engine::Ref<AProfileCosmeticDefinition> _cosmetic;
};

}  // namespace Entities::Profile
