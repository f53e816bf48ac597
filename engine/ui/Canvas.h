#pragma once

#include "engine/ui/RectTransform.h"

namespace Engine {

class Camera;
class CanvasPainter;
class CanvasScaler;

enum class RenderMode { ScreenOverlay = 0, ScreenCamera = 1, World = 2 };

// A sheet of UI elements. One with no canvas above it is a root: unless it stands in the world, it covers the screen and
// sets its own rectangle. One inside another only gathers its elements, with a sorting order of its own where wanted.
class Canvas : public Component {
public:
    static void Describe(TypeBuilder<Canvas>& type);

    Canvas();
    ~Canvas() override;

    // Returns all active and enabled canvases.
    static const std::vector<Canvas*>& Active();
    // The nearest one, on the object itself or above, asleep or not.
    static Canvas* Of(const StageObject& object);
    // The camera of that one; none for an overlay.
    static const Camera* CameraOf(const StageObject& object);

    bool IsRoot() const { return &RootCanvas() == this; }
    Canvas& RootCanvas() const;

    RenderMode GetRenderMode() const { return RootCanvas()._renderMode; }
    void SetRenderMode(RenderMode mode);
    // Without a camera, a canvas for one is drawn as an overlay.
    Camera* GetCamera() const;
    void SetCamera(Camera* camera);
    float PlaneDistance() const { return _planeDistance; }
    void SetPlaneDistance(float distance);

    // Canvases are drawn by sorting layer first. "sortingLayers" in content/settings.json lists the layers, lowest first. A canvas without a layer
    // uses that of its parent canvas, or "Default".
    void SetSortingLayer(std::string name);
    int LayerOrder() const;
    // Then canvases with a higher order lie on top; of equal ones, the one further down in the scene.
    int SortingOrder() const;
    void SetSortingOrder(int order) { _sortingOrder = order; }
    bool OverridesSorting() const { return _overrideSorting || IsRoot(); }
    void SetOverrideSorting(bool override);

    Rect PixelRect() const;     // the part of the screen that it covers
    float ScaleFactor() const;  // pixels of the screen per unit of the canvas

    CanvasPainter& Painter() const { return *_painter; }

    // Covers the screen again, after something that decides about its rectangle changed.
    void Fit();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { Fit(); }
    void OnLateFrame() override;                             // follows its camera,
    int ExecutionOrder() const override { return 1000; }     // which others have moved by then

private:
    void FindSortingLayer();

    RenderMode _renderMode = RenderMode::ScreenOverlay;
    Ref<Camera> _camera;
    float _planeDistance = 100;
    std::string _sortingLayer;
    int _layerOrder = 0;  // 0 is that of "Default"
    int _sortingOrder = 0;
    bool _overrideSorting = false;
    std::unique_ptr<CanvasPainter> _painter;
};

}  // namespace Engine
