/*
 * Checks the boost and the active abilities of the hero against exact amounts of game time. The
 * fixture writes JSON templates, builds a level from them and initializes the hero; a test then
 * adds abilities, enters a state and advances the clock with Run, whose argument is in seconds.
 * Torch attachments report a completed attack only when a test or their isHasty flag makes them,
 * so the tests control when an ability ends. The order of Enter, TryActivate and Run matters,
 * because cooldowns only advance in the battle.
 */
#include "game/level/draft/abilities/BoostAbilityController.h"
#include "game/level/fight/run/BoostAbilityConfig.h"
#include "game/level/view/ui/ActiveAbilityViews.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Toggle.h"
#include "framework/stats/modifiers/IModifier.h"
#include "game/level/fight/flow/LevelStateController.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/PlayerAttachments.h"

namespace Entities::Level {
namespace {

// Level states in which nothing happens automatically.
template <LevelStateType Type>
struct StillState : ALevelState {
    // The type is a template argument, so one body serves both states. Everything else is
    // inherited from ALevelState, which leaves the test in charge of each change of state.
    LevelStateType StateType() const override { return Type; }
};
struct StillBattle : StillState<LevelStateType::Battle> {
    static void Describe(Engine::TypeBuilder<StillBattle>& type) { type.Base<ALevelState>(); }
};
struct StillStart : StillState<LevelStateType::Initial> {
    static void Describe(Engine::TypeBuilder<StillStart>& type) { type.Base<ALevelState>(); }
};
// The level JSON names the states only as strings. These objects tie those strings to the C++
// types through Describe, and no code refers to them directly.
const Engine::Described<StillBattle> stillBattle;
const Engine::Described<StillStart> stillStart;

// An attachment of the hero that only attacks when the test says so. If isHasty is true, it completes an attack while it is being enabled.
struct Torch : AAttachmentController {
    static void Describe(Engine::TypeBuilder<Torch>& type) { type.Field<&Torch::isHasty>(); }
    // The base is enabled first, so the attack is reported by an attachment that is already
    // running. The report still arrives inside the call that enables it, which lets a test cover
    // an ability that ends while it is starting.
    void EnableBehaviour() override {
        AAttachmentController::EnableBehaviour();
        if (isHasty) ActionCompleted().Dispatch(*this);
    }
    // There is no cooldown to reset, as this attachment never attacks by itself.
    void ResetCooldown() override {}
    bool isHasty = false;
};
const Engine::Described<Torch> torch;

class Abilities : public HeroTest {
protected:
    Abilities() {
        // Clears stored preferences first, so that values left by an earlier test can't change the
        // outcome of this one.
        Engine::Preferences::DeleteAll();
        Engine::StageObject::Create("Time").AddComponent<TimeScaleManager>();
        // A full boost lasts 10 seconds and needs 30 to refill, so each second of refilling gives
        // back a third of a second. The tests below rely on this ratio.
        content.Write("boost.json",
                      R"({"$type": "BoostAbilityConfig", "totalDuration": 10, "fullRefillDuration": 30, "towerCooldownResetCooldown": 20,
            "modifiableVariables": [{"$type": "DamageModifier"}]})");
        content.Write("torch.json", R"({"name": "Torch", "components": ["Torch"]})");
        // Both torches share a name and a component and differ only in isHasty. "flame" therefore
        // waits for the test to complete its attack, while "spark" completes it on being enabled.
        content.Write("hastyTorch.json", R"({"name": "Torch", "components": [{"$type": "Torch", "isHasty": true}]})");
        content.Write("flame.json", R"({"$type": "PlayerAttachmentDefinition", "attachmentPrefab": "torch"})");
        content.Write("spark.json", R"({"$type": "PlayerAttachmentDefinition", "attachmentPrefab": "hastyTorch"})");
        content.Write(
            "hero.json",
            R"({"name": "Hero", "components": ["PlayerAttachmentsManager", {"$type": "PlayerController", "attachmentsManager": "#Hero"}]})");
        // References such as "#Level/Hero" are paths through object names, so renaming a child
        // here means changing every path to it. The hero comes from the template written above.
        content.Write(
            "level.json",
            R"({"name": "Level", "components": [{"$type": "LevelSceneHandler", "playerController": "#Level/Hero", "stateController": "#Level/States", "boostAbilityController": "#Level/Boost"}], "children": [
            {"template": "hero", "name": "Hero"},
            {"name": "States", "components": [{"$type": "LevelStateController", "states": [{"$type": "StillBattle"}, {"$type": "StillStart"}]}]},
            {"name": "Button", "components": ["BoostAbilityButton"]},
            {"name": "Boost", "components": [{"$type": "BoostAbilityController", "boostAbilityButton": "#Level/Button"}]},
            {"name": "Abilities", "components": ["ActiveAbilityManager"]}]})");
        level = &Engine::Instantiate(Engine::Assets::GetTemplate("level"));
        hero = level->GetComponent<LevelScene>()->Get<PlayerController>();
        // The hero is initialized before its attachments manager, which receives the hero as an
        // argument.
        hero->Initialize();
        hero->AttachmentsManager()->Initialize(*hero);
    }
    // The level lists only StillBattle and StillStart, so Battle and Initial are the only states
    // that a test can enter.
    void Enter(LevelStateType state) { CurrentLevel::States()->SetState(state, true); }
    // The id serves as file name, unique ID and load key, so two abilities in one test need
    // different ids. The settings are pasted in as bare JSON members after a comma: they need at
    // least one member and no braces of their own. Doubled braces in the format string produce
    // single ones.
    AActiveAbilityController& Add(const std::string& id, const std::string& settings) {
        content.Write(id + ".json", fmt::format(R"({{"$type": "AttachmentActiveAbilityDefinition", "uniqueID": "{}", {}}})", id, settings));
        return *Find<ActiveAbilityManager>("Abilities").AddAbility(Engine::Assets::Load<AActiveAbilityDefinition>(id));
    }
};

TEST_F(Abilities, TheBoostIsActiveWhileHeldAndRefillsAfterwards) {
    auto& boost = Find<BoostAbilityController>("Boost");
    auto& button = Find<BoostAbilityButton>("Button");
    int ended = 0;
    std::string resets;
    boost.BoostAbilityDeactivatedSignal.AddListener([&] { ++ended; });
    // Adds one word for each activation signal, so the final string shows both how many were sent
    // and which of them asked for a cooldown reset.
    boost.BoostAbilityActivatedSignal.AddListener([&](BoostAbilityActivatedContext context) { resets += context.ResetCooldown ? "yes " : "no "; });
    boost.Initialize(Engine::Assets::Load<BoostAbilityConfig>("boost"));

    button.OnPressedStateChanged.Dispatch(true);  // has no effect before the battle
    EXPECT_TRUE(boost.GetCurrentModifiers().empty());
    Enter(LevelStateType::Battle);
    button.OnPressedStateChanged.Dispatch(true);
    ASSERT_EQ(boost.GetCurrentModifiers().size(), 1u);
    EXPECT_EQ(boost.GetCurrentModifiers()[0]->ID(), "BoostAbility");
    Run(4);
    // Four seconds of use leave 10 - 4 = 6. The tolerance allows for the length of a frame.
    EXPECT_NEAR(boost.RemainingDuration(), 6, 0.05);
    button.OnPressedStateChanged.Dispatch(false);
    EXPECT_TRUE(boost.GetCurrentModifiers().empty());
    Run(6);
    // Six seconds of refilling add 6 * 10 / 30 = 2, so 6 becomes 8.
    EXPECT_NEAR(boost.RemainingDuration(), 8, 0.05);

    button.OnPressedStateChanged.Dispatch(true);  // is held until the boost is used up; the boost only refills after the release
    // The 8 seconds left run out before the 12 are over. The remaining 4 seconds must not refill
    // anything, because the button is still held.
    Run(12);
    EXPECT_LE(boost.RemainingDuration(), 0);
    EXPECT_TRUE(boost.GetCurrentModifiers().empty());
    // The first end came from the release, the second from running out. Holding the button on
    // doesn't report another one.
    EXPECT_EQ(ended, 2);
    // A new press with nothing left must not bring the modifiers back.
    button.OnPressedStateChanged.Dispatch(true);
    EXPECT_TRUE(boost.GetCurrentModifiers().empty());

    // The addition is capped at totalDuration, so 99 gives 10 and not 99 or more.
    boost.AddDuration(99);
    EXPECT_EQ(boost.RemainingDuration(), 10);
    button.OnPressedStateChanged.Dispatch(true);
    EXPECT_EQ(resets, "no no yes no ");
    // Leaving the battle ends a boost whose button was never released. The boost is still full one
    // second later, so it isn't being used up in the background.
    Enter(LevelStateType::Initial);  // the next state starts without the ability
    EXPECT_TRUE(boost.GetCurrentModifiers().empty());
    Run(1);
    EXPECT_EQ(boost.RemainingDuration(), 10);
}

TEST_F(Abilities, BellowsActivateTheBoostDuringAutoPlay) {
    content.Write("bellowsTower.json", R"({"name": "Bellows", "components": ["BoostAbilityRefillAttachmentController"]})");
    content.Write(
        "bellows.json",
        R"({"$type": "PlayerAttachmentDefinition", "attachmentPrefab": "bellowsTower", "config": {"$type": "BoostAbilityRefillAttachmentConfig"}})");
    auto& autoPlay = Engine::StageObject::Create("Auto").AddComponent<AutoPlayManager>();
    auto& boost = Find<BoostAbilityController>("Boost");
    boost.Initialize(Engine::Assets::Load<BoostAbilityConfig>("boost"));
    auto& bellows = Add("wind", R"("cooldown": 1, "attachmentDefinitions": ["bellows"])");
    Enter(LevelStateType::Battle);
    // The ability sets no initialCooldownFraction and can be activated as soon as the battle
    // starts.
    ASSERT_TRUE(bellows.TryActivate());
    Run(3);
    EXPECT_EQ(boost.RemainingDuration(), 10) << "Without auto-play, only the player activates the boost";

    autoPlay.SetAutoPlayActive(true);
    // Advances in small steps and stops at the first sign of the boost, so the test doesn't depend
    // on the exact moment. After 100 steps, about 10 seconds, it gives up and the next check
    // fails.
    for (int i = 0; i < 100 && boost.GetCurrentModifiers().empty(); ++i) Run(0.1);
    EXPECT_EQ(boost.GetCurrentModifiers().size(), 1u);
    // Ends the bellows first, so that they can't start the boost again. Eleven seconds are then
    // enough to use up even a full boost of 10.
    bellows.Deactivate();
    Run(11);
    EXPECT_TRUE(boost.GetCurrentModifiers().empty());
    float remainingBefore = boost.RemainingDuration();
    Run(3);
    // Three seconds at a third per second add 1.
    EXPECT_NEAR(boost.RemainingDuration(), remainingBefore + 1, 0.05) << "The boost refills without a button release";
}

TEST_F(Abilities, CoolDownOnlyInBattleAndHaveLimitedUses) {
    auto& ability = Add("flames", R"("cooldown": 20, "initialCooldownFraction": 0.5, "maxUses": 2, "attachmentDefinitions": ["flame", "flame"])");
    // Reports a completed attack for one attachment. The index follows the order in the
    // attachments manager; "flame" is listed twice, so 0 and 1 both exist while the ability is
    // active.
    auto complete = [&](int index) {
        AAttachmentController& attachment = *hero->AttachmentsManager()->Attachments()[index]->AttachmentInstance();
        attachment.ActionCompleted().Dispatch(attachment);
    };
    Run(5);
    // The start value is 20 * 0.5 = 10, and the 5 seconds before the battle take nothing off it.
    EXPECT_EQ(ability.RemainingCooldown(), 10);
    Enter(LevelStateType::Battle);
    {
        // The pause lasts until the end of this block. Its 5 seconds must not count either, so the
        // ability still needs the full 10 afterwards.
        TimeScaleManager::Pause pause(*Orvo::Core::AGame::Service<TimeScaleManager>());
        Run(5);
    }
    EXPECT_FALSE(ability.TryActivate());
    Run(10.1);
    EXPECT_TRUE(ability.TryActivate());
    // The ability is still active from the line before, which blocks a second start.
    EXPECT_FALSE(ability.TryActivate());
    complete(0);
    EXPECT_TRUE(ability.IsActive());  // the second attachment is still active
    complete(1);
    EXPECT_FALSE(ability.IsActive());
    // No time has passed since the activation, so the cooldown can be compared exactly.
    EXPECT_EQ(ability.RemainingCooldown(), 20);
    Run(20.1);
    EXPECT_TRUE(ability.TryActivate());
    // This was the second of two uses. After it, even a full cooldown doesn't make the ability
    // available again.
    EXPECT_TRUE(ability.IsExhausted());
    ability.Deactivate();
    Run(20.1);
    EXPECT_FALSE(ability.TryActivate());

    auto& manager = Find<ActiveAbilityManager>("Abilities");
    manager.RemoveAll();
    // Lets a short time pass before the check, so the attachments needn't be gone within the call
    // to RemoveAll itself.
    Run(0.05);
    EXPECT_TRUE(hero->AttachmentsManager()->Attachments().empty());
}

TEST_F(Abilities, EndIfTheirAttackEndsAtOnceAndNeedAnAttackToStart) {
    Enter(LevelStateType::Battle);
    auto& quick = Add("sparks", R"("cooldown": 3, "attachmentDefinitions": ["spark"])");
    // The spark completes its attack while TryActivate is still running. The call must report
    // success although the ability is already over when it returns, and the cooldown must have
    // started.
    EXPECT_TRUE(quick.TryActivate());
    EXPECT_FALSE(quick.IsActive());
    EXPECT_EQ(quick.RemainingCooldown(), 3);
    // Without attachment definitions there is no attack to wait for, so the activation is refused.
    EXPECT_FALSE(Add("nothing", R"("cooldown": 3)").TryActivate());
}

TEST_F(Abilities, ActivateAutomaticallyIfTheirToggleIsOn) {
    content.Write("button.json", R"({"name": "Ability", "components": ["RectTransform", "Button", "Toggle", {"$type": "ActiveAbilityButtonController",
        "button": "#Ability", "autoToggle": "#Ability"}]})");
    auto& button = *Engine::Instantiate(Engine::Assets::GetTemplate("button")).GetComponent<ActiveAbilityButtonController>();
    auto& ability = Add("sparks", R"("cooldown": 1, "attachmentDefinitions": ["spark"])");
    Enter(LevelStateType::Battle);
    button.SetController(&ability);
    Run(0.5);
    EXPECT_EQ(ability.UseCount(), 0);
    button.GetComponent<Engine::Toggle>()->SetOn(true);
    // Switching the toggle on uses a ready ability at once, before any time passes. The button is
    // then blocked by the cooldown.
    EXPECT_EQ(ability.UseCount(), 1);
    EXPECT_FALSE(button.GetComponent<Engine::Button>()->Interactable());
    Run(2.5);
    // After the first use at 0 seconds, the cooldown of 1 allows further ones at about 1 and 2
    // seconds, which makes three within 2.5.
    EXPECT_EQ(ability.UseCount(), 3);
    EXPECT_TRUE(ability.Definition()->IsAutoActive());
}

// Auto-play chooses cards. The player may want to choose them alone, and still leave the abilities to the game.
TEST_F(Abilities, KeepTheirOwnSwitchIfAutoPlayStartsOrStops) {
    content.Write("button.json", R"({"name": "Ability", "components": ["RectTransform", "Button", "Toggle", {"$type": "ActiveAbilityButtonController",
        "button": "#Ability", "autoToggle": "#Ability"}]})");
    auto& autoPlay = Engine::StageObject::Create("Auto").AddComponent<AutoPlayManager>();
    auto& button = *Engine::Instantiate(Engine::Assets::GetTemplate("button")).GetComponent<ActiveAbilityButtonController>();
    auto& ability = Add("sparks", R"("cooldown": 1, "attachmentDefinitions": ["spark"])");
    Enter(LevelStateType::Battle);
    button.SetController(&ability);
    auto& toggle = *button.GetComponent<Engine::Toggle>();
    autoPlay.SetAutoPlayActive(true);
    Run(0.5);
    EXPECT_FALSE(toggle.IsOn());
    // The ability was ready all the time, so a count of 0 shows that auto-play alone doesn't use
    // it.
    EXPECT_EQ(ability.UseCount(), 0);
    toggle.SetOn(true);
    autoPlay.SetAutoPlayActive(false);
    Run(1.5);
    EXPECT_TRUE(toggle.IsOn());
    // One use came from switching the toggle on and one about a second later, after auto-play had
    // stopped.
    EXPECT_EQ(ability.UseCount(), 2);
}

}  // namespace
}  // namespace Entities::Level
