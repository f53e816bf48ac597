#pragma once

#include "engine/math/Color.h"
#include "framework/ui/widgets/progress/AProgressController.h"
#include "framework/ui/widgets/progress/ProgressBarAnimation.h"

namespace Orvo::CustomUI {

class ABasicProgressBarDisplay;
class DeltaProgressBarView;

class AProgressBarController : public AProgressController {
public:
    virtual void SetFillColor(const Engine::Color& color) = 0;
};

// A progress bar that shows each change immediately, without an animation.
class BasicProgressBarController : public AProgressBarController {
public:
    static void Describe(Engine::TypeBuilder<BasicProgressBarController>& type);
    float DisplayedProgress() const override { return Progress(); }
    void SetDisplayedProgress(float progress) override { SetProgress(progress); }
    void SetFillColor(const Engine::Color& color) override;

protected:
    void OnCreate() override { HandleProgressChanged(0); }
    void HandleProgressChanged(float delta) override;
    void Fill(float progress) const;

private:
    Engine::Ref<ABasicProgressBarDisplay> _progressBarDisplay;
};

// A progress bar that moves gradually to its new value.
class AnimatedProgressBarController : public BasicProgressBarController {
public:
    static void Describe(Engine::TypeBuilder<AnimatedProgressBarController>& type);
    float DisplayedProgress() const override { return _displayedProgress; }
    void SetDisplayedProgress(float progress) override;
    // Sets the progress without an animation, and stops a running one.
    void JumpToProgress(float progress);

    ProgressBarAnimation Animation;

protected:
    void OnCreate() override { JumpToProgress(Progress()); }
    void HandleProgressChanged(float delta) override;

private:
    float _displayedProgress = 0;
};

// Shows the old and the new progress at the same time, and then animates the old one to the new value.
class DeltaProgressBarController : public AProgressBarController {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarController>& type);
    float DisplayedProgress() const override { return _displayedProgress; }
    void SetDisplayedProgress(float progress) override;
    void SetFillColor(const Engine::Color& color) override;
    void SetDeltaFillColor(const Engine::Color& color);

    void JumpToProgress(float progress);
    void SetProgressFromTo(float from, float to);
    // Sets the progress without starting the animation, so that the old value stays visible.
    void SetStaticProgress(float progress);

    bool IsAnimated() const { return _animate; }
    void SetAnimated(bool animate);

    ProgressBarAnimation Animation{0.2f};
    float MinimumDeltaAnimation = 0.01f;  // smaller changes aren't animated

protected:
    void OnCreate() override { JumpToProgress(Progress()); }
    void HandleProgressChanged(float delta) override;

private:
    void StartAnimation();

    Engine::Ref<DeltaProgressBarView> _progressBarView;
    float _displayedProgress = 0;
    bool _animate = true;
};

// The two fills of the bar. The main fill is on top and shows the lower value, the delta fill shows the higher one.
class DeltaProgressBarView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<DeltaProgressBarView>& type);

    void Setup(float targetFill, float currentFill);
    void SetDeltaProgress(float currentFill);  // updates the animated value
    void SetMainFillColor(const Engine::Color& color);
    void SetDeltaFillColor(const Engine::Color& color);

private:
    Engine::Ref<ABasicProgressBarDisplay> _mainFill;
    Engine::Ref<ABasicProgressBarDisplay> _deltaFill;
    bool _isDecreasing = false;
};

}  // namespace Orvo::CustomUI
