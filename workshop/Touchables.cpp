#include "workshop/Touchables.h"

#include "engine/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/objects/Scene.h"
#include "engine/ui/RectTransform.h"
#include "framework/ui/tutorials/TutorialUtils.h"
#include "workshop/LongFrames.h"

namespace App {

using namespace Engine;

static void Collect(StageObject& object, Touchables& touchables) {
    if (!object.IsActive()) return;
    bool isTouchable = std::ranges::any_of(object.Components(), [](const auto& each) { return HandlesNow<IPointerClickHandler>(*each); });
    if (isTouchable && Is<RectTransform>(&object.GetTransform())) {
        Vector2 position = Orvo::Tutorials::TutorialUtils::GetScreenRect(object)->Center();
        auto hits = EventSystem::RaycastAll(position);
        if (!hits.empty() && EventSystem::FindHandler<IPointerClickHandler>(hits.front()) == &object) touchables.emplace_back(&object, position);
    }
    for (const auto& child : object.Children()) Collect(*child, touchables);
}

Touchables FindTouchables() {
    Touchables touchables;
    LongFrames::RunUncounted([&touchables] {
        for (const auto& scene : Scene::All()) {
            for (const auto& root : scene->Roots()) Collect(*root, touchables);
        }
    });
    return touchables;
}

std::optional<Vector2> PlaceOf(std::string_view name, const Touchables& touchables) {
    for (const auto& [object, place] : touchables) {
        if (object->Name() == name || (object->Parent() && object->Parent()->Name() == name)) return place;
    }
    return std::nullopt;
}

bool Tap(std::string_view name) {
    std::optional<Vector2> place = PlaceOf(name, FindTouchables());
    if (place) Input::Tap(*place);
    return place.has_value();
}

std::string PathIn(const StageObject& root, const StageObject& object) {
    return &object == &root || !object.Parent() ? object.Name() : PathIn(root, *object.Parent()) + "/" + object.Name();
}

float PixelsPerUnit() { return std::min(Engine::Screen::Size().x / 1080, Engine::Screen::Size().y / 1920); }

}  // namespace App
