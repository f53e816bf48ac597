#include "devtools/cheats/CheatList.h"

#ifdef CHEATS_ENABLED
#include "devtools/cheats/pages/Need.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "framework/ui/tutorials/TutorialsManager.h"

namespace Orvo::Debugging::Cheats {

using Conditions::ICondition;
using Tutorials::ATutorialAction;
using Tutorials::ATutorialStepList;

// All that designers can ask, with what each says now where nobody sets its fields.
static void ListConditions(CheatList& list) {
    for (const Engine::Type* type : Engine::Type::Subtypes<ICondition>()) {
        if (!type->CanMake()) continue;
        std::shared_ptr<ICondition> condition = type->New<ICondition>();
        list.Fact(type->ShortName(), [condition] {
            try {
                return condition->Evaluate() ? "yes" : "no";
            } catch (const std::exception&) {
                return "needs its fields";
            }
        });
    }
}

static void ListTutorials(CheatList& list) {
    for (Engine::DataSheet* sheet : Engine::DataSheet::All()) {
        auto* lesson = Engine::As<ATutorialStepList>(sheet);
        if (lesson) list.Method(lesson->AnalyticsID(), [lesson = Engine::Ref(lesson)] { Need<Tutorials::TutorialsManager>().TryStartTutorial(lesson.Get()); });
    }
}

// What the steps of a lesson can do, done now.
static void ListActions(CheatList& list) {
    for (const Engine::Type* type : Engine::Type::Subtypes<ATutorialAction>()) {
        if (type->CanMake()) list.Method(type->ShortName(), [type] { type->New<ATutorialAction>()->Execute(); });
    }
}

static void ListDesign(CheatList& list) {
    list.Page("Conditions", &ListConditions);
    list.Page("Begin a lesson", &ListTutorials);
    list.Page("Do what a lesson does", &ListActions);
}
static const CheatCategory design("Design", &ListDesign, "cn_blueprint");

}  // namespace Orvo::Debugging::Cheats
#endif
