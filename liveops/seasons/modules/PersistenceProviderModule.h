#pragma once

#include "liveops/seasons/SeasonInstance.h"

// Module data that persist after the end of a season.
namespace Orvo::Seasonality {

class APersistenceProviderEntry : public Saving::APersistentSaveNode {};

// Contains the entries of modules, by the unique IDs of the modules.
class ProviderScopeEntry : public Saving::APersistentSaveNode {
public:
    static void Describe(Engine::TypeBuilder<ProviderScopeEntry>& type);
    bool HasEntry(const SeasonModuleID* consumerID) const { return Find(consumerID); }
    template <std::derived_from<APersistenceProviderEntry> T>
    T* TryGet(const SeasonModuleID* consumerID) const {
        return Engine::As<T>(Find(consumerID));
    }
    // Returns the entry of the module with this ID, and creates it if there is none. Replaces an entry of another type.
    template <std::derived_from<APersistenceProviderEntry> T>
    T& GetOrCreate(const SeasonModuleID& consumerID) {
        if (T* existing = TryGet<T>(&consumerID)) return *existing;
        auto created = std::make_shared<T>();
        Set(consumerID, created);
        return *created;
    }
    void OnRegistered() override { RegisterNodes(_entries); }
    void OnUnregistered() override { UnregisterNodes(_entries); }

private:
    APersistenceProviderEntry* Find(const SeasonModuleID* consumerID) const;
    void Set(const SeasonModuleID& consumerID, std::shared_ptr<APersistenceProviderEntry> entry);

    std::map<std::string, std::shared_ptr<APersistenceProviderEntry>> _entries;
};

class SeasonPersistenceProviderData : public Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<SeasonPersistenceProviderData>& type);
    void Initialize() override { RegisterNodes(_scopes); }
    void WriteDefaults() override { _scopes.clear(); }
    ProviderScopeEntry* TryGetScope(const SeasonModuleID* providerID) const;
    ProviderScopeEntry& GetOrCreateScope(const SeasonModuleID& providerID);

private:
    std::map<std::string, std::shared_ptr<ProviderScopeEntry>> _scopes;
};
class SeasonPersistenceProviderDataVariable : public Saving::APersistentTreeVariable<SeasonPersistenceProviderData> {};

// Gives the modules of a run access to data that persist after its end. Each run has one provider, and all providers use the same variable. Other
// modules of the run find it with a PersistenceProviderReference:
//
//     auto* provider = _store.TryResolve(*this);
//     auto* best = provider ? provider->GetOrCreateEntry<BestStage>(ID()) : nullptr;
class PersistenceProviderModule : public UniqueSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<PersistenceProviderModule>& type);
    int InitPriority() const override { return -100; }

    bool HasEntry(const SeasonModuleID* consumerID) const;
    template <std::derived_from<APersistenceProviderEntry> T>
    T* TryGetEntry(const SeasonModuleID* consumerID) const {
        auto* scope = TryGetScope();
        return scope ? scope->TryGet<T>(consumerID) : nullptr;
    }
    // Returns the entry of the module with this ID, and creates it if there is none. Returns null and logs an error if an ID or the variable isn't
    // set.
    template <std::derived_from<APersistenceProviderEntry> T>
    T* GetOrCreateEntry(const SeasonModuleID* consumerID) {
        auto* scope = GetOrCreateScope(consumerID);
        return scope ? &scope->GetOrCreate<T>(*consumerID) : nullptr;
    }

private:
    ProviderScopeEntry* TryGetScope() const;
    ProviderScopeEntry* GetOrCreateScope(const SeasonModuleID* consumerID);

    Engine::Ref<SeasonPersistenceProviderDataVariable> _dataVariable;  // stores the data of other modules
};

class PersistenceProviderReference {
public:
    static void Describe(Engine::TypeBuilder<PersistenceProviderReference>& type);
    SeasonModuleID* ID() const { return _ID.Get(); }
    bool HasID() const { return static_cast<bool>(_ID); }
    // Returns the provider in the owner's run.
    PersistenceProviderModule* TryResolve(const ASeasonModule& owner) const;

private:
    Engine::Ref<SeasonModuleID> _ID;
};

}  // namespace Orvo::Seasonality
