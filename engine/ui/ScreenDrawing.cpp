#include "engine/ui/ScreenDrawing.h"

#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/world/WorldDrawing.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/CanvasPainter.h"

namespace Engine {

namespace {

// A camera with the canvases before it, or the canvases over the screen by themselves.
void Draw(const Camera* camera, const std::vector<Canvas*>& canvases, Gpu::Target& target, std::uint32_t layers) {
    if (camera) {
        Vector2 scale = target.Size() / (camera->Target() ? camera->Target()->Size() : Screen::Size());
        Rect pixels = camera->PixelRect();
        layers &= camera->CullingMask();
        DrawWorld({*camera, target, {pixels.min * scale, pixels.size * scale}, camera->View(), camera->Projection(), layers});
    }
    for (Canvas* canvas : canvases) {
        if (canvas->GetCamera() == camera) canvas->Painter().Prepare(target.Size());
    }
    target.Begin();
    for (Canvas* canvas : canvases) {
        if (canvas->GetCamera() == camera) canvas->Painter().Draw(target, layers);
    }
}

std::vector<Canvas*> Painted(bool isFilm) {
    Gpu::Device::Open();
    std::vector<Canvas*> canvases = CanvasOrder::Sorted();
    // Once more where the letters ran out of room meanwhile.
    for (int before = -1, tries = 0; before != GlyphAtlas::Generation() && tries < 3; ++tries) {
        before = GlyphAtlas::Generation();
        for (Canvas* canvas : canvases) canvas->Painter().Update(isFilm);
    }
    return canvases;
}

}  // namespace

void DrawCamera(const Camera& camera) {
    if (camera.Target()) Draw(&camera, Painted(false), camera.Target()->Target(), ~0u);
}

void DrawScreen(Gpu::Target& target, std::uint32_t layers, bool isFilm) {
    std::vector<Canvas*> canvases = Painted(isFilm);
    std::vector<Camera*> cameras = Camera::Active();
    for (const Camera* camera : cameras) {
        if (camera->Target()) Draw(camera, canvases, camera->Target()->Target(), ~0u);
    }
    target.Begin();
    target.Clear(Color::Black);
    for (const Camera* camera : cameras) {
        if (!camera->Target()) Draw(camera, canvases, target, layers);
    }
    Draw(nullptr, canvases, target, layers);
}

Surface TakeScreenshot() {
    Gpu::Target target;
    target.SetSize(Screen::Width(), Screen::Height());
    DrawScreen(target);
    return target.Read();
}

}  // namespace Engine
