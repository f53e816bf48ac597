/*
 * Keeps a copy of all quads in main memory and a flag for each row of the texture. Write marks
 * rows, and OnGpu uploads the marked ones and clears their flags.
 */
#include "engine/draw/QuadStore.h"

#include <bit>

namespace Engine {

namespace {

constexpr int RowPixels = 1024;  // the width of the texture that contains the quads; the shaders use the same number
constexpr std::size_t RowQuads = RowPixels * 16 / sizeof(Quad);

// Rounds up. A row holds 1024 * 16 / 128 = 128 quads, so 129 quads need 2 rows.
std::size_t RowsFor(std::size_t quads) { return (quads + RowQuads - 1) / RowQuads; }

}  // namespace

void QuadStore::Resize(std::size_t size) {
    _quads.resize(size);
    _changedRows.resize(RowsFor(size), true);
}

void QuadStore::Write(std::size_t first, const std::vector<Quad>& quads, std::size_t reserved) {
    // All three corners coincide, so the triangle has no area and no pixels.
    static const Quad emptyQuad{.right = {0, 0, 0}, .up = {0, 0, 0}, .kind = Quad::Triangle};
    Quad* to = _quads.data() + first;
    // The range must lie within Size(), and `reserved` must be at least quads.size().
    std::fill(std::copy(quads.begin(), quads.end(), to), to + reserved, emptyQuad);
    for (std::size_t row = first / RowQuads; row < RowsFor(first + reserved); ++row) _changedRows[row] = true;
}

const Gpu::Texture& QuadStore::OnGpu() {
    std::size_t rows = std::max<std::size_t>(_changedRows.size(), 1);
    if (!_texture.IsAlive() || _texture.Height() < static_cast<int>(rows)) {
        _texture.Make(RowPixels, static_cast<int>(std::bit_ceil(rows)), Gpu::Format::Data);
        // A new texture has none of the old rows.
        _changedRows.assign(_changedRows.size(), true);
    }
    for (std::size_t row = 0; row < _changedRows.size(); ++row) {
        if (!_changedRows[row]) continue;
        // The last row may be only partly filled.
        std::size_t first = row * RowQuads, count = std::min(_quads.size() - first, RowQuads);
        _texture.WritePart(0, static_cast<int>(row), static_cast<int>(count * sizeof(Quad) / 16), 1, &_quads[first]);
        _changedRows[row] = false;
    }
    return _texture;
}

}  // namespace Engine
