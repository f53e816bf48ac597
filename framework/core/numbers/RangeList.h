#pragma once

#include <limits>

#include "engine/types/TypeFwd.h"
#include "framework/core/collections/CollectionUtils.h"

namespace Entities::Utils {

// One of several ranges that follow each other, by its upper end. The last one mostly has none.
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

class RangeListExtensions {
public:
    // The first that ends above the value, or none. A range doesn't include its own end.
    static auto* GetElementForValue(auto& elements, double value) {
        return Orvo::Core::CollectionUtils::TryGetFirst(elements, [value](const ARangeListElement& element) { return element.RangeTo > value; });
    }
};

}  // namespace Entities::Utils
