#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/multiviews/MultiViewComponents.h"

namespace Engine {
class Button;
class CanvasGroup;
class RectTransform;
}  // namespace Engine
namespace Orvo::NotificationIcons {
class DynamicNotificationHolder;
class INotificationDisplay;
}  // namespace Orvo::NotificationIcons

namespace Orvo::CustomUI {

// A column of which only the first items are seen until the player unfolds it. Without any it is out of the way.
class FoldoutLayout : public View::AViewBehaviour {
public:
    using TweenData = AMultiViewTweenComponent::TweenData;
    static void Describe(Engine::TypeBuilder<FoldoutLayout>& type);

    Engine::RectTransform* ItemsParent() const { return _itemsParent.Get(); }
    // Whether it takes room in its column.
    static bool IsActiveItem(const Engine::StageObject& item);

    bool IsFoldedOut() const { return _isFoldedOut; }
    void SetFoldoutState(bool foldedOut, bool immediate = false);
    // Before something flies to an item that isn't there yet.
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
    View::ToggleRef _foldedOutToggle;
    View::ToggleRef _canFoldoutToggle;
    View::ToggleRef _hideFoldoutToggle;       // on while what is seen is at least so high
    View::ToggleRef _hasItemsToggle;          // must leave the items active, or none would ever come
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

// Counts the badges that such a column keeps out of sight, for one on the button that unfolds it.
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
    void TellCount(int count);
    void FadeTo(float alpha, Engine::Action<> onComplete);
    void OnFadedOut();

    Engine::Ref<FoldoutLayout> _foldout;
    Engine::Ref<Engine::RectTransform> _viewport;  // a mask on it narrows it
    Engine::Ref<NotificationIcons::DynamicNotificationHolder> _hiddenHolder;
    Engine::Ref<Engine::CanvasGroup> _badgeFade;
    FoldoutLayout::TweenData _fade{.Duration = 0.15f};

    std::vector<Badge> _badges;
    std::uint32_t _scannedTree = 0;
    bool _isFadingOut = false;
    Engine::Ref<Engine::Tween> _fading;
};

}  // namespace Orvo::CustomUI
