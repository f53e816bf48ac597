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

namespace Engine {
class Camera;
class Canvas;
}  // namespace Engine

namespace Orvo::Core {

class GameVersion;
class IGlobalEventAggregator;
template <class T>
class ServicePromise;
template <class T>
class ServiceWait;
template <class... T>
class ServicesAwaiter;

// The root of the running game. Everyone finds the services through it, and it gives them their turn in every frame, at
// its end, and when the game pauses or quits. One stands in the first scene. While there is none, and from the moment
// the game quits, the static calls find nothing and do nothing.
class AGame : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AGame>& type);

    AGame();
    ~AGame() override;

    // Says in the log when there is none.
    static AGame* Instance();
    static bool HasInstance();

    // Found under exactly this type, an interface or a class, and only there.
    template <ServiceKey T>
    static void RegisterService(T* service) {
        Register(AnyService(service));
    }
    template <ServiceKey T>
    static bool UnregisterService(T* service) {
        return Unregister(ServiceTypeOf<T>, service);
    }
    // Whichever it is.
    template <ServiceKey T>
    static T* UnregisterService() {
        return static_cast<T*>(Unregister(ServiceTypeOf<T>));
    }

    template <ServiceKey T>
    static T* Service() {
        const AnyService* service = Find(ServiceTypeOf<T>);
        return service ? static_cast<T*>(service->address) : nullptr;
    }
    // Returns a service that every boot provides, and throws if it is missing. Service is for what may be missing.
    template <ServiceKey T>
    static T& The() {
        if (T* service = Service<T>()) return *service;
        ThrowMissing(typeid(T));
    }
    template <ServiceKey T>
    static bool TryGetService(T*& service) {
        return (service = Service<T>()) != nullptr;
    }
    // Fills in those that are there.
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
    // Each that is a T, whatever type it is registered under.
    template <class T>
    static std::vector<std::pair<const std::type_info*, T*>> ServicesOfType();
    // Destroys those that are components.
    static void ClearAllServices();

    // auto& levels = co_await AGame::WaitForService<LevelManager>();
    template <ServiceKey T>
    static ServiceWait<T> WaitForService() {
        return {};
    }
    // AGame::WhenService<LevelManager>().Then({this, &Hud::OnLevelManager});
    template <ServiceKey T>
    static ServicePromise<T> WhenService() {
        return ServicePromise<T>(false);
    }
    template <ServiceKey T>
    static ServicePromise<T> WhenServiceWeak() {
        return ServicePromise<T>(true);
    }
    // Each calls back once: now, or as soon as the service is registered.
    template <ServiceKey T>
    static void AddOnServiceCallback(Engine::Action<T&> callback) {
        CallOrWait(std::move(callback), ServiceRegistry::Queue::InOrder);
    }
    template <ServiceKey T>
    static void RemoveOnServiceCallback(const Engine::Action<T&>& callback) {
        StopWaiting(ServiceTypeOf<T>, callback, ServiceRegistry::Queue::InOrder);
    }
    // The same for methods only, and the newest comes first.
    template <ServiceKey T>
    static void OnServiceWeak(Engine::Action<T&> callback) {
        CallOrWait(std::move(callback), ServiceRegistry::Queue::NewestFirst);
    }
    template <ServiceKey T>
    static void CancelOnServiceWeak(const Engine::Action<T&>& callback) {
        StopWaiting(ServiceTypeOf<T>, callback, ServiceRegistry::Queue::NewestFirst);
    }
    // Calls back once, with all of them. Gives none when that has happened already.
    template <ServiceKey... T>
    static Engine::Ref<AServicesAwaiter> OnServices(std::type_identity_t<Engine::Action<T&...>> callback) {
        return CallOrWait(std::make_unique<ServicesAwaiter<T...>>(std::move(callback)));
    }
    static void UnregisterServicesAwaiter(const AServicesAwaiter& awaiter);

    // Services that implement a handler's interface need none of these.
    static void AddUpdateHandler(IUpdateHandler& handler);
    static void RemoveUpdateHandler(const IUpdateHandler& handler);
    static void AddApplicationPauseHandler(IApplicationPauseHandler& handler);
    static void RemoveApplicationPauseHandler(const IApplicationPauseHandler& handler);
    static void AddApplicationQuitHandler(IApplicationQuitHandler& handler);
    static void RemoveApplicationQuitHandler(const IApplicationQuitHandler& handler);
    static void AddServiceRegistrationHandler(IServiceRegistrationHandler& handler);
    static void RemoveServiceRegistrationHandler(const IServiceRegistrationHandler& handler);

    // Runs the action once at the end of this frame, however often it is added. Where there is no game it waits for the next.
    static void AddEOFCallback(Engine::Action<> action);
    static bool RemoveEOFCallback(const Engine::Action<>& action);
    static bool ContainsEOFCallback(const Engine::Action<>& action);

    // These two may be called by any thread. On the main thread the action runs at once, else in the next frame.
    static bool IsMainThread();
    static void CallOnMainThread(Engine::Action<> action);

    // Where the features of the game hear of each other. Every new root brings a new one.
    static IGlobalEventAggregator& GlobalEventAggregator();
    // A root comes to life, also the one of another boot.
    static Engine::Signal<>& GameBootingStarted();
    // Whether the first view is open. The boot loader says so.
    static bool IsLoaded();
    static void SetIsLoaded(bool loaded);
    static Engine::Promise<>& WhenLoadedPromise();

    // Where an element of the canvas has to stand to cover something that the camera sees in the world.
    static Engine::Vector3 TransformPositionToUISpace(const Engine::Vector3& worldPosition, const Engine::Camera& worldCamera,
                                                      const Engine::Canvas& canvas);

    static std::string GetPlatformInfo();
    static void SetPlatformInfo(std::string info);
    static Engine::Signal<>& OnPlatformInfoChanged();

    // The version that runs, as the designers set it.
    GameVersion* GetGameVersion() const { return _gameVersion.Get(); }
    virtual bool IsFirstOpen() = 0;
    virtual bool IsFirstOpenInCurrentVersion() = 0;

protected:
    void OnCreate() override;
    void OnStart() override;
    void OnFrame() override;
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

    void Hook(Engine::Tracked& service);
    void Unhook(Engine::Tracked& service);

    void BecomeInstance();
    void Leave();
    Engine::Task<> RunEndsOfFrames();
    void RegisterEndOfFrameHandler(IOnEndOfFrameHandler& handler);
    void UnregisterEndOfFrameHandler(IOnEndOfFrameHandler& handler);
    void OnEndOfFrameHandleChange(IOnEndOfFrameHandler& handler, bool enabled);

    static inline AGame* _alive = nullptr;  // none from the moment it quits or is destroyed
    static inline bool _applicationIsQuitting = false;

    Engine::Ref<GameVersion> _gameVersion;
    std::shared_ptr<IGlobalEventAggregator> _eventAggregator;  // it may be delivering an event when the next root comes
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

// A service that is there or will be.
template <class T>
class ServicePromise {
public:
    explicit ServicePromise(bool weak) : _weak(weak) {}

    // Called once: now, or as soon as the service is registered.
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

// Stands until there is such a service, in this boot or a later one, and gives it.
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
