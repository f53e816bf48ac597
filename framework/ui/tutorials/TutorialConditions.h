#pragma once

#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "framework/ui/tutorials/TutorialParts.h"

// What designers ask about tutorials, and tell of them.
namespace Orvo::Tutorials {

class ATutorialStepList;

class IsTutorialActiveCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsTutorialActiveCondition>& type);

protected:
    bool GetValue() const override;
};

class HasUncompletedTutorialsCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<HasUncompletedTutorialsCondition>& type);

protected:
    bool GetValue() const override;
};

class IsTutorialReadyCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsTutorialReadyCondition>& type);

protected:
    bool GetValue() const override;

private:
    Engine::Ref<ATutorialStepList> _tutorial;
};

// Looks again after each tutorial.
class IsTutorialFlagCompleted : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<IsTutorialFlagCompleted>& type);
    void RegisterListeners() override;
    void UnregisterListeners() override;

protected:
    bool GetValue() const override;

private:
    Engine::Ref<TutorialFlag> _flag;
};

class MarkTutorialFlagCompleted : public ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<MarkTutorialFlagCompleted>& type);
    void Execute() override;

private:
    Engine::Ref<TutorialFlag> _flag;
};

}  // namespace Orvo::Tutorials
