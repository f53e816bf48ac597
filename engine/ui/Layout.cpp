/*
 * Rebuilds the parts of the UI tree whose layout has changed. MarkDirty climbs from an object to
 * the outermost of the groups directly around it and queues that one in the shared dirty list,
 * which RebuildDirty empties in passes. A rebuild finishes the width before the height. For each
 * axis it measures from the leaves up and then places from the root down, so a height can depend
 * on a final width.
 */
#include "engine/ui/Layout.h"

#include "engine/Log.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"

namespace Engine {

namespace {

// A layout that still changes after this many passes continues in the next frame.
constexpr int MaxPasses = 10;

std::vector<Ref<StageObject>> dirty;

template <class T, class Call>
void ForEachEnabled(const StageObject& object, Call&& call) {
    for (const auto& component : object.Components()) {
        T* found = component->IsEnabled() ? As<T>(component.get()) : nullptr;
        if (found) Guarded(component->Name(), [&] { call(*found); });
    }
}

template <class T>
bool HasEnabled(const StageObject& object) {
    return std::any_of(object.Components().begin(), object.Components().end(),
                       [](const auto& component) { return component->IsEnabled() && Is<T>(component.get()); });
}

template <class Visit>
void ForEachActiveChild(const StageObject& object, Visit&& visit) {
    for (const auto& child : object.Children()) {
        if (child->IsActive()) visit(*child);
    }
}

void Measure(StageObject& object, Axis axis) {
    // The walk ends at an object without an enabled layout component, so layouts further down are
    // not measured from here.
    if (!HasEnabled<ILayoutElement>(object) && !HasEnabled<ILayoutController>(object)) return;
    ForEachActiveChild(object, [&](StageObject& child) { Measure(child, axis); });
    ForEachEnabled<ILayoutElement>(object, [&](ILayoutElement& element) { element.PrepareLayout(axis); });
}

void Place(StageObject& object, Axis axis) {
    if (!HasEnabled<ILayoutController>(object)) return;
    // Self controllers set the object's own size first, because its groups divide that size among
    // the children.
    ForEachEnabled<ILayoutSelfController>(object, [&](ILayoutController& controller) { controller.SetLayout(axis); });
    ForEachEnabled<ILayoutController>(object, [&](ILayoutController& controller) {
        if (!Is<ILayoutSelfController>(&controller)) controller.SetLayout(axis);
    });
    ForEachActiveChild(object, [&](StageObject& child) { Place(child, axis); });
}

// The requested value with the highest priority. The minimum, preferred and flexible sizes have separate priorities.
struct RequestedSize {
    float value = -1;
    int priority = std::numeric_limits<int>::min();

    void Consider(float other, int otherPriority) {
        // A component with priority 1 and value 50 beats one with priority 0 and value 80. At
        // equal priority the result is 80, in either order.
        if (other < 0 || otherPriority < priority) return;
        value = otherPriority > priority ? other : std::max(value, other);
        priority = otherPriority;
    }
};

}  // namespace

LayoutSizes Layout::SizesOf(const StageObject& object, Axis axis) {
    RequestedSize min, preferred, flexible;
    ForEachEnabled<const ILayoutElement>(object, [&](const ILayoutElement& element) {
        LayoutSizes sizes = element.GetLayoutSizes(axis);
        int priority = element.LayoutPriority();
        min.Consider(sizes.min, priority);
        preferred.Consider(sizes.preferred, priority);
        flexible.Consider(sizes.flexible, priority);
    });
    // With a minimum of 40 and no other request, the result is {40, 40, 0}.
    float minSize = std::max(min.value, 0.f);
    return {minSize, std::max(preferred.value, minSize), std::max(flexible.value, 0.f)};
}

void Layout::MarkDirty(StageObject& object) {
    StageObject* top = &object;
    while (top->Parent() && HasEnabled<ILayoutGroup>(*top->Parent())) top = top->Parent();
    // Without a group around the object or a controller on it, a rebuild would place nothing.
    if (top == &object && !HasEnabled<ILayoutController>(object)) return;
    if (std::find(dirty.begin(), dirty.end(), top) == dirty.end()) dirty.emplace_back(top);
}

void Layout::RebuildNow(StageObject& object) {
    for (Axis axis : {Axis::Horizontal, Axis::Vertical}) {
        Measure(object, axis);
        Place(object, axis);
    }
}

void Layout::RebuildDirty() {
    for (int pass = 0; pass < MaxPasses && !dirty.empty(); ++pass) {
        // The list is swapped for an empty one first, so objects marked during a rebuild go to the
        // next pass and don't disturb this loop.
        for (const Ref<StageObject>& object : std::exchange(dirty, {})) {
            if (object && object->IsActiveInHierarchy()) RebuildNow(*object);
        }
    }
}

void LayoutSizes::Describe(TypeBuilder<LayoutSizes>& type) { type.Fields<&LayoutSizes::min, &LayoutSizes::preferred, &LayoutSizes::flexible>(); }

}  // namespace Engine
