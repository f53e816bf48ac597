/*
 * Checks pools that hand out and take back copies of a template object, the registry that keeps
 * one pool per ID, and singletons that replace each other. Destroying objects and registering
 * services take effect in a frame, so the tests run one before they look at the result.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/objects/Scene.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/pools/StageObjectPools.h"
#include "framework/core/scene/Singleton.h"

namespace Orvo::Utils {
namespace {

using Engine::StageObject;

class Pools : public testing::Test {
protected:
    Engine::Application application;
    // Declared before the pools, so the template outlives them.
    StageObject chunk{"chunk"};
    StageObject& parent = StageObject::Create("parent");
    StageObjectPools pools;
};

TEST_F(Pools, EachIDHasOnePool) {
    StageObjectPools::Pool pool = pools.CreatePool("chunks", &chunk, 10, true, &parent);
    EXPECT_EQ(parent.Children().size(), 10u);
    EXPECT_FALSE(parent.Children()[0]->IsActive());
    // A taken ID gives null and leaves the existing pool as it is.
    EXPECT_EQ(pools.CreatePool("chunks", &chunk), nullptr);
    EXPECT_EQ(pools.GetPool("chunks"), pool);
    EXPECT_THROW(pools.CreatePool("none", nullptr), std::invalid_argument);

    StageObject& out = pool->TakeOut();
    pools.DestroyPool("chunks");
    application.Frame(0.1);
    EXPECT_EQ(pools.GetPool("chunks"), nullptr);
    // The nine objects in the pool are destroyed with it, but not the one that was taken out.
    EXPECT_EQ(parent.Children().size(), 1u);
    // The handle held here is still usable after DestroyPool, and recycling into it leaves the
    // object alone.
    pool->Recycle(out);
    EXPECT_TRUE(out.IsActive()) << "The pool is gone";
}

TEST_F(Pools, ReuseTheLastReturnedObjectFirst) {
    PooledObjects pool;
    // Nothing can be taken out before Initialize has supplied a template.
    EXPECT_THROW(pool.TakeOut(), std::logic_error);
    pool.Initialize("chunks", chunk, 2, false);
    StageObject& a = pool.TakeOut();
    StageObject& b = pool.TakeOut(&parent);
    EXPECT_TRUE(b.IsActive());
    EXPECT_EQ(b.Parent(), &parent);
    pool.Recycle(a);
    pool.Recycle(b);
    pool.Recycle(a);  // recycles this object twice by mistake; TakeOut must return it only once
    EXPECT_FALSE(b.IsActive());
    // b was returned last. If the second return of a counted, a would come out here.
    EXPECT_EQ(&pool.TakeOut({1, 2, 3}), &b);
    EXPECT_EQ(b.GetTransform().Position(), Engine::Vector3(1, 2, 3));
    EXPECT_EQ(&pool.TakeOut(&parent, {4, 5, 6}, {1, 0, 0, 0}), &a);
    EXPECT_EQ(a.Parent(), &parent);
    EXPECT_EQ(a.GetTransform().Position(), Engine::Vector3(4, 5, 6));

    pool.RecycleToParentTransform = true;
    pool.Recycle(a);
    // The pool was initialized without a parent, so recycling takes the object away from the one
    // it had.
    EXPECT_EQ(a.Parent(), nullptr);
}

TEST_F(Pools, DoNotReturnDestroyedObjects) {
    PooledObjects pool;
    pool.Initialize("chunks", chunk, 3, true, &parent);
    StageObject& survivor = pool.TakeOut(nullptr, true);
    pool.Recycle(survivor);
    // Returned last and placed under the parent, so the next object to hand out is one that is
    // about to be destroyed.
    pool.Recycle(pool.TakeOut(&parent));
    Engine::Destroy(&parent);
    application.Frame(0.1);
    // Has to pass over the destroyed objects to find a living one.
    StageObject& object = pool.TakeOut();
    EXPECT_FALSE(object.IsDestroyed());
    EXPECT_TRUE(object.IsActiveInHierarchy());
}

TEST_F(Pools, GlobalPoolsAreRegisteredOnce) {
    StageObject::Create("game").AddComponent<Core::DefaultGame>();
    parent.AddComponent<RegisterGlobalStageObjectPools>();
    application.Frame(0.1);
    auto* global = Core::AGame::Service<StageObjectPools>();
    ASSERT_TRUE(global);
    // The component removes itself once it has done its work.
    EXPECT_EQ(parent.GetComponent<RegisterGlobalStageObjectPools>(), nullptr);
    parent.AddComponent<RegisterGlobalStageObjectPools>();
    application.Frame(0.1);
    EXPECT_EQ(Core::AGame::Service<StageObjectPools>(), global);
}

class Cursor : public Singleton<Cursor> {};

TEST(Singletons, NewestInstanceReplacesTheOld) {
    Engine::Application application;
    // Instance just looks, whereas GetInstance creates the object if there is none.
    EXPECT_EQ(Cursor::Instance(), nullptr);
    Cursor* first = Cursor::GetInstance();
    EXPECT_EQ(first->GetObject().Name(), "(singleton) Cursor");
    EXPECT_EQ(Cursor::GetInstance(), first);

    Cursor& second = StageObject::Create("second").AddComponent<Cursor>();
    application.Frame(0.1);
    EXPECT_EQ(Cursor::GetInstance(), &second);

    // Unlike Engine::Destroy below, this allows GetInstance to create a new instance afterwards.
    second.DestroyTemporarily();
    Cursor* third = Cursor::GetInstance();
    ASSERT_TRUE(third);
    Engine::Destroy(third);
    application.Frame(0.1);
    EXPECT_EQ(Cursor::GetInstance(), nullptr) << "A destroyed singleton isn't created again";
}

}  // namespace
}  // namespace Orvo::Utils
