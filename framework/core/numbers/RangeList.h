#pragma once

#include <limits>

#include "engine/Fwd.h"
#include "framework/core/collections/CollectionUtils.h"

namespace Entities::Utils {

// A range that is defined by its upper end and begins at the end of the previous one. The last range usually has no end.
struct ARangeListElement {
    static void Describe(auto& type) { type.Both("to", &ARangeListElement::RangeTo); }

    float RangeTo = std::numeric_limits<float>::infinity();
};

template <class T>
struct RangeListElement : ARangeListElement {
    static void Describe(Engine::TypeBuilder<RangeListElement>& type) {
        type.template Base<ARangeListElement>();
        type.Both("v", &RangeListElement::Value);
    }

    T Value{};
};

namespace RangeListExtensions {

// Returns the first element whose RangeTo is greater than the value, or null.
inline auto* GetElementForValue(auto& elements, double value) {
    return Orvo::Core::CollectionUtils::TryGetFirst(elements, [value](const ARangeListElement& element) { return element.RangeTo > value; });
}

}  // namespace RangeListExtensions

}  // namespace Entities::Utils
