/*
 * Runs the remote data service in a small game built from JSON that is written at run time, and
 * checks how values are merged, converted, applied to definitions and shown in views. The fixture
 * creates the data sheets and a game with its own type of definition. Most tests then call Load
 * with made-up sources, which lets simulated frames pass, and compare the values as JSON text.
 * Whatever has to react to arriving data is made before Load.
 */
#include <gmock/gmock.h>

#include "framework/core/game/DefaultGame.h"
#include "framework/core/platform/SimpleExternalLink.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/saving/DefinitionsTranslator.h"
#include "framework/saving/SaveSerializer.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/tutorials/TutorialStep.h"
#include "services/remotedata/RemoteConfigField.h"
#include "services/remotedata/RemoteDataViews.h"

namespace Orvo::RemoteData {
namespace {

using testing::HasSubstr;

class Sword : public Data::AUniqueDefinition {
public:
    static void Describe(Engine::TypeBuilder<Sword>& type) {
        type.Base<AUniqueDefinition>();
        type.Both<&Sword::Damage>().AtLeast(0);
        type.Both<&Sword::Marks>();
        type.Both<&Sword::Twin>();
    }
    int Damage = 1;
    std::vector<int> Marks{1, 2};
    Engine::Ref<Sword> Twin;
};
class Swords : public Data::DefinitionsProvider<Sword, Swords> {};
const Engine::Described<Sword> sword;
const Engine::Described<Swords> swords;

// Provides the data that the test defines. The attempts before number _answersAt fail. If _answersAt is 0, no answer arrives.
class Source : public ARemoteDataProvider {
public:
    static void Describe(Engine::TypeBuilder<Source>& type) { type.Fields<&Source::_entries, &Source::_answersAt>(); }
    Engine::Task<RemoteDataBundle> Fetch() override {
        // Outlasts the roughly 14 simulated seconds of the slowest test, so the manager has to
        // give up on this source by itself.
        if (_answersAt == 0) co_await Engine::UnscaledSeconds(1000);
        // The count lives in the component and so survives a failed call. With _answersAt 3,
        // attempts 1 and 2 throw and the third one answers.
        if (++_attempts < _answersAt) throw std::runtime_error("There is no connection");
        co_return RemoteDataBundle{_entries, {}};
    }

private:
    std::map<std::string, std::string> _entries;
    int _answersAt = 1;
    int _attempts = 0;
};
const Engine::Described<Source> source;

class RemoteDataTest : public TemplateTest {
protected:
    RemoteDataTest() {
        // The files must be written before GlobalData loads, because it finds the parsers and the
        // swords through these paths.
        content.Write("GlobalData.json", R"({"$type": "GlobalData", "registeredDataSheets": [
            {"type": "DataParserDefinitionsProvider", "asset": "data/parsers"}, {"type": "Swords", "asset": "data/swords"}]})");
        content.Write("data/parsers.json",
                      R"({"$type": "DataParserDefinitionsProvider", "definitions": ["data/holder", "data/sheets", "data/collections"]})");
        content.Write("data/holder.json", R"({"$type": "RemoteDataHolder", "definitions": {"look": "plain", "price": 5}})");
        content.Write("data/sheets.json", R"({"$type": "UniversalDataParser", "definitions": {"best": "data/best"}})");
        // Unlike the key "best", which fills a single asset, "swords" addresses definitions by
        // their ID, and createMissing lets a new ID add one.
        content.Write("data/collections.json", R"({"$type": "UniversalTranslatorDataParser",
            "definitions": [{"key": "swords", "provider": "data/swords", "createMissing": true}]})");
        content.Write("data/swords.json", R"({"$type": "Swords", "definitions": ["data/best"]})");
        content.Write("data/best.json", R"({"$type": "Sword", "uniqueID": "best"})");
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
        Data::GlobalData::Instance()->Load();
        Run(1);
    }
    void Run(double seconds) {
        // One frame stands for 0.1 seconds, so Run(1) makes 10 frames and Run(0.2) makes 2.
        for (int i = 0; i < seconds * 10; ++i) application.Frame(0.1);
    }
    // Puts the sources and the manager on one object. The settings are pasted behind the type of
    // the manager and therefore have to start with a comma.
    void Load(std::string_view sources, std::string_view settings = "") {
        auto& object = Make(fmt::format(R"({{"components": [{}, {{"$type": "RemoteDataManager"{}}}]}})", sources, settings));
        // The task is kept in a member, because slow sources need more frames than the two that
        // run here.
        _load = object.GetComponent<RemoteDataManager>()->Load({});
        Run(0.2);
    }
    static RemoteDataManager& Manager() { return *Core::AGame::Service<RemoteDataManager>(); }
    // Gives JSON text, so strings keep their quotes, or "none" if there is no value. This lets a
    // test join several results into one comparison.
    static std::string Text(std::string_view id, const KeyTree& tree = {}) {
        auto value = Manager().TryGetRemoteDataValue(id, tree, true);
        return value ? value->StringValue() : "none";
    }

    Engine::Task<> _load;
};

TEST_F(RemoteDataTest, LaterSourcesOverrideEarlierSources) {
    content.Write("data/mine.json", R"({"$type": "RemoteDataLocalOverrides", "dataEntries": {"c": {"d": [3, {"e": 4}]}}})");
    // Both sources send "b", and the second one wins with 2. For "c" the local file beats both of
    // them.
    Load(R"({"$type": "Source", "entries": {"a": "1", "b": "1", "c": "1", "look": "{"}}, {"$type": "Source", "entries": {"b": "2", "c": "2"}})",
         R"(, "localOverrides": "data/mine")");
    EXPECT_EQ(Text("a") + Text("b") + Text("c"), R"(12{"d":[3,{"e":4}]})");
    // An index can be written as d[0] or as its own step, and one step can hold several parts, as
    // in 1.e. An index past the end, such as 2 here, or one that is no number finds nothing.
    EXPECT_EQ(Text("c", {"d[0]"}) + Text("c", {"d[1]", "e"}) + Text("c", {"d", "1.e"}) + Text("c", {"d[2]"}) + Text("c", {"d[e]"}), "344nonenone");
    EXPECT_EQ(Text("look"), R"("plain")") << "An invalid value must not change the data sheet";
    EXPECT_EQ(Text("price"), "5");
    EXPECT_EQ(Text("a", {"b"}) + Text("c", {"e"}) + Text("unknown"), "nonenonenone");
    EXPECT_THAT(log, HasSubstr("There is no value 'c/e'"));
}

TEST_F(RemoteDataTest, TestersGetTheirOwnValues) {
    // The value of x_TEST replaces x. The entries in debug_overrides may have the suffix too: y
    // becomes true, and z_TEST creates z with the text "a".
    RemoteDataBundle bundle{{{"x", "1"}, {"x_TEST", "2"}, {"y", "false"}, {"debug_overrides", R"({"y": true, "z_TEST": "a"})"}}, {}};
    bundle.ApplyDebugOverrides();
    EXPECT_EQ(bundle.DataEntries["x"] + bundle.DataEntries["x_TEST"] + bundle.DataEntries["y"] + bundle.DataEntries["z"], R"(22true"a")");
}

TEST_F(RemoteDataTest, AppliesValuesToDataSheetsAndDefinitions) {
    Load(R"({"$type": "Source", "entries": {"best": "{\"marks\": [null, 7], \"damage\": \"a lot\", \"twin\": \"data/best\"}",
         "swords": "{\"best\": {\"damage\": -3}, \"new\": {\"uniqueID\": \"new\", \"damage\": 4}, \"evil\": {\"$type\": \"Source\"}}"}})");
    auto& best = *Engine::Assets::Load<Sword>("data/best");
    // The new list replaces the default {1, 2} and leaves out the null entry.
    EXPECT_EQ(best.Marks, std::vector{7});
    // The -3 from "swords" is raised to the lower limit 0 that Sword describes, and the text "a
    // lot" can't set a number.
    EXPECT_EQ(best.Damage, 0);
    EXPECT_EQ(best.Twin, &best) << "Remote data can name assets by their files";
    // Only "best" and "new" are there, since the entry with the type of another class adds
    // nothing. A failure stops the test here, because the next line reads the last entry.
    ASSERT_EQ(Swords::Instance()->GetDefinitions().size(), 2u);
    EXPECT_EQ(Swords::Instance()->GetDefinitions().back()->Damage, 4);
    EXPECT_EQ(Text("swords"), "none") << "The value was already applied";
    EXPECT_NE(Text("best"), "none");
}

TEST_F(RemoteDataTest, ReportsEachKeyThatNothingReads) {
    Load(
        R"({"$type": "Source", "entries": {"sword": "{}", "price_TEST": "6", "price": "6", "swords": "{\"best\": {\"damgae\": 3}, \"Best\": {\"damage\": 3}}"}})");
    EXPECT_THAT(log, HasSubstr("Nothing reads the key 'sword'. Did you mean 'swords'?"));
    EXPECT_THAT(log, HasSubstr("swords.best: Could not find member 'damgae' on object of type 'Sword'. Did you mean 'damage'?"));
    EXPECT_THAT(log, HasSubstr("'swords' has no definition 'Best'. Did you mean 'best'?"));
    EXPECT_THAT(log, testing::Not(HasSubstr("price")));
    EXPECT_EQ(Swords::Instance()->GetDefinitions().size(), 1u) << "An ID that is only misspelt must not add a definition";
}

TEST_F(RemoteDataTest, UpdatesLinksOnlyToWebAddresses) {
    content.Write("data/links/a.json", R"({"$type": "SimpleExternalLink", "defaultLink": "https://old.example"})");
    content.Write("data/links/b.json", R"({"$type": "SimpleExternalLink", "defaultLink": "https://old.example"})");
    for (const char* page : {"a", "b"}) {
        content.Write(fmt::format("data/{}.json", page), fmt::format(R"({{"$type": "RemoteLinkUpdater", "configurable": "data/links/{0}",
            "value": {{"remoteId": "links", "remoteKeyTree": ["{0}"]}}}})",
                                                                     page));
    }
    // Reading the field before Load makes it use its fallback 3, which it must not hold on to.
    RemoteConfigField<int> nights("nights", [] { return 3; });
    EXPECT_EQ(nights.Value(), 3);
    Load(R"({"$type": "Source", "entries": {"links": "{\"a\": \"https://new.example\", \"b\": \"file:///etc/passwd\"}", "nights": "5"}})",
         R"(, "updaters": ["data/a", "data/b"])");
    EXPECT_EQ(nights.Value(), 5) << "The field must update even if it was read before";
    auto address = [](const char* id) { return Saving::SaveSerializer::Global().Write(*Engine::Assets::Load<Utils::SimpleExternalLink>(id)); };
    EXPECT_THAT(address("data/links/a"), HasSubstr("https://new.example"));
    // An address that starts with file: is refused, and the link keeps its old one.
    EXPECT_THAT(address("data/links/b"), HasSubstr("https://old.example"));
}

TEST_F(RemoteDataTest, SwitchesTutorialsOff) {
    for (const char* id : {"off", "on", "unknown", "wrong"}) {
        content.Write(fmt::format("data/{}.json", id),
                      fmt::format(R"({{"$type": "TutorialStepList", "startConditions": [{{"$type": "TutorialCondition",
            "sourceVal": {{"$type": "RemoteConfigTutorialCondition", "remoteConfigId": "{}"}}, "activationRule": "EqualsTo"}}]}})",
                                  id));
    }
    auto isReady = [](const char* id) { return Engine::Assets::Load<Tutorials::TutorialStepList>(fmt::format("data/{}", id))->IsReadyToStart(); };
    EXPECT_TRUE(isReady("off")) << "There is no remote data yet";
    Load(R"({"$type": "Source", "entries": {"off": "true", "on": "false", "wrong": "[]"}})");
    EXPECT_FALSE(isReady("off"));
    // The condition stops a tutorial only if the value is true. The value false, no value at all
    // and a list, which is no switch, let it start.
    EXPECT_TRUE(isReady("on") && isReady("unknown") && isReady("wrong"));
}

TEST_F(RemoteDataTest, StartsWithoutSourcesThatFailOrAreSlow) {
    Load(R"({"$type": "Source", "entries": {"a": "1"}, "answersAt": 3}, {"$type": "Source", "entries": {"b": "1"}, "answersAt": 4},
            {"$type": "Source", "entries": {"c": "1"}, "answersAt": 0})");
    // Together with the 0.2 seconds in Load, about 11.2 seconds have passed, and the slow sources
    // still hold back the service.
    Run(11);
    EXPECT_FALSE(Core::AGame::IsServiceRegistered<RemoteDataManager>());
    Run(3);
    ASSERT_TRUE(Core::AGame::IsServiceRegistered<RemoteDataManager>());
    // The third attempt of "a" still counts, but "b" would need a fourth one and "c" hangs, so the
    // service starts without these two.
    EXPECT_EQ(Text("a") + Text("b") + Text("c"), "1nonenone");
}

TEST_F(RemoteDataTest, ConvertsValuesOrThrowsIfTheTypeIsWrong) {
    auto value = [](const char* json) { return RemoteDataValue(Engine::Json::parse(json)); };
    EXPECT_EQ(value("1e3").IntValue(), 1000);
    EXPECT_EQ(value("-2.5").FloatValue(), -2.5f);
    EXPECT_EQ(value("[3, 4.5]").Vector2Value(), Engine::Vector2(3, 4.5));
    EXPECT_EQ(value("[7]").Vector2Value(), Engine::Vector2(0, 0));
    EXPECT_TRUE(value("true").BooleanValue() && value("1").BooleanValue() && !value("0").BooleanValue());
    EXPECT_TRUE(value(R"({"other": true})").BooleanValue() && !value(R"({"android": true})").BooleanValue()) << "The tests don't run on a phone";
    EXPECT_EQ(value(R"(" Gold ")").PlainText(), "Gold");
    // IntValue accepts a whole number written as 1e3, but neither fractions nor numbers outside
    // the range of int, whose maximum is 2147483647.
    for (const char* wrong : {"\"5\"", "1.5", "3000000000", "1e300", "true", "[1]", "null"}) EXPECT_ANY_THROW(value(wrong).IntValue()) << wrong;
    EXPECT_EQ(value("-2147483648").IntValue(), std::numeric_limits<int>::min());
    EXPECT_EQ(value("9223372036854775807").LongValue(), std::numeric_limits<std::int64_t>::max());
    // The maximum is 9223372036854775807. As a double it rounds up to 9223372036854775808, so a
    // plain comparison in double would let that value through and overflow the conversion.
    for (const char* wrong : {"9223372036854775808", "9223372036854775808.0", "1e19"}) EXPECT_ANY_THROW(value(wrong).LongValue()) << wrong;
    EXPECT_ANY_THROW(value("\"true\"").BooleanValue());
    EXPECT_EQ(value(R"({"damage": 3})").TryGetTypedValue<std::vector<int>>(), std::nullopt);
}

class ConditionHolder : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ConditionHolder>& type) { type.Field<&ConditionHolder::Condition>(); }
    std::unique_ptr<Conditions::ICondition> Condition;
};
const Engine::Described<ConditionHolder> holder;

TEST_F(RemoteDataTest, ConditionUsesItsFallbackIfTheValueIsInvalid) {
    auto isTrue = [&](const std::string& id, bool fallback) {
        auto& object = Make(fmt::format(R"({{"components": [{{"$type": "ConditionHolder", "condition":
            {{"$type": "RemoteDataBoolCondition", "value": {{"remoteId": "{}"}}, "fallbackValue": {}}}}}]}})",
                                        id, fallback));
        return Get<ConditionHolder>(object).Condition->Evaluate();
    };
    EXPECT_TRUE(isTrue("on", true)) << "before anything is known";
    Load(R"({"$type": "Source", "entries": {"on": "true", "wrong": "\"maybe\""}})");
    // The fallback is the opposite of the value, so the result can only come from remote data.
    EXPECT_TRUE(isTrue("on", false));
    // The text "maybe" is no switch. Trying both fallbacks shows that the result follows the
    // fallback and isn't fixed.
    EXPECT_TRUE(isTrue("wrong", true));
    EXPECT_FALSE(isTrue("wrong", false));
    EXPECT_FALSE(isTrue("unknown", false));
}

TEST_F(RemoteDataTest, UpdatesViewsWhenValuesAreLoaded) {
    auto& states = Make(R"({"name": "Sign", "components": [{"$type": "MultiStateStageObjectBehaviour"},
        {"$type": "RemoteConfigMultiStateSwitcher", "value": {"remoteId": "look"}, "multiState": "#Sign"}]})");
    content.Write("templates/oak.json", R"({"name": "Oak"})");
    content.Write("templates/fir.json", R"({"name": "Fir", "position": [7, 3, 0]})");
    // The sign exists before the data and has to react to it. The trees below are made afterwards,
    // because their component reads the manager once in OnCreate.
    Load(R"({"$type": "Source", "entries": {"look": "\"Gold\"", "tree": "\" FIR \""}})");
    EXPECT_EQ(Get<StateControls::AMultiStateBehaviour>(states).CurrentState(), "Gold");
    auto tree = [&](const std::string& key) -> RemoteDataPrefabSwitcher& {
        return Get<RemoteDataPrefabSwitcher>(Make(fmt::format(R"({{"components": [{{"$type": "RemoteDataPrefabSwitcher", "remoteKey": "{}",
            "defaultPrefab": "templates/oak", "variants": [{{"value": "fir"}}, {{"value": "fir", "prefab": "templates/fir"}}]}}]}})",
                                                              key)));
    };
    EXPECT_EQ(tree("unknown").ActiveInstance()->Name(), "Oak");
    auto& fir = tree("tree");
    Engine::Ref<Engine::StageObject> first = fir.ActiveInstance();
    EXPECT_EQ(first->Name(), "Fir");
    EXPECT_EQ(first->GetTransform().LocalPosition(), Engine::Vector3(0, 0, 0));
    fir.Apply();
    EXPECT_EQ(fir.ActiveInstance(), first.Get());
    // The references become empty once the object is destroyed, which makes Apply create a new one
    // although the value is the same.
    Engine::DestroyNow(first.Get());
    fir.Apply();
    EXPECT_EQ(fir.ActiveInstance()->Name(), "Fir");
}

}  // namespace
}  // namespace Orvo::RemoteData
