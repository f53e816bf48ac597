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

// The canvases before a camera, or those that lie over the screen.
void Draw(const std::vector<Canvas*>& canvases, const Camera* camera, Gpu::Target& target, std::uint32_t layers) {
    auto isHere = [&](const Canvas* canvas) { return canvas->GetCamera() == camera; };
    for (Canvas* canvas : canvases) {
        if (isHere(canvas)) canvas->Painter().Prepare();
    }
    target.Begin();
    for (Canvas* canvas : canvases) {
        if (isHere(canvas)) canvas->Painter().Draw(target, layers);
    }
}

void Draw(const Camera& camera, const std::vector<Canvas*>& canvases, Gpu::Target& target, std::uint32_t layers, bool isOverlay = false) {
    Vector2 scale = target.Size() / (camera.Target() ? camera.Target()->Size() : Screen::Size());
    Rect pixels = camera.PixelRect();
    std::uint32_t seen = layers & camera.CullingMask();
    bool hasBackground = !isOverlay && camera.Clear() == CameraClear::SolidColor;
    DrawWorld({camera, target, {pixels.min * scale, pixels.size * scale}, camera.View(), camera.Projection(), seen, hasBackground});
    Draw(canvases, &camera, target, seen);
    if (isOverlay) return;
    for (const Camera* overlay : camera.Overlays()) {
        if (overlay->IsActiveAndEnabled()) Draw(*overlay, canvases, target, layers, true);
    }
}

bool IsOverlay(const Camera& camera) {
    return std::ranges::any_of(Camera::Active(), [&](const Camera* base) { return base->HasOverlay(camera); });
}

const std::vector<Canvas*>& Painted(bool isFilm) {
    Gpu::Device::Open();
    const std::vector<Canvas*>& canvases = CanvasOrder::Sorted();
    // Once more where the letters ran out of room meanwhile.
    for (int before = -1, tries = 0; before != GlyphAtlas::Generation() && tries < 3; ++tries) {
        before = GlyphAtlas::Generation();
        for (Canvas* canvas : canvases) canvas->Painter().Update(isFilm);
    }
    return canvases;
}

}  // namespace

void DrawCamera(const Camera& camera) {
    if (camera.Target()) Draw(camera, Painted(false), camera.Target()->Target(), ~0u);
}

void DrawScreen(Gpu::Target& target, std::uint32_t layers, bool isFilm) {
    const std::vector<Canvas*>& canvases = Painted(isFilm);
    for (const Camera* camera : Camera::Active()) {
        if (camera->Target() && !IsOverlay(*camera)) Draw(*camera, canvases, camera->Target()->Target(), ~0u);
    }
    target.Begin();
    target.Clear(Color::Black);
    for (const Camera* camera : Camera::Active()) {
        if (camera->DrawsOnScreen() && !IsOverlay(*camera)) Draw(*camera, canvases, target, layers);
    }
    Draw(canvases, nullptr, target, layers);
}

Surface TakeScreenshot() {
    Gpu::Target target;
    target.SetSize(Screen::Width(), Screen::Height());
    DrawScreen(target);
    return target.Read();
}

}  // namespace Engine
