#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/objects/StageObject.h"

namespace Orvo::CustomUI {

class AProgressDisplay;

// Holds a progress and has it shown. What is shown may lag behind, where a change is animated.
class AProgressController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AProgressController>& type);

    float Progress() const { return _progress; }
    void SetProgress(float progress);
    virtual float DisplayedProgress() const = 0;
    virtual void SetDisplayedProgress(float progress) = 0;

    // The lowest and the highest value.
    const Engine::Vector2& RangeConstraint() const { return _range; }
    bool HasConstraint() const { return _constrain; }

    // After each change of what it stands for or shows.
    Engine::Signal<AProgressController&> OnChangeEvent;

protected:
    float Constrained(float progress) const;
    void StoreProgress(float progress) { _progress = Constrained(progress); }  // without telling anybody
    // The change may be larger than what the constraint left of it.
    virtual void HandleProgressChanged(float delta) { OnChangeEvent.Dispatch(*this); }

private:
    float _progress = 1;
    bool _constrain = true;
    Engine::Vector2 _range{0, 1};
};

// Has it shown in any displays.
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
