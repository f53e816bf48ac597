/*
 * Keeps data of season modules in a tree with two levels: the unique ID of a provider leads to its
 * scope, and the unique ID of a consumer leads to the entry in that scope. Reading goes through
 * TryGetScope and creates nothing, while GetOrCreateScope adds a missing scope. A new node is
 * registered with its parent and the parent is marked for saving, so that the node becomes part of
 * the saved tree.
 */
#include "liveops/seasons/modules/PersistenceProviderModule.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Seasonality {

using Saving::DirtyFlag;

// Returns null for a null ID as well as for an unknown one. The map keeps its ownership of the
// result.
template <class Entries>
static auto* EntryOf(const Entries& entries, const SeasonModuleID* id) {
    auto found = id ? entries.find(id->UniqueID()) : entries.end();
    return found == entries.end() ? nullptr : found->second.get();
}

APersistenceProviderEntry* ProviderScopeEntry::Find(const SeasonModuleID* consumerID) const { return EntryOf(_entries, consumerID); }

void ProviderScopeEntry::Set(const SeasonModuleID& consumerID, std::shared_ptr<APersistenceProviderEntry> created) {
    auto& entry = _entries[consumerID.UniqueID()];
    // The old entry is unregistered before the assignment, which may destroy it. For a new ID,
    // operator[] has just added a null pointer.
    UnregisterNode(entry.get());
    entry = std::move(created);
    RegisterNode(entry.get());
    SetDirty(DirtyFlag::OnEndOfFrame);
}

ProviderScopeEntry* SeasonPersistenceProviderData::TryGetScope(const SeasonModuleID* providerID) const { return EntryOf(_scopes, providerID); }

ProviderScopeEntry& SeasonPersistenceProviderData::GetOrCreateScope(const SeasonModuleID& providerID) {
    auto& scope = _scopes[providerID.UniqueID()];
    // An existing scope is returned as it is, without marking the save as changed.
    if (!scope) {
        scope = std::make_shared<ProviderScopeEntry>();
        RegisterNode(scope.get());
        SetDirty(DirtyFlag::OnEndOfFrame);
    }
    return *scope;
}

ProviderScopeEntry* PersistenceProviderModule::TryGetScope() const { return _dataVariable ? _dataVariable->GetValue()->TryGetScope(ID()) : nullptr; }

bool PersistenceProviderModule::HasEntry(const SeasonModuleID* consumerID) const {
    auto* scope = TryGetScope();
    return scope && scope->HasEntry(consumerID);
}

ProviderScopeEntry* PersistenceProviderModule::GetOrCreateScope(const SeasonModuleID* consumerID) {
    // The first missing part in this order gives the message. Only the message about the variable
    // ends with the unique ID of this module.
    const char* missing = !consumerID      ? "Null consumer ID passed to GetOrCreateEntry."
                          : !_dataVariable ? "_DataVariable not assigned on "
                          : !ID()          ? "Missing SeasonModuleID on provider."
                                           : nullptr;
    if (!missing) return &_dataVariable->GetValue()->GetOrCreateScope(*ID());
    Debug::LogError(fmt::format("[PersistenceProviderModule] {}{}", missing, consumerID && !_dataVariable ? UniqueID() + "." : ""), this);
    return nullptr;
}

// Returns null if the owner has no season or the reference has no ID.
PersistenceProviderModule* PersistenceProviderReference::TryResolve(const ASeasonModule& owner) const {
    return owner.ParentSeason() && _ID ? owner.ParentSeason()->TryGetModule<PersistenceProviderModule>(_ID.Get()) : nullptr;
}

void ProviderScopeEntry::Describe(Engine::TypeBuilder<ProviderScopeEntry>& type) { type.Saved<&ProviderScopeEntry::_entries>(); }
void SeasonPersistenceProviderData::Describe(Engine::TypeBuilder<SeasonPersistenceProviderData>& type) {
    type.Saved<&SeasonPersistenceProviderData::_scopes>();
}
void PersistenceProviderModule::Describe(Engine::TypeBuilder<PersistenceProviderModule>& type) {
    type.SaveName("PersistenceProviderModule").Base<UniqueSeasonModule>();
    type.Field("data", &PersistenceProviderModule::_dataVariable).Needed();
}
void PersistenceProviderReference::Describe(Engine::TypeBuilder<PersistenceProviderReference>& type) {
    type.Both("id", &PersistenceProviderReference::_ID);
}
static const Engine::Described<SeasonPersistenceProviderDataVariable> variable;

}  // namespace Orvo::Seasonality
