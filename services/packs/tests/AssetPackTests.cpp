/*
 * Boots a delivery manager against a simulated store and checks what the player and the rest of
 * the game notice of a download. The fixture writes the manifest, the windows and a template as
 * test content. A test that needs windows calls AddWindows first, then Boot, which starts the
 * loading and keeps its task in `loading`; after that, Pass and ClickIn drive the download by
 * running frames. The last two tests boot no manager and check the size text and the pack list of
 * the display.
 */
#include <gmock/gmock.h>

#include "framework/ui/tests/WindowTest.h"
#include "services/packs/LocalAssetPackDelivery.h"
#include "services/packs/PADDownloadDisplay.h"

namespace Orvo::FetchableAssets {
namespace {

class AssetPacks : public View::WindowTest {
protected:
    // Besides the plain entries, the manifest repeats "a" and has an empty name and an on-demand
    // pack. The first test expects just a and b after a boot, so it also covers that these three
    // add nothing.
    AssetPacks() {
        content.Write("data/manifest.json", R"({"$type": "PADAssetPackManifest", "entries": [
            {"packName": "a", "deliveryType": "FastFollow"}, {"packName": "b", "deliveryType": "FastFollow", "localeCode": "de"},
            {"packName": "a", "deliveryType": "FastFollow"}, {"packName": "", "deliveryType": "FastFollow"}, {"packName": "c", "deliveryType": "OnDemand"}]})");
    }
    void AddWindows() {
        // The child has to be called "Button", because the paths in both controllers and ClickIn
        // find it by that name.
        std::string button = R"({"name": "Button", "components": ["RectTransform", "Button"]})";
        AddWindow("wifi", R"({"$type": "PADWaitingForWifiWindowController", "useMobileDataButton": "#wifi/Button"})", button);
        AddWindow("trouble", R"({"$type": "PADConnectionErrorWindowController", "retryButton": "#trouble/Button"})", button);
        Start();
    }
    void Boot(const std::string& packs) {
        // Each boot gets a template of its own, templates/packs1 first and then templates/packs2,
        // so that none depends on one loaded earlier.
        std::string id = fmt::format("templates/packs{}", ++boots);
        // The callback below expects progress that doesn't fall. A finished boot leaves 1 here,
        // and the first lower value of the next boot would fail.
        progress = 0;
        content.Write(id + ".json", fmt::format(R"({{"components": [{{"$type": "PlayAssetDeliveryManager", "manifest": "data/manifest",
            "waitingForWifiPopup": "data/wifi", "connectionErrorPopup": "data/trouble", "retryDelaySeconds": 0,
            "delivery": {{"$type": "LocalAssetPackDelivery", "packs": [{}]}}}}]}})",
                                                packs));
        manager = Engine::Instantiate(Engine::Assets::GetTemplate(id)).GetComponent<PlayAssetDeliveryManager>();
        loading = manager->Load([this](float part) {
            EXPECT_GE(part, progress);
            progress = part;
        });
    }
    void Pass(double seconds) {
        // Many short frames let the polling and the timers of the manager take their steps: 1.5
        // seconds are about 30 frames.
        for (; seconds > 0; seconds -= 0.05) application.Frame(0.05);
    }
    void ClickIn(const std::string& window) {
        View::WindowDetail* detail = windows->GetOpenedWindow(Definition(window));
        // This ends only ClickIn, not the calling test, which goes on with the failure recorded.
        ASSERT_NE(detail, nullptr);
        detail->GetWindowController()->GetObject().FindChild("Button")->GetComponent<Engine::Button>()->Click();
        Pass(0.2);
    }

    PlayAssetDeliveryManager* manager = nullptr;
    Engine::Task<> loading;
    float progress = 0;
    int boots = 0;
};

TEST_F(AssetPacks, DelayTheStartUntilTheyAreDownloaded) {
    AddWindows();
    Boot(R"({"name": "a", "size": 3000, "seconds": 1}, {"name": "b", "size": 1000, "seconds": 2})");
    EXPECT_EQ(manager->DescribeIncompletePacks(), "a(NotInstalled), b(NotInstalled)");
    // Asks for an asset that doesn't exist and returns the error text, which should name the
    // incomplete packs for as long as there are any.
    auto missing = [] {
        try {
            Engine::Assets::Get("data/later");
        } catch (const std::exception& error) {
            return std::string(error.what());
        }
        return std::string();
    };
    EXPECT_THAT(missing(), testing::HasSubstr("to come: a(NotInstalled), b(NotInstalled)"));
    Pass(1.5);
    EXPECT_FALSE(loading.IsDone());
    EXPECT_TRUE(manager->IsActive());
    EXPECT_EQ(manager->TotalBytesToDownload(), 4000);
    // Pack a has only 3000 bytes, so this also needs at least 500 of the 1000 bytes of b, which is
    // still loading.
    EXPECT_GE(manager->BytesDownloaded(), 3500);
    // Makes 2.5 seconds in all, more than the 2 seconds that b takes.
    Pass(1);
    EXPECT_TRUE(loading.IsDone());
    EXPECT_EQ(progress, 1);
    EXPECT_TRUE(manager->AllFastFollowPacksReady());
    EXPECT_THAT(missing(), testing::Not(testing::HasSubstr("to come")));
    EXPECT_EQ(manager->NormalizedProgress(), 1);

    int changes = 0;
    manager->StateChanged.AddListener([&](PlayAssetDeliveryManager&) { ++changes; });
    // The empty name and the duplicate must not cause a download. The task has to be done at once,
    // as no frame runs before the check.
    Engine::Task<bool> there = manager->EnsurePacksAsync({"a", "", "a"});
    EXPECT_TRUE(there.IsDone() && there.Result());
    EXPECT_EQ(changes, 0) << "nothing was downloaded";
}

// The player is informed once per problem and can react. The boot continues when the problem is solved.
TEST_F(AssetPacks, AreDownloadedAfterAProblemIsSolved) {
    AddWindows();
    Boot(
        R"({"name": "a", "size": 10, "seconds": 0.1, "trouble": "WaitsForWifi"}, {"name": "b", "size": 10, "seconds": 0.1, "trouble": "WaitsForWifi"})");
    content.Write("templates/label.json",
                  R"({"name": "Label", "components": ["RectTransform", "Text", {"$type": "PADDownloadDisplay", "progressLabel": "#Label"}]})");
    auto* label = Engine::Instantiate(Engine::Assets::GetTemplate("templates/label")).GetComponent<Engine::Text>();
    Pass(1);
    // Two packs wait for Wi-Fi, but they share one window.
    EXPECT_EQ(windows->OpenedWindows().size(), 1u);
    EXPECT_FALSE(loading.IsDone());
    EXPECT_EQ(label->GetText(), "WaitingForWifi/Text");
    ClickIn("wifi");
    Pass(1);
    EXPECT_TRUE(loading.IsDone());

    for (const char* trouble : {"Fails", "Stalls", "Silence"}) {
        SCOPED_TRACE(trouble);
        Engine::DestroyNow(&manager->GetObject());
        Boot(fmt::format(R"({{"name": "a", "size": 10, "seconds": 0.1, "trouble": "{}"}})", trouble));
        // Longer than the 10 seconds that the manager waits for the store's answer by default, so
        // the silent store is covered too.
        Pass(12);
        EXPECT_FALSE(loading.IsDone());
        // Only a failure opens the window. A stall or a missing answer is handled without telling
        // the player.
        bool isTold = std::string(trouble) == "Fails";
        EXPECT_EQ(windows->IsWindowOpened(Definition("trouble")), isTold);
        // The click comes while the store still fails. The later rounds expect the window to be
        // closed again.
        if (isTold) ClickIn("trouble");
        auto* store = Engine::As<LocalAssetPackDelivery>(manager->Delivery());
        store->Packs[0].trouble = PackTrouble::None;
        Pass(12);
        EXPECT_TRUE(loading.IsDone());
    }
}

// 3 << 19 is 1,572,864, which is 1.5 times 1024 * 1024, so a megabyte is counted in powers of two.
TEST_F(AssetPacks, ShowTheirSizes) { EXPECT_EQ(FormatBytes(3 << 19), "1.5 MB"); }

TEST_F(AssetPacks, HideAnEmptyListIfConfigured) {
    for (bool hides : {true, false}) {
        std::string id = fmt::format("templates/list{}", hides);
        content.Write(id + ".json", fmt::format(R"({{"name": "List", "components": [{{"$type": "PADDownloadDisplay", "perPackLabel": "#List/Packs",
            "perPackToggle": "#List/More", "hidePerPackWhenEmpty": {}}}], "children": [{{"name": "Packs", "components": ["RectTransform", "Text"]}},
            {{"name": "More", "components": ["RectTransform", "Toggle"]}}]}})",
                                                hides));
        auto& list = Engine::Instantiate(Engine::Assets::GetTemplate(id));
        // The list starts hidden in both rounds because the toggle is off. Once it is on, the
        // setting alone decides, since there are no packs to show.
        EXPECT_FALSE(list.FindChild("Packs")->IsActive());
        list.FindChild("More")->GetComponent<Engine::Toggle>()->SetOn(true);
        EXPECT_EQ(list.FindChild("Packs")->IsActive(), !hides);
    }
}

}  // namespace
}  // namespace Orvo::FetchableAssets
