/*
 * Sizes a container to the full height of its items or to a capped height, and counts the
 * notification badges that the cap leaves out of sight. Both classes poll in OnLateFrame. The
 * first updates its toggles and size there when the height of the items differs from the last one
 * it handled; the second rescans its badges when the object tree has changed and recounts them in
 * each visible frame. The second depends on the first for the parent of the items and for the test
 * of which items are active. Running tweens are kept in fields, so that a new one can stop its
 * predecessor.
 */
#include "framework/ui/widgets/layouts/FoldoutLayout.h"

#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Mask.h"
#include "framework/ui/widgets/notifications/NotificationDisplays.h"

namespace Orvo::CustomUI {

using Engine::Axis;
using Engine::StageObject;

static Engine::Tween& Timed(Engine::Tween& tween, const FoldoutLayout::TweenData& data) {
    return tween.SetDelay(data.Delay).SetEase(data.Ease.Function()).SetUnscaled();
}

bool FoldoutLayout::IsActiveItem(const StageObject& item) {
    constexpr float MinItemHeight = 1;
    auto* ignorer = item.GetComponent<Engine::ILayoutIgnorer>();
    // The comparison is strict: an item with a preferred height of 1 counts as empty, one with 1.5
    // as active.
    return item.IsActive() && !(ignorer && ignorer->IgnoresLayout()) && Engine::Layout::PreferredSize(item, Axis::Vertical) > MinItemHeight;
}

float FoldoutLayout::ItemsHeight() const { return _itemsParent ? _itemsParent->SizeDelta().y : 0; }

void FoldoutLayout::OnCreate() {
    AViewBehaviour::OnCreate();
    // Sets only the state. The size follows in the first OnLateFrame after OnShow, which finds
    // _lastItemsHeight at -1.
    _isFoldedOut = _startExtended;
    if (_foldoutButton) _foldoutButton->Clicked.AddListener({this, &FoldoutLayout::OnButtonClicked});
}

void FoldoutLayout::OnShow() {
    AViewBehaviour::OnShow();
    // Differs from any normal height, so the next OnLateFrame does a full update even if the items
    // are as high as before.
    _lastItemsHeight = -1;
}

void FoldoutLayout::OnHide() {
    // An announced item counts only until the column is hidden. After that, the items that are
    // really there decide.
    _isItemComing = false;
    if (_revealing) _revealing->Kill(true);
    AViewBehaviour::OnHide();
}

// Checks the height in each frame, because items can appear and disappear at any time. OnShow is too early: objects that a toggle activates there
// wouldn't find their parent view.
void FoldoutLayout::OnLateFrame() {
    if (!IsVisible() || ItemsHeight() == _lastItemsHeight) return;
    // Only for the first update after OnShow: UpdateLayout must read a height that already fits
    // the current children.
    if (_lastItemsHeight < 0 && _itemsParent) Engine::Layout::RebuildNow(_itemsParent->GetObject());
    UpdateLayout();
}

void FoldoutLayout::UpdateLayout() {
    _lastItemsHeight = ItemsHeight();
    View::SetToggle(_foldedOutToggle, _isFoldedOut);
    View::SetToggle(_canFoldoutToggle, ItemsHeight() >= _maxFoldedInHeight);
    // Jumps to the new size. This also stops a running fold animation, whose target was calculated
    // from the old height.
    Resize(true);
    UpdateHasItems();
}

void FoldoutLayout::SetFoldoutState(bool foldedOut, bool immediate) {
    _isFoldedOut = foldedOut;
    // The other column gets false and therefore doesn't pass the call on, so two columns can refer
    // to each other without endless recursion.
    if (foldedOut && _foldsOther) _foldsOther->SetFoldoutState(false, immediate);
    View::SetToggle(_foldedOutToggle, foldedOut, immediate);
    Resize(immediate);
}

void FoldoutLayout::Resize(bool immediate) {
    if (!_container) return;
    // With a limit of 300, items of 500 give 500 unfolded and 300 folded; items of 200 give 200 in
    // both states.
    float height = _isFoldedOut ? ItemsHeight() : std::min(ItemsHeight(), _maxFoldedInHeight);
    View::SetToggle(_hideFoldoutToggle, height >= _minHeightToHide);
    // Must happen before both branches, or the old tween would go on overwriting the size set
    // here.
    if (_folding) _folding->Kill();
    Engine::Vector2 size(_container->SizeDelta().x, height);
    if (immediate) return _container->SetSizeDelta(size);
    _folding = &Timed(Engine::Animate(*_container, &Engine::RectTransform::SizeDelta, &Engine::RectTransform::SetSizeDelta, size, _foldout.Duration),
                      _foldout);
}

void FoldoutLayout::UpdateHasItems() {
    if (!_hasItemsToggle || !_itemsParent) return;
    bool hasItems = std::ranges::any_of(_itemsParent->GetObject().Children(), [](const auto& item) { return IsActiveItem(*item); });
    // The real item has arrived. If the flag stayed set, the column would remain visible after its
    // last item is gone.
    if (hasItems) _isItemComing = false;
    SetHasItems(hasItems || _isItemComing);
}

void FoldoutLayout::SetHasItems(bool hasItems) {
    // _hasItems is empty until the first call, so that call passes with either value.
    if (_hasItems == hasItems) return;
    if (_revealing) _revealing->Kill(true);
    // !_hasItems tests whether the optional is empty, not the value in it. It is true only in the
    // first call, and only because _hasItems is assigned afterwards.
    _hasItemsToggle->SetState(hasItems, !_hasItems);
    _hasItems = hasItems;
}

void FoldoutLayout::RevealForIncomingItem() {
    // An empty _hasItems doesn't equal true, so this also works before the first update.
    if (!_hasItemsToggle || !_container || _hasItems == true) return;
    _isItemComing = true;
    // Stops the previous reveal, so it has to come before the new tween is stored in _revealing.
    SetHasItems(true);
    auto& group = _container->GetObject().GetOrAddComponent<Engine::CanvasGroup>();
    group.SetAlpha(0);
    _revealing = &Timed(Engine::Animate(group, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, 1, _reveal.Duration), _reveal);
}

// FoldoutHiddenNotificationDisplay

void FoldoutHiddenNotificationDisplay::OnShow() {
    AViewBehaviour::OnShow();
    RescanDisplays();
}

// Stops the fade that would have reported zero at its end, so the count is reset directly. The
// full alpha keeps the next display from starting half faded.
void FoldoutHiddenNotificationDisplay::OnHide() {
    if (_fading) _fading->Kill();
    _isFadingOut = false;
    if (_badgeFade) _badgeFade->SetAlpha(1);
    if (_hiddenHolder && _hiddenHolder->OwnNotificationsCount() != 0) NotifyCountChanged(0);
    AViewBehaviour::OnHide();
}

void FoldoutHiddenNotificationDisplay::OnLateFrame() {
    if (!IsVisible() || !_foldout || !_foldout->ItemsParent()) return;
    // The scan is repeated only after changes of the tree. The count below can't be skipped,
    // because folding moves the visible border without changing the tree.
    if (_scannedTree != _foldout->ItemsParent()->GetObject().TreeChangeCount()) RescanDisplays();
    SetHiddenCount(CountHiddenDisplays());
}

void FoldoutHiddenNotificationDisplay::RescanDisplays() {
    _badges.clear();
    if (!_foldout || !_foldout->ItemsParent()) return;
    const StageObject& items = _foldout->ItemsParent()->GetObject();
    _scannedTree = items.TreeChangeCount();
    for (const auto& item : items.Children()) {
        // Remembers the direct child of the column that contains the badge, because
        // CountHiddenDisplays ignores badges of inactive items.
        item->ForEachInChildren<NotificationIcons::INotificationDisplay>(
            true, [&](NotificationIcons::INotificationDisplay& display) { _badges.push_back({&display, item.get()}); });
    }
}

int FoldoutHiddenNotificationDisplay::CountHiddenDisplays() const {
    constexpr float Tolerance = 1;
    const Engine::RectTransform* items = _foldout ? _foldout->ItemsParent() : nullptr;
    // Items of 300.5 in a viewport of 300 count as fully visible; items of 302 are checked one by
    // one.
    if (!items || !_viewport || items->Size().y <= _viewport->Size().y + Tolerance) return 0;
    auto* mask = _viewport->GetObject().GetComponent<Engine::RectMask>();
    Engine::Rect visibleArea = mask ? mask->Area() : _viewport->GetRect();
    auto isHidden = [&](const Badge& badge) {
        if (!badge.display || !badge.display->IsDisplayed() || !badge.item || !FoldoutLayout::IsActiveItem(*badge.item)) return false;
        const Engine::RectTransform* place = badge.display->DisplayRect();
        // Converts the center of the badge to the local space of the viewport. A badge that is cut
        // off counts as hidden only if its center is outside.
        return place && !visibleArea.Contains(
                            Engine::Vector2(_viewport->InverseTransformPoint(place->TransformPoint(Engine::Vector3(place->GetRect().Center(), 0)))));
    };
    return static_cast<int>(std::ranges::count_if(_badges, isHidden));
}

// From 0 to 3, the badge starts transparent, gets its count and fades in. From 3 to 5, only the
// count changes. From 5 to 0, it keeps showing 5 until the fade-out ends. If badges return during
// the fade-out, it fades in again from its current alpha.
void FoldoutHiddenNotificationDisplay::SetHiddenCount(int count) {
    if (!_hiddenHolder) return;
    int shown = _hiddenHolder->OwnNotificationsCount();
    if (count > 0) {
        bool wasFadingOut = std::exchange(_isFadingOut, false);
        if (shown == 0 && _badgeFade) _badgeFade->SetAlpha(0);
        if (count != shown) NotifyCountChanged(count);
        if (shown == 0 || wasFadingOut) FadeTo(1, {});
    } else if (shown > 0 && !_isFadingOut) {
        // Must be set before FadeTo, which calls OnFadedOut immediately if there is no _badgeFade;
        // OnFadedOut does nothing without the flag.
        _isFadingOut = true;
        FadeTo(0, {this, &FoldoutHiddenNotificationDisplay::OnFadedOut});
    }
}

void FoldoutHiddenNotificationDisplay::OnFadedOut() {
    // The flag is already cleared if new hidden badges have interrupted the fade-out, and their
    // count must stay.
    if (std::exchange(_isFadingOut, false)) NotifyCountChanged(0);
}

void FoldoutHiddenNotificationDisplay::NotifyCountChanged(int count) {
    _hiddenHolder->SetOwnUnseenCount(count);
    _hiddenHolder->SetOwnNotificationsCount(count);
}

void FoldoutHiddenNotificationDisplay::FadeTo(float alpha, Engine::Action<> onComplete) {
    if (_fading) _fading->Kill();
    // Without a group there is nothing to animate, so the final step runs at once. An empty action
    // is skipped.
    if (!_badgeFade) return onComplete ? onComplete() : void();
    _fading = &Timed(Engine::Animate(*_badgeFade, &Engine::CanvasGroup::Alpha, &Engine::CanvasGroup::SetAlpha, alpha, _fade.Duration), _fade)
                   .OnComplete(std::move(onComplete));
}

// State such as _isFoldedOut and _lastItemsHeight is not registered, because OnCreate and OnShow
// set it.
void FoldoutLayout::Describe(Engine::TypeBuilder<FoldoutLayout>& type) {
    using Self = FoldoutLayout;
    type.Base<AViewBehaviour>();
    type.Fields<&Self::_foldoutButton, &Self::_foldsOther, &Self::_foldedOutToggle, &Self::_canFoldoutToggle, &Self::_hideFoldoutToggle,
                &Self::_hasItemsToggle>();
    type.Field<&Self::_container>().Needed("FoldoutLayout: Container is not set.");
    type.Field<&Self::_itemsParent>().Needed();
    type.Fields<&Self::_maxFoldedInHeight, &Self::_minHeightToHide, &Self::_startExtended, &Self::_foldout, &Self::_reveal>();
}
// _badges and _scannedTree are left out, because OnShow scans again.
void FoldoutHiddenNotificationDisplay::Describe(Engine::TypeBuilder<FoldoutHiddenNotificationDisplay>& type) {
    using Display = FoldoutHiddenNotificationDisplay;
    type.Base<AViewBehaviour>();
    type.Field<&Display::_foldout>().Needed();
    type.Field<&Display::_viewport>().Needed();
    type.Field<&Display::_hiddenHolder>().Needed();
    type.Fields<&Display::_badgeFade, &Display::_fade>();
}

}  // namespace Orvo::CustomUI
