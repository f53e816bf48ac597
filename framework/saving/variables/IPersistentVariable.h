#pragma once

#include <string>

namespace Orvo::Saving {

// Selects when a variable loads its stored value.
enum class PersistentVariableLoadMode { OnDemand = 0, OnEnable = 1 };

// A variable whose value is stored, so that it is the same when the game is started again.
class IPersistentVariable {
public:
    virtual ~IPersistentVariable() = default;
    virtual std::string SaveID() const = 0;
};

}  // namespace Orvo::Saving
