/*
 * Connects skills to info bubbles, card badges, a tutorial step, a requirement and the window for
 * a new tier skill. The badges receive their skill through DisplayTargetType and set their toggle
 * on each call, so a reused card doesn't keep the mark of the previous skill. The bubble button
 * takes the skill from its card, and the bubble controller shows it on a SkillDisplay of its own.
 * Code that depends on the run's skills asks the SkillManager service and copes with its absence.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/core/text/Debug.h"
#include "framework/stats/attributes/AttributeDisplay.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "framework/ui/tutorials/TutorialWaitUntils.h"
#include "framework/ui/widgets/atomic/AtomicDisplays.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/GameplayGlobalData.h"
#include "game/level/view/skills/SkillDisplay.h"
#include "game/level/view/skills/SkillTierUnlockedWindow.h"

// Small components that show skills or wait for them.
namespace Entities::Level {

using Orvo::Core::AGame;

using SkillBubbleData = std::shared_ptr<ASkillInstance>;

// Shows the description of a skill when it is touched.
class SkillInfoBubbleButton : public Orvo::InfoBubbles::BaseInfoBubbleButton<SkillBubbleData> {
public:
    static void Describe(Engine::TypeBuilder<SkillInfoBubbleButton>& type) {
        BaseInfoBubbleButton::Describe(type);
        type.Field<&SkillInfoBubbleButton::_display>();
    }

protected:
    Orvo::InfoBubbles::InfoBubbleDefinitionRef TryGetBubbleDefinition() override {
        // Read anew for each request, as the card may have received another skill since the last
        // one. Without a display or a skill, Data is emptied, so that no old skill is left for the
        // base class, which runs afterwards.
        Data = _display && _display->Skill() ? std::optional(_display->Skill()) : std::nullopt;
        return BaseInfoBubbleButton::TryGetBubbleDefinition();
    }

private:
    Engine::Ref<SkillDisplay> _display;
};

class SkillInfoBubbleController : public Orvo::InfoBubbles::AInfoBubbleController<Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<SkillBubbleData>> {
public:
    static void Describe(Engine::TypeBuilder<SkillInfoBubbleController>& type) {
        type.Base<ABaseInfoBubbleController>().Field("display", &SkillInfoBubbleController::_display);
    }

protected:
    void SetDefinition(const Orvo::InfoBubbles::RuntimeInfoBubbleDefinition<SkillBubbleData>& definition) override {
        if (_display) _display->SetSkill(definition.Data());
    }

private:
    Engine::Ref<SkillDisplay> _display;
};

// Marks skills of towers that can't attack flying enemies.
class TowerSkillCantAttackFlyingDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<TowerSkillCantAttackFlyingDisplay>& type) {
        type.Base<AViewBehaviour>().Field("cantAttackFlyingToggle", &TowerSkillCantAttackFlyingDisplay::_cantAttackFlyingToggle);
    }

protected:
    void DisplayTargetType(ASkillInstance& skill) override {
        ATowerDefinition* tower = skill.Tower();
        // A tower without target layers is not marked, although its mask may contain no flying
        // layer either. If the flying layer has the value 2, a target mask of 1 gives 1 & 2 = 0
        // and is marked, while a mask of 3 gives 2 and isn't.
        bool isForGround = tower && !tower->TargetLayerMasks().empty() && !(tower->TargetMask() & GameplayGlobalData::FlyingEnemyLayers());
        if (_cantAttackFlyingToggle) _cantAttackFlyingToggle->SetState(isForGround);
    }

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _cantAttackFlyingToggle;
};

// Shows how many times the run already has this skill.
class OwnedSkillDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<OwnedSkillDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&OwnedSkillDisplay::_isOwnedToggle>();
        type.Field<&OwnedSkillDisplay::_count>().Placeholders({"COUNT"});
    }

protected:
    void DisplayTargetType(ASkillInstance& skill) override {
        auto* skills = AGame::Service<SkillManager>();
        int count = 0;
        if (skills) {
            count = static_cast<int>(std::ranges::count_if(skills->CurrentSkills(), [&](const auto& owned) {
                // Leaves out the shown instance itself, which may already be in the list. The same
                // definition on another tower doesn't count, while rarity isn't compared. With two
                // copies in the run, a new card shows 2, and the card of one of these copies shows
                // 1.
                return owned.get() != &skill && owned->Definition() == skill.Definition() && owned->Tower() == skill.Tower();
            }));
        }
        if (_isOwnedToggle) _isOwnedToggle->SetState(count > 0, true);
        if (_count) _count->SetParameterValue("COUNT", count);
    }

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isOwnedToggle;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _count;  // its text contains {COUNT}
};

// Shows what a card for a new tower offers: the tower's upgrade level and its first attribute.
class NewTowerDisplay : public Orvo::CustomUI::AChildAtomicDisplay<ASkillInstance> {
public:
    static void Describe(Engine::TypeBuilder<NewTowerDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&NewTowerDisplay::_isNewTowerToggle, &NewTowerDisplay::_firstAttribute>();
        type.Field<&NewTowerDisplay::_level>().Placeholders({"LEVEL"});
    }

protected:
    void DisplayTargetType(ASkillInstance& skill) override {
        bool isNewTower = skill.Tower() && skill.Definition()->Type() == SkillDefinitionType::SpawnNewTower;
        if (_isNewTowerToggle) _isNewTowerToggle->SetState(isNewTower, true);
        // For other skills only the toggle changes; the level and the attribute keep their old
        // content.
        if (!isNewTower) return;
        const ATowerDefinition& tower = *skill.Tower();
        if (_level) _level->SetParameterValue("LEVEL", tower.CurrentLoadoutLevel());
        const auto& attributes = tower.DisplayedAttributes();
        if (_firstAttribute && !attributes.empty()) _firstAttribute->SetValue(*attributes.front(), tower, tower.CurrentLoadoutLevel());
    }

private:
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isNewTowerToggle;
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _level;  // its text contains {LEVEL}
    Engine::Ref<Orvo::Attributes::AttributeDisplay> _firstAttribute;
};

// Completes at the first change of the run's skills after the step began. Skills taken earlier
// don't count, because Begin only subscribes and doesn't look at the list.
class TutorialWaitUntilSkillChosen : public Orvo::Tutorials::ABaseWaitUntil {
protected:
    void Begin() override {
        auto* skills = AGame::Service<SkillManager>();
        if (!skills) return Debug::LogWarning("[TutorialWaitUntilSkillChosen] SkillManager is not available, this step can never complete");
        _subscriptions.Listen(skills->CurrentSkillsChanged(), {this, &TutorialWaitUntilSkillChosen::Complete});
    }
};

namespace {

// True while the player chooses skills.
class IsSkillChoiceInProgressRequirement : public Orvo::Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<IsSkillChoiceInProgressRequirement>& type) {
        type.SaveName("IsSkillChoiceInProgressRequirement").Base<ABoolRequirement>();
    }
    void RegisterListeners() override {
        WhenService<SkillManager>([this](SkillManager& skills) { ListenTo(skills.SkillChoiceInProgressChangedSignal()); });
    }

protected:
    // Without a manager there is no choice in progress, so the value is false.
    bool GetValue() const override {
        auto* skills = AGame::Service<SkillManager>();
        return skills && skills->IsSkillChoiceInProgress();
    }
};

}  // namespace

void SkillTierUnlockedWindowController::PrepareToOpenWindow(Context& context) {
    // The instance is generated only to be shown; nothing here adds it to the run. If the result
    // is null, SetSkill stores it and returns before it touches the widgets.
    if (_skillDisplay && context.SkillDefinition)
        _skillDisplay->SetSkill(context.SkillDefinition->TryGenerateSkillInstance(context.TowerDefinition.Get()));
}

void SkillTierUnlockedWindowController::OnWindowOpened() {
    auto* autoPlay = AGame::Service<AutoPlayManager>();
    // Auto play has to go on without input, so the window then closes by itself after the delay
    // from the settings.
    if (autoPlay && autoPlay->IsAutoPlayActiveForCurrentRun()) CloseAfter(autoPlay->Settings().SkillUnlockedCloseDelay);
}

Engine::Task<> SkillTierUnlockedWindowController::CloseAfter(float seconds) {
    // Unscaled time runs on while the game is paused with a time scale of 0; scaled seconds would
    // then never pass.
    co_await Engine::UnscaledSeconds(seconds);
    // The window may have been closed during the wait, so its state is checked again.
    if (State() == WindowState::Opened) CloseWindow();
}

void SkillTierUnlockedWindowController::Describe(Engine::TypeBuilder<SkillTierUnlockedWindowController>& type) {
    type.Base<BaseWindowController>().Field("skillDisplay", &SkillTierUnlockedWindowController::_skillDisplay);
}
// TutorialWaitUntilSkillChosen has no Describe method of its own. This object takes effect by
// being constructed, so it is needed although nothing refers to it.
static const Engine::Described<TutorialWaitUntilSkillChosen> described;

}  // namespace Entities::Level
