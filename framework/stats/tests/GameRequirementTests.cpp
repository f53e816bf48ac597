/*
 * Checks requirements and conditions that depend on a toggle, the player id, the shop or runtime
 * defines, along with a multiplier that depends on a requirement. Most of them are read from JSON.
 * The fixture keeps a game for the length of one test, because the id provider and the shop are
 * registered as its services, often after the requirement was created. The last tests use defines
 * to rule out entries and load groups.
 */
#include <gtest/gtest.h>

#include <nlohmann/json.hpp>

#include "engine/json/JsonSerializer.h"
#include "engine/tests/ContentFolder.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/core/loader/LoadSetupDefinition.h"
#include "framework/stats/conditions/RuntimeDefineCondition.h"
#include "framework/stats/conditions/ShopSectionBoolCondition.h"
#include "framework/stats/unlockables/ConditionalMultiplier.h"
#include "framework/stats/unlockables/ManualToggleRequirement.h"
#include "framework/stats/unlockables/PlayerIdRequirement.h"

namespace Entities::Utils {
namespace {

using Orvo::Conditions::ICondition;
using Orvo::Core::AGame;

const Engine::JsonSerializer saves;

class GameRequirement : public testing::Test {
protected:
    // The stage object owns the game and the fixture only refers to it, so it is destroyed by hand
    // before the next test creates its own.
    ~GameRequirement() override { Engine::DestroyNow(&game.GetObject()); }

    AGame& game = Engine::StageObject::Create("Game").AddComponent<Orvo::Core::DefaultGame>();
};

struct Listener : Engine::Tracked {
    void OnChange() { ++changes; }
    int changes = 0;
};

TEST(ConditionalMultiplier, AppliesOnlyWhileItsRequirementIsMet) {
    struct Case {
        std::string_view json;
        // A negative multiplier is raised to 0. An unmet condition makes the effective value a
        // neutral 1 while GetMultiplier still reports 0, and having no condition counts as met.
        float multiplier, effective;
    } cases[] = {
        {R"({"multiplier":3})", 3, 3},
        {R"({"multiplier":-2})", 0, 0},
        {R"({"multiplier":-2,"condition":{"$type":"ManualToggleRequirement"}})", 0, 1},
        {R"({"multiplier":3,"condition":{"$type":"ManualToggleRequirement","enabledVal":true}})", 3, 3},
    };
    for (const Case& test : cases) {
        auto multiplier = saves.Read<ConditionalMultiplier>(test.json);
        EXPECT_EQ(multiplier.GetMultiplier(), test.multiplier) << test.json;
        EXPECT_EQ(multiplier.GetEffectiveMultiplier(), test.effective) << test.json;
    }
}

TEST(ManualToggleRequirement, NotifiesWheneverItsValueIsSet) {
    ManualToggleRequirement requirement;
    Listener listener;
    requirement.StateChangedSignal().AddListener({&listener, &Listener::OnChange});
    // The toggle is off to begin with, so this changes nothing, yet it notifies like the second
    // call does.
    requirement.SetEnabledValue(false);
    requirement.SetEnabledValue(true);
    EXPECT_EQ(listener.changes, 2);
    EXPECT_TRUE(requirement.Evaluate());
}

struct Player : Engine::Tracked, Orvo::UserIdentification::IOrvoUserIDProvider {
    std::string GetOrvoUserID() const override { return id; }
    std::string id;
};

TEST_F(GameRequirement, ChecksThePlayerIdOnceAProviderIsRegistered) {
    // The type is already known from the template argument, so the JSON needs no "$type". The
    // empty id is in the list on purpose, as a player without an id must not match it.
    auto requirement = saves.Read<std::unique_ptr<PlayerIdRequirement>>(R"({"playerIds":["","ann"]})");
    Listener listener;
    requirement->StateChangedSignal().AddListener({&listener, &Listener::OnChange});
    // Registered while there is no provider yet. The requirement evaluates to false until then and
    // reports the provider's arrival exactly once.
    requirement->RegisterListeners();
    EXPECT_FALSE(requirement->Evaluate());

    Player player;
    AGame::RegisterService<Orvo::UserIdentification::IOrvoUserIDProvider>(&player);
    EXPECT_EQ(listener.changes, 1);
    // Only the first element spells out its type, and the others adopt it. "Ann" fails because ids
    // are compared with their case.
    for (auto [id, isMet] : {std::pair{"", false}, {"Ann", false}, {"ann", true}}) {
        player.id = id;
        EXPECT_EQ(requirement->Evaluate(), isMet) << id;
    }
}

TEST_F(GameRequirement, DoesNotNotifyAfterListenersAreUnregistered) {
    PlayerIdRequirement requirement;
    Listener listener;
    requirement.StateChangedSignal().AddListener({&listener, &Listener::OnChange});
    requirement.RegisterListeners();
    // From here on the requirement must ignore a provider that appears, so the listener hears
    // nothing.
    requirement.UnregisterListeners();
    Player player;
    AGame::RegisterService<Orvo::UserIdentification::IOrvoUserIDProvider>(&player);
    EXPECT_EQ(listener.changes, 0);
}

struct Shop : Engine::Tracked, IShopSections {
    bool IsSectionUnlocked(const std::string& sectionName) const override { return sectionName == "gems"; }
};

TEST_F(GameRequirement, AsksTheShopWhetherASectionIsOpen) {
    auto condition = saves.Read<std::unique_ptr<ICondition>>(R"({"$type":"ShopSectionBoolCondition","sectionName":"gems"})");
    // Without a shop the condition is simply not met, and the same object finds the shop once it
    // is registered.
    EXPECT_FALSE(condition->Evaluate());
    Shop shop;
    AGame::RegisterService<IShopSections>(&shop);
    EXPECT_TRUE(condition->Evaluate());
}

}  // namespace
}  // namespace Entities::Utils

namespace Orvo::Utils {
namespace {

// ResolveState returns true if the entry is to be left out. A second value of true in the
// condition inverts it, so {"A", true} rules the entry out when "A" is defined. Names are
// case-sensitive, and a blank one rules out nothing.
TEST(RuntimeDefines, ExcludeEntriesWhoseDefineConditionFails) {
    struct Case {
        Loader::ScriptingDefineCondition condition;
        std::vector<std::string> defines;
        bool isRuledOut;
    } cases[] = {
        {{"A"}, {"A", "B"}, false}, {{"A"}, {"B"}, true}, {{"A", true}, {"A"}, true},
        {{"A", true}, {}, false},   {{"a"}, {"A"}, true}, {{" "}, {}, false},
    };
    // The pointer and the count of 1 pass a single condition off as a list.
    for (const Case& test : cases)
        EXPECT_EQ(RuntimeDefineUtils::ResolveState({&test.condition, 1}, test.defines), test.isRuledOut) << test.condition.define;
}

TEST(RuntimeDefines, AreCheckedByConditionsAndLoadGroups) {
    Engine::ContentFolder content;
    // The conditions below name no data sheet, so this entry is what leads them to the defines in
    // data/defines.
    content.Write("GlobalData.json",
                  R"({"$type":"GlobalData","registeredDataSheets":[{"type":"GlobalRuntimeDefines","assetReference":"data/defines"}]})");
    content.Write("data/defines.json", R"({"$type":"GlobalRuntimeDefines","currentDefines":["REMOVE_IAPS","DEMO"]})");
    Engine::JsonSerializer serializer;
    // Every listed define must be present, with the same case: one missing name is enough to fail.
    for (auto [defines, isMet] : {std::pair{R"(["REMOVE_IAPS","DEMO"])", true}, {R"(["REMOVE_IAPS","OTHER"])", false}, {R"(["demo"])", false}}) {
        std::string json = fmt::format(R"({{"$type":"RuntimeDefineCondition","Defs":{}}})", defines);
        EXPECT_EQ(serializer.Read<std::unique_ptr<Conditions::ICondition>>(json)->Evaluate(), isMet) << defines;
    }
    content.Write("data/demo.json", R"({"$type":"LoadGroupDefinition","requiredDefines":[{"define":"DEMO"}]})");
    content.Write("data/other.json", R"({"$type":"LoadGroupDefinition","requiredDefines":[{"define":"OTHER"}]})");
    content.Write("data/setup.json", R"({"$type":"LoadSetupDefinition","switches":"data/defines","groups":["data/demo","data/other"]})");
    // "DEMO" is among the current defines and "OTHER" is not, so one of the two groups is left.
    EXPECT_EQ(Engine::Assets::Load<Loader::LoadSetupDefinition>("data/setup")->GetAvailableLoadGroups().size(), 1u);
}

}  // namespace
}  // namespace Orvo::Utils
