#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/StageObject.h"

namespace Orvo::CustomUI {

class AProgressDisplay;

// Stores a progress value and displays it. The displayed value can differ from the stored one during an animation.
class AProgressController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AProgressController>& type);

    float Progress() const { return _progress; }
    void SetProgress(float progress);
    virtual float DisplayedProgress() const = 0;
    virtual void SetDisplayedProgress(float progress) = 0;

    // The lowest and the highest allowed value.
    const Engine::Vector2& RangeConstraint() const { return _range; }
    bool HasConstraint() const { return _constrain; }

    // Sent if the stored or the displayed value has changed.
    Engine::Signal<AProgressController&> OnChangeEvent;

protected:
    float Constrained(float progress) const;
    void StoreProgress(float progress) { _progress = Constrained(progress); }  // doesn't notify any listeners
    // Called when SetProgress has stored a new value. delta is the requested change, which can be larger than the actual one because of the range.
    virtual void HandleProgressChanged(float delta) { OnChangeEvent.Dispatch(*this); }

private:
    float _progress = 1;
    bool _constrain = true;
    Engine::Vector2 _range{0, 1};
};

// Shows the progress in any number of displays.
class BasicProgressController : public AProgressController {
public:
    static void Describe(Engine::TypeBuilder<BasicProgressController>& type);
    float DisplayedProgress() const override { return Progress(); }
    void SetDisplayedProgress(float progress) override { SetProgress(progress); }

protected:
    void OnStart() override { HandleProgressChanged(0); }
    void HandleProgressChanged(float delta) override;

private:
    std::vector<Engine::Ref<AProgressDisplay>> _displays;
};

}  // namespace Orvo::CustomUI
