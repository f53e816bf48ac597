/*
 * Collects the texts that a view shows, sorts them by distance, turns their letters into quads and
 * draws these together. Layouts are made at one fixed size and cached by their string, and the
 * matrix of each text scales them to world units. The collected entries only point to the strings
 * of the WorldText objects, so these must not change until the call ends.
 */
#include "engine/draw/world/TextDrawing.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/Painter.h"
#include "engine/draw/QuadDrawing.h"
#include "engine/draw/TextLayout.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/world/Sparks.h"
#include "engine/draw/world/WorldText.h"

namespace Engine {

namespace {

constexpr float PixelsPerLine = 48;  // the resolution of the letters, for any distance from the camera

struct Seen {
    const WorldText* look;
    const std::string* text;
    Matrix4 place;
    float distance;
};

// Returns the layout of a text. It is cached, because many objects show the same text.
const TextLayout& LayoutOf(const std::string& text) {
    constexpr std::size_t MostKnown = 4096;
    static std::unordered_map<std::string, std::unique_ptr<TextLayout>> layouts;
    // Clearing before the lookup keeps the returned reference valid until the next call at least.
    if (layouts.size() > MostKnown) layouts.clear();
    std::unique_ptr<TextLayout>& layout = layouts[text];
    if (!layout) layout = std::make_unique<TextLayout>(text, TextStyle{.size = PixelsPerLine, .bold = true});
    return *layout;
}

void Paint(const Seen& visibleText, Painting& painting) {
    const TextLayout& layout = LayoutOf(*visibleText.text);
    const WorldText& look = *visibleText.look;
    // With a Height of 0.5, a pixel of the layout becomes 0.5 / 48, or about 0.01 world units.
    Matrix4 transformation = glm::scale(visibleText.place, Vector3(look.Height / PixelsPerLine));
    Painter painter(painting, transformation, Affine(), false);
    // Puts the centre of the layout on the origin: 100 by 48 pixels start at (-50, 24).
    Vector2 middle = layout.Size() * Vector2(-0.5f, 0.5f);
    auto letters = [&](const Color& color, float outline) {
        for (const TextLayout::Glyph& glyph : layout.Glyphs()) {
            if (!glyph.face || glyph.isSpace) continue;
            painter.DrawLetter(*glyph.face, glyph.index, middle + glyph.place, {glyph.size, false, outline, {color, color, color, color}});
        }
    };
    // The outlines of all letters come first, so that none of them covers the filling of its
    // neighbour.
    if (look.Outline.a > 0) letters(look.Outline, PixelsPerLine * 0.08f);
    letters(look.Fill, 0);
}

}  // namespace

void DrawTexts(const View& view) {
    static std::vector<Seen> visibleTexts;
    static Painting painting;
    static QuadStore quads;
    visibleTexts.clear();
    for (const WorldText* look : Sparks::Texts()) {
        if ((look->Text.empty() && look->Copies.empty()) || !look->IsActiveAndEnabled() || !view.Sees(look->GetObject())) continue;
        const Matrix4& world = look->GetTransform().LocalToWorld();
        auto add = [&](const std::string& text, const Matrix4& transformation) {
            if (!text.empty()) visibleTexts.push_back({look, &text, transformation, -(view.toCamera * transformation[3]).z});
        };
        add(look->Text, world);
        for (const WorldText::Copy& copy : look->Copies) {
            Matrix4 place = glm::scale(world, Vector3(copy.size));
            // Replaces only the translation, so the copy keeps the rotation and scale of the
            // object.
            place[3] = Vector4(copy.position, 1);
            add(copy.text, place);
        }
    }
    if (visibleTexts.empty()) return;
    std::ranges::sort(visibleTexts, std::greater(), &Seen::distance);
    // Repeats the painting if the glyph texture was cleared meanwhile.
    for (int paintedGeneration = -1, tries = 0; paintedGeneration != GlyphAtlas::Generation() && tries < 3; ++tries) {
        // Read before painting, so that a change during the painting is noticed and leads to
        // another try, up to three in all.
        paintedGeneration = GlyphAtlas::Generation();
        painting.Clear();
        for (const Seen& text : visibleTexts) Paint(text, painting);
    }
    quads.Resize(painting.quads.size());
    quads.Write(0, painting.quads, painting.quads.size());
    Gpu::DrawState{.blend = Gpu::Blend::Over}.Apply();
    QuadDrawing(quads, view.projection * view.toCamera, view.pixels.size).Draw(painting);
}

}  // namespace Engine
