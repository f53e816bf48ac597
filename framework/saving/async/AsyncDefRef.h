#pragma once

#include "framework/saving/async/AsyncDefinitionsTranslator.h"

namespace Orvo::Saving {

enum class AsyncRefFailureReason { None = 0, Empty = 1, NoTranslator = 2, SaveIdNotFound = 3, NotLoaded = 4, WrongType = 5 };

// In strict mode, references that can't be resolved are logged as errors, unless they are empty or their definition isn't loaded yet.
namespace AsyncRefDiagnostics {

inline bool StrictMode = false;
void ReportResolveFailure(const Engine::ClassInfo& type, const std::string& saveID, AsyncRefFailureReason reason);

}  // namespace AsyncRefDiagnostics

class AnyAsyncDefRef {
public:
    const std::string& SaveID() const { return _saveID; }
    bool IsEmpty() const { return _saveID.empty(); }
    auto operator<=>(const AnyAsyncDefRef&) const = default;

    // Write and read the reference as the ID of its definition. If the JSON value isn't a string, the read reference is empty.
    friend void WriteJson(Engine::JsonWriter& writer, const AnyAsyncDefRef& reference);
    friend void ReadJson(const Engine::JsonReader& reader, AnyAsyncDefRef& reference);

protected:
    using Owner = AsyncDefinitionStorage::Owner;
    AnyAsyncDefRef() = default;
    explicit AnyAsyncDefRef(std::string saveID) : _saveID(std::move(saveID)) {}

    Engine::DataSheet* FindLoaded(const Engine::ClassInfo& type, AsyncRefFailureReason& reason) const;
    static Engine::Task<Engine::DataSheet*> Load(const Engine::ClassInfo& type, std::string saveID, Engine::Ref<const Engine::Tracked> owner,
                                                 std::stop_token stop);
    static void ReportWrongType(const Engine::ClassInfo& type, const std::string& saveID, const Engine::DataSheet& loaded);

private:
    std::string _saveID;
};

// A reference to a definition that may not be loaded. Saves and designers' data contain its ID.
//
//     MapDefinition* map = co_await _map.ResolveAsync(*this);   // loads and reserves it
//     _map.Unreserve(*this);                                    // allows to unload it
template <class T>
class AsyncDefRef : public AnyAsyncDefRef {
public:
    AsyncDefRef() = default;
    explicit AsyncDefRef(std::string saveID) : AnyAsyncDefRef(std::move(saveID)) {}
    explicit AsyncDefRef(const T& definition) : AnyAsyncDefRef(definition.SaveID()) {}

    // Returns the definition if it is already loaded, without reserving it. Otherwise returns null and sets reason.
    T* TryResolve(AsyncRefFailureReason& reason) const {
        Engine::DataSheet* loaded = FindLoaded(Engine::ClassInfoOf<T>, reason);
        T* definition = Engine::As<T>(loaded);
        if (loaded && !definition) reason = AsyncRefFailureReason::WrongType;
        AsyncRefDiagnostics::ReportResolveFailure(Engine::ClassInfoOf<T>, SaveID(), reason);
        return definition;
    }
    T* Resolve() const {
        AsyncRefFailureReason reason;
        return TryResolve(reason);
    }

    // Reserves the definition for the owner and loads it. If there is no definition with this ID, logs an error and returns null. Designers can
    // choose in the translator that it throws instead.
    Engine::Task<T*> ResolveAsync(Owner owner, std::stop_token stop = {}) const {
        return Check(SaveID(), Load(Engine::ClassInfoOf<T>, SaveID(), &owner, std::move(stop)));
    }
    void Unreserve(Owner owner) const {
        if (auto* translator = AAsyncDefinitionsTranslator::For(Engine::ClassInfoOf<T>)) translator->Unreserve(SaveID(), owner);
    }

private:
    static Engine::Task<T*> Check(std::string saveID, Engine::Task<Engine::DataSheet*> load) {
        Engine::DataSheet* loaded = co_await load;
        T* definition = Engine::As<T>(loaded);
        if (loaded && !definition) ReportWrongType(Engine::ClassInfoOf<T>, saveID, *loaded);
        co_return definition;
    }
};

namespace AsyncRefUtils {

template <class T>
Engine::Task<std::vector<T*>> LoadAllAsync(const std::vector<AsyncDefRef<T>>& references, AsyncDefinitionStorage::Owner owner,
                                           std::stop_token stop = {}) {
    std::vector<Engine::Task<T*>> loads;
    for (const auto& reference : references) loads.push_back(reference.ResolveAsync(owner, stop));
    return Engine::WhenAll(std::move(loads));
}
template <class T>
void UnreserveAll(const std::vector<AsyncDefRef<T>>& references, AsyncDefinitionStorage::Owner owner) {
    for (const auto& reference : references) reference.Unreserve(owner);
}

}  // namespace AsyncRefUtils

}  // namespace Orvo::Saving
