#pragma once

#include "framework/core/Fwd.h"
#include "framework/core/assets/AssetSlot.h"
#include "framework/core/localization/LocalizedFonts.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"

// Views for the language settings.
namespace Orvo::Localization {

// Shows the native name of a language, in a font that has its letters, and its flag from sprites/flags/. The flags aren't stored with the texts of
// their languages, because reading all of those would take longer than a frame.
class LanguageDisplay : public Engine::Component, private FetchableAssets::IAssetDisplay {
public:
    static void Describe(Engine::TypeBuilder<LanguageDisplay>& type);

    const std::string& LanguageDefinition() const { return _language; }
    void SetDefinition(std::string code);

protected:
    void OnCreate() override { RefreshVisual(); }
    void OnEnable() override { _flag.Open(); }
    void OnDestroy() override { _flag.Release(); }
    virtual void RefreshVisual();

private:
    void OnAssetLoading() override;
    void ShowAsset(Engine::Object* asset) override;
    void OnAssetFailed(const std::string& reason) override;
    void ShowFlag(Engine::Sprite* sprite, bool isLoaded);

    std::string _language;
    Engine::Ref<Engine::Text> _labelText;
    Engine::Ref<LocalizedFontDefinition> _font;
    Engine::Ref<Engine::Image> _flagIcon;
    Engine::Ref<StateControls::AToggleableBehaviour> _flagImageLoadedToggle;
    FetchableAssets::AssetSlot _flag{*this};
};

// Shows a language and switches the game to it when its button is clicked.
class LanguageButton : public LanguageDisplay {
public:
    static void Describe(Engine::TypeBuilder<LanguageButton>& type);
    void ApplyLanguage();

protected:
    void OnCreate() override;
    void RefreshVisual() override;

private:
    Engine::Ref<StateControls::AToggleableBehaviour> _selectedToggle;
};

// Creates a button for each available language.
class LanguageButtonsConstructor : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LanguageButtonsConstructor>& type);

protected:
    void OnCreate() override;

private:
    CustomUI::DynamicStageObjectList<LanguageButton> _buttons;
};

}  // namespace Orvo::Localization
