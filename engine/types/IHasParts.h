#pragma once

#include <string>
#include <vector>

namespace Engine {

// An object with parts that other data choose by their name, such as the states of a look. ./play --check compares these names.
class IHasParts {
public:
    virtual ~IHasParts() = default;
    virtual std::vector<std::string> PartNames() const = 0;
};

}  // namespace Engine
