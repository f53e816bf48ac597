#pragma once

#include <optional>

#include "engine/objects/StageObject.h"
#include "framework/core/presentation/TransformSnapshot.h"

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

// Lets the camera on its object see as much from side to side on narrow screens as on others.
class CameraKeepWidth : public AResponsiveBehaviour {
public:
    static void Describe(Engine::TypeBuilder<CameraKeepWidth>& type);

protected:
    void OnCreate() override;
    void OnResolutionChanged(const Engine::Vector2& screenSize) override;

private:
    float _fieldOfViewAcross = 20;  // degrees, at least
    float _fieldOfView = 0;         // as designed, and on wide screens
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
