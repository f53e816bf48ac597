/*
 * Views for an equipment item, the hero's power and an equipment set, which read their values from
 * the managers again whenever a signal reports a change. Animations for a higher level or a new
 * power don't start in the refresh: it only sets a flag, and OnFrame starts the animation once no
 * window covers the view. The item display has two modes. SetItemType makes it follow the player's
 * own item, while ShowUnchanging gives it fixed values, after which refreshes, the level-up button
 * and the details button do nothing.
 */
#include "game/meta/equipment/EquipmentDisplays.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/meta/equipment/EquipmentItemWindow.h"
#include "game/meta/equipment/EquipmentPower.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/equipment/IVipStatus.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
// Returns true if a window covers the display, including a window that is closing.
static bool IsCovered(const Engine::Component& display) {
    auto* windows = AGame::Service<Orvo::View::WindowManager>();
    // A display that is itself part of a window finds a BaseWindowController among its parents and
    // never counts as covered, even if other windows are open. Without a window manager, nothing
    // counts as covered, so waiting animations start at once.
    return windows && !windows->OpenedWindows().empty() && !display.GetObject().GetComponentInParent<Orvo::View::BaseWindowController>();
}

void EquipmentItemDisplay::OnCreate() {
    if (_levelUpButton) _levelUpButton->Clicked.AddListener({this, &EquipmentItemDisplay::OnLevelUpClicked});
    if (_openWindowButton) _openWindowButton->Clicked.AddListener({this, &EquipmentItemDisplay::OnOpenWindowClicked});
    // Refreshes when the player changes the language, because the format of numbers depends on it.
    Orvo::Localization::Locale::Changed().AddListener({this, &EquipmentItemDisplay::RefreshDisplay});
    AViewBehaviour::OnCreate();
}

void EquipmentItemDisplay::OnShow() {
    if (auto* equipment = AGame::Service<SocketedEquipmentManager>()) {
        // OnHide removes this listener again with the same object and method. The two calls must
        // stay in step, or a hidden display would keep refreshing.
        equipment->EquipmentChangedSignal.AddEOFListener({this, &EquipmentItemDisplay::RefreshDisplay});
    }
    // Makes the next refresh count as the first one, so a level that rose while the display was
    // hidden appears without the animation. That refresh also drops an animation that was still
    // pending.
    _shownLevel = 0;
    RefreshDisplay();
}
void EquipmentItemDisplay::OnHide() {
    if (auto* equipment = AGame::Service<SocketedEquipmentManager>()) {
        equipment->EquipmentChangedSignal.RemoveEOFListener({this, &EquipmentItemDisplay::RefreshDisplay});
    }
}

void EquipmentItemDisplay::SetItemType(EquipmentItemTypeDefinition& type) {
    _itemType = &type;
    _isFixed = false;
    // Without this, a change from an item of level 3 to another of level 8 would look like a
    // level-up and play the animation.
    _shownLevel = 0;
    RefreshDisplay();
}

void EquipmentItemDisplay::ShowUnchanging(EquipmentItemTypeDefinition& type, int level, std::vector<std::shared_ptr<GemInstance>> gems) {
    _itemType = &type;
    _isFixed = true;
    // Shares ownership of the gems, because the socket displays only get raw pointers to them and
    // may use these for as long as the item is shown.
    _fixedGems = std::move(gems);
    std::vector<GemInstance*> shownGems;
    for (const auto& gem : _fixedGems) shownGems.push_back(gem.get());
    DisplayItem(level, shownGems);
    // RefreshDisplay returns early in this mode, so a toggle left on by an earlier item would
    // never be turned off.
    Orvo::View::SetToggle(_levelUpAvailableToggle, false);
}

void EquipmentItemDisplay::DisplayItem(int level, const std::vector<GemInstance*>& gems) {
    _visual.ApplyPresets(&_itemType->Visual());
    Orvo::View::SetNumber(_levelText, level);
    Orvo::Attributes::AttributeDisplay::ShowAll(_attributeDisplays, _itemType->GetAttributeSet().GetAttributes(), *_itemType, level);
    _modifierDisplays.DisplayModifiers(_itemType->Modifiers(), level);
    ShowGems(gems);
}

void EquipmentItemDisplay::ShowGems(const std::vector<GemInstance*>& gems) {
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    if (!equipment || !_equippedGemDisplays.Template()) return;
    int count = equipment->GemSocketCount();
    _equippedGemDisplays.UpdateActiveStates(count);
    for (int i = 0; i < count; ++i) {
        // Gems fill the sockets from the front. With 3 sockets and 1 gem, the displays 1 and 2 get
        // null and stay empty.
        _equippedGemDisplays[i].SetGem(i < std::ssize(gems) ? gems[i] : nullptr);
        _equippedGemDisplays[i].Clicked.AddListener({this, &EquipmentItemDisplay::OnGemClicked});
        _equippedGemDisplays[i].UnequipClicked.AddListener({this, &EquipmentItemDisplay::OnUnequipClicked});
    }
}

void EquipmentItemDisplay::RefreshDisplay() {
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    // The test of _isFixed keeps a signal or a change of language from replacing the values of
    // ShowUnchanging with those of the player's own item.
    if (!equipment || !_itemType || _isFixed) return;
    int level = equipment->GetEquipmentByType(*_itemType).Level();
    DisplayItem(level, equipment->GetEquippedGems(*_itemType));
    int previousLevel = std::exchange(_shownLevel, level);
    // Stays true over further refreshes until OnFrame takes it. From level 4 to 5 it becomes true,
    // and a second refresh with 5 and 5 keeps it through the old flag. After a reset, the previous
    // level is 0 and the result is false.
    _isLevelUpPending = previousLevel > 0 && (_isLevelUpPending || level > previousLevel);
    Orvo::View::SetToggle(_levelUpAvailableToggle, equipment->IsLevelUpAvailable(*_itemType));
    _upgradePriceDisplays.Show(equipment->GetLevelUpPricing(*_itemType));
    Orvo::View::SetToggle(_betterGemToggle, equipment->HasBetterGem(*_itemType));
}

void EquipmentItemDisplay::OnFrame() {
    // Several level-ups behind a window lead to a single animation, because only a flag is kept
    // and it is cleared before the animation plays.
    if (!_isLevelUpPending || IsCovered(*this)) return;
    _isLevelUpPending = false;
    if (_levelUpAnimation) _levelUpAnimation->Play();
}

void EquipmentItemDisplay::SetSelectedGem(const GemInstance* gem) const {
    // Null deselects all sockets. Without the first test, null would equal the missing gem of an
    // empty socket and select it.
    for (GemDisplay& socket : _equippedGemDisplays.Items()) socket.SetSelected(gem && socket.Gem() == gem);
}

void EquipmentItemDisplay::OnGemClicked(GemDisplay& gem) {
    // Taps on empty sockets end here, so those who listen can rely on a gem in the display. The
    // same holds for the signal to unequip.
    if (gem.Gem()) SignalGemClicked.Dispatch(gem);
}

void EquipmentItemDisplay::OnUnequipClicked(GemDisplay& gem) {
    if (gem.Gem()) SignalRequestUnequipGem.Dispatch(gem);
}

// Upgrades the item. If the player can't pay, opens the shop.
void EquipmentItemDisplay::OnLevelUpClicked() {
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    // TryLevelUp does the upgrade itself, so the guards must stay in front of it. Only if it fails
    // does the code go on to the shop.
    if (!equipment || !_itemType || _isFixed || equipment->TryLevelUp(*_itemType)) return;
    Orvo::Currencies::IShopping::TryOpenShopForMissing(equipment->GetLevelUpPricing(*_itemType));
}

void EquipmentItemDisplay::OnOpenWindowClicked() {
    // A fixed item opens no window, because the details window works on the player's own equipment
    // and not on the values shown here.
    if (_detailsWindow && _itemType && !_isFixed) _detailsWindow->OpenWindow(EquipmentItemDetailsWindowContext{_itemType});
}

// Shows the hero's power and counts up or down to each new value. If a window covers the display, the counting starts after it has closed.
class SocketedEquipmentHeroPowerDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<SocketedEquipmentHeroPowerDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&SocketedEquipmentHeroPowerDisplay::_powerText>().Needed();
        type.Fields<&SocketedEquipmentHeroPowerDisplay::_numberFormatter, &SocketedEquipmentHeroPowerDisplay::_countDuration,
                    &SocketedEquipmentHeroPowerDisplay::_countDelay>();
    }

protected:
    void OnShow() override {
        auto* equipment = AGame::Service<EquipmentPower>();
        if (!equipment) return;
        // Only the very first show puts the value up directly. Later ones compare the power with
        // the number shown last, and count from there if it has changed while the display was
        // hidden.
        if (std::exchange(_hasShown, true)) OnPowerChanged();
        else ShowPower(equipment->HeroPower());
        equipment->HeroPower().ValueChanged().AddEOFListener({this, &SocketedEquipmentHeroPowerDisplay::OnPowerChanged});
    }
    void OnHide() override {
        if (_counting) _counting->Kill();
        _isWaiting = false;
        if (auto* equipment = AGame::Service<EquipmentPower>()) {
            equipment->HeroPower().ValueChanged().RemoveEOFListener({this, &SocketedEquipmentHeroPowerDisplay::OnPowerChanged});
        }
    }
    void OnFrame() override {
        if (!_isWaiting || IsCovered(*this)) return;
        _isWaiting = false;
        // Reads the power at the end of the wait, so that several changes behind a window lead to
        // one count to the latest value.
        CountTo(AGame::Service<EquipmentPower>()->HeroPower());
    }

private:
    // Stops a running count first, because two counts would write to the same text. If the power
    // goes from 100 to 120 and back to 100 while a window is open, the second call finds the shown
    // value again and cancels the wait. A duration of 0 or less shows each value directly.
    void OnPowerChanged() {
        if (_counting) _counting->Kill();
        float power = AGame::Service<EquipmentPower>()->HeroPower();
        _isWaiting = _countDuration > 0 && power != _shownPower;
        if (!_isWaiting) ShowPower(power);
    }
    void CountTo(float power) {
        // Rounds the steps in between, so that the player sees whole numbers, but leaves the
        // target as it is: a count to 150.5 ends with 150.5. This also makes _shownPower equal to
        // the real power, which OnPowerChanged compares with it.
        auto show = [this, power](const float& value) { ShowPower(value == power ? power : std::nearbyint(value)); };
        // Starts from _shownPower, which ShowPower updates at each step, so a new count continues
        // from the number on the screen.
        auto& counting = Engine::Animate<float>([this] { return _shownPower; }, show, power, _countDuration);
        counting.SetTarget(this).SetUnscaled().SetEase(Engine::Ease::OutCubic).SetDelay(_countDelay);
        _counting = &counting;
    }
    void ShowPower(float power) {
        _shownPower = power;
        Orvo::View::SetText(_powerText, _numberFormatter ? _numberFormatter->FormatValue(power) : fmt::format("{}", power));
    }

    Orvo::View::TextRef _powerText;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;
    float _countDuration = 0.6f;
    float _countDelay = 0.2f;

    float _shownPower = 0;
    bool _hasShown = false;  // false until the first value is shown, which appears without counting
    // true from a change of the power until OnFrame starts the counting
    bool _isWaiting = false;
    Engine::Ref<Engine::Tween> _counting;
};

// A button that activates one of the player's equipment sets.
class EquipmentSetDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EquipmentSetDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&EquipmentSetDisplay::_equipmentSet>().Needed();
        type.Fields<&EquipmentSetDisplay::_visual, &EquipmentSetDisplay::_equipmentSetActiveToggle, &EquipmentSetDisplay::_equipmentSetLockedToggle,
                    &EquipmentSetDisplay::_buttonActivateEquipmentSet>();
    }

protected:
    void OnCreate() override {
        if (_buttonActivateEquipmentSet) _buttonActivateEquipmentSet->Clicked.AddListener({this, &EquipmentSetDisplay::OnClicked});
        AViewBehaviour::OnCreate();
    }
    void OnShow() override {
        if (auto* sets = AGame::Service<EquipmentSetsManager>())
            ListenWhileShown(sets->ActiveEquipmentSetChangedSignal, {this, &EquipmentSetDisplay::RefreshDisplay});
        // RefreshDisplay is the only place that updates the lock toggle, so it must also run when
        // the VIP status changes.
        if (auto* vip = AGame::Service<IVipStatus>()) ListenWhileShown(vip->VipChanged, {this, &EquipmentSetDisplay::RefreshDisplay});
        RefreshDisplay();
    }

private:
    // A display without a set counts as locked, which keeps OnClicked from passing null to the
    // manager.
    bool IsLocked() const { return !_equipmentSet || _equipmentSet->IsLocked(); }
    void RefreshDisplay() {
        auto* sets = AGame::Service<EquipmentSetsManager>();
        if (_equipmentSet) _visual.ApplyPresets(&_equipmentSet->Visual());
        Orvo::View::SetToggle(_equipmentSetActiveToggle, sets && &sets->ActiveEquipmentSet() == _equipmentSet.Get());
        Orvo::View::SetToggle(_equipmentSetLockedToggle, IsLocked());
    }
    void OnClicked() {
        auto* sets = AGame::Service<EquipmentSetsManager>();
        if (sets && !IsLocked()) sets->SetActiveEquipmentSet(_equipmentSet.Get());
    }

    Engine::Ref<EquipmentSetDefinition> _equipmentSet;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Orvo::View::ToggleRef _equipmentSetActiveToggle;
    Orvo::View::ToggleRef _equipmentSetLockedToggle;
    Engine::Ref<Engine::Button> _buttonActivateEquipmentSet;
};

void EquipmentItemDisplay::Describe(Engine::TypeBuilder<EquipmentItemDisplay>& type) {
    using Self = EquipmentItemDisplay;
    type.Base<AViewBehaviour>();
    // None of these fields is marked as needed, which is why the methods above test the buttons,
    // the window and the animation before they use them.
    type.Fields<&Self::_itemType, &Self::_visual, &Self::_levelText, &Self::_levelUpAvailableToggle, &Self::_upgradePriceDisplays,
                &Self::_attributeDisplays, &Self::_modifierDisplays, &Self::_levelUpButton, &Self::_equippedGemDisplays, &Self::_betterGemToggle,
                &Self::_openWindowButton, &Self::_detailsWindow, &Self::_levelUpAnimation>();
    type.Check([](const Self& display) {
        return display._openWindowButton && !display._detailsWindow ? "Slot details window definition is not set, so openWindowButton does nothing."
                                                                    : "";
    });
}

}  // namespace Entities::Equipment
