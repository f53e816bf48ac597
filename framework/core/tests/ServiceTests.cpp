#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/StageObject.h"
#include "framework/core/ALoadableServiceManager.h"
#include "framework/core/DefaultGame.h"

namespace Orvo::Core {
namespace {

class IClock : public IService {};
class Clock : public AServiceManager<IClock>, public IClock {};
class Shop : public AService<Shop> {};

class Services : public testing::Test {
protected:
    template <class T>
    T& Add() {
        return Engine::StageObject::Create("Service").AddComponent<T>();
    }

    Engine::Application application;
    DefaultGame& game = Add<DefaultGame>();
};

TEST_F(Services, AreFoundUnderTheirKeyAlone) {
    auto& clock = Add<Clock>();
    EXPECT_EQ(AGame::Service<IClock>(), &clock);
    Engine::DestroyNow(&clock.GetObject());
    EXPECT_FALSE(AGame::IsServiceRegistered<IClock>());
}

TEST_F(Services, CallBackWhenAllAreThere) {
    int calls = 0;
    Engine::Ref<AServicesAwaiter> awaiter = AGame::OnServices<IClock, Shop>([&](IClock&, Shop&) { ++calls; });
    AGame::WhenService<Shop>().Then([&](Shop&) { ++calls; });
    Add<Clock>();
    EXPECT_EQ(calls, 0);
    Add<Shop>();
    EXPECT_EQ(calls, 2);
    EXPECT_FALSE(awaiter);
}

Engine::Task<> WaitForShop(bool& found) {
    Shop& shop = co_await AGame::WaitForService<Shop>();
    found = &shop == AGame::Service<Shop>();
}

TEST_F(Services, CanBeAwaited) {
    bool found = false;
    WaitForShop(found);
    Add<Shop>();
    application.Frame(0.1);
    EXPECT_TRUE(found);
}

}  // namespace
}  // namespace Orvo::Core
