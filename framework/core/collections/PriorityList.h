#pragma once

#include <cmath>
#include <functional>
#include <mutex>
#include <type_traits>
#include <utility>
#include <vector>

namespace Orvo::DataStructures {

// Returns a negative number if first comes before second. NaN comes before all numbers.
inline int ComparePriorities(int first, int second) { return (first > second) - (first < second); }
inline int ComparePriorities(float first, float second) { return first < second ? -1 : first > second ? 1 : std::isnan(second) - std::isnan(first); }

// Base of objects that a PriorityList sorts by a whole number, highest first.
class AIntPriorityItem {
public:
    virtual ~AIntPriorityItem() = default;
    virtual int ItemPriority() const = 0;
    virtual int CompareTo(const AIntPriorityItem& other) const { return ComparePriorities(other.ItemPriority(), ItemPriority()); }
};

// Base of objects that a PriorityList sorts by a float, lowest first.
class AFloatPriorityItem {
public:
    virtual ~AFloatPriorityItem() = default;
    virtual float ItemPriority() const = 0;
    virtual int CompareTo(const AFloatPriorityItem& other) const { return ComparePriorities(ItemPriority(), other.ItemPriority()); }
};

// Stores a value of any type together with its priority. In a PriorityList, the lowest priority comes first.
template <class T, class Priority>
struct PriorityItem {
    T Item;
    Priority ItemPriority;

    int CompareTo(const PriorityItem& other) const { return ComparePriorities(ItemPriority, other.ItemPriority); }
};
template <class T>
using IntPriorityItemT = PriorityItem<T, int>;
template <class T>
using FloatPriorityItemT = PriorityItem<T, float>;

// A list that keeps its items sorted by their CompareTo. T is an item, or any kind of pointer to one.
template <class T>
class PriorityList {
public:
    PriorityList() = default;
    template <class Items>
    explicit PriorityList(const Items& items) {
        AddRange(items);
    }

    void Add(T item) { _items.insert(_items.begin() + PlaceFor(item), std::move(item)); }
    // Adds all items except null ones.
    template <class Items>
    void AddRange(const Items& items) {
        for (const auto& item : items) {
            if constexpr (std::is_constructible_v<bool, const T&>) {
                if (!item) continue;
            }
            Add(item);
        }
    }
    // Removes the first element that equals item. Returns false if there is no such element.
    bool Remove(const T& item) {
        auto found = std::find(_items.begin(), _items.end(), item);
        if (found == _items.end()) return false;
        _items.erase(found);
        return true;
    }
    template <class Predicate>
    std::size_t RemoveAll(Predicate predicate) {
        return std::erase_if(_items, std::move(predicate));
    }
    void Clear() { _items.clear(); }

    bool IsEmpty() const { return _items.empty(); }
    std::size_t Count() const { return _items.size(); }
    const T& operator[](std::size_t index) const { return _items[index]; }
    auto begin() const { return _items.begin(); }
    auto end() const { return _items.end(); }

protected:
    static int Compare(const T& first, const T& second) {
        if constexpr (requires { first.CompareTo(second); }) return first.CompareTo(second);
        else return first->CompareTo(*second);
    }

    // Returns the index for a new item. Its position among equal items results from the binary search. Don't change this, because the game was
    // balanced with the resulting order.
    std::ptrdiff_t PlaceFor(const T& item) const {
        std::ptrdiff_t low = 0, high = std::ssize(_items) - 1;
        while (low <= high) {
            std::ptrdiff_t middle = low + (high - low) / 2;
            int order = Compare(_items[middle], item);
            if (order == 0) return middle;
            if (order < 0) low = middle + 1;
            else high = middle - 1;
        }
        return low;
    }

    std::vector<T> _items;
};

template <class T>
using IntPriorityListT = PriorityList<IntPriorityItemT<T>>;
template <class T>
using FloatPriorityListT = PriorityList<FloatPriorityItemT<T>>;

// A list for temporary use in code that runs often. Its memory is pooled and reused by the next list, on any thread.
template <class T>
class TempPriorityList : public PriorityList<T> {
public:
    static constexpr std::size_t MaxCapacity = 512;
    static constexpr std::size_t MaxIdle = 10;

    explicit TempPriorityList(std::size_t capacity = 0) {
        {
            std::scoped_lock lock(_pool.mutex);
            if (!_pool.idle.empty()) {
                this->_items = std::move(_pool.idle.back());
                _pool.idle.pop_back();
            }
        }
        this->_items.reserve(capacity);
    }
    ~TempPriorityList() {
        this->_items.clear();
        std::scoped_lock lock(_pool.mutex);
        bool isWorthKeeping = Capacity() > 0 && Capacity() <= MaxCapacity;
        if (isWorthKeeping && _pool.idle.size() < MaxIdle) _pool.idle.push_back(std::move(this->_items));
    }
    TempPriorityList(const TempPriorityList&) = delete;

    std::size_t Capacity() const { return this->_items.capacity(); }

private:
    struct Pool {
        std::mutex mutex;
        std::vector<std::vector<T>> idle;
    };
    static inline Pool _pool;
};

template <class T>
using TempFloatPriorityListT = TempPriorityList<FloatPriorityItemT<T>>;

}  // namespace Orvo::DataStructures
