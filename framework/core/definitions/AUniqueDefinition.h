#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"

namespace Orvo::Data {

class IUniqueDefinition {
public:
    virtual ~IUniqueDefinition() = default;
    virtual const std::string& UniqueID() const = 0;
};

// A data sheet that is found by its unique ID.
class AUniqueDefinition : public Core::EnhancedDataSheet, public virtual IUniqueDefinition {
public:
    static void Describe(Engine::TypeBuilder<AUniqueDefinition>& type);

    const std::string& UniqueID() const override { return _uniqueID; }
    void SetUniqueID(std::string id) { _uniqueID = std::move(id); }

private:
    std::string _uniqueID;  // identifies the object in code and data; must be unique among objects of its kind
};

}  // namespace Orvo::Data
