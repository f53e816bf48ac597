#pragma once

#include "framework/core/numbers/Operator.h"
#include "framework/stats/modifiers/IModifier.h"

namespace Orvo::Localization {
class LocalizedString;
}
namespace Orvo::VisualPresets {
class VisualPresetBundle;
}

namespace Orvo::Modifiers {

// What designers say of a stat bonus: the modifier it makes, its value, whom that may touch, and how players read it.
class IModifierTemplate {
public:
    using Formatter = Localization::ABaseNumberFormatterDefinition;

    virtual ~IModifierTemplate() = default;
    virtual const std::type_info& ModifierType() const = 0;
    virtual const ConstraintPtr& Constraint() const = 0;
    // The name of the modifier's class, and that of the constraint if there is one.
    virtual std::string ID() const = 0;
    virtual std::vector<const VisualPresets::VisualPresetBundle*> GetVisuals() const = 0;
};

// A bonus of one value.
class ISimpleModifierTemplate : public IModifierTemplate {
public:
    // A new one each time. The template's own constraint holds where none is given.
    virtual std::shared_ptr<IModifier> GetModifier(std::string id, ConstraintPtr constraint = nullptr,
                                                   IModifierProvider* provider = nullptr) const = 0;
    // By the template's own formatter where none is given.
    virtual std::string GetFormatedValue(const Formatter* formatter = nullptr) const = 0;
    // Fills the parameters of a description with what designers want to be told of this bonus.
    virtual void PopulateParams(Localization::LocalizedString& description) const = 0;
};

// A bonus that grows with a level: that of a building, a talent or a stage, or the rarity of a gem.
class ILevelableModifierTemplate : public IModifierTemplate {
public:
    virtual std::shared_ptr<IModifier> GetModifier(std::string id, int level, ConstraintPtr constraint = nullptr,
                                                   IModifierProvider* provider = nullptr) const = 0;
    // As an int it is rounded, halves to the even neighbour.
    template <Utils::Number T>
    T GetLevelValue(int level) const {
        return Utils::Operator::FromDouble<T>(ValueAt(level));
    }
    // What this level adds.
    template <Utils::Number T>
    T GetLevelIncrementValue(int level) const {
        return Utils::Operator::FromDouble<T>(IncrementAt(level));
    }

    virtual const Formatter* DefaultFormatter() const = 0;
    virtual std::string GetFormatedValue(int level, const Formatter* formatter = nullptr) const = 0;
    virtual std::string GetFormatedIncrementValue(int level, const Formatter* formatter = nullptr) const = 0;
    virtual void PopulateParams(Localization::LocalizedString& description, int level) const = 0;

protected:
    // A double holds every int and every float.
    virtual double ValueAt(int level) const = 0;
    virtual double IncrementAt(int level) const = 0;
};

}  // namespace Orvo::Modifiers
