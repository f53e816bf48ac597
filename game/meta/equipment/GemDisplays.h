#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/scrolling/RecyclingList.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/ui/OptionalWidgets.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Engine {
class Button;
}
namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::Tweening {
class TweenAnimationController;
}
namespace Orvo::View {
class WindowDefinition;
}
namespace Orvo::StateControls {
class AMultiStateBehaviour;
}
namespace Entities::Level {
class LevelableModifierValueDisplay;
}

namespace Entities::Equipment {

// A gem, or an empty socket, wherever one is shown. Designers leave out what a place has no room for.
class GemDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GemDisplay>& type);
    // None for an empty one.
    void SetGem(GemInstance* gem);
    void SetSelected(bool isSelected) { Level::SetToggle(_toggleSelected, isSelected, true); }
    GemInstance* Gem() const { return _gem.Get(); }
    Engine::Signal<GemDisplay&> Clicked;

protected:
    void OnCreate() override;

private:
    void OnClicked() { Clicked.Dispatch(*this); }

    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Level::ToggleRef _toggleEmpty;
    Level::ToggleRef _toggleSelected;
    Level::ToggleRef _toggleIsNew;
    Level::ToggleRef _toggleLockedForMerge;
    std::vector<Engine::Ref<Level::LevelableModifierValueDisplay>> _modifierDisplays;
    Engine::Ref<Engine::Button> _button;
    Engine::Ref<GemInstance> _gem;
};

class GemRowDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<GemRowDisplay>& type) { type.Field("displays", &GemRowDisplay::Displays); }
    using Gems = std::vector<Engine::Ref<GemInstance>>;
    static int RowCount(const Gems& gems, const Orvo::CustomUI::RecyclingList& list);
    // So many gems as there is room for, from those of this row on.
    void Show(const Gems& gems, int row);

    std::vector<Engine::Ref<GemDisplay>> Displays;
};

// One item with its sockets, and the player's gems that fit it. He picks a gem, then sets it in or takes it out.
class EquipmentItemDetailsWindowController : public Orvo::View::WindowController<EquipmentItemTypeDefinition>, public Orvo::CustomUI::IRecyclingListSource {
public:
    static void Describe(Engine::TypeBuilder<EquipmentItemDetailsWindowController>& type);
    int RowCount() const override { return GemRowDisplay::RowCount(_inventory, *_scroller); }
    void ShowRow(int index, Engine::StageObject& row) override;

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& item) override;
    void OnShow() override;
    void OnHide() override;

private:
    void Refresh();
    void Select(GemInstance* gem);
    void SetReplaceModeActive(bool isActive);
    void OnGemClicked(GemDisplay& display);
    void OnEquipClicked();
    void OnUnequipClicked();
    void OnLockClicked();
    void OnRerollClicked();

    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    std::vector<Engine::Ref<GemDisplay>> _sockets;
    Engine::Ref<Orvo::CustomUI::RecyclingList> _scroller;
    Level::ToggleRef _isInventoryEmptyToggle;
    Level::ToggleRef _isAnyGemSelectedToggle;
    Level::ToggleRef _gemReplaceModeToggle;
    Engine::Ref<GemDisplay> _selectedGemDetailsDisplay;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _selectedGemEquipState;
    Engine::Ref<Engine::Button> _equipButton;
    Engine::Ref<Engine::Button> _unequipButton;
    Engine::Ref<Engine::Button> _buttonToggleLockForMerge;
    Engine::Ref<Engine::Button> _rerollBonusButton;
    Engine::Ref<Orvo::View::WindowDefinition> _rerollBonusWindow;
    Level::ToggleRef _selectedGemRerollAvailableToggle;

    GemRowDisplay::Gems _inventory;  // as it was at the last refresh
    Engine::Ref<GemInstance> _selectedGem;
    bool _isReplacing = false;  // the next socket that is touched gives way to the selected gem
};

// Where the player pays for another bonus of a gem, as often as he likes.
class GemBonusRerollWindowController : public Orvo::View::WindowController<GemInstance> {
public:
    static void Describe(Engine::TypeBuilder<GemBonusRerollWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& gem) override;

private:
    void Refresh();
    void OnRerollClicked();

    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _rerollCostDisplay;
    Engine::Ref<Engine::Button> _rerollButton;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _rerollButtonAnimation;
    Engine::Ref<GemDisplay> _gemDisplay;
    Level::ToggleRef _isInteractableToggle;  // the player can pay for it
};

// One of the player's sets of equipment, as a button that puts it on.
class EquipmentSetDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSetDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    // Nobody is a VIP yet.
    bool IsLocked() const { return !_equipmentSet || _equipmentSet->RequireVIP(); }
    void RefreshDisplay();
    void OnClicked();

    Engine::Ref<EquipmentSetDefinition> _equipmentSet;
    Level::ToggleRef _equipmentSetActiveToggle;
    Level::ToggleRef _equipmentSetLockedToggle;
    Engine::Ref<Engine::Button> _buttonActivateEquipmentSet;
};

}  // namespace Entities::Equipment
