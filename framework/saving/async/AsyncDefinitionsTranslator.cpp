/*
 * Maps save IDs to storages that load and release single definitions, and keeps a registry of the
 * translators in play mode. A caller gets a translator from For and reserves a definition for an
 * owner; Find resolves the ID and the storage does the loading. Storages come from the designers'
 * list and from _runtime, which is filled during play. PlayModeStarted must run before For can
 * return a translator; PlayModeEnded undoes this and drops the runtime entries.
 */
#include "framework/saving/async/AsyncDefinitionsTranslator.h"

#include "engine/content/AssetReview.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Names.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Saving {

static std::vector<AAsyncDefinitionsTranslator*> enabledTranslators;  // each translator removes itself when it is disabled

static std::string KindOf(const AAsyncDefinitionsTranslator& translator) { return Engine::ShortName(translator.DefinitionBaseType().Info()); }

// Replaces the nearest translator only if that one also supports the candidate's base type, so the
// order of enabling doesn't matter for different bases. If C derives from B and B from A, a lookup
// of C finds the translator for B either way: A's supports B, but B's doesn't support A.
AAsyncDefinitionsTranslator* AAsyncDefinitionsTranslator::For(const Engine::ClassInfo& type) {
    AAsyncDefinitionsTranslator* nearest = nullptr;
    for (AAsyncDefinitionsTranslator* translator : enabledTranslators) {
        if (translator->Supports(type) && (!nearest || nearest->Supports(translator->DefinitionBaseType()))) nearest = translator;
    }
    return nearest;
}

// An earlier translator for the same base type stays in the list, so For returns it again once
// this one is disabled.
void AAsyncDefinitionsTranslator::PlayModeStarted() {
    for (const AAsyncDefinitionsTranslator* other : enabledTranslators) {
        if (other->DefinitionBaseType() != DefinitionBaseType()) continue;
        Debug::LogWarning(
            fmt::format("[TranslatorRegistry] Translator for '{}' replaced: '{}' → '{}'. If both translators are expected to coexist, one of them "
                        "registered for the wrong base type.",
                        KindOf(*this), other->Name(), Name()));
    }
    enabledTranslators.push_back(this);
}

// Leaves the registry first, so that For can't return this translator during the release. _runtime
// is cleared last, because AllStorages returns raw pointers to the storages it owns.
void AAsyncDefinitionsTranslator::PlayModeEnded() {
    std::erase(enabledTranslators, this);
    for (AsyncDefinitionStorage* storage : AllStorages()) storage->ForceRelease();
    _runtime.clear();
}

// Find relies on this order: runtime storages come after the listed ones. Empty entries of the
// list are skipped.
std::vector<AsyncDefinitionStorage*> AAsyncDefinitionsTranslator::AllStorages() const {
    std::vector<AsyncDefinitionStorage*> storages;
    for (const auto& storage : _storages) {
        if (storage) storages.push_back(storage.get());
    }
    for (const auto& [saveID, storage] : _runtime) storages.push_back(storage.get());
    return storages;
}

// Reports definitions with the same ID, because only the last one can be found.
static const Engine::Reviewed<AAsyncDefinitionsTranslator> reviewed([](const AAsyncDefinitionsTranslator& list, Engine::AssetReview& review) {
    std::set<std::string> saveIDs;
    for (const auto& storage : list.Storages()) {
        if (storage && !storage->SaveID().empty() && !saveIDs.insert(storage->SaveID()).second)
            review.Report(fmt::format("Two definitions have the saveID '{}'. Set another one.", storage->SaveID()), "storages");
    }
});

AsyncDefinitionStorage* AAsyncDefinitionsTranslator::Find(std::string_view saveID) const {
    if (saveID.empty()) return nullptr;
    std::vector<AsyncDefinitionStorage*> storages = AllStorages();
    // Searches backwards, so a runtime storage wins over a listed one, and the later of two listed
    // duplicates wins.
    auto found = std::find_if(storages.rbegin(), storages.rend(), [&](const auto* storage) { return storage->SaveID() == saveID; });
    return found == storages.rend() ? nullptr : *found;
}

Engine::DataSheet* AAsyncDefinitionsTranslator::FindLoaded(std::string_view saveID) const {
    AsyncDefinitionStorage* storage = Find(saveID);
    return storage ? storage->LoadedAsset() : nullptr;
}

Engine::Task<> AAsyncDefinitionsTranslator::PostLoadAsync() {
    if (_preloadOnStartup) co_await ReserveAllAsync(*this);
}

Engine::Task<> AAsyncDefinitionsTranslator::ReserveAsync(std::string saveID, Owner owner, std::stop_token stop) {
    if (AsyncDefinitionStorage* storage = Find(saveID)) co_return co_await storage->LoadAsync(owner, stop);
    std::string message = fmt::format("[{}] No storage for SaveID '{}' (TBase={}).", Name(), saveID, KindOf(*this));
    if (_throwOnMissing) throw std::out_of_range(message);
    Debug::LogWarning(message);
}

void AAsyncDefinitionsTranslator::Unreserve(std::string_view saveID, Owner owner) {
    if (AsyncDefinitionStorage* storage = Find(saveID)) storage->Unreserve(owner);
}

Engine::Task<> AAsyncDefinitionsTranslator::ReserveAllAsync(Owner owner, std::stop_token stop) {
    std::vector<Engine::Task<>> loads;
    for (const auto& storage : _storages) {
        if (storage) loads.push_back(storage->LoadAsync(owner, stop));
    }
    return Engine::WhenAll(std::move(loads));
}

// Unlike ReserveAllAsync, this includes runtime definitions, which the owner may have reserved one
// by one.
void AAsyncDefinitionsTranslator::UnreserveAll(Owner owner) {
    for (AsyncDefinitionStorage* storage : AllStorages()) storage->Unreserve(owner);
}

RuntimeDefinitionStorage& AAsyncDefinitionsTranslator::Add(std::shared_ptr<RuntimeDefinitionStorage> storage) {
    const std::string& saveID = storage->SaveID();
    // Warns only if the ID is hidden in the designers' list. Adding a runtime ID again replaces
    // its entry silently.
    if (Find(saveID) && !_runtime.contains(saveID)) {
        Debug::LogWarning(fmt::format(
            "[{}] runtime definition '{}' overrides an fetchable entry. This is intentional for Remote Config-style overrides; flag it if not.",
            Name(), saveID));
    }
    return *(_runtime[saveID] = std::move(storage));
}

RuntimeDefinitionStorage& AAsyncDefinitionsTranslator::AddRuntime(const std::string& saveID, Engine::DataSheet& instance) {
    return Add(std::make_shared<RuntimeDefinitionStorage>(saveID, instance));
}

RuntimeDefinitionStorage& AAsyncDefinitionsTranslator::AddRuntimeFromJson(const std::string& saveID, const Engine::Type& type, std::string json) {
    // Rejects a wrong class now, rather than when the definition is first needed.
    if (!Supports(type.Class())) throw std::invalid_argument(fmt::format("{} is no {}", type.FullName(), KindOf(*this)));
    // Captures the type by reference, so it must outlive the storage. The JSON is moved in and
    // kept until then.
    auto make = [saveID, &type, json = std::move(json)] {
        Engine::DataSheet& definition = Engine::DataSheet::Adopt(type.New<Engine::DataSheet>(), saveID);
        Engine::JsonSerializer().Populate(json, definition);
        // Set after Populate, so that this ID wins over one from the JSON.
        Engine::As<ISavedDefinition>(&definition)->SetSaveID(saveID);
        return &definition;
    };
    return Add(std::make_shared<RuntimeDefinitionStorage>(saveID, std::move(make)));
}

bool AAsyncDefinitionsTranslator::RemoveRuntime(const std::string& saveID) {
    auto removed = _runtime.extract(saveID);
    if (removed) removed.mapped()->ForceRelease();
    return !removed.empty();
}

}  // namespace Orvo::Saving
