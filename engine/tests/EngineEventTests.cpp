/*
 * Tests events whose actions are bound in content files. Load writes a template with two bells,
 * inserts the given actions into the first one and returns the Bell of a fresh instance.
 * Dispatching its event then calls the listeners added in code and the actions from the file, and
 * the tests compare the bells' counters and the logged errors.
 */
#include "engine/types/EngineEvent.h"

#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"

namespace Engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Bell : public Component {
public:
    static void Describe(TypeBuilder<Bell>& type) {
        type.Field("onRing", &Bell::Rung);
        type.Action<&Bell::Ring>();
        type.Action<&Bell::SetVolume>();
        type.Action<&Bell::Break>();
        type.Action<&Bell::Remove>();
    }
    EngineEvent<const std::string&, int> Rung;
    int volume = 0, rings = 0;

    void Ring() { ++rings; }
    void SetVolume(int value) { volume = value; }
    void Break() { throw std::runtime_error("It broke"); }
    void Remove() {
        DestroyNow(&GetObject());
        Rung.~EngineEvent();  // simulates that the event's memory is released immediately
        // The destructor of Bell will destroy the event again, so there must be a living one in
        // its place.
        new (&Rung) EngineEvent<const std::string&, int>();
    }
};
const Described<Bell> bell;

class EngineEvents : public testing::Test {
protected:
    EngineEvents() {
        // Keeps entries of every level, Info included, so the tests also notice messages that are
        // no errors.
        _key = Log::AddListener([this](const LogEntry& entry) { errors.push_back(entry.text); });
        Log::PrintFrom(static_cast<LogLevel>(99));
    }
    ~EngineEvents() override {
        Log::PrintFrom(LogLevel::Info);
        Log::RemoveListener(_key);
    }
    // Loads a tower with two bells. The first one executes `actions` when it rings, the second one is below it in the hierarchy.
    Bell& Load(std::string_view actions) {
        // In a format string doubled braces stand for single ones, so only the plain pair after
        // onRing is replaced by the actions.
        folder.Write("templates/tower.json", fmt::format(R"({{ "name": "Tower", "components": [{{ "$type": "Bell", "onRing": {} }}],
            "children": [{{ "name": "Small", "components": ["Bell"] }}] }})",
                                                         actions));
        return *Instantiate(Assets::GetTemplate("templates/tower")).GetComponent<Bell>();
    }
    static Bell& Small(const Bell& big) { return *big.GetObject().FindChild("Small")->GetComponent<Bell>(); }

    ContentFolder folder;
    Application application;
    std::vector<std::string> errors;

private:
    int _key;
};

TEST_F(EngineEvents, RunTheActionsBoundInContent) {
    // "#Tower/Small" means the child object, and "#Tower:Bell" a component of the tower. The
    // middle action has no value, so it takes the 12 from the event's arguments.
    Bell& big = Load(R"([
        { "target": "#Tower/Small", "action": "SetActive", "value": false }, { "target": "#Tower/Small", "action": "SetVolume" },
        { "target": "#Tower:Bell", "action": "SetVolume", "value": 7 }])");
    big.Rung.Dispatch("noon", 12);
    EXPECT_FALSE(Small(big).GetObject().IsActive());
    EXPECT_EQ(Small(big).volume, 12) << "Without a value it gets that of the event";
    EXPECT_EQ(big.volume, 7);
    EXPECT_TRUE(errors.empty()) << errors.front();
}

TEST_F(EngineEvents, ContinueAfterAnActionThrowsOrDestroysTheTarget) {
    // The order matters: Break throws, Remove then destroys the tower together with its child, and
    // Ring is left with a target that no longer exists.
    Bell& big = Load(
        R"([{ "target": "#Tower/Small", "action": "Break" }, { "target": "#Tower", "action": "Remove" }, { "target": "#Tower/Small", "action": "Ring" }])");
    int received = 0;
    big.Rung.AddListener([](const std::string&, int) { throw std::runtime_error("Too loud"); });
    big.Rung.AddListener([&](const std::string&, int) { ++received; });
    // A Ref turns null when its object is destroyed, which a plain pointer wouldn't show. `big`
    // must not be used after the dispatch, as Remove destroys it.
    Ref small = &Small(big);
    big.Rung.Dispatch("noon", 12);
    EXPECT_EQ(received, 1);
    EXPECT_FALSE(small) << "It ended with the tower, so nobody rings it";
    // "Too loud" comes first because the listeners added in code run before the actions from
    // content.
    EXPECT_THAT(errors, ElementsAre(HasSubstr("Too loud"), HasSubstr("It broke")));
}

TEST_F(EngineEvents, ReportInvalidActions) {
    struct {
        const char *action, *error;
    } cases[] = {
        {R"({ "action": "Ring" })", "The action has no target. Set one, such as \"#Lamp\". Path 'onRing[0]'."},
        {R"({ "target": "#Tower/Smal", "action": "Ring" })", "There is no '#Tower/Smal' in this file. Path 'onRing[0].target'."},
        {R"({ "target": "#Tower", "action": "Rin" })", "'Tower' can't do 'Rin'. Did you mean 'Ring'? Path 'onRing[0]'."},
        {R"({ "target": "#Tower", "action": "Sing" })", "'Tower' can't do 'Sing'. Did you mean 'Ring'?"},
        {R"({ "target": "#Tower", "action": "Ring", "value": 1 })", "'Ring' takes no value."},
        {R"({ "target": "#Tower", "action": "SetActive" })", "'SetActive' needs a value."},
        {R"({ "target": "#Tower", "action": "SetActive", "value": "on" })", "Path 'onRing[0].value'."},
    };
    for (const auto& [action, error] : cases) {
        errors.clear();
        // Each invalid action is followed by a valid Ring. Exactly one ring shows that the invalid
        // one was left out, even where it names Ring itself but has a value too many.
        Bell& big = Load(fmt::format("[{}, {}]", action, R"({ "target": "#Tower", "action": "Ring" })"));
        EXPECT_THAT(errors, ElementsAre(HasSubstr(error))) << action;
        big.Rung.Dispatch("noon", 12);
        EXPECT_EQ(big.rings, 1) << "The others are kept";
        // Every round writes the same template file, so the loaded one must be dropped for the
        // next case to be read.
        Assets::Forget();
    }
}

}  // namespace
}  // namespace Engine
