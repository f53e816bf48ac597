#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/meta/profile/CosmeticModules.h"

namespace Engine {
class Button;
}

namespace Entities::Profile {

// One picture, wherever it is shown. Designers leave out what a place has no room for.
class ProfileCosmeticDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProfileCosmeticDisplay>& type);
    // None leaves what was shown.
    void SetCosmetic(AProfileCosmeticDefinition* cosmetic, bool isSelected = false);
    Engine::Signal<AProfileCosmeticDefinition*> CosmeticSelectedSignal;

protected:
    void OnCreate() override;

private:
    void OnClicked() { CosmeticSelectedSignal.Dispatch(_cosmetic.Get()); }

    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::ToggleRef _lockedToggle, _isEquippedToggle, _isNewToggle, _selectedToggle, _hasUnlockLevelToggle;
    Orvo::View::TextRef _unlockLevelText;  // of the player, where that is what it takes
    Engine::Ref<Engine::Button> _selectionButton;
    Engine::Ref<AProfileCosmeticDefinition> _cosmetic;
};

// What the player shows of one kind.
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

// All of one kind. A touch looks at one; the button takes it.
class CosmeticSelectorController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CosmeticSelectorController>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnFrame() override;

private:
    void Refresh();
    void OnCosmeticSelected(AProfileCosmeticDefinition* cosmetic);
    void OnEquipClicked();

    Engine::Ref<AProfileCosmeticModuleDefinition> _module;
    Orvo::CustomUI::DynamicStageObjectList<ProfileCosmeticDisplay> _entries;
    std::vector<Engine::Ref<ProfileCosmeticDisplay>> _selectedCosmeticDisplays;
    Engine::Ref<Engine::Button> _equipButton;
    Engine::Ref<AProfileCosmeticDefinition> _selected;
    std::optional<double> _isSeenAt;
};

}  // namespace Entities::Profile
