/*
 * Lets the player select, equip, replace, remove, lock and reroll the gems of one equipment item.
 * _selectedGem is the state that the parts share: taps on a socket or in the inventory pass
 * through OnGemClicked to SetSelectedGem, whose Refresh brings the views in line. Changes to
 * sockets go through SocketedEquipmentManager, and its signal leads back to Refresh. If a gem
 * finds all sockets taken, the equip button turns on the replace mode, in which a tap on a socket
 * chooses the gem that gives way. A second window sells new bonuses for a gem.
 */
#include "game/meta/equipment/EquipmentItemWindow.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/economy/IShopping.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/common/Messages.h"
#include "game/meta/equipment/EquipmentDisplays.h"
#include "game/meta/equipment/GemBonusRerollManager.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using ItemWindow = EquipmentItemDetailsWindowController;

void ItemWindow::OnCreate() {
    if (_equipButton) _equipButton->Clicked.AddListener({this, &ItemWindow::OnEquipClicked});
    if (_unequipButton) _unequipButton->Clicked.AddListener({this, &ItemWindow::OnUnequipClicked});
    if (_rerollBonusButton) _rerollBonusButton->Clicked.AddListener({this, &ItemWindow::OnRerollClicked});
    if (_buttonToggleLockForMerge) _buttonToggleLockForMerge->Clicked.AddListener({this, &ItemWindow::OnLockClicked});
    // Describe marks both views as needed, so they are used without a test here and in the methods
    // below, unlike the optional buttons.
    _equipmentDisplay->SignalGemClicked.AddListener({this, &ItemWindow::OnGemClicked});
    _equipmentDisplay->SignalRequestUnequipGem.AddListener({this, &ItemWindow::OnSocketUnequipClicked});
    _gemsInventory->SignalGemClicked.AddListener({this, &ItemWindow::OnGemClicked});
    WindowController::OnCreate();
}

void ItemWindow::PrepareToOpenWindow(Context& context) { ShowItem(*context.Item, context.ClickedGem.Get()); }

void ItemWindow::ShowItem(EquipmentItemTypeDefinition& item, GemInstance* selectedGem) {
    _equipmentDisplay->SetItemType(item);
    _gemsInventory->SetEquipmentItemTypeFilter(&item);
    SetGemReplaceModeActive(false);
    // Comes last, because its Refresh marks the gem in the two views, which must already show the
    // new item.
    SetSelectedGem(selectedGem);
}

// Returns a gem that improves the item, or null.
static GemInstance* FindRecommended(const SocketedEquipmentManager& equipment, const EquipmentItemTypeDefinition* item) {
    auto gems = equipment.GetUnequippedGems(item);
    // GetUnequippedGems sorts by falling rarity, so the first match is also the rarest recommended
    // gem.
    auto found = std::ranges::find_if(gems, [&](const GemInstance* gem) { return equipment.IsRecommendedForEquip(*gem); });
    return found == gems.end() ? nullptr : *found;
}

void ItemWindow::OnShow() {
    AGame::Service<SocketedEquipmentManager>()->EquipmentChangedSignal.AddEOFListener({this, &ItemWindow::Refresh});
    // Catches up with changes made while the window was hidden and no listener was registered.
    Refresh();
}
void ItemWindow::OnHide() {
    if (auto* equipment = AGame::Service<SocketedEquipmentManager>())
        equipment->EquipmentChangedSignal.RemoveEOFListener({this, &ItemWindow::Refresh});
}

void ItemWindow::Refresh() {
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    _equipmentDisplay->SetSelectedGem(_selectedGem.Get());
    _gemsInventory->SetSelectedGem(_selectedGem.Get());
    Orvo::View::SetToggle(_isAnyGemSelectedToggle, static_cast<bool>(_selectedGem));
    // The lines above also run without a selection, because they have to remove the old marks and
    // turn off the toggle. Those below need a gem.
    if (!equipment || !_selectedGem) return;
    if (_selectedGemDetailsDisplay) _selectedGemDetailsDisplay->SetGem(_selectedGem.Get());
    auto* rerolls = AGame::Service<GemBonusRerollManager>();
    Orvo::View::SetToggle(_selectedGemRerollAvailableToggle, rerolls && rerolls->IsGemSupported(*_selectedGem));
    if (_selectedGemEquipState) _selectedGemEquipState->ApplyState(equipment->DetermineGemEquipState(*_selectedGem));
}

void ItemWindow::SetSelectedGem(GemInstance* gem) {
    _selectedGem = gem;
    // Comes before Refresh, so that the views read the gem when it no longer counts as new.
    if (gem) gem->SetNew(false);
    Refresh();
}

void ItemWindow::SetGemReplaceModeActive(bool isActive) {
    _isReplacing = isActive;
    Orvo::View::SetToggle(_gemReplaceModeToggle, isActive);
}

void ItemWindow::ShowMessage(const Orvo::Localization::EngineLocalizedString& text) const {
    Global::MessagesManager::Show(text, _equipButton ? _equipButton->GetObject() : GetObject());
}

void ItemWindow::OnGemClicked(GemDisplay& display) {
    GemInstance* gem = display.Gem();
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    bool isInSocket = equipment->DetermineGemEquipState(*gem) == GemEquipState::Equipped;
    // The exchange happens in the last operand, and so only in the replace mode, for a filled
    // socket and with a gem selected. If it fails, the tap just selects the gem in the socket.
    if (_isReplacing && isInSocket && _selectedGem && equipment->TryEquipGem(*_selectedGem, gem)) {
        // Continues with the gem that is now in the socket, so that the code below selects it and
        // not the one that was removed.
        gem = _selectedGem.Get();
        ShowMessage(_termGemReplaced);
    }
    // The replace mode only continues if the player has selected another gem of the inventory that also needs a socket.
    bool needsSocket = equipment->DetermineGemEquipState(*gem) == GemEquipState::Equippable && !equipment->IsRecommendedForEquip(*gem);
    if (!needsSocket) SetGemReplaceModeActive(false);
    SetSelectedGem(gem);
}

void ItemWindow::OnEquipClicked() {
    auto* equipment = AGame::Service<SocketedEquipmentManager>();
    if (!_selectedGem) return;
    // Taken before the change to tell the two messages apart: from 2 gems to 3 means that a free
    // socket was filled, while 3 before and after means that a weaker gem was replaced.
    std::size_t previousGemCount = equipment->GetEquippedGems(*_selectedGem->ItemType()).size();
    if (!equipment->TryEquipGem(*_selectedGem)) {
        // An equippable gem is only refused if no socket is free, so the player now has to choose
        // one. In any other state a choice wouldn't help, and the mode is turned off.
        return SetGemReplaceModeActive(equipment->DetermineGemEquipState(*_selectedGem) == GemEquipState::Equippable);
    }
    EquipmentItemTypeDefinition& item = *_selectedGem->ItemType();
    // This is a copy, so the variable added below doesn't end up in the window's own text.
    auto text = equipment->GetEquippedGems(item).size() > previousGemCount ? _termGemEquipped : _termReplacedForBetterGem;
    if (auto* name = item.Visual().TryGetValueByUniqueID<Orvo::VisualPresets::LocalizedStringVisualPreset>("title")) {
        text.AddStringVariable("item", name->ToString());
    }
    ShowMessage(text);
    // Selects the next recommended gem, so that the player equips each gem with one tap. Stays with this item, because another tap on the window's
    // buttons would otherwise improve an item that the player didn't choose. If there is none, selects nothing, because the button that removes the gem
    // would be in the same place.
    SetSelectedGem(FindRecommended(*equipment, _selectedGem->ItemType()));
}

void ItemWindow::OnUnequipClicked() {
    if (_selectedGem) Unequip(*_selectedGem);
}

void ItemWindow::OnSocketUnequipClicked(GemDisplay& socket) {
    SetGemReplaceModeActive(false);  // the selected gem can now use the free socket
    // Needs no test for null, because EquipmentItemDisplay only sends this signal for a socket
    // that holds a gem.
    Unequip(*socket.Gem());
}

void ItemWindow::Unequip(GemInstance& gem) const {
    if (AGame::Service<SocketedEquipmentManager>()->UnequipGem(gem)) ShowMessage(_termGemRemoved);
}

void ItemWindow::OnLockClicked() {
    if (_selectedGem) AGame::Service<SocketedEquipmentManager>()->SetLockedForMerge(*_selectedGem, !_selectedGem->IsLockedForMerge());
}

void ItemWindow::OnRerollClicked() {
    if (_selectedGem && _rerollBonusWindow) _rerollBonusWindow->OpenWindow(_selectedGem);
}

// Lets the player pay to change the bonus of a gem, any number of times.
class GemBonusRerollWindowController : public Orvo::View::WindowController<GemInstance> {
public:
    static void Describe(Engine::TypeBuilder<GemBonusRerollWindowController>& type) {
        using Self = GemBonusRerollWindowController;
        type.Base<BaseWindowController>();
        type.Fields<&Self::_rerollCostDisplay, &Self::_rerollButton, &Self::_rerollButtonAnimation, &Self::_gemDisplay,
                    &Self::_isInteractableToggle>();
    }

protected:
    void OnCreate() override {
        if (_rerollButton) _rerollButton->Clicked.AddListener({this, &GemBonusRerollWindowController::OnRerollClicked});
        WindowController::OnCreate();
    }
    void PrepareToOpenWindow(Context&) override { Refresh(); }

private:
    // Takes the gem from the current context and not from a parameter, so that the same method
    // serves the opening of the window and the update after a reroll.
    void Refresh() {
        const auto& price = AGame::Service<GemBonusRerollManager>()->RerollCost();
        if (_rerollCostDisplay) _rerollCostDisplay->SetAmount(price);
        if (_gemDisplay) _gemDisplay->SetGem(&CurrentContext());
        // Must be read again after each reroll, because the payment may leave too little for the
        // next one.
        Orvo::View::SetToggle(_isInteractableToggle, AGame::Service<Orvo::Currencies::ICurrencyManager>()->HasEnoughCurrency(price));
    }
    void OnRerollClicked() {
        auto* rerolls = AGame::Service<GemBonusRerollManager>();
        // The price is passed as a list of one element. If the shop opens because currency is
        // missing, the tap ends here and nothing is rerolled.
        if (!HasContext() || Orvo::Currencies::IShopping::TryOpenShopForMissing({&rerolls->RerollCost(), 1})) return;
        if (!rerolls->TryRerollGem(CurrentContext())) return;
        Refresh();
        // Runs after Refresh, so that the new bonus is already in place when the animation plays.
        if (_rerollButtonAnimation) PresentBonus();
    }
    // Disables the button during the animation, so that a double tap doesn't pay for another bonus before the player has seen this one.
    Engine::Task<> PresentBonus() {
        // Lives as long as the coroutine and so until the awaited animation has ended. Without the
        // co_await, it would be destroyed at once and the button would not stay disabled.
        Engine::SelectableSleep sleep(_rerollButton.Get());
        co_await _rerollButtonAnimation->PlayAsync();
    }

    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _rerollCostDisplay;
    Engine::Ref<Engine::Button> _rerollButton;
    Engine::Ref<Orvo::Tweening::TweenAnimationController> _rerollButtonAnimation;
    Engine::Ref<GemDisplay> _gemDisplay;
    Orvo::View::ToggleRef _isInteractableToggle;  // on if the player can pay for another bonus
};

void ItemWindow::Describe(Engine::TypeBuilder<ItemWindow>& type) {
    using Self = ItemWindow;
    type.Base<BaseWindowController>();
    type.Field<&Self::_gemsInventory>().Needed();
    type.Field<&Self::_equipmentDisplay>().Needed();
    type.Fields<&Self::_isAnyGemSelectedToggle, &Self::_gemReplaceModeToggle, &Self::_selectedGemDetailsDisplay, &Self::_equipButton,
                &Self::_unequipButton, &Self::_buttonToggleLockForMerge, &Self::_rerollBonusButton, &Self::_rerollBonusWindow,
                &Self::_selectedGemRerollAvailableToggle, &Self::_termGemReplaced, &Self::_termGemRemoved>();
    type.Field<&Self::_selectedGemEquipState>().Shows<GemEquipState>();
    // The name must match the variable that OnEquipClicked adds to the text. The terms for a
    // replaced and a removed gem are shown without variables and so declare none.
    type.Field<&Self::_termReplacedForBetterGem>().Placeholders({"item"});
    type.Field<&Self::_termGemEquipped>().Placeholders({"item"});
}

}  // namespace Entities::Equipment
