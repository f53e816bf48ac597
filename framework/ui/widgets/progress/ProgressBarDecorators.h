#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/progress/ProgressBars.h"

namespace Engine {
class Text;
class Tween;
}  // namespace Engine

// What designers add to a bar.
namespace Orvo::CustomUI {

// Paints a gain and a loss in colours of their own, on the same object as the bar.
class DeltaProgressBarColorController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarColorController>& type);

    Engine::Color IncreasingColor{0, 1, 0, 1};
    Engine::Color DecreasingColor{1, 0, 0, 1};

protected:
    void OnCreate() override;

private:
    void OnChange(AProgressController& bar) const;
};

// Paints a bar by how full it is, on the same object as the bar.
class ProgressBarGradientColorController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarGradientColorController>& type);

    Engine::Color EmptyColor{1, 0, 0, 1};
    Engine::Color FullColor{0, 1, 0, 1};

protected:
    void OnCreate() override;
    virtual Engine::Color GetColor(float part) const;

private:
    void OnChange(AProgressController& bar) const;
};

// Says in a text how full a bar is. It counts while a change of the bar is animated.
class ProgressBarPercentageDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarPercentageDisplay>& type);
    void DisplayPercentage(float valueBetweenZeroOne);

    Engine::Ref<AProgressBarController> ProgressBarController;
    Engine::Ref<Engine::Text> ValueText;

protected:
    void OnShow() override;
    void OnHide() override;

private:
    void OnProgressChanged(AProgressController& bar);

    Engine::Ref<Engine::Tween> _counting;
    float _target = 0;  // what the text shows, or is on its way to
    float _lastShownValue = 0;
};

// Divides a bar into segments.
class ProgressBarSegmentsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarSegmentsController>& type);
    void SetSegmentCount(int count);

private:
    DynamicStageObjectList<Engine::Transform> _segments;
};

}  // namespace Orvo::CustomUI
