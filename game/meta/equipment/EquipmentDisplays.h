#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/ui/OptionalWidgets.h"

namespace Engine {
class Button;
class Tween;
}  // namespace Engine
namespace Orvo::Currencies {
class CurrencyDisplay;
}
namespace Orvo::Localization {
class ABaseNumberFormatterDefinition;
}
namespace Orvo::Tweening {
class TweenAnimationController;
}
namespace Orvo::View {
class WindowDefinition;
}
namespace Entities::Level {
class LevelableModifierValueDisplay;
}

namespace Entities::Equipment {

class EquipmentItemTypeDefinition;
class GemDisplay;

// The card of something that the hero wears: what it does now and at the next level, and a button that improves it.
class EquipmentItemDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EquipmentItemDisplay>& type);
    EquipmentItemTypeDefinition* ItemType() const { return _itemType.Get(); }

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void RefreshDisplay();
    void OnLevelUpClicked();
    void OnOpenWindowClicked();

    Engine::Ref<EquipmentItemTypeDefinition> _itemType;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Level::TextRef _levelText;
    Level::ToggleRef _levelUpAvailableToggle;
    std::vector<Engine::Ref<Orvo::Currencies::CurrencyDisplay>> _upgradePriceDisplays;
    std::vector<Engine::Ref<Level::LevelableModifierValueDisplay>> _modifierDisplays;
    std::vector<Engine::Ref<GemDisplay>> _equippedGemDisplays;
    Level::ToggleRef _betterGemToggle;
    Engine::Ref<Engine::Button> _openWindowButton;
    Engine::Ref<Orvo::View::WindowDefinition> _detailsWindow;
    Engine::Ref<Engine::Button> _levelUpButton;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _levelUpAnimation;
    int _shownLevel = 0;  // 0 before the first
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
    bool IsCovered() const;
    void CountTo(float power);
    void ShowPower(float power);

    Level::TextRef _powerText;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;
    float _countDuration = 0.6f;
    float _countDelay = 0.2f;

    float _shownPower = 0;
    bool _isWaiting = false;
    Engine::Ref<Engine::Tween> _counting;
};

}  // namespace Entities::Equipment
