/*
 * Checks how the one implementation of a base type is found among the described types. First
 * derives from Single and Double, Second from Double alone, and nothing from Unmade, so the three
 * bases have one, two and no candidates.
 */
#include <gtest/gtest.h>

#include "engine/Log.h"
#include "framework/core/definitions/GenericTypeUtils.h"

namespace Orvo::Utils {
namespace {

struct Unmade {
    virtual ~Unmade() = default;
};
struct Single {
    virtual ~Single() = default;
};
struct Double {
    virtual ~Double() = default;
};
struct First : Single, Double {
    static void Describe(Engine::TypeBuilder<First>&) {}
};
struct Second : Double {
    static void Describe(Engine::TypeBuilder<Second>&) {}
};
const Engine::Described<First> firstDescribed;
const Engine::Described<Second> secondDescribed;

TEST(GenericTypeUtils, CreatesTheOnlyImplementation) {
    std::string log;
    int key = Engine::Log::AddListener([&](const Engine::LogEntry& entry) { log += entry.text + "\n"; });
    EXPECT_TRUE(Engine::Is<First>(GenericTypeUtils::TryGetGenericMethodBundle<Single>().get()));
    EXPECT_EQ(GenericTypeUtils::TryGetGenericMethodBundle<Unmade>(), nullptr);
    EXPECT_EQ(GenericTypeUtils::TryGetGenericMethodBundle<Double>(), nullptr);
    // The whole log is compared, so the successful lookup of Single has to stay silent and the two
    // failures have to be logged in the order of the calls.
    EXPECT_EQ(log, "No implementation of Unmade found!\n"
                   "There are multiple implementations of Double, this is not allowed!\n");
    Engine::Log::RemoveListener(key);
}

}  // namespace
}  // namespace Orvo::Utils
