/*
 * Collects the images of glyphs in one array of pixels and copies changed rows to a texture. Find
 * rounds the transformation to a key, and only for a new key draws the glyph, reserves an area in
 * a row and writes the image there. OnGpu uploads what has changed since its last call, so it has
 * to follow the calls of Find whose letters are to be shown. When no space is left, everything is
 * cleared and the generation increases, which makes earlier letters invalid.
 */
#include "engine/draw/GlyphAtlas.h"

#include "engine/Time.h"
#include "engine/draw/FontFace.h"

namespace Engine {

namespace {

// Only the height grows, by doubling from 1024 to 4096, so the positions of earlier glyphs stay
// the same.
constexpr int Width = 4096, FirstHeight = 1024, LastHeight = 4096;

struct Glyph {
    const FontFace* face;
    std::array<std::int32_t, 8> shape;
    bool operator==(const Glyph&) const = default;
};
struct Hash {
    std::size_t operator()(const Glyph& key) const {
        std::uint64_t hash = reinterpret_cast<std::uintptr_t>(key.face);
        for (std::int32_t part : key.shape) hash = (hash ^ static_cast<std::uint32_t>(part)) * 0x9e3779b97f4a7c15u, hash ^= hash >> 29;
        return hash;
    }
};

// Arranges glyphs in rows. The first glyph of a row determines its height.
class Atlas {
public:
    const GlyphAtlas::Letter& Find(const Glyph& key, float outline) {
        auto [entry, isNew] = _letters.try_emplace(key);
        if (!isNew) return entry->second;
        const auto& [glyph, xx, xy, yx, yy, x, y, width] = key.shape;
        auto part = [](int value, int steps) { return static_cast<float>(value) / static_cast<float>(steps); };
        // Built from the rounded key and not from the caller's values, so that the image fits
        // every caller with this key. A size of 20.03 has the key 320 and is drawn with 20.
        Affine toPixels{{part(xx, 16), part(xy, 16)}, {part(yx, 16), part(yy, 16)}, {part(x, 4), part(y, 4)}};
        if (std::exchange(_frame, Time::FrameCount()) != Time::FrameCount()) _drawnInFrame = 0;
        ++_drawnInFrame;
        Stencil stencil = key.face->Draw(glyph, toPixels, width > 0 ? outline : 0);
        std::optional<glm::ivec2> corner = ReserveArea(stencil.width + 2, stencil.height + 2);
        if (!corner) {
            Clear();
            // Clear() has removed the entry made above, so it must be created again before it is
            // written.
            entry = _letters.try_emplace(key).first;
            corner = ReserveArea(stencil.width + 2, stencil.height + 2);
        }
        if (corner) entry->second = Write(stencil, *corner);  // without a corner, the glyph is larger than the whole texture, and is left out
        return entry->second;
    }

    const Gpu::Texture& OnGpu() {
        if (!_texture.IsAlive() || _texture.Height() != _height) {
            _texture.Make(Width, _height, Gpu::Format::Coverage);
            // A new texture has no content, so all rows in use are uploaded again, whether the
            // context was lost or the height has grown.
            _changedFrom = 0;
            _changedTo = _filledTo;
        }
        if (_changedFrom < _changedTo) {
            _texture.WritePart(0, _changedFrom, Width, _changedTo - _changedFrom, &_pixels[std::size_t(_changedFrom) * Width]);
        }
        // An empty range, from which the next glyph's min and max give exactly its own rows.
        _changedFrom = LastHeight;
        _changedTo = 0;
        return _texture;
    }

    bool IsBusy() const {
        constexpr int MaxQuickGlyphs = 60;  // a phone needs a fifteenth of a frame for them
        return _frame == Time::FrameCount() && _drawnInFrame > MaxQuickGlyphs;
    }

    int generation = 0;

private:
    struct Row {
        int y, height, filled;
    };

    void Clear() {
        ++generation;
        _letters.clear();
        _rows.clear();
        _filledTo = 0;
        // Write() leaves the border of a glyph as it is, so old pixels must not remain there.
        std::ranges::fill(_pixels, 0);
    }

    std::optional<glm::ivec2> ReserveArea(int width, int height) {
        Row* best = nullptr;
        for (Row& row : _rows) {
            // A row may be a little too high, but not so high that much space is wasted: a height
            // of 20 fits into rows of 20 to 27 pixels. The lowest of them is taken.
            bool fits = row.height >= height && row.height <= height + height / 4 + 2 && row.filled + width <= Width;
            if (fits && (!best || row.height < best->height)) best = &row;
        }
        if (!best) {
            if (width > Width || _filledTo + height > LastHeight) return std::nullopt;
            while (_filledTo + height > _height) _height *= 2;
            best = &_rows.emplace_back(Row{_filledTo, height, 0});
            _filledTo += height;
        }
        best->filled += width;
        return glm::ivec2(best->filled - width, best->y);
    }

    // Copies a glyph into the texture, with a border of one empty pixel, so that its edge is smooth if it isn't aligned to the pixels of the screen.
    GlyphAtlas::Letter Write(const Stencil& stencil, const glm::ivec2& corner) {
        // The width is constant, so a larger array keeps the earlier rows in place and adds empty
        // ones below.
        _pixels.resize(std::size_t(Width) * _height);
        for (int y = 0; y < stencil.height; ++y) {
            const std::uint8_t* row = stencil.coverage.data() + std::size_t(y) * stencil.width;
            std::copy_n(row, stencil.width, &_pixels[std::size_t(corner.y + 1 + y) * Width + corner.x + 1]);
        }
        int bottom = corner.y + stencil.height + 2;
        _changedFrom = std::min(_changedFrom, corner.y);
        _changedTo = std::max(_changedTo, bottom);
        Vector2 size(stencil.width + 2, stencil.height + 2);
        // The area starts at the bottom and has a negative height: a stencil of 10 rows at y = 100
        // gives 112 and -12. The corner moves by one pixel because of the border.
        return {Vector2(stencil.left - 1, stencil.top - 1), size, Vector4(corner.x, bottom, size.x, -size.y)};
    }

    std::unordered_map<Glyph, GlyphAtlas::Letter, Hash> _letters;
    std::vector<Row> _rows;
    std::vector<std::uint8_t> _pixels;
    int _height = FirstHeight;
    int _filledTo = 0;
    int _changedFrom = LastHeight, _changedTo = 0;
    std::int64_t _frame = 0;  // the frame in which the last glyph was drawn
    int _drawnInFrame = 0;
    Gpu::Texture _texture;
};

Atlas& TheAtlas() {
    static Atlas atlas;
    return atlas;
}

}  // namespace

const GlyphAtlas::Letter& GlyphAtlas::Find(const FontFace& face, std::uint32_t glyph, const Affine& toPixels, float outline) {
    // The limit keeps the products small enough for 32 bits: 4000 * 16 is 64000.
    auto rounded = [](float value, float steps) { return static_cast<std::int32_t>(std::lround(std::clamp(value, -4000.f, 4000.f) * steps)); };
    Glyph key{&face,
              {static_cast<std::int32_t>(glyph), rounded(toPixels.x.x, 16), rounded(toPixels.x.y, 16), rounded(toPixels.y.x, 16),
               rounded(toPixels.y.y, 16), rounded(toPixels.origin.x, 4), rounded(toPixels.origin.y, 4), rounded(outline, 8)}};
    return TheAtlas().Find(key, outline);
}

int GlyphAtlas::Generation() { return TheAtlas().generation; }
bool GlyphAtlas::IsBusy() { return TheAtlas().IsBusy(); }

const Gpu::Texture& GlyphAtlas::OnGpu() { return TheAtlas().OnGpu(); }

}  // namespace Engine
