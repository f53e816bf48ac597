#include "app/LessonCheck.h"

#include <fmt/format.h>

#include "engine/content/Assets.h"
#include "framework/ui/tutorials/TutorialStep.h"

namespace App {

using namespace Orvo::Tutorials;

void CheckLesson(Engine::Object& asset, TellMistake tell) {
    auto* lesson = Engine::AssetAs<TutorialStepList>(&asset);
    if (!lesson) return;
    if (lesson->StepCount() == 0) tell("It shows nothing. Give it a step.", "steps");
    for (int number = 0; const TutorialStep* step = lesson->TryGetStep(number); ++number) {
        auto need = [&](bool isMet, std::string_view field, std::string_view example) {
            if (!isMet) tell(fmt::format("Nothing ends this step. Name what does, such as {}.", example), fmt::format("steps[{}].{}", number, field));
        };
        need(!step->IsWaitUntilStep() || step->WaitUntil, "waitUntil", "{ \"$type\": \"WaitUntilSecondsPassed\", \"seconds\": 8 }");
        need(!step->IsButtonClickStep() || step->ClickTarget, "clickTarget", "data/tutorials/objects/towers");
        bool isDrag = step->StepType == TutorialStepType::Drag;
        need(!isDrag || step->DragFrom, "dragFrom", "data/tutorials/objects/lightning");
        need(!isDrag || step->DragTo, "dragTo", "data/tutorials/objects/lightning");
    }
}

}  // namespace App
