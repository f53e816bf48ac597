/*
 * Chooses a font file for each letter. FaceFor calls Search once for each letter and weight and
 * remembers the answer, even if it is null. Search tries the font's own two files before the
 * fallbacks.
 */
#include "engine/draw/Font.h"

#include "engine/draw/FontFace.h"
#include "engine/types/Type.h"

namespace Engine {

// Fallback fonts for letters and symbols of different writing systems.
constexpr const char* FallbackFonts[] = {
    "NotoSans",       "DejaVuSans",      "NotoSansSymbols2", "NotoSansSymbols",  "NotoSansArabic",   "NotoSansThai",          "NotoSansDevanagari",
    "NotoSansHebrew", "NotoSansBengali", "NotoSansTamil",    "NotoSansGeorgian", "NotoSansArmenian", "DroidSansFallbackFull", "NanumGothic",
    "Symbola_hint",   "Symbola",
};

FontFace* Font::Search(char32_t letter, bool bold) const {
    // The other weight comes before the fallbacks, so a letter that is missing in the bold file
    // keeps its typeface if the regular file has it.
    std::vector<std::string> files{bold ? _bold : _regular, bold ? _regular : _bold};
    for (std::string fallback : FallbackFonts) {
        if (bold) files.push_back(fallback + "-Bold.ttf");
        files.push_back(fallback + "-Regular.ttf");
        files.push_back(fallback + ".ttf");
    }
    FontFace* firstFace = nullptr;
    for (const std::string& file : files) {
        FontFace* face = FontFace::Find(file);
        if (face && face->Has(letter)) return face;
        // A letter that no file contains gets the first face that could be opened.
        if (!firstFace) firstFace = face;
    }
    return firstFace;
}

FontFace* Font::FaceFor(char32_t letter, bool bold) {
    auto [entry, isNew] = _known[bold].try_emplace(letter);
    if (isNew) entry->second = Search(letter, bold);
    return entry->second;
}

Font& Font::Default() {
    static Ref<Font> font;
    if (!font) font = &DataSheet::Create<Font>("default font");
    return *font;
}

void Font::Describe(TypeBuilder<Font>& type) {
    type.Fields<&Font::_regular, &Font::_bold>();
    type.Check([](const Font& font) {
        for (const std::string& file : {font._regular, font._bold}) {
            // An empty name passes the check. The first file that can't be found determines the
            // message.
            if (!file.empty() && !FontFace::Find(file)) return fmt::format("There is no font '{}'.", file);
        }
        return std::string();
    });
}

}  // namespace Engine
