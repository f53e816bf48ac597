#pragma once

#include <string>
#include <string_view>

#include "engine/draw/Affine.h"

namespace Engine {

// A glyph as an image. Each value is the covered part of a pixel, from 0 to 255.
struct Stencil {
    int left = 0, top = 0;  // the distance in pixels from the drawing position to the image's upper left corner, to the right and down
    int width = 0, height = 0;
    std::vector<std::uint8_t> coverage;
};

// A font file: its glyphs, their distances and their outlines. Lengths are fractions of the font size.
class FontFace {
public:
    // Opens a font file by its name, from the game's fonts or the system's. Returns null if it can't be read. Each file is opened once.
    static FontFace* Find(const std::string& fileName);
    ~FontFace();

    bool Has(char32_t letter) const;
    float Ascent() const { return _ascent; }
    float Descent() const { return _descent; }  // positive, below the base line

    struct Glyph {
        std::uint32_t index;
        std::uint32_t byte;  // the position in the text, in bytes
        Vector2 offset;
        float advance;
    };
    // Converts a text to glyphs, in reading order. toTheLeft is for Arabic and Hebrew. The result is valid until the next call.
    const std::vector<Glyph>& Shape(std::string_view text, bool toTheLeft = false) const;

    // Draws a glyph. toPixels transforms font sizes to pixels: x and y are the directions of the text, and origin is the position within a pixel. An
    // outline makes the glyph wider by that many pixels on every side.
    Stencil Draw(std::uint32_t glyph, const Affine& toPixels, float outline = 0) const;

private:
    struct Files;
    explicit FontFace(std::unique_ptr<Files> files);

    std::unique_ptr<Files> _files;
    float _ascent, _descent;
};

}  // namespace Engine
