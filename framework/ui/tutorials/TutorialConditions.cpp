/*
 * Lets conditions, requirements and actions query or change tutorial progress. Some ask the
 * tutorials manager service and yield false while it is absent, others read a referenced flag or
 * step list. Both users of a flag pass it through the same usability test first, so a missing flag
 * logs an error and counts as not completed.
 */
#include "framework/ui/tutorials/TutorialConditions.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/ui/tutorials/TutorialsManager.h"

namespace Orvo::Tutorials {

using Core::AGame;

class IsTutorialActiveCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsTutorialActiveCondition>& type) { type.SaveName("TutorialActiveCondition").Base<ABoolCondition>(); }

protected:
    bool GetValue() const override {
        auto* tutorials = AGame::Service<ITutorialsManager>();
        return tutorials && tutorials->IsTutorialActive();
    }
};

class HasUncompletedTutorialsCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<HasUncompletedTutorialsCondition>& type) { type.SaveName("UncompletedTutsCond").Base<ABoolCondition>(); }

protected:
    bool GetValue() const override {
        auto* tutorials = AGame::Service<TutorialsManager>();
        return tutorials && tutorials->HasAnyUncompletedTutorials();
    }
};

class IsTutorialReadyCondition : public Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<IsTutorialReadyCondition>& type) {
        type.Base<ABoolCondition>().Field<&IsTutorialReadyCondition::_tutorial>().Needed();
    }

protected:
    // An unset tutorial counts as not ready.
    bool GetValue() const override { return _tutorial && _tutorial->IsReadyToStart(); }

private:
    Engine::Ref<ATutorialStepList> _tutorial;
};

// A flag with an empty save ID is treated like a missing one. The error is logged on each call, so
// a condition evaluated often repeats it.
static bool IsUsable(const Engine::Ref<TutorialFlag>& flag) {
    if (flag && !flag->SaveID().empty()) return true;
    Debug::LogError("Missing tutorial flag!");
    return false;
}

bool IsTutorialFlagCompleted::GetValue() const { return IsUsable(_flag) && _flag->IsCompleted(); }

void IsTutorialFlagCompleted::RegisterListeners() {
    // Deactivation is the only event listened to here, so setting a flag in the middle of a
    // tutorial doesn't itself cause a new check.
    WhenService<ITutorialsManager>([this](ITutorialsManager& tutorials) { ListenTo(tutorials.TutorialDeactivated); });
}

void MarkTutorialFlagCompleted::Execute() {
    if (IsUsable(_flag)) _flag->SetIsCompleted(true);
}

void TutorialCondition::Describe(Engine::TypeBuilder<TutorialCondition>& type) {
    type.Base<AConstComparingCondition>();
    type.Field<&TutorialCondition::_sourceVal>().Needed();
    type.Saved<&TutorialCondition::_sourceVal>().FormerName("_SourceVal");
    // Tries the rule with 0 and 1, whatever the source currently returns. "At least 1" fails for 0
    // and passes for 1, so it is accepted. "At least 0" passes for both and "at least 2" fails for
    // both, so each gets the message. A source that also returns other numbers is still judged by
    // these two alone.
    type.Check([](const TutorialCondition& condition) {
        auto passes = [&](int value) {
            return Conditions::ComparisonActivationRuleExtension::CompareValues(condition._activationRule, value, condition._activationVal);
        };
        return passes(0) == passes(1) ? "The condition has the same result for 0 and 1, so it has no effect. Set another activationVal." : "";
    });
}
void IsTutorialFlagCompleted::Describe(Engine::TypeBuilder<IsTutorialFlagCompleted>& type) {
    type.SaveName("IsTutorialFlagCompleted").Base<ABoolRequirement>();
    type.Field<&IsTutorialFlagCompleted::_flag>().Needed();
    type.Saved("TutorialFlag", &IsTutorialFlagCompleted::_flag);
}
void MarkTutorialFlagCompleted::Describe(Engine::TypeBuilder<MarkTutorialFlagCompleted>& type) {
    type.Field<&MarkTutorialFlagCompleted::_flag>().Needed();
}

}  // namespace Orvo::Tutorials
