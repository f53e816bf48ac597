/*
 * Runs the root object of the game, which keeps a registry of services, calls handlers for
 * updates, pauses, quitting and the end of a frame, and runs work sent from other threads. Static
 * methods act on _alive, the current root, which BecomeInstance sets and Leave clears. Register
 * puts a service into the registry and into the handler lists that it qualifies for, and TakeOut
 * reverses both. The end-of-frame callbacks and the signals are static, so they outlast a root and
 * serve the next one.
 */
#include "framework/core/game/AGame.h"

#include <fmt/format.h>

#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/draw/Camera.h"
#include "engine/objects/Names.h"
#include "engine/objects/Scene.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/EOFCallbacks.h"
#include "framework/core/game/GameRebootUtility.h"
#include "framework/core/game/MainThreadQueue.h"
#include "framework/core/game/Reboot.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/RichText.h"
#include "framework/core/versions/GameVersion.h"

namespace Orvo::Core {

namespace {

MainThreadQueue mainThreadQueue;

// Static, so that callbacks that are waiting during a soft reboot are called by the next game root.
EOFCallbacks& EndOfFrame() {
    static EOFCallbacks callbacks;
    return callbacks;
}

// Created on first use, so that GlobalEventAggregator works before there is a root. BecomeInstance
// replaces it, and listeners of the old one aren't carried over.
std::shared_ptr<Core::GlobalEventAggregator>& Aggregator() {
    static auto aggregator = std::make_shared<Core::GlobalEventAggregator>();
    return aggregator;
}

// Created on demand by WhenLoadedPromise and destroyed by Leave, so a reference to it must not be
// kept beyond the root.
std::unique_ptr<Engine::Promise<>> whenLoaded;

void DestroyInstance() {
    // There is no instance if a reboot starts while the previous one is still opening the first scene.
    if (AGame::HasInstance()) Engine::DestroyNow(&AGame::Instance()->GetObject());
}
const ExecuteOnReboot destroyInstance(RebootPhase::GameInstanceDestroy, DestroyInstance);

std::string BoldName(const ServiceType& type) { return HT::Bold(Engine::ShortName(*type.info)); }

}  // namespace

void AGame::Describe(Engine::TypeBuilder<AGame>& type) {
    type.Name("Orvo.Core.GlobalManager.AGame");
    type.Fields<&AGame::_callMemoryReleaseOnPause, &AGame::_gameVersion>();
    type.Action("Reboot", [](AGame&) { GameRebootUtility::Reboot(); });
}

AGame::AGame() {
    if (!_alive) BecomeInstance();
}

AGame::~AGame() { Leave(); }

// A missing instance is logged only while playing, as a warning after quitting and otherwise as an
// error. HasInstance asks without a log.
AGame* AGame::Instance() {
    if (_alive || !Engine::Application::IsPlaying()) return _alive;
    if (_applicationIsQuitting) {
        Debug::LogWarning("[AGame] Instance already destroyed on application quit. Won't create again - returning null.");
    } else {
        Debug::LogError("[AGame] Instance called when uninitialized - Make sure AGame type component is in first loaded scene");
    }
    return nullptr;
}

bool AGame::HasInstance() { return Engine::Application::IsPlaying() && _alive; }

void AGame::BecomeInstance() {
    // The constructor may already have done this. Without the check, OnCreate would replace the
    // aggregator again and lose the listeners added in between.
    if (_alive == this) return;
    _alive = this;
    _applicationIsQuitting = false;
    _eventAggregator = Aggregator() = std::make_shared<Core::GlobalEventAggregator>();
}

// The newest root wins: an older one is logged and destroyed. BecomeInstance must precede the
// dispatch and Initialize, because Register ignores services while there is no root.
void AGame::OnCreate() {
    mainThreadQueue.Open();
    if (_alive && _alive != this) {
        Debug::LogError(LogHeader() + "Instance was already created", _alive);
        Engine::Destroy(&_alive->GetObject());
    }
    BecomeInstance();
    GameBootingStarted().Dispatch();
    if (UseDontDestroyOnLoad()) Engine::Scene::KeepAcrossLoads(GetObject());
    RegisterEndOfFrameHandler(EndOfFrame());
    Initialize();
}

void AGame::Initialize() { RegisterService<IGlobalEventAggregator>(_eventAggregator.get()); }

void AGame::OnStart() { CallHandlers(); }

// Each pass is one frame: updates, then work from other threads, then, after PostLateUpdate, the
// end-of-frame handlers. The loop has no exit of its own.
Engine::Task<> AGame::CallHandlers() {
    for (;;) {
        _updateHandlers.ForEach("OnUpdate", [](IUpdateHandler& handler) { handler.OnUpdate(); });
        mainThreadQueue.Run();
        co_await Engine::Next(Engine::FramePhase::PostLateUpdate);
        _activeEndOfFrameHandlers.ForEach("OnEndOfFrame", [](IOnEndOfFrameHandler& handler) { handler.OnEndOfFrame(); });
        co_await Engine::NextFrame();
    }
}

void AGame::OnPause(bool paused) {
    _pauseHandlers.ForEach("OnApplicationPause", [&](IApplicationPauseHandler& handler) { handler.OnApplicationPause(paused); });
    // Runs after the handlers, so that assets they have just released can be unloaded too.
    if (paused && _callMemoryReleaseOnPause) Engine::Assets::UnloadUnused();
}

// The flag is set first, so that Register and AddEOFCallback ignore new work. The handlers run
// after Leave, so for them HasInstance is already false and Instance returns null.
void AGame::OnQuit() {
    _applicationIsQuitting = true;
    Leave();
    EndOfFrame().Clear();
    _quitHandlers.ForEach("OnApplicationQuit", [](IApplicationQuitHandler& handler) { handler.OnApplicationQuit(); });
}

void AGame::OnDestroy() {
    Debug::LogWarning(LogHeader() + " Application is quitting!");
    // EndOfFrame outlives this root and would otherwise keep a listener bound to it.
    UnregisterEndOfFrameHandler(EndOfFrame());
    _services.Clear();
    Leave();
}

void AGame::Leave() {
    // A root that has been replaced must not close the queue or reset the promise of its
    // successor.
    if (_alive != this) return;
    _alive = nullptr;
    whenLoaded = nullptr;  // resets the promise, so that tasks can wait for the next game root to load
    mainThreadQueue.Close();
}

std::string AGame::LogHeader() const { return fmt::format("[{}] ", Engine::ShortName(typeid(*this))); }

void AGame::ThrowMissing(const std::type_info& type) { throw std::runtime_error(fmt::format("The service {} is missing", Engine::ShortName(type))); }

// Does nothing while quitting. Without a root it also registers nothing, but a null service still
// throws. An existing service of the same type is replaced: its handlers are removed, but
// OnServiceUnregistered isn't called for it. The new service's handlers are added before anyone is
// notified, so a service that is itself a registration handler hears of its own registration.
void AGame::Register(const AnyService& service) {
    if (_applicationIsQuitting) return;
    if (!service.address) {
        throw std::invalid_argument(fmt::format("[AGame] RegisterService<{}> - Service is null", BoldName(*service.type)));
    }
    Engine::IdOf(service.object.Get(), *service.type->info);  // throws if the destruction of the object can't be detected
    AGame* game = _alive;
    if (!game) return;

    if (const AnyService* existing = game->_services.Find(*service.type)) {
        std::string name = Engine::ShortName(*service.type->info);
        Debug::LogError(fmt::format("{}Service of type {} already registered. (See next log to ping existing service.)", game->LogHeader(), name),
                        service.object.Get());
        Debug::LogError(fmt::format("{}Tap to ping existing service of type {}", game->LogHeader(), name), existing->object.Get());
        game->RemoveHandlers(*existing->object);
    }
    game->_services.Put(service);
    game->AddHandlers(*service.object);
    game->_services.NotifyWaiting(service);
    game->_serviceRegistrationHandlers.ForEach("OnServiceRegistered", [&](IServiceRegistrationHandler& handler) {
        // A waiting callback or an earlier handler may have destroyed the service.
        if (service.object) handler.OnServiceRegistered(*service.object, *service.type->info);
    });
}

// The address must match too, so that an object that has been replaced can't unregister its
// successor.
bool AGame::Unregister(const ServiceType& type, const void* service) {
    AGame* game = _alive;
    if (!game) return false;
    const AnyService* registered = game->_services.Find(type);
    if (!registered || registered->address != service) {
        Debug::LogWarning(fmt::format("{}in UnregisterGameService() - Trying to unregister a service of type '{}' which is not registered.",
                                      game->LogHeader(), BoldName(type)));
        return false;
    }
    game->TakeOut(*registered);
    return true;
}

void* AGame::Unregister(const ServiceType& type) {
    AGame* game = _alive;
    if (!game) return nullptr;
    const AnyService* registered = game->_services.Find(type);
    if (!registered) {
        Debug::LogWarning(fmt::format("{}Trying to unregister a service ({}) which has not been registered", game->LogHeader(), BoldName(type)));
        return nullptr;
    }
    void* service = registered->address;
    game->TakeOut(*registered);
    return service;
}

void AGame::TakeOut(const AnyService& registered) {
    // A copy, because registered refers to the registry's own entry, which Remove takes away
    // before the handlers are called.
    AnyService service = registered;
    RemoveHandlers(*service.object);
    _services.Remove(*service.type);
    _serviceRegistrationHandlers.ForEach("OnServiceUnregistered", [&](IServiceRegistrationHandler& handler) {
        if (service.object) handler.OnServiceUnregistered(*service.object, *service.type->info);
    });
}

// One object can implement several of these interfaces and joins each matching list.
// RemoveHandlers must mirror this method, or a removed service would still be called.
void AGame::AddHandlers(Engine::Tracked& service) {
    if (auto* handler = Engine::As<IApplicationPauseHandler>(&service)) _pauseHandlers.Add(*handler);
    if (auto* handler = Engine::As<IUpdateHandler>(&service)) _updateHandlers.Add(*handler);
    if (auto* handler = Engine::As<IOnEndOfFrameHandler>(&service)) RegisterEndOfFrameHandler(*handler);
    if (auto* handler = Engine::As<IApplicationQuitHandler>(&service)) _quitHandlers.Add(*handler);
    if (auto* handler = Engine::As<IServiceRegistrationHandler>(&service)) _serviceRegistrationHandlers.Add(*handler);
}

void AGame::RemoveHandlers(Engine::Tracked& service) {
    if (auto* handler = Engine::As<IApplicationPauseHandler>(&service)) _pauseHandlers.Remove(*handler);
    if (auto* handler = Engine::As<IUpdateHandler>(&service)) _updateHandlers.Remove(*handler);
    if (auto* handler = Engine::As<IOnEndOfFrameHandler>(&service)) UnregisterEndOfFrameHandler(*handler);
    if (auto* handler = Engine::As<IApplicationQuitHandler>(&service)) _quitHandlers.Remove(*handler);
    if (auto* handler = Engine::As<IServiceRegistrationHandler>(&service)) _serviceRegistrationHandlers.Remove(*handler);
}

std::vector<AnyService> AGame::Services() {
    const AGame* game = _alive;
    return game ? game->_services.All() : std::vector<AnyService>();
}

// Destroys the whole object that a component service belongs to. Other services are only taken out
// of the registry. Registration handlers aren't called.
void AGame::ClearAllServices() {
    AGame* game = _alive;
    if (!game) return;
    for (const AnyService& service : game->_services.All()) {
        if (auto* component = Engine::As<Engine::Component>(service.object)) Engine::Destroy(&component->GetObject());
    }
    game->_services.Clear();
}

// Without a root the callback is dropped, not kept for the next one.
void AGame::Wait(const ServiceType& type, Engine::AnyAction callback, ServiceRegistry::Queue queue) {
    if (_alive) _alive->_services.Wait(type, std::move(callback), queue);
}

void AGame::StopWaiting(const ServiceType& type, const Engine::AnyAction& callback, ServiceRegistry::Queue queue) {
    if (_alive) _alive->_services.StopWaiting(type, callback, queue);
}

// Runs the callback at once if the awaiter is ready. Otherwise the registry takes ownership, and
// the caller gets a reference with which to cancel. Null means there is nothing to cancel: the
// callback has run, or it was dropped because there is no root.
Engine::Ref<AServicesAwaiter> AGame::CallOrWait(std::unique_ptr<AServicesAwaiter> awaiter) {
    AGame* game = _alive;
    if (!game) return nullptr;
    if (!awaiter->IsValid()) throw std::invalid_argument("Callback cannot be null");
    if (awaiter->IsReady()) {
        awaiter->InvokeCallback();
        return nullptr;
    }
    Engine::Ref<AServicesAwaiter> waiting = awaiter.get();
    game->_services.Wait(std::move(awaiter));
    return waiting;
}

void AGame::UnregisterServicesAwaiter(const AServicesAwaiter& awaiter) {
    if (_alive) _alive->_services.StopWaiting(awaiter);
}

void AServicesAwaiter::Dispose() { AGame::UnregisterServicesAwaiter(*this); }

void AGame::AddUpdateHandler(IUpdateHandler& handler) {
    if (_alive) _alive->_updateHandlers.Add(handler);
}
void AGame::RemoveUpdateHandler(const IUpdateHandler& handler) {
    if (_alive) _alive->_updateHandlers.Remove(handler);
}
void AGame::AddApplicationPauseHandler(IApplicationPauseHandler& handler) {
    if (_alive) _alive->_pauseHandlers.Add(handler);
}
void AGame::RemoveApplicationPauseHandler(const IApplicationPauseHandler& handler) {
    if (_alive) _alive->_pauseHandlers.Remove(handler);
}
void AGame::AddApplicationQuitHandler(IApplicationQuitHandler& handler) {
    if (_alive) _alive->_quitHandlers.Add(handler);
}
void AGame::RemoveApplicationQuitHandler(const IApplicationQuitHandler& handler) {
    if (_alive) _alive->_quitHandlers.Remove(handler);
}
void AGame::AddServiceRegistrationHandler(IServiceRegistrationHandler& handler) {
    if (_alive) _alive->_serviceRegistrationHandlers.Add(handler);
}
void AGame::RemoveServiceRegistrationHandler(const IServiceRegistrationHandler& handler) {
    if (_alive) _alive->_serviceRegistrationHandlers.Remove(handler);
}

void AGame::RegisterEndOfFrameHandler(IOnEndOfFrameHandler& handler) {
    handler.OnEndOfFrameCallbackChange().AddListener({this, &AGame::OnEndOfFrameHandleChange});
    // The listener hears only of later changes, so a handler that is already enabled is activated
    // here. Callbacks left over in EndOfFrame from a previous root depend on this.
    if (handler.EndOfFrameCallbackEnabled()) OnEndOfFrameHandleChange(handler, true);
}

void AGame::UnregisterEndOfFrameHandler(IOnEndOfFrameHandler& handler) {
    _activeEndOfFrameHandlers.Remove(handler);
    handler.OnEndOfFrameCallbackChange().RemoveListener({this, &AGame::OnEndOfFrameHandleChange});
}

void AGame::OnEndOfFrameHandleChange(IOnEndOfFrameHandler& handler, bool enabled) {
    if (!enabled) _activeEndOfFrameHandlers.Remove(handler);
    else if (!_activeEndOfFrameHandlers.Contains(handler)) _activeEndOfFrameHandlers.Add(handler);
}

// Works without a root: the action waits in EndOfFrame for the next one. After quitting it is
// dropped.
void AGame::AddEOFCallback(Engine::Action<> action) {
    if (!_applicationIsQuitting) EndOfFrame().AddOnce(std::move(action));
}
bool AGame::RemoveEOFCallback(const Engine::Action<>& action) { return EndOfFrame().Remove(action); }
bool AGame::ContainsEOFCallback(const Engine::Action<>& action) { return EndOfFrame().Contains(action); }

bool AGame::IsMainThread() { return mainThreadQueue.IsMainThread(); }

// From another thread, the action is queued for CallHandlers, which runs it after the updates. On
// the main thread it runs before this method returns, or is dropped if there is no root.
void AGame::CallOnMainThread(Engine::Action<> action) {
    if (!IsMainThread()) mainThreadQueue.Add(std::move(action));
    else if (_alive) action();
}

IGlobalEventAggregator& AGame::GlobalEventAggregator() { return *Aggregator(); }

// Static, so that listeners can be added before the first root exists and remain for later ones.
Engine::Signal<>& AGame::GameBootingStarted() {
    static Utils::SafeSignal<> signal;
    return signal;
}

bool AGame::IsLoaded() { return HasInstance() && _alive->_isLoaded; }

// Passing false changes only the flag. The promise isn't reset until Leave.
void AGame::SetIsLoaded(bool loaded) {
    if (!HasInstance()) return;
    _alive->_isLoaded = loaded;
    if (loaded) Engine::Guarded("A listener of the loaded game", [] { WhenLoadedPromise().Dispatch(); });
}

Engine::Promise<>& AGame::WhenLoadedPromise() {
    if (!whenLoaded) whenLoaded = std::make_unique<Engine::Promise<>>();
    return *whenLoaded;
}

// Goes from the world to the screen with one camera and back with the canvas's camera. In between,
// the depth is replaced by the canvas's local z, because the distance from the world camera has no
// meaning for the canvas.
Engine::Vector3 AGame::TransformPositionToUISpace(const Engine::Vector3& worldPosition, const Engine::Camera& worldCamera,
                                                  const Engine::Canvas& canvas) {
    Engine::Vector3 point = worldCamera.WorldToScreen(worldPosition);
    point.z = canvas.GetTransform().LocalPosition().z;
    const Engine::Camera* camera = canvas.GetCamera();
    return camera ? camera->ScreenToWorld(point) : point;  // a canvas without a camera is an overlay and uses pixel coordinates
}

// The first call fills the cache through SetPlatformInfo and so also triggers
// OnPlatformInfoChanged. An empty text doesn't count as cached, so the next call asks again.
std::string AGame::GetPlatformInfo() {
    if (_applicationIsQuitting) return "Application is quitting";
    AGame* game = _alive;
    if (!game) return "";
    if (game->_platformInfo.empty()) SetPlatformInfo(game->InitializePlatformInfo());
    return game->_platformInfo;
}

void AGame::SetPlatformInfo(std::string info) {
    AGame* game = _alive;
    if (!game) return;
    // Stored before the dispatch, so that listeners that call GetPlatformInfo already get the new
    // text.
    game->_platformInfo = std::move(info);
    OnPlatformInfoChanged().Dispatch();
}

Engine::Signal<>& AGame::OnPlatformInfoChanged() {
    static Engine::Signal<> signal;
    return signal;
}

std::string AGame::InitializePlatformInfo() { return Engine::Application::Platform; }

}  // namespace Orvo::Core
