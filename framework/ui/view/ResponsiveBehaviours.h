#pragma once

#include <optional>

#include "engine/objects/StageObject.h"
#include "framework/core/presentation/TransformSnapshot.h"

namespace Engine {
class Camera;
}

namespace Orvo::View {

// Adapts something to the size of the screen, in pixels: whenever it is enabled and whenever that size changes.
class AResponsiveBehaviour : public Engine::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;
    virtual void OnResolutionChanged(const Engine::Vector2& screenSize) = 0;

private:
    void Refresh();
};

// Lets the camera on its object see as much from side to side on narrow screens as on others. So these see more above and below; a camera
// that looks down on the ground can move ahead there, so that less of it lies behind.
class CameraKeepWidth : public AResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CameraKeepWidth>& type);

protected:
    void OnCreate() override;
    void OnResolutionChanged(const Engine::Vector2& screenSize) override;

private:
    // From below the camera to where the lower edge of its picture meets the ground.
    float LowerEdge(float fieldOfView) const;

    float _fieldOfViewAcross = 20;  // degrees, at least
    float _movesAhead = 0;          // 1: the lower edge shows the same ground on every screen
    float _fieldOfView = 0;         // as designed, and on wide screens
    Engine::Vector3 _place{0, 0, 0};
};

// Keeps its object at one place of what the level's camera sees, however wide the screen is, and as far from it as it was put.
class ViewportAnchor : public AResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ViewportAnchor>& type);

    // From (0, 0) at the lower left to (1, 1), or as near to it as designers allow.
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

// Lets a camera without perspective see as much from side to side on every screen. On wish it also keeps one height of what it sees where it is.
class OrthographicCameraKeepWidth : public AResponsiveBehaviour {
public:
    enum class OffsetMode { LockBottom = 0, LockTop = 1, LockRelative = 2 };
    static void Describe(Engine::TypeBuilder<OrthographicCameraKeepWidth>& type);

    float OrthographicWidth() const;
    void SetOrthographicWidth(float width);
    void UpdateCamera();

protected:
    void OnResolutionChanged(const Engine::Vector2&) override { UpdateCamera(); }

private:
    float _orthographicWidth = 5;
    float _widescreenAspectRatioThreshold = 1;  // width to height, from which on a screen is wide
    float _widescreenMultiplier = 1;            // how much more is seen there
    bool _lockYOffset = false;
    OffsetMode _offsetMode = OffsetMode::LockBottom;
    float _yOffset = 0;              // seen from the camera's parent
    float _cameraRelativeYLock = 0;  // for LockRelative: 0 is the lower edge, 1 the upper one
};

// Knows two layouts: one for phones held upright, and one for tablets and whatever else is wide.
class AWidescreenResponsiveBehaviour : public AResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AWidescreenResponsiveBehaviour>& type);
    bool IsWide() const { return _isWide.value_or(false); }

protected:
    void OnResolutionChanged(const Engine::Vector2& screenSize) override;
    virtual void OnWidescreenStateChange(bool isWide) = 0;

private:
    float _thresholdAspectRatio = 0.75f;  // width to height; itself not wide yet
    std::optional<bool> _isWide;
};

class ResponsiveRectTransform : public AWidescreenResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ResponsiveRectTransform>& type);
    void SetWidescreenState(bool isWide);

protected:
    void OnWidescreenStateChange(bool isWide) override { SetWidescreenState(isWide); }

private:
    DataStructures::RectTransformSnapshot _portrait;
    DataStructures::RectTransformSnapshot _widescreen;
};

}  // namespace Orvo::View
