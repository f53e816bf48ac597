/*
 * Draws each spark and band as one instance of a four-vertex strip, whose corners the vertex
 * shaders work out from gl_VertexID, so the buffers hold one record per particle or band. Draw
 * handles the bands first and then the sparks, while DrawHalos wraps its list in a single batch
 * without a texture; both end in DrawSparks. SetUp gives either program the same camera, fade and
 * blend state, and must run before the settings of a batch, because it resets hasPicture. Both
 * programs share one fragment shader.
 */
#include "engine/draw/world/SparkDrawing.h"

#include <GLES3/gl3.h>

#include "engine/draw/Texture.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/gpu/Program.h"
#include "engine/draw/world/Sunlight.h"

namespace Engine {

namespace {

using Gpu::Attribute;

// The locations must match the layout numbers in SparkShader. The first two entries read four
// floats from a three-part vector, so size must directly follow place in Spark, and angle must
// follow along.
constexpr Attribute SparkAttributes[] = {
    {0, 4, offsetof(Spark, place)},
    {1, 4, offsetof(Spark, along)},
    {2, 4, offsetof(Spark, color), Attribute::Kind::Part},
    {3, 2, offsetof(Spark, shine), Attribute::Kind::Part},
};
// One record holds both ends of a band, each with its own side vector, so that neighbouring bands
// can share the edge where they meet.
constexpr Attribute BandAttributes[] = {
    {0, 3, offsetof(Band, from)},
    {1, 3, offsetof(Band, fromSide)},
    {2, 3, offsetof(Band, to)},
    {3, 3, offsetof(Band, toSide)},
    {4, 4, offsetof(Band, fromColor), Attribute::Kind::Part},
    {5, 4, offsetof(Band, toColor), Attribute::Kind::Part},
    {6, 1, offsetof(Band, shine), Attribute::Kind::Part},
};

// The fade follows a rounded square rather than a circle, because the offsets are squared before
// their length is taken. With a fadeWidth of 0.5, a point halfway along one axis gives 0.25 and is
// fully visible; at the full reach it gives 1 and is gone.
constexpr const char* Common = R"(
uniform mat4 toClip;
uniform vec3 eye;
uniform vec4 fade;
uniform float fadeWidth;
out vec2 corner;           // from -1 to 1
out vec4 color;
out float light;           // how much the particle glows
out float heart;           // 1: the middle of a glowing particle is white

// Returns 1 near the centre of the world, and 0 where it has faded out.
float VisibleShare(vec3 worldPosition) {
    if (fade.z <= 0.0) return 1.0;
    vec2 offset = abs(worldPosition.xz - fade.xy) / fade.zw;
    return 1.0 - smoothstep(1.0 - fadeWidth, 1.0, length(offset * offset));
}
)";

// A stretched spark ignores its angle. Its half length is the length of along plus the radius:
// with a length of 2 and a size of 1, it reaches 2.5 to both sides of its position. The lower
// limit of 1e-6 prevents a division by zero when the flight points straight at the eye.
constexpr const char* SparkShader = R"(
layout(location = 0) in vec4 positionAndSize;
layout(location = 1) in vec4 alongAndAngle;
layout(location = 2) in vec4 sparkColor;
layout(location = 3) in vec2 shine;
uniform vec3 right;
uniform vec3 up;

void main() {
    corner = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0 - 1.0;
    vec3 worldPosition = positionAndSize.xyz, along = alongAndAngle.xyz;
    float radius = positionAndSize.w * 0.5, angle = radians(alongAndAngle.w);
    vec3 x = (right * cos(angle) + up * sin(angle)) * radius, y = (up * cos(angle) - right * sin(angle)) * radius;
    float length2 = dot(along, along);
    if (length2 > 0.0) {
        vec3 side = cross(along, eye - worldPosition);
        x = side / max(length(side), 1e-6) * radius;
        y = along * (1.0 + radius * inversesqrt(length2));
    }
    color = sparkColor * vec4(1, 1, 1, VisibleShare(worldPosition));
    light = shine.x;
    heart = 1.0 - step(0.5, shine.y);
    gl_Position = toClip * vec4(worldPosition + x * corner.x + y * corner.y, 1);
}
)";

// Vertices 0 and 1 lie at the start of the band, 2 and 3 at its end. The second coordinate of
// corner stays 0, so a band fades towards its sides but not towards its ends, where the next one
// continues.
constexpr const char* BandShader = R"(
layout(location = 0) in vec3 from;
layout(location = 1) in vec3 fromSide;
layout(location = 2) in vec3 to;
layout(location = 3) in vec3 toSide;
layout(location = 4) in vec4 fromColor;
layout(location = 5) in vec4 toColor;
layout(location = 6) in float shine;

void main() {
    bool isEnd = (gl_VertexID >> 1) == 1;
    corner = vec2(float(gl_VertexID & 1) * 2.0 - 1.0, 0);
    vec3 worldPosition = isEnd ? to + toSide * corner.x : from + fromSide * corner.x;
    color = (isEnd ? toColor : fromColor) * vec4(1, 1, 1, VisibleShare(worldPosition));
    light = shine;
    heart = 1.0;
    gl_Position = toClip * vec4(worldPosition, 1);
}
)";

// Glowing particles are added to the background and are white in their middle. Faint ones, such as mist, have no edge.
constexpr const char* ColorShader = R"(
uniform sampler2D picture;
uniform int hasPicture;
in vec2 corner;
in vec4 color;
in float light;
in float heart;
out vec4 result;

void main() {
    if (hasPicture != 0) {
        vec4 texel = texture(picture, corner * 0.5 + 0.5);
        result = texel * vec4(color.rgb, 1) * color.a;
    } else {
        float inside = max(1.0 - length(corner), 0.0);
        float solid = mix(smoothstep(0.0, mix(1.0, 0.35, color.a), inside), inside * inside, light) * color.a;
        result = vec4(color.rgb * solid + vec3(light * heart * smoothstep(0.45, 1.0, inside) * color.a * 0.8), solid);
    }
    result.a *= 1.0 - light;
}
)";

// The program is created at the first call, thus while drawing, and then kept. Common comes first,
// because GLSL needs VisibleShare to be declared before main uses it.
Gpu::Program& SparkProgram() {
    static Gpu::Program program("sparks", std::string(Common) + SparkShader, ColorShader);
    return program;
}
Gpu::Program& BandProgram() {
    static Gpu::Program program("lines", std::string(Common) + BandShader, ColorShader);
    return program;
}

void SetUp(Gpu::Program& program, const View& view) {
    const Sunlight& sun = Sunlight::Of(view.camera);
    // The columns of the inverse are the camera's axes and position in the world: 0 points right,
    // 1 points up and 3 is the eye.
    Matrix4 fromCamera = glm::inverse(view.toCamera);
    program.Use();
    program.Set("toClip", view.projection * view.toCamera);
    program.Set("eye", Vector3(fromCamera[3]));
    program.Set("right", Vector3(fromCamera[0]));
    program.Set("up", Vector3(fromCamera[1]));
    program.Set("fade", Vector4(sun.Center().x, sun.Center().z, sun.FadeReach));
    // The lower limit keeps the two edges of smoothstep apart, since its result is undefined if
    // they are equal.
    program.Set("fadeWidth", std::clamp(sun.FadeWidth, 0.01f, 1.0f));
    program.Set("picture", 0);
    program.Set("hasPicture", 0);
    // One blend state serves both kinds of particles: the shader multiplies colours by their
    // opacity and lowers the alpha of glowing ones to 0, so that they cover nothing.
    Gpu::DrawState{.blend = Gpu::Blend::Over, .depth = Gpu::Depth::Test}.Apply();
}

}  // namespace

void SparkDrawing::DrawHalos(const View& view, const std::vector<Spark>& halos) {
    Sparks::Batch batch{nullptr, 0, halos.size()};
    DrawSparks(view, halos, {&batch, 1});
}

// Sparks come after the bands and therefore blend over them.
void SparkDrawing::Draw(const View& view, const Sparks::Seen& seen) {
    if (!seen.bands.empty()) {
        _bands.Write(seen.bands, true);
        SetUp(BandProgram(), view);
        _bandArray.Bind();
        _bandArray.Read(_bands, sizeof(Band), BandAttributes, true);
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(seen.bands.size()));
    }
    // The list can be longer than count, because it keeps its size between views. What follows
    // count is left over and must not be drawn.
    DrawSparks(view, std::span(seen.sparks).first(seen.count), seen.batches);
}

// Uploads all sparks once, then draws them batch by batch. The ranges of the batches refer to
// positions in this list.
void SparkDrawing::DrawSparks(const View& view, std::span<const Spark> sparks, std::span<const Sparks::Batch> batches) {
    if (sparks.empty()) return;
    _sparks.Write(sparks, true);
    Gpu::Program& program = SparkProgram();
    SetUp(program, view);
    _sparkArray.Bind();
    for (const Sparks::Batch& batch : batches) {
        // OpenGL ES 3.0 can't start an instanced draw at a later instance, so the attributes are
        // pointed at the first spark of each batch instead.
        _sparkArray.Read(_sparks, sizeof(Spark), SparkAttributes, true, batch.first);
        // This is set for every batch, because the value of the previous one would otherwise
        // remain. Unit 0 is the one that SetUp assigned to picture.
        program.Set("hasPicture", batch.texture ? 1 : 0);
        if (batch.texture) batch.texture->OnGpu().Bind(0);
        glDrawArraysInstanced(GL_TRIANGLE_STRIP, 0, 4, static_cast<GLsizei>(batch.count));
    }
}

}  // namespace Engine
