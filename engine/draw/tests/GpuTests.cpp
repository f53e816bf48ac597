/*
 * Draws with the GPU classes and reads the pixels back, and checks the error text of a faulty
 * shader. One picture keeps its buffer, vertex array, program and texture while the device is
 * closed and opened around each drawing, so they all have to work again in a new context.
 */
#include "engine/draw/RenderTexture.h"
#include "engine/draw/gpu/Buffer.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/gpu/Program.h"

#include <GLES3/gl3.h>
#include <gtest/gtest.h>

namespace Engine::Gpu {
namespace {

// Draws a picture over the left half of a target. Creates each resource again if it was lost.
struct HalfPicture {
    void Draw(Target& target) {
        target.Begin();
        target.Clear({0, 0, 1, 1});
        // The strip spans x from -1 to 0, which is columns 0 and 1 of a target 4 pixels wide.
        if (!corners.IsAlive()) corners.Write(std::vector<Vector2>{{-1, -1}, {-1, 1}, {0, -1}, {0, 1}});
        if (array.Bind()) array.Read(corners, sizeof(Vector2), std::array{Attribute{0, 2, 0}});
        program.Use();
        picture.OnGpu().Bind(0);
        DrawState{.blend = Blend::Over}.Apply();
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }

    Engine::Texture& picture = Engine::Texture::Create(1, 2);
    Buffer corners;
    VertexArray array;
    Program program{"half",
                    "layout(location = 0) in vec2 corner; out vec2 uv; void main() { uv = corner * 0.5 + 0.5; gl_Position = vec4(corner, 0, 1); }",
                    "uniform sampler2D picture; in vec2 uv; out vec4 color; void main() { color = texture(picture, uv); }"};
};

TEST(Gpu, DrawsTheSameAfterContextLoss) {
    HalfPicture half;
    half.picture.EditSurface().Pixels() = {0xffff0000, 0x80008000};  // the upper pixel comes first
    for (int samples : {1, 4}) {
        Target target({.depth = true, .samples = samples});
        target.SetSize(4, 8);
        for (int context = 0; context < 3; ++context) {
            Device::Open();
            half.Draw(target);
            Surface seen = target.Read();
            EXPECT_EQ(seen.Row(0)[0], 0xffff0000) << samples << context;
            // Colors are premultiplied: green 0x80 arrives unchanged, and blue shines through with
            // 1 - 0x80/255. The mask leaves out blue, which depends on rounding.
            EXPECT_EQ(seen.Row(7)[0] & 0xffffff00, 0xff008000) << samples << context;
            EXPECT_EQ(seen.Row(7)[3], 0xff0000ff) << samples << context;
            Device::Close();
        }
    }
}

TEST(Gpu, ReportsShaderCompileErrors) {
    Device::Open();
    // The constructor is outside the try block, so the compile error has to come from Use().
    Program program("broken", "void main() { gl_Position = vec4(0); }", "out vec4 color; void main() { color = missing; }");
    try {
        program.Use();
        FAIL();
    } catch (const std::runtime_error& error) {
        EXPECT_NE(std::string(error.what()).find("missing"), std::string::npos) << error.what();
    }
}

}  // namespace
}  // namespace Engine::Gpu
