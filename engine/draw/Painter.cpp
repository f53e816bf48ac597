#include "engine/draw/Painter.h"

#include "engine/draw/Texture.h"

namespace Engine {

namespace {

float Cross(const Vector2& a, const Vector2& b) { return a.x * b.y - a.y * b.x; }

std::uint32_t ToCoverage(float part) { return static_cast<std::uint32_t>(std::clamp(part, 0.f, 1.f) * 256); }

// An area on the target: a rectangle, perhaps turned, measured in pixels along its own axes.
class PixelBox {
public:
    PixelBox(const Affine& transform, const Rect& area, const Contour& contour)
        : center(transform * area.Center()), stretch(glm::length(transform.x), glm::length(transform.y)) {
        axisX = stretch.x > 0 ? transform.x / stretch.x : Vector2(1, 0);
        axisY = stretch.y > 0 ? transform.y / stretch.y : Vector2(0, 1);
        half = area.size * stretch * 0.5f;
        float scale = std::min(stretch.x, stretch.y);
        radius = std::min(contour.radius * scale, std::min(half.x, half.y));
        feather = std::max(contour.softness * scale, 0.5f);
        _perFeather = 0.5f / feather;
        ring = contour.ring > 0 ? std::max(contour.ring * scale, 1.f) : 0;
        // Less than a pixel wide, it covers less of one.
        fullest = std::min(1.f, half.x * 2) * std::min(1.f, half.y * 2);
        if (contour.wedge) SetWedge(*contour.wedge);
    }

    bool IsUpright() const { return std::abs(axisX.y) < 1e-4f && std::abs(axisY.x) < 1e-4f; }
    Vector2 Extent() const { return glm::abs(axisX) * half.x + glm::abs(axisY) * half.y + feather; }
    Vector2 ToOwn(float x, float y) const {
        Vector2 away = Vector2(x, y) - center;
        return {glm::dot(away, axisX), glm::dot(away, axisY)};
    }

    // How far each pixel of a row is covered, from 0 to 256. These loops are the hottest of all drawing, and simple enough
    // for the compiler to do several pixels at once.
    void CoverRow(float y, int left, std::span<std::int32_t> covered) const {
        Vector2 first = ToOwn(static_cast<float>(left) + 0.5f, y), step(axisX.x, axisY.x);
        auto forEach = [&](auto&& cover) {
            for (std::size_t i = 0; i < covered.size(); ++i) {
                covered[i] = static_cast<std::int32_t>(static_cast<float>(covered[i]) * cover(first + step * static_cast<float>(i)));
            }
        };
        std::fill(covered.begin(), covered.end(), 256);
        forEach([&](const Vector2& own) { return Cover(Distance(own, 0)) * fullest; });
        if (ring > 0) forEach([&](const Vector2& own) { return 1 - Cover(Distance(own, ring)); });
        if (_hasWedge) forEach([&](const Vector2& own) { return Limited(WedgeDepth(own) + 0.5f); });
    }

    // The pixels of a row that are covered as far as any: half their width, or none below zero.
    float SolidHalfWidth(float y, float inset) const {
        if (!IsUpright() || _hasWedge || fullest < 1) return -1;
        float away = std::abs(y - center.y), round = std::max(radius - inset, 0.f);
        Vector2 size = half - inset;
        if (away > size.y - feather) return -1;
        float intoCorner = away - (size.y - round);
        if (intoCorner <= 0) return size.x - feather;
        float reach = round - feather;
        return reach > intoCorner ? size.x - round + std::sqrt(reach * reach - intoCorner * intoCorner) : -1;
    }

    Vector2 center, stretch, axisX, axisY, half;
    float radius, feather, ring, fullest;

private:
    static float Limited(float part) { return std::min(std::max(part, 0.f), 1.f); }
    float Distance(const Vector2& own, float inset) const {  // to the edge, negative inside
        float round = std::max(radius - inset, 0.f);
        float x = std::abs(own.x) - (half.x - inset) + round, y = std::abs(own.y) - (half.y - inset) + round;
        float beyondX = std::max(x, 0.f), beyondY = std::max(y, 0.f);
        return __builtin_elementwise_sqrt(beyondX * beyondX + beyondY * beyondY) + std::min(std::max(x, y), 0.f) - round;
    }
    float Cover(float distance) const {
        float part = Limited(0.5f - distance * _perFeather);
        return feather > 1 ? part * part * (3 - 2 * part) : part;
    }
    void SetWedge(const Wedge& wedge) {
        _hasWedge = true;
        _wedgeCenter = (wedge.center * 2.f - 1.f) * half;
        _from = glm::normalize(wedge.from * half);
        _to = glm::normalize(wedge.to * half);
        _wedgeIsWide = Cross(_from, _to) > 1e-5f;
    }
    float WedgeDepth(const Vector2& own) const {
        Vector2 away = own - _wedgeCenter;
        float afterStart = -Cross(_from, away), beforeEnd = Cross(_to, away);
        return _wedgeIsWide ? std::max(afterStart, beforeEnd) : std::min(afterStart, beforeEnd);
    }

    float _perFeather;
    bool _hasWedge = false, _wedgeIsWide = false;
    Vector2 _wedgeCenter, _from, _to;
};

// Which column or row of a texture belongs to a place along one side of an area.
struct SideMap {
    float size;            // of the area, in its own units
    float start, length;   // of the texture, in its pixels
    float before, after;   // parts that keep their size
    bool tiles;

    float At(float place) const {
        if (before + after == 0 && !tiles) return start + place / size * length;
        float shrink = std::min(1.f, size / std::max(before + after, 1e-6f));
        if (place < before * shrink) return start + place / shrink;
        if (place > size - after * shrink) return start + length - (size - place) / shrink;
        float middle = length - before - after, inside = place - before;
        if (tiles) return start + before + (middle > 0 ? std::fmod(inside, middle) : 0);
        return start + before + inside / std::max(size - before - after, 1e-6f) * middle;
    }
};

class Sampler {
public:
    Sampler(const Texture& texture, float times, bool repeats)
        : _surface(texture.Reduced(times)), _repeats(repeats), _scale(Vector2(_surface.Width(), _surface.Height()) / texture.Size()) {}

    // In pixels of the full texture, from its lower left corner.
    Pixel At(Vector2 place) const {
        place = Vector2(place.x, 0) * _scale + Vector2(0, static_cast<float>(_surface.Height()) - place.y * _scale.y) - 0.5f;
        Vector2 whole = glm::floor(place);
        auto right = static_cast<std::uint32_t>((place.x - whole.x) * 256), down = static_cast<std::uint32_t>((place.y - whole.y) * 256);
        int x = static_cast<int>(whole.x), y = static_cast<int>(whole.y);
        const Pixel* above = _surface.Row(Inside(y, _surface.Height()));
        const Pixel* below = _surface.Row(Inside(y + 1, _surface.Height()));
        int x0 = Inside(x, _surface.Width()), x1 = Inside(x + 1, _surface.Width());
        return Mixed(Mixed(above[x0], above[x1], right), Mixed(below[x0], below[x1], right), down);
    }

private:
    int Inside(int at, int size) const { return _repeats ? (at % size + size) % size : std::clamp(at, 0, size - 1); }

    const Surface& _surface;
    bool _repeats;
    Vector2 _scale;
};

Pixel Multiplied(Pixel a, Pixel b) {
    Pixel product = 0;
    for (int shift = 0; shift < 32; shift += 8) product |= (((a >> shift & 255) * (b >> shift & 255) * 257 + 32768) >> 16) << shift;
    return product;
}

// The colour of an area at any of its points.
class Shade {
public:
    Shade(const Brush& brush, const PixelBox& box, const Rect& area, float alpha)
        : _half(box.half), _stretch(box.stretch), _isUpright(box.IsUpright()) {
        auto pixel = [&](Color color) { return ToPixel(color.WithAlpha(color.a * alpha)); };
        _topLeft = pixel(brush.colors.topLeft);
        _topRight = pixel(brush.colors.topRight);
        _bottomLeft = pixel(brush.colors.bottomLeft);
        _bottomRight = pixel(brush.colors.bottomRight);
        _isPlain = _topLeft == _topRight && _topLeft == _bottomLeft && _topLeft == _bottomRight;
        if (!brush.texture) return;
        Vector2 size = brush.texture->Size(), start = brush.window.min * size, length = brush.window.size * size;
        _across = {area.size.x, start.x, length.x, brush.border.x, brush.border.z, brush.tiles};
        _up = {area.size.y, start.y, length.y, brush.border.y, brush.border.w, brush.tiles};
        bool keepsSize = brush.tiles || brush.border != Vector4(0);
        Vector2 perUnit = keepsSize ? Vector2(1) : glm::abs(length) / glm::max(area.size, Vector2(1e-6f));
        Vector2 times = perUnit / glm::max(box.stretch, Vector2(1e-6f));
        _sampler.emplace(*brush.texture, std::min(times.x, times.y), brush.repeats);
    }

    bool IsInvisible() const { return _isPlain && _topLeft == 0; }
    bool IsSameAlongRows() const {
        return !_sampler && (_isPlain || (_isUpright && _topLeft == _topRight && _bottomLeft == _bottomRight));
    }

    // Of a row, whose neighbours mix two colours where the true one lies between: else a wide gradient has steps.
    std::array<Pixel, 4> Along(float up, int row) const {
        if (_isPlain) return {_topLeft, _topLeft, _topLeft, _topLeft};
        static constexpr float Pattern[4][4] = {{0, 8, 2, 10}, {12, 4, 14, 6}, {3, 11, 1, 9}, {15, 7, 13, 5}};
        float part = std::clamp(up / std::max(_half.y, 1e-6f) * 0.5f + 0.5f, 0.f, 1.f);
        std::array<Pixel, 4> colors{};
        for (int shift = 0; shift < 32; shift += 8) {
            auto bottom = static_cast<float>(_bottomLeft >> shift & 255), top = static_cast<float>(_topLeft >> shift & 255);
            float value = bottom + (top - bottom) * part;
            for (int x = 0; x < 4; ++x) colors[x] |= static_cast<Pixel>(value + (Pattern[row & 3][x] + 0.5f) / 16) << shift;
        }
        return colors;
    }

    Pixel At(const Vector2& own) const {
        Pixel color = _isPlain ? _topLeft : Blend(own);
        if (!_sampler) return color;
        Vector2 place = (own + _half) / _stretch;
        Pixel texel = _sampler->At({_across.At(place.x), _up.At(place.y)});
        return color == 0xffffffff ? texel : Multiplied(texel, color);
    }

private:
    Pixel Blend(const Vector2& own) const {
        Vector2 part = own / glm::max(_half, Vector2(1e-6f)) * 0.5f + 0.5f;
        std::uint32_t right = ToCoverage(part.x);
        return Mixed(Mixed(_bottomLeft, _bottomRight, right), Mixed(_topLeft, _topRight, right), ToCoverage(part.y));
    }

    Vector2 _half, _stretch;
    bool _isUpright;
    Pixel _topLeft, _topRight, _bottomLeft, _bottomRight;
    bool _isPlain;
    SideMap _across, _up;
    std::optional<Sampler> _sampler;
};

// From the first pixel of a row that is covered as far as any to the one after the last.
std::pair<int, int> SolidPart(const PixelBox& box, float y, int left, int right) {
    float halfWidth = box.SolidHalfWidth(y, box.ring);
    if (halfWidth <= 0) return {right, right};
    auto inside = [&](float x) { return static_cast<int>(std::clamp(x, static_cast<float>(left), static_cast<float>(right))); };
    int from = inside(std::ceil(box.center.x - halfWidth - 0.5f));
    return {from, std::max(from, inside(std::floor(box.center.x + halfWidth + 0.5f)))};
}

void Blend(Pixel* row, std::span<const std::int32_t> covered, Pixel color) {
    for (std::size_t i = 0; i < covered.size(); ++i) row[i] = Over(Scaled(color, covered[i]), row[i]);
}

void FillRow(Pixel* row, int from, int to, const std::array<Pixel, 4>& colors) {
    if (colors[0] >> 24 == 255) {
        for (int x = from; x < to; ++x) row[x] = colors[x & 3];
    } else {
        for (int x = from; x < to; ++x) row[x] = Over(colors[x & 3], row[x]);
    }
}

}  // namespace

Painter::Painter(Surface& target) : _target(target), _clip{0, 0, target.Width(), target.Height(), nullptr}, _covered(target.Width()) {}

void Painter::Fill(const Rect& area, const Brush& brush, const Contour& contour) {
    if (area.IsEmpty()) return;
    PixelBox box(transform, area, contour);
    Shade shade(brush, box, area, alpha);
    if (shade.IsInvisible() || !(box.fullest > 0)) return;

    Vector2 from = box.center - box.Extent(), to = box.center + box.Extent();
    if (!(to.x > static_cast<float>(_clip.left) && to.y > static_cast<float>(_clip.top) && from.x < static_cast<float>(_clip.right) &&
          from.y < static_cast<float>(_clip.bottom))) {
        return;
    }
    int left = static_cast<int>(std::max(from.x, static_cast<float>(_clip.left)));
    int right = static_cast<int>(std::ceil(std::min(to.x, static_cast<float>(_clip.right))));
    int top = static_cast<int>(std::max(from.y, static_cast<float>(_clip.top)));
    int bottom = static_cast<int>(std::ceil(std::min(to.y, static_cast<float>(_clip.bottom))));

    bool isSameAlongRows = shade.IsSameAlongRows();
    for (int y = top; y < bottom; ++y) {
        Pixel* row = _target.Row(y);
        float middle = static_cast<float>(y) + 0.5f;
        std::array<Pixel, 4> colors{};
        if (isSameAlongRows) colors = shade.Along(box.ToOwn(box.center.x, middle).y, y);
        auto paintEdge = [&](int from, int to) {
            std::span<std::int32_t> covered(_covered.data(), to - from);
            box.CoverRow(middle, from, covered);
            if (_clip.mask) Hide(covered, from, y);
            if (isSameAlongRows) return Blend(row + from, covered, colors[0]);
            for (int x = from; x < to; ++x) {
                if (!covered[x - from]) continue;
                Pixel color = shade.At(box.ToOwn(static_cast<float>(x) + 0.5f, middle));
                row[x] = Over(Scaled(color, covered[x - from]), row[x]);
            }
        };

        auto [solidFrom, solidTo] = SolidPart(box, middle, left, right);
        paintEdge(left, solidFrom);
        if (box.ring > 0) {
            // Nothing is drawn inside a ring.
        } else if (isSameAlongRows && !_clip.mask) {
            FillRow(row, solidFrom, solidTo, colors);
        } else {
            paintEdge(solidFrom, solidTo);
        }
        paintEdge(solidTo, right);
    }
}

void Painter::Hide(std::span<std::int32_t> covered, int left, int y) const {
    const Pixel* mask = _clip.mask->Row(y) + left;
    for (std::size_t i = 0; i < covered.size(); ++i) {
        Pixel opacity = mask[i] >> 24;
        covered[i] = static_cast<std::int32_t>(static_cast<std::uint32_t>(covered[i]) * (opacity + (opacity >> 7)) >> 8);
    }
}

void Painter::DrawMesh(std::span<const MeshVertex> vertices, std::span<const int> indices, const Texture* texture) {
    std::optional<Sampler> sampler;
    if (texture) sampler.emplace(*texture, 1.f, true);
    for (std::size_t i = 0; i + 2 < indices.size(); i += 3) {
        const MeshVertex &a = vertices[indices[i]], &b = vertices[indices[i + 1]], &c = vertices[indices[i + 2]];
        Vector2 p = transform * a.position, q = transform * b.position, r = transform * c.position;
        float area = Cross(q - p, r - p);
        if (area == 0 || !std::isfinite(area)) continue;
        Vector2 from = glm::max(glm::min(p, glm::min(q, r)), Vector2(_clip.left, _clip.top));
        Vector2 to = glm::min(glm::max(p, glm::max(q, r)), Vector2(_clip.right, _clip.bottom));
        if (from.x >= to.x || from.y >= to.y) continue;
        for (int y = static_cast<int>(from.y); y < static_cast<int>(std::ceil(to.y)); ++y) {
            for (int x = static_cast<int>(from.x); x < static_cast<int>(std::ceil(to.x)); ++x) {
                Vector2 at(static_cast<float>(x) + 0.5f, static_cast<float>(y) + 0.5f);
                float u = Cross(r - q, at - q) / area, v = Cross(p - r, at - r) / area, w = 1 - u - v;
                if (u < 0 || v < 0 || w < 0) continue;
                Color color = a.color * u + b.color * v + c.color * w;
                Pixel pixel = ToPixel(color.WithAlpha(color.a * alpha));
                if (sampler) pixel = Multiplied(sampler->At((a.uv * u + b.uv * v + c.uv * w) * texture->Size()), pixel);
                Pixel& target = _target.Row(y)[x];
                target = Over(Scaled(pixel, MaskAt(x, y)), target);
            }
        }
    }
}

void Painter::Stamp(const Stencil& stencil, int x, int y, const CornerColors& colors) {
    x += stencil.left;
    y += stencil.top;
    int left = std::max(x, _clip.left), right = std::min(x + stencil.width, _clip.right);
    int top = std::max(y, _clip.top), bottom = std::min(y + stencil.height, _clip.bottom);
    if (left >= right || top >= bottom) return;
    bool isPlain = colors.topLeft == colors.topRight && colors.topLeft == colors.bottomLeft && colors.topLeft == colors.bottomRight;
    auto pixel = [&](Color color) { return ToPixel(color.WithAlpha(color.a * alpha)); };
    Pixel color = pixel(colors.topLeft);
    for (int row = top; row < bottom; ++row) {
        const std::uint8_t* coverage = stencil.coverage.data() + std::size_t(row - y) * stencil.width - x;
        Pixel* target = _target.Row(row);
        for (int column = left; column < right; ++column) {
            if (!coverage[column]) continue;
            if (!isPlain) {
                float across = (static_cast<float>(column - x) + 0.5f) / static_cast<float>(stencil.width);
                float down = (static_cast<float>(row - y) + 0.5f) / static_cast<float>(stencil.height);
                color = pixel(colors.At(across, 1 - down));
            }
            std::uint32_t covered = (coverage[column] + (coverage[column] >> 7)) * MaskAt(column, row) >> 8;
            target[column] = Over(Scaled(color, covered), target[column]);
        }
    }
}

void Painter::ClipTo(const Rect& area) {
    PixelBox box(transform, area, {});
    if (!box.IsUpright()) return ClipTo([&](Painter& mask) { mask.Fill(area, Color::White); });
    auto nearest = [](float value) { return static_cast<int>(std::lround(std::clamp(value, -1e6f, 1e6f))); };
    _clip.left = std::max(_clip.left, nearest(box.center.x - box.half.x));
    _clip.right = std::min(_clip.right, nearest(box.center.x + box.half.x));
    _clip.top = std::max(_clip.top, nearest(box.center.y - box.half.y));
    _clip.bottom = std::min(_clip.bottom, nearest(box.center.y + box.half.y));
}

void Painter::ClipTo(const std::function<void(Painter&)>& draw) {
    auto mask = std::make_shared<Surface>(_target.Width(), _target.Height());
    Painter painter(*mask);
    painter.transform = transform;
    painter._clip = _clip;  // what was masked before stays so
    draw(painter);
    _clip.mask = std::move(mask);
}

}  // namespace Engine
