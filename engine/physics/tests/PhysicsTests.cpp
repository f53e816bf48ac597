/*
 * Tests the shapes, the contact notifications and the queries. Most tests use World, which owns an
 * Application, builds balls with Ball and advances the simulation with Step. The listeners write
 * to one shared list, which Step clears before the frame and returns after it, so a test sees the
 * notifications of that frame in the order of their delivery.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/math/Random.h"
#include "engine/objects/Scene.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/tests/Allocations.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

const Quaternion Turned = glm::angleAxis(glm::radians(45.0f), Vector3(0, 1, 0));

TEST(ColliderShape, FindsContactsAndTheirPenetration) {
    ColliderShape ball = ColliderShape::Sphere({0, 0, 0}, 1);
    ColliderShape box{.centre = {3, 0, 0}, .half = {1, 1, 1}};
    // The depth is how far the shapes must be moved apart, or empty if they don't touch. A ball at
    // 2.5 is 0.5 behind the box's face at 2, so with its radius of 1 the depth is 1.5. The corner
    // of the turned box reaches out by the root of 2, hence 1 + 1.4142 - 2.3 = 0.1142.
    struct {
        ColliderShape a, b;
        std::optional<float> depth;
    } cases[] = {
        {ball, ColliderShape::Sphere({1.5f, 0, 0}, 1), 0.5f},
        {ball, ColliderShape::Sphere({2.1f, 0, 0}, 1), {}},
        {ball, box, {}},
        {ColliderShape::Sphere({1.5f, 0, 0}, 1), box, 0.5f},
        {ColliderShape::Sphere({2.5f, 0, 0}, 1), box, 1.5f},  // the sphere's centre is inside the box
        {ColliderShape::Capsule({0, -2, 0}, {0, 2, 0}, 1), ColliderShape::Capsule({1.5f, 0, -3}, {1.5f, 0, 3}, 1), 0.5f},
        {ColliderShape::Capsule({0, -2, 0}, {0, 2, 0}, 1), ColliderShape::Capsule({2.5f, 0, -3}, {2.5f, 0, 3}, 1), {}},
        // The two capsules are side by side.
        {{.half = {0, 2, 0}, .radius = 1}, {.centre = {1.5f, 3, 0}, .rotation = Turned, .half = {0, 2, 0}, .radius = 1}, 0.5f},
        // The capsules are above each other.
        {{.half = {0, 2, 0}, .radius = 1}, {.centre = {0, 5.5f, 0}, .rotation = Turned, .half = {0, 2, 0}, .radius = 1}, 0.5f},
        {{.half = {0, 2, 0}, .radius = 1}, {.centre = {0, 6.5f, 0}, .half = {0, 2, 0}, .radius = 1}, {}},
        {{.half = {1, 1, 1}}, {.centre = {1.8f, 0, 0}, .half = {1, 1, 1}}, 0.2f},
        // An edge of the turned box is inside the other box.
        {{.half = {1, 1, 1}}, {.centre = {2.3f, 0, 0}, .rotation = Turned, .half = {1, 1, 1}}, 0.1142f},
        {{.half = {1, 1, 1}}, {.centre = {2.5f, 0, 0}, .rotation = Turned, .half = {1, 1, 1}}, {}},
    };
    for (const auto& [a, b, depth] : cases) {
        // Touching must not depend on the order of the two shapes.
        EXPECT_EQ(a.Touches(b), depth.has_value());
        EXPECT_EQ(b.Touches(a), depth.has_value());
        std::optional<Penetration> found = FindPenetration(a, b);
        ASSERT_EQ(found.has_value(), depth.has_value());
        if (!found) continue;
        EXPECT_NEAR(found->depth, *depth, 0.001f);
        // Moving the first shape by slightly more than the depth must separate them, which also
        // proves that the direction points away from the second shape.
        ColliderShape moved = a;
        moved.centre += found->direction * (found->depth + 0.01f);
        EXPECT_FALSE(moved.Touches(b));
    }
}

// Records its notifications, then runs an action.
class ContactListener : public Component, public IContactListener {
public:
    void OnTriggerEnter(Collider& receiver, Collider& other) override { Receive("+", receiver, other); }
    void OnTriggerExit(Collider& receiver, Collider& other) override { Receive("-", receiver, other); }
    void OnCollisionEnter(Collider& receiver, Collider& other) override { Receive("!", receiver, other); }
    bool WantsStay() const override { return wantsStay; }
    void OnTriggerStay(Collider& receiver, Collider& other) override { Receive("=", receiver, other); }

    // Shared by all listeners, so that the order between different listeners can be checked too.
    static inline std::vector<std::string> received;
    bool wantsStay = false;
    // Runs after the notification is recorded, so the entry remains even if the action throws or
    // destroys the other collider.
    std::function<void(Collider& other)> then;

private:
    void Receive(std::string what, Collider& receiver, Collider& other) {
        received.push_back(receiver.Name() + what + other.Name());
        if (then) then(other);
    }
};

class World : public testing::Test {
protected:
    World() { ContactListener::received.clear(); }
    // Creates a ball on the x axis. The radius stays at its default, which the expected results
    // take as 0.5, so two such balls touch if their centres are at most 1 apart. Without a body,
    // it only causes notifications together with a collider that has one.
    SphereCollider& Ball(const char* name, float x, bool isTrigger = false, bool hasBody = true) {
        StageObject& object = StageObject::Create(name);
        object.GetTransform().SetLocalPosition({x, 0, 0});
        if (hasBody) object.AddComponent<Rigidbody>();
        auto& collider = object.AddComponent<SphereCollider>();
        collider.SetTrigger(isTrigger);
        return collider;
    }
    std::vector<std::string> Step() {
        ContactListener::received.clear();
        // A frame as long as one fixed step advances the physics by one step, so a velocity of 1 /
        // FixedDelta moves a body by 1.
        application.Frame(Time::FixedDelta());
        return ContactListener::received;
    }

    Application application;
};

TEST_F(World, ReportsStayingContactsOnlyToListenersThatWantThem) {
    // The pairs are far apart and differ in who wants to know about staying: at 0 the zone, at 10
    // nobody, and at 20 only the visitor.
    for (float x : {0, 10, 20}) Ball("Zone", x, true, false).GetObject().AddComponent<ContactListener>().wantsStay = x == 0;
    Ball("Guest", 0), Ball("Other", 10);
    Ball("Eager", 20).GetObject().AddComponent<ContactListener>().wantsStay = true;
    EXPECT_THAT(Step(), ElementsAre("Zone+Guest", "Zone+Other", "Zone+Eager", "Eager+Zone"));
    // The step in which a contact begins reports only the entry; the staying is reported in each
    // later step.
    for (int i = 0; i < 2; ++i) EXPECT_THAT(Step(), ElementsAre("Zone=Guest", "Eager=Zone"));
}

TEST_F(World, ReportsWhenCollidersEnterAndExit) {
    SphereCollider& zone = Ball("Zone", 0, true, false);
    zone.GetObject().AddComponent<ContactListener>();
    SphereCollider& mover = Ball("Mover", 5);
    Ball("Wall", 0.5f, false, false);  // causes no notification, because neither the wall nor the zone has a Rigidbody
    EXPECT_THAT(Step(), IsEmpty());
    auto* body = mover.GetObject().GetComponent<Rigidbody>();
    // At 0.9 the centres are closer than 1, the sum of the radii, so the balls touch.
    body->MovePosition({0.9f, 0, 0});
    EXPECT_THAT(Step(), ElementsAre("Zone+Mover"));
    EXPECT_THAT(Step(), IsEmpty());
    // Moves the ball by one unit to 1.9, where it no longer touches the zone.
    body->Velocity = {static_cast<float>(1 / Time::FixedDelta()), 0, 0};
    EXPECT_THAT(Step(), ElementsAre("Zone-Mover"));
    EXPECT_NEAR(body->Position().x, 1.9f, 1e-4f);

    // If a collider is disabled inside a zone, the zone isn't notified that it has left. When the collider is enabled again, the zone is notified
    // that it has entered.
    body->Velocity = {0, 0, 0};
    // Takes the place of the movement by velocity in this step. The velocity is 0 so that the ball
    // also stays there in the following steps.
    body->MovePosition({0, 0, 0});
    EXPECT_THAT(Step(), ElementsAre("Zone+Mover"));
    mover.SetEnabled(false);
    EXPECT_THAT(Step(), IsEmpty());
    mover.SetEnabled(true);
    EXPECT_THAT(Step(), ElementsAre("Zone+Mover"));

    // Both objects are in layer 0, so this ends their contact although neither of them moves.
    Physics::SetLayersCollide(0, 0, false);
    EXPECT_THAT(Step(), ElementsAre("Zone-Mover"));
    Physics::SetLayersCollide(0, 0, true);
}

TEST_F(World, UpdatesContactsAfterCollidersChange) {
    SphereCollider& zone = Ball("Zone", 0, true, false);
    SphereCollider& mover = Ball("Mover", 3, false, false);
    Step();
    zone.GetObject().AddComponent<ContactListener>();
    EXPECT_THAT(Step(), IsEmpty());
    // The zone now reaches the mover at 3, but a contact without a body isn't reported.
    zone.SetRadius(4);
    EXPECT_THAT(Step(), IsEmpty()) << "Neither of them can move";
    StageObject& carrier = StageObject::Create("Carrier");
    mover.GetObject().SetParent(&carrier);
    Step();
    // The body takes over the collider that already exists below it. The contact that was there
    // before is now reported as an entry.
    auto& body = carrier.AddComponent<Rigidbody>();
    EXPECT_EQ(mover.AttachedBody(), &body);
    EXPECT_THAT(Step(), ElementsAre("Zone+Mover"));
    // The scale of the parent puts the mover at 15, far outside the zone's radius of 4.
    carrier.GetTransform().SetLocalScale({5, 5, 5});
    EXPECT_THAT(Step(), ElementsAre("Zone-Mover"));
    std::array<Collider*, 4> found;
    EXPECT_EQ(Physics::Overlap(ColliderShape::Sphere({15, 0, 0}, 0.1f), ~0u, found).size(), 1u);
    // No step runs between this and the next query, which must find the new ball nevertheless.
    Ball("New", 15);
    EXPECT_EQ(Physics::Overlap(ColliderShape::Sphere({15, 0, 0}, 0.1f), ~0u, found).size(), 2u);
    carrier.GetTransform().SetLocalScale({1, 1, 1});
    // The scale alone would bring the mover back into the zone at 3. The body also moves by 4
    // along z in the same step, which makes the distance 5, more than 4 + 0.5. So contacts must be
    // judged after the movement.
    body.Velocity = {0, 0, static_cast<float>(4 / Time::FixedDelta())};
    EXPECT_THAT(Step(), IsEmpty());
    carrier.GetTransform().SetLocalPosition({0, 0, 0});
    body.Velocity = {0, 0, 0};
    EXPECT_THAT(Step(), ElementsAre("Zone+Mover"));
}

TEST_F(World, MovingBodiesAllocateNoMemory) {
    std::vector<Rigidbody*> bodies;
    for (int i = 0; i < 100; ++i) bodies.push_back(Ball("Mover", i * 0.3f, true).AttachedBody());
    // Only counts, because ContactListener would allocate memory for the texts it records.
    struct Counter : Component, IContactListener {
        void OnTriggerEnter(Collider&, Collider&) override { ++count; }
        int count = 0;
    };
    auto& counter = bodies[0]->GetObject().AddComponent<Counter>();
    std::size_t before = 0;
    for (int step = 0; step < 200; ++step) {
        // The first 100 steps, two full cycles of the movement, give the buffers time to grow to
        // their final size. Only allocations after that count.
        if (step == 100) before = Allocations;
        bodies[0]->Velocity = {step % 50 < 25 ? 50 : -50, 0, 0};
        application.Frame(Time::FixedDelta());
    }
    EXPECT_EQ(Allocations, before);
    // Makes sure that contacts did begin during the run; otherwise the check above would prove
    // little.
    EXPECT_GT(counter.count, 100);
}

TEST_F(World, ListenersMayDestroyAndCreateObjectsOrThrow) {
    std::vector<Ref<StageObject>> all;
    // The balls are at most 0.5 apart, so each of them touches all the others.
    for (int i = 0; i < 6; ++i) {
        SphereCollider& ball = Ball(std::to_string(i).c_str(), i * 0.1f, true);
        auto& listener = ball.GetObject().AddComponent<ContactListener>();
        all.emplace_back(&ball.GetObject());
        if (i == 0) {
            listener.then = [&](Collider& other) {
                // The exception must not keep the listener from receiving its remaining
                // notifications: 0+2 is expected although 0+1 threw.
                DestroyNow(&other.GetObject());
                throw std::runtime_error("On purpose");
            };
        }
        if (i == 3) {
            listener.then = [&](Collider&) {
                if (all.size() < 9) all.emplace_back(&Ball("New", 0, true).GetObject());
            };
        }
    }
    EXPECT_THAT(Step(), ElementsAre("0+1", "0+2", "0+3", "0+4", "0+5"));
    // A reference to a destroyed object is false, so only ball 0 is left. The destroyed balls must
    // not have received notifications of their own either.
    EXPECT_EQ(std::ranges::count_if(all, [](const auto& object) { return !!object; }), 1);
    EXPECT_THAT(Step(), IsEmpty());
}

TEST_F(World, FindsCollidersByOverlapAndRaycast) {
    Ball("Near", 2);
    Ball("Trigger", 4, true);
    SphereCollider& far = Ball("Far", 6);
    far.GetObject().SetLayer(3);
    auto names = [](auto found) {
        std::vector<std::string> all;
        for (Collider* collider : found) all.push_back(collider->Name());
        return all;
    };
    std::array<Collider*, 8> colliders;
    // The ball reaches from 2.4 to 3.6, just into Near, which ends at 2.5, and Trigger, which
    // begins at 3.5. No step has run, so new colliders must be found at once.
    EXPECT_THAT(names(Physics::Overlap(ColliderShape::Sphere({3, 0, 0}, 0.6f), ~0u, colliders)), ElementsAre("Near", "Trigger"));
    EXPECT_THAT(names(Physics::Overlap(ColliderShape::Sphere({3, 0, 0}, 5), ~0u, colliders, TriggerQuery::Ignore)), ElementsAre("Near", "Far"));
    EXPECT_THAT(names(Physics::Overlap(ColliderShape::Sphere({3, 0, 0}, 5), 1u << 3, colliders)), ElementsAre("Far"));
    // Three colliders touch, but the result must stop at the size of the buffer.
    EXPECT_EQ(Physics::Overlap(ColliderShape::Sphere({3, 0, 0}, 5), ~0u, std::span(colliders).first(1)).size(), 1u);

    std::optional<RaycastHit> hit = Physics::RaycastNearest({0, 0, 0}, {1, 0, 0}, 100, ~0u);
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->Collider->Name(), "Near");
    EXPECT_NEAR(hit->Distance, 1.5f, 0.001f);
    EXPECT_NEAR(hit->Normal.x, -1, 0.001f);
    // The ray passes 0.1 above the balls. The cast below has a radius of 0.2 at the same height
    // and so touches all three.
    EXPECT_FALSE(Physics::RaycastNearest({0, 0.6f, 0}, {1, 0, 0}, 100, ~0u));
    std::array<RaycastHit, 8> hits;
    EXPECT_EQ(Physics::SphereCast({0, 0.6f, 0}, {1, 0, 0}, 0.2f, 100, ~0u, hits).size(), 3u);
    // Marks the entry behind the two that the next query may use, to show that it isn't written.
    hits[2].Collider = nullptr;
    Physics::Hits two = Physics::Raycast({9, 0, 0}, {-1, 0, 0}, INFINITY, ~0u, std::span(hits).first(2));
    EXPECT_THAT(names(std::array{two[0].Collider, two[1].Collider}), ElementsAre("Far", "Trigger"));
    EXPECT_EQ(hits[2].Collider, nullptr);
    // The ray starts inside Near, so the distance is 0.
    EXPECT_EQ(Physics::RaycastNearest({2, 0, 0}, {1, 0, 0}, 1, ~0u)->Distance, 0);
}

// Compares the query with a plain test of each collider, for random places and sizes.
TEST_F(World, OverlapFindsCollidersOfAnySize) {
    auto place = [] { return Vector3(Random::Range(0.0f, 12.0f), Random::Range(0.0f, 1.0f), Random::Range(0.0f, 12.0f)); };
    std::vector<SphereCollider*> all;
    for (int i = 0; i < 200; ++i) {
        all.push_back(&Ball("One", 0));
        // Every twentieth ball may be much larger than the others, so that the search has to cope
        // with mixed sizes.
        all.back()->SetRadius(Random::Range(0.05f, i % 20 ? 0.45f : 2.0f));
        all.back()->GetTransform().SetLocalPosition(place());
    }
    // Queries find moved colliders at their old position until a step has run. The bodies have no
    // velocity, so the step doesn't move them away.
    Step();
    // Has room for all the balls, so a result is never cut short and the counts can be compared.
    std::array<Collider*, 200> found;
    for (int i = 0; i < 300; ++i) {
        ColliderShape shape = ColliderShape::Sphere(place(), Random::Range(0.0f, 1.5f));
        auto touching = std::ranges::count_if(all, [&](const SphereCollider* collider) { return shape.Touches(collider->GetShape()); });
        EXPECT_EQ(Physics::Overlap(shape, ~0u, found).size(), static_cast<std::size_t>(touching));
    }
}

TEST_F(World, SimulationIsDeterministic) {
    auto run = [] {
        Application application;
        std::vector<Rigidbody*> bodies;
        std::uint32_t seed = 7;
        // A simple generator whose overflow wraps around. The shift leaves 24 bits, which a float
        // holds exactly, so the result is at least 0 and below 1.
        auto random = [&] { return static_cast<float>((seed = seed * 1664525 + 1013904223) >> 8) / (1 << 24); };
        for (int i = 0; i < 200; ++i) {
            StageObject& object = StageObject::Create("Body");
            object.GetTransform().SetLocalPosition({random() * 10, 0, random() * 10});
            bodies.push_back(&object.AddComponent<Rigidbody>());
            bodies.back()->Velocity = {random() - 0.5f, 0, random() - 0.5f};
            object.AddComponent<SphereCollider>().SetTrigger(true);
            Rigidbody* body = bodies.back();
            // Each entry changes the velocity, so a difference in the contacts or their order
            // would spread to the final positions.
            object.AddComponent<ContactListener>().then = [body](Collider& other) { body->Velocity -= other.GetTransform().Position() * 0.01f; };
        }
        for (int i = 0; i < 100; ++i) application.Frame(Time::FixedDelta());
        std::vector<Vector3> end;
        for (Rigidbody* body : bodies) end.push_back(body->Position());
        return end;
    };
    // Compares without a tolerance, because equal input must give exactly the same positions.
    EXPECT_EQ(run(), run());
}

}  // namespace
}  // namespace Engine
