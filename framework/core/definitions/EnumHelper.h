#pragma once

#include "engine/types/EnumNames.h"
#include "framework/core/numbers/MathHelper.h"

namespace Orvo::Utils {

// Helpers for enumerations. Next and Prev follow the order of the numeric values, with negative ones last.
class EnumHelper {
public:
    template <class E, class... Candidates>
    static constexpr bool IsOneOf(E value, Candidates... candidates) {
        return ((value == candidates) || ...);
    }

    // Return the next or the previous declared value. The first value follows the last one.
    template <class E>
    static E Next(E value) {
        return StepFrom(value, 1);
    }
    template <class E>
    static E Prev(E value) {
        return StepFrom(value, -1);
    }

    // Returns how many of the declared flags are set in value.
    template <class E>
    static int GetBitFlagCount(E value) {
        auto bits = static_cast<std::int64_t>(value);
        return static_cast<int>(std::ranges::count_if(Engine::EnumNames::Of<E>().Entries(),
                                                      [bits](const auto& flag) { return flag.value != 0 && (bits & flag.value) == flag.value; }));
    }

private:
    template <class E>
    static E StepFrom(E value, int step) {
        std::vector<E> values = Engine::EnumValues<E>();
        auto place = static_cast<int>(std::ranges::find(values, value) - values.begin());
        return values[MathHelper::PositiveModulo(place + step, static_cast<int>(values.size()))];
    }
};

}  // namespace Orvo::Utils
