#pragma once

#include "engine/Log.h"
#include "engine/callbacks/Signal.h"
#include "framework/saving/async/AsyncDefRef.h"

namespace Orvo::Saving {

// Keeps the definition of one reference loaded while KeepLoaded is true. Reports when it was loaded, and before another reference replaces it.
// SetKeepLoaded(false) and the destructor release it without a report.
template <class T>
class AsyncRefHolder : public Engine::Tracked {
public:
    AsyncRefHolder() = default;
    explicit AsyncRefHolder(AsyncDefRef<T> reference) { SetReference(std::move(reference)); }
    AsyncRefHolder(const AsyncRefHolder&) = delete;
    ~AsyncRefHolder() override { Release(); }

    const AsyncDefRef<T>& Reference() const { return _reference; }
    void SetReference(AsyncDefRef<T> reference) {
        if (reference == _reference) return;
        Engine::ObjectId self = Id();
        if (_definition) OnDefinitionRelease.Dispatch(*_definition);
        if (self.HasEnded()) return;
        Release();
        _reference = std::move(reference);
        if (_keepLoaded) StartLoading();
    }
    // Returns the loaded definition. Returns null if it is still loading or isn't kept loaded.
    T* Definition() const { return _definition.Get(); }

    bool KeepLoaded() const { return _keepLoaded; }
    void SetKeepLoaded(bool keepLoaded) {
        if (keepLoaded == std::exchange(_keepLoaded, keepLoaded)) return;
        if (keepLoaded) StartLoading();
        else Release();
    }

    // Releases the definition and removes all listeners, after notifying them.
    void Dispose() {
        Engine::ObjectId self = Id();
        SetReference({});
        if (self.HasEnded()) return;
        OnDefinitionChanged.RemoveAllListeners();
        OnDefinitionRelease.RemoveAllListeners();
    }

    Engine::Signal<T&> OnDefinitionChanged;
    Engine::Signal<T&> OnDefinitionRelease;

private:
    void StartLoading() {
        _load = std::stop_source();
        Load(this, _reference, _load.get_token());
    }
    void Release() {
        _load.request_stop();
        _definition = nullptr;
        _reference.Unreserve(*this);
    }
    static Engine::Task<> Load(Engine::Ref<AsyncRefHolder> self, AsyncDefRef<T> reference, std::stop_token stop) {
        try {
            T* definition = co_await reference.ResolveAsync(*self, stop);
            if (!definition || !self) co_return;
            self->_definition = definition;
            self->OnDefinitionChanged.Dispatch(*definition);
        } catch (const std::exception& error) {
            Engine::Log::Error("[AsyncRefHolder] Load failed for '" + reference.SaveID() + "': " + error.what());
        }
    }

    AsyncDefRef<T> _reference;
    Engine::Ref<T> _definition;
    bool _keepLoaded = true;
    std::stop_source _load{std::nostopstate};
};

// Keeps a list of definitions loaded until another list is set or this object is destroyed. Definitions that are in both lists aren't reloaded.
template <class T>
class AsyncRefsLoader : public Engine::Tracked {
public:
    using References = std::vector<AsyncDefRef<T>>;
    AsyncRefsLoader() = default;
    AsyncRefsLoader(const AsyncRefsLoader&) = delete;
    ~AsyncRefsLoader() override { UnreserveAll(); }

    bool IsLoading() const { return _isLoading; }
    // Loads the new list of definitions, and releases those that are only in the previous list. Returns false if the load was cancelled, for example
    // because this function was called again.
    Engine::Task<bool> LoadAllAsync(References references) {
        _load.request_stop();
        _load = std::stop_source();
        _isLoading = true;
        References previousReferences = std::exchange(_references, references);
        std::erase_if(previousReferences,
                      [&](const auto& old) { return std::find(_references.begin(), _references.end(), old) != _references.end(); });
        AsyncRefUtils::UnreserveAll(previousReferences, *this);
        return Load(this, std::move(references), _load.get_token());
    }
    bool CancelLoading() {
        if (!_isLoading) return false;
        UnreserveAll();
        return true;
    }
    void UnreserveAll() {
        _load.request_stop();
        _isLoading = false;
        AsyncRefUtils::UnreserveAll(std::exchange(_references, {}), *this);
    }

    Engine::Signal<> OnLoadComplete;

private:
    static Engine::Task<bool> Load(Engine::Ref<AsyncRefsLoader> self, References references, std::stop_token stop) {
        try {
            co_await AsyncRefUtils::LoadAllAsync(references, *self, stop);
        } catch (const Engine::Cancelled&) {
            co_return false;
        } catch (...) {
            if (self && !stop.stop_requested()) self->_isLoading = false;
            throw;
        }
        if (!self || stop.stop_requested()) co_return false;
        self->_isLoading = false;
        self->OnLoadComplete.Dispatch();
        co_return true;
    }

    References _references;
    bool _isLoading = false;
    std::stop_source _load{std::nostopstate};
};

// Keeps definitions loaded while this object exists:
//
//     auto reserved = co_await TempAsyncRefReservation<MapDefinition>::Acquire({map});
//     Draw(*reserved->Asset());
template <class T>
class TempAsyncRefReservation : public Engine::Tracked {
public:
    using References = std::vector<AsyncDefRef<T>>;
    explicit TempAsyncRefReservation(References references) : _references(std::move(references)) {}
    TempAsyncRefReservation(const TempAsyncRefReservation&) = delete;
    ~TempAsyncRefReservation() override { AsyncRefUtils::UnreserveAll(_references, *this); }

    static Engine::Task<std::shared_ptr<TempAsyncRefReservation>> Acquire(References references, std::stop_token stop = {}) {
        auto reservation = std::make_shared<TempAsyncRefReservation>(std::move(references));
        co_await AsyncRefUtils::LoadAllAsync(reservation->_references, *reservation, stop);
        co_return reservation;
    }

    T* Asset(std::size_t index = 0) const { return _references.at(index).Resolve(); }

private:
    References _references;
};

}  // namespace Orvo::Saving
