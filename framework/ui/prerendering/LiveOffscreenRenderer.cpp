#include "framework/ui/prerendering/LiveOffscreenRenderer.h"

#include "engine/draw/Camera.h"
#include "engine/draw/RenderTexture.h"
#include "engine/math/Bounds.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RawImage.h"
#include "framework/ui/prerendering/Framing.h"

namespace Orvo::Render {

using Engine::Vector3;

namespace {

// Reduces the corners to the widest ones at each height. They are enough because the content rotates around its vertical axis, and a model can have
// 100,000 corners.
std::vector<Vector3> WidestAtEachHeight(const std::vector<Vector3>& corners, const Vector3& middle) {
    Engine::Bounds bounds;
    for (const Vector3& corner : corners) bounds.Grow(corner);
    if (bounds.IsEmpty()) return {};
    struct Slice {
        float radius = 0, height = 0;
    };
    std::array<Slice, 64> slices;
    float slicesPerUnit = static_cast<float>(slices.size() - 1) / std::max(bounds.max.y - bounds.min.y, 1e-6f);
    for (const Vector3& corner : corners) {
        Slice& slice = slices[static_cast<std::size_t>((corner.y - bounds.min.y) * slicesPerUnit)];
        float radius = std::hypot(corner.x - middle.x, corner.z - middle.z);
        if (radius > slice.radius) slice = {radius, corner.y};
    }
    std::vector<Vector3> widestCorners{{middle.x, bounds.min.y, middle.z}, {middle.x, bounds.max.y, middle.z}};
    for (const auto& [radius, height] : slices) {
        if (radius <= 0) continue;
        for (Vector3 offset : {Vector3(radius, 0, 0), Vector3(-radius, 0, 0), Vector3(0, 0, radius), Vector3(0, 0, -radius)}) {
            widestCorners.push_back(Vector3(middle.x, height, middle.z) + offset);
        }
    }
    return widestCorners;
}

// Returns a position far below the world, and far from all other contents that are rendered at the same time.
Vector3 PlaceFor(Engine::StageObject& content) {
    static std::vector<Engine::Ref<Engine::StageObject>> objects;
    auto found = std::ranges::find_if(objects, [](const auto& other) { return !other || !other->IsActive(); });
    if (found == objects.end()) found = objects.emplace(found);
    *found = &content;
    return {0, -500.0f * static_cast<float>(found - objects.begin() + 1), 0};
}

}  // namespace

// Returns the size of the image on the screen, in pixels. Ignores its scale, because animations change it.
static glm::ivec2 SizeOf(const Engine::RawImage& image) {
    const Engine::Canvas* canvas = Engine::Canvas::Of(image.GetObject());
    return glm::max(glm::round(image.GetRectTransform().GetRect().size * (canvas ? canvas->ScaleFactor() : 1)), 1.f);
}

void LiveOffscreenRenderer::OnShow() {
    AViewBehaviour::OnShow();
    Initialize();
}

void LiveOffscreenRenderer::OnHide() {
    Terminate();
    AViewBehaviour::OnHide();
}

void LiveOffscreenRenderer::OnDestroy() {
    Terminate();
    Engine::Destroy(_contentRoot.Get());
    AViewBehaviour::OnDestroy();
}

void LiveOffscreenRenderer::SetOutputImage(Engine::RawImage* image) {
    Terminate();
    _outputImage = image;
    if (IsVisible()) Initialize();
}

void LiveOffscreenRenderer::Initialize() {
    if (_renderTexture || !_outputImage || !_renderCamera || !_contentRoot) return;
    // A layout may set the size of the image later. OnFrame then changes the size of the texture.
    glm::ivec2 size = SizeOf(*_outputImage);
    _renderTexture = &Engine::RenderTexture::Create(size.x, size.y, {}, "live");
    _outputImage->SetTexture(_renderTexture.Get());

    _contentRoot->SetParent(nullptr, false);
    _contentRoot->GetTransform().SetPosition(PlaceFor(*_contentRoot));
    _contentRoot->SetActive(true);
    _renderCamera->SetOnlyScene(_contentRoot->GetScene());
    _renderCamera->SetTarget(_renderTexture.Get());
    _renderCamera->SetEnabled(true);
    _shownContent = 0;
    OnFrame();
}

void LiveOffscreenRenderer::OnFrame() {
    if (!_renderTexture || !_contentRoot || !_renderCamera || !_outputImage) return;
    // The size of the image changes if the device is rotated or unfolded.
    glm::ivec2 size = SizeOf(*_outputImage);
    if (size != glm::ivec2(_renderTexture->Size())) {
        _renderTexture->SetSize(size.x, size.y);
        _shownContent = 0;
    }
    if (std::exchange(_shownContent, _contentRoot->TreeChangeCount()) == _contentRoot->TreeChangeCount()) return;
    ScaleToFitCamera(*_renderCamera, WidestAtEachHeight(CornersOf(*_contentRoot), _contentRoot->GetTransform().Position()), _padding);
}

void LiveOffscreenRenderer::Terminate() {
    if (!_renderTexture) return;
    if (_outputImage) _outputImage->SetTexture(nullptr);
    if (_renderCamera) _renderCamera->SetEnabled(false);  // without its texture, it would draw on the screen
    if (_contentRoot) _contentRoot->SetActive(false);
    Engine::Destroy(_renderTexture.Get());
    _renderTexture = nullptr;
}

void LiveOffscreenRenderer::Describe(Engine::TypeBuilder<LiveOffscreenRenderer>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&LiveOffscreenRenderer::_outputImage>().Needed();
    type.Field<&LiveOffscreenRenderer::_renderCamera>().Needed();
    type.Field<&LiveOffscreenRenderer::_contentRoot>().Needed();
    type.Field<&LiveOffscreenRenderer::_padding>();
}

}  // namespace Orvo::Render
