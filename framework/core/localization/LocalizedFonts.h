#pragma once

#include "engine/draw/Font.h"
#include "engine/draw/Material.h"
#include "engine/objects/StageObject.h"

namespace Orvo::Localization {

struct FontPreset {
    static void Describe(Engine::TypeBuilder<FontPreset>& type);
    void ApplyTo(Engine::Component& text) const;

    Engine::Ref<Engine::Font> Font;  // the usual one where none is named
    Engine::Ref<Engine::Material> Material;
};

// In which font each language is written. Languages go by their English names, such as "Ukrainian".
class LocalizedFontDefinition : public Engine::DataSheet {
public:
    struct LanguageOverridePreset {
        static void Describe(Engine::TypeBuilder<LanguageOverridePreset>& type);

        std::vector<std::string> Languages;
        FontPreset Preset;
    };
    static void Describe(Engine::TypeBuilder<LocalizedFontDefinition>& type);
    // The first that names the language counts.
    const FontPreset& GetLanguageFontPreset(std::string_view languageID) const;

    FontPreset DefaultPreset;
    std::vector<LanguageOverridePreset> LanguageOverrides;
};

// Writes the text on its object in the font of the player's language.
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
