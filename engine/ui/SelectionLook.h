#pragma once

#include "engine/ui/Selectable.h"

namespace Engine {

// A component beside a button that shows in a way of its own whether that can be used.
class ISelectionLook {
public:
    virtual ~ISelectionLook() = default;
    virtual void ShowSelection(SelectionState state) = 0;
};

}  // namespace Engine
