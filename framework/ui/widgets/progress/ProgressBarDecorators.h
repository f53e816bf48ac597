#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/widgets/progress/ProgressBars.h"

// Optional additions to a progress bar.
namespace Orvo::CustomUI {

// Colours the changing part of the bar on its object, with separate colours for increases and decreases.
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

// Shows the progress as a percentage. The number is animated together with a DeltaProgressBarController. For other bars it changes immediately.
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
    float _target = 0;  // the displayed value, or the end value of the current animation
    float _lastShownValue = 0;
};

// Divides a bar into a number of segments.
class ProgressBarSegmentsController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ProgressBarSegmentsController>& type);
    void SetSegmentCount(int count);

private:
    DynamicStageObjectList<Engine::Transform> _segments;
};

}  // namespace Orvo::CustomUI
