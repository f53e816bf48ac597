/*
 * Checks the damage rules and the manager that keeps rules running. The first test hands prepared
 * hits straight to ProcessAttack and compares damage and crit chance, so no manager takes part.
 * The second gives ModBehaviourManager two instances made from one definition, under two owners,
 * and follows which instance runs and when it stops. Both tests declare the Application first, so
 * it is destroyed after the other locals.
 */
#include <gtest/gtest.h>

#include "engine/Application.h"
#include "framework/core/game/DefaultGame.h"
#include "game/level/draft/mod_behaviours/AttackBehaviours.h"
#include "game/level/fight/projectiles/AProjectile.h"

namespace Entities::Level {
namespace {

// A unit with fixed health and hardly any behaviour. DamageTaken and MovementSpeed share _factor,
// so a modifier on one also changes the other, and TerminatedSignal hands out the same signal as
// DiedSignal. RootStageObject throws, so a rule that reaches for the body fails the test.
class Unit : public IUnit {
public:
    Unit(UnitKind kind, float health, float maxHealth) : _kind(kind), _health(health), _maxHealth(maxHealth) {}
    UnitKind Kind() const override { return _kind; }
    std::uint32_t Life() const override { return 1; }
    Engine::Signal<float, float>& HealthChangedSignal() override { return _healthChanged; }
    Engine::Signal<>& DiedSignal() override { return _died; }
    Engine::Signal<>& TerminatedSignal() override { return _died; }
    float CurrentHealth() const override { return _health; }
    bool IsAlive() const override { return _health > 0; }
    Engine::Vector3 Position() const override { return {}; }
    Engine::StageObject& RootStageObject() const override { throw std::logic_error("a unit without a body"); }
    void Heal(float) override {}
    void HealByPercent(float) override {}
    // The comma operator subtracts first and then returns the full damage, even when it exceeds
    // the health left. Health may drop below zero, and no signal is sent.
    float TakeDamage(float damage) override { return _health -= damage, damage; }
    void Die() override {}
    void Terminate() override {}
    Engine::Vector3 GetPositionInTime(float) const override { return {}; }
    Engine::Vector3 GetRandomTargetPosition(const AttackerPosition&) const override { return {}; }
    Engine::Vector3 GetRandomTargetPositionInTime(const AttackerPosition&, float) const override { return {}; }
    Engine::Vector3 GetFrontPosition() const override { return {}; }
    Level::EffectsController* EffectsController() const override { return nullptr; }
    void ToggleStun(bool) override {}
    std::uint32_t TargetCollisionMask() const override { return 0; }
    Orvo::Modifiers::FloatModifiableVariable& MaxHealth() override { return _maxHealth; }
    Orvo::Modifiers::FloatModifiableVariable& DamageTaken() override { return _factor; }
    Orvo::Modifiers::FloatModifiableVariable& MovementSpeed() override { return _factor; }
    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override { return {}; }

private:
    UnitKind _kind;
    float _health;
    Orvo::Modifiers::FloatModifiableVariable _maxHealth;
    Orvo::Modifiers::FloatModifiableVariable _factor{1};
    Engine::Signal<float, float> _healthChanged;
    Engine::Signal<> _died;
};

// The definition that both Rule instances are built from, and the key the manager is asked for in
// TryGet and Remove.
struct Named : Engine::Tracked, IModBehaviourDefinition {
    const std::string& UniqueID() const override { return id; }
    std::string id = "rule";
};

// Counts in `running` how many times it was initialized and not terminated yet.
class Rule : public AModBehaviourInstance {
public:
    using AModBehaviourInstance::AModBehaviourInstance;
    // A repeated Initialize shows up as 2 and a surplus Terminate as -1, so comparing with exact
    // counts catches both.
    void Initialize() override { ++running; }
    void Terminate() override { --running; }
    int running = 0;
};

}  // namespace

TEST(ModBehaviours, ModifyDamageAndCritChanceByTheHealthOfBothUnits) {
    Engine::Application application;
    // Shares of health missing: hero 35%, scratched 20%, wounded 40%, enemy 75%. With a maximum of
    // 0, healthless would turn a health ratio into 0/0, and overhealed lacks a negative share.
    Unit hero(UnitKind::Hero, 65, 100), scratched(UnitKind::Hero, 80, 100), wounded(UnitKind::Hero, 60, 100), enemy(UnitKind::Enemy, 50, 200),
        healthless(UnitKind::Enemy, 0, 0), overhealed(UnitKind::Hero, 130, 100);
    struct Case {
        std::function<void(AttackProcessingData&)> process;
        Unit* attacker;
        Unit* target;
        float damage, critChance;
    };
    // The lambda holds a copy of the rule, so a case keeps the settings the rule had when the
    // table was built. As the lambda is not mutable, ProcessAttack must be callable on a const
    // rule.
    auto process = [](auto rule) { return [rule](AttackProcessingData& hit) { rule.ProcessAttack(hit); }; };
    DamageMultiplierBehaviourTemplate twice;
    twice.Multiplier = 2;
    DealNPctOfMaxHealthBehaviourTemplate part;
    part.MaxHpDamage = 0.01f;
    AttackProcessingData critical{.Attacker = &hero, .Target = &enemy, .Damage = 10, .CritDamageMultiplier = 2, .CritChance = 1};
    // One percent of the enemy's 200 health adds 2, which the crit must not double: 10 * 2 + 2 =
    // 22 instead of 12 * 2 = 24. Damage itself therefore ends at 11.
    part.CanBeCritical = false;
    part.ProcessAttack(critical);
    EXPECT_FLOAT_EQ(critical.Damage * critical.CritDamageMultiplier, 22) << "The critical hit doubles the weapon's damage, but not the added part";
    // Must be set before the table copies the rule; the cases there expect the whole 2 on top of
    // 10.
    part.CanBeCritical = true;
    // The second rule keeps its default MissingHealthPct and is expected to add nothing, although
    // the hero lacks health.
    DamageFromMissingHealthBehaviourTemplate rage, stepless;
    rage.BonusDamageFraction = stepless.BonusDamageFraction = 0.5f;
    rage.MissingHealthPct = 0.1f;
    CritChanceFromMissingHealthBehaviourTemplate cracks;
    cracks.CritChance = 0.1f;
    cracks.MissingHealthPct = 0.25f;
    // The rage cases use the attacker's missing health: three steps give 10 * (1 + 3 * 0.5) = 25.
    // Lacking exactly 20% or 40% must count as two or four steps, even if float division lands
    // just below the whole number. The crit rule looks at the target instead: the enemy lacks 75%,
    // three steps of 25%, so 0.1 + 3 * 0.1 = 0.4. Null units must leave the hit unchanged.
    const Case cases[] = {
        {process(twice), &hero, &enemy, 20, 0.1f},
        {process(part), &hero, &enemy, 12, 0.1f},
        {process(part), &hero, nullptr, 10, 0.1f},
        {process(rage), &hero, &enemy, 25, 0.1f},  // the hero lacks 35% of the health, which is three full steps of 10%
        {process(rage), &scratched, &enemy, 20, 0.1f},
        {process(rage), &wounded, &enemy, 30, 0.1f},
        {process(rage), nullptr, &enemy, 10, 0.1f},
        {process(rage), &overhealed, &enemy, 10, 0.1f},
        {process(rage), &healthless, &hero, 10, 0.1f},
        {process(stepless), &hero, &enemy, 10, 0.1f},
        {process(cracks), &hero, &enemy, 10, 0.4f},
        {process(cracks), &enemy, &hero, 10, 0.1f},
        {process(KillDodgedEnemyBehaviourTemplate()), &enemy, nullptr, 10, 0.1f},
    };
    for (const Case& testCase : cases) {
        AttackProcessingData hit{.Attacker = testCase.attacker,
                                 .Target = testCase.target,
                                 .Source = {.Kind = DamageSource::Type::Attachment},
                                 .Damage = 10,
                                 .CritChance = 0.1f};
        testCase.process(hit);
        // The pointer difference prints the index of the failing case.
        EXPECT_FLOAT_EQ(hit.Damage, testCase.damage) << &testCase - cases;
        EXPECT_FLOAT_EQ(hit.CritChance, testCase.critChance) << &testCase - cases;
    }
}

TEST(ModBehaviours, RunOncePerDefinitionUntilAllOwnersRemoveThem) {
    Engine::Application application;
    Engine::StageObject::Create("Game").AddComponent<Orvo::Core::DefaultGame>();
    auto& manager = Engine::StageObject::Create("Rules").AddComponent<ModBehaviourManager>();
    Named definition;
    auto &one = Engine::StageObject::Create("One"), &other = Engine::StageObject::Create("Other");
    auto first = std::make_shared<Rule>(definition), second = std::make_shared<Rule>(definition);
    EXPECT_FALSE(manager.Add(nullptr, one));
    EXPECT_TRUE(manager.Add(first, one));
    EXPECT_FALSE(manager.Add(first, one));
    // A second owner is accepted, but the definition already runs, so this instance is not
    // initialized and TryGet keeps returning the first one.
    EXPECT_TRUE(manager.Add(second, other));
    EXPECT_EQ(first->running + second->running, 1);
    EXPECT_EQ(manager.TryGet(definition), first.get());
    EXPECT_TRUE(manager.Remove(definition, one));
    EXPECT_FALSE(manager.Remove(definition, one));
    // The other owner still holds the definition, so the first instance goes on running until that
    // owner removes it too.
    EXPECT_EQ(first->running, 1);
    EXPECT_TRUE(manager.Remove(definition, other));
    EXPECT_EQ(first->running, 0);
    EXPECT_EQ(manager.TryGet(definition), nullptr);
    // After the last removal the definition can be added afresh, and RemoveAll ends it without
    // being given an owner.
    manager.Add(second, one);
    manager.RemoveAll();
    EXPECT_EQ(second->running, 0);
}

}  // namespace Entities::Level
