#pragma once

#include "framework/core/loader/ILoadFinalizer.h"
#include "framework/ui/tutorials/TutorialFlag.h"

namespace Orvo::Tutorials {
class ATutorialStepList;
}

namespace Entities::Tutorials {

// Takes a new player straight into his first stage, past the main view. Where that can't be, the next finalizer has its turn, and
// nothing was paid.
class TutorialLoadFinalizer : public Orvo::Loader::ILoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<TutorialLoadFinalizer>& type);
    TutorialLoadFinalizer() = default;
    explicit TutorialLoadFinalizer(Orvo::Tutorials::TutorialFlag* flag, Orvo::Tutorials::ATutorialStepList* stepList = nullptr);
    Engine::Task<bool> TryFinalizeLoad() override;

private:
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;  // completed by the start of that stage
    Engine::Ref<Orvo::Tutorials::ATutorialStepList> _tutorialStepList;
};

}  // namespace Entities::Tutorials
