/*
 * Registers a set of properties that clips can animate and looks them up by name. Constructing one
 * of the static objects below puts its address into a shared map, which Find reads. A name is
 * unknown until its object has been constructed, so lookups belong after static initialisation.
 */
#include "engine/animation/AnimatedProperty.h"

#include <map>

#include "engine/draw/SpriteRenderer.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"

namespace Engine {

namespace {

// The map is a local static, created at the first call, because properties in other source files
// may register before the statics of this file exist. std::less<> lets Find search with a
// string_view without building a std::string.
std::map<std::string, const AnimatedProperty*, std::less<>>& All() {
    static std::map<std::string, const AnimatedProperty*, std::less<>> properties;
    return properties;
}

// A group that stops blocking touches while it is invisible lets them through immediately.
void SetBlocksRaycasts(CanvasGroup& group, bool blocks) { blocks ? group.SetBlocksRaycasts(true) : group.AllowRaycastsAtOnce(); }

const Animated<StageObject, &StageObject::IsActive, &StageObject::SetActive> active("active");
const Animated<Transform, &Transform::LocalPosition, &Transform::SetLocalPosition> position("position");
const Animated<Transform, &Transform::LocalAngles, &Transform::SetLocalAngles> rotation("rotation", true);
const Animated<Transform, &Transform::LocalScale, &Transform::SetLocalScale> scale("scale");
const Animated<RectTransform, &RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition> anchored("anchoredPosition");
const Animated<RectTransform, &RectTransform::SizeDelta, &RectTransform::SetSizeDelta> size("sizeDelta");
const Animated<RectTransform, &RectTransform::Pivot, &RectTransform::SetPivot> pivot("pivot");
const Animated<CanvasGroup, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha> alpha("CanvasGroup.alpha");
const Animated<CanvasGroup, &CanvasGroup::BlocksRaycasts, &SetBlocksRaycasts> touches("CanvasGroup.blocksRaycasts");
const Animated<Graphic, &Graphic::GetColor, &Graphic::SetColor> graphic("Graphic.color");
const Animated<Image, &Image::FillAmount, &Image::SetFillAmount> fill("Image.fillAmount");
const Animated<SpriteRenderer, &SpriteRenderer::GetColor, &SpriteRenderer::SetColor> sprite("SpriteRenderer.color");

}  // namespace

// If a name is registered twice, emplace keeps the first property. The map copies the name but
// holds a plain pointer, so a property must outlive the lookups.
AnimatedProperty::AnimatedProperty(std::string_view name, int width, bool isAngle) : _width(width), _isAngle(isAngle) { All().emplace(name, this); }

const AnimatedProperty* AnimatedProperty::Find(std::string_view name) {
    auto found = All().find(name);
    return found == All().end() ? nullptr : found->second;
}

}  // namespace Engine
