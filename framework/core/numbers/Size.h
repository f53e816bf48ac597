/*
 * Small value types for the size of a grid and the margins of a rectangle, with a hash that lets
 * Size be a key in unordered containers.
 */
#pragma once

#include <fmt/format.h>

#include "engine/math/Vector.h"

namespace Orvo::DataStructures {

// The size of a grid in cells.
struct Size {
    static void Describe(auto& type) {
        type.template Fields<&Size::Width, &Size::Height>();
        type.Saved("W", &Size::Width);
        type.Saved("H", &Size::Height);
    }

    // The number of cells, not the length of a side: 4 by 3 gives 12.
    int Length() const { return Width * Height; }
    // The upper ends are excluded: a Width of 4 allows x from 0 to 3, and a size of 0 contains no
    // cell.
    bool Contains(int x, int y) const { return x >= 0 && x < Width && y >= 0 && y < Height; }
    bool Contains(const glm::ivec2& cell) const { return Contains(cell.x, cell.y); }
    std::string ToString() const { return fmt::format("({}, {})", Width, Height); }
    bool operator==(const Size& other) const = default;

    int Width = 0, Height = 0;
};

// Margins on the four sides of a rectangle.
struct URectOffset {
    static void Describe(auto& type) {
        type.template BothCapitalized<&URectOffset::Left, &URectOffset::Right, &URectOffset::Top, &URectOffset::Bottom>();
    }

    float Horizontal() const { return Left + Right; }
    float Vertical() const { return Top + Bottom; }
    std::string ToString() const { return fmt::format("RectOffset (l:{} r:{} t:{} b:{})", Left, Right, Top, Bottom); }

    float Left = 0, Right = 0, Top = 0, Bottom = 0;
};

}  // namespace Orvo::DataStructures

template <>
struct std::hash<Orvo::DataStructures::Size> {
    // Built from the same two fields that operator== compares, so equal sizes get equal hashes. A
    // new field in Size that should affect lookups belongs here too.
    std::size_t operator()(const Orvo::DataStructures::Size& size) const noexcept { return size.Width ^ size.Height; }
};
