#pragma once

namespace Entities::Level {

// Whatever a rule belongs to: a skill, a tower, a talent. Rules are told apart by it, and by it alone.
class IModBehaviourDefinition {
public:
    virtual ~IModBehaviourDefinition() = default;
    virtual const std::string& UniqueID() const = 0;
};

}  // namespace Entities::Level
