/*
 * Draws indices in random order without repeats. The first _restLength entries of _indices are
 * those not yet drawn, and Reset restores them all.
 */
#include "framework/core/random/RandomIndexEnumerator.h"

#include <numeric>

#include "framework/core/random/RandomHelper.h"

namespace Orvo::Utils {

template <std::integral Index>
bool BasicRandomIndexEnumerator<Index>::MoveNext() {
    if (_restLength == 0) return false;
    Index& drawn = _indices[RandomHelper::GlobalRNGIfNull(_random).NextInt(0, static_cast<int>(_restLength))];
    _current = drawn;
    // Fills the gap with the last remaining index: if 1 is drawn from 0, 1, 2, 3, then 0, 3, 2
    // remain.
    drawn = _indices[--_restLength];
    return true;
}

template <std::integral Index>
void BasicRandomIndexEnumerator<Index>::Reset() {
    std::iota(_indices.begin(), _indices.end(), Index(0));
    _restLength = _indices.size();
    _current = 0;
}

template class BasicRandomIndexEnumerator<int>;
template class BasicRandomIndexEnumerator<std::uint16_t>;

}  // namespace Orvo::Utils
