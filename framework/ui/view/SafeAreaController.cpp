#include "framework/ui/view/SafeAreaController.h"

#include "engine/Screen.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"

namespace Orvo::View {

Engine::Rect SafeAreaController::GetSafeArea() const { return Engine::Screen::SafeArea(); }

void SafeAreaController::Refresh() {
    const Engine::Canvas* canvas = Engine::Canvas::Of(GetObject());
    Engine::Vector2 whole = canvas ? canvas->PixelRect().size : Engine::Screen::Size();
    Engine::Rect safe = GetSafeArea();
    Engine::Vector2 min = safe.min / whole, max = safe.Max() / whole;
    Engine::RectTransform::Of(GetObject()).SetAnchors({_left ? min.x : 0, _bottom ? min.y : 0}, {_right ? max.x : 1, _top ? max.y : 1});
}

void SafeAreaController::Describe(Engine::TypeBuilder<SafeAreaController>& type) {
    type.Field("left", &SafeAreaController::_left);
    type.Field("right", &SafeAreaController::_right);
    type.Field("top", &SafeAreaController::_top);
    type.Field("bottom", &SafeAreaController::_bottom);
}
static const Engine::Described<SafeAreaController> described;

}  // namespace Orvo::View
