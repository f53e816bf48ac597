#include "workshop/MissedButtons.h"

#include <fmt/ranges.h>

#include <set>

#include "engine/Screen.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"
#include "engine/input/EventSystem.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "workshop/CrowdedTexts.h"
#include "workshop/Touchables.h"

namespace App {

using namespace Engine;

namespace {

// Thumb is the smallest width and height of the area in which a button can be touched, and ThumbBetweenOthers that of a button next to others. Points
// are tested at distances of Step. Two buttons may overlap by Overlap. All values are in units of the layout; a small phone has 18.5 units per
// millimetre.
constexpr float Thumb = 129, ThumbBetweenOthers = 93, Step = 8, Overlap = 8;

StageObject* TouchedAt(const Vector2& position) {
    auto hits = EventSystem::RaycastAll(position);
    std::erase_if(hits, [](const StageObject* hit) { return IsSignOfList(*hit); });
    return hits.empty() ? nullptr : EventSystem::FindHandler<IPointerClickHandler>(hits.front());
}

// Returns true if a part of the button is hidden by the edge of the list that contains it. The player can scroll the button into view.
bool IsCutOff(const Button& button) {
    auto* list = button.GetObject().GetComponentInParent<ScrollRect>();
    if (!list) return false;
    Rect view = ScreenRect(list->Viewport()), area = ScreenRect(RectTransform::Of(button.GetObject()));
    Vector2 space = glm::min(area.Center() - view.min, view.Max() - area.Center()),
            needed = glm::max(area.size, Vector2(Thumb * PixelsPerUnit())) / 2.f;
    return (list->Scrolls(Axis::Vertical) && space.y < needed.y - 1) || (list->Scrolls(Axis::Horizontal) && space.x < needed.x - 1);
}

// Returns the buttons that are visible and enabled.
std::vector<const Button*> ButtonsOf(const StageObject& root) {
    std::vector<const Button*> buttons;
    root.ForEachInChildren<Button>(false, [&](const Button& button) {
        Vector2 middle = ScreenRect(RectTransform::Of(button.GetObject())).Center();
        bool isSeen = Rect({0, 0}, Screen::Size()).Contains(middle) && !IsCutOff(button) && CanvasGroup::On(button.GetObject()).alpha > 0;
        if (isSeen && button.IsInteractable() && TouchedAt(middle) == &button.GetObject()) buttons.push_back(&button);
    });
    return buttons;
}

struct Reach {
    float length = 0;            // distance from the centre up to which the button can be touched, in units of the layout
    bool endsAtAnother = false;  // true if another button begins after `length`; a button that contains this one doesn't count
};

Reach ReachOf(const Button& button, const Vector2& direction) {
    Vector2 middle = ScreenRect(RectTransform::Of(button.GetObject())).Center();
    for (float length = Step / 2; length < Thumb; length += Step) {
        StageObject* touched = TouchedAt(middle + direction * length * PixelsPerUnit());
        bool isPartOfButton = touched && touched->IsUnder(button.GetObject());
        if (!isPartOfButton) return {length, touched && !button.GetObject().IsUnder(*touched)};
    }
    return {Thumb};
}

bool IsMissed(const Button& button, const Vector2& direction) {
    Reach reachAhead = ReachOf(button, direction), reachBehind = ReachOf(button, -direction);
    return reachAhead.length + reachBehind.length < (reachAhead.endsAtAnother || reachBehind.endsAtAnother ? ThumbBetweenOthers : Thumb);
}

Rect TouchArea(const Button& button) {
    Rect area = ScreenRect(RectTransform::Of(button.GetObject()));
    auto* graphic = button.GetComponent<Graphic>();
    Vector4 padding = graphic ? graphic->RaycastPadding() * PixelsPerUnit() : Vector4(0);
    return Rect::FromCorners(area.min + Vector2(padding.x, padding.y), area.Max() - Vector2(padding.z, padding.w));
}

// Returns true if the buttons overlap. A button that lies completely on another one is allowed.
bool DoOverlap(const Button& first, const Button& second) {
    if (first.GetObject().IsUnder(second.GetObject()) || second.GetObject().IsUnder(first.GetObject())) return false;
    Rect a = TouchArea(first), b = TouchArea(second), overlap = a.Common(b);
    return overlap != a && overlap != b && std::min(overlap.size.x, overlap.size.y) > Overlap * PixelsPerUnit();
}

}  // namespace

std::vector<std::string> FindMissedButtons(const StageObject& root) {
    auto* amber = Assets::Load<Sprite>("data/ui/button");
    auto* quietSprite = Assets::Load<Sprite>("data/ui/buttonQuiet");
    std::vector<std::string> mistakes;
    // The names of amber buttons, which mark the most important action; a button that is repeated in several rows counts once.
    std::set<std::string> amberButtons;
    std::vector<const Button*> buttons = ButtonsOf(root);
    for (const Button* button : buttons) {
        std::string path = PathIn(root, button->GetObject());
        if (IsMissed(*button, {1, 0})) mistakes.push_back(path + " is narrower than a thumb");
        if (IsMissed(*button, {0, 1})) mistakes.push_back(path + " is lower than a thumb");
        for (const Button* other : buttons) {
            if (other == button) break;
            if (DoOverlap(*button, *other)) mistakes.push_back(fmt::format("{} reaches into {}", path, PathIn(root, other->GetObject())));
        }
    }
    root.ForEachInChildren<Button>(false, [&](const Button& button) {
        auto* image = button.GetComponent<Image>();
        if (!image || (image->ShownSprite() != amber && image->ShownSprite() != quietSprite)) return;
        if (!button.Interactable()) mistakes.push_back(PathIn(root, button.GetObject()) + " can't be used, and looks as if");
        else if (image->ShownSprite() == amber) amberButtons.insert(button.GetObject().Name());
    });
    if (amberButtons.size() > 1) mistakes.push_back(fmt::format("More than one button is amber: {}", fmt::join(amberButtons, ", ")));
    return mistakes;
}

}  // namespace App
