#pragma once

#include "engine/content/AssetReview.h"
#include "framework/core/Fwd.h"
#include "framework/core/numbers/Operator.h"
#include "framework/stats/modifiers/IModifier.h"

namespace Orvo::Modifiers {

// Defines a modifier in content: its type, value and constraint, and how it is shown to players.
class IModifierTemplate {
public:
    using Formatter = Localization::ABaseNumberFormatterDefinition;

    virtual ~IModifierTemplate() = default;
    virtual const std::type_info& ModifierType() const = 0;
    virtual const ConstraintPtr& Constraint() const = 0;
    // Returns the class name of the modifier, followed by the ID of the constraint if there is one.
    virtual std::string ID() const = 0;
    virtual std::vector<const VisualPresets::VisualPresetBundle*> GetVisuals() const = 0;
    // Reports values that are probably mistakes, for ./play --check.
    virtual void FindMistakes(Engine::ReportMistake report) const = 0;
};

// A template with a single value.
class ISimpleModifierTemplate : public IModifierTemplate {
public:
    // Creates a new modifier. Uses the constraint of the template if constraint is null.
    virtual std::shared_ptr<IModifier> GetModifier(std::string id, ConstraintPtr constraint = nullptr,
                                                   IModifierProvider* provider = nullptr) const = 0;
    // Returns the value as text. If formatter is null, the formatter of the template is used.
    virtual std::string GetFormatedValue(const Formatter* formatter = nullptr) const = 0;
    // Sets the parameters of a description, as defined by designers.
    virtual void PopulateParams(Localization::LocalizedString& description) const = 0;
};

// A template whose value grows with a level, such as that of a building, a talent or a stage, or with the rarity of a gem.
class ILevelableModifierTemplate : public IModifierTemplate {
public:
    virtual std::shared_ptr<IModifier> GetModifier(std::string id, int level, ConstraintPtr constraint = nullptr,
                                                   IModifierProvider* provider = nullptr) const = 0;
    // Returns the value at `level`. If T is int, the value is rounded; halves are rounded to the even number (2.5 to 2).
    template <Utils::Number T>
    T GetLevelValue(int level) const {
        return Utils::Operator::FromDouble<T>(ValueAt(level));
    }
    // Returns the difference between the value at `level` and the value at the previous level.
    template <Utils::Number T>
    T GetLevelIncrementValue(int level) const {
        return Utils::Operator::FromDouble<T>(IncrementAt(level));
    }

    virtual const Formatter* DefaultFormatter() const = 0;
    virtual std::string GetFormatedValue(int level, const Formatter* formatter = nullptr) const = 0;
    virtual std::string GetFormatedIncrementValue(int level, const Formatter* formatter = nullptr) const = 0;
    virtual void PopulateParams(Localization::LocalizedString& description, int level) const = 0;

protected:
    // Return the value at `level`, and its difference to the value at the previous level. The type is double, because it can represent every int and
    // every float exactly.
    virtual double ValueAt(int level) const = 0;
    virtual double IncrementAt(int level) const = 0;
};

}  // namespace Orvo::Modifiers
