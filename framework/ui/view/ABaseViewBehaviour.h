#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/view/EventBehaviour.h"
#include "framework/ui/view/IViewBehaviour.h"

namespace Orvo::View {

// The base of all views. A view is shown if its parent view requests it, its object is active, and it isn't forced to hide. Derive from
// AViewBehaviour for a single piece of UI, or from ParentViewBehaviour for a panel that contains other views.
class ABaseViewBehaviour : public EventBehaviour, public virtual IViewBehaviour {
public:
    static constexpr std::string_view UNLINK_VIEW_REQUEST_EVENT = "__VIEW_UNLINK__";

    bool IsVisible() const { return _showState == ShowState::Shown; }
    bool IsHidden() const { return _showState == ShowState::Hidden; }  // also false if the view was never shown or hidden
    // True if the parent view has requested to show this view, even if the view is forced to hide.
    bool IsViewVisible() const { return _isViewVisible; }
    bool IsLinked() const { return _isLinked; }
    bool ForceHide() const { return _isForceHidden; }
    void SetForceHidden(bool hidden);

    // Called by the parent view when it shows, hides, links or unlinks this view. A root view has no parent, so it calls these functions itself.
    virtual void OnShowView(IParentViewBehaviour* parentView);
    virtual void OnHideView(IParentViewBehaviour* parentView);
    virtual void OnLinked(IParentViewBehaviour* parentView);
    virtual void OnUnlinked();

    void UnlinkFromParentBehaviour();
    IParentViewBehaviour* GetParentViewBehaviour() const;
    IMasterViewBehaviour* GetMasterView() const;

    Utils::SafeSignal<ABaseViewBehaviour&> OnDestroyed;

protected:
    // Called when the view is shown and when it is hidden. Overrides must call a base class that also overrides the hook.
    virtual void OnShow() {}
    virtual void OnHide() {}

    // Adds a listener that is removed automatically when the view is hidden. Call it in OnShow:
    //
    //     ListenWhileShown(button->Clicked, {this, &Shop::OnClicked});
    template <class... Args>
    void ListenWhileShown(Engine::Signal<Args...>& signal, std::type_identity_t<Engine::Action<Args...>> listener) {
        _subscriptionsWhileShown.Listen(signal, std::move(listener));
    }
    void ListenWhileShown(Unlockables::IRequirement& requirement, const Engine::Action<>& listener) {
        requirement.AddFollower(listener, _subscriptionsWhileShown);
    }
    template <class TEvent>
    void ListenWhileShown(Core::EventHandler<TEvent> handler) {
        _subscriptionsWhileShown.ListenToEvent<TEvent>(std::move(handler));
    }
    // Removes the listeners that were added with ListenWhileShown and calls OnShow again, if the view is shown. Call it after the displayed object was
    // replaced.
    void ShowAgain();

    virtual void OnShowInternal() { OnShow(); }
    virtual void OnHideInternal() { OnHide(); }
    virtual void ThisClassShouldNotBeInheritedDirectly() = 0;

    void UpdateVisibility(ShowState desired);
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    ShowState _showState = ShowState::Undefined;
    bool _isLinked = false;
    bool _isViewVisible = false;
    bool _isForceHidden = false;
    Core::Subscriptions _subscriptionsWhileShown;
};

// Links a view to its parent view, and relinks it if its object is moved to another parent.
class ParentLink {
public:
    static void Describe(Engine::TypeBuilder<ParentLink>& type);

    ViewBehaviourLinkType type = ViewBehaviourLinkType::Dynamic;
    bool relinkOnParentChange = true;

    void Initialize(ABaseViewBehaviour& view);
    void ChangeType(ViewBehaviourLinkType newType, ABaseViewBehaviour& view);
    void ParentChanged(ABaseViewBehaviour& view) const;

private:
    bool _initialized = false;
};

// A view with a parent view. Base is the base of simple views or of parent views.
template <class Base, class Interface>
class LinkedView : public Base, public virtual Interface {
public:
    ViewBehaviourLinkType LinkType() const override { return _link.type; }
    void SetLinkType(ViewBehaviourLinkType type) override { _link.ChangeType(type, *this); }

protected:
    void OnCreate() override {
        Base::OnCreate();
        _link.Initialize(*this);
    }
    void OnParentChanged() override {
        Base::OnParentChanged();
        _link.ParentChanged(*this);
    }
    ParentLink _link;

private:
    void ThisClassShouldNotBeInheritedDirectly() final {}
};

}  // namespace Orvo::View
