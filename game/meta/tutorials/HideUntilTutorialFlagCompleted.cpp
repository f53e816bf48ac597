/*
 * Keeps parts of the interface out of a new player's way, and completes a tutorial flag once its
 * lesson is no longer needed. The first component decides in OnStart() whether to hide its
 * targets, and subscribes only if it does; both of its subscriptions lead to Reveal(), which ends
 * them and fades the targets in. The second component listens for equipped gems while it is
 * enabled and sets its flag.
 */
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/game/Subscriptions.h"
#include "framework/core/scene/CanvasGroupExtensions.h"
#include "framework/ui/tutorials/TutorialFlag.h"
#include "framework/ui/tutorials/TutorialsManager.h"
#include "game/level/fight/units/GameplayEvents.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"

namespace Entities::Tutorials {

using Engine::CanvasGroup;
using Level::GameplayEvents::SkillChoiceSelectedEvent;
using Orvo::Core::AGame;
using Orvo::Tutorials::TutorialsManager;

// Hides _targets from a new player until one of the tutorials in _flags is completed or a skill is chosen.
class HideUntilTutorialFlagCompleted : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HideUntilTutorialFlagCompleted>& type) {
        type.Field<&HideUntilTutorialFlagCompleted::_targets>().Needed();
        type.Fields<&HideUntilTutorialFlagCompleted::_flags, &HideUntilTutorialFlagCompleted::_hideOnlyIf>();
        type.Field<&HideUntilTutorialFlagCompleted::_fadeInDuration>().AtLeast(0);
    }

protected:
    void OnStart() override {
        auto* tutorials = AGame::Service<TutorialsManager>();
        auto isCompleted = [](const auto& flag) { return flag && flag->IsCompleted(); };
        // Hiding is decided once, here: a later change of _hideOnlyIf neither hides nor reveals
        // anything. One completed flag is enough to leave the targets visible.
        if (!tutorials || std::ranges::any_of(_flags, isCompleted) || !Orvo::Conditions::ConditionExtensions::TryEvaluate(_hideOnlyIf)) return;
        for (const auto& target : _targets) {
            // Adds a CanvasGroup where there is none, so that Reveal() finds one on each target
            // hidden here.
            if (target) Orvo::Core::CanvasGroupExtensions::SetVisible(target->GetObject().GetOrAddComponent<CanvasGroup>(), false);
        }
        _subscriptionsWhileHidden.Listen(tutorials->TutorialCompleted, {this, &HideUntilTutorialFlagCompleted::OnTutorialFlagCompleted});
        // A skill choice reveals the targets without completing a flag here, so the next OnStart()
        // may hide them again.
        _subscriptionsWhileHidden.ListenToEvent<SkillChoiceSelectedEvent>({this, &HideUntilTutorialFlagCompleted::Reveal});
    }

private:
    void OnTutorialFlagCompleted(Orvo::Tutorials::TutorialFlag& flag) {
        // The signal also reports other tutorials, so flags that aren't listed are ignored.
        if (Engine::Holds(_flags, &flag)) Reveal();
    }
    void Reveal() {
        // Ends both subscriptions first, so that the other event can't start the fade a second
        // time.
        _subscriptionsWhileHidden.End();
        for (const auto& target : _targets) {
            auto* group = target ? target->GetObject().GetComponent<CanvasGroup>() : nullptr;
            if (!group) continue;
            // Stops tweens that still run on the group, which could otherwise change its alpha
            // during the fade.
            Engine::Tweens::KillTarget(group);
            // The targets accept input from the start of the fade, not only when they are fully
            // visible.
            group->SetInteractable(true);
            group->SetBlocksRaycasts(true);
            // Unscaled, so the fade also runs while the time scale is 0.
            Engine::Animate(*group, &CanvasGroup::Alpha, &CanvasGroup::SetAlpha, 1, _fadeInDuration).SetUnscaled();
        }
    }

    std::vector<Engine::Ref<Orvo::Tutorials::TutorialFlag>> _flags;  // completing one of these tutorials is enough
    std::shared_ptr<Orvo::Conditions::ICondition> _hideOnlyIf;
    std::vector<Engine::Ref<Engine::RectTransform>> _targets;
    float _fadeInDuration = 0.3f;
    Orvo::Core::Subscriptions _subscriptionsWhileHidden;
};

// Marks a tutorial as completed when the player equips a gem, because then it isn't needed any more.
class CompleteTutorialFlagOnGemEquipped : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CompleteTutorialFlagOnGemEquipped>& type) {
        type.Field<&CompleteTutorialFlagOnGemEquipped::_flag>().Needed();
    }

protected:
    void OnEnable() override {
        _subscriptionsWhileEnabled.ListenToEvent<Equipment::EventGemEquipped>({this, &CompleteTutorialFlagOnGemEquipped::OnGemEquipped});
    }
    void OnDisable() override { _subscriptionsWhileEnabled.End(); }

private:
    void OnGemEquipped() {
        // Any gem counts, since the handler doesn't look at the event.
        if (_flag) _flag->SetIsCompleted(true);
    }
    Engine::Ref<Orvo::Tutorials::TutorialFlag> _flag;
    Orvo::Core::Subscriptions _subscriptionsWhileEnabled;
};

}  // namespace Entities::Tutorials
