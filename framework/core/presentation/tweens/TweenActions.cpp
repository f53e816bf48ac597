// The actions that designers can use in animations. These classes are only used in data:
//
//     {"$type": "ObjectTweenSegment", "target": "#Card:RectTransform", "action": {"$type": "ScaleTweenAction", "to": [1.2, 1.2, 1], "duration": 0.2}}
#include "engine/draw/Renderer.h"
#include "engine/draw/Sprite.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/FluentExtensions.h"
#include "framework/core/presentation/tweens/APropertyTweenAction.h"

namespace Orvo::DataStructures {

// The frames of an animated sprite, in order.
class SpriteSheetDefinition : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<SpriteSheetDefinition>& type) { type.Field<&SpriteSheetDefinition::_sprites>().Needed(); }
    const std::vector<Engine::Ref<Engine::Sprite>>& Sprites() const { return _sprites; }

private:
    std::vector<Engine::Ref<Engine::Sprite>> _sprites;
};

}  // namespace Orvo::DataStructures

namespace Orvo::Tweening {

using namespace Engine;

// The classes of this group have no body because the base does all the work. It takes the target
// and value type from the setter: Transform::SetPosition makes this an action for a Transform.
// Each one is a class of its own so that data can choose it by name.
class MoveTweenAction : public APropertyTweenAction<&Transform::Position, &Transform::SetPosition> {};
class LocalMoveTweenAction : public APropertyTweenAction<&Transform::LocalPosition, &Transform::SetLocalPosition> {};
class LocalRotateTweenAction : public APropertyTweenAction<&Transform::LocalAngles, &Transform::SetLocalAngles> {};
// If Relative is true, the end value is added and not multiplied: from a scale of 1, an end value
// of 0.2 leads to 1.2.
class ScaleTweenAction : public APropertyTweenAction<&Transform::LocalScale, &Transform::SetLocalScale> {};

class AnchoredPositionTweenAction : public APropertyTweenAction<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition> {};
class SizeDeltaTweenAction : public APropertyTweenAction<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta> {};
class PivotTweenAction : public APropertyTweenAction<&RectTransform::Pivot, &RectTransform::SetPivot> {};
class AnchorMinTweenAction : public APropertyTweenAction<&RectTransform::AnchorMin, &RectTransform::SetAnchorMin> {};
class AnchorMaxTweenAction : public APropertyTweenAction<&RectTransform::AnchorMax, &RectTransform::SetAnchorMax> {};

class ColorTweenAction : public APropertyTweenAction<&Graphic::GetColor, &Graphic::SetColor> {};
class GraphicFadeTweenAction : public APropertyTweenAction<&Graphic::Alpha, &Graphic::SetAlpha> {};
class CanvasGroupFadeTweenAction : public APropertyTweenAction<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha> {};
class ImageFillTweenAction : public APropertyTweenAction<&Image::FillAmount, &Image::SetFillAmount> {};
class SliderValueTweenAction : public APropertyTweenAction<&Slider::Value, &Slider::SetValue> {};

// An action with an end value, but without a start value.
template <class T, class U>
class AValueTweenAction : public ATweenObjectAction<T> {
public:
    // Derived classes inherit this function, and Kind is then the derived class. Delay, duration
    // and ease come from the description of ATweenAction.
    template <class Kind>
    static void Describe(TypeBuilder<Kind>& type) {
        type.template Base<ATweenAction>();
        type.Field("to", &Kind::EndValue).FormerName("endValue");
    }
    U EndValue{};
};

// Width and height have separate actions, so that a sequence can give them different times and
// eases. SizeDeltaTweenAction animates both with one ease.
class SizeDeltaWidthTweenAction : public AValueTweenAction<RectTransform, float> {
    // Called through ATweenObjectAction::TryGetTween, which finds the RectTransform first and then
    // adds delay and ease to the result.
    Tween& GetTween(RectTransform& target) const override { return Core::FluentExtensions::DOSizeDeltaX(target, EndValue, Duration); }
};
class SizeDeltaHeightTweenAction : public AValueTweenAction<RectTransform, float> {
    Tween& GetTween(RectTransform& target) const override { return Core::FluentExtensions::DOSizeDeltaY(target, EndValue, Duration); }
};
class TypeTextTweenAction : public AValueTweenAction<Text, std::string> {
    Tween& GetTween(Text& target) const override {
        // TypeText gets two functions instead of the target, so SetSubject has to tell the tween
        // which object it belongs to. Both functions refer to the text directly and must not be
        // called after it is destroyed.
        return TypeText([&] { return target.GetText(); }, [&](const std::string& text) { target.SetText(text); }, EndValue, Duration)
            .SetSubject(target);
    }
};

// Shows the frames of a sprite sheet one after another and keeps the last one.
class SpriteSheetTweenAction : public ATweenObjectAction<Image> {
public:
    static void Describe(TypeBuilder<SpriteSheetTweenAction>& type) {
        type.Base<ATweenAction>();
        type.Field<&SpriteSheetTweenAction::Sheet>().Needed();
    }
    Ref<DataStructures::SpriteSheetDefinition> Sheet;

private:
    Tween& GetTween(Image& target) const override {
        // Holds its own reference to the sheet, so that playback doesn't depend on the field of
        // this action.
        auto show = [sheet = Sheet](Image& image, float frame) {
            // Without this check, size() - 1 would wrap around to a huge index for an empty sheet.
            if (!sheet || sheet->Sprites().empty()) return;
            const auto& frames = sheet->Sprites();
            // Cuts the value down to a whole index and limits it at both ends, because an ease can
            // overshoot. With 4 frames, 2.7 shows frame 2, while 4.0 and 4.3 show frame 3.
            // Negative values become 0 before the cast, which is undefined for values of -1 or
            // less.
            image.SetSprite(frames[std::min(static_cast<std::size_t>(std::max(frame, 0.f)), frames.size() - 1)].Get());
        };
        // The end value is the number of frames, not the last index, so that each frame gets an
        // equal share with a linear ease: 4 frames in 1 second show for 0.25 seconds each. Ending
        // at 3 would show the last frame only at the very end. Without a sheet, the tween keeps
        // its duration but changes nothing.
        float count = Sheet ? static_cast<float>(Sheet->Sprites().size()) : 0;
        // The getter returns 0 whatever sprite is shown, so the animation starts with the first
        // frame.
        return Animate(target, [](Image&) { return 0.f; }, show, count, Duration);
    }
};

// Animates a float property of one renderer's shader, such as "_Damage"; see docs/world.md. Other renderers with the same material don't change.
class ShaderValueTweenAction : public ATweenObjectAction<Renderer> {
public:
    static void Describe(TypeBuilder<ShaderValueTweenAction>& type) {
        type.Base<ATweenAction>();
        type.Field("property", &ShaderValueTweenAction::PropertyName).Needed().Names("shader property");
        type.Field("to", &ShaderValueTweenAction::EndValue);
        type.Field("from", &ShaderValueTweenAction::StartValue);
    }
    std::string PropertyName;
    float EndValue = 0;
    std::optional<float> StartValue;

private:
    Tween& GetTween(Renderer& target) const override {
        // Created once and copied into both functions, which then need neither the name nor this
        // action while the tween runs.
        Property property(PropertyName);
        auto get = [property](Renderer& renderer) {
            const Material* material = renderer.GetMaterial();
            // The renderer's own value comes first, and the material's value is the fallback. If
            // the material has 0.2 and the renderer has no value yet, the tween starts at 0.2.
            // Without a material the fallback is 0.
            return renderer.OwnValues.GetFloat(property, material ? material->GetFloat(property) : 0);
        };
        // Writes to the values of this renderer and leaves the shared material alone. The written
        // value stays there, so a later tween without a start value continues from it.
        ValueTween<float>& tween =
            Animate(target, get, [property](Renderer& renderer, float value) { renderer.OwnValues.SetFloat(property, value); }, EndValue, Duration);
        return StartValue ? tween.From(*StartValue) : tween;
    }
};

// Pushes a property away from its value, from where it swings back like a spring. Strength is the size of the push.
template <class T, class U>
class APunchTweenAction : public ATweenObjectAction<T> {
public:
    template <class Kind>
    static void Describe(TypeBuilder<Kind>& type) {
        type.template Base<ATweenAction>();
        type.template Field<&Kind::Strength>().FormerName("punch");
        type.template Fields<&Kind::Vibrato, &Kind::Elasticity>();
    }
    // Has the type of the animated property. There is no end value, since a punch returns to where
    // it began.
    U Strength{};
    int Vibrato = 10;
    float Elasticity = 1;
};

class PunchPositionTweenAction : public APunchTweenAction<Transform, Vector3> {
    Tween& GetTween(Transform& target) const override { return PunchPosition(target, Strength, Duration, Vibrato, Elasticity); }
};
class PunchRotationTweenAction : public APunchTweenAction<Transform, Vector3> {
    Tween& GetTween(Transform& target) const override { return BlendableRotationPunch(target, Strength, Duration, Vibrato, Elasticity); }
};
// With a strength of 0.2 on each axis, an object of scale 1 is pushed towards 1.2 and ends at 1
// again.
class PunchScaleTweenAction : public APunchTweenAction<Transform, Vector3> {
    Tween& GetTween(Transform& target) const override { return PunchScale(target, Strength, Duration, Vibrato, Elasticity); }
};
// Needs a RectTransform, and its strength has two components. For a target without one,
// TryGetTween returns null and no tween is created.
class PunchAnchoredPositionTweenAction : public APunchTweenAction<RectTransform, Vector2> {
    Tween& GetTween(RectTransform& target) const override {
        return Core::FluentExtensions::DOBlendablePunchAnchorPos(target, Strength, Duration, Vibrato, Elasticity);
    }
};

static const Described<MoveTweenAction, LocalMoveTweenAction, LocalRotateTweenAction, ScaleTweenAction, AnchoredPositionTweenAction,
                       SizeDeltaTweenAction, PivotTweenAction, AnchorMinTweenAction, AnchorMaxTweenAction, ColorTweenAction, GraphicFadeTweenAction,
                       CanvasGroupFadeTweenAction, ImageFillTweenAction, SliderValueTweenAction, SizeDeltaWidthTweenAction,
                       SizeDeltaHeightTweenAction, TypeTextTweenAction, PunchPositionTweenAction, PunchRotationTweenAction, PunchScaleTweenAction,
                       PunchAnchoredPositionTweenAction>
    described;

}  // namespace Orvo::Tweening
