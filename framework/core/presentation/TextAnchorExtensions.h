/*
 * Converts between enums by arithmetic on their numbers. This needs anchors numbered from 0 in
 * rows of three, and alignments numbered in the same order as the rows and columns.
 */
#pragma once

#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"

namespace Orvo::Utils {

// Splits an anchor into its vertical and horizontal alignment. Invalid values return the centre.
class TextAnchorExtensions {
public:
    static constexpr Engine::VerticalAlignment GetVerticalAlignment(Engine::ChildAlignment anchor) {
        // The anchor 5 gives row 5 / 3 = 1 here and column 5 % 3 = 2 below.
        return IsPlace(anchor) ? static_cast<Engine::VerticalAlignment>(static_cast<int>(anchor) / 3) : Engine::VerticalAlignment::Middle;
    }
    static constexpr Engine::HorizontalAlignment GetHorizontalAlignment(Engine::ChildAlignment anchor) {
        return IsPlace(anchor) ? static_cast<Engine::HorizontalAlignment>(static_cast<int>(anchor) % 3) : Engine::HorizontalAlignment::Center;
    }

private:
    static constexpr bool IsPlace(Engine::ChildAlignment anchor) {
        return anchor >= Engine::ChildAlignment::UpperLeft && anchor <= Engine::ChildAlignment::LowerRight;
    }
};

}  // namespace Orvo::Utils
