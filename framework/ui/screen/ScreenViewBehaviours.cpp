/*
 * Carries the shown or hidden state of a view over to engine objects: to a canvas group and
 * raycaster, to a list of components, or to the active flag of the whole object. The behaviours
 * react to the show and hide calls of their base classes and keep no visibility state of their
 * own. The root behaviour is different: it connects views from another scene to the master view
 * that it finds.
 */
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/ParentViewBehaviour.h"

namespace Orvo::View {

// The root of views that are added to a screen from another scene. It links itself to the controller of the screen.
class ScreenRootParentViewBehaviour : public LinkedView<ABaseParentViewBehaviour, IChildScreenRootViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<ScreenRootParentViewBehaviour>& type) {
        type.Base<ABaseParentViewBehaviour>();
        type.Field<&ScreenRootParentViewBehaviour::_link>();
    }
    // Asks the master first, so that a repeated call doesn't link this root twice. Without a
    // master it only logs an error and stays unlinked.
    void FindAndLinkToScreenController() override {
        IMasterViewBehaviour* master = GetMasterView();
        if (!master) {
            Debug::LogError(fmt::format("[ScreenRootParentViewBehaviour] Could not find MasterView. ({})", GetObject().Path()), this);
        } else if (!master->IsViewBehaviorLinked(*this)) {
            master->LinkViewBehavior(*this);
        }
    }

protected:
    void OnCreate() override {
        LinkedView::OnCreate();
        // With any other link type nothing is linked here, and FindAndLinkToScreenController has
        // to be called from elsewhere.
        if (LinkType() == ViewBehaviourLinkType::Dynamic) FindAndLinkToScreenController();
    }
};

// Makes a canvas visible and touchable only while its view is shown.
class ViewCanvasBehaviour : public AViewBehaviour {
protected:
    // Both components are fetched before the base class runs, so that they are already set if it
    // shows or hides the view.
    void OnCreate() override {
        _canvasGroup = &GetObject().GetOrAddComponent<Engine::CanvasGroup>();
        _graphicRaycaster = &GetObject().GetOrAddComponent<Engine::GraphicRaycaster>();
        AViewBehaviour::OnCreate();
    }
    void OnShow() override { SetVisible(true); }
    void OnHide() override { SetVisible(false); }

private:
    // Alpha 0 alone would only change the look. The other flags and the raycaster keep a hidden
    // view from taking input. The object itself stays active.
    void SetVisible(bool visible) const {
        if (_canvasGroup) {
            _canvasGroup->SetAlpha(visible ? 1.f : 0.f);
            _canvasGroup->SetInteractable(visible);
            _canvasGroup->SetBlocksRaycasts(visible);
        }
        if (_graphicRaycaster) _graphicRaycaster->SetEnabled(visible);
    }
    Engine::Ref<Engine::CanvasGroup> _canvasGroup;
    Engine::Ref<Engine::GraphicRaycaster> _graphicRaycaster;
};

// Enables components only while their view is shown, for example the camera of a screen.
class ViewComponentDisableBehaviour : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewComponentDisableBehaviour>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&ViewComponentDisableBehaviour::_disableTargets>();
    }

protected:
    void OnShow() override { SetTargetsEnabled(true); }
    void OnHide() override { SetTargetsEnabled(false); }

private:
    void SetTargetsEnabled(bool enabled) const {
        for (const auto& target : _disableTargets) {
            // Empty entries in the list are skipped.
            if (target) target->SetEnabled(enabled);
        }
    }
    std::vector<Engine::Ref<Engine::Component>> _disableTargets;
};

// Deactivates its object while the view is hidden.
class ViewStageObjectDeactivateBehaviour : public ParentViewBehaviour {
public:
    void OnShowView(IParentViewBehaviour* parentView) override {
        // The base class handles the change first, so it runs while the object is still inactive.
        ParentViewBehaviour::OnShowView(parentView);
        GetObject().SetActive(true);
    }
    void OnHideView(IParentViewBehaviour* parentView) override {
        // Here the base class runs while the object is still active, before it is switched off.
        ParentViewBehaviour::OnHideView(parentView);
        GetObject().SetActive(false);
    }
};

static const Engine::Described<ViewCanvasBehaviour, ViewStageObjectDeactivateBehaviour> described;

}  // namespace Orvo::View
