#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {

// Identifies a view, so that code without access to it, such as a step of a tutorial, can observe whether it is shown.
class ViewIdentifier : public Engine::DataSheet {
public:
    Utils::SafeSignal<> ShowSignal;
    Utils::SafeSignal<> HideSignal;
    Utils::SafeSignal<bool> VisibilityChangedSignal;

    bool IsVisible() const { return _isVisible; }
    bool IsFirstTimeVisible() const { return _isVisible && _isFirstTime; }

    // Returns the object of the view, or null while the view is hidden or if it hasn't provided its object.
    const Engine::StageObject* View() const { return _view.Get(); }

    void OnShow(const Engine::StageObject* view = nullptr);
    void OnHide();

private:
    Engine::Ref<const Engine::StageObject> _view;
    bool _isVisible = false;
    bool _isFirstTime = true;
};

// Reports the state of the view on its object to a ViewIdentifier.
class ViewStateNotifier : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewStateNotifier>& type);
    ViewIdentifier* Identifier() const { return _identifier.Get(); }

protected:
    void OnShow() override;
    void OnHide() override;

private:
    Engine::Ref<ViewIdentifier> _identifier;
};

}  // namespace Orvo::View
