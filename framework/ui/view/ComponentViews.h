#pragma once

#include "engine/animation/Animation.h"
#include "engine/animation/Animator.h"
#include "engine/draw/CameraRig.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/Sunlight.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ParticleGraphic.h"
#include "engine/ui/Text.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::View {

// The base of views that enable another component of their object while they are shown. They follow the requests of the parent view even if they
// are forced to hide.
class AComponentViewBehaviour : public AViewBehaviour {
public:
    void OnShowView(IParentViewBehaviour* parentView) override;
    void OnHideView(IParentViewBehaviour* parentView) override;

protected:
    virtual void OnViewVisibilityChanged(bool visible) = 0;
};

template <class T>
class AComponentEnablingViewBehaviour : public AComponentViewBehaviour {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<AViewBehaviour>();
    }

protected:
    void OnViewVisibilityChanged(bool visible) override {
        if (T* component = GetComponent<T>()) component->SetEnabled(visible);
    }
};

class ViewCameraBehaviour : public AComponentEnablingViewBehaviour<Engine::Camera> {};
class ViewRectMask2DBehaviour : public AComponentEnablingViewBehaviour<Engine::RectMask> {};
class ViewGlyphtextTextBehaviour : public AComponentEnablingViewBehaviour<Engine::Text> {};
class ViewAnimationBehaviour : public AComponentEnablingViewBehaviour<Engine::Animation> {};
class ViewMeshRendererBehaviour : public AComponentEnablingViewBehaviour<Engine::MeshRenderer> {};
class ViewLightBehaviour : public AComponentEnablingViewBehaviour<Engine::Sunlight> {};
class ViewTrailRendererBehaviour : public AComponentEnablingViewBehaviour<Engine::TrailRenderer> {};

class CameraRigBrainViewBehaviour : public AComponentEnablingViewBehaviour<Engine::CameraRigBrain> {};
class CameraRigCameraViewBehaviour : public AComponentEnablingViewBehaviour<Engine::CameraRigCamera> {};

// Designers can let these views ignore whether they are shown.
template <class T>
class AIgnorableEnablingViewBehaviour : public AComponentEnablingViewBehaviour<T> {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<AViewBehaviour>();
        type.template Field<&Kind::_ignoreViewVisibility>();
    }

protected:
    void OnViewVisibilityChanged(bool visible) override {
        if (!_ignoreViewVisibility) AComponentEnablingViewBehaviour<T>::OnViewVisibilityChanged(visible);
    }

    bool _ignoreViewVisibility = false;
};

class ViewAnimatorBehaviour : public AIgnorableEnablingViewBehaviour<Engine::Animator> {};
// Particles on a canvas disappear immediately when the view is hidden.
class ViewCanvasParticlesBehaviour : public AIgnorableEnablingViewBehaviour<Engine::ParticleGraphic> {};

// Makes everything below its object visible and touchable while the view is shown, and invisible and untouchable while it is hidden.
class ViewCanvasGroupBehaviour : public AComponentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewCanvasGroupBehaviour>& type);

protected:
    void OnViewVisibilityChanged(bool visible) override;

private:
    bool _interactable = true;
    bool _blocksRaycasts = true;
};

}  // namespace Orvo::View
