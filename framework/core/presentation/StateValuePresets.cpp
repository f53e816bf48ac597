// The property values that designers can use in state presets and toggles. These classes are only used in data:
//
//     {"$type": "GraphicAlphaPreset", "value": 0.5}
#include "engine/animation/Animator.h"
#include "engine/draw/Material.h"
#include "engine/draw/Sprite.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/math/Angles.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasScaler.h"
#include "engine/ui/FlowLayoutGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LinearLayoutGroup.h"
#include "engine/ui/Mask.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/StatePreset.h"
#include "framework/core/presentation/StylePresets.h"
#include "framework/core/presentation/Toggles.h"
#include "framework/core/presentation/TransformSnapshot.h"
#include "framework/core/scene/MaxSizeFitter.h"

namespace Orvo::StateControls {

using namespace Engine;
using VisualPresets::ColorStylePreset;
using VisualPresets::SpriteStylePreset;

namespace {

// The type in which a preset stores the argument of a setter: a Ref for a pointer, otherwise the type itself.
template <class T>
struct Stored {
    using Type = T;
    // Hands out a reference to the stored value, so a copy is made only if the setter itself takes
    // its argument by value.
    static const T& Get(const T& value) { return value; }
};
// Chosen for pointer arguments: a setter that takes a Sprite* gets a preset that stores a
// Ref<Sprite>, which can be filled from data.
template <class T>
struct Stored<T*> {
    using Type = Ref<T>;
    // The result is passed on without a check, so what an unset reference does is up to the
    // setter.
    static T* Get(const Ref<T>& value) { return value.Get(); }
};

// Left without a body on purpose of the match below: a setter of another shape, such as one with
// two arguments or a return value, doesn't compile. Such cases use Does instead.
template <auto Setter>
struct Parts;
// Takes the setter's type apart. Target is the class that declares the setter, which can be a base
// of the class named in the expression. References and const are removed from the argument, so a
// setter that takes const std::string& gives a stored std::string.
template <class T, class V, void (T::*Setter)(V)>
struct Parts<Setter> {
    using Target = T;
    using Value = Stored<std::remove_cvref_t<V>>;
};

// Calls a setter of the target with the value.
template <auto Setter, class Parts = Parts<Setter>>
class Sets : public AStateValuePreset<typename Parts::Target, typename Parts::Value::Type> {
    // PresetState needs "this->" because it belongs to a base class that depends on the template
    // arguments, where a plain name isn't looked up.
    void ApplyTo(typename Parts::Target& target) override { (target.*Setter)(Parts::Value::Get(this->PresetState)); }
};

// Calls a function with the target and the value.
template <class T, class U, auto Apply>
class Does : public AStateValuePreset<T, U> {
    // Apply is part of the type, so it has to be a constant, such as a lambda without captures.
    // All it can work with is the target and the stored value.
    void ApplyTo(T& target) override { Apply(target, this->PresetState); }
};

}  // namespace

// A class with an empty body adds just its name, which data uses as "$type". Target and value type
// follow from the setter. Renaming a class therefore breaks the data that names it, and changing a
// setter's argument type changes what the data must contain.
class BehaviourEnabledPreset : public Sets<&Component::SetEnabled> {};
class StageObjectActivePreset : public Sets<&StageObject::SetActive> {};

class CanvasGroupAlphaPreset : public Sets<&CanvasGroup::SetAlpha> {};
class CanvasGroupBlockRaycastPreset : public Sets<&CanvasGroup::SetBlocksRaycasts> {};
class CanvasGroupInteractablePreset : public Sets<&CanvasGroup::SetInteractable> {};
class CanvasSortingLayerPreset : public Sets<&Canvas::SetSortingLayer> {
public:
    CanvasSortingLayerPreset() { PresetState = "Default"; }  // an empty name would be the layer of the canvas above
};
class CanvasOrderInLayerPreset : public Sets<&Canvas::SetSortingOrder> {};
class CanvasScalerReferenceResolutionPreset : public Sets<&CanvasScaler::SetReferenceResolution> {};
class SelectableInteractablePreset : public Sets<&Selectable::SetInteractable> {};
// The cast picks one overload of SetText, because a template argument can't be deduced from an
// overloaded name. The setter takes the string by value, so the preset keeps its own text and can
// be applied again.
class GlyphtextTextTextPreset : public Sets<static_cast<void (Text::*)(std::string)>(&Text::SetText)> {};

class RectMaskPaddingPreset : public Sets<&RectMask::SetPadding> {};

class GraphicAlphaPreset : public Sets<&Graphic::SetAlpha> {};
class GraphicColorPreset : public Sets<&Graphic::SetColor> {};
class GraphicMaterialPreset : public Sets<&Graphic::SetMaterial> {};
class ImageFillAmountPreset : public Sets<&Image::SetFillAmount> {};
class ImageSpritePreset : public Sets<&Image::SetSprite> {};
// The colour is read from the shared style when the preset is applied, so a later change of the
// style shows only after the next call. Without a style the graphic keeps its colour.
class GraphicStyleColorPreset : public Does<Graphic, Ref<ColorStylePreset>, [](Graphic& target, const Ref<ColorStylePreset>& style) {
    if (style) target.SetColor(style->Color);
}> {};
// A missing style keeps the current sprite, but a style with an unset sprite still calls the
// setter.
class ImageStyleSpritePreset : public Does<Image, Ref<SpriteStylePreset>, [](Image& target, const Ref<SpriteStylePreset>& style) {
    if (style) target.SetSprite(style->Sprite.Get());
}> {};

// Names Renderer as the target itself. With Sets, an inherited SetEnabled would make the base
// class that declares it the target, and the preset would then accept other components too.
class RendererEnabledPreset : public AStateValuePreset<Renderer, bool> {
    void ApplyTo(Renderer& target) override { target.SetEnabled(PresetState); }
};
class RendererMaterialPreset : public Sets<&Renderer::SetMaterial> {};
class SpriteRendererSpritePreset : public Sets<&SpriteRenderer::SetSprite> {};
class SpriteRendererColorPreset : public Sets<&SpriteRenderer::SetColor> {};
class SpriteRendererMaskInteractionPreset : public Sets<&SpriteRenderer::SetMaskInteraction> {};
// Changes only the alpha and keeps the colour that the sprite has at that moment: (1, 0.5, 0, 1)
// with the value 0.25 becomes (1, 0.5, 0, 0.25).
class SpriteRendererAlphaPreset
    : public Does<SpriteRenderer, float, [](SpriteRenderer& target, float alpha) { target.SetColor(target.GetColor().WithAlpha(alpha)); }> {};
// Written out because IsEmitting is assigned directly, and Sets needs a setter function.
class TrailRendererEmittingPreset : public AStateValuePreset<TrailRenderer, bool> {
    void ApplyTo(TrailRenderer& target) override { target.IsEmitting = PresetState; }
};
class ParticleSystemPlayingPreset : public AStateValuePreset<ParticleSystem, bool> {
public:
    static void Describe(TypeBuilder<ParticleSystemPlayingPreset>& type) {
        AStateValuePreset<ParticleSystem, bool>::Describe(type);
        type.Field<&ParticleSystemPlayingPreset::_withChildren>();
    }

private:
    void ApplyTo(ParticleSystem& target) override { PresetState ? target.Play(_withChildren) : target.Stop(_withChildren); }

    bool _withChildren = true;
};
// Calls Play each time the preset is applied, without checking which state the animator is in.
class AnimatorPlayPreset : public Does<Animator, std::string, [](Animator& target, const std::string& state) { target.Play(state); }> {};

using Sizes = void (LayoutElement::*)(Axis, float);
// Fixes the axis at compile time, because these setters take two arguments and Sets accepts one.
// LayoutElementMinHeightPreset with the value 40 calls SetMinSize(Axis::Vertical, 40).
template <Sizes Set, Axis Along>
class SizesElement : public Does<LayoutElement, float, [](LayoutElement& target, float size) { (target.*Set)(Along, size); }> {};
class LayoutElementMinHeightPreset : public SizesElement<&LayoutElement::SetMinSize, Axis::Vertical> {};
class LayoutElementMinWidthPreset : public SizesElement<&LayoutElement::SetMinSize, Axis::Horizontal> {};
class LayoutElementPreferredHeightPreset : public SizesElement<&LayoutElement::SetPreferredSize, Axis::Vertical> {};
class LayoutElementPreferredWidthPreset : public SizesElement<&LayoutElement::SetPreferredSize, Axis::Horizontal> {};
class LayoutElementFlexibleHeightPreset : public SizesElement<&LayoutElement::SetFlexibleSize, Axis::Vertical> {};
class LayoutElementFlexibleWidthPreset : public SizesElement<&LayoutElement::SetFlexibleSize, Axis::Horizontal> {};
class LayoutElementIgnorePreset : public Sets<&LayoutElement::SetIgnoreLayout> {};
class LayoutElementPriorityPreset : public Sets<&LayoutElement::SetLayoutPriority> {};
class LayoutGroupChildAlignmentPreset : public Sets<&LayoutGroup::SetAlignment> {};
class MaxSizeFitterMaxHeightPreset : public Sets<&Entities::Utils::MaxSizeFitter::SetMaxHeight> {};
class FlowLayoutGroupSpacingPreset : public Sets<&FlowLayoutGroup::SetSpacing> {};
class LayoutGroupReverseArrangementPreset : public Sets<&LinearLayoutGroup::SetReversed> {};

class RectTransformAnchoredPositionPreset : public Sets<&RectTransform::SetAnchoredPosition> {};
class RectTransformSizeDeltaPreset : public Sets<&RectTransform::SetSizeDelta> {};
// Writes the current height back with the new width: a size delta of (100, 40) with the value 250
// becomes (250, 40). As the other axis is read on each call, this preset and the one for the
// height can be applied to the same target in either order.
class RectTransformSizeDeltaWidthPreset
    : public Does<RectTransform, float, [](RectTransform& target, float width) { target.SetSizeDelta({width, target.SizeDelta().y}); }> {};
class RectTransformSizeDeltaHeightPreset
    : public Does<RectTransform, float, [](RectTransform& target, float height) { target.SetSizeDelta({target.SizeDelta().x, height}); }> {};
class RectTransformPivotPreset : public Sets<&RectTransform::SetPivot> {};

// Both corners are stored together, so that one call sets them and the target never has the new
// minimum with the old maximum.
struct Anchors {
    Vector2 min{0, 0}, max{0, 0};

    static void Describe(TypeBuilder<Anchors>& type) { type.Fields<&Anchors::min, &Anchors::max>(); }
};
class RectTransformAnchorsPreset
    : public Does<RectTransform, Anchors, [](RectTransform& target, const Anchors& anchors) { target.SetAnchors(anchors.min, anchors.max); }> {};

// Distances from the four edges. Positive values move an edge inwards, on every side.
struct Offsets {
    float left = 0, right = 0, top = 0, bottom = 0;

    static void Describe(TypeBuilder<Offsets>& type) { type.Fields<&Offsets::left, &Offsets::right, &Offsets::top, &Offsets::bottom>(); }
};
// SetOffsets takes the lower left and the upper right corner. Inwards means a negative direction
// for the right and top edges, hence the minus signs: left 10, right 20, top 5 and bottom 8 become
// (10, 8) and (-20, -5).
class RectTransformOffsetsPreset : public Does<RectTransform, Offsets, [](RectTransform& target, const Offsets& offsets) {
    target.SetOffsets({offsets.left, offsets.bottom}, {-offsets.right, -offsets.top});
}> {};

// Copies pivot, anchors, size and position once, when applied, and doesn't follow the model
// afterwards. Parent, rotation and scale aren't copied. Without a model the target stays as it is.
class RectTransformMatchPreset : public Does<RectTransform, Ref<RectTransform>, [](RectTransform& target, const Ref<RectTransform>& model) {
    if (!model) return;
    // The anchored position is measured between pivot and anchors, so it is set last, when both
    // already match the model.
    target.SetPivot(model->Pivot());
    target.SetPlace(model->AnchorMin(), model->AnchorMax(), model->SizeDelta());
    target.SetAnchoredPosition(model->AnchoredPosition());
}> {};
// Keeps the whole layout in the preset itself, so unlike RectTransformMatchPreset it needs no
// second object as a model.
class RectTransformSnapshotPreset
    : public Does<RectTransform, DataStructures::RectTransformSnapshot,
                  [](RectTransform& target, const DataStructures::RectTransformSnapshot& snapshot) { snapshot.ApplyTo(target); }> {};

// Base for position and rotation, which share the choice between local and world space. ApplyTo is
// left to the derived classes.
class APosePreset : public AStateValuePreset<Transform, Vector3> {
public:
    // A template, because each derived class is described with a builder of its own type. The base
    // call adds the value, and without it only the flag would be described.
    template <class Kind>
    static void Describe(TypeBuilder<Kind>& type) {
        AStateValuePreset<Transform, Vector3>::Describe(type);
        type.Field("local", &Kind::SetLocal).FormerName("setLocal");
    }

    bool SetLocal = false;  // if true, the value is relative to the parent instead of the world
};
class TransformPositionPreset : public APosePreset {
    // For a parent at (10, 0, 0) without rotation or scale, the value (1, 0, 0) puts the object at
    // (11, 0, 0) in the world if SetLocal is true, otherwise at (1, 0, 0).
    void ApplyTo(Transform& target) override { SetLocal ? target.SetLocalPosition(PresetState) : target.SetPosition(PresetState); }
};
class TransformRotationPreset : public APosePreset {
    void ApplyTo(Transform& target) override {
        // Data holds the rotation as Euler angles, but both setters take a quaternion.
        Quaternion rotation = FromEuler(PresetState);
        SetLocal ? target.SetLocalRotation(rotation) : target.SetRotation(rotation);
    }
};
// Has no choice of space: the scale is relative to the parent.
class TransformScalePreset : public Sets<&Transform::SetLocalScale> {};

// The cast selects the overload that takes a localized string, as for the text preset above. The
// preset stores its own copy of that string.
class LocalizeTermPreset : public Sets<static_cast<void (Localization::LocalizeStringEvent::*)(const Localization::EngineLocalizedString&)>(
                               &Localization::LocalizeStringEvent::SetTerm)> {};
// Runs the preset of another component, so that states can be built from shared parts. It has no
// value, which is why Describe adds no field. The presets that it starts must not lead back to the
// same component, or the calls would never return.
class StatePresetApply : public AStateValuePreset<StatePresetBehaviour> {
public:
    static void Describe(TypeBuilder<StatePresetApply>&) {}
    void ApplyTo(StatePresetBehaviour& target) override { target.Apply(); }
};
// Passes only the state, so the second argument of SetState keeps its default.
// CombinedTogglePreset asks for an immediate update instead.
class ToggleableStatePreset : public Does<AToggleableBehaviour, bool, [](AToggleableBehaviour& target, bool state) { target.SetState(state); }> {};
// The preset itself is the source of the request, which is why it is Tracked. Applying it again
// replaces its own request and leaves those of other presets in place.
class CombinedTogglePreset : public AStateValuePreset<CombinedToggleReceiver, bool>, public Tracked {
    void ApplyTo(CombinedToggleReceiver& target) override { target.AddRequest(this, PresetState, true); }
};

// Nothing calls this object by name. It is there for what Described does with the listed types,
// since data refers to presets by name and not through C++ code.
static const Described<BehaviourEnabledPreset, StageObjectActivePreset, CanvasGroupAlphaPreset, CanvasGroupBlockRaycastPreset,
                       CanvasGroupInteractablePreset, CanvasOrderInLayerPreset, CanvasScalerReferenceResolutionPreset, SelectableInteractablePreset,
                       GlyphtextTextTextPreset, GraphicAlphaPreset, GraphicColorPreset, GraphicMaterialPreset, ImageFillAmountPreset,
                       ImageSpritePreset, ImageStyleSpritePreset, GraphicStyleColorPreset, LayoutElementMinHeightPreset, LayoutElementMinWidthPreset,
                       LayoutElementPreferredHeightPreset, LayoutElementPreferredWidthPreset, LayoutElementFlexibleHeightPreset,
                       LayoutElementFlexibleWidthPreset, LayoutElementIgnorePreset, LayoutElementPriorityPreset, LayoutGroupChildAlignmentPreset,
                       LayoutGroupReverseArrangementPreset, RectTransformAnchoredPositionPreset, RectTransformSizeDeltaPreset,
                       RectTransformSizeDeltaWidthPreset, RectTransformSizeDeltaHeightPreset, RectTransformPivotPreset, RectTransformAnchorsPreset,
                       RectTransformOffsetsPreset, RectTransformMatchPreset, RectTransformSnapshotPreset, TransformPositionPreset,
                       TransformRotationPreset, TransformScalePreset, LocalizeTermPreset, StatePresetApply, ToggleableStatePreset,
                       CombinedTogglePreset, RendererEnabledPreset, RendererMaterialPreset, SpriteRendererSpritePreset, SpriteRendererColorPreset,
                       SpriteRendererMaskInteractionPreset, SpriteRendererAlphaPreset, AnimatorPlayPreset, TrailRendererEmittingPreset,
                       CanvasSortingLayerPreset, FlowLayoutGroupSpacingPreset, MaxSizeFitterMaxHeightPreset, RectMaskPaddingPreset>
    described;

}  // namespace Orvo::StateControls
