#include "framework/ui/tutorials/TutorialStep.h"

#include "engine/Log.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Tutorials {

// One that can't be asked skips nothing, and keeps nobody from the next step.
bool TutorialStep::CheckAlreadyCompleted() const {
    return std::ranges::any_of(SkipStepIfAnyTrue, [](const auto& condition) {
        bool isTrue = false;
        if (condition) Engine::Guarded("A tutorial", [&] { isTrue = condition->Evaluate(); });
        return isTrue;
    });
}

static std::string NameOf(const TutorialStep::Reference& reference) { return reference ? reference->Name() : "NULL"; }

std::string TutorialStep::GetTaskSummary() const {
    switch (StepType) {
        case TutorialStepType::TapToContinue: return "Tap to continue";
        case TutorialStepType::ClickButton: return "Click on " + NameOf(ClickTarget);
        case TutorialStepType::Drag: return "Drag from " + NameOf(DragFrom) + " to " + NameOf(DragTo);
        case TutorialStepType::WaitUntil: return WaitUntil ? WaitUntil->ToString() : "Wait until NULL";
        case TutorialStepType::WaitForSeconds: return fmt::format("Wait for {:.2f}s", SecondsToWait);
        default: return "";
    }
}

std::string TutorialStep::GetStepSummary() const {
    std::string summary = GetTaskSummary();
    if (!summary.empty() && (ShowBubble || !StepName.empty())) summary = " (" + summary + ")";
    if (ShowBubble) {
        std::string text = BubbleMessage.IsEmpty() ? "" : BubbleMessage.ToString();
        summary = (text.empty() ? "<empty bubble>" : "\"" + text + "\"") + summary;
        if (!StepName.empty()) summary = StepName + " " + summary;
    } else {
        summary = StepName + summary;
    }
    return summary.empty() ? "Empty step" : summary;
}

bool TutorialStepList::IsReadyToStart() const {
    if (!_enabled) return false;
    for (const auto& condition : _startConditions) {
        if (!condition) Debug::LogError("Tutorial step => " + _analyticsID + " start condition null!");
        if (!condition || !condition->Evaluate()) return false;
    }
    return true;
}

std::string TutorialStepList::DescribeStartConditions() const {
    if (!_enabled) return "disabled";
    if (_startConditions.empty()) return "no start conditions";
    std::string all;
    for (const auto& held : _startConditions) {
        if (!all.empty()) all += ", ";
        if (const Orvo::Conditions::ICondition* condition = held.get()) {
            bool holds = false;
            Engine::Guarded(Name(), [&] { holds = condition->Evaluate(); });
            all += fmt::format("{}={}", Engine::ShortName(typeid(*condition)), holds);
        } else {
            all += "null condition";
        }
    }
    return all;
}

void TutorialStepList::CancelAnyActiveWaitUntils() {
    for (const TutorialStep& step : _steps) {
        if (step.WaitUntil) Engine::Guarded(Name(), [&] { step.WaitUntil->Cancel(); });
    }
}

void OffsetRecord::Describe(Engine::TypeBuilder<OffsetRecord>& type) {
    type.Field("left", &OffsetRecord::Left);
    type.Field("right", &OffsetRecord::Right);
    type.Field("top", &OffsetRecord::Top);
    type.Field("bottom", &OffsetRecord::Bottom);
}

void TutorialStep::Describe(Engine::TypeBuilder<TutorialStep>& type) {
    type.Field("stepName", &TutorialStep::StepName);
    type.Field("showBubble", &TutorialStep::ShowBubble);
    type.Field("bubbleShowDelay", &TutorialStep::BubbleShowDelay);
    type.Field("bubbleText", &TutorialStep::BubbleMessage).FormerName("bubbleTextLocalized");
    type.Field("visualPreset", &TutorialStep::VisualPreset);
    type.Field("bubblePosition", &TutorialStep::BubblePosition);
    type.Field("bubbleOffset", &TutorialStep::BubbleOffset);
    type.Field("stepType", &TutorialStep::StepType);
    type.Field("tapToContinueDelay", &TutorialStep::TapToContinueDelay);
    type.Field("showTapToContinueText", &TutorialStep::ShowTapToContinueText);
    type.Field("waitUntil", &TutorialStep::WaitUntil);
    type.Field("secondsToWait", &TutorialStep::SecondsToWait);
    type.Field("dragFrom", &TutorialStep::DragFrom);
    type.Field("dragTo", &TutorialStep::DragTo);
    type.Field("clickTarget", &TutorialStep::ClickTarget);
    type.Field("clickTargetEvent", &TutorialStep::ClickTargetEvent);
    type.Field("blockRaycasts", &TutorialStep::BlockRaycasts);
    type.Field("blockRaycastsOutsideOfSpotlight", &TutorialStep::BlockRaycastsOutsideOfSpotlight);
    type.Field("overlayType", &TutorialStep::OverlayType);
    type.Field("ellipseSpotlight", &TutorialStep::EllipseSpotlight);
    type.Field("pulsatingSpotlight", &TutorialStep::PulsatingSpotlight);
    type.Field("instantSpotlight", &TutorialStep::InstantSpotlight);
    type.Field("spotlightMaxCornerRadius", &TutorialStep::SpotlightMaxCornerRadius);
    type.Field("spotlightPadding", &TutorialStep::SpotlightPadding);
    type.Field("additionalSpotlightTargets", &TutorialStep::AdditionalSpotlightTargets);
    type.Field("spotlightFeather", &TutorialStep::OverriddenSpotlightFeather);
    type.Field("targetHighlightType", &TutorialStep::TargetHighlightType);
    type.Field("cornersPadding", &TutorialStep::CornersPadding);
    type.Field("highlightCorners", &TutorialStep::HighlightCorners);
    type.Field("pulsatingHighlightTarget", &TutorialStep::PulsatingHighlightTarget);
    type.Field("pulsatingHighlightPadding", &TutorialStep::PulsatingHighlightPadding);
    type.Field("handTarget", &TutorialStep::HandTarget);
    type.Field("handGesture", &TutorialStep::HandGesture);
    type.Field("executeOnEnter", &TutorialStep::ExecuteOnEnter);
    type.Field("executeOnExit", &TutorialStep::ExecuteOnExit);
    type.Field("executeOnManualSkip", &TutorialStep::ExecuteOnManualSkip);
    type.Field("executeOnCancel", &TutorialStep::ExecuteOnCancel);
    type.Field("skipOnlyIfPreviousSkipped", &TutorialStep::SkipOnlyIfPreviousSkipped);
    type.Field("skipStepIfAnyTrue", &TutorialStep::SkipStepIfAnyTrue);
}

void TutorialStepList::Describe(Engine::TypeBuilder<TutorialStepList>& type) {
    type.Field("analyticsID", &TutorialStepList::_analyticsID);
    type.Field("enabled", &TutorialStepList::_enabled);
    type.Field("startConditions", &TutorialStepList::_startConditions);
    type.Field("skipActions", &TutorialStepList::_skipActions);
    type.Field("chainedStepList", &TutorialStepList::_chainedStepList);
    type.Field("steps", &TutorialStepList::_steps);
}
static const Engine::Described<TutorialStepList> list;

}  // namespace Orvo::Tutorials
