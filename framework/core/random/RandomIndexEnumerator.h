#pragma once

#include <concepts>
#include <cstdint>
#include <iterator>
#include <ranges>
#include <vector>

#include "framework/core/random/IRandom.h"

namespace Orvo::Utils {

// Returns each index from 0 to length - 1 once, in random order. If random is null, the global generator is used; otherwise it must outlive
// this object.
template <std::integral Index>
class BasicRandomIndexEnumerator {
public:
    explicit BasicRandomIndexEnumerator(Index length, IRandom* random = nullptr)
        : _indices(length > 0 ? static_cast<std::size_t>(length) : 0), _random(random) {
        Reset();
    }

    // Moves to the next index. Returns false if all indices were already returned.
    bool MoveNext();
    Index Current() const { return _current; }
    void Reset();  // starts again in a new order

private:
    std::vector<Index> _indices;  // all indices; the ones that MoveNext hasn't returned yet come first
    std::size_t _restLength = 0;
    Index _current = 0;
    IRandom* _random;
};

using RandomIndexEnumerator = BasicRandomIndexEnumerator<int>;
using RandomUshortIndexEnumerator = BasicRandomIndexEnumerator<std::uint16_t>;

// Allows to iterate over the indices with a range-based for loop. Each iteration uses a new order.
template <std::integral Index>
class BasicRandomIndexEnumerable : public std::ranges::view_base {
public:
    class Iterator {
    public:
        using value_type = Index;
        using difference_type = std::ptrdiff_t;

        explicit Iterator(BasicRandomIndexEnumerator<Index> indices) : _indices(std::move(indices)), _hasCurrent(_indices.MoveNext()) {}
        Index operator*() const { return _indices.Current(); }
        Iterator& operator++() {
            _hasCurrent = _indices.MoveNext();
            return *this;
        }
        void operator++(int) { ++*this; }
        bool operator==(std::default_sentinel_t) const { return !_hasCurrent; }

    private:
        BasicRandomIndexEnumerator<Index> _indices;
        bool _hasCurrent;
    };

    explicit BasicRandomIndexEnumerable(Index length, IRandom* random = nullptr) : _length(length), _random(random) {}
    Iterator begin() const { return Iterator(BasicRandomIndexEnumerator<Index>(_length, _random)); }
    std::default_sentinel_t end() const { return {}; }

private:
    Index _length;
    IRandom* _random;
};

using RandomIndexEnumerable = BasicRandomIndexEnumerable<int>;
using RandomUshortIndexEnumerable = BasicRandomIndexEnumerable<std::uint16_t>;

}  // namespace Orvo::Utils
