#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/widgets/progress/ProgressTransforms.h"

namespace Orvo::CustomUI {

// The base of displays for a progress value from 0 (empty) to 1 (full).
class AProgressDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AProgressDisplay>& type);

    float Progress() const { return _progress; }  // the value before the progress transforms have changed it
    virtual void SetProgress(float progress);

protected:
    // Shows the value after the transforms.
    virtual void ApplyProgress(float progress) = 0;

private:
    float _progress = 0;
    std::vector<std::unique_ptr<AProgressTransform>> _progressTransforms;
};

}  // namespace Orvo::CustomUI
