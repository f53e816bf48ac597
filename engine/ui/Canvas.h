#pragma once

#include "engine/ui/RectTransform.h"

namespace Engine {

class CanvasPainter;

enum class RenderMode { ScreenOverlay = 0, ScreenCamera = 1, World = 2 };

// A surface with UI elements. A canvas without a parent canvas is a root canvas: it covers the screen and sets its own rectangle, unless it is placed
// in the world. A nested canvas only groups its elements, and can have its own sorting order.
class Canvas : public Component {
public:
    static void Describe(TypeBuilder<Canvas>& type);

    // Returns all active and enabled canvases.
    static const std::vector<Canvas*>& Active();
    // Returns the canvas of the object or of its nearest ancestor, whether active or not.
    static Canvas* Of(const StageObject& object);
    // Returns the camera of the object's canvas, or null if the canvas is drawn over the whole screen.
    static const Camera* CameraOf(const StageObject& object);

    bool IsRoot() const { return &RootCanvas() == this; }
    Canvas& RootCanvas() const;

    RenderMode GetRenderMode() const { return RootCanvas()._renderMode; }
    void SetRenderMode(RenderMode mode);
    // Returns the camera that draws the canvas, or null if the canvas is drawn over the whole screen. A canvas whose render mode requires a camera,
    // but that has none, is also drawn over the screen.
    Camera* GetCamera() const;
    void SetCamera(Camera* camera);

    // The canvases of one camera are drawn by sorting layer first. "sortingLayers" in content/settings.json lists the layers, lowest first. A
    // canvas without a layer uses that of its parent canvas, or "Default".
    void SetSortingLayer(std::string name);
    int LayerOrder() const;
    // Within a layer, canvases with a higher order are on top. If the orders are equal, the one further down in the scene is on top.
    int SortingOrder() const;
    void SetSortingOrder(int order) { _sortingOrder = order; }
    bool OverridesSorting() const { return _overrideSorting || IsRoot(); }

    Rect PixelRect() const;     // the part of the screen that the canvas covers
    float ScaleFactor() const;  // pixels of the screen per unit of the canvas

    // Makes a root canvas cover the screen. Must be called when something has changed that affects its rectangle.
    void Fit();

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnParentChanged() override { Fit(); }
    void OnLateFrame() override;                          // moves the canvas with its camera
    int ExecutionOrder() const override { return 1000; }  // runs late, after the camera was moved

private:
    friend class CanvasPainter;
    void FindSortingLayer();

    RenderMode _renderMode = RenderMode::ScreenOverlay;
    Ref<Camera> _camera;
    float _planeDistance = 100;
    std::string _sortingLayer;
    int _layerOrder = 0;  // the position of the canvas's layer in the list of sorting layers, counted from "Default"; negative for layers below
    int _sortingOrder = 0;
    bool _overrideSorting = false;
    mutable std::shared_ptr<CanvasPainter> _painter;  // created by CanvasPainter::Of
};

}  // namespace Engine
