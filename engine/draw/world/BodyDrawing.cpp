/*
 * Draws the bodies that Bodies::Collect gathered for one view, with one instanced OpenGL ES call
 * per batch and pass. Prepare comes first: it uploads the instances, draws the shadow map if the
 * sun shines, and stores the pointers that DrawSolid and DrawClear read. Those two set the draw
 * state for each batch, let Begin choose and light a program, and pass it to Draw, which sets what
 * differs between batches. The shaders are joined from shared pieces of text, and ProgramFor picks
 * one by quality, look, texture and pass.
 */
#include "engine/draw/world/BodyDrawing.h"

#include <GLES3/gl3.h>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/Texture.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/world/MeshOnGpu.h"
#include "engine/draw/world/SimplerShape.h"

namespace Engine {

namespace {

using Gpu::Attribute;

// Locations 0 to 3 change per vertex, 4 to 10 per body; the latter must match InstanceAttributes
// below. row0 to row2 are matrix rows, so a dot product with each gives one world coordinate.
constexpr const char* InstanceInputs = R"(
layout(location = 0) in vec3 position;
layout(location = 1) in vec4 packedNormal;
layout(location = 2) in vec4 vertexColor;
layout(location = 3) in vec2 uv;
layout(location = 4) in vec4 row0;
layout(location = 5) in vec4 row1;
layout(location = 6) in vec4 row2;
layout(location = 7) in vec4 tint;
layout(location = 8) in vec4 shine;
layout(location = 9) in vec4 values;
layout(location = 10) in vec2 moves;

vec3 ToWorld(vec3 point) { return vec3(dot(row0, vec4(point, 1)), dot(row1, vec4(point, 1)), dot(row2, vec4(point, 1))); }
)";

// Each entry holds the location, the number of components and the offset in BodyInstance; the rows
// are 16 bytes apart. Part reaches the shader as 0 to 1, while UnsignedByte keeps 0 to 255: the
// shaders divide values by 16 or 255 themselves, so a stored 24 means 1.5 repetitions.
constexpr Attribute InstanceAttributes[] = {
    {4, 4, offsetof(BodyInstance, rows)},
    {5, 4, offsetof(BodyInstance, rows) + 16},
    {6, 4, offsetof(BodyInstance, rows) + 32},
    {7, 4, offsetof(BodyInstance, tint), Attribute::Kind::Part},
    {8, 4, offsetof(BodyInstance, shine), Attribute::Kind::Part},
    {9, 4, offsetof(BodyInstance, values), Attribute::Kind::UnsignedByte},
    {10, 2, offsetof(BodyInstance, moves), Attribute::Kind::Half},
};

// Functions that both the vertex and the fragment shader may call.
constexpr const char* SurfaceLight = R"(
uniform vec4 fade;         // the centre of the world, and the distance at which it fades
uniform float fadeWidth;
uniform vec4 background;

const int Solid = 0, Bubble = 1, Sheet = 2;  // the values of Bodies::Look

vec3 ToLinear(vec3 color) { return pow(color, vec3(2.2)); }

// Converts light to a colour on the screen. A surface in full sunlight has approximately the colour that its designer chose.
vec3 ToScreenColor(vec3 light) {
    light *= 0.7;
    return pow(light / (light + 0.85) * 1.45, vec3(1.0 / 1.8));
}

// A glowing surface has its own colour in any light, and is white in the centre.
vec3 LitColor(vec3 surface, vec3 screenColor, vec3 light, vec4 glow, float facing) {
    vec3 color = ToScreenColor(surface * light + glow.rgb);
    return mix(color, screenColor * (0.7 + 0.5 * facing) + 0.55 * pow(facing, 4.0), glow.a);
}

// Darkens a surface whose cooldown is running, from the top down. above is the height over the edge of the dark part.
vec3 DarkenInCooldown(vec3 color, float above) {
    return mix(color, vec3(dot(color, vec3(0.3, 0.5, 0.2))) * vec3(0.42, 0.46, 0.62), smoothstep(-0.02, 0.02, above) * 0.75);
}

// Returns 0 near the centre of the world, and 1 where only the background is visible.
float FadeAmount(vec3 worldPosition) {
    if (fade.z <= 0.0) return 0.0;
    vec2 offset = abs(worldPosition.xz - fade.xy) / fade.zw;
    return smoothstep(1.0 - fadeWidth, 1.0, length(offset * offset));
}
vec4 ApplyFade(vec4 color, float amount) { return vec4(mix(color.rgb, background.rgb, amount), color.a * mix(1.0, background.a, amount)); }
)";

// Reads row0 to row2 and so has to follow InstanceInputs. ToNormal divides the normal by the
// squared length of each axis before turning it, which keeps it perpendicular to the surface under
// uneven scaling: along an axis stretched by 2, it ends up with 2 / 4 = half its length. The limit
// of 1e-8 avoids a division by zero for an axis shrunk to nothing.
constexpr const char* VertexLight = R"(
uniform mat4 toClip;
uniform mat4 toShadow;
uniform vec3 eye;
uniform vec3 toSun;
uniform vec3 sunColor;
uniform vec3 skyColor;
uniform vec3 groundColor;
uniform int isEven;        // 1: the surroundings light all sides equally
uniform vec2 heights;      // of the mesh: its lowest point and its height
uniform float shadowPixel; // the size of a shadow map's pixel, in world units
uniform float seconds;

vec3 ToNormal(vec3 normal) {
    mat3 turn = transpose(mat3(row0.xyz, row1.xyz, row2.xyz));
    vec3 stretch = vec3(dot(turn[0], turn[0]), dot(turn[1], turn[1]), dot(turn[2], turn[2]));
    return normalize(turn * (normal / max(stretch, vec3(1e-8))));
}
float Facing(vec3 normal, vec3 worldPosition) { return abs(dot(normal, normalize(eye - worldPosition))); }
vec3 DirectSunlight(vec3 normal) { return sunColor * max(dot(normal, toSun), 0.0); }
// Returns the light from the surroundings: a warm light from the direction of the camera, and the light of the sky at the edges of the body.
vec3 AmbientLight(vec3 normal, float facing) {
    if (isEven != 0) return mix(groundColor, skyColor, 0.5);
    return mix(groundColor, skyColor, normal.y * 0.5 + 0.5) + vec3(0.62, 0.44, 0.3) * facing + skyColor * 0.4 * pow(1.0 - facing, 3.0);
}
)";

// Unpacks the bytes that WriteLook stored, by look. A sheet's first row of frames has the highest
// v: with 4 columns and 2 rows, frame 5 lies in column 1 and row 2 - 1 - 1 = 0. If no frame is
// fixed, moves.x is the speed in frames per second and moves.y the start as a part of the loop. A
// breaking bubble swells along its normals by up to 0.4 of the mesh's height. The point looked up
// in the shadow map is shifted along the normal, so that a surface doesn't shade itself.
constexpr const char* BodyVertexShader = R"(
out vec3 baseColor;        // the colour of the surface, in linear space
out vec3 sunlight;         // without shadows
out vec3 ambient;          // all other light
out vec3 worldPosition;
out vec4 shadowPosition;   // in the clip space of the shadow map
out vec2 pictureUv;
out vec4 glow;             // the colour of the glow, and its share of the surface
flat out vec4 state;       // the opacity, the flash, and two values whose meaning depends on the look
out float height;          // 0 at the lowest point, 1 at the top
out float facing;

vec2 SheetUv() {
    float columns = values.x, rows = values.y, count = columns * rows;
    float frame = values.z > 0.5 ? values.z - 1.0 : floor(fract(seconds * moves.x / count + moves.y) * count);
    vec2 cell = vec2(mod(frame, columns), rows - 1.0 - floor(frame / columns));
    return (cell + uv) / vec2(columns, rows);
}

void main() {
    vec3 point = position;
    vec3 normal = packedNormal.xyz * 2.0 - 1.0;
    if (look == Bubble) point += normal * values.z / 255.0 * heights.y * 0.4;
    worldPosition = ToWorld(point);
    normal = ToNormal(normal);
    facing = Facing(normal, worldPosition);
    baseColor = ToLinear(vertexColor.rgb) * ToLinear(tint.rgb);
    sunlight = DirectSunlight(normal);
    ambient = AmbientLight(normal, facing);
    if (look == Sheet) {
        sunlight = sunColor * 0.6;
        if (isEven == 0) ambient += skyColor - mix(groundColor, skyColor, normal.y * 0.5 + 0.5);
    }
    shadowPosition = toShadow * vec4(worldPosition + normal * shadowPixel * 2.5, 1);
    pictureUv = look == Sheet ? SheetUv() : look == Solid ? uv * values.zw / 16.0 + moves : uv;
    glow = vec4(ToLinear(shine.rgb) * 2.0, packedNormal.w);
    state = vec4(tint.a * vertexColor.a, shine.a, values.xy / 255.0);
    if (look == Bubble) state.zw = values.xz / 255.0;
    if (look == Bubble) state.y = max(state.y, values.y / 255.0);
    height = (position.y - heights.x) / max(heights.y, 1e-4);
    gl_Position = toClip * vec4(worldPosition, 1);
}
)";

// The weights of the nine shadow samples add up to 12 in each direction, hence the division by
// 144. Texels are divided by their alpha because their colour comes multiplied by it, and the
// result is multiplied again for blending. A bubble is cut off above its fill height and loses
// cubes of a sixth of a unit as it breaks. These discards come before the return for isOnlyDepth,
// so that holes leave no depth. state.z of a solid body is the remaining cooldown: at 0.25, the
// part above height 0.75 is dark.
constexpr const char* BodyFragmentShader = R"(
uniform sampler2D picture;
uniform sampler2DShadow shadows;
uniform float shadowSize;  // the size of the shadow map and the used part of it, in pixels
uniform float shadowUsed;
uniform float shadowDarkness;

in vec3 baseColor;
in vec3 sunlight;
in vec3 ambient;
in vec3 worldPosition;
in vec4 shadowPosition;
in vec2 pictureUv;
in vec4 glow;
flat in vec4 state;
in float height;
in float facing;
out vec4 result;

// Returns the share of sunlight. The edge of a shadow is softened over 5 by 5 pixels of the shadow map, with nine samples of four pixels each. With
// low quality, it takes only one sample.
float SunlightShare() {
    vec3 at = shadowPosition.xyz * 0.5 + 0.5;
    if (at != clamp(at, 0.0, 1.0)) return 1.0;
    if (IsSimplified) return mix(1.0, texture(shadows, vec3(at.xy * shadowUsed / shadowSize, at.z)), shadowDarkness);
    vec2 pixel = at.xy * shadowUsed, middle = floor(pixel + 0.5), part = pixel + 0.5 - middle;
    middle -= 0.5;
    vec3 weightX = vec3(4.0 - 3.0 * part.x, 7, 1.0 + 3.0 * part.x), weightY = vec3(4.0 - 3.0 * part.y, 7, 1.0 + 3.0 * part.y);
    vec3 x = vec3((3.0 - 2.0 * part.x) / weightX.x - 2.0, (3.0 + part.x) / 7.0, part.x / weightX.z + 2.0);
    vec3 y = vec3((3.0 - 2.0 * part.y) / weightY.x - 2.0, (3.0 + part.y) / 7.0, part.y / weightY.z + 2.0);
    float sum = 0.0;
    for (int j = 0; j < 3; ++j) {
        for (int i = 0; i < 3; ++i) sum += weightX[i] * weightY[j] * texture(shadows, vec3((middle + vec2(x[i], y[j])) / shadowSize, at.z));
    }
    return mix(1.0, sum / 144.0, shadowDarkness);
}

float Noise(vec3 point) { return fract(sin(dot(floor(point), vec3(12.9898, 78.233, 37.719))) * 43758.5453); }

void main() {
    vec4 surface = vec4(baseColor, state.x);
    if (hasPicture != 0) {
        vec4 texel = texture(picture, pictureUv);
        if (look == Sheet && texel.a < 0.5) discard;
        surface.rgb *= pow(texel.rgb / max(texel.a, 1e-3), vec3(2.2));
        surface.a *= look == Sheet ? 1.0 : texel.a;
    }
    if (look == Bubble) {
        if (height > state.z || Noise(worldPosition * 6.0) < state.w) discard;
        surface.a *= 0.12 + 0.88 * pow(1.0 - facing, 2.0) + 0.5 * smoothstep(state.z - 0.06, state.z, height) * step(state.z, 0.995);
        surface.a *= 1.0 - state.w * 0.7;
    }
    if (isOnlyDepth != 0) {
        result = vec4(0);
        return;
    }

    vec3 light = ambient + (look == Bubble ? vec3(1.2) : sunlight * SunlightShare());
    vec3 color = LitColor(surface.rgb, pow(surface.rgb, vec3(1.0 / 2.2)), light, glow, facing);
    if (look == Solid && state.z > 0.004) color = DarkenInCooldown(color, height - (1.0 - state.z));
    color = mix(color, vec3(1.0, 0.97, 0.9), state.y * 0.85);

    vec4 faded = ApplyFade(vec4(color, surface.a), FadeAmount(worldPosition));
    result = vec4(faded.rgb * faded.a, faded.a);
}
)";

// The shader for low quality, and most of all for software renderers. It calculates the colours in sun and shadow for each vertex, and only the
// shadow for each pixel. Bodies with a texture can be as large as the world, so their fading is calculated for each pixel, too.
constexpr const char* SimpleVertexShader = R"(
uniform float shadowDarkness;

out vec4 sunny;
out vec3 shady;
out vec4 shadowPosition;   // its w is the height above the edge of the area in cooldown
out vec3 worldPosition;
out vec2 pictureUv;

vec3 Flashing(vec3 color) { return mix(color, vec3(1.0, 0.97, 0.9), shine.a * 0.85); }

void main() {
    worldPosition = ToWorld(position);
    pictureUv = uv * values.zw / 16.0 + moves;
    vec3 normal = ToNormal(packedNormal.xyz * 2.0 - 1.0), screenColor = vertexColor.rgb * tint.rgb, baseColor = ToLinear(screenColor);
    float facing = Facing(normal, worldPosition);
    vec3 sunlight = DirectSunlight(normal), ambient = AmbientLight(normal, facing);
    vec4 glow = vec4(ToLinear(shine.rgb) * 2.0, packedNormal.w);
    sunny = vec4(Flashing(LitColor(baseColor, screenColor, ambient + sunlight, glow, facing)), tint.a * vertexColor.a);
    shady = Flashing(LitColor(baseColor, screenColor, ambient + sunlight * (1.0 - shadowDarkness), glow, facing));
    if (!HasPicture) {
        float fadeAmount = FadeAmount(worldPosition);
        sunny = ApplyFade(sunny, fadeAmount);
        shady = ApplyFade(vec4(shady, 1), fadeAmount).rgb;
    }
    shadowPosition.xyz = (toShadow * vec4(worldPosition + normal * shadowPixel * 2.5, 1)).xyz * 0.5 + 0.5;
    float cooldown = values.x / 255.0;
    shadowPosition.w = cooldown > 0.004 ? (position.y - heights.x) / max(heights.y, 1e-4) - (1.0 - cooldown) : -1.0;
    gl_Position = toClip * vec4(worldPosition, 1);
}
)";

// Blends the two colours from the vertex shader by the share of sunlight; a point outside the
// shadow map counts as fully lit. The w of shadowPosition is -1 without a cooldown, far enough
// below 0 that DarkenInCooldown changes nothing. A textured body is faded here, after its texel is
// applied; without a texture, the vertex shader has already done it.
constexpr const char* SimpleFragmentShader = R"(
uniform sampler2D picture;
uniform sampler2DShadow shadows;
uniform float shadowSize;
uniform float shadowUsed;
in vec4 sunny;
in vec3 shady;
in vec4 shadowPosition;
in vec3 worldPosition;
in vec2 pictureUv;
out vec4 result;

void main() {
    vec3 at = clamp(shadowPosition.xyz, 0.0, 1.0);
    float sun = at == shadowPosition.xyz ? texture(shadows, vec3(at.xy * shadowUsed / shadowSize, at.z)) : 1.0;
    vec4 color = vec4(DarkenInCooldown(mix(shady, sunny.rgb, sun), shadowPosition.w), sunny.a);
    if (HasPicture) {
        vec4 texel = texture(picture, pictureUv);
        color = ApplyFade(color * vec4(texel.rgb / max(texel.a, 1e-3), texel.a), FadeAmount(worldPosition));
    }
    result = vec4(color.rgb * color.a, color.a);
}
)";

constexpr const char* ShadowVertexShader = R"(
uniform mat4 toClip;
void main() { gl_Position = toClip * vec4(ToWorld(position), 1); }
)";

bool IsSimplified() { return Application::QualityLevel < 1; }

// head comes first because the later pieces use the names it declares: look, hasPicture,
// isOnlyDepth and IsSimplified. They can be uniforms or constants; with constants, the shader
// compiler can drop the branches that aren't taken. A piece may use only names from the pieces
// before it.
Gpu::Program MakeProgram(std::string name, const std::string& head) {
    return {std::move(name), head + InstanceInputs + SurfaceLight + VertexLight + BodyVertexShader, head + SurfaceLight + BodyFragmentShader};
}

// Returns a program for one kind of body. With low quality each kind has its own program, because a software renderer executes all branches of a
// program for each pixel.
Gpu::Program& SimplifiedProgram(const Bodies::Batch& batch, bool isOnlyDepth) {
    // Filled on first use. Adding to an unordered_map doesn't move its elements, so returned
    // references and the pointers in _lit stay valid.
    static std::unordered_map<int, Gpu::Program> programs;
    // Packs the choice into one number: a sheet (2) with a texture in the colour pass gives 2 << 2
    // | 1 << 1 = 10.
    int look = static_cast<int>(batch.look), hasPicture = batch.texture ? 1 : 0, key = look << 2 | hasPicture << 1 | (isOnlyDepth ? 1 : 0);
    auto found = programs.find(key);
    if (found != programs.end()) return found->second;
    std::string head =
        fmt::format("const bool IsSimplified = true; const int look = {}, hasPicture = {}, isOnlyDepth = {};", look, hasPicture, isOnlyDepth ? 1 : 0);
    return programs.emplace(key, MakeProgram(fmt::format("simplified bodies {}", key), head)).first->second;
}

Gpu::Program& SimpleProgram(bool hasPicture) {
    auto make = [](bool hasPicture) {
        std::string head = fmt::format("const bool HasPicture = {};", hasPicture);
        return Gpu::Program(hasPicture ? "simple bodies with pictures" : "simple bodies",
                            head + InstanceInputs + SurfaceLight + VertexLight + SimpleVertexShader, head + SurfaceLight + SimpleFragmentShader);
    };
    static Gpu::Program plain = make(false), pictured = make(true);
    return hasPicture ? pictured : plain;
}

Gpu::Program& ProgramFor(const Bodies::Batch& batch, bool isOnlyDepth) {
    static Gpu::Program detailed =
        MakeProgram("bodies", "const bool IsSimplified = false; uniform int look; uniform int hasPicture; uniform int isOnlyDepth;");
    if (!IsSimplified()) return detailed;
    // The maximum width of meshes without a texture for the simple program. It calculates light only at the vertices, which would look wrong on a
    // wide floor.
    constexpr float Widest = 4;
    Vector3 size = batch.mesh->GetBounds().Size();
    // The simple program handles neither bubbles, sheets nor the depth pass. An untextured mesh of
    // 10 by 10 units gets SimplifiedProgram, which calculates its colours for each pixel; one of 1
    // by 1 unit gets the simple one.
    bool isSimple = batch.look == Bodies::Look::Solid && !isOnlyDepth && (batch.texture || std::max(size.x, size.z) < Widest);
    return isSimple ? SimpleProgram(batch.texture) : SimplifiedProgram(batch, isOnlyDepth);
}

// With low quality, tiles of the ground cast no shadows, because they could only darken their neighbours.
bool IsGround(const Bodies::Batch& batch) { return batch.mesh->GetBounds().max.y < 0.02f; }

// A sheet is flat, so both of its sides are visible.
bool HasInside(const Bodies::Batch& batch) { return batch.look != Bodies::Look::Sheet; }

Gpu::Program& ShadowProgram() {
    static Gpu::Program program("shadows", std::string(InstanceInputs) + ShadowVertexShader, "void main() {}");
    return program;
}

Vector3 ToVector(const Color& color) { return {color.r, color.g, color.b}; }

}  // namespace

// view and seen are kept as pointers, so they must live until DrawSolid and DrawClear are done.
// Clearing _lit makes Begin set the uniforms of each program again for this view. Without sunshine
// the shadow map isn't redrawn, which doesn't matter because Draw then sets shadowDarkness to 0.
void BodyDrawing::Prepare(const View& view, const Bodies::Seen& seen) {
    _view = &view;
    _seen = &seen;
    _lit.clear();
    _instances.Write(std::span(seen.instances).first(seen.count), true);
    const Sunlight& sun = Sunlight::Of(view.camera);
    if (!sun.Shines()) return;
    _shadow.Aim(view, sun);
    _shadow.Begin();
    Gpu::Program& program = ShadowProgram();
    program.Use();
    program.Set("toClip", _shadow.ToClip());
    // Only solid batches cast shadows. They include bodies outside the view, which Collect keeps
    // for this purpose.
    for (const Bodies::Batch& batch : seen.solid) {
        if (!batch.light.castsShadow || (IsSimplified() && IsGround(batch))) continue;
        // Skips the sides that look away from the sun. Unlike a camera, the shadow map isn't mirrored, so the front is the other side there.
        Gpu::DrawState{.depth = Gpu::Depth::TestAndWrite, .cull = HasInside(batch) ? Gpu::Cull::Front : Gpu::Cull::Nothing}.Apply();
        Draw(program, batch, SimplerShape(*batch.mesh));
    }
}

// Lights a program just once per view, because a GL program keeps its uniforms until they are set
// again. Use has to come first, as uniforms are set on the program in use. isOnlyDepth is set each
// time, because the detailed program serves both passes.
Gpu::Program& BodyDrawing::Begin(const Bodies::Batch& batch, bool isOnlyDepth) {
    Gpu::Program& program = ProgramFor(batch, isOnlyDepth);
    program.Use();
    if (std::ranges::find(_lit, &program) == _lit.end()) Light(*_lit.emplace_back(&program));
    program.Set("isOnlyDepth", isOnlyDepth ? 1 : 0);
    return program;
}

void BodyDrawing::Light(Gpu::Program& program) const {
    const Sunlight& sun = Sunlight::Of(_view->camera);
    program.Set("toClip", _view->projection * _view->toCamera);
    program.Set("eye", Vector3(glm::inverse(_view->toCamera)[3]));
    program.Set("toSun", -sun.Direction());
    program.Set("sunColor", sun.Shines() ? ToVector(sun.SunColor) : Vector3(0));
    program.Set("skyColor", ToVector(sun.SkyColor) * sun.Ambient);
    program.Set("groundColor", ToVector(sun.GroundColor) * sun.Ambient);
    // Wrapped each hour, because a float counts time in ever coarser steps; below 3600 they are at
    // most about 0.00024 seconds.
    program.Set("seconds", static_cast<float>(std::fmod(Time::Now(), 3600)));
    // Bodies fade into this colour. Without a background its alpha is 0, and they fade to nothing
    // instead; if the camera has no Target, the alpha is 1 and they keep their opacity.
    program.Set("background", _view->hasBackground ? _view->camera.Background().WithAlpha(_view->camera.Target() ? _view->camera.Background().a : 1)
                                                   : Color::Clear);
    // The shader fades nothing if the first component of FadeReach is 0 or less. The width stays
    // above 0 because smoothstep is undefined if its edges are equal.
    program.Set("fade", Vector4(sun.Center().x, sun.Center().z, sun.FadeReach));
    program.Set("fadeWidth", std::clamp(sun.FadeWidth, 0.01f, 1.0f));
    program.Set("toShadow", _shadow.ToClip());
    program.Set("shadowPixel", _shadow.UnitsPerPixel());
    program.Set("shadowSize", static_cast<float>(_shadow.Size()));
    program.Set("shadowUsed", static_cast<float>(_shadow.UsedSize()));
    program.Set("picture", 0);
    program.Set("shadows", 1);
    // Once per view is enough, since Draw binds the textures of the batches to unit 0.
    if (_shadow.Picture().IsAlive()) _shadow.Picture().Bind(1);
}

void BodyDrawing::Draw(Gpu::Program& program, const Bodies::Batch& batch) const {
    Draw(program, batch, IsSimplified() ? SimplerShape(*batch.mesh) : *batch.mesh);
}

void BodyDrawing::Draw(Gpu::Program& program, const Bodies::Batch& batch, const Mesh& shape) const {
    MeshOnGpu& mesh = MeshOnGpu::Of(shape);
    // OpenGL ES 3.0 has no draw call that starts at a later instance, so batch.first goes into the
    // attribute binding instead. At 64 bytes each, first = 10 means byte 640 of the buffer.
    mesh.Bind(_instances, sizeof(BodyInstance), InstanceAttributes, batch.first);
    program.Set("look", static_cast<int>(batch.look));
    program.Set("hasPicture", batch.texture ? 1 : 0);
    const Sunlight& sun = Sunlight::Of(_view->camera);
    // 0 makes the shaders use full sunlight, whatever the shadow map holds.
    program.Set("shadowDarkness", sun.Shines() && batch.light.receivesShadow ? sun.Shadow : 0);
    program.Set("isEven", batch.light.isEven ? 1 : 0);
    // Taken from the batch's mesh and not from shape, so that the edges of cooldown and fill stay
    // at the same height when a simpler shape is drawn.
    const Bounds& bounds = batch.mesh->GetBounds();
    program.Set("heights", Vector2(bounds.min.y, bounds.Size().y));
    if (batch.texture) batch.texture->OnGpu().Bind(0, batch.look == Bodies::Look::Solid);
    glDrawElementsInstanced(GL_TRIANGLES, mesh.IndexCount(), GL_UNSIGNED_INT, nullptr, static_cast<GLsizei>(batch.count));
}

void BodyDrawing::DrawSolid() {
    auto draw = [this](const Bodies::Batch& batch) {
        Gpu::DrawState{.depth = Gpu::Depth::TestAndWrite, .cull = HasInside(batch) ? Gpu::Cull::Back : Gpu::Cull::Nothing}.Apply();
        Draw(Begin(batch, false), batch);
    };
    // Draws the ground last, because the bodies on it hide much of it.
    for (bool isGround : {false, true}) {
        for (const Bodies::Batch& batch : _seen->solid) {
            if (IsGround(batch) == isGround) draw(batch);
        }
    }
}

// Keeps the order of Seen::clear, from far to near, which blending needs.
void BodyDrawing::DrawClear() {
    for (const Bodies::Batch& batch : _seen->clear) {
        // First draws only the depth, so that the inside of the bodies isn't visible. A single flat sheet has no inside.
        bool isSheet = batch.count == 1 && batch.mesh->GetBounds().Size().y == 0;
        // The depth pass adds a colour of 0, so the picture stays as it is. The depths of a whole
        // batch are written before its colours, so a body also hides those of its batch that lie
        // behind it.
        if (!isSheet) {
            Gpu::DrawState{.blend = Gpu::Blend::Add, .depth = Gpu::Depth::TestAndWrite, .cull = Gpu::Cull::Back}.Apply();
            Draw(Begin(batch, true), batch);
        }
        // After the depth pass, the nearest surfaces meet their own depth, so this needs a test
        // that accepts equal values, and the same shape in both passes. A single flat sheet
        // skipped that pass and writes its depth here.
        Gpu::DrawState{.blend = Gpu::Blend::Over, .depth = isSheet ? Gpu::Depth::TestAndWrite : Gpu::Depth::Test, .cull = Gpu::Cull::Back}.Apply();
        Draw(Begin(batch, false), batch);
    }
}

}  // namespace Engine
