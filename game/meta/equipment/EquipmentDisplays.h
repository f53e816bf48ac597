#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/economy/displays/PriceDisplays.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "game/meta/equipment/EquipmentPower.h"
#include "game/meta/equipment/ModifierTemplateListDisplay.h"

namespace Engine {
class Button;
class Tween;
}  // namespace Engine
namespace Orvo::Localization {
class ABaseNumberFormatterDefinition;
}
namespace Orvo::Tweening {
class TweenAnimationController;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Entities::Equipment {

class EquipmentItemTypeDefinition;
class EquipmentSetDefinition;
class GemDisplay;
class GemInstance;

// Something that the hero wears: what it does now and at the next level, its gems, and a button that improves it.
class EquipmentItemDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EquipmentItemDisplay>& type);
    EquipmentItemTypeDefinition* ItemType() const { return _itemType.Get(); }
    void SetItemType(EquipmentItemTypeDefinition& type);
    // What another player wears: it follows nothing, and nothing can be done with it.
    void SetFromProfile(EquipmentItemTypeDefinition& type, int level, std::vector<std::shared_ptr<GemInstance>> gems);
    void SetSelectedGem(const GemInstance* gem) const;
    Engine::Signal<GemDisplay&> SignalGemClicked;  // one in a socket

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void RefreshDisplay();
    void DisplayItem(int level, const std::vector<GemInstance*>& gems);
    void OnLevelUpClicked();
    void OnOpenWindowClicked();
    void OnGemClicked(GemDisplay& gem);

    Engine::Ref<EquipmentItemTypeDefinition> _itemType;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::TextRef _levelText;
    Orvo::View::ToggleRef _levelUpAvailableToggle;
    Orvo::Currencies::PriceDisplays _upgradePriceDisplays;
    ModifierTemplateListDisplay _modifierDisplays;
    std::vector<Engine::Ref<GemDisplay>> _equippedGemDisplays;
    Orvo::View::ToggleRef _betterGemToggle;
    Engine::Ref<Engine::Button> _openWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _detailsWindow;
    Engine::Ref<Engine::Button> _levelUpButton;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _levelUpAnimation;
    int _shownLevel = 0;  // 0 before the first
    bool _hasRisen = false;  // and waits until the player can see it
    bool _isOfProfile = false;
    std::vector<std::shared_ptr<GemInstance>> _gemsOfProfile;
};

// The hero's power, which counts to its new value when that changes. Outside of windows it waits until the player can see it.
class SocketedEquipmentHeroPowerDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SocketedEquipmentHeroPowerDisplay>& type);

protected:
    void OnShow() override;
    void OnHide() override;
    void OnFrame() override;

private:
    void OnPowerChanged();
    void CountTo(float power);
    void ShowPower(float power);

    Orvo::View::TextRef _powerText;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;
    float _countDuration = 0.6f;
    float _countDelay = 0.2f;

    float _shownPower = 0;
    bool _hasShown = false;  // the player sees what has changed since
    bool _isWaiting = false;
    Engine::Ref<Engine::Tween> _counting;
};

// One of the player's sets of equipment, as a button that puts it on.
class EquipmentSetDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSetDisplay>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    bool IsLocked() const;
    void RefreshDisplay();
    void OnClicked();

    Engine::Ref<EquipmentSetDefinition> _equipmentSet;
    Orvo::View::ToggleRef _equipmentSetActiveToggle;
    Orvo::View::ToggleRef _equipmentSetLockedToggle;
    Engine::Ref<Engine::Button> _buttonActivateEquipmentSet;
};

}  // namespace Entities::Equipment
