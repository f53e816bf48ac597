/*
 * Tests what the player sees after a failed purchase and what the persistent log keeps. The
 * fixture writes small JSON assets and instantiates a template with both components; the tests
 * then read the texts of the dialog and the saved log.
 */
#include "engine/types/Type.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "services/purchasing/IAPPersistentLogger.h"
#include "services/purchasing/display/PurchaseFeedbackController.h"
#include "services/purchasing/tests/PurchasingTest.h"

namespace Orvo::Purchasing {
namespace {

class FeedbackTest : public PurchasingTest {
protected:
    // A virtual call in a constructor doesn't reach derived classes, so the constructor of
    // PurchasingTest can't run this override. It is called here to have the components ready
    // before the test starts.
    FeedbackTest() { Restart(); }
    void Restart() override {
        Write("data/title", R"({"$type": "StringVisualID", "uniqueID": "title"})");
        Write("data/text", R"({"$type": "StringVisualID", "uniqueID": "text"})");
        Write("data/failed", R"({"$type": "DialogSetup", "visual": {"presets": [{"$type": "LocalizedStringVisualPreset", "elements": [
            {"id": "data/title", "value": "A/Title"}, {"id": "data/text", "value": "A/Text"}]}]}})");
        Write("data/dialog", R"({"$type": "WindowDefinition", "ID": "dialog"})");
        Write("data/log", R"({"$type": "PersistentStringVariable", "saveID": "log", "dataContainerDefinition": "data/progress"})");
        Write("templates/feedback", R"({"components": [{"$type": "IAPPersistentLogger", "iapLogsVariable": "data/log", "maxLogSize": 100},
            {"$type": "PurchaseFeedbackController", "dialogWindow": "data/dialog", "genericFailureSetup": "data/failed", "titleStringId": "data/title", "descriptionStringId": "data/text",
             "failureTexts": [{"reason": "PaymentDeclined", "description": "A/Declined"}]}]})");
        // The assets are written before this, and the template is loaded after it, because the
        // template refers to them by path.
        PurchasingTest::Restart();
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/feedback"));
    }
    // Returns the title and text of the dialog, or an empty string if there is none. The indices
    // follow the order of the elements in data/failed.
    static std::string Shown(PurchaseFailureReason reason) {
        auto dialog = Core::AGame::Service<PurchaseFeedbackController>()->BuildFailureDialog(reason);
        if (!dialog) return "";
        auto* words = dialog->Visual().TryGetPreset<VisualPresets::LocalizedStringVisualPreset>();
        return fmt::format("{} {}", words->Elements[0].PresetValue.GetTerm(), words->Elements[1].PresetValue.GetTerm());
    }
};

TEST_F(FeedbackTest, ShowsTheMessageForTheFailureReason) {
    EXPECT_EQ(Shown(PurchaseFailureReason::UserCancelled), "");
    // Only this reason has its own text in failureTexts; the title stays the general one.
    EXPECT_EQ(Shown(PurchaseFailureReason::PaymentDeclined), "A/Title A/Declined");
    EXPECT_EQ(Shown(PurchaseFailureReason::StoreNotConnected), "A/Title A/Text") << "The text for another reason must not be used again";
}

TEST_F(FeedbackTest, LogKeepsTheNewestLines) {
    for (int line = 0; line < 20; ++line) Engine::Log::Error(fmt::format("Ü line {}", line));
    Frame();
    // The value is read after a restart, so it has to come from the saved data.
    Restart();
    auto* log = Engine::Assets::Load<Saving::PersistentStringVariable>("data/log");
    EXPECT_LE(log->GetValue().size(), 100u);
    EXPECT_TRUE(log->GetValue().ends_with("Ü line 19\n")) << log->GetValue();
}

}  // namespace
}  // namespace Orvo::Purchasing
