#pragma once

#include "engine/ui/Graphic.h"
#include "engine/ui/GraphicRaycaster.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace Orvo::Tutorials {

// An object in the world that defines the size of its lit area, in units of the canvas. The size is multiplied by the scale of the object.
class INonCanvasSpotlightTarget {
public:
    virtual ~INonCanvasSpotlightTarget() = default;
    virtual Engine::Vector2 CanvasSize() const = 0;
};

// A rounded rectangle or an ellipse around the center of the spotlight.
struct SpotlightShape {
    Engine::Vector2 Elongation{0, 0};  // half the size of the rectangle between the centers of the rounded corners
    Engine::Vector2 Radius{0, 0};

    // Returns the shape for an area of this size. If maxCornerRadius is below 1, returns a circle that contains the whole area.
    static SpotlightShape Around(const Engine::Vector2& windowSize, bool ellipse, float maxCornerRadius);
};

// Darkens the screen except for an area around its targets, and follows them.
class TutorialSpotlightController : public Engine::Graphic {
public:
    using Targets = std::vector<Engine::Ref<Engine::StageObject>>;
    static void Describe(Engine::TypeBuilder<TutorialSpotlightController>& type);

    bool Ellipse = false;
    bool Pulsate = false;
    float MaxCornerRadius = 0;
    float Feather = 2;

    // Moves the spotlight to the targets and turns it on. If no target is visible, only stores the targets.
    void FocusAt(Targets targets, const OffsetRecord& padding);
    void SetFocused(bool focused);
    void SnapToTargets();

    bool IsPointInSpotlight(const Engine::Vector2& screenPoint) const;
    // Returns whether the point is inside a target that is a UI element. Ignores objects in the world, because they have no exact area.
    bool IsPointInTargets(const Engine::Vector2& screenPoint) const;

    void Paint(Engine::Painter& painter) const override;

protected:
    void OnFrame() override;

private:
    std::optional<Engine::Rect> BoundingBox() const;

    Engine::Color _shadowColor{0, 0, 0, 0.5f};
    float _focusDuration = 1.5f;
    float _unfocusDuration = 0.05f;
    float _moveDuration = 0.3f;
    Engine::Vector2 _worldObjectSize{150, 150};  // the lit area around an object in the world whose scale is 1, in units of the canvas
    float _pulseScale = 0.05f;
    float _pulseFrequency = 1.2f;
    bool _ignoreTimeScale = true;  // if false, the spotlight stands still while the game is paused

    Targets _targets;
    OffsetRecord _padding;
    float _focus = 0;
    bool _isFocused = false;
    Engine::Vector3 _center{0, 0, 0}, _size{0, 0, 0};  // the current position and size of the lit area
    Engine::Vector3 _centerVelocity{0, 0, 0}, _sizeVelocity{0, 0, 0};
    float _pulseTime = 0;
};

// Lets touches through a blocking graphic if they hit a target of the spotlight.
class TutorialSpotlightRaycastFilter : public Engine::Component, public Engine::IRaycastFilter {
public:
    static void Describe(Engine::TypeBuilder<TutorialSpotlightRaycastFilter>& type);
    void SetFilterEnabled(bool enabled) { _filterEnabled = enabled; }
    bool IsRaycastValid(const Engine::Vector2& screenPoint, const Engine::Camera* camera) const override;

private:
    Engine::Ref<TutorialSpotlightController> _spotlight;
    bool _filterEnabled = false;
};

}  // namespace Orvo::Tutorials
