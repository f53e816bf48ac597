#include "engine/ui/ScreenDrawing.h"

#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/world/WorldDrawing.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/CanvasPainter.h"

namespace Engine {

namespace {

void Draw(const Camera& camera, Gpu::Target& target, std::uint32_t layers) {
    Vector2 whole = camera.Target() ? camera.Target()->Size() : Screen::Size();
    Rect pixels = camera.PixelRect();
    Vector2 scale = target.Size() / whole;
    DrawWorld({camera, target, {pixels.min * scale, pixels.size * scale}, camera.View(), camera.Projection(), layers & camera.CullingMask()});
}

}  // namespace

void DrawCamera(const Camera& camera, Gpu::Target* target) {
    Gpu::Device::Open();
    if (!target && !camera.Target()) return;
    Draw(camera, target ? *target : camera.Target()->Target(), ~0u);
}

void DrawScreen(Gpu::Target& target, std::uint32_t layers) {
    Gpu::Device::Open();
    std::vector<Camera*> cameras = Camera::Active();
    for (const Camera* camera : cameras) {
        if (camera->Target()) Draw(*camera, camera->Target()->Target(), ~0u);
    }
    target.Begin();
    target.Clear(Color::Black);
    for (const Camera* camera : cameras) {
        if (!camera->Target()) Draw(*camera, target, layers);
    }
}

Surface TakeScreenshot() {
    Gpu::Target target;
    target.SetSize(Screen::Width(), Screen::Height());
    DrawScreen(target);
    Surface surface = target.Read();
    CanvasPainter(surface).PaintCanvases();
    return surface;
}

}  // namespace Engine
