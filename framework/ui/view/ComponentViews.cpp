/*
 * Switches components such as cameras, texts and particle systems together with the view on their
 * object. AComponentViewBehaviour turns the show and hide requests of the parent view into one
 * call, OnViewVisibilityChanged, and the views derived from it decide what that changes.
 * ViewUniversalBehaviour overrides the requests itself and switches a list of components. The
 * static objects at the end register types and the components that views need.
 */
#include "framework/ui/view/ComponentViews.h"

#include "engine/content/AssetReview.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"

namespace Orvo::View {

void AComponentViewBehaviour::OnShowView(IParentViewBehaviour* parentView) {
    // Runs before the base class, so the component is already switched when the base class handles
    // the request.
    OnViewVisibilityChanged(true);
    AViewBehaviour::OnShowView(parentView);
}

void AComponentViewBehaviour::OnHideView(IParentViewBehaviour* parentView) {
    OnViewVisibilityChanged(false);
    AViewBehaviour::OnHideView(parentView);
}

// Emits particles only while the view is shown. Existing particles finish their movement.
class ViewParticleSystemBehaviour : public AComponentViewBehaviour {
protected:
    void OnViewVisibilityChanged(bool visible) override {
        auto* particles = GetComponent<Engine::ParticleSystem>();
        if (particles) visible ? particles->Play() : particles->Stop();
    }
};

void ViewCanvasGroupBehaviour::OnViewVisibilityChanged(bool visible) {
    auto* group = GetComponent<Engine::CanvasGroup>();
    if (!group) return;
    // The bool becomes an alpha of 1 or 0. With _interactable true and _blocksRaycasts false,
    // showing sets 1, true and false, and hiding sets 0, false and false.
    group->SetAlpha(visible);
    group->SetInteractable(visible && _interactable);
    group->SetBlocksRaycasts(visible && _blocksRaycasts);
}

// Enables the components that designers have listed while the view is shown.
class ViewUniversalBehaviour : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewUniversalBehaviour>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&ViewUniversalBehaviour::_components>().FormerName("sceneComponentsToDisable");
    }
    void OnShowView(IParentViewBehaviour* parentView) override {
        AViewBehaviour::OnShowView(parentView);
        // Unlike in AComponentViewBehaviour, the components are switched after the base class has
        // handled the request.
        SetComponentsEnabled(true);
    }
    void OnHideView(IParentViewBehaviour* parentView) override {
        AViewBehaviour::OnHideView(parentView);
        SetComponentsEnabled(false);
    }

private:
    void SetComponentsEnabled(bool enabled) const {
        for (const auto& component : _components) {
            // An empty entry is skipped, so the rest of the list is still switched.
            if (component) component->SetEnabled(enabled);
        }
    }

    std::vector<Engine::Ref<Engine::Component>> _components;
};

void ViewCanvasGroupBehaviour::Describe(Engine::TypeBuilder<ViewCanvasGroupBehaviour>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&ViewCanvasGroupBehaviour::_interactable, &ViewCanvasGroupBehaviour::_blocksRaycasts>();
}

static const Engine::Described<ViewCameraBehaviour, CameraRigBrainViewBehaviour, CameraRigCameraViewBehaviour, ViewRectMask2DBehaviour,
                               ViewGlyphtextTextBehaviour, ViewAnimationBehaviour, ViewMeshRendererBehaviour, ViewLightBehaviour,
                               ViewTrailRendererBehaviour, ViewAnimatorBehaviour, ViewCanvasParticlesBehaviour, ViewParticleSystemBehaviour>
    described;

// These views only change another component of their object.
template <class... T>
using NeedWhatTheyEnable = std::tuple<Engine::NeedsComponent<AComponentEnablingViewBehaviour<T>, T>...>;
// Expands to one requirement for each listed type: Engine::Text, for example, gives
// NeedsComponent<AComponentEnablingViewBehaviour<Engine::Text>, Engine::Text>. A view that enables
// a new type needs an entry here.
static const NeedWhatTheyEnable<Engine::Camera, Engine::RectMask, Engine::Text, Engine::Animation, Engine::MeshRenderer, Engine::Sunlight,
                                Engine::TrailRenderer, Engine::CameraRigBrain, Engine::CameraRigCamera, Engine::Animator, Engine::ParticleGraphic>
    need;
// This view and ViewCanvasGroupBehaviour don't derive from AComponentEnablingViewBehaviour, so the
// list above can't cover them.
static const Engine::NeedsComponent<ViewParticleSystemBehaviour, Engine::ParticleSystem> needsParticles;
static const Engine::NeedsComponent<ViewCanvasGroupBehaviour, Engine::CanvasGroup> needsGroup;

}  // namespace Orvo::View
