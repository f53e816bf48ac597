#include <fmt/format.h>

#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "framework/ui/window/WindowButtons.h"
#include "framework/ui/window/WindowController.h"

namespace App {

using namespace Engine;
using Orvo::View::CloseWindowButton;

namespace {

bool Shows(const Component& component, const char* sprite) {
    auto* image = component.GetComponent<Image>();
    return image && image->GetColor().a > 0 && image->GetSprite() == Assets::Load<Sprite>(sprite);
}

bool ArePlacedAlike(const RectTransform& first, const RectTransform& second) {
    return first.AnchorMin() == second.AnchorMin() && first.AnchoredPosition() == second.AnchoredPosition() &&
           first.SizeDelta() == second.SizeDelta();
}

// All windows with a panel must be closed in the same way: by × in the corner if there is a main button, otherwise by "Done" at the bottom. × is also
// allowed without a main button, because some windows add it when they open. Buttons with a result are answers to a question.
void FindUnusualClosing(const Orvo::View::AWindowController& window, AssetReview& review) {
    StageObject* panel = window.GetObject().FindChild("Panel");
    if (!panel || !Shows(*panel->GetComponent<RectTransform>(), "data/ui/panel")) return;
    bool hasMain = false;
    panel->ForEachInChildren<Button>(false, [&](const Button& button) { hasMain |= Shows(button, "data/ui/button"); });
    auto *closeTemplate = Assets::Load<StageObject>("templates/ui/close"), *doneTemplate = Assets::Load<StageObject>("templates/ui/done");
    if (!closeTemplate || !doneTemplate) return;  // reported when the file was read
    const RectTransform &closeButton = RectTransform::Of(*closeTemplate), &doneButton = RectTransform::Of(*doneTemplate);
    panel->ForEachInChildren<CloseWindowButton>(false, [&](const CloseWindowButton& button) {
        const RectTransform& transform = RectTransform::Of(button.GetObject());
        if (button.HasResult() || Shows(button, "data/ui/button") || ArePlacedAlike(transform, closeButton) ||
            (!hasMain && ArePlacedAlike(transform, doneButton)))
            return;
        review.Report(fmt::format("All windows are closed in the same way. Use \"template\": \"templates/ui/{}\"", hasMain ? "close" : "done"),
                      button.GetObject().Path().substr(1));
    });
}

const Reviewed<Orvo::View::AWindowController> reviewed(&FindUnusualClosing);

}  // namespace

}  // namespace App
