#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/progress/ProgressTransforms.h"

namespace Orvo::CustomUI {

// Shows one number, in whatever form: 0 is empty and 1 is full.
class AProgressDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AProgressDisplay>& type);

    float Progress() const { return _progress; }  // as it was given
    virtual void SetProgress(float progress);

protected:
    // Shows it, as the transforms leave it.
    virtual void ApplyProgress(float progress) = 0;

private:
    float _progress = 0;
    std::vector<std::unique_ptr<AProgressTransform>> _progressTransforms;
};

// Shows it in several displays at once.
class ProgressMultiDisplay : public AProgressDisplay {
public:
    static void Describe(Engine::TypeBuilder<ProgressMultiDisplay>& type);

protected:
    void ApplyProgress(float progress) override;

private:
    std::vector<Engine::Ref<AProgressDisplay>> _displays;
};

}  // namespace Orvo::CustomUI
