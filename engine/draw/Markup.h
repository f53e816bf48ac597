#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/math/Color.h"

namespace Engine {

// The style of a part of a text.
struct MarkupStyle {
    bool bold = false, italic = false, underlined = false, struck = false;
    float size = 1;   // a factor for the size of the text
    float raise = 0;  // moves the base line up, in font sizes
    std::optional<Color> color;
    std::optional<Color> marked;  // the colour behind the text
    std::string link;
    std::string sprite;  // the name of an image that replaces the text of the run
};

struct MarkupRun {
    std::string text;
    MarkupStyle style;
};

// Splits a text at its tags: <b>, <i>, <u>, <s>, <sub>, <sup>, <color=…>, <#…>, <mark>, <mark=…>, <size=150%>, <size=30>, <size=+4>, <link=ID> and
// their end tags. <sprite name="coin" color=#ff0000> is an image in the line. Unknown tags are kept as text.
std::vector<MarkupRun> ParseMarkup(std::string_view text, float fontSize);

}  // namespace Engine
