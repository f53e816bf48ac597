#pragma once

namespace Entities::Level {

// The owner of a special rule: a skill, a tower or a talent. There is at most one active rule for each owner.
class IModBehaviourDefinition {
public:
    virtual ~IModBehaviourDefinition() = default;
    virtual const std::string& UniqueID() const = 0;
};

}  // namespace Entities::Level
