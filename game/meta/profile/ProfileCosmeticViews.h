#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/meta/profile/CosmeticModules.h"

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
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::ToggleRef _lockedToggle, _isEquippedToggle, _isNewToggle, _selectedToggle, _hasUnlockLevelToggle;
    Orvo::View::TextRef _unlockLevelText;  // the player level that unlocks the cosmetic, if there is one
    Engine::Ref<Engine::Button> _selectionButton;
    Engine::Ref<AProfileCosmeticDefinition> _cosmetic;
};

// Shows the equipped cosmetic of one type.
class PlayerCosmeticDisplayController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<PlayerCosmeticDisplayController>& type);

protected:
    void OnShow() override;

private:
    void Refresh();
    Engine::Ref<ProfileCosmeticDisplay> _display;
    Engine::Ref<AProfileCosmeticModuleDefinition> _module;
};

// Shows all cosmetics of one type. A tap previews one, and the button equips it.
class CosmeticSelectorController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CosmeticSelectorController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void OnCosmeticSelected(AProfileCosmeticDefinition* cosmetic);
    void OnEquipClicked();

    Engine::Ref<AProfileCosmeticModuleDefinition> _module;
    Orvo::CustomUI::DynamicStageObjectList<ProfileCosmeticDisplay> _entries;
    std::vector<Engine::Ref<ProfileCosmeticDisplay>> _selectedCosmeticDisplays;
    Engine::Ref<Engine::Button> _equipButton;
    Engine::Ref<AProfileCosmeticDefinition> _selected;
};

}  // namespace Entities::Profile
