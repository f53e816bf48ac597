/*
 * Covers how services are registered with the game, replaced, awaited and loaded. Services are
 * components: adding one registers it under its declared type, destroying it removes it, and
 * loadable ones wait until loading is done. Callbacks and coroutines that wait for a type are
 * informed on registration, and many tests check what happens when they throw, destroy a service
 * or add another at that moment. The fixture creates the application and the game before any
 * service.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/objects/StageObject.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/loader/ALoadableServiceManager.h"

namespace Orvo::Core {
namespace {

class IClock : public IService {};
class IAlarm : public IService {};
// Registered as IClock only, through its base class. Implementing IAlarm doesn't make it available
// under that type.
class Clock : public AServiceManager<IClock>, public IClock, public IAlarm, public IUpdateHandler {
public:
    void OnUpdate() override { ++ticks; }
    int ticks = 0;
};
class Shop : public AService<Shop> {};

class Services : public testing::Test {
protected:
    // Puts every service on an object of its own, so a test can destroy one without touching the
    // others.
    template <class T>
    static T& Add() {
        return Engine::StageObject::Create("Service").AddComponent<T>();
    }

    Engine::Application application;
    DefaultGame& game = Add<DefaultGame>();
    int calls = 0;
};

TEST_F(Services, AreFoundOnlyByTheirRegisteredType) {
    auto& clock = Add<Clock>();
    EXPECT_EQ(AGame::Service<IClock>(), &clock);
    EXPECT_EQ(AGame::Service<IAlarm>(), nullptr);
    // A search by the concrete type also finds services registered under an interface, and returns
    // that interface with the instance.
    auto fitting = AGame::ServicesOfType<Clock>();
    ASSERT_EQ(fitting.size(), 1);
    EXPECT_EQ(fitting[0], std::make_pair(&typeid(IClock), &clock));

    Engine::DestroyNow(&clock.GetObject());
    EXPECT_FALSE(AGame::IsServiceRegistered<IClock>());
}

TEST_F(Services, AreReplacedByANewerService) {
    auto& old = Add<Clock>();
    auto& current = Add<Clock>();
    application.Frame(0.1);
    // The replaced service still exists but no longer receives updates.
    EXPECT_EQ(old.ticks, 0);
    EXPECT_EQ(current.ticks, 1);
    // The late end of the old service must not unregister the one that took its place.
    Engine::DestroyNow(&old.GetObject());
    EXPECT_EQ(AGame::Service<IClock>(), &current);
}

TEST_F(Services, ReachNoMoreCallbacksAfterTheyAreReplacedOrDestroyed) {
    Shop* found = nullptr;
    AGame::WhenService<Shop>().Then([](Shop& first) { Engine::DestroyNow(&first.GetObject()); });
    AGame::WhenService<Shop>().Then([](Shop&) { Add<Shop>(); });
    AGame::WhenService<Shop>().Then([&](Shop& shop) { found = &shop; });
    // The first callback destroys this shop, so it is never handed to the other two, which keep
    // waiting.
    Add<Shop>();
    EXPECT_EQ(found, nullptr);
    // The second callback adds yet another shop while this one is being announced. The third must
    // get that newest one, not the shop already replaced.
    Add<Shop>();
    EXPECT_EQ(found, AGame::Service<Shop>());
}

TEST_F(Services, AreRegisteredEvenIfACallbackThrows) {
    class Handler : public IServiceRegistrationHandler, public Engine::Tracked {
        // Both notifications throw, yet registering and unregistering must go through.
        void OnServiceRegistered(Engine::Tracked&, const std::type_info&) override { throw std::runtime_error("On purpose"); }
        void OnServiceUnregistered(Engine::Tracked&, const std::type_info&) override { throw std::runtime_error("On purpose"); }
    } handler;
    auto fail = [](auto&...) { throw std::runtime_error("On purpose"); };
    AGame::AddServiceRegistrationHandler(handler);
    AGame::OnServices<IClock, Shop>([&](IClock&, Shop&) { ++calls; });
    AGame::OnServices<IClock, Shop>(fail);
    AGame::WhenService<Shop>().Then(fail).Then([&](Shop&) { ++calls; });
    AGame::OnServiceWeak<Shop>({&game, [&](Shop&) { ++calls; }});
    AGame::OnServiceWeak<Shop>({&game, fail});

    Add<Clock>();
    auto& shop = Add<Shop>();
    // One call each from OnServices, WhenService and OnServiceWeak. Each has a failing callback
    // beside or before it.
    EXPECT_EQ(calls, 3);
    EXPECT_TRUE(AGame::UnregisterService(&shop));
    Add<Shop>();
    // The callbacks have been used up, so a second shop doesn't trigger them again.
    EXPECT_EQ(calls, 3);
}

TEST_F(Services, CallbackRunsOnceWhenAllAwaitedTypesAreRegistered) {
    struct Plain : IClock, IAlarm, Engine::Tracked {
    } both;
    // The callback registers another service during its own notification.
    auto awaiter = AGame::OnServices<IClock, IAlarm>([&](IClock&, IAlarm&) {
        ++calls;
        Add<Shop>();
    });
    auto disposed = AGame::OnServices<IClock, IAlarm>([&](IClock&, IAlarm&) { ++calls; });
    // A disposed request must not add to the count, even once both types are present.
    disposed->Dispose();

    AGame::RegisterService<IClock>(&both);
    // IClock is gone before IAlarm arrives. Both types were seen, but never at the same time, so
    // nothing is called yet.
    AGame::UnregisterService<IClock>();
    AGame::RegisterService<IAlarm>(&both);
    EXPECT_EQ(calls, 0);
    EXPECT_TRUE(awaiter);
    AGame::RegisterService<IClock>(&both);
    EXPECT_EQ(calls, 1);
    EXPECT_FALSE(awaiter);
    // With both types present the callback runs at once, and the returned handle is empty because
    // nothing is left to wait for.
    EXPECT_FALSE((AGame::OnServices<IClock, IAlarm>([&](IClock&, IAlarm&) { ++calls; })));
    EXPECT_EQ(calls, 2);
}

class Customer : public Engine::Component {
public:
    // The caller's pointer is written only once the wait succeeds, so it has to outlive the
    // coroutine.
    Engine::Task<> Wait(Shop*& found) { found = &co_await AGame::WaitForService<Shop>(); }
};

TEST_F(Services, AreAwaitedUntilTheWaitingObjectIsDestroyed) {
    auto& patient = Add<Customer>();
    auto& gone = Add<Customer>();
    Shop *found = nullptr, *foundTooLate = nullptr, *foundAtOnce = nullptr;
    patient.Wait(found);
    gone.Wait(foundTooLate);
    // Destroying the waiting object ends its wait, and foundTooLate stays null.
    Engine::DestroyNow(&gone.GetObject());
    application.Frame(0.1);
    EXPECT_EQ(found, nullptr);

    auto& shop = Add<Shop>();
    patient.Wait(foundAtOnce);
    // A service that is already there is returned without waiting for a frame.
    EXPECT_EQ(foundAtOnce, &shop);
    application.Frame(0.1);
    EXPECT_EQ(found, &shop);
    EXPECT_EQ(foundTooLate, nullptr);
}

class World : public Loader::ALoadableServiceManager<World> {
public:
    World() { _destroyProtectionType = DestroyProtectionType::MoveUnderGlobalManager; }

    // Completed or failed by the test, which thus decides when loading ends.
    Engine::Completion<> routine;
    bool registersEarly = false;

private:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override {
        // Registers the service while its loading is still under way. OnLoadedCalledManually
        // reports the same flag to the base class.
        if (registersEarly) OnLoaded();
        co_await routine;
    }
    bool OnLoadedCalledManually() const override { return registersEarly; }
};

TEST_F(Services, LoadableServicesAreRegisteredAfterLoading) {
    auto& early = Add<World>();
    early.registersEarly = true;
    Engine::Task<> loading = early.Load(nullptr);
    EXPECT_EQ(AGame::Service<World>(), &early);
    EXPECT_FALSE(loading.IsDone());
    AGame::UnregisterService<World>();

    auto& world = Add<World>();
    EXPECT_EQ(world.GetObject().Parent(), nullptr);
    loading = world.Load(nullptr);
    // The move under the game object happens on loading, not on creation.
    EXPECT_EQ(world.GetObject().Parent(), &game.GetObject());
    EXPECT_FALSE(AGame::IsServiceRegistered<World>());
    world.routine.Set();
    EXPECT_EQ(AGame::Service<World>(), &world);

    auto& broken = Add<World>();
    loading = broken.Load(nullptr);
    broken.routine.Fail(std::make_exception_ptr(std::runtime_error("On purpose")));
    EXPECT_EQ(loading.Status(), Engine::TaskStatus::Failed);
    // A failed load registers nothing and leaves the earlier world in place.
    EXPECT_EQ(AGame::Service<World>(), &world);
}

}  // namespace
}  // namespace Orvo::Core
