#pragma once

#include <functional>

#include "framework/stats/modifiers/IModifierReceiver.h"
#include "framework/stats/modifiers/ModifiableVariable.h"

namespace Entities::Level {

template <class Owner>
class StatOf;

// Defines an interface for the owners of each stat, through which modifiers find the variable, and a class that implements it:
//
//     class IDamageVariableOwner : public virtual Modifiers::IModifierReceiver {
//         virtual FloatModifiableVariable& Damage() = 0;
//     };
#define STAT(modifier, kind, owner, variable, attribute)                                                                                             \
    class owner : public virtual Orvo::Modifiers::IModifierReceiver {                                                                                \
    public:                                                                                                                                          \
        virtual Orvo::Modifiers::kind##ModifiableVariable& variable() = 0;                                                                           \
    };                                                                                                                                               \
    template <>                                                                                                                                      \
    class StatOf<owner> : public virtual owner {                                                                                                     \
    public:                                                                                                                                          \
        explicit StatOf(Orvo::Modifiers::kind##ModifiableVariable start) : Variable(std::move(start)) {}                                             \
        Orvo::Modifiers::kind##ModifiableVariable& variable() final { return Variable; }                                                             \
        const Orvo::Modifiers::kind##ModifiableVariable& variable() const { return Variable; }                                                       \
        Orvo::Modifiers::kind##ModifiableVariable Variable;                                                                                          \
    };
#include "game/level/fight/attributes/StatTable.h"

// A stat with its start value: a number, or a member of the owner's settings.
template <class Owner, auto start = 0>
class Stat : public StatOf<Owner> {
public:
    Stat() : StatOf<Owner>(First()) {}
    void Start(const auto& settings) {
        if constexpr (!IsNumber) this->Variable.SetBaseValue(std::invoke(start, settings));
    }

private:
    static constexpr bool IsNumber = std::is_arithmetic_v<decltype(start)>;
    static constexpr auto First() {
        if constexpr (IsNumber) return start;
        else return 0;
    }
};

// Adds stats to a class. Modifiers can change them, and each has a function with its name:
//
//     class SprayWeaponController : public WithStats<TargetingWeapon<SprayWeaponConfig>,
//                                                    Stat<IConeAngleVariableOwner, &SprayWeaponConfig::ConeAngle>,
//                                                    Stat<ISweepCountVariableOwner, 1>> {
//         … ConeAngle() …
template <class Base, class... Stats>
class WithStats : public Base, public Stats... {
public:
    using Base::Base;

    std::vector<Orvo::Modifiers::AModifiableVariable*> GetAllModifiableVariables() override {
        std::vector<Orvo::Modifiers::AModifiableVariable*> variables;
        if constexpr (std::is_base_of_v<Orvo::Modifiers::IModifierReceiver, Base>) variables = Base::GetAllModifiableVariables();
        (variables.push_back(&this->Stats::Variable), ...);
        return variables;
    }

protected:
    // Sets the stats whose start value is a member of the settings.
    void StartStats(const auto& settings) { (Stats::Start(settings), ...); }
};

}  // namespace Entities::Level
