#include "framework/ui/view/ComponentViews.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"

namespace Orvo::View {

void AComponentViewBehaviour::OnShowView(IParentViewBehaviour* parentView) {
    OnViewVisibilityChanged(true);
    AViewBehaviour::OnShowView(parentView);
}

void AComponentViewBehaviour::OnHideView(IParentViewBehaviour* parentView) {
    OnViewVisibilityChanged(false);
    AViewBehaviour::OnHideView(parentView);
}

void ViewParticleSystemBehaviour::OnViewVisibilityChanged(bool visible) {
    auto* particles = GetComponent<Engine::ParticleSystem>();
    if (particles) visible ? particles->Play() : particles->Stop();
}

void ViewCanvasGroupBehaviour::OnViewVisibilityChanged(bool visible) {
    auto* group = GetComponent<Engine::CanvasGroup>();
    if (!group) return;
    group->SetAlpha(visible);
    group->SetInteractable(visible && _interactable);
    group->SetBlocksRaycasts(visible && _blocksRaycasts);
}

void ViewUniversalBehaviour::OnShowView(IParentViewBehaviour* parentView) {
    AViewBehaviour::OnShowView(parentView);
    SetComponentsEnabled(true);
}

void ViewUniversalBehaviour::OnHideView(IParentViewBehaviour* parentView) {
    AViewBehaviour::OnHideView(parentView);
    SetComponentsEnabled(false);
}

void ViewUniversalBehaviour::SetComponentsEnabled(bool enabled) const {
    for (const auto& component : _components) {
        if (component) component->SetEnabled(enabled);
    }
}

void ViewCanvasGroupBehaviour::Describe(Engine::TypeBuilder<ViewCanvasGroupBehaviour>& type) {
    type.Base<AViewBehaviour>();
    type.Fields<&ViewCanvasGroupBehaviour::_interactable, &ViewCanvasGroupBehaviour::_blocksRaycasts>();
}

void ViewUniversalBehaviour::Describe(Engine::TypeBuilder<ViewUniversalBehaviour>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&ViewUniversalBehaviour::_components>().FormerName("sceneComponentsToDisable");
}
static const Engine::Described<ViewCameraBehaviour, CameraRigBrainViewBehaviour, CameraRigCameraViewBehaviour, ViewRectMask2DBehaviour,
                               ViewGlyphtextTextBehaviour, ViewAnimationBehaviour, ViewMeshRendererBehaviour, ViewLightBehaviour,
                               ViewTrailRendererBehaviour, ViewAnimatorBehaviour, ViewCanvasParticlesBehaviour, ViewParticleSystemBehaviour>
    described;

// These views only change another component of their object.
template <class... T>
using NeedWhatTheyEnable = std::tuple<Engine::NeedsComponent<AComponentEnablingViewBehaviour<T>, T>...>;
static const NeedWhatTheyEnable<Engine::Camera, Engine::RectMask, Engine::Text, Engine::Animation, Engine::MeshRenderer, Engine::Sunlight,
                                Engine::TrailRenderer, Engine::CameraRigBrain, Engine::CameraRigCamera, Engine::Animator, Engine::ParticleGraphic>
    need;
static const Engine::NeedsComponent<ViewParticleSystemBehaviour, Engine::ParticleSystem> needsParticles;
static const Engine::NeedsComponent<ViewCanvasGroupBehaviour, Engine::CanvasGroup> needsGroup;

}  // namespace Orvo::View
