#pragma once

#include <optional>

#include "engine/objects/StageObject.h"

namespace Orvo::View {

// The base of components that adapt to the screen size in pixels. They are updated when they are enabled and when the size changes.
class AResponsiveBehaviour : public Engine::Component {
protected:
    void OnEnable() override;
    virtual void OnResolutionChanged(const Engine::Vector2& screenSize) = 0;

private:
    void Refresh();
};

// Keeps the horizontal field of view of the camera on its object at a minimum, so that narrow screens show the same width. They show more above and
// below instead. A camera that looks down at the ground can also move forward, so that less of the ground behind is visible.
class CameraKeepWidth : public AResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CameraKeepWidth>& type);

protected:
    void OnCreate() override;
    void OnResolutionChanged(const Engine::Vector2& screenSize) override;

private:
    // Returns the horizontal distance from the camera to the point where the lower edge of its view meets the ground.
    float LowerEdge(float fieldOfView) const;

    float _fieldOfViewAcross = 20;  // minimum horizontal field of view, in degrees
    // How far the camera moves forward, from 0 (not at all) to 1 (until the lower edge shows the same ground on every screen).
    float _movesAhead = 0;
    float _fieldOfView = 0;  // the vertical field of view as designed, which is used on wide screens
    Engine::Vector3 _originalPosition{0, 0, 0};
};

// Keeps its object at a fixed point in the view of the level's camera on every screen. The distance to the camera doesn't change.
class ViewportAnchor : public AResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewportAnchor>& type);

    // Sets the fixed point in the camera's view, from (0, 0) at the lower left to (1, 1) at the upper right. The point is limited to the range that
    // designers allow.
    void SetAnchorPoint(const Engine::Vector2& point);
    const Engine::Vector3& Offset() const { return _offset; }
    void SetOffset(const Engine::Vector3& offset);
    void UpdatePosition();

protected:
    void OnStart() override { UpdatePosition(); }
    void OnResolutionChanged(const Engine::Vector2&) override { UpdatePosition(); }
    virtual Engine::Vector3 CalculatePosition(const Engine::Camera& camera, const Engine::Vector2& anchorPoint) const;

private:
    Engine::Vector2 _anchorPoint{0.5f, 0.5f};
    Engine::Vector2 _lowestPoint{0, 0};
    Engine::Vector2 _highestPoint{1, 1};
    Engine::Vector3 _offset{0, 0, 0};
    std::optional<float> _distance;
};

// Makes an orthographic camera show the same width on every screen. Optionally also moves the camera, so that the lower edge, the upper edge or a
// point between them always shows the same height.
class OrthographicCameraKeepWidth : public AResponsiveBehaviour {
public:
    enum class OffsetMode { LockBottom = 0, LockTop = 1, LockRelative = 2 };
    static void Describe(Engine::TypeBuilder<OrthographicCameraKeepWidth>& type);

    float OrthographicWidth() const;  // visible width on this screen
    void SetOrthographicWidth(float width) { Set(_orthographicWidth, width); }
    void SetWidescreenMultiplier(float multiplier) { Set(_widescreenMultiplier, multiplier); }
    void SetLockYOffset(bool isLocked) { Set(_lockYOffset, isLocked); }
    void SetMode(OffsetMode mode) { Set(_offsetMode, mode); }
    void SetYOffset(float offset) { Set(_yOffset, offset); }
    void SetCameraRelativeYLock(float lock) { Set(_cameraRelativeYLock, lock); }
    void UpdateCamera();

protected:
    void OnResolutionChanged(const Engine::Vector2&) override { UpdateCamera(); }

private:
    void Set(auto& setting, auto value) {
        setting = value;
        UpdateCamera();
    }

    float _orthographicWidth = 5;
    float _widescreenAspectRatioThreshold = 1;  // screens with a higher ratio of width to height count as wide
    float _widescreenMultiplier = 1;            // factor for the visible width on wide screens
    bool _lockYOffset = false;
    OffsetMode _offsetMode = OffsetMode::LockBottom;
    float _yOffset = 0;              // height of the locked edge or point, relative to the parent of the camera
    float _cameraRelativeYLock = 0;  // the locked point in LockRelative mode, from 0 (lower edge) to 1 (upper edge)
};

// The base of components with two layouts: one for phones in portrait mode, and one for tablets and other wide screens.
class AWidescreenResponsiveBehaviour : public AResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AWidescreenResponsiveBehaviour>& type);
    bool IsWide() const { return _isWide.value_or(false); }

protected:
    void OnResolutionChanged(const Engine::Vector2& screenSize) override;
    virtual void OnWidescreenStateChange(bool isWide) = 0;

private:
    float _thresholdAspectRatio = 0.75f;  // ratio of width to height; screens with a higher ratio count as wide
    std::optional<bool> _isWide;
};

}  // namespace Orvo::View
