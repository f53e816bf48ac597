#pragma once

#include "engine/callbacks/Promise.h"
#include "engine/math/Vector.h"
#include "engine/objects/Component.h"
#include "engine/tasks/FrameWaits.h"
#include "framework/core/game/HandlerList.h"
#include "framework/core/game/IApplicationPauseHandler.h"
#include "framework/core/game/IApplicationQuitHandler.h"
#include "framework/core/game/IOnEndOfFrameHandler.h"
#include "framework/core/game/IServiceRegistrationHandler.h"
#include "framework/core/game/IUpdateHandler.h"
#include "framework/core/game/ServiceRegistry.h"

namespace Orvo::Core {

class GameVersion;
class IGlobalEventAggregator;
template <class T>
class ServicePromise;
template <class T>
class ServiceWait;
template <class... T>
class ServicesAwaiter;

// The root object of the running game. It stores the services and calls the handlers for updates, ends of frames, pauses and quitting. The first
// scene contains it. While no root exists, and after the game has quit, most static functions do nothing and return null.
class AGame : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGame>& type);

    AGame();
    ~AGame() override;

    // Returns the current game root. If there is none, logs the reason and returns null.
    static AGame* Instance();
    static bool HasInstance();

    // Registers the service as T, which can be an interface or a class. Lookups of other types don't find the service.
    template <ServiceKey T>
    static void RegisterService(T* service) {
        Register(AnyService(service));
    }
    template <ServiceKey T>
    static bool UnregisterService(T* service) {
        return Unregister(ServiceTypeOf<T>, service);
    }
    // Removes the service that is registered as T, and returns it.
    template <ServiceKey T>
    static T* UnregisterService() {
        return static_cast<T*>(Unregister(ServiceTypeOf<T>));
    }

    template <ServiceKey T>
    static T* Service() {
        const AnyService* service = Find(ServiceTypeOf<T>);
        return service ? static_cast<T*>(service->address) : nullptr;
    }
    // Returns a service that every boot provides. Throws if it is missing. For services that may be missing, use Service.
    template <ServiceKey T>
    static T& The() {
        if (T* service = Service<T>()) return *service;
        ThrowMissing(typeid(T));
    }
    template <ServiceKey T>
    static bool TryGetService(T*& service) {
        return (service = Service<T>()) != nullptr;
    }
    // Looks up one service for each pointer. Sets a pointer to null if its service is missing. Returns true if all services were found.
    template <ServiceKey... T>
    static bool TryGetServices(T*&... services) {
        return (TryGetService(services) & ...);
    }
    template <ServiceKey T, class Cast>
    static bool TryGetServiceAndCast(Cast*& service) {
        return (service = Engine::As<Cast>(Service<T>())) != nullptr;
    }
    template <ServiceKey T>
    static bool IsServiceRegistered() {
        return Find(ServiceTypeOf<T>) != nullptr;
    }
    template <ServiceKey T>
    static bool IsServiceRegisteredWith(const T* service) {
        return service && Service<T>() == service;
    }
    static std::vector<AnyService> Services();
    // Returns all services that are a T, with the type under which each is registered.
    template <class T>
    static std::vector<std::pair<const std::type_info*, T*>> ServicesOfType();
    // Removes all services, and destroys the objects of services that are components.
    static void ClearAllServices();

    // Waits until the service is registered, and returns it:
    //
    //     auto& levels = co_await AGame::WaitForService<LevelManager>();
    template <ServiceKey T>
    static ServiceWait<T> WaitForService() {
        return {};
    }
    // Calls a function as soon as the service is registered:
    //
    //     AGame::WhenService<LevelManager>().Then({this, &Hud::OnLevelManager});
    template <ServiceKey T>
    static ServicePromise<T> WhenService() {
        return ServicePromise<T>(false);
    }
    template <ServiceKey T>
    static ServicePromise<T> WhenServiceWeak() {
        return ServicePromise<T>(true);
    }
    // Calls the callback once: immediately if the service is already registered, otherwise as soon as it is registered.
    template <ServiceKey T>
    static void AddOnServiceCallback(Engine::Action<T&> callback) {
        CallOrWait(std::move(callback), ServiceRegistry::Queue::InOrder);
    }
    template <ServiceKey T>
    static void RemoveOnServiceCallback(const Engine::Action<T&>& callback) {
        StopWaiting(ServiceTypeOf<T>, callback, ServiceRegistry::Queue::InOrder);
    }
    // Calls a member function once: immediately if the service is already registered, otherwise as soon as it is registered. Among several waiting
    // functions, the newest one is called first.
    template <ServiceKey T>
    static void OnServiceWeak(Engine::Action<T&> callback) {
        CallOrWait(std::move(callback), ServiceRegistry::Queue::NewestFirst);
    }
    template <ServiceKey T>
    static void CancelOnServiceWeak(const Engine::Action<T&>& callback) {
        StopWaiting(ServiceTypeOf<T>, callback, ServiceRegistry::Queue::NewestFirst);
    }
    // Calls the callback once, as soon as all services are registered. If they already are, calls it immediately and returns null.
    template <ServiceKey... T>
    static Engine::Ref<AServicesAwaiter> OnServices(std::type_identity_t<Engine::Action<T&...>> callback) {
        return CallOrWait(std::make_unique<ServicesAwaiter<T...>>(std::move(callback)));
    }
    static void UnregisterServicesAwaiter(const AServicesAwaiter& awaiter);

    // Add and remove objects that are notified of frames, pauses, the end of the game or registered services. Only needed for objects that aren't
    // services, because services are added and removed automatically.
    static void AddUpdateHandler(IUpdateHandler& handler);
    static void RemoveUpdateHandler(const IUpdateHandler& handler);
    static void AddApplicationPauseHandler(IApplicationPauseHandler& handler);
    static void RemoveApplicationPauseHandler(const IApplicationPauseHandler& handler);
    static void AddApplicationQuitHandler(IApplicationQuitHandler& handler);
    static void RemoveApplicationQuitHandler(const IApplicationQuitHandler& handler);
    static void AddServiceRegistrationHandler(IServiceRegistrationHandler& handler);
    static void RemoveServiceRegistrationHandler(const IServiceRegistrationHandler& handler);

    // Calls the action once at the end of this frame, before it is drawn, even if it was added several times. If there is no game root, it is called
    // by the next one.
    static void AddEOFCallback(Engine::Action<> action);
    static bool RemoveEOFCallback(const Engine::Action<>& action);
    static bool ContainsEOFCallback(const Engine::Action<>& action);

    // IsMainThread returns whether the caller is on the main thread. CallOnMainThread runs the action immediately if that is the case, otherwise in
    // the main thread's next update. Both functions are thread-safe.
    static bool IsMainThread();
    static void CallOnMainThread(Engine::Action<> action);

    // Delivers events between features. A new game root creates a new aggregator.
    static IGlobalEventAggregator& GlobalEventAggregator();
    // Dispatched when a game root is created, also after a soft reboot.
    static Engine::Signal<>& GameBootingStarted();
    // Returns whether the boot has finished and the first view is open. Set by the boot loader.
    static bool IsLoaded();
    static void SetIsLoaded(bool loaded);
    static Engine::Promise<>& WhenLoadedPromise();

    // Returns the position on the canvas that covers a point in the world.
    static Engine::Vector3 TransformPositionToUISpace(const Engine::Vector3& worldPosition, const Engine::Camera& worldCamera,
                                                      const Engine::Canvas& canvas);

    static std::string GetPlatformInfo();
    static void SetPlatformInfo(std::string info);
    static Engine::Signal<>& OnPlatformInfoChanged();

    // The version of the running game, as set by designers.
    GameVersion* GetGameVersion() const { return _gameVersion.Get(); }
    virtual bool IsFirstOpen() = 0;
    virtual bool IsFirstOpenInCurrentVersion() = 0;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnPause(bool paused) override;
    void OnQuit() override;
    void OnDestroy() override;
    int ExecutionOrder() const override { return std::numeric_limits<int>::min(); }

    virtual bool UseDontDestroyOnLoad() const = 0;
    virtual void Initialize();
    virtual std::string InitializePlatformInfo();
    std::string LogHeader() const;

private:
    [[noreturn]] static void ThrowMissing(const std::type_info& type);
    static const AnyService* Find(const ServiceType& type) { return _alive ? _alive->_services.Find(type) : nullptr; }
    static void Register(const AnyService& service);
    static bool Unregister(const ServiceType& type, const void* service);
    static void* Unregister(const ServiceType& type);
    void TakeOut(const AnyService& service);
    template <class T>
    static void CallOrWait(Engine::Action<T&> callback, ServiceRegistry::Queue queue) {
        if (T* service = Service<T>()) callback(*service);
        else Wait(ServiceTypeOf<T>, std::move(callback), queue);
    }
    static void Wait(const ServiceType& type, Engine::AnyAction callback, ServiceRegistry::Queue queue);
    static void StopWaiting(const ServiceType& type, const Engine::AnyAction& callback, ServiceRegistry::Queue queue);
    static Engine::Ref<AServicesAwaiter> CallOrWait(std::unique_ptr<AServicesAwaiter> awaiter);

    void AddHandlers(Engine::Tracked& service);
    void RemoveHandlers(Engine::Tracked& service);

    void BecomeInstance();
    void Leave();
    Engine::Task<> CallHandlers();  // calls the handlers of each frame
    void RegisterEndOfFrameHandler(IOnEndOfFrameHandler& handler);
    void UnregisterEndOfFrameHandler(IOnEndOfFrameHandler& handler);
    void OnEndOfFrameHandleChange(IOnEndOfFrameHandler& handler, bool enabled);

    static inline AGame* _alive = nullptr;  // null after the game has quit or the root was destroyed
    static inline bool _applicationIsQuitting = false;

    Engine::Ref<GameVersion> _gameVersion;
    std::shared_ptr<IGlobalEventAggregator> _eventAggregator;  // shared, since it may still deliver an event when the next root is created
    ServiceRegistry _services;
    HandlerList<IUpdateHandler> _updateHandlers;
    HandlerList<IOnEndOfFrameHandler> _activeEndOfFrameHandlers;
    HandlerList<IApplicationPauseHandler> _pauseHandlers;
    HandlerList<IApplicationQuitHandler> _quitHandlers;
    HandlerList<IServiceRegistrationHandler> _serviceRegistrationHandlers;

    bool _callMemoryReleaseOnPause = true;
    std::string _platformInfo;
    bool _isLoaded = false;
};

// Calls back when a service is registered.
template <class T>
class ServicePromise {
public:
    explicit ServicePromise(bool weak) : _weak(weak) {}

    // Calls the listener once: immediately if the service is already registered, otherwise as soon as it is registered.
    ServicePromise& Then(Engine::Action<T&> listener) {
        if (_weak) AGame::OnServiceWeak<T>(std::move(listener));
        else AGame::AddOnServiceCallback<T>(std::move(listener));
        return *this;
    }
    void RemoveListener(const Engine::Action<T&>& listener) {
        if (_weak) AGame::CancelOnServiceWeak<T>(listener);
        else AGame::RemoveOnServiceCallback<T>(listener);
    }

private:
    bool _weak;
};

// Waits until the service is registered, and returns it. A soft reboot cancels the wait.
template <class T>
class ServiceWait : public Engine::ConditionWait<bool (*)()> {
public:
    ServiceWait() : ConditionWait(Engine::FramePhase::Update, AGame::IsServiceRegistered<T>) {}

    bool await_ready() const { return AGame::IsServiceRegistered<T>(); }
    T& await_resume() {
        ConditionWait::await_resume();
        return *AGame::Service<T>();
    }
};

template <class... T>
class ServicesAwaiter final : public AServicesAwaiter {
public:
    explicit ServicesAwaiter(Engine::Action<T&...> callback) : _callback(std::move(callback)) {}

    bool IsValid() const override { return bool(_callback); }
    bool IsReady() const override { return (AGame::IsServiceRegistered<T>() && ...); }
    void InvokeCallback() override { _callback(*AGame::Service<T>()...); }

private:
    Engine::Action<T&...> _callback;
};

template <class T>
std::vector<std::pair<const std::type_info*, T*>> AGame::ServicesOfType() {
    std::vector<std::pair<const std::type_info*, T*>> fitting;
    for (const AnyService& service : Services()) {
        if (T* object = Engine::As<T>(service.object)) fitting.emplace_back(service.type->info, object);
    }
    return fitting;
}

}  // namespace Orvo::Core
