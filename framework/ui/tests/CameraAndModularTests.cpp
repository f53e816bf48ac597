/*
 * Checks which camera is active and what it draws while level cameras, overlays, canvases and
 * views come and go, and how the elements of a modular display follow its data. The camera tests
 * create a game object first, then a global camera whose own camera is the fallback, and finally
 * the objects that react to it. Many checks come right after a change without a frame in between,
 * so these reactions must be immediate.
 */
#include "engine/draw/Camera.h"
#include "engine/objects/DataSheet.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/view/GlobalCamera.h"
#include "framework/ui/view/GlobalCameraListeners.h"
#include "framework/ui/view/ModularDisplay.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {
namespace {

using Engine::Camera;

class GlobalCameraTest : public TemplateTest {
protected:
    // Services are registered with the game, so it has to exist before a test creates anything
    // that provides or looks for one.
    GlobalCameraTest() { Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>(); }
    // Also sets base, which is null before, so a test must call this before it uses base.
    GlobalCamera& MakeGlobalCamera() {
        auto& object = Make(R"({"name": "Eye", "components": ["Camera", {"$type": "GlobalCamera", "defaultBaseCamera": "#Eye"}]})");
        base = &Get<Camera>(object);
        return Get<GlobalCamera>(object);
    }
    Engine::StageObject& MakeLevel() {
        return Make(R"({"name": "Level", "components": ["Camera", {"$type": "GlobalCameraOverride", "targetCamera": "#Level"}]})");
    }
    Camera* base = nullptr;
};

TEST_F(GlobalCameraTest, UsesTheLevelCameraWhileItIsActive) {
    GlobalCamera& global = MakeGlobalCamera();
    int changes = 0;
    global.OnOverrideBaseCameraChanged.AddListener([&](GlobalCamera&, Camera*) { ++changes; });
    auto& level = Get<Camera>(MakeLevel());
    // The level camera has made itself the override when it was created. Setting the same camera
    // again must not raise the event a second time.
    global.SetOverrideBaseCamera(&level);
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(global.ActiveCamera(), &level);
    EXPECT_FALSE(base->IsEnabled());
    auto& second = Get<Camera>(MakeLevel());
    level.GetObject().SetActive(false);
    EXPECT_EQ(global.ActiveCamera(), &second) << "The newest active level camera is used";
    // No frame runs after this, so the return to the base camera has to happen during the
    // destruction.
    Engine::DestroyNow(&second.GetObject());
    EXPECT_EQ(global.ActiveCamera(), base);
    EXPECT_TRUE(base->IsEnabled());
}

TEST_F(GlobalCameraTest, OverlaysMoveToTheActiveCamera) {
    GlobalCamera& global = MakeGlobalCamera();
    auto& effects = Get<Camera>(
        Make(R"({"name": "Effects", "components": ["Camera", {"$type": "GlobalCameraRegisterOverlay", "registerInDefaultCamera": true}]})"));
    auto& weather = Get<Camera>(
        Make(R"({"name": "Weather", "components": ["Camera", {"$type": "GlobalCameraRegisterOverlay", "deactivateOnNoOverride": true}]})"));
    auto& canvas =
        Get<Engine::Canvas>(Make(R"({"name": "Signs", "components": [{"$type": "Canvas", "renderMode": "World"}, "GlobalCameraLinkToCanvas"]})"));
    application.Frame(0.02);
    // The weather isn't registered in the default camera, and it is switched off as long as there
    // is no level camera.
    EXPECT_EQ(base->Overlays(), std::vector{&effects});
    EXPECT_FALSE(weather.IsEnabled());
    EXPECT_EQ(canvas.GetCamera(), base);

    auto& level = Get<Camera>(MakeLevel());
    EXPECT_EQ(level.Overlays(), (std::vector{&effects, &weather}));
    EXPECT_TRUE(weather.IsEnabled());
    EXPECT_EQ(canvas.GetCamera(), &level);

    Engine::DestroyNow(&effects.GetObject());
    EXPECT_EQ(level.Overlays(), std::vector{&weather}) << "What is gone isn't drawn";
    EXPECT_TRUE(base->Overlays().empty());
    // The level object is still active here. Removing the override is enough to take the overlays
    // off its camera.
    global.SetOverrideBaseCamera(nullptr);
    EXPECT_TRUE(level.Overlays().empty());
    EXPECT_FALSE(weather.IsEnabled());
}

TEST_F(GlobalCameraTest, WindowCameraIsAddedWhenTheWindowManagerIsRegistered) {
    auto& camera = Get<Camera>(Make(R"({"components": ["Camera", "AddWindowManagerOverlayCamera"]})"));
    application.Frame(0.02);
    EXPECT_TRUE(camera.Overlays().empty());
    auto& windows = Make(R"({"name": "Windows", "components": ["Camera", {"$type": "WindowManager", "mainCamera": "#Windows"}]})");
    // The overlay camera was created while there was no window manager. Registering one later must
    // add its camera without a further frame.
    Core::AGame::RegisterService(&Get<WindowManager>(windows));
    EXPECT_EQ(camera.Overlays(), std::vector{&Get<Camera>(windows)});
}

TEST_F(GlobalCameraTest, ViewsAddLayersWhileShown) {
    auto view = R"({"name": "View", "components": ["ParentViewBehaviourEnable", {"$type": "GlobalCameraLayerBehaviour", "mask": 6}]})";
    // This view is shown before there is a global camera, which it has to cope with.
    Make(view);
    GlobalCamera& global = MakeGlobalCamera();
    // Sets a known mask after the first view was made, so the 7 below is 1 | 6 from the second
    // view, and hiding that view leads back to 1.
    base->SetCullingMask(1);
    Engine::StageObject& object = Make(view);
    EXPECT_EQ(base->CullingMask(), 7u);
    object.SetActive(false);
    EXPECT_EQ(base->CullingMask(), 1u);

    object.SetActive(true);
    Engine::Camera& other = Get<Engine::Camera>(Make(R"({"components": ["Camera"]})"));
    // 5 shares the bit 4 with the view's mask of 6. If hiding the view removed its layers from the
    // active camera instead of the one they were added to, 5 would become 1.
    other.SetCullingMask(5);
    global.SetOverrideBaseCamera(&other);
    object.SetActive(false);
    EXPECT_EQ(base->CullingMask(), 1u);
    EXPECT_EQ(other.CullingMask(), 5u) << "The view's layers were never added to this camera";
}

TEST_F(GlobalCameraTest, OverlaysLogAMissingGlobalCamera) {
    Make(R"({"name": "Effects", "components": ["Camera", "GlobalCameraRegisterOverlay"]})");
    application.Frame(0.02);
    // Comparing the whole log also shows that the message is written once, and that nothing else
    // is logged.
    EXPECT_EQ(log, "[GlobalCameraRegisterOverlay] GlobalCamera service not found!\n");
}

struct Offer : Engine::DataSheet {};
struct OfferDisplay : AModularDisplay<Offer> {
    static void Describe(Engine::TypeBuilder<OfferDisplay>& type) { type.Base<AViewBehaviour>(); }
};
// Records links as "+" and unlinks as "-" with the name of the data, so that a test can check
// their order as one string.
struct OfferName : AModularDisplayElement<Offer> {
    std::string received;
    void OnLinkedDataChanged(Offer* offer) override { received += "+" + (offer ? offer->Name() : "none"); }
    void OnDataWillUnlink(Offer* offer) override { received += "-" + (offer ? offer->Name() : "none"); }
};
// The template below names both types as text, which needs these descriptions.
const Engine::Described<OfferDisplay> offerDisplay;
const Engine::Described<OfferName> offerName;

struct ModularDisplayTest : TemplateTest {};

TEST_F(ModularDisplayTest, ElementsFollowTheirDisplayWhileShown) {
    // "Lost" refers to a component that is no modular display. It has nothing to follow, and must
    // stay without calls instead of failing.
    auto& object = Make(R"({"name": "Offer", "components": ["ParentViewBehaviourEnable", "OfferDisplay"], "children": [
        {"name": "Name", "components": [{"$type": "OfferName", "parentModularDisplay": "#Offer:OfferDisplay"}]},
        {"name": "Lost", "components": [{"$type": "OfferName", "parentModularDisplay": "#Offer:ParentViewBehaviourEnable"}]}]})");
    auto& display = Get<OfferDisplay>(object);
    auto& name = Get<OfferName>(object, "Name");
    auto &hat = Engine::DataSheet::Create<Offer>("hat"), &coat = Engine::DataSheet::Create<Offer>("coat");
    display.LinkData(&hat);
    display.LinkData(&hat);
    display.LinkData(nullptr);
    // "+none" comes from being shown without data. Linking hat twice reports it once, and there is
    // no "-none" before it. Linking null gives "-hat+none". The exchange empties the record, so
    // the next check sees new calls alone.
    EXPECT_EQ(std::exchange(name.received, ""), "+none+hat-hat+none");
    name.GetObject().SetActive(false);
    // The element is hidden now and gets nothing. When it is shown again, it receives the data
    // that is current then.
    display.LinkData(&coat);
    EXPECT_EQ(std::exchange(name.received, ""), "-none");
    name.GetObject().SetActive(true);
    EXPECT_EQ(name.received, "+coat");
    EXPECT_EQ(Get<OfferName>(object, "Lost").received, "");
}

}  // namespace
}  // namespace Orvo::View
