/*
 * Checks how a public profile is uploaded, fetched, cached and shown, using a backend that keeps
 * its data in a file. A small section takes the whole path: its provider builds it from a static
 * number, the manager uploads it, a fetch turns the stored text back into an object, and a view
 * shows the number. The backend answers with a delay, so tests let time pass with Finish or Frame
 * before they read a result.
 */
#include "engine/types/Type.h"
#include "framework/core/presentation/AMultiStateBehaviour.h"
#include "framework/economy/tests/EconomyTest.h"
#include "game/meta/profile/PublicProfileManager.h"
#include "game/meta/profile/PublicProfileViews.h"
#include "services/account/AuthenticationManager.h"
#include "services/cloud/backend/DeviceBackend.h"

namespace Entities::Profile {
namespace {

using namespace std::literals;
using namespace Orvo::EngineGameServices;

struct Boast : PublicProfile::IPublicProfileProviderData {
    static void Describe(Engine::TypeBuilder<Boast>& type) { type.Saved("n", &Boast::number); }
    int number = 0;
};
class BoastProvider : public PublicProfile::APublicProfileDataProviderOf<Boast> {
public:
    static void Describe(Engine::TypeBuilder<BoastProvider>&) {}
    std::string Key() const override { return "boast"; }
    // Copies the number at the time of the call, so a later Say doesn't alter a section that was
    // already built.
    PublicProfile::Section BuildData() const override {
        auto boast = std::make_shared<Boast>();
        boast->number = number;
        return boast;
    }
    void Register() override { current = this; }
    // The number has to be set before NotifyChanged, so that a listener that builds the section
    // right away gets the new value.
    void Say(int what) {
        number = what;
        NotifyChanged();
    }
    // The provider is created from the JSON of the template, so tests reach it through this
    // pointer. Register replaces it when a new provider is registered after a restart.
    static inline BoastProvider* current = nullptr;
    static inline int number = 0;
};
struct BoastView : PublicProfile::APublicProfileSectionView {
    static void Describe(Engine::TypeBuilder<BoastView>&) {}
    // A missing section is shown as 0, just like a boast of 0. A test that wants to see the
    // difference has to use another number.
    void Display(const PublicProfile::PublicProfileFetchResult& profile) override {
        auto boast = profile.TryGetData<Boast>("boast");
        shown = boast ? boast->number : 0;
    }
    static inline int shown = 0;
};
struct BrokenView : PublicProfile::APublicProfileSectionView {
    static void Describe(Engine::TypeBuilder<BrokenView>&) {}
    void Display(const PublicProfile::PublicProfileFetchResult&) override { throw std::runtime_error("Broken"); }
};
// The JSON templates below refer to the provider and the views by name, which is why these types
// have a Describe and an object here.
const Engine::Described<Boast> boast;
const Engine::Described<BoastProvider> provider;
const Engine::Described<BoastView> boastView;
const Engine::Described<BrokenView> brokenView;

class OthersSee : public Orvo::Currencies::EconomyTest {
protected:
    OthersSee() {
        Write("templates/public", R"({"name": "P", "components": ["DeviceBackend", "EngineGameServicesManager", "AuthenticationManager",
            "EGSCloudSaveProvider", {"$type": "BaseCloudSaveManager", "provider": "#P"}, {"$type": "PublicProfileManager", "sections": [{"$type": "BoastProvider"}]}]})");
        // The number is static and would keep its value from an earlier test. It is reset before
        // Restart, because the services may build the section from then on.
        BoastProvider::number = 0;
        Restart();
    }
    void Restart() override {
        EconomyTest::Restart();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/public"));
        cloud = services.GetComponent<DeviceBackend>();
        // Services are loaded in the order in which the template lists them. Once the
        // authentication manager is available, the player is signed in before the next service
        // loads, so those that follow it can work with an account.
        for (auto* service : services.GetComponents<Orvo::Loader::ILoadable>()) {
            service->Load({});
            if (auto* account = Orvo::Core::AGame::Service<AuthenticationManager>()) account->AnonymousSignIn({});
        }
        // The profile manager may appear some time after loading. The loop waits up to 100 frames
        // of 0.1 seconds, ten seconds of game time, and stops as soon as it is there.
        for (int i = 0; i < 100 && !Manager(); ++i) Frame(0.1);
        cloud->SetAnswerSeconds(0.1f);
    }
    static PublicProfileManager* Manager() { return Orvo::Core::AGame::Service<PublicProfileManager>(); }
    // Writes a section into the public profile of another player.
    void WriteCloud(const std::string& section) {
        // Changes the file behind the manager's back, so a cached profile stays as it was. The
        // file is read first to keep the other players and items. The item is named after the
        // provider's key with pp_ in front.
        DeviceWorld world = DeviceWorld::Read(cloud->File());
        world.Players["eve"].PublicItems["pp_boast"] = {.Text = section};
        world.Write(cloud->File());
    }
    // Returns nothing if the fetch fails or the section is missing or rejected, which keeps these
    // cases apart from a boast of 0.
    std::optional<int> BoastOf(const std::string& player) {
        auto profile = Finish(Manager()->FetchPlayerProfile(player));
        auto boast = profile ? profile->TryGetData<Boast>("boast") : nullptr;
        return boast ? std::optional(boast->number) : std::nullopt;
    }

    DeviceBackend* cloud = nullptr;
};

TEST_F(OthersSee, RetriesTheUploadOfAChangedProfileUntilItSucceeds) {
    EXPECT_TRUE(Orvo::Core::AGame::Service<Orvo::Accounts::IPlayerAccount>()->HasChangedName());
    EXPECT_TRUE(Manager()->IsDirty());
    cloud->Trouble.FailWith = BackendError::NoConnection;
    EXPECT_FALSE(Finish(Manager()->UploadPublicProfile()));
    EXPECT_TRUE(Manager()->IsDirty());

    cloud->Trouble = {};
    auto upload = Manager()->UploadPublicProfile();
    BoastProvider::current->Say(7);  // the section changes while its old value is being uploaded
    EXPECT_TRUE(Finish(std::move(upload)));
    // The finished upload carried 0, because 7 was set after it had started. Its success must not
    // clear the dirty flag, or 7 would never be sent. The second upload sends it and clears the
    // flag.
    EXPECT_TRUE(Manager()->IsDirty());
    EXPECT_TRUE(Finish(Manager()->UploadPublicProfile()));
    EXPECT_FALSE(Manager()->IsDirty());
    Restart();
    EXPECT_FALSE(Manager()->IsDirty());
    std::filesystem::remove(cloud->File());
    Restart();
    EXPECT_TRUE(Manager()->IsDirty()) << "The profile is missing in the cloud";
}

TEST_F(OthersSee, DoesNotDelayTheStartOfTheGame) {
    // No frame passes during the check, so Load has to return a finished task without waiting for
    // the ten seconds that an answer takes.
    cloud->SetAnswerSeconds(10);
    EXPECT_TRUE(Manager()->Load({}).IsDone()) << "The server hasn't answered yet";
}

TEST_F(OthersSee, CachesProfilesForFiveMinutesAndRejectsInvalidData) {
    WriteCloud(R"({"n": 5})");
    EXPECT_EQ(BoastOf("eve"), 5);
    WriteCloud(R"({"n": 6})");
    EXPECT_EQ(BoastOf("eve"), 5);
    // The entry expires once it is exactly five minutes old. Before that, the changed file has no
    // effect on the result.
    wallClock += 5min;
    EXPECT_EQ(BoastOf("eve"), 6);
    // The first section has a text in place of the number. The second is valid JSON with a proper
    // number but over 100,000 characters long, so it has to be refused for its size. Without
    // InvalidateCache the stored 6 would be returned.
    for (std::string section : {R"({"n": "many"})"s, "{\"n\": 1, \"x\": \"" + std::string(100'000, 'x') + "\"}"}) {
        WriteCloud(section);
        Manager()->InvalidateCache("eve");
        EXPECT_EQ(BoastOf("eve"), std::nullopt);
    }
    EXPECT_EQ(BoastOf(cloud->PlayerId()), 0) << "The player's own profile is read locally";
}

TEST_F(OthersSee, ClearsThePreviousProfileBeforeAnotherIsLoaded) {
    // BrokenView comes before BoastView in the list of sections, so its exception is thrown while
    // the other section is still waiting to be displayed.
    Write("templates/profile",
          R"({"name": "V", "components": ["BrokenView", "BoastView", {"$type": "MultiStateStageObjectBehaviour", "currentState": "Loading",
        "states": [{"state": "Loading"}, {"state": "Loaded"}, {"state": "Error"}]},
        {"$type": "PublicProfileDisplayController", "loadingState": "#V", "sections": ["#V:BrokenView", "#V:BoastView"]}]})");
    auto& view = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/profile"));
    auto look = [&](const char* player) {
        view.GetComponent<PublicProfile::PublicProfileDisplayController>()->Show(player, player);
        // Checked before a frame passes, so no answer can have arrived. In the second call this
        // proves that the 5 of the first player is cleared at once.
        EXPECT_EQ(BoastView::shown, 0);
        for (int i = 0; i < 10; ++i) Frame(0.1);
        return view.GetComponent<Orvo::StateControls::AMultiStateBehaviour>()->CurrentState();
    };
    WriteCloud(R"({"n": 5})");
    EXPECT_EQ(look("eve"), "Loaded") << "A failed section must not hide the others";
    EXPECT_EQ(BoastView::shown, 5);
    EXPECT_EQ(look("nobody"), "Error");
}

}  // namespace
}  // namespace Entities::Profile
