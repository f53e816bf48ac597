#pragma once

#include "engine/draw/Font.h"
#include "engine/draw/Material.h"
#include "engine/objects/StageObject.h"

namespace Orvo::Localization {

struct FontPreset {
    static void Describe(Engine::TypeBuilder<FontPreset>& type);
    void ApplyTo(Engine::Component& text) const;

    Engine::Ref<Engine::Font> Font;  // if null, the default font is used
    Engine::Ref<Engine::Material> Material;
};

// Defines the font for each language. Languages are identified by their English names, such as "Ukrainian".
class LocalizedFontDefinition : public Engine::DataSheet {
public:
    struct LanguageOverridePreset {
        static void Describe(Engine::TypeBuilder<LanguageOverridePreset>& type);

        std::vector<std::string> Languages;
        FontPreset Preset;
    };
    static void Describe(Engine::TypeBuilder<LocalizedFontDefinition>& type);
    // Returns the first override that contains the language, or the default.
    const FontPreset& GetLanguageFontPreset(std::string_view languageID) const;

    FontPreset DefaultPreset;
    std::vector<LanguageOverridePreset> LanguageOverrides;
};

// Sets the font of the text on the same object according to the selected language.
class LocalizeFont : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LocalizeFont>& type);
    void Refresh();

    Engine::Ref<LocalizedFontDefinition> Definition;

protected:
    void OnCreate() override;
    int ExecutionOrder() const override { return -200; }
};

}  // namespace Orvo::Localization
