#pragma once

#include "framework/core/loader/ILoadFinalizer.h"
#include "framework/scheduling/Fwd.h"
#include "framework/ui/tutorials/TutorialFlag.h"

namespace Entities::Tutorials {

// Starts the first stage for a new player directly after loading, instead of opening the main menu. Returns false and takes no energy if the stage
// can't start; then the next finalizer is used.
class TutorialLoadFinalizer : public Orvo::Loader::ILoadFinalizer {
public:
    static void Describe(Engine::TypeBuilder<TutorialLoadFinalizer>& type);
    TutorialLoadFinalizer() = default;
    explicit TutorialLoadFinalizer(Orvo::Tutorials::TutorialFlag* flag, Orvo::Tutorials::ATutorialStepList* stepList = nullptr);
    Engine::Task<bool> TryFinalizeLoad() override;

private:
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;  // completed when the tutorial has ended, or when the stage has started if there is none
    Engine::Ref<Orvo::Tutorials::ATutorialStepList> _tutorialStepList;
};

}  // namespace Entities::Tutorials
