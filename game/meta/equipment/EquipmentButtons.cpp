/*
 * Buttons for the player's equipment that ask a manager at the moment of the tap whether there is
 * anything to do, and otherwise show a message at the button. Those that extend OpenWindowButton
 * call its OnClick only after their check has passed, while another equips gems directly without a
 * window. The last one also chooses what it shows: it ranks the items when it appears and after
 * each equipment change, stores the winner, and its click opens the window for that stored item.
 */
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowButtons.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/common/Messages.h"
#include "game/meta/equipment/EquipmentItemWindow.h"
#include "game/meta/equipment/GemMergeManager.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Orvo::View::OpenWindowButton;

// Opens the window for merging gems. If no gems can be merged, shows a message instead.
class GemMergeButton : public OpenWindowButton {
public:
    static void Describe(Engine::TypeBuilder<GemMergeButton>& type) {
        type.Base<OpenWindowButton>();
        type.Fields<&GemMergeButton::_noGemsToMergeMessage>();
    }

protected:
    void OnClick() override {
        auto* merging = AGame::Service<GemMergeManager>();
        // A missing manager is treated like an empty list: the window stays closed and the message
        // appears.
        if (merging && !merging->FindMergeableGems().empty()) return OpenWindowButton::OnClick();
        Global::MessagesManager::Show(_noGemsToMergeMessage, GetObject());
    }

private:
    Orvo::Localization::EngineLocalizedString _noGemsToMergeMessage;
};

// Equips all recommended gems. If there are none, shows a message instead.
class EquipGemsButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EquipGemsButton>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&EquipGemsButton::_noBetterGemsMessage>();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &EquipGemsButton::OnClick});
    }

private:
    void OnClick() {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        // The condition itself does the work: EquipRecommendedGems equips gems until none is
        // recommended and returns how many it has equipped. A tap that equips 3 gems therefore
        // shows no message, only a result of 0 does.
        if (!equipment || equipment->EquipRecommendedGems() == 0) Global::MessagesManager::Show(_noBetterGemsMessage, GetObject());
    }

    Orvo::Localization::EngineLocalizedString _noBetterGemsMessage;
};

// Opens the window that buys all affordable upgrades at once, and plays an animation afterwards. If the player can't pay for any, shows a message
// instead.
class QuickUpgradeButton : public OpenWindowButton {
public:
    static void Describe(Engine::TypeBuilder<QuickUpgradeButton>& type) {
        using Self = QuickUpgradeButton;
        type.Base<OpenWindowButton>();
        type.Fields<&Self::_nothingToUpgradeMessage, &Self::_upgradeAnimation, &Self::_upgradeEffectsDelay>();
    }

protected:
    void OnCreate() override {
        OpenWindowButton::OnCreate();
        Closed.AddListener({this, &QuickUpgradeButton::OnWindowClosed});
    }
    void OnClick() override {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        if (equipment && equipment->AvailableUpgradeCount() > 0) return OpenWindowButton::OnClick();
        Global::MessagesManager::Show(_nothingToUpgradeMessage, GetObject());
    }

private:
    void OnWindowClosed(Orvo::View::WindowReturnData answer) {
        const bool* isUpgraded = answer.TryCastResult<bool>();
        // The answer is a pointer, so both it and the value behind it are tested. It is null if
        // the window has closed without a bool as its result, and false if nothing was upgraded. A
        // button that is no longer active plays nothing either.
        if (isUpgraded && *isUpgraded && _upgradeAnimation && IsActiveAndEnabled()) Celebrate();
    }
    Engine::Task<> Celebrate() {
        // Counts unscaled time, so the wait also ends while the game's time scale is 0. A delay of
        // 0 or less skips the wait.
        if (_upgradeEffectsDelay > 0) co_await Engine::UnscaledSeconds(_upgradeEffectsDelay);
        _upgradeAnimation->Play();
    }

    Orvo::Localization::EngineLocalizedString _nothingToUpgradeMessage;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _upgradeAnimation;
    float _upgradeEffectsDelay = 0.3f;  // seconds until the closing window no longer covers the effects
};

// Shows the item that gains most from the player's unused gems: the one for which the sum of their rarities is highest. A click opens its window.
class NeglectedItemButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<NeglectedItemButton>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&NeglectedItemButton::_button, &NeglectedItemButton::_itemVisual, &NeglectedItemButton::_window>();
    }

protected:
    void OnCreate() override {
        if (_button) _button->Clicked.AddListener({this, &NeglectedItemButton::OnClick});
        AViewBehaviour::OnCreate();
    }
    void OnShow() override {
        if (auto* equipment = AGame::Service<SocketedEquipmentManager>())
            ListenWhileShown(equipment->EquipmentChangedSignal, {this, &NeglectedItemButton::Refresh});
        // The listener only reports changes from now on, so this call catches up with those made
        // before the button was shown.
        Refresh();
    }

private:
    // Adds up the rarity numbers of each item's recommended gems and keeps the item with the
    // highest sum. Gems with 2 and 3 give a gain of 5 and beat an item with a single gem of 4.
    // Each gem is judged alone against the current sockets, so two gems that compete for the same
    // free socket both count.
    void Refresh() {
        auto* equipment = AGame::Service<SocketedEquipmentManager>();
        if (!equipment) return;
        int highestGain = 0;
        // Cleared first, so that OnClick opens nothing if no item has a gain.
        _item = nullptr;
        for (EquipmentItemTypeDefinition* item : SocketedEquipmentManager::AllEquipmentTypeDefinitions()) {
            int gain = 0;
            for (const GemInstance* gem : equipment->GetUnequippedGems(item)) {
                if (equipment->IsRecommendedForEquip(*gem) && gem->Rarity()) gain += gem->Rarity()->RarityNumber();
            }
            // On a tie, the item that comes first in the list stays. An item with a gain of 0 is
            // never chosen.
            if (gain <= highestGain) continue;
            highestGain = gain;
            _item = item;
        }
        if (_item) _itemVisual.ApplyPresets(&_item->Visual());
    }
    void OnClick() {
        if (_item && _window) _window->OpenWindow(EquipmentItemDetailsWindowContext{_item});
    }

    Engine::Ref<Engine::Button> _button;
    Orvo::VisualPresets::VisualSwitcherBundle _itemVisual;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    // Result of the last Refresh, null while no item has a gain above 0.
    Engine::Ref<EquipmentItemTypeDefinition> _item;
};

}  // namespace Entities::Equipment
