/*
 * Checks lookups of subtypes, shared bases and runtime type names on a small family of types: Wolf
 * and Ghost derive from Monster, Werewolf from Wolf and IArmed, and Stone stands apart. Each
 * Describe function declares at most one base to the type system. Results are compared as pointers
 * to Engine::Type, so the tests count on one descriptor per type.
 */
#include <gmock/gmock.h>

#include "framework/core/definitions/ReflectionHelper.h"
#include "framework/core/definitions/TypeExtensions.h"

namespace Orvo::Core {
namespace {

struct IArmed {
    virtual ~IArmed() = default;
};
struct Monster {
    virtual ~Monster() = default;
    virtual int Legs() const = 0;
    static void Describe(Engine::TypeBuilder<Monster>&) {}
};
struct Wolf : Monster {
    int Legs() const override { return 4; }
    static void Describe(Engine::TypeBuilder<Wolf>& type) { type.Base<Monster>(); }
};
// Describe names only Wolf as base, yet a search for IArmed must still find this type.
struct Werewolf : Wolf, IArmed {
    int Legs() const override { return 2; }
    static void Describe(Engine::TypeBuilder<Werewolf>& type) { type.Base<Wolf>(); }
};
struct Ghost : Monster {
    int Legs() const override { return 0; }
    static void Describe(Engine::TypeBuilder<Ghost>& type) { type.Base<Monster>(); }
};
struct Stone {
    static void Describe(Engine::TypeBuilder<Stone>&) {}
};
const Engine::Described<Werewolf> werewolfDescribed;
const Engine::Described<Ghost> ghostDescribed;

template <class... T>
ReflectionHelper::Types Types() {
    return {&Engine::Type::Of<T>()...};
}

TEST(ReflectionHelper, FindsCreatableSubtypes) {
    // Monster is abstract and can't be created. The order is by name, not by registration, which
    // starts with Werewolf.
    EXPECT_EQ(ReflectionHelper::GetAssignableSubtypes<Monster>(), (Types<Ghost, Werewolf, Wolf>()));
    EXPECT_EQ(ReflectionHelper::GetAssignableSubtypes<IArmed>(), Types<Werewolf>());
    // The type asked about isn't part of its own derived types.
    EXPECT_EQ(ReflectionHelper::GetDerivedTypes<Wolf>(), Types<Werewolf>());

    std::vector<int> legs;
    for (const auto& monster : ReflectionHelper::GetDerivedClassesOfType<Monster>()) legs.push_back(monster->Legs());
    // The same order as above: Ghost 0, Werewolf 2, Wolf 4.
    EXPECT_THAT(legs, testing::ElementsAre(0, 2, 4));
}

TEST(ReflectionHelper, FindsCommonBaseAndMostSpecificTypes) {
    const Engine::Type *monster = &Engine::Type::Of<Monster>(), *wolf = &Engine::Type::Of<Wolf>();
    EXPECT_EQ(ReflectionHelper::GetCommonBaseType(Types<Werewolf, Ghost>()), monster);
    EXPECT_EQ(ReflectionHelper::GetCommonBaseType(Types<Werewolf, Wolf>()), wolf);
    EXPECT_EQ(ReflectionHelper::GetCommonBaseType(Types<Wolf, Stone>()), nullptr);
    EXPECT_EQ(ReflectionHelper::GetCommonBaseType({}), nullptr);

    EXPECT_EQ(ReflectionHelper::GetMostSpecificType(Types<Monster, Wolf>()), wolf);
    EXPECT_EQ(ReflectionHelper::GetMostSpecificType(Types<Wolf, Monster>()), wolf);
    // Neither sibling derives from the other, so there is no single answer.
    EXPECT_EQ(ReflectionHelper::GetMostSpecificType(Types<Wolf, Ghost>()), nullptr);
    // One null entry voids the whole result, even beside a valid type.
    EXPECT_EQ(ReflectionHelper::GetMostSpecificType({wolf, nullptr}), nullptr);
}

TEST(TypeExtensions, ReturnsTheNameOfTheDynamicType) {
    Werewolf werewolf;
    const Monster* monster = &werewolf;
    EXPECT_EQ(TypeExtensions::GetTypeName(monster), "Werewolf");
    monster = nullptr;
    EXPECT_EQ(TypeExtensions::GetTypeName(monster), "null");
}

}  // namespace
}  // namespace Orvo::Core
