#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/ParentViewBehaviour.h"

namespace Orvo::View {

// The root of views that are added to a screen from another scene. It links itself to the controller of the screen.
class ScreenRootParentViewBehaviour : public LinkedView<ABaseParentViewBehaviour, IChildScreenRootViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<ScreenRootParentViewBehaviour>& type);
    void FindAndLinkToScreenController() override;

protected:
    void OnCreate() override;
};

// Makes a canvas visible and touchable only while its view is shown.
class ViewCanvasBehaviour : public AViewBehaviour {
protected:
    void OnCreate() override;
    void OnShow() override { SetVisible(true); }
    void OnHide() override { SetVisible(false); }

private:
    void SetVisible(bool visible) const;
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::GraphicRaycaster> _graphicRaycaster;
};

// Enables components only while their view is shown, for example the camera of a screen.
class ViewComponentDisableBehaviour : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewComponentDisableBehaviour>& type);

protected:
    void OnShow() override { SetTargetsEnabled(true); }
    void OnHide() override { SetTargetsEnabled(false); }

private:
    void SetTargetsEnabled(bool enabled) const;
    std::vector<Engine::Ref<Engine::Component>> _disableTargets;
};

// Deactivates its object while the view is hidden.
class ViewStageObjectDeactivateBehaviour : public ParentViewBehaviour {
public:
    void OnShowView(IParentViewBehaviour* parentView) override;
    void OnHideView(IParentViewBehaviour* parentView) override;
};

}  // namespace Orvo::View
