#pragma once

#include "engine/math/Vector.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/containers/ABasePersistentVariable.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/SkillChoice.h"

namespace Entities::Level {

class ActiveAbilityManager;
class AForcedSkillRequest;
class EnemyDefinition;
class RunInstance;
struct RestOfWave;
enum class RunResultType;

// A moment of a night, whole, so that it goes on from there after the game has ended: nobody comes twice and nothing is earned twice.
// One that was decided is only paid.
struct UnfinishedLevel {
    static void Describe(Engine::TypeBuilder<UnfinishedLevel>& type);

    // As it is now.
    static UnfinishedLevel Record(std::shared_ptr<RunInstance> run, std::optional<RunResultType> outcome);
    // Once its towers stand again.
    void TakeUpAgain() const;
    // Before the player sees them.
    void TakeUpAbilities(const ActiveAbilityManager& abilities) const;
    // Once the battle goes on: whoever lived, and the choices that the player has not made.
    void BringBackTheField() const;

    struct LivingEnemy {
        static void Describe(Engine::TypeBuilder<LivingEnemy>& type);
        Engine::Ref<EnemyDefinition> Definition;
        Engine::Vector3 Place{0, 0, 0};
        float Health = 1;  // a fraction
        bool GrantsXp = true;
        float Age = 0;  // in seconds: some live only for a while
    };
    struct UsedAbility {
        static void Describe(Engine::TypeBuilder<UsedAbility>& type);
        std::string ID;
        int UseCount = 0;
        float RemainingCooldown = 0;
    };
    std::shared_ptr<RunInstance> Run;
    std::vector<LivingEnemy> Enemies;
    std::vector<UsedAbility> Abilities;
    std::optional<float> Boost;                           // the seconds that were left of it
    std::optional<float> Shield;                          // what enemies had left of it
    std::shared_ptr<RestOfWave> Wave;                     // none for all of it
    std::vector<Orvo::Currencies::CurrencyAmount> Money;  // that of the run alone, with the experience that lies on the ground
    std::vector<ITowerDamageAggregator::TowerDamage> Damage;
    std::vector<PromisedSkillChoice> Choices;
    std::vector<std::shared_ptr<AForcedSkillRequest>> RequestedSkills;  // such as the card that he saw at the trader's
    int SkillChoiceIndex = -1;
    std::optional<RunResultType> Outcome;
};

// Holds the text of it, since the night itself goes on.
class UnfinishedLevelVariable : public Orvo::Saving::ABasePersistentVariable<std::string> {
public:
    void Remember(const UnfinishedLevel& level);
    void Forget();
    // None where nothing was left, or this version can't go on with it.
    std::shared_ptr<UnfinishedLevel> Read();

protected:
    std::string GetDefaultValue() override { return "null"; }
    std::string SerializeData(const Engine::JsonSerializer&) override { return _value; }
    void ParseData(std::string_view data, const Engine::JsonSerializer&) override { _value = data; }
};

}  // namespace Entities::Level
