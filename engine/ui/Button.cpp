/*
 * Turns left pointer clicks and direct calls of Click into the Clicked signal, provided that
 * CanAct allows it. It also registers a check for asset review, which reports a button that can be
 * seen but has no graphic to receive touches.
 */
#include "engine/ui/Button.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"

namespace Engine {

void Button::Click() {
    if (CanAct()) Clicked.Dispatch();
}

void Button::OnPointerClick(PointerEvent& event) {
    if (event.button == PointerButton::Left) Click();
}

void Button::Describe(TypeBuilder<Button>& type) { type.Base<Selectable>(); }

// Tests the graphics of the button, and of its children that don't handle touches themselves. Returns true if one passes.
static bool HasGraphic(const StageObject& object, FunctionRef<bool(const Graphic&)> test) {
    const auto* graphic = object.GetComponent<Graphic>();
    if (graphic && graphic->IsEnabled() && test(*graphic)) return true;
    // A child with a Selectable is skipped along with everything below it, so a nested button's
    // graphics don't count for this one.
    return std::ranges::any_of(object.Children(),
                               [&](const auto& child) { return !child->template GetComponent<Selectable>() && HasGraphic(*child, test); });
}

static const Reviewed<Button> reviewed([](const Button& button, AssetReview& review) {
    const StageObject& object = button.GetObject();
    bool isSeen = HasGraphic(object, [](const Graphic& graphic) { return graphic.Alpha() > 0; });
    // Invisible buttons end here without a report.
    if (isSeen && !HasGraphic(object, [](const Graphic& graphic) { return graphic.IsRaycastTarget(); }))
        review.Report("Nothing in this button accepts touches. Add an image with \"raycastTarget\": true; texts don't have it by default.",
                      object.Path().substr(1));
});

}  // namespace Engine
