/*
 * Fits user interface elements into the part of the screen that is free of notches and system
 * bars. PartOfCanvas turns the safe area into anchors, which SafeAreaController gives to its own
 * rectangle and SafeAreaLayout applies to the children it recorded in OnCreate. Both check the
 * area again on each frame.
 */
#include "framework/ui/view/SafeAreaController.h"

#include "engine/Screen.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"

namespace Orvo::View {

Engine::Rect SafeAreaController::GetSafeArea() const { return Engine::Screen::SafeArea(); }
Engine::Rect SafeAreaLayout::GetSafeArea() const { return Engine::Screen::SafeArea(); }

// Converts an area in pixels to anchors, where the whole canvas ranges from (0, 0) to (1, 1).
static Engine::Rect PartOfCanvas(const Engine::Rect& area, const Engine::StageObject& object) {
    const Engine::Canvas* canvas = Engine::Canvas::Of(object);
    Engine::Vector2 canvasSize = canvas ? canvas->PixelRect().size : Engine::Screen::Size();
    // On a canvas of 1000 x 2000, an area at (0, 100) with size (1000, 1800) becomes (0, 0.05)
    // with size (1, 0.9).
    return {area.min / canvasSize, area.size / canvasSize};
}

void SafeAreaController::Refresh() {
    Engine::Rect safe = PartOfCanvas(GetSafeArea(), GetObject());
    Engine::Vector2 min = safe.min, max = safe.Max();
    // An edge that doesn't follow the safe area stays at the edge of the parent, at 0 or 1.
    Engine::RectTransform::Of(GetObject()).SetAnchors({_left ? min.x : 0, _bottom ? min.y : 0}, {_right ? max.x : 1, _top ? max.y : 1});
}

void SafeAreaController::Describe(Engine::TypeBuilder<SafeAreaController>& type) {
    type.Fields<&SafeAreaController::_left, &SafeAreaController::_right, &SafeAreaController::_top, &SafeAreaController::_bottom>();
}

void SafeAreaLayout::OnCreate() {
    for (const auto& child : GetObject().Children()) {
        auto* element = child->GetComponent<Engine::RectTransform>();
        if (!element || std::ranges::count(_backgrounds, child.get(), &Engine::Ref<Engine::StageObject>::Get)) continue;
        Engine::Vector2 min = element->AnchorMin(), max = element->AnchorMax();
        bool fillsScreen = max - min == Engine::Vector2(1) && element->SizeDelta() == Engine::Vector2(0);
        // Only children that exist now are recorded, so those added later aren't moved.
        if (!fillsScreen) _originalAnchors.push_back({element, min, max});
    }
    Refresh();
}

void SafeAreaLayout::Refresh() {
    Engine::Rect safe = PartOfCanvas(GetSafeArea(), GetObject());
    // _safePart starts as the whole canvas, so the anchors stay untouched until the safe area is
    // smaller than that.
    if (safe == std::exchange(_safePart, safe)) return;
    for (const OriginalAnchors& original : _originalAnchors) {
        // Starts from the original anchors, since the current ones may already be adjusted to an
        // earlier safe area.
        if (original.element) original.element->SetAnchors(safe.At(original.min), safe.At(original.max));
    }
}

void SafeAreaLayout::Describe(Engine::TypeBuilder<SafeAreaLayout>& type) { type.Field<&SafeAreaLayout::_backgrounds>(); }

}  // namespace Orvo::View
