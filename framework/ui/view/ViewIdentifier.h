#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {

// Stands for one view, so that those who can't reach it, such as the steps of a tutorial, can follow whether it is shown.
class ViewIdentifier : public Engine::DataSheet {
public:
    Utils::SafeSignal<> ShowSignal;
    Utils::SafeSignal<> HideSignal;
    Utils::SafeSignal<bool> VisibilityChangedSignal;

    bool IsVisible() const { return _isVisible; }
    bool IsFirstTimeVisible() const { return _isVisible && _isFirstTime; }

    // None where nobody has said so.
    const Engine::StageObject* View() const { return _view.Get(); }

    void OnShow(const Engine::StageObject* view = nullptr);
    void OnHide();

private:
    Engine::Ref<const Engine::StageObject> _view;
    bool _isVisible = false;
    bool _isFirstTime = true;
};

// Reports for the view on whose object it stands.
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
