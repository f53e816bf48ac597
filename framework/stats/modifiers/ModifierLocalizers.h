#pragma once

#include <memory>
#include <string>

#include "engine/objects/Ref.h"
#include "framework/core/Fwd.h"

namespace Orvo::Modifiers {

class ILevelableModifierTemplate;
class ISimpleModifierTemplate;

// Defines which value of a levelable modifier a text shows, and in which format.
class ILevelableModifierLocalizer {
public:
    virtual ~ILevelableModifierLocalizer() = default;
    virtual std::string GetLocalizedValue(const ILevelableModifierTemplate& modifier, int level) const = 0;
};

class ISimpleModifierLocalizer {
public:
    virtual ~ISimpleModifierLocalizer() = default;
    virtual std::string GetLocalizedValue(const ISimpleModifierTemplate& modifier) const = 0;
    virtual std::shared_ptr<ILevelableModifierLocalizer> ToLevelable() const = 0;
};

// The part of localizers that formats the value. If _formatter is null, the formatter of the modifier's template is used.
class AFormattingLocalizer {
public:
    using Formatter = Localization::ABaseNumberFormatterDefinition;

    static void Describe(Engine::TypeBuilder<AFormattingLocalizer>& type);
    explicit AFormattingLocalizer(Engine::Ref<Formatter> formatter = {}) : _formatter(formatter) {}

protected:
    Engine::Ref<Formatter> _formatter;  // the format of the value in the text; the modifier's defaultFormatter if null
};

class SimpleModifierLocalizer : public ISimpleModifierLocalizer, public AFormattingLocalizer {
public:
    static void Describe(Engine::TypeBuilder<SimpleModifierLocalizer>& type);
    std::string GetLocalizedValue(const ISimpleModifierTemplate& modifier) const override;
    std::shared_ptr<ILevelableModifierLocalizer> ToLevelable() const override;
};

// Shows the total value of the modifier at its level.
class TotalLevelableModifierLocalizer : public ILevelableModifierLocalizer, public AFormattingLocalizer {
public:
    using AFormattingLocalizer::AFormattingLocalizer;
    static void Describe(Engine::TypeBuilder<TotalLevelableModifierLocalizer>& type);
    std::string GetLocalizedValue(const ILevelableModifierTemplate& modifier, int level) const override;
};

// Shows only how much the current level adds to the value of the modifier.
class IncrementLevelableModifierLocalizer : public ILevelableModifierLocalizer, public AFormattingLocalizer {
public:
    static void Describe(Engine::TypeBuilder<IncrementLevelableModifierLocalizer>& type);
    std::string GetLocalizedValue(const ILevelableModifierTemplate& modifier, int level) const override;
};

// Shows the value at a fixed level that designers set.
class ExplicitLevelLevelableModifierLocalizer : public ILevelableModifierLocalizer, public AFormattingLocalizer {
public:
    static void Describe(Engine::TypeBuilder<ExplicitLevelLevelableModifierLocalizer>& type);
    std::string GetLocalizedValue(const ILevelableModifierTemplate& modifier, int level) const override;

private:
    int _level = 0;
};

// Sets one parameter of a description. Without a localizer, the total value is shown. The text isn't updated if the template changes later.
class LevelableModifierLocalizerRecord {
public:
    static void Describe(Engine::TypeBuilder<LevelableModifierLocalizerRecord>& type);
    LevelableModifierLocalizerRecord() = default;
    LevelableModifierLocalizerRecord(std::string paramName, std::shared_ptr<ILevelableModifierLocalizer> localizer)
        : _paramName(std::move(paramName)), _localizer(std::move(localizer)) {}

    void PopulateParams(Localization::LocalizedString& text, int level, const ILevelableModifierTemplate& modifier) const;

private:
    std::string _paramName;
    std::shared_ptr<ILevelableModifierLocalizer> _localizer;
};

class SimpleModifierLocalizerRecord {
public:
    static void Describe(Engine::TypeBuilder<SimpleModifierLocalizerRecord>& type);

    void PopulateParams(Localization::LocalizedString& text, const ISimpleModifierTemplate& modifier) const;
    LevelableModifierLocalizerRecord ToLevelable() const { return {_paramName, _localizer ? _localizer->ToLevelable() : nullptr}; }

private:
    std::string _paramName;
    std::shared_ptr<ISimpleModifierLocalizer> _localizer;
};

}  // namespace Orvo::Modifiers
