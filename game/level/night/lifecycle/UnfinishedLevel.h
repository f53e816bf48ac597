#pragma once

#include "engine/math/Vector.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/saving/containers/ABasePersistentVariable.h"
#include "game/level/fight/run/LevelAnalytics.h"
#include "game/level/fight/run/SkillChoice.h"
#include "game/level/view/ui/MagicButton.h"

namespace Entities::Level {

class ActiveAbilityManager;
class AForcedSkillRequest;
class EnemyDefinition;
struct RestOfWave;
enum class RunResultType;

// The complete state of a run at one moment. With it, the run can be continued after the game was closed, without spawning enemies or granting
// rewards twice. If the run was already decided, only its reward is granted.
struct UnfinishedLevel {
    static void Describe(Engine::TypeBuilder<UnfinishedLevel>& type);

    // Returns the current state of the run. outcome is the result of the battle, or nullopt if it can continue.
    static UnfinishedLevel Record(std::shared_ptr<RunInstance> run, std::optional<RunResultType> outcome);
    // Restores the run after its towers were placed.
    void Restore() const;
    // Restores uses and cooldowns of the abilities before they are shown.
    void RestoreAbilities(const ActiveAbilityManager& abilities) const;
    // Restores the living enemies and the open skill choices, and grants earned levels, after the battle has started.
    void RestoreField() const;

    struct LivingEnemy {
        static void Describe(Engine::TypeBuilder<LivingEnemy>& type);
        Engine::Ref<EnemyDefinition> Definition;
        Engine::Vector3 Place{0, 0, 0};
        float Health = 1;  // fraction of the maximum health, 0 to 1
        bool GrantsXp = true;
        float Age = 0;                // seconds since the enemy appeared, because some enemies only live for a limited time
        std::vector<float> Progress;  // the saved state of its behaviour modules, see EnemyController::Progress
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
    std::optional<float> Boost;                           // the hero's remaining boost time in seconds
    std::optional<float> Shield;                          // the hero's remaining shield points
    std::shared_ptr<RestOfWave> Wave;                     // the enemies that the started waves must still spawn; null if the whole wave is left
    std::vector<Orvo::Currencies::CurrencyAmount> Money;  // only currencies of the run, including experience on the ground
    std::vector<ITowerDamageAggregator::TowerDamage> Damage;
    std::vector<PromisedSkillChoice> Choices;
    std::optional<TraderVisit> Trader;                                  // empty if the scene has no trader
    std::vector<std::shared_ptr<AForcedSkillRequest>> RequestedSkills;  // skills that must be offered soon, such as a card that the player has bought
    int SkillChoiceIndex = -1;
    std::optional<RunResultType> Outcome;
};

// Stores the state as a string, because the objects of the run continue to change.
class UnfinishedLevelVariable : public Orvo::Saving::ABasePersistentVariable<std::string> {
public:
    void SaveLevel(const UnfinishedLevel& level);
    void DeleteLevel();
    // Returns the saved run. Returns null if there is none, or if this version of the game can't continue it.
    std::shared_ptr<UnfinishedLevel> Read();

protected:
    std::string GetDefaultValue() override { return "null"; }
    std::string SerializeData(const Engine::JsonSerializer&) override { return _value; }
    void ParseData(std::string_view data, const Engine::JsonSerializer&) override { _value = data; }
};

}  // namespace Entities::Level
