/*
 * Draws a dark overlay with a soft-edged hole around a set of targets. FocusAt stores the targets
 * and fades in _focus, which scales the darkness; OnFrame then eases _center and _size towards the
 * current bounding box, and Paint builds the mesh from those values. The touch tests work on the
 * same targets and moving area, and the raycast filter combines them to decide whether a touch
 * passes through a blocking graphic.
 */
#include "framework/ui/tutorials/TutorialSpotlight.h"

#include "engine/Time.h"
#include "engine/draw/Painter.h"
#include "engine/math/SmoothDamp.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/ui/tutorials/TutorialUtils.h"

namespace Orvo::Tutorials {

using Engine::Rect;
using Engine::Vector2;
using Engine::Vector3;

// For an area of 300 by 400, half is (150, 200) and the circle gets half the diagonal, 250, as its
// radius. With maxCornerRadius 40, the radius is 40 and the elongation (110, 160), so the sides
// still reach 150 and 200. The ellipse only touches the sides, so the corners of the area stay
// dark.
SpotlightShape SpotlightShape::Around(const Vector2& windowSize, bool ellipse, float maxCornerRadius) {
    Vector2 half = windowSize / 2.f;
    if (ellipse) return {{0, 0}, half};
    float radiusAround = glm::length(half);
    if (maxCornerRadius < 1) return {{0, 0}, Vector2(radiusAround)};
    float radius = std::min(radiusAround, maxCornerRadius);
    return {glm::max(half - radius, Vector2(0)), Vector2(radius)};
}

std::optional<Rect> TutorialSpotlightController::BoundingBox() const {
    // The limits start inverted, so without a usable target max stays below min and the check at
    // the end returns nullopt. That check also catches negative padding that uses up the whole
    // area.
    Vector2 min(std::numeric_limits<float>::max()), max(std::numeric_limits<float>::lowest());
    for (const auto& target : _targets) {
        if (!target) continue;
        const auto* sized = target->GetComponent<INonCanvasSpotlightTarget>();
        // The absolute value keeps the size positive for mirrored objects. GetLocalRect ignores
        // this size for UI elements.
        Vector2 size = (sized ? sized->CanvasSize() : _worldObjectSize) * glm::abs(Vector2(target->GetTransform().LossyScale()));
        std::optional<Rect> area = TutorialUtils::GetLocalRect(GetRectTransform(), *target, size);
        if (!area) continue;
        min = glm::min(min, area->min);
        max = glm::max(max, area->Max());
    }
    min -= Vector2(_padding.Left, _padding.Bottom);
    max += Vector2(_padding.Right, _padding.Top);
    if (max.x <= min.x || max.y <= min.y) return {};
    return Rect::FromCorners(min, max);
}

void TutorialSpotlightController::FocusAt(Targets targets, const OffsetRecord& padding) {
    _targets = std::move(targets);
    _padding = padding;
    if (!BoundingBox()) return;
    if (_focus < 0.01f) {
        SnapToTargets();
        // SnapToTargets has just set full focus. Both values are reset, or SetFocused would see
        // nothing to change and there would be no fade-in.
        _focus = 0;
        _isFocused = false;
    }
    SetFocused(true);
}

void TutorialSpotlightController::SetFocused(bool focused) {
    // A running tween is replaced even if it has the same goal. The new one starts from the
    // current _focus, so the darkness doesn't jump.
    if (_isFocused == focused && !Engine::Tweens::IsTweening(this)) return;
    _isFocused = focused;
    Engine::Tweens::KillTarget(this);
    auto show = [this](float focus) { Set(_focus, focus); };
    Engine::Animate(_focus, focused, focused ? _focusDuration : _unfocusDuration, show)
        .SetEase(focused ? Engine::Ease::OutCubic : Engine::Ease::InCubic)
        .SetUnscaled(_ignoreTimeScale)
        .SetSubject(*this);
}

void TutorialSpotlightController::SnapToTargets() {
    std::optional<Rect> area = BoundingBox();
    if (!area) return;
    Engine::Tweens::KillTarget(this);
    _focus = 1;
    _isFocused = true;
    _center = Vector3(area->Center(), 0);
    _size = Vector3(area->size, 0);
    _centerVelocity = _sizeVelocity = Vector3(0);
    Repaint();
}

void TutorialSpotlightController::OnFrame() {
    if (_focus <= 0) return;
    std::optional<Rect> area = BoundingBox();
    if (!area) return;
    auto delta = static_cast<float>(_ignoreTimeScale ? Engine::Time::UnscaledDelta() : Engine::Time::Delta());
    // At time 0 the sine in Paint is 0, so a spotlight that doesn't pulsate keeps its exact size.
    _pulseTime = Pulsate ? _pulseTime + delta : 0;
    constexpr float anySpeed = std::numeric_limits<float>::max();
    _center = Engine::SmoothDamp(_center, Vector3(area->Center(), 0), _centerVelocity, _moveDuration, anySpeed, delta);
    _size = Engine::SmoothDamp(_size, Vector3(area->size, 0), _sizeVelocity, _moveDuration, anySpeed, delta);
    Repaint();
}

// Draws a ring of three lines: the inner edge, where the shadow starts; the outer edge, where it is complete; and one far outside the screen.
void TutorialSpotlightController::Paint(Engine::Painter& painter) const {
    if (_focus <= 0) return;
    constexpr int corners = 64;
    constexpr float farAway = 6000;
    float pulse = 1 + _pulseScale * std::sin(_pulseTime * _pulseFrequency * 2 * std::numbers::pi_v<float>);
    SpotlightShape shape = SpotlightShape::Around(Vector2(_size) * pulse, Ellipse, MaxCornerRadius);
    Engine::Color shadow = _shadowColor, clear = _shadowColor;
    shadow.a *= _focus;
    clear.a = 0;
    std::vector<Engine::MeshVertex> vertices;
    std::vector<int> indices;
    for (int i = 0; i < corners; ++i) {
        // The half step puts 16 corners in each quadrant and none on an axis, where sign could
        // give 0 and pull the corner to the middle of a side.
        float angle = (static_cast<float>(i) + 0.5f) / corners * 2 * std::numbers::pi_v<float>;
        Vector2 outwards(std::cos(angle), std::sin(angle));
        Vector2 edge = Vector2(_center) + shape.Elongation * glm::sign(outwards) + shape.Radius * outwards;
        vertices.push_back({edge - outwards * Feather / 2.f, {0, 0}, clear});
        vertices.push_back({edge + outwards * Feather / 2.f, {0, 0}, shadow});
        vertices.push_back({edge + outwards * farAway, {0, 0}, shadow});
        int current = i * 3, next = (i + 1) % corners * 3;
        // The first pass makes the feathered band and the second the solid band, with two
        // triangles per corner each. Nothing covers the middle, so it stays clear.
        for (int line : {0, 1}) {
            for (int index : {current + line, next + line, current + line + 1, current + line + 1, next + line, next + line + 1})
                indices.push_back(index);
        }
    }
    painter.DrawMesh(vertices, indices);
}

bool TutorialSpotlightController::IsPointInSpotlight(const Vector2& screenPoint) const {
    if (!IsActiveAndEnabled() || !_isFocused) return false;
    std::optional<Vector2> local = GetRectTransform().ScreenToLocal(screenPoint, Engine::Canvas::CameraOf(GetObject()));
    // This tests the plain rectangle, without the rounded corners, ellipse or pulse that Paint
    // adds.
    return local && Rect{Vector2(_center) - Vector2(_size) / 2.f, Vector2(_size)}.Contains(*local);
}

bool TutorialSpotlightController::IsPointInTargets(const Vector2& screenPoint) const {
    return IsActiveAndEnabled() && std::ranges::any_of(_targets, [&](const auto& target) {
               const auto* element = target ? Engine::As<Engine::RectTransform>(&target->GetTransform()) : nullptr;
               return element && element->ContainsScreenPoint(screenPoint, Engine::Canvas::CameraOf(*target));
           });
}

// False means that the touch passes through. Both tests must hold, so a target can't be touched
// before the moving area has reached the point, or once the spotlight is being turned off.
bool TutorialSpotlightRaycastFilter::IsRaycastValid(const Vector2& screenPoint, const Engine::Camera*) const {
    return !_filterEnabled || !_spotlight || !_spotlight->IsPointInSpotlight(screenPoint) || !_spotlight->IsPointInTargets(screenPoint);
}

void TutorialSpotlightController::Describe(Engine::TypeBuilder<TutorialSpotlightController>& type) {
    using Self = TutorialSpotlightController;
    type.Base<Graphic>();
    type.Field<&Self::_shadowColor>();
    type.Field<&Self::_focusDuration>().FormerName("focusAnimDuration");
    type.Field<&Self::_unfocusDuration>().FormerName("unfocusAnimDuration");
    type.Field<&Self::_moveDuration>().FormerName("moveAnimDuration");
    type.Fields<&Self::_worldObjectSize, &Self::_pulseScale, &Self::_pulseFrequency, &Self::_ignoreTimeScale>();
}

void TutorialSpotlightRaycastFilter::Describe(Engine::TypeBuilder<TutorialSpotlightRaycastFilter>& type) {
    type.Field<&TutorialSpotlightRaycastFilter::_spotlight>().Needed();
}

}  // namespace Orvo::Tutorials
