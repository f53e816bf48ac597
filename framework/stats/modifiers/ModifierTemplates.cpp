/*
 * Implements the templates from which modifiers are created, either with one fixed value or with a
 * value that grows by level. A request for a modifier first determines the number and then goes
 * through the shared Make, which creates the modifier and fills in the id, value, constraint and
 * provider. Descriptions use the same number: the localizer records call back into the template,
 * which formats it. Level values are computed from a list of increments that must be sorted by
 * level, which happens after loading. The last levels of that list can repeat endlessly as a loop.
 */
#include "framework/stats/modifiers/ModifierTemplates.h"

#include "engine/types/Type.h"
#include "framework/core/localization/NumberFormatterDefinition.h"
#include "framework/core/numbers/AIncrementalValue.h"
#include "framework/stats/modifiers/AModifierApplyConstraint.h"

namespace Orvo::Modifiers {

// Selects the code that sets or describes the scaling type, which is compiled for float modifiers
// alone.
template <class TValueModifier>
constexpr bool IsFloat = std::is_same_v<TValueModifier, AFloatValueModifier>;

template <class Family, class TValueModifier>
bool AModifierTemplate<Family, TValueModifier>::HasApplicableConstraint() const {
    // A constraint judges a modifier and not a template, so a temporary one is created, which is
    // never initialized or applied. A template without a constraint passes.
    return !_constraint || _constraint->CanConstraint(*NewModifier());
}

template <class Family, class TValueModifier>
std::string AModifierTemplate<Family, TValueModifier>::ID() const {
    // Tells templates of the same modifier class apart by their constraint. The value isn't
    // included, so two templates that differ just in their value share an ID.
    return _constraint ? ToString() + "_" + _constraint->UniqueID() : ToString();
}

template <class Family, class TValueModifier>
std::string AModifierTemplate<Family, TValueModifier>::ToString() const {
    return Engine::Type::NameOf(this->ModifierType());
}

template <class Family, class TValueModifier>
std::shared_ptr<IModifier> AModifierTemplate<Family, TValueModifier>::Make(std::string id, T value, ConstraintPtr constraint,
                                                                           IModifierProvider* provider) const {
    std::shared_ptr<TValueModifier> modifier = NewModifier();
    // A constraint from the caller replaces the one of the template; the two aren't combined.
    modifier->Initialize(std::move(id), value, constraint ? std::move(constraint) : _constraint, provider);
    if constexpr (IsFloat<TValueModifier>) modifier->SetType(_type);
    return modifier;
}

template <class Family, class TValueModifier>
std::string AModifierTemplate<Family, TValueModifier>::Format(T value, const Formatter* formatter) const {
    // The formatter of the caller wins over the default one. If both are null, FormatNumber
    // receives null.
    return Localization::FormatNumber(value, formatter ? formatter : _defaultFormatter.Get());
}

template <class Family, class TValueModifier>
void AModifierTemplate<Family, TValueModifier>::Describe(Engine::TypeBuilder<AModifierTemplate>& type) {
    type.template Field<&AModifierTemplate::_constraint>();
    type.template Saved<&AModifierTemplate::_constraint>();
    type.template Field<&AModifierTemplate::_visual>();
    type.template Field<&AModifierTemplate::_defaultFormatter>().FormerName("formatter");
    if constexpr (IsFloat<TValueModifier>) type.template Field<&AModifierTemplate::_type>();
}

template <class TValueModifier>
ALevelableModifierTemplate<TValueModifier>::ALevelableModifierTemplate(ConstraintPtr constraint, Engine::Ref<Formatter> defaultFormatter,
                                                                       LocalizerRecords localizers, VisualPresets::VisualPresetDefinedBundle visual)
    : _localizers(std::move(localizers)) {
    // These members belong to the base class, so they can't be set in the initializer list, and
    // they need this-> because the base depends on the template parameter. The levels aren't a
    // parameter: they have to be filled in separately before GetLevelValue can be used.
    this->_constraint = std::move(constraint);
    this->_defaultFormatter = defaultFormatter;
    this->_visual = std::move(visual);
}

template <class TValueModifier>
std::shared_ptr<IModifier> ALevelableModifierTemplate<TValueModifier>::GetModifier(std::string id, int level, ConstraintPtr constraint,
                                                                                   IModifierProvider* provider) const {
    // The modifier receives the finished number and not the level, so another level takes another
    // call.
    return this->Make(std::move(id), GetLevelValue(level), std::move(constraint), provider);
}

// Adds up the increments up to a level. Levels past the end of the list are moved back into the
// repeated part, and the sum of that part is added once per round.
template <class TValueModifier>
auto ALevelableModifierTemplate<TValueModifier>::GetLevelValue(int level) const -> T {
    // Reports missing level data as an error here, while GetLevelIncrementValue returns 0 for it.
    if (_levelData.empty()) throw std::logic_error(fmt::format("The template of {} has no levels", this->ToString()));
    auto sumUpTo = [this](int last) { return Entities::Utils::AIncrementalValue<T>::SumUpTo(_levelData, last); };
    auto [same, rounds] = InLoop(level);
    if (rounds == 0) return sumUpTo(level);
    int last = _levelData.back().Level;
    // The bracket is the sum of one full loop. With increments 10, 5, 6, 7 for levels 1 to 4 and a
    // loop of 3, level 6 corresponds to level 3 after one round: 21 + 1 * (28 - 10) = 39. That
    // equals the 28 of level 4 plus the repeated 5 and 6.
    return sumUpTo(same) + static_cast<T>(rounds) * (sumUpTo(last) - sumUpTo(last - _loop));
}

// Returns the level in the list that corresponds to the given one, and how many loops lie between
// them. Without a loop, without data or within the list, the level comes back unchanged with 0
// rounds. The check for empty data must come before back().
template <class TValueModifier>
std::pair<int, int> ALevelableModifierTemplate<TValueModifier>::InLoop(int level) const {
    if (_loop <= 0 || _levelData.empty() || level <= _levelData.back().Level) return {level, 0};
    // The - 1 keeps the last level of a round in that round. With a last level of 4 and a loop of
    // 3, level 7 gives 2 / 3 + 1 = 1 round and maps to 4, while level 8 gives 3 / 3 + 1 = 2 rounds
    // and maps to 2. Without it, level 7 would map to 1, which is before the loop.
    int rounds = (level - _levelData.back().Level - 1) / _loop + 1;
    return {level - rounds * _loop, rounds};
}

template <class TValueModifier>
auto ALevelableModifierTemplate<TValueModifier>::GetLevelIncrementValue(int level) const -> T {
    // Finds the first entry above the level, so the one before it is in effect. An increment thus
    // holds until the next entry: with entries for levels 1 and 5, level 3 uses that of level 1.
    // Below the first entry, or without entries, the increment is 0.
    auto next = std::ranges::upper_bound(_levelData, InLoop(level).first, {}, &LevelData::Level);
    return next == _levelData.begin() ? 0 : std::prev(next)->Increment;
}

template <class TValueModifier>
std::string ALevelableModifierTemplate<TValueModifier>::GetFormatedValue(int level, const Formatter* formatter) const {
    return this->Format(GetLevelValue(level), formatter);
}

template <class TValueModifier>
std::string ALevelableModifierTemplate<TValueModifier>::GetFormatedIncrementValue(int level, const Formatter* formatter) const {
    return this->Format(GetLevelIncrementValue(level), formatter);
}

template <class TValueModifier>
void ALevelableModifierTemplate<TValueModifier>::PopulateParams(Localization::LocalizedString& description, int level) const {
    // The records see this template through its interface, so they work the same for int and float
    // values.
    for (const auto& localizer : _localizers) localizer.PopulateParams(description, level, *this);
}

template <class TValueModifier>
void ALevelableModifierTemplate<TValueModifier>::FindMistakes(Engine::ReportMistake report) const {
    // This is also true for an empty list, so missing level data is reported here as well.
    if (std::ranges::all_of(_levelData, [](const LevelData& from) { return from.Increment == 0; }))
        report("The bonus is always 0. Set how much each level adds: [{ \"level\": 1, \"increment\": 5 }].", "levelData");
    // Looks for the lowest level itself instead of relying on the order. For an empty list there
    // is no such entry, and the check is skipped.
    auto first = std::ranges::min_element(_levelData, {}, &LevelData::Level);
    if (first != _levelData.end() && first->Level > 1)
        report(fmt::format("The bonus is 0 below level {}. Begin with level 1.", first->Level), "levelData");
    // Finds values that were probably meant as percent, but are a hundred times too small or too large.
    bool isPercentage = this->_type == ValueScalingType::AdditivePercentage;
    auto* formatter = Engine::As<Localization::NumberFormatterDefinition>(this->_defaultFormatter.Get());
    for (const LevelData& from : _levelData) {
        // The absolute value makes the checks work for penalties too. Whole-number increments
        // can't trigger the first check, as they are either 0 or at least 1.
        double size = std::abs(from.Increment);
        // In this scaling type 4 stands for 4%, so 0.04 is reported as a likely slip.
        if (isPercentage && size > 0 && size < 0.05)
            report(fmt::format("{} is less than a tenth of a percent. Write 4 for 4%.", from.Increment), "levelData");
        // This formatter multiplies by 100, so an increment of 3 would be shown as 300%.
        if (formatter && formatter->MultiplyBy100 && size >= 2)
            report(fmt::format("{} is {:.0f}%. Write 0.03 for 3%.", from.Increment, size * 100), "levelData");
    }
}

template <class TValueModifier>
void ALevelableModifierTemplate<TValueModifier>::LevelData::Describe(Engine::TypeBuilder<LevelData>& type) {
    type.template Fields<&LevelData::Level, &LevelData::Increment>();
    type.Saved("Level", &LevelData::Level).FormerName("level");
    type.Saved("Increment", &LevelData::Increment).FormerName("increment");
}

template <class TValueModifier>
void ALevelableModifierTemplate<TValueModifier>::Describe(Engine::TypeBuilder<ALevelableModifierTemplate>& type) {
    type.template Base<AModifierTemplate<ILevelableModifierTemplate, TValueModifier>>();
    type.template Field<&ALevelableModifierTemplate::_levelData>();
    // InLoop treats 0 as no repetition, so that is the lowest value that makes sense.
    type.template Field<&ALevelableModifierTemplate::_loop>().AtLeast(0);
    type.template Field<&ALevelableModifierTemplate::_localizers>();
    type.Saved("LevelData", &ALevelableModifierTemplate::_levelData).FormerName("levelData").Replace();
    if constexpr (IsFloat<TValueModifier>) {
        type.Saved("Type", &ALevelableModifierTemplate::_type).FormerName("modType");
    }
    // Data may list the levels in any order, but InLoop takes the last entry as the highest level,
    // and GetLevelIncrementValue does a binary search. The list is therefore sorted after either
    // way of loading.
    type.AfterLoad(&ALevelableModifierTemplate::Sort).AfterRead(&ALevelableModifierTemplate::Sort);
}

template <class TValueModifier>
std::shared_ptr<IModifier> ASimpleModifierTemplate<TValueModifier>::GetModifier(std::string id, ConstraintPtr constraint,
                                                                                IModifierProvider* provider) const {
    return this->Make(std::move(id), _value, std::move(constraint), provider);
}

template <class TValueModifier>
std::string ASimpleModifierTemplate<TValueModifier>::GetFormatedValue(const Formatter* formatter) const {
    return this->Format(_value, formatter);
}

template <class TValueModifier>
void ASimpleModifierTemplate<TValueModifier>::PopulateParams(Localization::LocalizedString& description) const {
    for (const auto& localizer : _localizers) localizer.PopulateParams(description, *this);
}

template <class TValueModifier>
void ASimpleModifierTemplate<TValueModifier>::FindMistakes(Engine::ReportMistake report) const {
    if (_value == 0) report("A bonus of 0 changes nothing. Set another value.", "value");
    // At -100 percent nothing is left of the stat, so -99 passes and -100 is reported.
    if (this->_type == ValueScalingType::AdditivePercentage && _value <= -100) report("This reduces the stat to 0. Set more than -100.", "value");
}

// Converts the records in their order, so that a levelable template, whose constructor accepts
// such a list, can fill the same parameters. A record without a localizer stays without one and
// keeps its parameter name.
template <class TValueModifier>
std::vector<LevelableModifierLocalizerRecord> ASimpleModifierTemplate<TValueModifier>::LevelableLocalizers() const {
    std::vector<LevelableModifierLocalizerRecord> localizers;
    for (const auto& localizer : _localizers) localizers.push_back(localizer.ToLevelable());
    return localizers;
}

template <class TValueModifier>
void ASimpleModifierTemplate<TValueModifier>::Describe(Engine::TypeBuilder<ASimpleModifierTemplate>& type) {
    type.template Base<AModifierTemplate<ISimpleModifierTemplate, TValueModifier>>();
    type.template Fields<&ASimpleModifierTemplate::_value, &ASimpleModifierTemplate::_localizers>();
}

// The member functions are defined in this source file, so other files can link them just for the
// combinations listed here. Another value modifier class needs its own lines for both families and
// both kinds of template.
template class AModifierTemplate<ISimpleModifierTemplate, AIntValueModifier>;
template class AModifierTemplate<ISimpleModifierTemplate, AFloatValueModifier>;
template class AModifierTemplate<ILevelableModifierTemplate, AIntValueModifier>;
template class AModifierTemplate<ILevelableModifierTemplate, AFloatValueModifier>;
template class ASimpleModifierTemplate<AIntValueModifier>;
template class ASimpleModifierTemplate<AFloatValueModifier>;
template class ALevelableModifierTemplate<AIntValueModifier>;
template class ALevelableModifierTemplate<AFloatValueModifier>;

}  // namespace Orvo::Modifiers
