/*
 * Records a running level as plain data, stores it as a string and puts it back into a new scene.
 * Record collects the state from the run, the scene and global services, and
 * UnfinishedLevelVariable writes and reads it. Continuing takes three steps that LevelSetup::SetUp
 * calls in this order: Restore for skills and health, RestoreAbilities for uses and cooldowns, and
 * RestoreField for shield, enemies and open choices once the battle runs.
 */
#include "game/level/night/lifecycle/UnfinishedLevel.h"

#include "engine/Log.h"
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/saving/SaveSerializer.h"
#include "game/level/draft/abilities/ActiveAbilities.h"
#include "game/level/draft/abilities/BoostAbilityController.h"
#include "game/level/draft/progression/PlayerLevelController.h"
#include "game/level/draft/skills/SkillGeneration.h"
#include "game/level/draft/skills/SkillManager.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/flow/LevelFlow.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/LevelScene.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/units/EnemyController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/fight/units/xp_orbs/XpOrbsController.h"
#include "game/level/night/lifecycle/LevelCurrencyController.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Saving::DirtyFlag;
namespace SaveSerializer = Orvo::Saving::SaveSerializer;

// Adds the enemies that another one has called, but that haven't appeared yet. They are already on the field when the night continues, because their
// caller may be dead. They stand in a half circle behind it, so that none is behind the wall.
static void AddCalledEnemies(const CalledGroup& group, std::vector<UnfinishedLevel::LivingEnemy>& enemies) {
    constexpr float Distance = 0.8f;
    for (int i = 0; i < group.count; ++i) {
        // The half step keeps each angle strictly between 0 and 180 degrees, so the z offset is
        // always positive. One enemy stands at 90 degrees, straight behind the caller; two stand
        // at 45 and 135 degrees, about 0.57 to each side and 0.57 behind.
        float angle = std::numbers::pi_v<float> * (static_cast<float>(i) + 0.5f) / static_cast<float>(group.count);
        Engine::Vector3 position = group.position + Engine::Vector3(std::cos(angle), 0, std::sin(angle)) * Distance;
        // Full health, as these enemies haven't fought yet. Age and progress keep their defaults.
        enemies.push_back({group.definition, position, 1, group.grantsXp});
    }
}

UnfinishedLevel UnfinishedLevel::Record(std::shared_ptr<RunInstance> run, std::optional<RunResultType> outcome) {
    UnfinishedLevel level;
    level.Run = run;
    level.Outcome = outcome;
    // Before the battle has begun, no shield is recorded, and RestoreField then leaves the hero's
    // initial shield alone.
    if (run->Player() && run->ElapsedTime > 0) level.Shield = run->Player()->Shield();
    for (EnemyController* enemy : run->Enemies().Enemies()) {
        // Stored as a fraction, so 30 of 120 becomes 0.25. The lower limit of 1 avoids a division
        // by zero.
        float health = enemy->CurrentHealth() / std::max(enemy->MaxHealth().CurrentValue(), 1.0f);
        level.Enemies.push_back({&enemy->Definition(), enemy->Position(), health, enemy->GrantsXpReward, enemy->Age(), enemy->Progress()});
    }
    if (LevelScene* scene = CurrentLevel::Scene()) {
        if (auto* trader = scene->Get<MagicButtonController>()) level.Trader = trader->Visit();
        auto& spawner = *scene->Get<EnemySpawnerController>();
        level.Wave = spawner.RestOfWave(*run);
        // Called groups are added to the living enemies, so they return through the same path in
        // RestoreField.
        for (const CalledGroup& group : spawner.CalledGroups()) AddCalledEnemies(group, level.Enemies);
        if (auto* money = scene->Get<LevelCurrencyController>()) level.Money = money->Amounts();
        if (auto* boost = scene->Get<BoostAbilityController>()) level.Boost = boost->RemainingDuration();
        auto* abilities = scene->Get<ActiveAbilityManager>();
        for (const auto& ability : abilities ? abilities->Abilities() : std::vector<Engine::Ref<AActiveAbilityController>>()) {
            const AActiveAbilityDefinition* definition = ability ? ability->Definition() : nullptr;
            if (!definition) continue;
            // A running effect isn't saved. An ability that is active now counts as used up and
            // waits for its full cooldown after the restart.
            float cooldown = ability->IsActive() ? definition->Cooldown() : ability->RemainingCooldown();
            level.Abilities.push_back({definition->UniqueID(), ability->UseCount(), cooldown});
        }
    }
    if (auto* analytics = AGame::Service<LevelAnalyticsController>()) level.Damage = analytics->LevelAggregativeStats()->DamageDealtPerTower();
    if (auto* orbs = AGame::Service<XpOrbsController>()) {
        auto* globalData = Orvo::Currencies::CurrencyGlobalData::Instance();
        // Orbs on the ground aren't saved as objects. Their experience is added to the recorded
        // amount instead: 40 collected and 5 on the ground are saved as 45. This needs the amounts
        // that were recorded from the scene above.
        for (auto& amount : level.Money) {
            if (amount.Definition() == globalData->RunXP.Get()) amount = amount.CopyWithValue(amount.ExactValue() + orbs->UncollectedXp());
        }
    }
    if (auto* skills = AGame::Service<SkillManager>()) {
        level.SkillChoiceIndex = skills->SkillChoiceIndex();
        level.Choices = skills->Choices().Promised();
        level.RequestedSkills = skills->RequestedSkills();
    }
    return level;
}

void UnfinishedLevel::Restore() const {
    // Must be set before the waves are preloaded and the flow resumes, which SetUp does after this
    // method.
    Run->RestOfWave = Wave;
    if (auto* analytics = AGame::Service<LevelAnalyticsController>()) analytics->Restore(Damage);
    auto& skills = AGame::The<SkillManager>();
    skills.Restore(Run->CurrentSkills(), SkillChoiceIndex);
    for (const auto& request : RequestedSkills) {
        // Requests that can't be fulfilled any more are dropped, and the rest of the save is still
        // used.
        if (request && request->IsValid()) skills.RequestSkill(*request);
    }
    PlayerController& hero = *CurrentLevel::Get<PlayerController>();
    float health = Run->LevelContext().RemainingPlayerHpPct;
    // Calculated after the skills are restored, so that the maximum already includes their effect.
    // A fraction of 0.4 with a maximum of 200 gives 80. A tiny fraction such as 0.001 would give
    // 0.2 and is raised to 1, so that a living hero stays alive, while 0 stays 0 and means dead.
    hero.OverrideHealth(health > 0 ? std::max(health * hero.MaxHealth().CurrentValue(), 1.0f) : 0);
    if (!hero.IsAlive()) hero.Die();  // removes effects that would heal the hero before the player has decided about a revive
}

void UnfinishedLevel::RestoreAbilities(const ActiveAbilityManager& abilities) const {
    // Goes through the abilities that are equipped now and looks up each one by its ID. Saved
    // abilities that are no longer equipped are ignored, and new ones start unused.
    for (const auto& ability : abilities.Abilities()) {
        auto used = std::ranges::find(Abilities, ability->Definition()->UniqueID(), &UsedAbility::ID);
        if (used != Abilities.end()) ability->Restore(used->UseCount, used->RemainingCooldown);
    }
}

// Returns false for places in a damaged save that are so far away that the enemy would never arrive.
static bool IsOnTheField(const Engine::Vector3& position) { return glm::length(position) < 100; }

void UnfinishedLevel::RestoreField() const {
    if (Shield) Run->Player()->SetShield(*Shield);
    auto& spawner = *CurrentLevel::Get<EnemySpawnerController>();
    // Held until the method returns, so it also covers the skill choices and levels below.
    Engine::Busy restoring = spawner.BeginRestoring();
    for (const UnfinishedLevel::LivingEnemy& living : Enemies) {
        // One unusable entry only costs this enemy, not the whole save. A position that isn't a
        // number also fails the distance check.
        if (!living.Definition || !living.Definition->IsValid() || !IsOnTheField(living.Place)) continue;
        EnemyController* enemy = spawner.SpawnEnemy(*Run, *living.Definition, living.Place);
        if (!enemy) continue;
        // The fraction is applied to the current maximum, so 0.25 of 120 gives 30. At least 1
        // point is left, because an enemy in this list was alive.
        enemy->OverrideHealth(std::max(living.Health * enemy->MaxHealth().CurrentValue(), 1.0f));
        enemy->GrantsXpReward = living.GrantsXp;
        enemy->SetAge(living.Age);
        enemy->ContinueFrom(living.Progress);
    }
    // If the battle hadn't begun before the restart, it opens its first skill choices as usual.
    if (Run->ElapsedTime == 0 && SkillChoiceIndex < 0) return;
    for (const PromisedSkillChoice& choice : Choices) {
        // A choice that the player has seen opens immediately, and even if only a few enemies are left.
        bool wasOpen = !choice.Context.Dealt.Cards.empty() || choice.Context.Dealt.Round > 0;
        AGame::The<SkillManager>().OpenSkillChoiceWindow(choice.Context, choice.Source, !wasOpen);
    }
    // The saved experience includes the orbs from the ground, so it can be enough for a new level.
    // Granted last, so that the choices from before the restart open first.
    if (auto* levels = CurrentLevel::Get<PlayerLevelController>()) levels->GrantEarnedLevels();
}

// The state is written to text immediately, but saved at the end of the frame, together with other
// changes of that frame such as a payment or reward.
void UnfinishedLevelVariable::SaveLevel(const UnfinishedLevel& level) { SetValue(SaveSerializer::Global().Write(level), DirtyFlag::OnEndOfFrame); }

void UnfinishedLevelVariable::DeleteLevel() {
    // Without a saved run, nothing is marked as changed, so repeated calls cause no extra save.
    if (GetValue() != GetDefaultValue()) SetValue(GetDefaultValue(), DirtyFlag::OnEndOfFrame);
}

std::shared_ptr<UnfinishedLevel> UnfinishedLevelVariable::Read() {
    if (GetValue() == GetDefaultValue()) return nullptr;
    auto level = std::make_shared<UnfinishedLevel>();
    Engine::Guarded("Reading the unfinished level", [&] { SaveSerializer::Global().Populate(GetValue(), *level); });
    // Also covers text from which no run could be read, since Run is then still null.
    return level->Run && level->Run->CanContinue() ? level : nullptr;
}

// The quoted names identify fields in the stored text. Renaming one would make existing saves lose
// that field.
void UnfinishedLevel::Describe(Engine::TypeBuilder<UnfinishedLevel>& type) {
    using Self = UnfinishedLevel;
    type.Saved<&Self::Run, &Self::Enemies, &Self::Abilities, &Self::Wave, &Self::Choices, &Self::Trader>();
    type.Saved("requested", &Self::RequestedSkills);
    type.Saved<&Self::Money, &Self::Boost, &Self::Shield, &Self::Damage>();
    // -1 is a valid value: together with an elapsed time of 0, it tells RestoreField that the
    // first choices haven't been opened yet.
    type.Saved("choice", &Self::SkillChoiceIndex).AtLeast(-1);
    type.Saved<&Self::Outcome>();
}
void UnfinishedLevel::LivingEnemy::Describe(Engine::TypeBuilder<LivingEnemy>& type) {
    type.Saved("who", &LivingEnemy::Definition);
    type.Saved("at", &LivingEnemy::Place);
    // Limits damaged values, so that no enemy returns with more than its maximum health.
    type.Saved<&LivingEnemy::Health>().Between(0, 1);
    type.Saved("xp", &LivingEnemy::GrantsXp);
    type.Saved<&LivingEnemy::Age>().AtLeast(0);
    type.Saved("done", &LivingEnemy::Progress);
}
void UnfinishedLevel::UsedAbility::Describe(Engine::TypeBuilder<UsedAbility>& type) {
    type.Saved("id", &UsedAbility::ID);
    type.Saved("uses", &UsedAbility::UseCount).AtLeast(0);
    type.Saved("wait", &UsedAbility::RemainingCooldown).AtLeast(0);
}
static const Engine::Described<UnfinishedLevelVariable> described;

}  // namespace Entities::Level
