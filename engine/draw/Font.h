#pragma once

#include "engine/objects/DataSheet.h"

namespace Engine {

class FontFace;

// A typeface with its cuts, and the order in which others help out with letters that it lacks.
class Font : public DataSheet {
public:
    static void Describe(TypeBuilder<Font>& type);

    // Which one shows a letter; none only when the machine has no fonts at all.
    FontFace* FaceFor(char32_t letter, bool bold);

    // For texts that name no font.
    static Font& Default();

private:
    FontFace* Search(char32_t letter, bool bold) const;

    std::string _regular = "Mplus2-Medium.otf";
    std::string _bold = "Mplus2-ExtraBold.otf";
    std::unordered_map<char32_t, FontFace*> _known[2];
};

}  // namespace Engine
