/*
 * Keeps the rectangle of root canvases matched to the screen or to their camera, and works out the
 * order in which canvases are drawn. Camera, pixel rectangle and scale come from the root canvas,
 * so nested canvases share them. Fit applies these values to the transform; it runs when a canvas
 * is enabled, when its mode or camera is set, on screen changes, and in each late frame while
 * there is a camera. Canvases are listed in activeCanvases from OnEnable to OnDisable.
 */
#include "engine/ui/Canvas.h"
#include "engine/content/KnownNames.h"

#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/content/Content.h"
#include "engine/draw/Camera.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasScaler.h"

namespace Engine {

static std::vector<Canvas*> activeCanvases;

const std::vector<Canvas*>& Canvas::Active() { return activeCanvases; }

Canvas* Canvas::Of(const StageObject& object) { return object.GetComponentInParent<Canvas>(true); }

const Camera* Canvas::CameraOf(const StageObject& object) {
    const Canvas* canvas = Of(object);
    return canvas ? canvas->GetCamera() : nullptr;
}

Canvas& Canvas::RootCanvas() const {
    const Canvas* root = this;
    // The loop goes on to the top of the hierarchy instead of stopping at the first canvas, so
    // that the outermost one wins.
    for (const StageObject* above = GetObject().Parent(); above; above = above->Parent()) {
        if (const Canvas* canvas = above->GetComponent<Canvas>()) root = canvas;
    }
    return const_cast<Canvas&>(*root);
}

Camera* Canvas::GetCamera() const {
    const Canvas& root = RootCanvas();
    return root._renderMode == RenderMode::ScreenOverlay ? nullptr : root._camera.Get();
}

void Canvas::SetRenderMode(RenderMode mode) {
    _renderMode = mode;
    Fit();
}

void Canvas::SetCamera(Camera* camera) {
    _camera = camera;
    Fit();
}

void Canvas::SetSortingLayer(std::string name) {
    _sortingLayer = std::move(name);
    FindSortingLayer();
}

static std::vector<std::string> SortingLayers() { return Content::Settings().value("sortingLayers", std::vector<std::string>()); }
static const KnownNames sortingLayers("sorting layer", [](const AssetReview::Names&) { return SortingLayers(); });

void Canvas::FindSortingLayer() {
    // Reset first, so that an empty or unknown name leaves the canvas at the level of "Default".
    _layerOrder = 0;
    if (_sortingLayer.empty()) return;
    const std::vector<std::string> layers = SortingLayers();
    auto layer = std::ranges::find(layers, _sortingLayer);
    if (layer == layers.end()) return Log::Warning(fmt::format("There is no sorting layer '{}' in settings.json", _sortingLayer), this);
    // With the layers "Back", "Default", "Front", the result is -1 for "Back" and 1 for "Front".
    _layerOrder = static_cast<int>(layer - std::ranges::find(layers, "Default"));
}

int Canvas::LayerOrder() const {
    const Canvas* above = _sortingLayer.empty() && GetObject().Parent() ? Of(*GetObject().Parent()) : nullptr;
    return above ? above->LayerOrder() : _layerOrder;
}

int Canvas::SortingOrder() const {
    if (OverridesSorting()) return _sortingOrder;
    // A canvas that gets here isn't a root, so it has a parent object with a canvas on it or above
    // it.
    return Of(*GetObject().Parent())->SortingOrder();
}

Rect Canvas::PixelRect() const {
    const Camera* camera = GetCamera();
    return camera ? camera->PixelRect() : Rect{{0, 0}, Screen::Size()};
}

float Canvas::ScaleFactor() const {
    const Canvas& root = RootCanvas();
    if (root._renderMode == RenderMode::World) return 1;
    const CanvasScaler* scaler = root.GetComponent<CanvasScaler>();
    if (!scaler || !scaler->IsEnabled()) return 1;
    // Uses the size of the safe area, because the layout leaves the area of a notch empty.
    return scaler->ScaleFor(GetCamera() ? PixelRect().size : Screen::SafeArea().size);
}

void Canvas::OnCreate() { RectTransform::Of(GetObject()); }

void Canvas::OnEnable() {
    activeCanvases.push_back(this);
    Screen::Changed().AddListener({this, &Canvas::Fit});
    Fit();
}

void Canvas::OnDisable() { std::erase(activeCanvases, this); }

void Canvas::OnLateFrame() {
    if (GetCamera()) Fit();
}

void Canvas::Fit() {
    auto* rect = As<RectTransform>(&GetTransform());
    // The rectangles of nested canvases and of those in the world are left as they were set.
    if (!rect || !IsRoot() || _renderMode == RenderMode::World) return;
    Rect pixels = PixelRect();
    float scale = ScaleFactor();
    rect->SetAnchors({0, 0}, {0, 0});
    rect->SetPivot({0.5f, 0.5f});
    // The size is in canvas units: 1920 x 1080 pixels at a scale of 2 give 960 x 540. The scale of
    // the pose below makes up for the division.
    rect->SetSizeDelta(pixels.size / scale);

    const Camera* camera = GetCamera();
    if (!camera) {
        rect->SetWorldPose(Vector3(pixels.Center(), 0), Quaternion(1, 0, 0, 0), Vector3(scale));
        return;
    }
    Vector3 middle = camera->ViewportToWorld({0.5f, 0.5f, _planeDistance});
    Vector3 top = camera->ViewportToWorld({0.5f, 1, _planeDistance});
    // From the middle to the top is half the height of the view, hence the factor 2. If that half
    // is 5 units and the canvas is 1000 pixels high, a pixel is 0.01 units. The lower limit of 1
    // prevents a division by zero.
    float unitsPerPixel = glm::length(top - middle) * 2 / std::max(pixels.size.y, 1.f);
    rect->SetWorldPose(middle, camera->GetTransform().Rotation(), Vector3(scale * unitsPerPixel));
}

void Canvas::Describe(TypeBuilder<Canvas>& type) {
    type.Fields<&Canvas::_renderMode, &Canvas::_camera, &Canvas::_planeDistance, &Canvas::_sortingOrder, &Canvas::_overrideSorting>();
    type.Field<&Canvas::_sortingLayer>().Names("sorting layer");
    type.AfterLoad(&Canvas::FindSortingLayer);
}

}  // namespace Engine
