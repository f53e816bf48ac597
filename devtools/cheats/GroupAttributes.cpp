/*
 * Merges the looks that two attributes define for one group. Each class first checks that the
 * other attribute is of its own kind, then combines the shared values through CombineLooks and
 * finally its own.
 */
#include "devtools/cheats/GroupAttributes.h"

#include <algorithm>

#include "engine/objects/Cast.h"

namespace Orvo::External {

// Makes both values equal: if `other` is set, its value is used for both, otherwise the value of `first`.
template <class T>
static void MakeEqual(std::optional<T>& first, std::optional<T>& other) {
    // Red and unset give red in both, red and blue give blue in both, and two unset values stay
    // unset.
    if (other) first = other;
    other = first;
}

void PropertyGroupAttribute::CombineLooks(PropertyGroupAttribute& other) {
    MakeEqual(DefaultColor, other.DefaultColor);
    // The larger space wins: 4 and 10 become 10 in both.
    SpaceBefore = other.SpaceBefore = std::max(SpaceBefore, other.SpaceBefore);
    SpaceAfter = other.SpaceAfter = std::max(SpaceAfter, other.SpaceAfter);
}

void EnhancedBoxGroupAttribute::CombineValuesWith(PropertyGroupAttribute& other) {
    auto* box = Engine::As<EnhancedBoxGroupAttribute>(&other);
    if (!box) return;
    CombineLooks(other);
    // One attribute that hides the label is enough to hide it.
    ShowLabel = box->ShowLabel = ShowLabel && box->ShowLabel;
    CenterLabel = CenterLabel || box->CenterLabel;
}

void EnhancedFoldoutGroupAttribute::CombineValuesWith(PropertyGroupAttribute& other) {
    auto* foldout = Engine::As<EnhancedFoldoutGroupAttribute>(&other);
    if (!foldout) return;
    CombineLooks(other);
    MakeEqual(Expanded, foldout->Expanded);
    // One bold attribute is enough to make both bold.
    Bold = foldout->Bold = Bold || foldout->Bold;
}

}  // namespace Orvo::External
