#pragma once

#include "engine/animation/Animation.h"
#include "engine/draw/CameraRig.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/draw/world/Sunlight.h"
#include "engine/ui/Mask.h"
#include "engine/ui/ParticleGraphic.h"
#include "engine/ui/Text.h"
#include "framework/ui/view/AViewBehaviour.h"

// Views that switch another component of their own object. It follows what the parent asks for, also while the view itself
// is forced to hide.
namespace Orvo::View {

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

// New particles come only while the view is shown; those that fly end their way.
class ViewParticleSystemBehaviour : public AComponentViewBehaviour {
protected:
    void OnViewVisibilityChanged(bool visible) override;
};
// Those among the elements of a canvas can't be seen at all while it is hidden.
class ViewCanvasParticlesBehaviour : public AComponentEnablingViewBehaviour<Engine::ParticleGraphic> {};

class ViewAnimatorBehaviour : public AComponentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewAnimatorBehaviour>& type);

protected:
    void OnViewVisibilityChanged(bool visible) override;

private:
    bool _ignoreViewVisibility = false;
};

// Makes everything below visible and touchable, or neither.
class ViewCanvasGroupBehaviour : public AComponentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewCanvasGroupBehaviour>& type);

protected:
    void OnViewVisibilityChanged(bool visible) override;

private:
    bool _interactable = true;
    bool _blocksRaycasts = true;
};

// Switches whatever components designers name, after the view itself.
class ViewUniversalBehaviour : public AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewUniversalBehaviour>& type);
    void OnShowView(IParentViewBehaviour* parentView) override;
    void OnHideView(IParentViewBehaviour* parentView) override;

private:
    void SetComponentsEnabled(bool enabled) const;

    std::vector<Engine::Ref<Engine::Component>> _components;
};

}  // namespace Orvo::View
