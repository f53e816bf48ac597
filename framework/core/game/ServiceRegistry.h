#pragma once

#include <memory>
#include <unordered_map>

#include "engine/callbacks/Listeners.h"
#include "framework/core/game/AServicesAwaiter.h"
#include "framework/core/game/IService.h"

namespace Orvo::Core {

// A type under which services are registered. Its place is an index into the registry, so that lookups need no search.
struct ServiceType {
    const std::type_info* info;
    std::size_t place = 0;  // assigned with the first registration; 0 if there was none yet
};
template <ServiceKey T>
inline constinit ServiceType ServiceTypeOf{&typeid(T)};

// A service, the type under which it is registered, and a function that passes it to a callback for that type.
struct AnyService {
    AnyService() = default;
    template <ServiceKey T>
    explicit AnyService(T* service)
        : type(&ServiceTypeOf<T>), address(service), object(Engine::As<Engine::Tracked>(service)), callListener(CallListener<T>) {}

    template <ServiceKey T>
    static void CallListener(const Engine::AnyAction& listener, void* service) {
        listener.Call<T&>(*static_cast<T*>(service));
    }

    ServiceType* type = nullptr;
    void* address = nullptr;  // the service, converted to a pointer to the type under which it is registered
    Engine::Ref<Engine::Tracked> object;
    void (*callListener)(const Engine::AnyAction& listener, void* service) = nullptr;
};

// Stores the services by type, and the callbacks that wait for them. Destroyed services aren't found any more.
class ServiceRegistry {
public:
    const AnyService* Find(const ServiceType& type) const {
        if (type.place >= _services.size()) return nullptr;
        const AnyService& service = _services[type.place];
        return service.object ? &service : nullptr;
    }
    std::vector<AnyService> All() const;

    void Put(const AnyService& service);
    void Remove(const ServiceType& type) { _services[type.place] = {}; }
    void Clear() { _services.clear(); }

    // The order in which the callbacks that wait for the same service are called. Each callback is called once.
    enum class Queue { InOrder, NewestFirst };
    void Wait(const ServiceType& type, Engine::AnyAction callback, Queue queue);
    void StopWaiting(const ServiceType& type, const Engine::AnyAction& callback, Queue queue);
    void Wait(std::unique_ptr<AServicesAwaiter> awaiter) { _awaiters.push_back(std::move(awaiter)); }
    void StopWaiting(const AServicesAwaiter& awaiter);
    void NotifyWaiting(const AnyService& service);

private:
    void NotifyAwaiters();

    std::vector<AnyService> _services;  // indexed by the place of their type
    // Waiting callbacks by the type of the service; one list for each value of Queue.
    std::unordered_map<const ServiceType*, std::array<Engine::ListenerList, 2>> _waiting;
    std::vector<std::unique_ptr<AServicesAwaiter>> _awaiters;
};

}  // namespace Orvo::Core
