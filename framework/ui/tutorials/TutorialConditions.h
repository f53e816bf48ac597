#pragma once

#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "framework/ui/tutorials/TutorialParts.h"

// Conditions and actions for tutorials.
namespace Orvo::Tutorials {

// Met if a certain tutorial flag is completed. The flag is checked again after each tutorial.
class IsTutorialFlagCompleted : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<IsTutorialFlagCompleted>& type);
    void RegisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<TutorialFlag> _flag;
};

// Provides a number for a TutorialCondition.
class AIntReference {
public:
    virtual ~AIntReference() = default;
    virtual int GetValue() const = 0;
};
class TutorialCondition : public Conditions::AConstComparingCondition<int> {
public:
    static void Describe(Engine::TypeBuilder<TutorialCondition>& type);

protected:
    std::optional<int> TryGetValue() const override { return _sourceVal ? _sourceVal->GetValue() : 0; }

private:
    std::shared_ptr<AIntReference> _sourceVal;
};

class MarkTutorialFlagCompleted : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<MarkTutorialFlagCompleted>& type);
    void Execute() override;

private:
    Engine::Ref<TutorialFlag> _flag;
};

}  // namespace Orvo::Tutorials
