#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/PriceDisplays.h"
#include "framework/stats/attributes/AttributeDisplay.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "game/meta/equipment/GemDisplays.h"

namespace Entities::Equipment {

// Shows an item of the hero's equipment: its level, its modifiers, its gems and a button to upgrade it.
class EquipmentItemDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EquipmentItemDisplay>& type);
    EquipmentItemTypeDefinition* ItemType() const { return _itemType.Get(); }
    void SetItemType(EquipmentItemTypeDefinition& type);
    // Shows an item with this level and these gems, such as one of another player. It doesn't update and has no active buttons.
    void ShowUnchanging(EquipmentItemTypeDefinition& type, int level, std::vector<std::shared_ptr<GemInstance>> gems = {});
    void SetSelectedGem(const GemInstance* gem) const;
    Engine::Signal<GemDisplay&> SignalGemClicked;         // sent when the player taps a gem in a socket
    Engine::Signal<GemDisplay&> SignalRequestUnequipGem;  // sent when the player taps the button of a socket that removes its gem

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void RefreshDisplay();
    void DisplayItem(int level, const std::vector<GemInstance*>& gems);
    void ShowGems(const std::vector<GemInstance*>& gems);
    void OnLevelUpClicked();
    void OnOpenWindowClicked();
    void OnGemClicked(GemDisplay& gem);
    void OnUnequipClicked(GemDisplay& gem);

    Engine::Ref<EquipmentItemTypeDefinition> _itemType;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::TextRef _levelText;
    Orvo::View::ToggleRef _levelUpAvailableToggle;
    Orvo::Currencies::PriceDisplays _upgradePriceDisplays;
    std::vector<Engine::Ref<Orvo::Attributes::AttributeDisplay>> _attributeDisplays;  // such as the item's part of the hero's power
    ModifierTemplateListDisplay _modifierDisplays;
    Orvo::CustomUI::DynamicStageObjectList<GemDisplay> _equippedGemDisplays;  // one for each socket
    Orvo::View::ToggleRef _betterGemToggle;
    Engine::Ref<Engine::Button> _openWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _detailsWindow;
    Engine::Ref<Engine::Button> _levelUpButton;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _levelUpAnimation;
    int _shownLevel = 0;             // 0 before the first level is shown
    bool _isLevelUpPending = false;  // true from a level-up until its animation starts, which waits while a window covers this display
    bool _isFixed = false;
    std::vector<std::shared_ptr<GemInstance>> _fixedGems;
};

}  // namespace Entities::Equipment
