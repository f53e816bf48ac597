#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/localization/LocalizeStringEvent.h"

namespace Orvo::VisualPresets {
class ColorStylePreset;
}

namespace Orvo::Localization {

// A named piece of a longer text. Saved with it, a localised one follows the language in which the text is read.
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

// Two pieces of one name are an error.
std::string WithLocalizedParameters(EngineLocalizedString text, std::span<const LocalizeParam> params);

// A localised text with a colour of its own, and its rank among others.
struct UniversalTranslation {
    static void Describe(Engine::TypeBuilder<UniversalTranslation>& type);
    std::string ToLocalizedString() const;  // without its parameters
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
    Engine::Ref<VisualPresets::ColorStylePreset> ColorStyle;  // goes before the text colour
    Engine::Color TextColor;
    int Priority = 0;
};

// Fills a designers' text such as "{Gold}: {2}": a placeholder that names a parameter gets its value, the others get the
// translations by their place in the text, whatever stands in them.
class FormatTranslations : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<FormatTranslations>& type);

    void SetParams(std::vector<LocalizeParam> params);
    void SetTranslations(std::vector<UniversalTranslation> translations);
    std::string ApplyLocalizationParams(std::string text) const;

    std::string Format = "{1}: {2}";
    Engine::Ref<Engine::Text> Text;

protected:
    void OnCreate() override;

private:
    void Show();
    std::optional<std::string> ValueOf(std::string_view name, std::size_t place) const;

    std::vector<LocalizeParam> _params;
    std::vector<UniversalTranslation> _translations;
};

// Shows one such translation in the localised label on its object.
class UniversalTranslationBehaviour : public Engine::Component {
public:
    void SetTranslation(const UniversalTranslation& translation);

protected:
    void OnCreate() override;

private:
    Engine::Color _defaultColor;
};

}  // namespace Orvo::Localization
