#pragma once

#include <concepts>
#include <cstdint>
#include <iterator>
#include <ranges>
#include <vector>

#include "framework/core/random/IRandom.h"

namespace Orvo::Utils {

// Gives each index below a length once, in random order. Without a generator it draws from the global one; one that is
// given must live as long.
template <std::integral Index>
class BasicRandomIndexEnumerator {
public:
    explicit BasicRandomIndexEnumerator(Index length, IRandom* random = nullptr)
        : _indices(length > 0 ? static_cast<std::size_t>(length) : 0), _random(random) {
        Reset();
    }

    // False once every index was given.
    bool MoveNext();
    Index Current() const { return _current; }
    void Reset();  // to another order

private:
    std::vector<Index> _indices;  // those still to come stand first
    std::size_t _restLength = 0;
    Index _current = 0;
    IRandom* _random;
};

using RandomIndexEnumerator = BasicRandomIndexEnumerator<int>;
using RandomUshortIndexEnumerator = BasicRandomIndexEnumerator<std::uint16_t>;

// The same for a range-for, in another order each time it is walked.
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
