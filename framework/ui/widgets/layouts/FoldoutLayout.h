#pragma once

#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/multiviews/MultiViewComponents.h"

namespace Orvo::CustomUI {

// A column that shows only its first items until the player expands it. It is hidden if it has no items.
class FoldoutLayout : public View::AViewBehaviour {
public:
    using TweenData = AMultiViewTweenComponent::TweenData;
    static void Describe(Engine::TypeBuilder<FoldoutLayout>& type);

    Engine::RectTransform* ItemsParent() const { return _itemsParent.Get(); }
    // Returns whether the item is visible and takes up space in the column.
    static bool IsActiveItem(const Engine::StageObject& item);

    bool IsFoldedOut() const { return _isFoldedOut; }
    void SetFoldoutState(bool foldedOut, bool immediate = false);
    // Shows the column if it is hidden because it has no items. Called before the first item flies to it.
    void RevealForIncomingItem();

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;
    void OnLateFrame() override;

private:
    void OnButtonClicked() { SetFoldoutState(!_isFoldedOut); }
    float ItemsHeight() const;
    void UpdateLayout();
    void UpdateHasItems();
    void SetHasItems(bool hasItems);
    void Resize(bool immediate);

    Engine::Ref<Engine::Button> _foldoutButton;
    Engine::Ref<FoldoutLayout> _foldsOther;  // a column that is folded when this one unfolds, because both together need too much space
    View::ToggleRef _foldedOutToggle;
    View::ToggleRef _canFoldoutToggle;
    View::ToggleRef _hideFoldoutToggle;  // on while the visible part has at least the height _minHeightToHide
    View::ToggleRef _hasItemsToggle;     // on while the column has items; must not deactivate them, because new items couldn't appear then
    Engine::Ref<Engine::RectTransform> _container;
    Engine::Ref<Engine::RectTransform> _itemsParent;
    float _maxFoldedInHeight = 0;
    float _minHeightToHide = 100;
    bool _startExtended = false;
    TweenData _foldout{.Duration = 0.25f, .Ease = Engine::Ease::OutQuad};
    TweenData _reveal{.Duration = 0.25f, .Ease = Engine::Ease::OutQuad};

    bool _isFoldedOut = false;
    std::optional<bool> _hasItems;
    bool _isItemComing = false;
    float _lastItemsHeight = -1;
    Engine::Ref<Engine::Tween> _folding;
    Engine::Ref<Engine::Tween> _revealing;
};

// Counts the notification badges in the hidden part of the column, for a badge on the button that expands it.
class FoldoutHiddenNotificationDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<FoldoutHiddenNotificationDisplay>& type);
    int CountHiddenDisplays() const;

protected:
    void OnShow() override;
    void OnHide() override;
    void OnLateFrame() override;

private:
    struct Badge {
        Engine::Ref<NotificationIcons::INotificationDisplay> display;
        Engine::Ref<Engine::StageObject> item;
    };
    void RescanDisplays();
    void SetHiddenCount(int count);
    void NotifyCountChanged(int count);
    void FadeTo(float alpha, Engine::Action<> onComplete);
    void OnFadedOut();

    Engine::Ref<FoldoutLayout> _foldout;
    Engine::Ref<Engine::RectTransform> _viewport;  // the visible area; a mask on it can reduce it further
    Engine::Ref<NotificationIcons::DynamicNotificationHolder> _hiddenHolder;
    Engine::Ref<Engine::CanvasGroup> _badgeFade;
    FoldoutLayout::TweenData _fade{.Duration = 0.15f};

    std::vector<Badge> _badges;
    std::uint32_t _scannedTree = 0;
    bool _isFadingOut = false;
    Engine::Ref<Engine::Tween> _fading;
};

}  // namespace Orvo::CustomUI
