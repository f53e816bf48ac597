/*
 * Draws ranges of quads from a QuadStore without vertex buffers: the vertex shader fetches each
 * quad from a texture by its vertex number, and the fragment shader works out edges, pictures,
 * clips and masks. NeedsOf and ProgramFor choose one of five programs built from the same source.
 * The constructor binds the quads and the glyphs, and each Draw binds what its range needs on top.
 * Programs and texture units are shared by all QuadDrawings, so quads must be written before one
 * is created, and it should finish drawing before the next one starts.
 */
#include "engine/draw/QuadDrawing.h"

#include <GLES3/gl3.h>

#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/Painter.h"
#include "engine/draw/Texture.h"
#include "engine/draw/gpu/Buffer.h"
#include "engine/draw/gpu/DeviceInfo.h"
#include "engine/draw/gpu/Program.h"

namespace Engine {

namespace {

// The values of Quad::Kind, for both shaders.
constexpr const char* KindConstants = R"(
const uint Textured = 1u, Letter = 2u, Triangle = 4u, Tiled = 8u, Gradient = 16u, HasWedge = 32u, PaintedIn = 64u, Colorized = 128u;
const uint InsideMask = 256u, OutsideMask = 512u, Hollow = 1024u, Stretched = 2048u;
)";

// A quad is eight texels in rows of 1024, so quad 130 starts at texel 1040, which is column 16 of
// row 1. Its six vertices form two triangles with the corners 0, 1, 2 and 2, 1, 3; for a Triangle,
// the last three all fall on corner 0 and draw nothing. Sizes are converted to pixels here, with
// the smaller stretch for radius, softness and ring. The rectangle grows by the feather and half a
// pixel, so that the soft edge isn't cut off. Letters don't grow, because their edges come from
// the atlas.
constexpr const char* VertexShader = R"(
uniform usampler2D quads;
uniform mat4 toClip;
uniform vec2 targetSize;

out vec2 place;              // from the centre, in units; for triangles, the position on the texture
out vec2 plane;
out vec4 color;
flat out vec4 box;           // half the size, radius and feather, in pixels
flat out vec4 extent;        // half the size in units, and the number of pixels per unit
flat out vec2 line;          // the ring's width in pixels, and the maximum coverage of a pixel
flat out vec4 window;
flat out vec4 border;
flat out vec4 wedge;         // the two directions
flat out vec2 wedgeCenter;
flat out vec3 shift;
flat out uint kind;
flat out uint finish;

uvec4 Part(int quad, int index) {
    int at = quad * 8 + index;
    return texelFetch(quads, ivec2(at & 1023, at >> 10), 0);
}
vec4 ToColor(uint pixel) { return vec4(pixel >> 16 & 255u, pixel >> 8 & 255u, pixel & 255u, pixel >> 24) / 255.0; }
vec2 ToPixel(vec3 point) {
    vec4 clip = toClip * vec4(point, 1);
    return clip.xy / max(abs(clip.w), 1e-6) * 0.5 * targetSize;
}

void main() {
    int quad = gl_VertexID / 6, vertex = gl_VertexID % 6;
    vec4 centerAndRadius = uintBitsToFloat(Part(quad, 0)), rightAndSoftness = uintBitsToFloat(Part(quad, 1));
    vec4 upAndRing = uintBitsToFloat(Part(quad, 2));
    vec3 center = centerAndRadius.xyz, right = rightAndSoftness.xyz, up = upAndRing.xyz;
    float radius = centerAndRadius.w, softness = rightAndSoftness.w, ring = upAndRing.w;
    uvec4 halfAndBorder = Part(quad, 3), colors = Part(quad, 5), wedgeAndKind = Part(quad, 6), shiftAndFinish = Part(quad, 7);
    vec2 halfSize = uintBitsToFloat(halfAndBorder.xy);
    window = uintBitsToFloat(Part(quad, 4));
    kind = wedgeAndKind.w;
    shift = uintBitsToFloat(shiftAndFinish.xyz);
    finish = shiftAndFinish.w;
    vec3 point;
    extent = vec4(1);
    box = vec4(0);
    line = vec2(0, 1);
    border = vec4(0);
    wedge = vec4(0);
    wedgeCenter = vec2(0);

    if ((kind & Triangle) != 0u) {
        int corner = vertex < 3 ? vertex : 0;
        point = corner == 0 ? center : corner == 1 ? right : up;
        place = corner == 0 ? halfSize : corner == 1 ? window.xy : window.zw;
        color = ToColor(colors[corner]);
    } else {
        int corner = vertex < 3 ? vertex : vertex == 3 ? 2 : vertex == 4 ? 1 : 3;
        vec2 centerPixel = ToPixel(center);
        vec2 stretch = max(vec2(length(ToPixel(center + right) - centerPixel), length(ToPixel(center + up) - centerPixel)), vec2(1e-6));
        float scale = min(stretch.x, stretch.y);
        vec2 size = halfSize * stretch;
        bool isLetter = (kind & Letter) != 0u;
        box = vec4(size, min(radius * scale, min(size.x, size.y)), max(softness * scale, 0.5));
        vec2 reach = isLetter ? halfSize : halfSize + (box.w + 0.5) / stretch;
        place = vec2(corner & 1, corner >> 1) * 2.0 * reach - reach;
        point = center + right * place.x + up * place.y;
        extent = vec4(halfSize, stretch);
        // A shape that is narrower than a pixel only covers a part of it.
        vec2 coverage = min(size * 2.0, vec2(1));
        line = vec2(ring > 0.0 ? max(ring * scale, 1.0) : 0.0, coverage.x * coverage.y);

        vec2 part = place / max(halfSize, vec2(1e-6)) * 0.5 + 0.5;
        color = mix(mix(ToColor(colors.x), ToColor(colors.y), part.x), mix(ToColor(colors.z), ToColor(colors.w), part.x), part.y);
        border = vec4(halfAndBorder.z & 65535u, halfAndBorder.z >> 16, halfAndBorder.w & 65535u, halfAndBorder.w >> 16);
        if ((kind & HasWedge) != 0u) {
            wedgeCenter = unpackSnorm2x16(wedgeAndKind.x) * size;
            wedge = vec4(normalize(unpackSnorm2x16(wedgeAndKind.y) * size), normalize(unpackSnorm2x16(wedgeAndKind.z) * size));
        }
    }
    plane = point.xy;
    gl_Position = toClip * vec4(point, 1);
}
)";

// Colours are premultiplied, so `covered` scales all four parts at the end, and ShiftColor gets
// its colour divided by alpha. Clips and mask come first, because pixels without coverage can be
// discarded before any picture is read. Cover gives one half on the edge itself, and 0 and 1 at
// one feather outside and inside. Along maps a side in three pieces: with borders of 10, a side of
// 100 units and 40 texels, position 5 gives texel 5, position 50 gives 10 + 40 / 80 * 20 = 20, and
// position 95 gives 35.
constexpr const char* FragmentShader = R"(
uniform sampler2D picture;
uniform sampler2D letters;
uniform sampler2D mask;
uniform sampler2D map;
uniform vec2 targetSize;
uniform vec4 maskWindow;
uniform int isMasked;  // 1: all quads are masked; 2: only those that ask for it
uniform int clipCount;
uniform vec4 clips[12];

in vec2 place;
in vec2 plane;
in vec4 color;
flat in vec4 box;
flat in vec4 extent;
flat in vec2 line;
flat in vec4 window;
flat in vec4 border;
flat in vec4 wedge;
flat in vec2 wedgeCenter;
flat in vec3 shift;
flat in uint kind;
flat in uint finish;
out vec4 result;

// Returns true if the quad is of one of these kinds. The constants remove unused branches from simple programs.
bool IsPicture(uint kinds) { return HasPictures && (kind & kinds) != 0u; }
bool IsSpecial(uint kinds) { return HasSpecials && (kind & kinds) != 0u; }

float Distance(vec2 at, vec2 size, float radius) {  // to the edge, negative inside
    vec2 beyond = abs(at) - size + radius;
    return length(max(beyond, vec2(0))) + min(max(beyond.x, beyond.y), 0.0) - radius;
}
float Cover(float distance) {
    float part = clamp(0.5 - distance * 0.5 / box.w, 0.0, 1.0);
    return box.w > 1.0 ? part * part * (3.0 - 2.0 * part) : part;
}
float Cross(vec2 a, vec2 b) { return a.x * b.y - a.y * b.x; }

float Shape() {
    vec2 at = place * extent.zw;
    float covered = Cover(Distance(at, box.xy, box.z)) * line.y;
    if (line.x > 0.0) covered *= 1.0 - Cover(Distance(at, box.xy - line.x, max(box.z - line.x, 0.0)));
    if (IsSpecial(HasWedge)) {
        float afterStart = -Cross(wedge.xy, at - wedgeCenter), beforeEnd = Cross(wedge.zw, at - wedgeCenter);
        float inside = Cross(wedge.xy, wedge.zw) > 1e-4 ? max(afterStart, beforeEnd) : min(afterStart, beforeEnd);
        covered *= clamp(inside + 0.5, 0.0, 1.0);
    }
    return covered;
}

// Converts a position along one side to a column or row of the texture. The borders keep their size.
float Along(float at, float size, float before, float after, float texels) {
    if ((before + after == 0.0 && !IsSpecial(Tiled)) || IsSpecial(Stretched)) return at / size * texels;
    float shrink = min(1.0, size / max(before + after, 1e-6));
    if (at < before * shrink) return at / shrink;
    if (at > size - after * shrink) return texels - (size - at) / shrink;
    float middle = texels - before - after, inside = at - before;
    if (IsSpecial(Tiled)) return before + (middle > 0.0 ? mod(inside, middle) : 0.0);
    return before + inside / max(size - before - after, 1e-6) * middle;
}

vec4 Texel() {
    vec2 size = vec2(textureSize(picture, 0)), shown = window.zw * size, side = 2.0 * extent.xy;
    vec2 at = clamp(place + extent.xy, vec2(0), side);
    vec2 texel = vec2(Along(at.x, side.x, border.x, border.z, shown.x), Along(at.y, side.y, border.y, border.w, shown.y));
    if (IsSpecial(Hollow) && all(greaterThan(texel, border.xy)) && all(lessThan(texel, shown - border.zw))) return vec4(0);
    bool keepsSize = IsSpecial(Tiled) || (border != vec4(0) && !IsSpecial(Stretched));
    vec2 reduced = (keepsSize ? vec2(1) : abs(shown) / side) / extent.zw;
    return textureLod(picture, window.xy + texel / size, log2(max(min(reduced.x, reduced.y), 1.0)));
}

// Returns how much of the painted-in area is visible here. The area appears first where the map is dark.
float PaintedShare() {
    float part = float(finish & 65535u) / 65535.0, soft = max(float(finish >> 16) / 65535.0, 0.004);
    float turn = textureLod(map, place / extent.xy * 0.5 + 0.5, 0.0).r;
    return smoothstep(turn - soft, turn + soft, part * (1.0 + 2.0 * soft) - soft);
}

// Draws an image in one colour. Bright parts shine; with more gloss, the highlights are sharper.
vec4 Colorize(vec4 tint, vec4 texel) {
    vec3 values = vec3(finish & 255u, finish >> 8 & 255u, finish >> 16 & 255u) / 255.0;
    float grey = dot(texel.rgb, vec3(0.299, 0.587, 0.114)) / max(texel.a, 1e-4);
    float shine = values.x * smoothstep(mix(0.35, 0.8, values.y), mix(1.1, 0.9, values.y), grey);
    return vec4(mix(tint.rgb * pow(grey, 1.0 - 0.6 * values.z), vec3(tint.a), shine), tint.a) * texel.a;
}

// Rotates a colour around the grey axis, and changes its distance from grey and black.
vec3 ShiftColor(vec3 rgb) {
    float c = cos(shift.x), s = sin(shift.x) * 0.57735027;
    float same = c + (1.0 - c) / 3.0, next = (1.0 - c) / 3.0 - s, last = (1.0 - c) / 3.0 + s;
    vec3 turned = rgb * same + rgb.gbr * next + rgb.brg * last;
    float grey = dot(turned, vec3(0.299, 0.587, 0.114));
    return clamp((grey + (turned - grey) * shift.y) * shift.z, 0.0, 1.0);
}

// Dithers the colour, because wide gradients would otherwise have visible steps.
float DitherOffset() {
    uvec2 at = uvec2(gl_FragCoord.xy);
    uint y = at.y, other = at.x ^ y;
    return ((float((other & 1u) << 3 | (y & 1u) << 2 | (other & 2u) | (y >> 1 & 1u)) + 0.5) / 16.0 - 0.5) / 255.0;
}

void main() {
    float covered = 1.0;
    for (int i = 0; HasClips && i < clipCount; ++i) {
        vec3 point = vec3(plane, 1);
        vec4 size = clips[i * 3 + 2];
        vec2 at = vec2(dot(clips[i * 3].xyz, point), dot(clips[i * 3 + 1].xyz, point));
        covered *= clamp(0.5 - Distance(at, size.xy, size.z), 0.0, 1.0);
        if (size.w != 0.0) covered *= clamp((size.y - (size.w > 0.0 ? abs(at.y) : at.y)) / abs(size.w), 0.0, 1.0);
    }
    if (HasSpecials && isMasked != 0) {
        vec2 at = (gl_FragCoord.xy / targetSize - maskWindow.xy) / maskWindow.zw;
        float solid = at == clamp(at, 0.0, 1.0) ? textureLod(mask, at, 0.0).a : 0.0;
        if (isMasked == 1 || IsSpecial(InsideMask)) covered *= solid;
        else if (IsSpecial(OutsideMask)) covered *= 1.0 - solid;
    }
    if (covered <= 0.0) discard;

    vec4 shown = clamp(color, 0.0, 1.0);
    if ((kind & Letter) != 0u) {
        covered *= textureLod(letters, (window.xy + (place / extent.xy * 0.5 + 0.5) * window.zw) / vec2(textureSize(letters, 0)), 0.0).r;
    } else if (IsSpecial(Triangle)) {
        if (IsPicture(Textured)) shown *= textureLod(picture, place, 0.0);
    } else {
        covered *= Shape();
        if (IsSpecial(PaintedIn)) covered *= PaintedShare();
        if (IsPicture(Textured) && IsSpecial(Colorized)) shown = Colorize(shown, Texel());
        else if (IsPicture(Textured)) shown *= Texel();
    }
    if (HasSpecials && shift != vec3(0, 1, 1)) shown.rgb = ShiftColor(shown.rgb / max(shown.a, 1e-4)) * shown.a;
    if ((kind & Gradient) != 0u) shown = clamp(shown + DitherOffset(), 0.0, 1.0);
    result = shown * covered;
}
)";

constexpr std::size_t ProgramCount = 5;

// The order of QuadNeeds matters here: Shapes gives 0 or 1 and Pictures 2 or 3, so clipped
// pictures are 1 * 2 + 1 = 3. Everything has a single program, the last, which also handles clips;
// without any, its loop over them simply doesn't run.
std::size_t ProgramFor(QuadNeeds needs, bool isClipped) {
    return needs == QuadNeeds::Everything ? ProgramCount - 1 : static_cast<std::size_t>(needs) * 2 + (isClipped ? 1 : 0);
}

// The programs are created together at the first call and then kept. Their order must match the
// numbers from ProgramFor.
Gpu::Program& Shaders(std::size_t index) {
    auto make = [](std::string name, bool hasPictures, bool hasSpecials, bool hasClips) {
        // The three constants must stand before the fragment shader, which uses them in its
        // conditions. Where one is false, the compiler can drop the whole branch, including its
        // texture reads.
        return Gpu::Program(std::move(name), std::string(KindConstants) + VertexShader,
                            fmt::format("const bool HasPictures = {}, HasSpecials = {}, HasClips = {};", hasPictures, hasSpecials, hasClips) +
                                KindConstants + FragmentShader);
    };
    static std::array<Gpu::Program, ProgramCount> programs = {make("shapes", false, false, false), make("clipped shapes", false, false, true),
                                                              make("pictures", true, false, false), make("clipped pictures", true, false, true),
                                                              make("the interface", true, true, true)};
    return programs[index];
}

}  // namespace

// One answer covers the whole painting, so a single special quad moves all its parts to the full
// program. If the GPU does the drawing, the quads aren't looked at. Otherwise an empty painting
// needs only Shapes.
QuadNeeds NeedsOf(const Painting& painting) {
    if (!Gpu::DeviceInfo::DrawsOnProcessor()) return QuadNeeds::Everything;
    // The fragment shader tests these two kinds without HasSpecials, so they work in all programs.
    // So do radius, softness and ring, which is why they aren't checked below.
    constexpr std::uint32_t Plain = Quad::Letter | Quad::Gradient;
    QuadNeeds needs = QuadNeeds::Shapes;
    for (const Quad& quad : painting.quads) {
        // All other kinds, Triangle included, and any change of colour are handled only where
        // HasSpecials is true. In a simpler program they would be ignored silently. Kind 17, a
        // textured gradient, passes this check and needs Pictures.
        if (quad.kind & ~(Plain | Quad::Textured) || quad.shift != Quad().shift) return QuadNeeds::Everything;
        if (quad.kind & Quad::Textured) needs = QuadNeeds::Pictures;
    }
    return needs;
}

// Builds the rows that the fragment shader multiplies by (x, y, 1). The inverse turns a position
// on the plane into units along right and up, and the stretch turns these into pixels. For an
// unrotated quad with its centre at x = 50 and a stretch of 2, across is (2, 0, -100), so x = 60
// lies 20 pixels right of the centre. Only x and y of the quad's vectors count.
QuadClip QuadClip::Of(const Quad& quad, const Matrix4& toClipSpace, const Vector2& targetSize) {
    auto pixel = [&](const Vector3& point) {
        Vector4 clip = toClipSpace * Vector4(point, 1);
        // The position is relative to the middle of the target. That is enough, because only
        // differences between positions are used.
        return Vector2(clip) / std::max(std::abs(clip.w), 1e-6f) * 0.5f * targetSize;
    };
    Vector2 middle = pixel(quad.center);
    Vector2 stretch(glm::length(pixel(quad.center + quad.right) - middle), glm::length(pixel(quad.center + quad.up) - middle));
    Affine toQuad = Affine{Vector2(quad.right), Vector2(quad.up), Vector2(quad.center)}.Inverse();
    Vector2 half = quad.half * stretch;
    // Limited in the same way as in the vertex shader, so that a clip has the same corners as the
    // quad it was made from.
    float radius = std::min(quad.radius * std::min(stretch.x, stretch.y), std::min(half.x, half.y));
    // The last number of size is 0, which means no fade-out. A caller who wants one sets it
    // afterwards.
    return {
        .across = Vector4(toQuad.x.x, toQuad.y.x, toQuad.origin.x, 0) * stretch.x,
        .up = Vector4(toQuad.x.y, toQuad.y.y, toQuad.origin.y, 0) * stretch.y,
        .size = {half, radius, 0},
    };
}

QuadDrawing::QuadDrawing(QuadStore& quads, const Matrix4& toClipSpace, const Vector2& targetSize)
    : _toClipSpace(toClipSpace), _targetSize(targetSize) {
    static Gpu::VertexArray noVertices;  // empty, because the shader reads all data from a texture
    // This uploads the changed quads. Later writes to the store don't reach the GPU until OnGpu is
    // called again. Both textures are brought up to date before either is bound.
    const Gpu::Texture& data = quads.OnGpu();
    const Gpu::Texture& letters = GlyphAtlas::OnGpu();
    noVertices.Bind();
    data.Bind(0);
    letters.Bind(1);
}

void QuadDrawing::Draw(const QuadRange& range) {
    if (!range.count) return;
    if (range.texture) range.texture->OnGpu().Bind(2, range.repeats);
    // The simpler programs contain no code for masks, so a mask overrides what the quads
    // themselves need.
    QuadNeeds needs = range.mask ? QuadNeeds::Everything : range.needs;
    std::size_t index = ProgramFor(needs, !range.clips.empty());
    Gpu::Program& program = Shaders(index);
    program.Use();
    int bit = 1 << index;
    // Uniforms stay with a program, so each program gets the fixed ones only once per QuadDrawing.
    // The exchange sets the bit and returns the old bits: for program 3 the bit is 8, which is
    // missing at the first use and found at the second. The bits start at 0 in each QuadDrawing,
    // because another one may have left a different matrix in the shared programs.
    if (!(std::exchange(_preparedPrograms, _preparedPrograms | bit) & bit)) SetUniforms(program);
    program.Set("clipCount", static_cast<int>(range.clips.size()));
    // Passes the clips as a flat array of vectors, three for each, which the shader reads at i *
    // 3, i * 3 + 1 and i * 3 + 2. QuadClip must therefore consist of exactly these three vectors
    // in this order. The shader's array has 12 places, which is MostClips * 3.
    program.Set("clips", std::span(range.clips.empty() ? nullptr : &range.clips[0].across, range.clips.size() * 3));
    program.Set("isMasked", !range.mask ? 0 : range.masksAll ? 1 : 2);
    if (range.map) range.map->OnGpu().Bind(4);
    if (range.mask) {
        program.Set("maskWindow", range.maskWindow);
        range.mask->Bind(3);
    }
    // The vertex number starts at first * 6, and the shader divides it by 6 to find the quad in
    // the store. With first = 10 and count = 2, vertices 60 to 71 draw quads 10 and 11.
    glDrawArrays(GL_TRIANGLES, static_cast<GLint>(range.first * 6), static_cast<GLsizei>(range.count * 6));
}

// The numbers are texture units and must match the calls of Bind: 0 and 1 in the constructor, 2 to
// 4 in Draw. The program must be in use already.
void QuadDrawing::SetUniforms(Gpu::Program& program) const {
    program.Set("quads", 0);
    program.Set("letters", 1);
    program.Set("picture", 2);
    program.Set("mask", 3);
    program.Set("map", 4);
    program.Set("toClip", _toClipSpace);
    program.Set("targetSize", _targetSize);
}

// The parts must lie in the store one after another, starting at range.first. With first = 100 and
// parts of 4 and 6 quads, the ranges start at 100 and 104. The range is a copy, so the caller's
// stays as it was; its count, texture, repeats, map and needs are replaced here.
void QuadDrawing::Draw(const Painting& painting, QuadRange range) {
    range.needs = NeedsOf(painting);
    for (const Painting::Part& part : painting.parts) {
        range.count = part.count;
        range.texture = part.texture.Get();
        range.repeats = part.repeats;
        range.map = part.map.Get();
        // A part without a texture is drawn, but one whose texture was set and can't be had now is
        // left out.
        if (range.texture || !part.texture.WasSet()) Draw(range);
        // This also happens for a part that was left out, since its quads still take up space in
        // the store.
        range.first += part.count;
    }
}

}  // namespace Engine
