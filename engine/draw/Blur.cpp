/*
 * Blurs a picture in place with two draws, first along its rows into a temporary target and then
 * along its columns back into the picture. Each pass reads 2 * neighbours + 1 texels per pixel,
 * whereas a single pass over the whole square would need the square of that number.
 */
#include "engine/draw/Blur.h"

#include <GLES3/gl3.h>

#include "engine/draw/gpu/Buffer.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/gpu/Program.h"

namespace Engine {

namespace {

// A triangle that covers the whole target.
constexpr const char* BlurVertexShader = R"(
out vec2 uv;
void main() {
    uv = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    gl_Position = vec4(uv * 2.0 - 1.0, 0, 1);
}
)";

// Dividing by the sum of the weights keeps the brightness. With one neighbour the weights are
// 0.47, 1 and 0.47, so the centre counts for about 51%.
constexpr const char* BlurFragmentShader = R"(
uniform sampler2D picture;
uniform vec2 pixelStep;
uniform int neighbours;
in vec2 uv;
out vec4 result;
void main() {
    vec4 sum = vec4(0);
    float weights = 0.0;
    for (int i = -neighbours; i <= neighbours; ++i) {
        float offset = float(i) / float(neighbours + 1), weight = exp(-3.0 * offset * offset);
        sum += textureLod(picture, uv + pixelStep * float(i), 0.0) * weight;
        weights += weight;
    }
    result = sum / weights;
}
)";

}  // namespace

void Blur(Gpu::Target& picture, int neighbours, float distance) {
    static Gpu::Program program("blurring", BlurVertexShader, BlurFragmentShader);
    static Gpu::VertexArray noVertices;
    Gpu::Target halfBlurred;
    halfBlurred.SetSize(picture.Width(), picture.Height());
    auto blurAlong = [&](Gpu::Target& from, Gpu::Target& to, const Vector2& offset) {
        const Gpu::Texture& source = from.Picture();
        to.Begin();
        source.Bind(0);
        noVertices.Bind();
        program.Use();
        program.Set("picture", 0);
        program.Set("neighbours", neighbours);
        // Converts pixels to texture coordinates: 2 pixels of a picture 400 wide are 0.005.
        program.Set("pixelStep", offset / picture.Size());
        Gpu::DrawState().Apply();
        // The three vertex numbers give the corners (-1, -1), (3, -1) and (-1, 3), which enclose
        // the whole target.
        glDrawArrays(GL_TRIANGLES, 0, 3);
    };
    blurAlong(picture, halfBlurred, {distance, 0});
    blurAlong(halfBlurred, picture, {0, distance});
}

}  // namespace Engine
