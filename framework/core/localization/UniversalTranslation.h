#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/Fwd.h"
#include "framework/core/localization/LocalizeStringEvent.h"

namespace Orvo::Localization {

// A named parameter for a text. If the value is localized, its term is saved, so that it is shown in the reader's language.
struct LocalizeParam {
    static void Describe(Engine::TypeBuilder<LocalizeParam>& type);

    std::string ParamName;
    ConditionalLocalizedString Value;

private:
    std::optional<std::string> Plain() const;
    void SetPlain(std::optional<std::string> text);
    std::optional<EngineLocalizedString> Localized() const;
    void SetLocalized(std::optional<EngineLocalizedString> text);
};

// Returns the text with the parameters filled in. Throws if two have the same name.
std::string WithLocalizedParameters(EngineLocalizedString text, std::span<const LocalizeParam> params);

// A localized text with an optional colour and a priority for sorting.
struct UniversalTranslation {
    static void Describe(Engine::TypeBuilder<UniversalTranslation>& type);
    std::string ToLocalizedString() const;  // returns the text in the selected language; its placeholders for Params stay in the text
    bool operator<(const UniversalTranslation& other) const { return Priority < other.Priority; }

    EngineLocalizedString String;
    std::optional<Engine::Color> TextColor;
    int Priority = 0;
    std::vector<LocalizeParam> Params;
};

class UniversalTranslationPreset : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<UniversalTranslationPreset>& type);
    UniversalTranslation GetUniversalTranslation() const { return GetUniversalTranslation(Priority); }
    UniversalTranslation GetUniversalTranslation(int priority) const;

    EngineLocalizedString Translation;
    bool ChangeColor = false;
    Engine::Ref<VisualPresets::ColorStylePreset> ColorStyle;  // overrides TextColor
    Engine::Color TextColor;
    int Priority = 0;
};

// Fills a format string such as "{Gold}: {2}". A placeholder with the name of a parameter gets its value. All others get the translations
// by their position in the string; the number in the braces is ignored.
class FormatTranslations : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FormatTranslations>& type);

    void SetParams(std::vector<LocalizeParam> params);
    void SetTranslations(std::vector<UniversalTranslation> translations);
    std::string ApplyLocalizationParams(std::string_view format) const;

    std::string Format = "{1}: {2}";
    Engine::Ref<Engine::Text> Text;

protected:
    void OnCreate() override;

private:
    void Show();
    std::optional<std::string> ValueOf(std::string_view name, std::size_t index) const;

    std::vector<LocalizeParam> _params;
    std::vector<UniversalTranslation> _translations;
};

// Shows a UniversalTranslation in the LocalizeStringEvent on the same object.
class UniversalTranslationBehaviour : public Engine::Component {
public:
    void SetTranslation(const UniversalTranslation& translation);

protected:
    void OnCreate() override;

private:
    Engine::Color _defaultColor;
};

}  // namespace Orvo::Localization
