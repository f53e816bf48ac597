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

constexpr float PixelsPerLine = 48;  // in which letters are drawn, however near they are

struct Laid {
    std::string text;
    std::unique_ptr<TextLayout> layout;
};

struct Seen {
    const WorldText* text;
    float distance;
};

// Laid out anew only when its words change.
const TextLayout& LayoutOf(const WorldText& text) {
    static std::unordered_map<int, Laid> known;
    if (known.size() > 2 * Sparks::Texts().size() + 64) known.clear();
    Laid& laid = known[text.InstanceId()];
    if (!laid.layout || laid.text != text.Text)
        laid = {text.Text, std::make_unique<TextLayout>(text.Text, TextStyle{.size = PixelsPerLine, .bold = true})};
    return *laid.layout;
}

void Paint(const WorldText& text, Painting& painting) {
    const TextLayout& layout = LayoutOf(text);
    Matrix4 place = glm::scale(text.GetTransform().LocalToWorld(), Vector3(text.Height / PixelsPerLine));
    Painter painter(painting, place, Affine(), false);
    Vector2 middle = layout.Size() * Vector2(-0.5f, 0.5f);
    auto letters = [&](const Color& color, float outline) {
        for (const TextLayout::Glyph& glyph : layout.Glyphs()) {
            if (!glyph.face || glyph.isSpace) continue;
            painter.DrawLetter(*glyph.face, glyph.index, middle + glyph.place, {glyph.size, false, outline, {color, color, color, color}});
        }
    };
    if (text.Outline.a > 0) letters(text.Outline, PixelsPerLine * 0.08f);
    letters(text.Fill, 0);
}

}  // namespace

void DrawTexts(const View& view) {
    static std::vector<Seen> seen;
    static Painting painting;
    static QuadStore quads;
    seen.clear();
    for (const WorldText* text : Sparks::Texts()) {
        if (text->Text.empty() || !text->IsActiveAndEnabled() || !view.Sees(text->GetObject())) continue;
        seen.push_back({text, -(view.toCamera * text->GetTransform().LocalToWorld()[3]).z});
    }
    if (seen.empty()) return;
    std::ranges::sort(seen, std::greater(), &Seen::distance);
    // Once more where the letters ran out of room meanwhile.
    for (int before = -1, tries = 0; before != GlyphAtlas::Generation() && tries < 3; ++tries) {
        before = GlyphAtlas::Generation();
        painting.Clear();
        for (const Seen& one : seen) Paint(*one.text, painting);
    }
    quads.Resize(painting.quads.size());
    quads.Write(0, painting.quads, painting.quads.size());
    Gpu::DrawState{.blend = Gpu::Blend::Over}.Apply();
    QuadDrawing(quads, view.projection * view.toCamera, view.pixels.size).Draw(painting);
}

}  // namespace Engine
