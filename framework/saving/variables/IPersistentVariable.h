#pragma once

#include <string>

namespace Orvo::Saving {

// When a variable takes its value from where it is kept.
enum class PersistentVariableLoadMode { OnDemand = 0, OnEnable = 1 };

// A variable whose value outlives the run.
class IPersistentVariable {
public:
    virtual ~IPersistentVariable() = default;
    virtual std::string SaveID() const = 0;
};

}  // namespace Orvo::Saving
