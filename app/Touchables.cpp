/*
 * Lists the objects that would handle a click right now, each with the point to touch. It walks
 * every scene from its roots, parents before children, and an inactive object hides all that is
 * below it.
 */
#include "app/Touchables.h"

#include "engine/input/EventSystem.h"
#include "engine/objects/Scene.h"
#include "engine/ui/RectTransform.h"

namespace App {

using namespace Engine;

static void Collect(StageObject& object, Touchables& found) {
    if (!object.IsActive()) return;
    bool isTouchable = std::ranges::any_of(object.Components(), [](const auto& each) { return HandlesNow<IPointerClickHandler>(*each); });
    if (isTouchable && Is<RectTransform>(&object.GetTransform())) {
        auto corners = RectTransform::Of(object).WorldCorners();
        // Opposite corners give the centre: (100, 200) and (300, 260) give (200, 230).
        Vector2 place = Vector2(corners[0] + corners[2]) / 2.f;
        auto hits = EventSystem::RaycastAll(place);
        // Only the frontmost hit counts, so an object whose centre is covered is left out even if
        // its edges are free.
        if (!hits.empty() && EventSystem::FindHandler<IPointerClickHandler>(hits.front()) == &object) found.emplace_back(&object, place);
    }
    for (const auto& child : object.Children()) Collect(*child, found);
}

Touchables WhatCanBeTouched() {
    Touchables found;
    for (const auto& scene : Scene::All()) {
        for (const auto& root : scene->Roots()) Collect(*root, found);
    }
    return found;
}

}  // namespace App
