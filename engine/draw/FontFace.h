#pragma once

#include <string>
#include <string_view>

#include "engine/draw/Affine.h"

namespace Engine {

// How much of each pixel something covers, from 0 to 255.
struct Stencil {
    int left = 0, top = 0;  // from the point where it is put, down and to the right
    int width = 0, height = 0;
    std::vector<std::uint8_t> coverage;
};

// One font file: its glyphs, their distances and their outlines. Lengths are fractions of the font size.
class FontFace {
public:
    // Opens a font file by its name, from the game's fonts or the system's. Returns null if it can't be read. Each file is opened once.
    static FontFace* Find(const std::string& fileName);
    ~FontFace();

    bool Has(char32_t letter) const;
    float Ascent() const { return _ascent; }
    float Descent() const { return _descent; }  // below the base line, positive

    struct Glyph {
        std::uint32_t index;
        std::uint32_t byte;  // of the text that it begins with
        Vector2 offset;
        float advance;
    };
    // In the order in which they are read, whichever way that goes.
    std::vector<Glyph> Shape(std::string_view text, bool toTheLeft = false) const;

    // A letter as it covers pixels: x and y say where its two directions go for a whole font size, the origin which part
    // of a pixel it begins at. An outline is that much wider on every side.
    Stencil Draw(std::uint32_t glyph, const Affine& toPixels, float outline = 0) const;

private:
    struct Files;
    explicit FontFace(std::unique_ptr<Files> files);

    std::unique_ptr<Files> _files;
    float _ascent, _descent;
};

}  // namespace Engine
