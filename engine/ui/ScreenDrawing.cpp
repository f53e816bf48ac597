#include "engine/ui/ScreenDrawing.h"

#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/draw/Camera.h"
#include "engine/draw/GlyphAtlas.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/world/WorldDrawing.h"
#include "engine/objects/StageObject.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/CanvasPainter.h"

namespace Engine {

namespace {

// The painted canvases of all cameras and of the screen, or those of one camera and its overlay cameras. They are painted again if the glyph texture has
// changed.
class Interface {
public:
    explicit Interface(bool isVideo, const Camera* only = nullptr) : _canvases(CanvasOrder::Sorted()), _isVideo(isVideo) {
        if (only) {
            std::erase_if(_canvases, [&](const Canvas* canvas) {
                const Camera* camera = canvas->GetCamera();
                return camera != only && !(camera && only->HasOverlay(*camera));
            });
        }
        Gpu::Device::Open();
        Paint();
    }

    // Skips canvases behind one that covers the whole screen, such as the backdrop of a window. Then collects what is visible in front of it.
    void SkipCoveredCanvases() {
        for (std::size_t i = 0; i < _canvases.size(); ++i) {
            if (_canvases[i]->GetCamera() || !CanvasPainter::Of(*_canvases[i]).CoversScreen()) continue;
            _isCovered = true;
            _firstVisible = i;
        }
        if (!_isCovered) return;
        for (std::size_t i = 0; i < _canvases.size(); ++i) {
            const Camera* camera = _canvases[i]->GetCamera();
            if (camera ? camera->DrawsOnScreen() : i < _firstVisible) continue;
            const CanvasPainter& painter = CanvasPainter::Of(*_canvases[i]);
            _versions.push_back(painter.Version());
            painter.AddTextures(_textures);
        }
    }
    bool IsCovered() const { return _isCovered; }
    // Returns false if the texture of the camera isn't visible.
    bool Needs(const Camera& camera) const { return !_isCovered || std::ranges::count(_textures, camera.Target()) > 0; }
    // Returns an empty state if the world is visible, because it changes all the time.
    ScreenState State() const {
        if (!_isCovered) return {};
        ScreenState state = _versions;
        for (const Texture* texture : _textures) state.push_back(texture ? texture->Version() : 0);
        state.push_back(Gpu::Device::Generation());
        state.push_back(static_cast<std::uint64_t>(Time::UnscaledNow() * 2));  // so that at least two frames per second are drawn
        return state;
    }

    // Draws the canvases of a camera, or those over the whole screen if camera is null.
    void Draw(const Camera* camera, Gpu::Target& target, std::uint32_t layers) {
        if (_glyphGeneration != GlyphAtlas::Generation()) Paint();  // texts in the world have cleared the glyph texture
        auto belongsToCamera = [&](const Canvas* canvas) { return canvas->GetCamera() == camera; };
        std::span<Canvas* const> canvases = std::span(_canvases).subspan(camera ? 0 : _firstVisible);
        for (Canvas* canvas : canvases) {
            if (belongsToCamera(canvas)) CanvasPainter::Of(*canvas).Prepare();
        }
        target.Begin();
        for (Canvas* canvas : canvases) {
            if (belongsToCamera(canvas)) CanvasPainter::Of(*canvas).Draw(target, layers);
        }
    }

private:
    void Paint() {
        // Repeats the painting if the glyph texture was cleared meanwhile.
        for (int paintedGeneration = -1, tries = 0; paintedGeneration != GlyphAtlas::Generation() && tries < 3; ++tries) {
            paintedGeneration = GlyphAtlas::Generation();
            for (Canvas* canvas : _canvases) CanvasPainter::Of(*canvas).Update(_isVideo);
        }
        _glyphGeneration = GlyphAtlas::Generation();
    }

    std::vector<Canvas*> _canvases;
    bool _isVideo;
    int _glyphGeneration = 0;
    bool _isCovered = false;
    std::size_t _firstVisible = 0;  // the index of the first visible canvas over the screen
    // The versions and textures of all canvases that are visible although the world is covered.
    std::vector<std::uint64_t> _versions;
    std::vector<const Texture*> _textures;
};

void Draw(const Camera& camera, Interface& interface, Gpu::Target& target, std::uint32_t layers, bool isOverlay = false) {
    Vector2 scale = target.Size() / (camera.Target() ? camera.Target()->Size() : Screen::Size());
    Rect pixels = camera.PixelRect();
    std::uint32_t visibleLayers = layers & camera.CullingMask();
    bool hasBackground = !isOverlay && camera.Clear() == CameraClear::SolidColor;
    DrawWorld({camera, target, {pixels.min * scale, pixels.size * scale}, camera.View(), camera.Projection(), visibleLayers, hasBackground});
    interface.Draw(&camera, target, visibleLayers);
    if (isOverlay) return;
    for (const Camera* overlay : camera.Overlays()) {
        if (overlay->IsActiveAndEnabled() && !overlay->IsAlwaysBase()) Draw(*overlay, interface, target, layers, true);
    }
}

bool IsOverlay(const Camera& camera) {
    return !camera.IsAlwaysBase() && std::ranges::any_of(Camera::Active(), [&](const Camera* base) { return base->HasOverlay(camera); });
}

}  // namespace

void DrawCamera(const Camera& camera) {
    if (!camera.Target()) return;
    Interface interface(false, &camera);
    Draw(camera, interface, camera.Target()->Target(), ~0u);
}

bool DrawScreen(Gpu::Target& target, std::uint32_t layers, PictureUse use, ScreenState* shown) {
    Texture::SkipUndecoded skipping(use == PictureUse::Video);
    Interface interface(use == PictureUse::Video);
    if (layers == ~0u) interface.SkipCoveredCanvases();
    for (const Camera* camera : Camera::Active()) {
        if (!camera->Target() || IsOverlay(*camera)) continue;
        Gpu::Target& target = camera->Target()->Target();
        // The first picture is always drawn. Behind the loading screen, this also compiles shaders, which would delay a visible frame.
        bool isNeeded = use != PictureUse::Backdrop && interface.Needs(*camera);
        if (isNeeded || !target.IsAlive()) Draw(*camera, interface, target, ~0u);
    }
    ScreenState state = shown ? interface.State() : ScreenState();
    if (!state.empty() && state == *shown) return false;
    target.ClearAtBegin(Color::Black);
    for (const Camera* camera : Camera::Active()) {
        bool isSeen = layers >> camera->GetObject().Layer() & 1;
        if (isSeen && camera->DrawsOnScreen() && !IsOverlay(*camera) && !interface.IsCovered()) Draw(*camera, interface, target, layers);
    }
    interface.Draw(nullptr, target, layers);
    if (shown) *shown = std::move(state);
    return true;
}

Surface TakeScreenshot() {
    Gpu::Target target;
    target.SetSize(Screen::Width(), Screen::Height());
    DrawScreen(target);
    return target.Read();
}

}  // namespace Engine
