#include "engine/ui/CanvasPainter.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/draw/Camera.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/CanvasOrder.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/Mask.h"

namespace Engine {

namespace {

// From the world to the screen, as what a camera sees or as what already lies on it.
Matrix4 ScreenMatrix(const Camera* camera) {
    if (!camera) return Matrix4(1);
    Rect pixels = camera->PixelRect();
    Matrix4 toPixels = glm::translate(Matrix4(1), Vector3(pixels.Center(), 0)) * glm::scale(Matrix4(1), Vector3(pixels.size * 0.5f, 1));
    return toPixels * camera->Projection() * camera->View();
}

template <class T>
const T* EnabledOn(const StageObject& object) {
    const T* component = object.GetComponent<T>();
    return component && component->IsEnabled() ? component : nullptr;
}

}  // namespace

void CanvasPainter::PaintAll() {
    for (const Camera* camera : Camera::Active()) {
        if (camera->Clear() != CameraClear::SolidColor || !Sees(camera->GetObject())) continue;
        Rect pixels = camera->PixelRect();
        _painter.transform = ToPixels(Matrix4(1));
        _painter.alpha = 1;
        _painter.Fill(pixels, camera->Background().WithAlpha(1));
    }
    PaintCanvases();
}

void CanvasPainter::PaintCanvases() {
    for (const Canvas* canvas : CanvasOrder::Sorted()) Paint(*canvas);
}

void CanvasPainter::Paint(const Canvas& canvas) {
    const StageObject& object = canvas.GetObject();
    const StageObject* parent = object.Parent();
    Matrix4 toScreen = ScreenMatrix(canvas.GetCamera());
    if (parent) toScreen = toScreen * parent->GetTransform().LocalToWorld();
    Visit(object, toScreen, parent ? CanvasGroup::On(*parent).alpha : 1);
}

Affine CanvasPainter::ToPixels(const Matrix4& toScreen) const {
    Vector2 target(_painter.Target().Width(), _painter.Target().Height());
    Vector2 scale = target / Screen::Size();
    auto pixel = [&](float x, float y) {
        Vector4 point = toScreen * Vector4(x, y, 0, 1);
        point /= point.w == 0 ? 1e-6f : point.w;
        return Vector2(point.x * scale.x, target.y - point.y * scale.y);
    };
    Vector2 origin = pixel(0, 0);
    return {pixel(1, 0) - origin, pixel(0, 1) - origin, origin};
}

void CanvasPainter::Visit(const StageObject& object, const Matrix4& parentToScreen, float alpha) {
    Matrix4 toScreen = parentToScreen * object.GetTransform().LocalToParent();
    if (const auto* group = EnabledOn<CanvasGroup>(object)) alpha = group->Alpha() * (group->IgnoresParentGroups() ? 1 : alpha);

    const auto* graphic = EnabledOn<Graphic>(object);
    const auto* mask = EnabledOn<Mask>(object);
    if (graphic && alpha > 0 && Sees(object) && (!mask || mask->ShowsGraphic())) {
        _painter.transform = ToPixels(toScreen);
        _painter.alpha = alpha;
        Guarded(graphic->Name(), [&] { graphic->Paint(_painter); });
    }
    if (object.Children().empty()) return;

    const auto* rectMask = EnabledOn<RectMask>(object);
    if (!rectMask && !(mask && graphic)) return VisitChildren(object, toScreen, alpha);
    Painter::Clip before = _painter.GetClip();
    _painter.transform = ToPixels(toScreen);
    if (rectMask) _painter.ClipTo(rectMask->Area());
    if (mask && graphic) _painter.ClipTo([&](Painter& painter) { graphic->Paint(painter); });
    if (!_painter.GetClip().IsEmpty()) VisitChildren(object, toScreen, alpha);
    _painter.SetClip(std::move(before));
}

void CanvasPainter::VisitChildren(const StageObject& object, const Matrix4& toScreen, float alpha) {
    for (const auto& child : object.Children()) {
        if (child->IsActive() && CanvasOrder::GoesWithParent(*child)) Visit(*child, toScreen, alpha);
    }
}

}  // namespace Engine
