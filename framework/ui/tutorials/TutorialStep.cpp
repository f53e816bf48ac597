/*
 * Decides from a tutorial's data whether it may start and which conditions keep it running,
 * describes its steps as text, and reports mistakes in the data. Conditions are evaluated anew on
 * each call and no result is stored, so two calls can differ. The skip check, ConditionsToContinue
 * and DescribeStartConditions evaluate them through IsMet, which contains exceptions. The checks
 * at the end look for steps that lack a field they need to finish.
 */
#include "framework/ui/tutorials/TutorialStep.h"

#include "engine/Log.h"
#include "engine/content/AssetReview.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Tutorials {

bool TutorialStep::IsMet(const std::shared_ptr<Orvo::Conditions::ICondition>& condition) {
    bool isMet = false;
    // A null condition counts as not met, and one that throws leaves isMet at its initial false.
    if (condition) Engine::Guarded("The condition of a tutorial", [&] { isMet = condition->Evaluate(); });
    return isMet;
}

// With no conditions this is false, so the step isn't skipped.
bool TutorialStep::CheckAlreadyCompleted() const { return std::ranges::any_of(SkipStepIfAnyTrue, &TutorialStep::IsMet); }

static std::string NameOf(const TutorialStep::Reference& reference) { return reference ? reference->Name() : "NULL"; }

// A type without a case here gives an empty text, which GetStepSummary then leaves out.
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

// For a step named intro with the bubble text Hi that waits for a tap, this gives: intro "Hi" (Tap
// to continue). The brackets set the task apart from a name or bubble before it, so a step with
// neither gives just: Tap to continue.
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
    // A null condition is logged and blocks the start, just like an unmet one. Conditions after
    // the first unmet one aren't evaluated. With no conditions, an enabled tutorial is ready.
    for (const auto& condition : _startConditions) {
        if (!condition) Debug::LogError("Tutorial step => " + _analyticsID + " start condition null!");
        if (!condition || !condition->Evaluate()) return false;
    }
    return true;
}

TutorialStep::Conditions TutorialStepList::ConditionsToContinue() const {
    TutorialStep::Conditions conditions = _endsWithStartConditions ? _startConditions : TutorialStep::Conditions();
    // Start conditions that aren't met now are dropped, as they would otherwise count as broken
    // from the outset. If two of three are met, those two are returned.
    std::erase_if(conditions, std::not_fn(&TutorialStep::IsMet));
    return conditions;
}

std::string TutorialStepList::DescribeStartConditions() const {
    if (!_enabled) return "disabled";
    if (_startConditions.empty()) return "no start conditions";
    std::string texts;
    // Unlike IsReadyToStart, this doesn't stop at the first unmet condition, so the text shows
    // each one that fails. Dereferencing the pointer makes typeid give the type of the actual
    // condition, not of the interface.
    for (const auto& startCondition : _startConditions) {
        if (!texts.empty()) texts += ", ";
        if (const Orvo::Conditions::ICondition* condition = startCondition.get()) {
            texts += fmt::format("{}={}", Engine::ShortName(typeid(*condition)), TutorialStep::IsMet(startCondition));
        } else {
            texts += "null condition";
        }
    }
    return texts;
}

void TutorialStepList::CancelAnyActiveWaitUntils() {
    for (const TutorialStep& step : _steps) {
        // Each cancellation has its own guard, so one that throws doesn't keep the later steps
        // from being cancelled.
        if (step.WaitUntil) Engine::Guarded(Name(), [&] { step.WaitUntil->Cancel(); });
    }
}

std::string TutorialStep::FindMistakeInSpotlight() const {
    if (!HasSpotlight()) return "";
    const auto& targets = AdditionalSpotlightTargets;
    // The check for null keeps an unset ClickTarget from matching an empty entry in the list.
    auto isNamed = [&](const Reference& target) { return target && std::ranges::find(targets, target) != targets.end(); };
    if (IsButtonClickStep() && isNamed(ClickTarget))
        return "Click Target becomes a Spotlight Target automatically, adding it manually is unnecessary.";
    bool isDrag = StepType == TutorialStepType::Drag;
    if (isDrag && (isNamed(DragFrom) || isNamed(DragTo)))
        return "Drag From and Drag To become Spotlight Targets automatically, adding them manually is unnecessary.";
    bool isEmpty = targets.empty() || !targets.front();
    // Drag and button steps bring their own targets, so an empty list is a mistake only for the
    // other types.
    return isEmpty && !isDrag && !IsButtonClickStep() ? "At least one spotlight target is required for this step type." : "";
}

void OffsetRecord::Describe(Engine::TypeBuilder<OffsetRecord>& type) {
    type.Fields<&OffsetRecord::Left, &OffsetRecord::Right, &OffsetRecord::Top, &OffsetRecord::Bottom>();
}

void TutorialStep::Describe(Engine::TypeBuilder<TutorialStep>& type) {
    using Self = TutorialStep;
    type.Fields<&Self::StepName, &Self::ShowBubble, &Self::BubbleShowDelay>();
    type.Field("bubbleText", &Self::BubbleMessage).FormerName("bubbleTextLocalized");
    type.Fields<&Self::VisualPreset, &Self::BubblePosition, &Self::BubbleOffset, &Self::StepType, &Self::TapToContinueDelay,
                &Self::ShowTapToContinueText, &Self::WaitUntil, &Self::SecondsToWait, &Self::DragFrom, &Self::DragTo, &Self::ClickTarget,
                &Self::ClickTargetEvent, &Self::BlockRaycasts, &Self::BlockRaycastsOutsideOfSpotlight, &Self::OverlayType, &Self::EllipseSpotlight,
                &Self::PulsatingSpotlight, &Self::InstantSpotlight, &Self::SpotlightMaxCornerRadius, &Self::SpotlightPadding,
                &Self::AdditionalSpotlightTargets>();
    // If this optional has no value, SpotlightFeather returns 2.
    type.Field("spotlightFeather", &Self::OverriddenSpotlightFeather);
    type.Fields<&Self::TargetHighlightType, &Self::CornersPadding, &Self::HighlightCorners, &Self::PulsatingHighlightTarget,
                &Self::PulsatingHighlightPadding, &Self::HandTarget, &Self::HandGesture, &Self::ExecuteOnEnter, &Self::ExecuteOnExit,
                &Self::ExecuteOnManualSkip, &Self::ExecuteOnCancel, &Self::SkipOnlyIfPreviousSkipped, &Self::SkipStepIfAnyTrue>();
    type.Check(&Self::FindMistakeInSpotlight);
}

void TutorialStepList::Describe(Engine::TypeBuilder<TutorialStepList>& type) {
    using Self = TutorialStepList;
    type.Fields<&Self::_analyticsID, &Self::_enabled, &Self::_startConditions, &Self::_endsWithStartConditions, &Self::_skipActions,
                &Self::_chainedStepList, &Self::_steps>();
}

// Reports steps without a field that their type requires.
static void FindMissingEnd(const TutorialStep& step, const std::string& path, Engine::AssetReview& review) {
    auto need = [&](bool isMet, std::string_view field, std::string_view example) {
        if (!isMet) review.Report(fmt::format("This step can never end. Set this field, such as {}.", example), fmt::format("{}.{}", path, field));
    };
    // Each condition reads as: the type doesn't need the field, or the field is set.
    // ClickButtonWithExpiration needs both waitUntil and clickTarget, as it counts as both kinds
    // of step.
    need(!step.IsWaitUntilStep() || step.WaitUntil, "waitUntil", "{ \"$type\": \"WaitUntilSecondsPassed\", \"seconds\": 8 }");
    need(!step.IsButtonClickStep() || step.ClickTarget, "clickTarget", "data/tutorials/objects/towers");
    bool isDrag = step.StepType == TutorialStepType::Drag;
    need(!isDrag || step.DragFrom, "dragFrom", "data/tutorials/objects/lightning");
    need(!isDrag || step.DragTo, "dragTo", "data/tutorials/objects/lightning");
}

static const Engine::Reviewed<TutorialStepList> reviewed([](const TutorialStepList& stepList, Engine::AssetReview& review) {
    if (stepList.ChainedStepList() == &stepList) review.Report("The tutorial continues with itself. Set another one or none.", "chainedStepList");
    if (stepList.StepCount() == 0) review.Report("The tutorial has no steps. Add one.", "steps");
    // The loop ends when TryGetStep returns null, one past the last step. A drag step at index 2
    // without DragTo is reported under steps[2].dragTo.
    for (int number = 0; const TutorialStep* step = stepList.TryGetStep(number); ++number)
        FindMissingEnd(*step, fmt::format("steps[{}]", number), review);
});

}  // namespace Orvo::Tutorials
