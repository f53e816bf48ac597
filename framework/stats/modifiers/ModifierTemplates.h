#pragma once

#include "framework/core/presentation/visuals/VisualPresetBundle.h"
#include "framework/stats/modifiers/AModifier.h"
#include "framework/stats/modifiers/IModifierTemplate.h"
#include "framework/stats/modifiers/ModifierLocalizers.h"

namespace Orvo::Modifiers {

// The common part of all templates. Family is ISimpleModifierTemplate or ILevelableModifierTemplate. TValueModifier is AIntValueModifier or
// AFloatValueModifier.
template <class Family, class TValueModifier>
class AModifierTemplate : public Family {
public:
    using T = typename TValueModifier::T;
    using Formatter = IModifierTemplate::Formatter;

    static void Describe(Engine::TypeBuilder<AModifierTemplate>& type);

    const ConstraintPtr& Constraint() const final { return _constraint; }
    bool HasApplicableConstraint() const;
    std::string ID() const final;
    std::vector<const VisualPresets::VisualPresetBundle*> GetVisuals() const final { return {&_visual}; }
    // Returns the class name of the modifier.
    std::string ToString() const;

protected:
    virtual std::shared_ptr<TValueModifier> NewModifier() const = 0;
    std::shared_ptr<IModifier> Make(std::string id, T value, ConstraintPtr constraint, IModifierProvider* provider) const;
    std::string Format(T value, const Formatter* formatter) const;

    ConstraintPtr _constraint;                         // limits the bonus to some objects, such as one tower; empty for all
    VisualPresets::VisualPresetDefinedBundle _visual;  // name and icon of the bonus
    Engine::Ref<Formatter> _defaultFormatter;          // writes the value, for example as percent
    // How the value changes a stat, for example by adding a percentage; only used if the value is a float.
    ValueScalingType _type = ValueScalingType::Flat;
};

template <class TValueModifier>
class ALevelableModifierTemplate : public AModifierTemplate<ILevelableModifierTemplate, TValueModifier> {
public:
    using typename AModifierTemplate<ILevelableModifierTemplate, TValueModifier>::T;
    using typename AModifierTemplate<ILevelableModifierTemplate, TValueModifier>::Formatter;
    using LocalizerRecords = std::vector<LevelableModifierLocalizerRecord>;

    // Defines how much a level adds to the value. Applies to all levels from Level on, up to the level before the Level of the next entry.
    struct LevelData {
        static void Describe(Engine::TypeBuilder<LevelData>& type);
        int Level = 1;
        T Increment = 0;
    };

    static void Describe(Engine::TypeBuilder<ALevelableModifierTemplate>& type);
    ALevelableModifierTemplate() = default;
    ALevelableModifierTemplate(ConstraintPtr constraint, Engine::Ref<Formatter> defaultFormatter, LocalizerRecords localizers,
                               VisualPresets::VisualPresetDefinedBundle visual);

    std::shared_ptr<IModifier> GetModifier(std::string id, int level, ConstraintPtr constraint = nullptr,
                                           IModifierProvider* provider = nullptr) const final;
    using ILevelableModifierTemplate::GetLevelIncrementValue;
    using ILevelableModifierTemplate::GetLevelValue;
    // Returns the value at `level`. Throws if designers haven't defined any levels.
    T GetLevelValue(int level) const;
    T GetLevelIncrementValue(int level) const;

    const Formatter* DefaultFormatter() const final { return this->_defaultFormatter.Get(); }
    std::string GetFormatedValue(int level, const Formatter* formatter = nullptr) const final;
    std::string GetFormatedIncrementValue(int level, const Formatter* formatter = nullptr) const final;
    void PopulateParams(Localization::LocalizedString& description, int level) const final;
    void FindMistakes(Engine::ReportMistake report) const final;

private:
    double ValueAt(int level) const final { return GetLevelValue(level); }
    double IncrementAt(int level) const final { return GetLevelIncrementValue(level); }
    void Sort() { std::ranges::stable_sort(_levelData, {}, &LevelData::Level); }

    // With a loop, levels above the last entry repeat the increments of the last _loop levels. Returns the level whose increment is repeated, and the
    // number of loops between both levels. Without a loop, returns the given level and 0.
    std::pair<int, int> InLoop(int level) const;

    std::vector<LevelData> _levelData;  // how much each level adds; the value is the sum up to the current level
    int _loop = 0;                      // the number of last levels whose increments are repeated for all higher levels; 0 for no loop
    LocalizerRecords _localizers;       // parameters for texts that show the value
};

template <class TValueModifier>
class ASimpleModifierTemplate : public AModifierTemplate<ISimpleModifierTemplate, TValueModifier> {
public:
    using typename AModifierTemplate<ISimpleModifierTemplate, TValueModifier>::T;
    using typename AModifierTemplate<ISimpleModifierTemplate, TValueModifier>::Formatter;

    static void Describe(Engine::TypeBuilder<ASimpleModifierTemplate>& type);

    T Value() const { return _value; }
    std::shared_ptr<IModifier> GetModifier(std::string id, ConstraintPtr constraint = nullptr, IModifierProvider* provider = nullptr) const final;
    std::string GetFormatedValue(const Formatter* formatter = nullptr) const final;
    void PopulateParams(Localization::LocalizedString& description) const final;
    void FindMistakes(Engine::ReportMistake report) const final;
    // Creates a levelable template for the same modifier with the same look, but without levels.
    virtual std::shared_ptr<ILevelableModifierTemplate> GetLevelableTemplate() const = 0;

    bool operator==(const ASimpleModifierTemplate& other) const { return typeid(*this) == typeid(other) && _value == other._value; }

protected:
    template <class TLevelable>
    std::shared_ptr<ILevelableModifierTemplate> ToLevelable() const {
        return std::make_shared<TLevelable>(this->_constraint, this->_defaultFormatter, LevelableLocalizers(), this->_visual);
    }

private:
    std::vector<LevelableModifierLocalizerRecord> LevelableLocalizers() const;

    T _value = 0;                                            // the value of the bonus
    std::vector<SimpleModifierLocalizerRecord> _localizers;  // parameters for texts that show the value
};

// Adds the type of the modifier to a template.
template <class Template, class TModifier>
class AMaking : public Template {
public:
    using Template::Template;
    const std::type_info& ModifierType() const final { return typeid(TModifier); }

protected:
    auto NewModifier() const -> decltype(Template::NewModifier()) final { return std::make_shared<TModifier>(); }
};

template <class TModifier>
class IntLevelableModifierTemplate : public AMaking<ALevelableModifierTemplate<AIntValueModifier>, TModifier> {
public:
    using IntLevelableModifierTemplate::AMaking::AMaking;
    static void Describe(Engine::TypeBuilder<IntLevelableModifierTemplate>& type) {
        type.Name("Orvo.Modifiers.Templates.IntLevelableModifierTemplate").SaveName("IntLvlModTmpl");
        type.template Base<ALevelableModifierTemplate<AIntValueModifier>>();
    }
};

template <class TModifier>
class FloatLevelableModifierTemplate : public AMaking<ALevelableModifierTemplate<AFloatValueModifier>, TModifier> {
public:
    using FloatLevelableModifierTemplate::AMaking::AMaking;
    static void Describe(Engine::TypeBuilder<FloatLevelableModifierTemplate>& type) {
        type.Name("Orvo.Modifiers.Templates.FloatLevelableModifierTemplate").SaveName("FloatLvlModTmpl");
        type.template Base<ALevelableModifierTemplate<AFloatValueModifier>>();
    }
};

template <class TModifier>
class IntSimpleModifierTemplate : public AMaking<ASimpleModifierTemplate<AIntValueModifier>, TModifier> {
public:
    static void Describe(Engine::TypeBuilder<IntSimpleModifierTemplate>& type) {
        type.Name("Orvo.Modifiers.Templates.IntSimpleModifierTemplate");
        type.template Base<ASimpleModifierTemplate<AIntValueModifier>>();
    }
    std::shared_ptr<ILevelableModifierTemplate> GetLevelableTemplate() const override {
        return this->template ToLevelable<IntLevelableModifierTemplate<TModifier>>();
    }
};

template <class TModifier>
class FloatSimpleModifierTemplate : public AMaking<ASimpleModifierTemplate<AFloatValueModifier>, TModifier> {
public:
    static void Describe(Engine::TypeBuilder<FloatSimpleModifierTemplate>& type) {
        type.Name("Orvo.Modifiers.Templates.FloatSimpleModifierTemplate");
        type.template Base<ASimpleModifierTemplate<AFloatValueModifier>>();
    }
    std::shared_ptr<ILevelableModifierTemplate> GetLevelableTemplate() const override {
        return this->template ToLevelable<FloatLevelableModifierTemplate<TModifier>>();
    }
};

}  // namespace Orvo::Modifiers
