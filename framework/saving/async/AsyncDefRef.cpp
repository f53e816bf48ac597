/*
 * Implements the part of AsyncDefRef that doesn't depend on the definition's class, which callers
 * pass as a ClassInfo. A reference holds only an ID; the translator for the class maps it to a
 * storage, and the storage holds the loaded definition. FindLoaded only looks, while Load reserves
 * and waits. Both return an untyped DataSheet, which the template then casts, reporting a wrong
 * type itself.
 */
#include "framework/saving/async/AsyncDefRef.h"

#include "engine/json/JsonReader.h"
#include "engine/json/JsonWriter.h"
#include "engine/objects/Names.h"
#include "engine/types/EnumNames.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Saving {

static std::string Header(const Engine::ClassInfo& type) { return fmt::format("[AsyncDefRef<{}>] ", Engine::ShortName(type.Info())); }

void AsyncRefDiagnostics::ReportResolveFailure(const Engine::ClassInfo& type, const std::string& saveID, AsyncRefFailureReason reason) {
    using enum AsyncRefFailureReason;
    // TryResolve calls this after every attempt, so successful ones arrive here too, with None.
    if (!StrictMode || reason == None || reason == Empty || reason == NotLoaded) return;
    Debug::LogError(fmt::format("{}Resolve failed (reason={}, saveID='{}'). See AsyncRefDiagnostics.StrictMode to silence.", Header(type),
                                Engine::EnumText(reason), saveID));
}

void AnyAsyncDefRef::ReportWrongType(const Engine::ClassInfo& type, const std::string& saveID, const Engine::DataSheet& loaded) {
    Debug::LogError(fmt::format("{}Resolve('{}'): loaded asset is {}, not assignable to {}.", Header(type), saveID, Engine::ShortName(typeid(loaded)),
                                Engine::ShortName(type.Info())));
}

Engine::DataSheet* AnyAsyncDefRef::FindLoaded(const Engine::ClassInfo& type, AsyncRefFailureReason& reason) const {
    auto* translator = AAsyncDefinitionsTranslator::For(type);
    auto* storage = translator ? translator->Find(_saveID) : nullptr;
    // The first condition that holds wins, so an empty reference is Empty even if there is no
    // translator either. Each test also guards the next one from a null pointer.
    reason = IsEmpty()              ? AsyncRefFailureReason::Empty
             : !translator          ? AsyncRefFailureReason::NoTranslator
             : !storage             ? AsyncRefFailureReason::SaveIdNotFound
             : !storage->IsLoaded() ? AsyncRefFailureReason::NotLoaded
                                    : AsyncRefFailureReason::None;
    return storage ? storage->LoadedAsset() : nullptr;
}

// The parameters are taken by value because the coroutine keeps them while it waits, when the
// reference itself may be gone. An empty ID returns null without a log message or a reservation.
Engine::Task<Engine::DataSheet*> AnyAsyncDefRef::Load(const Engine::ClassInfo& type, std::string saveID, Engine::Ref<const Engine::Tracked> owner,
                                                      std::stop_token stop) {
    if (saveID.empty()) co_return nullptr;
    Engine::Ref<AAsyncDefinitionsTranslator> translator = AAsyncDefinitionsTranslator::For(type);
    if (!translator) {
        Debug::LogError(fmt::format("{}No translator registered for {}.", Header(type), Engine::ShortName(type.Info())));
        co_return nullptr;
    }
    co_await translator->ReserveAsync(saveID, *owner, stop);
    // The translator may have been destroyed during the wait, so it is tested again and the
    // definition is looked up anew. Errors thrown by ReserveAsync aren't caught here and reach
    // whoever awaits the task.
    Engine::DataSheet* loaded = translator ? translator->FindLoaded(saveID) : nullptr;
    if (!loaded) {
        bool hasStorage = translator && translator->Find(saveID);
        Debug::LogError(fmt::format(
            "{}Resolve('{}'): TryFindLoaded returned false. {}", Header(type), saveID,
            hasStorage ? "Storage exists but LoadedAsset is null after LoadAsync — fetchable load returned null without throwing (stale GUID in "
                         "Fast Mode, or storage was concurrently released by leak-sweep mid-load)."
                       : "Storage missing in translator (not registered or removed since last Reserve — race with translator teardown?)."));
    }
    co_return loaded;
}

// An empty reference is written as an empty string.
void WriteJson(Engine::JsonWriter& writer, const AnyAsyncDefRef& reference) { writer.Text(reference._saveID); }
void ReadJson(const Engine::JsonReader& reader, AnyAsyncDefRef& reference) { reference._saveID = ReadID(reader); }

}  // namespace Orvo::Saving
