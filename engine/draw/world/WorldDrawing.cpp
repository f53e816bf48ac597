/*
 * Draws what a camera sees, on one of two paths. If there are no bodies or sparks, sprites and
 * texts go straight to the view's target. Otherwise everything is drawn into a texture with depth,
 * in the order bodies, halos, sprites, sparks and texts, and Show then copies the picture to the
 * target. The textures and the collected lists are static and shared by all views, so views must
 * be drawn one after another.
 */
#include "engine/draw/world/WorldDrawing.h"

#include <GLES3/gl3.h>

#include "engine/Application.h"
#include "engine/draw/Camera.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/SpriteDrawing.h"
#include "engine/draw/SpriteRenderer.h"
#include "engine/draw/gpu/DrawState.h"
#include "engine/draw/gpu/Program.h"
#include "engine/draw/gpu/Target.h"
#include "engine/draw/world/Bodies.h"
#include "engine/draw/world/BodyDrawing.h"
#include "engine/draw/world/SparkDrawing.h"
#include "engine/draw/world/SunShadow.h"
#include "engine/draw/world/TextDrawing.h"

namespace Engine {

namespace {

// The textures in which views are drawn, with depth and smooth edges. There is one for each size in use. With low quality, they are smaller than the
// screen and have rough edges.
class ViewTextures {
public:
    Gpu::Target& Get(Vector2 size) {
        constexpr float ReducedScale = 0.6f;
        bool isReduced = Application::QualityLevel < 1;
        // The number of samples depends on the quality, so a change makes all existing textures
        // useless.
        if (std::exchange(_isReduced, isReduced) != isReduced) _textures.clear();
        if (isReduced) size *= ReducedScale;
        // Rounds to whole pixels, but at least 1. With low quality, 1000 by 500 becomes 600 by
        // 300.
        auto width = std::max(static_cast<int>(size.x + 0.5f), 1), height = std::max(static_cast<int>(size.y + 0.5f), 1);
        for (auto texture = _textures.begin(); texture != _textures.end(); ++texture) {
            if ((*texture)->Width() != width || (*texture)->Height() != height) continue;
            // Moves the match to the front and keeps the order of the others: A, B, C becomes C,
            // A, B if C matches. The iterator then points to another texture, so the front is
            // returned.
            std::rotate(_textures.begin(), texture, texture + 1);
            return *_textures.front();
        }
        constexpr std::size_t MaxTextures = 3;
        // The last texture is the one that has been unused for the longest time.
        if (_textures.size() == MaxTextures) _textures.pop_back();
        _textures.insert(_textures.begin(), std::make_unique<Gpu::Target>(Gpu::TargetOptions{.depth = true, .samples = isReduced ? 1 : 4}));
        _textures.front()->SetSize(width, height);
        return *_textures.front();
    }

private:
    std::vector<std::unique_ptr<Gpu::Target>> _textures;  // the textures, the one that was used last first
    bool _isReduced = false;
};

// Copies a finished picture to the view's part of its target.
void Show(const Gpu::Texture& picture, const View& view) {
    // Needs no vertex data: the numbers 0 to 3 give the corners (0, 0), (1, 0), (0, 1) and (1, 1),
    // which are stretched to the whole view.
    static Gpu::Program program(
        "a finished picture", "out vec2 uv; void main() { uv = vec2(gl_VertexID & 1, gl_VertexID >> 1); gl_Position = vec4(uv * 2.0 - 1.0, 0, 1); }",
        "uniform sampler2D picture; in vec2 uv; out vec4 color; void main() { color = texture(picture, uv); }");
    static Gpu::VertexArray noVertices;
    view.Begin();
    noVertices.Bind();
    program.Use();
    program.Set("picture", 0);
    picture.Bind(0);
    // Without a background, the picture is blended, so that what the target already shows stays
    // visible around the objects.
    Gpu::DrawState{.blend = view.hasBackground ? Gpu::Blend::None : Gpu::Blend::Over}.Apply();
    glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
}

}  // namespace

void DrawWorld(const View& view) {
    static ViewTextures viewTextures;
    static Bodies::Seen bodies;
    static Sparks::Seen sparks;
    Bodies::Collect(view, Sunlight::Of(view.camera).Direction(), bodies);
    // The screen is always opaque. A texture may have a transparent background.
    Color background = view.camera.Target() ? view.camera.Background() : view.camera.Background().WithAlpha(1);
    Sparks::Collect(view, sparks);
    if (bodies.count == 0 && sparks.IsEmpty()) {
        view.Begin();
        if (view.hasBackground) view.target.Clear(background);
        DrawSprites(view);
        return DrawTexts(view);
    }

    Gpu::Target& texture = viewTextures.Get(view.pixels.size);
    // Has the same camera and matrices, but its pixels start at the corner of the texture and have
    // its size, which may be smaller than the view.
    View textureView{view.camera, texture, {{0, 0}, texture.Size()}, view.toCamera, view.projection, view.layers, view.hasBackground};
    static BodyDrawing drawing;
    drawing.Prepare(textureView, bodies);
    textureView.Begin();
    texture.Clear(view.hasBackground ? background : Color::Clear);
    drawing.DrawSolid();
    drawing.DrawClear();
    static SparkDrawing sparkDrawing;
    sparkDrawing.DrawHalos(textureView, bodies.halos);
    DrawSprites(textureView);
    sparkDrawing.Draw(textureView, sparks);
    DrawTexts(textureView);
    Show(texture.Picture(), view);
}

}  // namespace Engine
