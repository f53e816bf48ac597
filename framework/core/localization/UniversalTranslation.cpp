/*
 * Describes translated texts with colour, priority and parameters, and shows them on objects.
 * FormatTranslations builds one string from a format and fills it again whenever its parameters,
 * its translations or the language change. UniversalTranslationBehaviour instead hands the term
 * and its parameters to the LocalizeStringEvent beside it. Presets produce the same
 * UniversalTranslation from designer data.
 */
#include "framework/core/localization/UniversalTranslation.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/TranslatedVariable.h"
#include "framework/core/presentation/StylePresets.h"

namespace Orvo::Localization {

void LocalizeParam::Describe(Engine::TypeBuilder<LocalizeParam>& type) {
    type.Field("name", &LocalizeParam::ParamName).Names("placeholder");
    type.Field<&LocalizeParam::Value>();
    type.Saved("k", &LocalizeParam::ParamName);
    // Exactly one of the two getters returns a value, so either the plain text or the term is
    // saved. The setters ignore nullopt, so they can run in any order.
    type.Saved("v", &LocalizeParam::Plain, &LocalizeParam::SetPlain);
    type.Saved("ls", &LocalizeParam::Localized, &LocalizeParam::SetLocalized);
}

std::optional<std::string> LocalizeParam::Plain() const { return Value.LocalizedValue() ? std::nullopt : std::optional(Value.Value()); }
void LocalizeParam::SetPlain(std::optional<std::string> text) {
    if (text) Value = ConditionalLocalizedString(std::move(*text));
}
std::optional<EngineLocalizedString> LocalizeParam::Localized() const {
    return Value.LocalizedValue() ? std::optional(*Value.LocalizedValue()) : std::nullopt;
}
void LocalizeParam::SetLocalized(std::optional<EngineLocalizedString> text) {
    if (text) Value = ConditionalLocalizedString(std::move(*text));
}

std::string WithLocalizedParameters(EngineLocalizedString text, std::span<const LocalizeParam> params) {
    std::map<std::string, std::string> values;
    for (const LocalizeParam& param : params) {
        // emplace keeps the first value, so without this check a second one of the same name would
        // be lost silently.
        if (!values.emplace(param.ParamName, param.Value.Value()).second) throw std::invalid_argument("Two parameters are named " + param.ParamName);
    }
    return text.WithLocalizedParameters(values);
}

void UniversalTranslation::Describe(Engine::TypeBuilder<UniversalTranslation>& type) {
    type.Fields<&UniversalTranslation::String, &UniversalTranslation::TextColor, &UniversalTranslation::Priority, &UniversalTranslation::Params>();
}

std::string UniversalTranslation::ToLocalizedString() const {
    std::string text = String.GetLocalizedString();
    // The colour's own alpha is ignored; the tag is always opaque.
    return TextColor ? fmt::format("<color={}>{}</color>", TextColor->WithAlpha(1).ToHex(), text) : text;
}

void UniversalTranslationPreset::Describe(Engine::TypeBuilder<UniversalTranslationPreset>& type) {
    using Self = UniversalTranslationPreset;
    type.Fields<&Self::Translation, &Self::ChangeColor, &Self::ColorStyle, &Self::TextColor, &Self::Priority>();
}

UniversalTranslation UniversalTranslationPreset::GetUniversalTranslation(int priority) const {
    UniversalTranslation translation{.String = Translation, .Priority = priority};
    // Without ChangeColor the colour stays empty, which lets UniversalTranslationBehaviour use the
    // default colour of the text.
    if (ChangeColor) translation.TextColor = ColorStyle ? ColorStyle->Color : TextColor;
    return translation;
}

void FormatTranslations::Describe(Engine::TypeBuilder<FormatTranslations>& type) {
    type.Field<&FormatTranslations::Text>().Needed();
    type.Field<&FormatTranslations::Format>();
    type.Field<&FormatTranslations::_params>().FormerName("listOfParams");
    type.Field<&FormatTranslations::_translations>().FormerName("listOfTranslations");
}

void FormatTranslations::OnCreate() {
    Locale::Changed().AddListener({this, &FormatTranslations::Show});
    // With nothing to fill in, the text is left alone, so that the bare placeholders don't appear
    // on creation.
    if (!_params.empty() || !_translations.empty()) Show();
}

void FormatTranslations::SetParams(std::vector<LocalizeParam> params) {
    _params = std::move(params);
    Show();
}

void FormatTranslations::SetTranslations(std::vector<UniversalTranslation> translations) {
    _translations = std::move(translations);
    Show();
}

void FormatTranslations::Show() {
    if (Text) Text->SetText(ApplyLocalizationParams(Format));
}

std::string FormatTranslations::ApplyLocalizationParams(std::string_view format) const {
    // A repeated placeholder reuses its value and doesn't take up another position. The keys point
    // into the characters of the format, which remove_prefix leaves in place.
    std::map<std::string_view, std::string> values;  // by their placeholders
    std::string text;
    for (std::size_t open = format.find('{'); open != std::string_view::npos; open = format.find('{')) {
        std::size_t close = format.find('}', open);
        if (close == std::string_view::npos) break;
        // Starts at the last brace before the closing one: in "{a{1}" only "{1}" is replaced.
        open = format.rfind('{', close);
        std::string_view placeholder = format.substr(open, close - open + 1);
        auto [value, isNew] = values.try_emplace(placeholder);
        if (isNew) {
            std::string_view name = placeholder.substr(1, placeholder.size() - 2);
            // The "#" is ignored for the name only; "{#1}" and "{1}" still count as two
            // placeholders.
            if (name.starts_with('#')) name.remove_prefix(1);
            // The entry is already in the map, hence the -1. Parameters count too: in "{Gold}:
            // {2}" the second placeholder has index 1 and gets the second translation, even if
            // Gold is a parameter. A placeholder without a value stays visible.
            value->second = ValueOf(name, values.size() - 1).value_or(std::string(placeholder));
        }
        text.append(format.substr(0, open)).append(value->second);
        format.remove_prefix(close + 1);
    }
    return text.append(format);
}

std::optional<std::string> FormatTranslations::ValueOf(std::string_view name, std::size_t index) const {
    auto param = std::ranges::find(_params, name, &LocalizeParam::ParamName);
    // A parameter with a matching name takes precedence over a translation at this position.
    if (param != _params.end()) return param->Value.Value();
    if (index < _translations.size()) return _translations[index].ToLocalizedString();
    return std::nullopt;
}

static const Engine::Described<UniversalTranslationBehaviour> described;
static const Engine::NeedsComponent<UniversalTranslationBehaviour, LocalizeStringEvent> translationNeedsLabel;

void UniversalTranslationBehaviour::OnCreate() {
    // Must be read before the first SetTranslation changes the colour.
    if (auto* text = GetComponent<Engine::Text>()) _defaultColor = text->GetColor();
}

void UniversalTranslationBehaviour::SetTranslation(const UniversalTranslation& translation) {
    // Also resets the colour of an earlier translation if the new one has none.
    if (auto* text = GetComponent<Engine::Text>()) text->SetColor(translation.TextColor.value_or(_defaultColor));
    auto* label = GetComponent<LocalizeStringEvent>();
    if (!label) return;
    label->SetTerm(translation.String);
    for (const LocalizeParam& param : translation.Params) {
        // A localized word becomes a variable that follows the language; as a plain value it would
        // stay in the old one.
        if (const auto* word = param.Value.LocalizedValue()) label->StringReference().SetVariable(param.ParamName, TranslatedVariable(*word));
        else label->SetParameterValue(param.ParamName, param.Value.Value());
    }
}

}  // namespace Orvo::Localization
