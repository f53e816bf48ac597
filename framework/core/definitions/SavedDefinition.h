#pragma once

#include "framework/core/definitions/AUniqueDefinition.h"

namespace Orvo::Saving {

// A definition that saves refer to by its ID. An invalid one is a placeholder for an ID that this version of the game doesn't know.
class ISavedDefinition : public virtual Data::IUniqueDefinition {
public:
    virtual const std::string& SaveID() const = 0;
    virtual void SetSaveID(std::string id) = 0;
    virtual bool IsValid() const = 0;
    virtual void Invalidate(std::string saveID) = 0;
};

class ASavedDefinition : public Core::EnhancedDataSheet, public virtual ISavedDefinition {
public:
    bool IsValid() const override { return _isValid; }
    void Invalidate(std::string saveID) override {
        SetSaveID(std::move(saveID));
        _isValid = false;
    }
    std::string ToString() const { return fmt::format("{} [{}]", Name(), SaveID()); }

private:
    bool _isValid = true;
};

// A definition whose unique ID is used both for lookups and in saves.
class SavedDefinition : public ASavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<SavedDefinition>& type);
    const std::string& UniqueID() const override { return _uniqueID; }
    const std::string& SaveID() const override { return _uniqueID; }
    void SetSaveID(std::string id) override { _uniqueID = std::move(id); }

    // Returns the name for analytics, which designers can set. Defaults to the unique ID.
    const std::string& AnalyticsID() const { return _analyticsID.empty() ? UniqueID() : _analyticsID; }

private:
    std::string _uniqueID;     // identifies the object in saves; must be unique among objects of its kind, and must never change
    std::string _analyticsID;  // the name in analytics events; if empty, _uniqueID is used
};

}  // namespace Orvo::Saving
