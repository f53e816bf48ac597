#pragma once

#include <algorithm>
#include <stdexcept>
#include <vector>

namespace Orvo::Debugging::Diagnostics {

// Stores the newest items up to a fixed capacity, oldest first. Memory is allocated once.
template <class T>
class CircularBuffer {
public:
    explicit CircularBuffer(int capacity) : _buffer(Checked(capacity)) {}
    // Begins with these items, oldest first. Throws if there are too many.
    CircularBuffer(int capacity, std::vector<T> items) : CircularBuffer(capacity) {
        if (std::ssize(items) > capacity) throw std::invalid_argument("Too many items to fit circular buffer");
        std::ranges::move(items, _buffer.begin());
        _count = static_cast<int>(items.size());
    }

    int Capacity() const { return static_cast<int>(_buffer.size()); }
    int Count() const { return _count; }
    bool IsEmpty() const { return _count == 0; }
    bool IsFull() const { return _count == Capacity(); }

    // Index 0 is the oldest item.
    const T& operator[](int index) const { return _buffer[Place(index)]; }
    T& operator[](int index) { return _buffer[Place(index)]; }
    const T& Front() const { return (*this)[0]; }
    const T& Back() const { return (*this)[_count - 1]; }

    // Adds an item. If the buffer is full, removes the oldest item first.
    void PushBack(T item) {
        if (IsFull()) PopFront();
        _buffer[(_start + _count++) % Capacity()] = std::move(item);
    }
    // Adds an item as the oldest one. If the buffer is full, removes the newest item first.
    void PushFront(T item) {
        if (IsFull()) PopBack();
        _start = (_start + Capacity() - 1) % Capacity();
        _buffer[_start] = std::move(item);
        ++_count;
    }
    void PopBack() {
        (*this)[_count - 1] = T{};
        --_count;
    }
    void PopFront() {
        (*this)[0] = T{};
        _start = (_start + 1) % Capacity();
        --_count;
    }
    void Clear() {
        while (!IsEmpty()) PopFront();
    }
    // Returns the items, oldest first.
    std::vector<T> ToVector() const {
        std::vector<T> items;
        for (int i = 0; i < _count; ++i) items.push_back((*this)[i]);
        return items;
    }

private:
    static std::size_t Checked(int capacity) {
        if (capacity < 1) throw std::invalid_argument("Circular buffer cannot have negative or zero capacity.");
        return static_cast<std::size_t>(capacity);
    }
    std::size_t Place(int index) const {
        if (IsEmpty()) throw std::out_of_range("Cannot access an empty buffer.");
        if (index < 0 || index >= _count) throw std::out_of_range(fmt::format("Cannot access index {}. Buffer size is {}", index, _count));
        return static_cast<std::size_t>((_start + index) % Capacity());
    }

    std::vector<T> _buffer;
    int _start = 0;
    int _count = 0;
};

}  // namespace Orvo::Debugging::Diagnostics
