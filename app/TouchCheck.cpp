/*
 * Looks through loaded objects for touch and window mistakes and tells each one to the given
 * callback, without changing the objects. CheckTouches walks a whole tree and tests the buttons,
 * window openers and localised texts that it meets. CheckWayOut judges a window as a whole, and
 * CheckWindow judges the template that a window definition refers to.
 */
#include "app/TouchCheck.h"

#include <fmt/format.h>

#include "engine/content/Assets.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/ui/window/WindowButtons.h"
#include "framework/ui/window/WindowController.h"
#include "framework/ui/window/WindowDefinition.h"

namespace App {

using namespace Engine;

// On it, and on what below leaves touches to it.
static bool HasGraphic(const StageObject& object, FunctionRef<bool(const Graphic&)> test) {
    const auto* graphic = object.GetComponent<Graphic>();
    if (graphic && graphic->IsEnabled() && test(*graphic)) return true;
    // A child with a Selectable is left out together with all that is below it, so the picture of
    // a nested button doesn't count for the outer one.
    return std::ranges::any_of(object.Children(),
                               [&](const auto& child) { return !child->template GetComponent<Selectable>() && HasGraphic(*child, test); });
}

void CheckTouches(const StageObject& object, TellMistake tell) {
    // The two tests may be met by different graphics: a visible icon that takes no touches and a
    // transparent area that does make a good button together. A button with nothing visible isn't
    // told.
    bool isSeen = object.GetComponent<Button>() && HasGraphic(object, [](const Graphic& graphic) { return graphic.Alpha() > 0; });
    if (isSeen && !HasGraphic(object, [](const Graphic& graphic) { return graphic.IsRaycastTarget(); }))
        tell("No finger reaches this button. Give it something with \"raycastTarget\": true, which texts don't have by themselves.",
             object.Path().substr(1));
    auto* opener = object.GetComponent<Orvo::View::OpenWindowButton>();
    if (opener && !opener->Window() && object.Parent())  // a template leaves it to who uses it
        tell("It opens nothing. Name a windowDefinition, such as data/windows/bag.", object.Path().substr(1));
    auto* label = object.GetComponent<Orvo::Localization::LocalizeStringEvent>();
    if (label && !label->GetText()) tell("Nobody reads its text. Give it a Text, too.", object.Path().substr(1));
    // Unlike HasGraphic, this also enters children with a Selectable, because each of them needs a
    // check of its own.
    for (const auto& child : object.Children()) CheckTouches(*child, tell);
}

// Others answer a question, or go when they are done.
void CheckWayOut(const StageObject& window, TellMistake tell) {
    // The comparison below is for the exact type, so a controller derived from WindowController<>
    // ends the check.
    auto* controller = window.GetComponent<Orvo::View::BaseWindowController>();
    if (!controller || typeid(*controller) != typeid(Orvo::View::WindowController<>)) return;
    if (window.GetComponentsInChildren<Orvo::View::CloseWindowButton>(true).empty())
        tell("Nobody can close this window. Give a button in it a CloseWindowButton, or add { \"template\": \"templates/ui/close\" }.",
             window.Name());
}

void CheckWindow(const Object& definition, TellMistake tell) {
    // A definition of another type gives null here. Only a loaded StageObject without a controller
    // on itself is told; one that isn't loaded passes silently.
    auto* window = As<Orvo::View::WindowDefinition>(&definition);
    const std::string place = window ? window->TemplateObjectReference().Key() : "";
    auto* figure = As<StageObject>(Assets::FindLoaded(place));
    if (figure && !figure->GetComponent<Orvo::View::BaseWindowController>())
        tell(fmt::format("'{}' is no window. Let it begin with \"template\": \"templates/windows/window\", and give it a WindowController.", place),
             "templateObjectReference");
}

}  // namespace App
