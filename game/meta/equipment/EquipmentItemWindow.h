/*
 * Declares the controller of a window about one equipment item. Its handlers share two pieces of
 * state: the selected gem, and the replace mode, which gives a tap on a socket another meaning.
 * Each of the two has its own setter and its own toggle.
 */
#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/economy/Fwd.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/equipment/GemInventory.h"

namespace Entities::Equipment {

class EquipmentItemDisplay;

// Item has to be set, because ShowItem takes the item by reference. ClickedGem can be left out, as
// ShowItem takes the gem as a pointer.
struct EquipmentItemDetailsWindowContext {
    Engine::Ref<EquipmentItemTypeDefinition> Item;
    Engine::Ref<GemInstance> ClickedGem = {};  // the gem to select, or null
};

// Shows an item with its sockets and the player's gems for it. The player selects a gem, then equips or removes it.
class EquipmentItemDetailsWindowController : public Orvo::View::WindowController<EquipmentItemDetailsWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<EquipmentItemDetailsWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& context) override;
    void OnShow() override;
    void OnHide() override;

private:
    void ShowItem(EquipmentItemTypeDefinition& item, GemInstance* selectedGem);
    void Refresh();
    void SetSelectedGem(GemInstance* gem);
    void SetGemReplaceModeActive(bool isActive);
    void OnGemClicked(GemDisplay& display);
    void OnEquipClicked();
    void OnUnequipClicked();
    // Receives the display of the tapped socket, while OnUnequipClicked has no parameter and
    // depends on the selected gem.
    void OnSocketUnequipClicked(GemDisplay& socket);
    // Is const, so it can't change the selection or the replace mode. A caller that needs them
    // reset has to do that itself.
    void Unequip(GemInstance& gem) const;
    void OnLockClicked();
    void OnRerollClicked();
    void ShowMessage(const Orvo::Localization::EngineLocalizedString& text) const;

    Engine::Ref<EquipmentItemDisplay> _equipmentDisplay;
    Engine::Ref<GemsInventoryScrollerDisplay> _gemsInventory;
    Orvo::View::ToggleRef _isAnyGemSelectedToggle;
    Orvo::View::ToggleRef _gemReplaceModeToggle;
    Engine::Ref<GemDisplay> _selectedGemDetailsDisplay;
    Engine::Ref<Orvo::StateControls::AMultiStateBehaviour> _selectedGemEquipState;
    Engine::Ref<Engine::Button> _equipButton;
    Engine::Ref<Engine::Button> _unequipButton;
    Engine::Ref<Engine::Button> _buttonToggleLockForMerge;
    Engine::Ref<Engine::Button> _rerollBonusButton;
    Engine::Ref<Orvo::View::WindowDefinition> _rerollBonusWindow;
    Orvo::View::ToggleRef _selectedGemRerollAvailableToggle;
    Orvo::Localization::EngineLocalizedString _termGemEquipped, _termGemRemoved, _termGemReplaced, _termReplacedForBetterGem;

    Engine::Ref<GemInstance> _selectedGem;
    bool _isReplacing = false;  // the next tapped socket is emptied for the selected gem
};

}  // namespace Entities::Equipment
