#pragma once

#include "engine/objects/Component.h"

namespace Engine {

// Takes the place of a component whose name doesn't exist, so that code can detect that the object is incomplete.
class UnknownComponent final : public Component {
public:
    static void Describe(TypeBuilder<UnknownComponent>& type);

    std::string Mistake;  // the error that was logged
};

}  // namespace Engine
