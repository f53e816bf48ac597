#pragma once

#include "engine/objects/DataSheet.h"

namespace Engine {

// A typeface with its regular and bold files, and the fallback fonts for missing letters.
class Font : public DataSheet {
public:
    static void Describe(TypeBuilder<Font>& type);

    // Returns the font file that contains the letter, or another one if none does. Returns null if the device has no fonts at all.
    FontFace* FaceFor(char32_t letter, bool bold);

    // Returns the font for texts that don't name one.
    static Font& Default();

private:
    FontFace* Search(char32_t letter, bool bold) const;

    std::string _regular = "Mplus2-Medium.otf";
    std::string _bold = "Mplus2-ExtraBold.otf";
    std::unordered_map<char32_t, FontFace*> _known[2];
};

}  // namespace Engine
