#include "engine/Type.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/DataSheet.h"
#include "engine/JsonSerializer.h"

using namespace Engine;

namespace {

enum class Mood { Calm, Angry = 7 };

struct Point {
    int x = 1;
    int y = 2;
    static void Describe(TypeBuilder<Point>& type) {
        type.Field("x", &Point::x);
        type.Field("y", &Point::y);
        type.Saved("x", &Point::x);
        type.Saved("y", &Point::y);
    }
};

struct Everything {
    bool flag = true;
    std::int8_t small = -3;
    std::uint64_t large = 18446744073709551615u;
    float number = 0.1f;
    std::string text = "a\"b\n\xff";
    Mood mood = Mood::Angry;
    glm::vec3 vector{1, 2, 3};
    std::optional<int> nothing;
    std::vector<Point> points{{}, {5, 6}};
    std::map<Mood, std::string> map{{Mood::Angry, "!"}};
    std::unordered_map<int, bool> flags{{4, true}};
    std::pair<int, double> pair{3, 3};
    std::unique_ptr<Point> owned = std::make_unique<Point>();
    static void Describe(TypeBuilder<Everything>& type) {
        type.Saved("flag", &Everything::flag);
        type.Saved("small", &Everything::small);
        type.Saved("large", &Everything::large);
        type.Saved("number", &Everything::number);
        type.Saved("text", &Everything::text);
        type.Saved("mood", &Everything::mood);
        type.Saved("vector", &Everything::vector);
        type.Saved("nothing", &Everything::nothing);
        type.Saved("points", &Everything::points);
        type.Saved("map", &Everything::map);
        type.Saved("flags", &Everything::flags);
        type.Saved("pair", &Everything::pair);
        type.Saved("owned", &Everything::owned);
    }
};

}  // namespace

TEST(JsonSerializer, WritesEveryKindOfValueInItsForm) {
    EXPECT_EQ(JsonSerializer().Write(Everything()),
              R"({"flag":true,"small":-3,"large":18446744073709551615,"number":0.1,"text":"a\"b\n�","mood":7,)"
              R"("vector":{"x":1.0,"y":2.0,"z":3.0},"nothing":null,"points":[{"x":1,"y":2},{"x":5,"y":6}],)"
              R"("map":{"Angry":"!"},"flags":{"4":true},"pair":{"Key":3,"Value":3.0},"owned":{"x":1,"y":2}})");
}
