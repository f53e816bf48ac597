#pragma once

#include "engine/math/Vector.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/scheduling/taskqueue/ITutorialsManager.h"
#include "framework/ui/tutorials/TutorialParts.h"

namespace Orvo::Tutorials {

enum class TutorialStepType {
    TapToContinue = 0,
    ClickButton = 1,
    Drag = 2,
    WaitUntil = 3,
    WaitForSeconds = 4,
    None = 5,                      // continues immediately
    ClickButtonWithExpiration = 6  // also continues if WaitUntil completes
};
enum class TutorialOverlayType { None = 0, DarkenBg = 1, Spotlight = 2 };
enum class TutorialPointerClickEvent { Click = 0, Up = 1, Down = 2 };
enum class TargetHighlightType { RectangularCorners = 0, None = 1 };
enum class BubblePosition { TopLeft = 0, TopRight = 1, MidRight = 2, BotRight = 3, BotLeft = 4, MidLeft = 5, Center = 6 };
enum class HandGesture { Tap = 0, Swipe = 1 };

// Space around an object, in units of the canvas.
struct OffsetRecord {
    static void Describe(Engine::TypeBuilder<OffsetRecord>& type);
    float Left = 0, Right = 0, Top = 0, Bottom = 0;
};

// A step of a tutorial: what the player is told, and what the player must do to continue.
struct TutorialStep {
    using Actions = std::vector<std::shared_ptr<ATutorialAction>>;
    using Conditions = std::vector<std::shared_ptr<Orvo::Conditions::ICondition>>;
    using Reference = Engine::Ref<ATutorialSceneObjectReference>;
    static void Describe(Engine::TypeBuilder<TutorialStep>& type);

    std::string StepName;
    bool ShowBubble = true;  // shows BubbleMessage, unless it is empty
    float BubbleShowDelay = 0;
    Localization::EngineLocalizedString BubbleMessage;
    VisualPresets::VisualPresetBundle VisualPreset;  // the look of the bubble
    Tutorials::BubblePosition BubblePosition = Tutorials::BubblePosition::MidRight;
    Engine::Vector2 BubbleOffset{0, 0};

    TutorialStepType StepType = TutorialStepType::TapToContinue;
    float TapToContinueDelay = 0.15f;
    bool ShowTapToContinueText = true;
    std::shared_ptr<ATutorialWaitUntil> WaitUntil;
    float SecondsToWait = 0.3f;
    Reference DragFrom, DragTo;
    Reference ClickTarget;
    TutorialPointerClickEvent ClickTargetEvent = TutorialPointerClickEvent::Click;

    bool BlockRaycasts = true;
    bool BlockRaycastsOutsideOfSpotlight = false;
    TutorialOverlayType OverlayType = TutorialOverlayType::None;
    bool EllipseSpotlight = false;
    bool PulsatingSpotlight = false;
    bool InstantSpotlight = false;
    float SpotlightMaxCornerRadius = 0;  // if below 1, the spotlight is a circle around all targets
    OffsetRecord SpotlightPadding;
    std::vector<Reference> AdditionalSpotlightTargets;
    std::optional<float> OverriddenSpotlightFeather;

    Tutorials::TargetHighlightType TargetHighlightType = Tutorials::TargetHighlightType::RectangularCorners;
    OffsetRecord CornersPadding;
    bool HighlightCorners = true;
    Reference PulsatingHighlightTarget;
    OffsetRecord PulsatingHighlightPadding;
    Reference HandTarget;  // the target of the hand; if null, no hand is shown. Drag steps use DragFrom instead
    Tutorials::HandGesture HandGesture = Tutorials::HandGesture::Tap;

    Actions ExecuteOnEnter, ExecuteOnExit;
    Actions ExecuteOnManualSkip;  // run if the player skips the tutorial during this step or an earlier one
    Actions ExecuteOnCancel;
    bool SkipOnlyIfPreviousSkipped = false;
    Conditions SkipStepIfAnyTrue;

    bool IsButtonClickStep() const { return StepType == TutorialStepType::ClickButton || StepType == TutorialStepType::ClickButtonWithExpiration; }
    bool IsWaitUntilStep() const { return StepType == TutorialStepType::WaitUntil || StepType == TutorialStepType::ClickButtonWithExpiration; }
    bool HasSpotlight() const { return OverlayType == TutorialOverlayType::Spotlight; }
    bool TakesTouches() const { return BlockRaycasts || BlockRaycastsOutsideOfSpotlight || StepType == TutorialStepType::TapToContinue; }
    float SpotlightFeather() const { return OverriddenSpotlightFeather.value_or(2); }

    // Returns whether the condition is met. If it throws, returns false, so that it can't block the tutorial.
    static bool IsMet(const std::shared_ptr<Orvo::Conditions::ICondition>& condition);
    // Returns true if any condition in SkipStepIfAnyTrue holds, because the player has already done what the step asks for.
    bool CheckAlreadyCompleted() const;
    std::string GetTaskSummary() const;
    std::string GetStepSummary() const;          // for the log
    std::string FindMistakeInSpotlight() const;  // returns a message for designers, or an empty string if there is no mistake
};

// A tutorial: its steps, its start conditions and the tutorial that follows.
class TutorialStepList : public ATutorialStepList {
public:
    static void Describe(Engine::TypeBuilder<TutorialStepList>& type);

    std::string AnalyticsID() const override { return _analyticsID; }
    bool IsReadyToStart() const override;
    std::string DescribeStartConditions() const;
    // Returns the conditions that must stay met while the tutorial runs: the start conditions that are met now, or none if the tutorial doesn't end with
    // them.
    TutorialStep::Conditions ConditionsToContinue() const;

    int StepCount() const { return static_cast<int>(_steps.size()); }
    // Returns the step at the index, or null if the index is out of range.
    TutorialStep* TryGetStep(int index) { return index >= 0 && index < StepCount() ? &_steps[index] : nullptr; }
    const TutorialStep* TryGetStep(int index) const { return const_cast<TutorialStepList*>(this)->TryGetStep(index); }
    void CancelAnyActiveWaitUntils();
    const TutorialStep::Actions& SkipActions() const { return _skipActions; }
    TutorialStepList* ChainedStepList() const { return _chainedStepList.Get(); }

private:
    std::string _analyticsID;
    bool _enabled = true;                       // if false, the tutorial never starts
    TutorialStep::Conditions _startConditions;  // conditions for its start, all of which must be met
    // If true, the tutorial ends as soon as a start condition is no longer met. The remaining steps are skipped, except for those of the type None.
    bool _endsWithStartConditions = false;
    TutorialStep::Actions _skipActions;              // actions that run if the player skips the tutorial
    Engine::Ref<TutorialStepList> _chainedStepList;  // tutorial that follows
    std::vector<TutorialStep> _steps;                // the steps, in their order
};

}  // namespace Orvo::Tutorials
