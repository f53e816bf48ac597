#pragma once

#include "engine/ui/Selectable.h"

namespace Engine {

// Implemented by components that show in their own way whether the button on their object can be used.
class ISelectionLook {
public:
    virtual ~ISelectionLook() = default;
    virtual void ShowSelection(SelectionState state) = 0;
};

}  // namespace Engine
