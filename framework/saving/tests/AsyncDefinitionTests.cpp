/*
 * Tests how definitions that are referred to by ID are loaded on demand, shared between owners and
 * released. The fixture writes small content files, restarts the game and fetches the
 * MapTranslator that knows their IDs. Loading takes some frames, so a test usually starts a
 * request, calls Wait and then checks the task, the loaded IDs or the collected log. The later
 * tests do the same through AsyncRefHolder, AsyncRefsLoader and TempAsyncRefReservation, which
 * keep definitions loaded on behalf of their user.
 */
#include "engine/Log.h"
#include "engine/json/JsonSerializer.h"
#include "framework/core/definitions/SavedDefinition.h"
#include "framework/saving/async/AsyncRefHolder.h"
#include "framework/saving/tests/SavingTest.h"

namespace Orvo::Saving {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class Map : public SavedDefinition {
public:
    static void Describe(Engine::TypeBuilder<Map>& type) {
        type.Base<SavedDefinition>();
        type.Both<&Map::size>();
    }
    int size = 0;
};
// The class of asset "b". A reference to a Map may lead to a CaveMap, but a reference to a CaveMap
// must fail for "a", which is a plain Map.
class CaveMap : public Map {};
class MapTranslator : public AsyncDefinitionsTranslator<Map> {};
const Engine::Described<Map> describedMap;
const Engine::Described<CaveMap> describedCave;
const Engine::Described<MapTranslator> describedTranslator;

// An owner of reservations. It is Tracked, so that a reservation whose owner has ended can be
// found.
struct Player : Engine::Tracked {};

class AsyncDefinitions : public SavingTest {
protected:
    AsyncDefinitions() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "MapTranslator", "asset": "maps"}]})");
        // Without preloading, each test starts with nothing loaded. The entry "lost" points to an
        // asset for which no file is written.
        Write("maps", R"({"$type": "MapTranslator", "preloadOnStartup": false, "storages": [
            {"saveID": "a", "assetReference": "a"}, {"saveID": "b", "assetReference": "b"}, {"saveID": "c", "assetReference": "c"}, {"saveID": "lost", "assetReference": "nowhere"}]})");
        Write("a", R"({"$type": "Map", "uniqueID": "a", "size": 1})");
        Write("b", R"({"$type": "CaveMap", "uniqueID": "b", "size": 2})");
        Write("c", R"({"$type": "Map", "uniqueID": "c", "size": 3})");
        // The order matters: the files must exist before the content is opened, and the translator
        // is fetched only after the restart. The listener comes last, so messages of the start
        // don't get into the log.
        Engine::Content::Open(folder / "content");
        Restart();
        Frames(3);
        translator = Data::GlobalData::Get<MapTranslator>();
        listener = Engine::Log::AddListener([this](const Engine::LogEntry& entry) { log += entry.text + "\n"; });
    }
    ~AsyncDefinitions() override { Engine::Log::RemoveListener(listener); }

    // Gives pending loads enough frames to finish; a check right after a request would still find
    // the definition missing.
    void Wait() { Frames(5); }
    bool IsLoaded(std::string id) const { return translator->FindLoaded(id); }
    // Lists the loaded IDs in the fixed order a, b, c, so the result is "ab" regardless of which
    // of the two was loaded first.
    std::string Loaded() const {
        std::string loaded;
        for (std::string id : {"a", "b", "c"}) loaded += IsLoaded(id) ? id : "";
        return loaded;
    }

    Engine::Ref<MapTranslator> translator;
    std::string log;
    int listener = 0;
};

TEST_F(AsyncDefinitions, StayLoadedUntilTheLastReservationIsReleased) {
    AsyncDefRef<Map> a("a");
    Player one, two;
    EXPECT_FALSE(a.Resolve());
    // Three requests are made before the first is finished, but by two owners. An owner counts
    // once, so the count below is 2 and a single Unreserve(one) covers both requests of that
    // player.
    Engine::Task<Map*> first = a.ResolveAsync(one), second = a.ResolveAsync(two), again = a.ResolveAsync(one);
    Wait();
    EXPECT_EQ(first.Result()->size, 1);
    EXPECT_EQ(second.Result(), first.Result());
    EXPECT_EQ(a.Resolve(), first.Result());
    EXPECT_EQ(translator->Find("a")->ReservationCount(), 2u);
    a.Unreserve(one);
    EXPECT_TRUE(IsLoaded("a"));
    a.Unreserve(two);
    EXPECT_FALSE(IsLoaded("a"));
    {
        // Ends without releasing its reservation. The definition stays loaded until the sweep
        // finds the dead owner, logs it and releases the one reservation.
        Player forgetful;
        a.ResolveAsync(forgetful);
        Wait();
    }
    EXPECT_TRUE(IsLoaded("a"));
    EXPECT_EQ(translator->Find("a")->SweepDeadReservations(), 1);
    EXPECT_FALSE(IsLoaded("a"));
    EXPECT_THAT(log, HasSubstr("Leaked reservation on 'a' — owner 'Player' ended"));
}

TEST_F(AsyncDefinitions, ReportWhyTheyCannotBeResolved) {
    Player player;
    // Two different failures, both known without waiting: a missing asset makes Result throw,
    // while an unknown ID gives null and a message.
    EXPECT_THROW(AsyncDefRef<Map>("lost").ResolveAsync(player).Result(), std::logic_error);
    EXPECT_FALSE(AsyncDefRef<Map>("unknown").ResolveAsync(player).Result());
    EXPECT_THAT(log, HasSubstr("No storage for SaveID 'unknown' (TBase=Map)"));
    Engine::Task<CaveMap*> wrong = AsyncDefRef<CaveMap>("a").ResolveAsync(player);
    // The type can be checked only when the asset has been loaded, so this failure needs the wait.
    Wait();
    EXPECT_FALSE(wrong.Result());
    EXPECT_THAT(log, HasSubstr("Resolve('a'): loaded asset is Map, not assignable to CaveMap."));
    AsyncRefDiagnostics::StrictMode = true;
    AsyncRefFailureReason reason;
    // The asset "a" is still loaded from the request above and so has the wrong type, whereas "b"
    // was never requested and isn't loaded.
    for (auto [id, expected] : {std::pair("", AsyncRefFailureReason::Empty),
                                {"unknown", AsyncRefFailureReason::SaveIdNotFound},
                                {"b", AsyncRefFailureReason::NotLoaded},
                                {"a", AsyncRefFailureReason::WrongType}}) {
        EXPECT_FALSE(AsyncDefRef<CaveMap>(id).TryResolve(reason));
        EXPECT_EQ(reason, expected);
    }
    // The flag is static and must be reset for the other tests. This line is reached even after a
    // mismatch, because EXPECT doesn't leave the test.
    AsyncRefDiagnostics::StrictMode = false;
    EXPECT_THAT(log, HasSubstr("Resolve failed (reason=SaveIdNotFound, saveID='unknown')"));
    EXPECT_THAT(log, testing::Not(HasSubstr("reason=NotLoaded")));
}

TEST_F(AsyncDefinitions, CanBeCreatedAndOverriddenAtRuntime) {
    Player player;
    translator->AddRuntimeFromJson("a", Engine::Type::Of<CaveMap>(), R"({"size": 9})");
    EXPECT_THAT(log, HasSubstr("runtime definition 'a' overrides an fetchable entry"));
    // The second round shows that the definition can be made from its JSON again after the release
    // has unloaded it.
    for (int round = 0; round < 2; ++round) {
        Map* made = AsyncDefRef<Map>("a").ResolveAsync(player).Result();
        EXPECT_EQ(made->size, 9);
        EXPECT_EQ(made->SaveID(), "a");
        AsyncDefRef<Map>("a").Unreserve(player);
        EXPECT_FALSE(IsLoaded("a"));
    }
    // Brings back the entry from the content, whose size is 1; the override then changes it to 7
    // as it is loaded.
    EXPECT_TRUE(translator->RemoveRuntime("a"));
    translator->Find("a")->SetRemoteConfigOverrideJson(R"({"size": 7})");
    auto& map = dynamic_cast<Map&>(*translator->Find("a")->LoadSync());
    EXPECT_EQ(map.size, 7);
    // A new override also changes the object that is already loaded: the same reference goes from
    // 7 to 8.
    translator->Find("a")->SetRemoteConfigOverrideJson(R"({"size": 8})");
    EXPECT_EQ(map.size, 8);
    EXPECT_THROW(translator->AddRuntime("", map), std::invalid_argument);
}

TEST_F(AsyncDefinitions, AreLoadedAtBootIfConfigured) {
    // Replaces the list of the fixture by one that doesn't turn preloading off and has no "c",
    // hence "ab" below.
    Write("maps", R"({"$type": "MapTranslator", "storages": [{"saveID": "a", "assetReference": "a"}, {"saveID": "b", "assetReference": "b"}]})");
    Engine::Content::Open(folder / "content");
    Restart();
    Wait();
    EXPECT_TRUE(Data::GlobalData::IsRuntimeLoaded());
    // Must be fetched again, because the restart has loaded the global data anew.
    translator = Data::GlobalData::Get<MapTranslator>();
    EXPECT_EQ(Loaded(), "ab");
}

TEST_F(AsyncDefinitions, AHolderNotifiesOfLoadedAndReleasedDefinitions) {
    std::string told;
    AsyncRefHolder<Map> holder;
    // Records the order of events: "+a" when a has arrived, "-a" when it is about to go.
    Engine::Signal<Map&>::Listener come([&](Map& map) { told += "+" + map.SaveID(); }), go([&](Map& map) { told += "-" + map.SaveID(); });
    holder.OnDefinitionChanged.AddListener(come);
    holder.OnDefinitionRelease.AddListener(go);
    holder.SetReference(AsyncDefRef<Map>("a"));
    // Setting the same reference again must not notify twice, so only one "+a" is expected.
    holder.SetReference(AsyncDefRef<Map>("a"));
    Wait();
    EXPECT_EQ(told, "+a");
    holder.SetReference(AsyncDefRef<Map>("c"));  // the next line replaces this reference before the definition is loaded
    holder.SetReference(AsyncDefRef<Map>("b"));
    Wait();
    EXPECT_EQ(told, "+a-a+b");
    EXPECT_EQ(Loaded(), "b");
    // Releases the definition without a notification: the text later has "+b" twice with no "-b"
    // between. Only Dispose adds the "-b".
    holder.SetKeepLoaded(false);
    EXPECT_EQ(Loaded(), "");
    holder.SetKeepLoaded(true);
    Wait();
    EXPECT_EQ(told, "+a-a+b+b");
    holder.Dispose();
    EXPECT_EQ(told, "+a-a+b+b-b");
    EXPECT_EQ(Loaded(), "");
}

TEST_F(AsyncDefinitions, ALoaderKeepsDefinitionsThatTheNextListContains) {
    using List = std::vector<AsyncDefRef<Map>>;
    AsyncDefRef<Map> a("a"), b("b"), c("c");
    AsyncRefsLoader<Map> loader;
    Engine::Task<bool> first = loader.LoadAllAsync({a, b});
    Wait();
    EXPECT_TRUE(first.Result());
    // The address is kept to show that "b" stays loaded from one list to the next and isn't loaded
    // a second time.
    Map* kept = b.Resolve();
    Engine::Task<bool> second = loader.LoadAllAsync({b, c});
    EXPECT_EQ(b.Resolve(), kept);
    // Replaces the list {b, c} while it is still loading, so the second task ends with false at
    // once, without a wait.
    Engine::Task<bool> third = loader.LoadAllAsync(List{b});
    EXPECT_FALSE(second.Result());
    Wait();
    EXPECT_TRUE(third.Result());
    EXPECT_EQ(Loaded(), "b");
    Engine::Assets::UnloadUnused();
    loader.LoadAllAsync({a, c});
    // Cancelling drops a and c, and b was no longer in the list, so nothing remains loaded.
    EXPECT_TRUE(loader.CancelLoading());
    Wait();
    EXPECT_EQ(Loaded(), "");

    auto acquired = TempAsyncRefReservation<Map>::Acquire({a, b});
    Wait();
    EXPECT_EQ(acquired.Result()->Asset(1), b.Resolve());
    EXPECT_EQ(Loaded(), "ab");
    // Destroys the task together with the reservation it holds, which releases both definitions.
    acquired = {};
    EXPECT_EQ(Loaded(), "");
}

TEST_F(AsyncDefinitions, AreSavedAsTheirIds) {
    using Maps = std::map<AsyncDefRef<Map>, std::vector<AsyncDefRef<Map>>>;
    Engine::JsonSerializer serializer;
    // An empty reference is written as an empty text and not as null; a reference used as a key
    // becomes the name of the property.
    std::string text = serializer.Write(Maps{{AsyncDefRef<Map>("a"), {AsyncDefRef<Map>("b"), AsyncDefRef<Map>()}}});
    EXPECT_EQ(text, R"({"a":["b",""]})");
    EXPECT_EQ(serializer.Write(serializer.Read<Maps>(text)), text);
    // Values that can't be an ID become empty references, so the list keeps its three elements.
    EXPECT_EQ(serializer.Read<std::vector<AsyncDefRef<Map>>>(R"([null, 5, {}])"), std::vector<AsyncDefRef<Map>>(3));
}

TEST_F(AsyncDefinitions, AHolderCanBeDestroyedByItsListener) {
    // The holder is destroyed in the middle of its own notification: in the first round when the
    // definition arrives during Wait, in the second from within Dispose.
    for (bool atOnce : {false, true}) {
        auto holder = std::make_unique<AsyncRefHolder<Map>>(AsyncDefRef<Map>("a"));
        auto end = [&](Map&) { holder.reset(); };
        if (!atOnce) holder->OnDefinitionChanged.AddListener(end);
        Wait();
        if (atOnce) holder->OnDefinitionRelease.AddListener(end), holder->Dispose();
        EXPECT_FALSE(holder);
        EXPECT_EQ(Loaded(), "");
    }
    auto loader = std::make_unique<AsyncRefsLoader<Map>>();
    loader->LoadAllAsync({AsyncDefRef<Map>("a")});
    Wait();
    // Added after the first load has finished, so that only the next one triggers it. An empty
    // list completes at once, and the loader is destroyed while LoadAllAsync is still running.
    loader->OnLoadComplete.AddListener([&] { loader.reset(); });
    loader->LoadAllAsync({});
    EXPECT_EQ(Loaded(), "");
}

}  // namespace
}  // namespace Orvo::Saving
