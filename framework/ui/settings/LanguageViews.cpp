/*
 * Shows languages in the settings and lets the player choose one. A code given to SetDefinition
 * goes to RefreshVisual, which writes the label at once and asks the asset slot for the flag. The
 * slot answers through OnAssetLoading, ShowAsset or OnAssetFailed, and the base versions of these
 * end in ShowFlag. A click on a LanguageButton selects its language, after which the views that
 * listen to Locale::Changed refresh themselves.
 */
#include "framework/ui/settings/LanguageViews.h"

#include "engine/content/AssetReference.h"
#include "engine/content/AssetReview.h"
#include "engine/draw/Sprite.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/StartupLocale.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/core/presentation/ImageExtensionMethods.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Localization {

void LanguageDisplay::SetDefinition(std::string code) {
    _language = std::move(code);
    RefreshVisual();
}

void LanguageDisplay::RefreshVisual() {
    // OnCreate comes here even if no code has been set yet. The label and the flag then stay as
    // they are.
    if (_language.empty()) return;
    if (_labelText) {
        _labelText->SetText(Locale::GetNativeName(_language));
        if (_font) _font->GetLanguageFontPreset(Locale::GetEnglishName(_language)).ApplyTo(*_labelText);
    }
    if (!_flagIcon) return;
    // The code is the file name of the flag, so "de" leads to sprites/flags/de.
    Engine::AssetReference<Engine::Sprite> flag("sprites/flags/" + _language);
    if (flag.HasValidKey()) _flag.Load(flag);
    else _flag.Release();
}

void LanguageDisplay::OnAssetLoading() { ShowFlag(nullptr, false); }
void LanguageDisplay::ShowAsset(Engine::Object* asset) { ShowFlag(Engine::As<Engine::Sprite>(asset), true); }

void LanguageDisplay::OnAssetFailed(const std::string& reason) {
    Debug::LogError(fmt::format("[LanguageDisplay] No flag for '{}': {}", _language, reason), this);
    ShowFlag(nullptr, true);
}

// The toggle says whether loading has ended, not whether there is a flag: a failure passes null
// with true, the start of loading null with false.
void LanguageDisplay::ShowFlag(Engine::Sprite* sprite, bool isLoaded) {
    if (_flagIcon) Core::ImageExtensionMethods::SetSprite(*_flagIcon, sprite);
    if (_flagImageLoadedToggle) _flagImageLoadedToggle->SetState(isLoaded);
}

// Follows the selected language instead of a fixed one. It needs no call of the base OnCreate,
// because SetDefinition already refreshes the label and the flag.
class CurrentLanguageDisplay : public LanguageDisplay {
protected:
    void OnCreate() override {
        Refresh();
        Locale::Changed().AddListener({this, &CurrentLanguageDisplay::Refresh});
    }

private:
    void Refresh() { SetDefinition(Locale::Selected()); }
    void OnAssetLoading() override {}  // keeps the old flag until the new one is loaded
};

void LanguageButton::OnCreate() {
    RefreshVisual();
    Locale::Changed().AddListener({this, &LanguageButton::RefreshVisual});
    if (auto* button = GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &LanguageButton::ApplyLanguage});
}

// Also runs through SetDefinition, because the base calls it virtually. After a change of
// language, the old button clears its mark here and the new one sets it.
void LanguageButton::RefreshVisual() {
    LanguageDisplay::RefreshVisual();
    if (_selectedToggle) _selectedToggle->SetState(LanguageDefinition() == Locale::Selected());
}

void LanguageButton::ApplyLanguage() {
    if (LanguageDefinition().empty()) return;
    // The choice is remembered before the switch, so it is already recorded when views react to
    // the new language.
    ChosenLocaleSelector::Remember(LanguageDefinition());
    Locale::Select(LanguageDefinition());
}

void LanguageButtonsConstructor::OnCreate() {
    std::vector<std::string> codes = Locale::Available();
    // The list needs one active button for each code before the loop indexes it.
    _buttons.UpdateActiveStates(static_cast<int>(codes.size()));
    for (int i = 0; i < std::ssize(codes); ++i) _buttons[i].SetDefinition(codes[i]);
}

void LanguageDisplay::Describe(Engine::TypeBuilder<LanguageDisplay>& type) {
    using Self = LanguageDisplay;
    type.Field<&Self::_language>().FormerName("languageDefinition");
    type.Fields<&Self::_labelText, &Self::_font>();
    type.Field<&Self::_flagIcon>().FormerName("flagImage");
    type.Field<&Self::_flagImageLoadedToggle>();
}
void LanguageButton::Describe(Engine::TypeBuilder<LanguageButton>& type) {
    type.Base<LanguageDisplay>();
    type.Field<&LanguageButton::_selectedToggle>();
}
void LanguageButtonsConstructor::Describe(Engine::TypeBuilder<LanguageButtonsConstructor>& type) {
    type.Field<&LanguageButtonsConstructor::_buttons>();
}
static const Engine::Described<CurrentLanguageDisplay> described;
static const Engine::NeedsComponent<LanguageButton, Engine::Button> languageNeedsButton;

}  // namespace Orvo::Localization
