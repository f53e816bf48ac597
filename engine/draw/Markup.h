#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/math/Color.h"

namespace Engine {

// How a part of a text differs from the rest.
struct MarkupStyle {
    bool bold = false, italic = false, underlined = false, struck = false;
    float size = 1;   // times that of the whole text
    float raise = 0;  // of the base line, in sizes of the whole text
    std::optional<Color> color;
    std::optional<Color> marked;  // what lies behind it
    std::string link;
    std::string sprite;  // stands in place of the run's text
};

struct MarkupRun {
    std::string text;
    MarkupStyle style;
};

// Takes the tags out of a text: <b>, <i>, <u>, <s>, <sub>, <sup>, <color=…>, <#…>, <mark>, <mark=…>, <size=150%>, <size=30>, <size=+4>,
// <link=ID> and their ends; <sprite name="coin" color=#ff0000> is a picture in the line. What is no tag of these stays as it is.
std::vector<MarkupRun> ParseMarkup(std::string_view text, float fontSize);

}  // namespace Engine
