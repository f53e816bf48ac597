/*
 * Tests the consent flow from loading to the privacy options with simulated windows, time and
 * platforms. A test sets preferences, calls Boot to create a manager, adjusts the platform, and
 * then calls Load. Nothing advances until Pass runs frames, and Answer clicks a button in the top
 * window. Preferences outlive a Boot within a test, which is how a restart of the game is
 * simulated.
 */
#include "engine/content/Paths.h"
#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/ui/Button.h"
#include "framework/ui/tests/WindowTest.h"
#include "services/consent/ConsentManager.h"

namespace Orvo::Consent {
namespace {

namespace Preferences = Engine::Preferences;

// Simulates all kinds of answers and errors of a platform.
class MoodyPlatform : public AConsentPlatform {
public:
    // The wait comes first, so a test can still change fails or status while the update is
    // running. A status that was set beforehand, such as NotRequired, is kept.
    Engine::Task<> Update() override {
        if (seconds > 0) co_await Engine::UnscaledSeconds(seconds);
        if (fails) throw ConsentFormError(errorCode, "no line");
        if (status == ConsentStatus::Unknown) status = ConsentStatus::Required;
    }
    Engine::Task<> ShowForm() override {
        co_await Engine::UnscaledSeconds(secondsToRead);
        // Without a choice the status stays at Required, as if the player had closed the form.
        if (choice) status = ConsentStatus::Obtained;
    }
    ConsentStatus Status() const override { return status; }
    std::optional<bool> AllowsPersonalizedAds() const override { return choice; }

    double seconds = 0, secondsToRead = 0;
    bool fails = false;
    // The default is neither Internet (2) nor TimeOut (4), so it leads to the general failure
    // text.
    int errorCode = 1;
    ConsentStatus status = ConsentStatus::Unknown;
    std::optional<bool> choice;
};
const Engine::Described<MoodyPlatform> described;

// Records which explanation the player is shown.
class TroubleWindow : public View::BaseWindowController {
public:
    // Static, so that a test can read it without access to the controller. It keeps its value
    // until the next trouble window opens.
    static inline std::string Explanation;

protected:
    void PrepareToOpenWindow(const Core::Param& context) override {
        BaseWindowController::PrepareToOpenWindow(context);
        auto* setup = context.Get<View::ConfirmationWindowSetup>();
        Explanation = setup ? setup->Name() : "";
    }
};
const Engine::Described<TroubleWindow> describedWindow;

class ConsentTest : public View::WindowTest {
protected:
    ConsentTest() {
        Engine::Paths::SetPersistentData(testing::TempDir() + "consent-tests");
        Preferences::DeleteAll();
        for (const char* id : {"terms", "ads", "trouble"}) {
            // "No" sets no returnBool, and the tests rely on this being the answer false. Only
            // "trouble" uses the controller that records the explanation.
            AddWindow(
                id, id == std::string("trouble") ? R"("TroubleWindow")" : R"("WindowController")",
                R"({"name": "Yes", "components": ["RectTransform", "Button", {"$type": "CloseWindowButton", "returnValue": "Bool", "returnBool": true}]},
                {"name": "No", "components": ["RectTransform", "Button", {"$type": "CloseWindowButton", "returnValue": "Bool"}]})");
        }
        // Has no window controller, so it can't be opened as a window.
        AddWindow("broken", R"("Image")");
        Start();
    }
    ~ConsentTest() override { Engine::Paths::SetPersistentData({}); }

    // Replaces the manager with a new one. The settings are extra JSON fields and must start with
    // a comma. Fields of the platform have to be set after this call, because each Boot creates a
    // new platform.
    void Boot(const std::string& settings = "") {
        if (manager) Engine::DestroyNow(&manager->GetObject());
        std::string id = fmt::format("templates/consent{}", ++boots);
        content.Write(id + ".json", fmt::format(R"({{"name": "Consent", "components": [{}, {{"$type": "ConsentManager",
            "termsWindow": "data/{}", "personalizedAdsWindow": "data/{}", "troubleWindow": "data/trouble"{}}}]}})",
                                                platformComponent, terms, ads, settings));
        manager = Engine::Instantiate(Engine::Assets::GetTemplate(id)).GetComponent<ConsentManager>();
        platform = manager->GetObject().GetComponent<MoodyPlatform>();
    }
    void Load() { loading = manager->Load({}); }
    // Runs frames of 0.1 seconds. Rounding can add one more frame, so the tests leave a margin,
    // such as 31 seconds for a timeout of 30.
    void Pass(double seconds) {
        for (; seconds > 0; seconds -= 0.1) application.Frame(0.1);
    }
    std::string Question() {
        auto* top = windows->GetTopWindow();
        return top ? top->ID() : "";
    }
    // Time passes before the click so that the window can open, and afterwards so that the answer
    // is processed. A failed ASSERT here ends only this method, not the test that called it.
    void Answer(const std::string& question, bool yes) {
        Pass(0.5);
        ASSERT_EQ(Question(), question);
        windows->GetTopWindow()->GetWindowController()->GetObject().FindChild(yes ? "Yes" : "No")->GetComponent<Engine::Button>()->Click();
        Pass(0.5);
    }
    static IConsentManager* Service() { return Core::AGame::Service<IConsentManager>(); }

    ConsentManager* manager = nullptr;
    MoodyPlatform* platform = nullptr;
    Engine::Task<> loading;
    int boots = 0;
    std::string platformComponent = R"("MoodyPlatform")", terms = "terms", ads = "ads";
};

// "#Consent" refers to the object that Boot creates. Without this setting the manager has no
// platform and asks with the game's own window, even though the component exists.
const char* const WithPlatform = R"(, "platform": "#Consent")";
const char* const NothingWithout = R"(, "platform": "#Consent", "tcfConsentRequired": true)";

TEST_F(ConsentTest, AsksOnceAndStoresTheAnswer) {
    for (bool answer : {false, true}) {
        SCOPED_TRACE(answer);
        Preferences::DeleteAll();
        Boot();
        Load();
        Pass(0.5);
        EXPECT_FALSE(Service()) << "The service must not start before the answer";
        Answer("terms", answer);
        Answer("ads", answer);
        // Refusing the terms doesn't hold up the service, so this is also expected in the round
        // with "no".
        ASSERT_TRUE(Service());
        EXPECT_EQ(Service()->PersonalizedAdsConsentReceived(), answer);
        Boot();
        Load();
        Pass(0.5);
        if (!answer) Answer("terms", true);  // only the terms are asked for again
        EXPECT_EQ(Question(), "");
        EXPECT_EQ(Service()->PersonalizedAdsConsentReceived(), answer);
    }
}

TEST_F(ConsentTest, UsesTheChoiceFromThePlatformsForm) {
    for (bool choice : {false, true}) {
        SCOPED_TRACE(choice);
        Preferences::DeleteAll();
        Preferences::SetInt("PP&ToSConsent", 1);
        Boot(WithPlatform);
        platform->choice = choice;
        platform->secondsToRead = 100;  // the time for reading isn't limited
        Load();
        // The form stays open for 100 seconds, far beyond the default timeout of 30. After 99
        // seconds loading still waits, and after 101 it is done.
        Pass(99);
        EXPECT_FALSE(loading.IsDone());
        Pass(2);
        ASSERT_TRUE(loading.IsDone());
        EXPECT_EQ(Service()->PersonalizedAdsConsentReceived(), choice);
        // The status is Obtained by now, which still counts as being subject to the law.
        EXPECT_TRUE(Service()->IsSubjectToGDPR());
    }
}

TEST_F(ConsentTest, KeepsThePreviousAnswerIfTheQuestionIsClosed) {
    platformComponent = R"({"$type": "LocalConsentPlatform", "form": "data/ads"})";
    Preferences::SetInt("PP&ToSConsent", 1);
    // Closes the window without clicking a button, so it returns no answer.
    auto close = [this] {
        Pass(0.5);
        ASSERT_EQ(Question(), "ads");
        windows->CloseWindow(*windows->GetTopWindow());
        Pass(0.5);
        EXPECT_EQ(Question(), "");
    };
    Boot(WithPlatform);
    Load();
    close();
    // The platform stored the earlier preference as its answer. It was never set, so the result is
    // "no".
    EXPECT_FALSE(Service()->PersonalizedAdsConsentReceived());
    manager->ShowPrivacyOptions();
    Answer("ads", true);
    manager->ShowPrivacyOptions();
    close();
    EXPECT_TRUE(Service()->PersonalizedAdsConsentReceived());
    // The platform's status falls back to Required, so its form is shown again. When it is closed,
    // the "yes" in the manager's own preference is used.
    Preferences::Delete("LocalConsentAnswer");  // as if the player had answered the game's own question
    manager->ShowPrivacyOptions();
    close();
    EXPECT_TRUE(Service()->PersonalizedAdsConsentReceived());
}

// If the platform fails or doesn't answer, the game continues to load and asks the question itself.
TEST_F(ConsentTest, ShowsItsOwnQuestionIfThePlatformFails) {
    Preferences::SetInt("PP&ToSConsent", 1);
    for (const char* trouble : {"fails", "silent", "unanswered", "has nothing to ask"}) {
        SCOPED_TRACE(trouble);
        // Without this, the manager would skip its own question from the second round on.
        Preferences::Delete("PAConsentDisplayed");
        Boot(WithPlatform);
        platform->fails = trouble == std::string("fails");
        if (trouble == std::string("silent")) platform->seconds = 1e6;
        if (trouble == std::string("has nothing to ask")) platform->status = ConsentStatus::NotRequired;
        Load();
        // Outlasts the default timeout of 30 seconds, which the "silent" round needs. In the other
        // rounds the window is already open and waits.
        Pass(31);
        Answer("ads", true);
        EXPECT_TRUE(loading.IsDone());
        EXPECT_TRUE(Service()->PersonalizedAdsConsentReceived());
        // After "unanswered", the platform's form is shown first and again brings no answer. In
        // the other rounds the status is below Required, so the game's window opens directly.
        manager->ShowPrivacyOptions();
        Answer("ads", false);
        EXPECT_FALSE(Service()->PersonalizedAdsConsentReceived()) << "The player can withdraw the consent";
    }
}

TEST_F(ConsentTest, AllowsARetryIfThePlatformIsRequired) {
    Preferences::SetInt("PP&ToSConsent", 1);
    Boot(NothingWithout);
    platform->fails = true;
    platform->choice = true;
    Load();
    Answer("trouble", true);
    // The first retry fails as well, so the trouble window has to come back.
    Pass(1);
    Answer("trouble", true);
    platform->fails = false;
    Pass(1);
    EXPECT_TRUE(loading.IsDone());
    EXPECT_TRUE(Service()->PersonalizedAdsConsentReceived());
}

TEST_F(ConsentTest, ExplainsWhyThePlatformFailed) {
    Preferences::SetInt("PP&ToSConsent", 1);
    std::string settings = NothingWithout;
    for (const char* field : {"trouble", "timeoutTrouble", "unansweredTrouble", "failureTrouble"}) {
        content.Write(fmt::format("data/explanations/{}.json", field), R"({"$type": "ConfirmationWindowSetup"})");
        // The file has the name of the field, so the recorded name of the setup shows which field
        // was used.
        settings += fmt::format(R"(, "{0}": "data/explanations/{0}")", field);
    }
    for (const char* expected : {"trouble", "timeoutTrouble", "unansweredTrouble", "failureTrouble"}) {
        SCOPED_TRACE(expected);
        Boot(settings);
        // The round for unansweredTrouble changes nothing: the update works, but the form closes
        // without a choice.
        platform->fails = expected == std::string("trouble") || expected == std::string("failureTrouble");
        if (expected == std::string("trouble")) platform->errorCode = ConsentFormError::Internet;
        if (expected == std::string("timeoutTrouble")) platform->seconds = 1e6;
        Load();
        Pass(31);
        EXPECT_EQ(TroubleWindow::Explanation, expected);
        // The platform is repaired before the click, because the click starts the next attempt.
        // The choice lets the form end with Obtained.
        platform->fails = false;
        platform->seconds = 0;
        platform->choice = true;
        Answer("trouble", true);
        Pass(1);
        EXPECT_TRUE(loading.IsDone());
    }
}

TEST_F(ConsentTest, GivesNoConsentIfTheWindowCannotOpen) {
    // Must come before Boot, which writes these names into the template.
    terms = ads = "broken";
    Boot();
    Load();
    Pass(1);
    // A window that can't open counts as no answer, so it must not block loading.
    EXPECT_TRUE(loading.IsDone());
    EXPECT_EQ(Preferences::GetInt("PP&ToSConsent"), 0) << "The player hasn't accepted the terms";
    EXPECT_FALSE(Service()->PersonalizedAdsConsentReceived());
}

TEST_F(ConsentTest, CanBeChangedInThePrivacyOptions) {
    std::vector<bool> received;
    Preferences::SetInt("PP&ToSConsent", 1);
    Boot();
    Load();
    Answer("ads", true);
    // Added after the first "yes", so that one isn't recorded. The next "yes" changes nothing,
    // which leaves only false and true.
    Service()->ConsentChangedSignal().AddListener(Engine::Action<bool>([&](bool given) { received.push_back(given); }));
    for (bool answer : {true, false, true}) {
        manager->ShowPrivacyOptions();
        Answer("ads", answer);
    }
    EXPECT_THAT(received, testing::ElementsAre(false, true));
}

}  // namespace
}  // namespace Orvo::Consent
