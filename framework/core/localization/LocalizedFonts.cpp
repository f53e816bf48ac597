/*
 * Chooses a font and a material by the selected language and sets them on the Text of the same
 * object. LocalizeFont does this at creation and after a language change: it turns the language
 * code into an English name, by which the definition picks a preset. The names offered for the
 * override lists come from the same function, so both sides spell a language alike.
 */
#include "framework/core/localization/LocalizedFonts.h"

#include "engine/content/AssetReview.h"
#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/Locale.h"

namespace Orvo::Localization {

void FontPreset::ApplyTo(Engine::Component& text) const {
    auto* textElement = text.GetComponent<Engine::Text>();
    if (!textElement) return;
    // Both are set even if they are null, so that nothing remains of the preset of the previous
    // language.
    textElement->SetFont(Font.Get());
    textElement->SetMaterial(Material.Get());
}

const FontPreset& LocalizedFontDefinition::GetLanguageFontPreset(std::string_view languageID) const {
    for (const LanguageOverridePreset& language : LanguageOverrides) {
        // The names must match exactly, including upper and lower case.
        if (std::ranges::find(language.Languages, languageID) != language.Languages.end()) return language.Preset;
    }
    return DefaultPreset;
}

void LocalizeFont::OnCreate() {
    // The signal only reports later changes, so the current language is applied first.
    Refresh();
    Locale::Changed().AddListener({this, &LocalizeFont::Refresh});
}

void LocalizeFont::Refresh() {
    // For example, "uk" becomes "Ukrainian", which selects the first override that lists
    // "Ukrainian".
    if (Definition && IsEnabled()) Definition->GetLanguageFontPreset(Locale::GetEnglishName(Locale::Selected())).ApplyTo(*this);
}

void FontPreset::Describe(Engine::TypeBuilder<FontPreset>& type) { type.Fields<&FontPreset::Font, &FontPreset::Material>(); }
void LocalizedFontDefinition::LanguageOverridePreset::Describe(Engine::TypeBuilder<LanguageOverridePreset>& type) {
    type.Fields<&LanguageOverridePreset::Preset>();
    type.Field<&LanguageOverridePreset::Languages>().Names("language");
}
void LocalizedFontDefinition::Describe(Engine::TypeBuilder<LocalizedFontDefinition>& type) {
    type.Field("default", &LocalizedFontDefinition::DefaultPreset).FormerName("defaultPreset");
    type.Field("overrides", &LocalizedFontDefinition::LanguageOverrides).FormerName("languageOverrides");
}
void LocalizeFont::Describe(Engine::TypeBuilder<LocalizeFont>& type) { type.Field<&LocalizeFont::Definition>().Needed(); }
static const Engine::NeedsComponent<LocalizeFont, Engine::Text> fontNeedsText;

static const Engine::KnownNames languages("language", [](const Engine::AssetReview::Names&) {
    std::vector<std::string> names;
    for (const std::string& code : Locale::Available()) names.push_back(Locale::GetEnglishName(code));
    return names;
});

}  // namespace Orvo::Localization
