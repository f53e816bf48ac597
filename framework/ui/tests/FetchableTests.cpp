/*
 * Checks how sprites and template copies are loaded on demand, shown and released. The fixture
 * writes three small sprites and three templates; a test hands references to a loader or setter,
 * lets frames pass with Run and looks at the image or the child objects. Since loading takes
 * frames, a check before Run sees the state while a load is pending, and one after it the settled
 * state. The later tests go through OnShowView and OnHideView of a ParentViewBehaviour, which
 * start and end the loading.
 */
#include "engine/draw/Png.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Image.h"
#include "framework/core/assets/ReleaseBehaviours.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/assets/FetchableSetters.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/view/ParentViewBehaviour.h"

namespace Orvo::FetchableAssets {
namespace {

using Engine::AssetReference;

class Fetchables : public TemplateTest {
protected:
    Fetchables() {
        // Each id gives a sprite and a template, for example a.png and templates/a.json. The root
        // object of the template is named after the id, so a test can tell from a copy's name
        // which template it came from.
        for (const char* id : {"a", "b", "c"}) {
            content.Write(std::string(id) + ".png", Engine::WritePng(Engine::Surface(2, 2)));
            content.Write(fmt::format("templates/{}.json", id), fmt::format(R"({{"name": "{}"}})", id));
        }
    }
    static AssetReference<Engine::Sprite> Sprite(const std::string& id) { return AssetReference<Engine::Sprite>(id); }
    static AssetReference<Engine::StageObject> Template(const std::string& id) { return AssetReference<Engine::StageObject>("templates/" + id); }
    static bool IsInMemory(const std::string& id) { return Engine::Assets::FindLoaded(id); }
    // Unloading after each frame makes the checks strict: what is still in memory afterwards is in
    // use. Three frames are enough for a load here, but not for a fade, so tests that check the
    // opacity pass 20 frames, which is 20 * 0.05 = 1 second.
    void Run(int frames = 3) {
        for (; frames > 0; --frames) {
            application.Frame(0.05);
            Engine::Assets::UnloadUnused();
        }
    }
};

TEST_F(Fetchables, SpriteStaysLoadedUntilTheNextIsLoaded) {
    auto& object = Make(R"({"components": ["RectTransform", "Image"]})");
    auto& image = Get<Engine::Image>(object);
    auto* loader = FetchableReleaseUtils::SetSpriteRef(image, Sprite("a"));
    Run();
    // This Ref doesn't keep the sprite loaded. Further down a is expected to be out of memory
    // while the Ref is still in scope, so a is alive until then because of the loader.
    Engine::Ref<Engine::Sprite> a = image.GetSprite();
    ASSERT_TRUE(a);
    loader->SetAssetReference(Sprite("b"));
    loader->SetAssetReference(Sprite("c"));  // replaces sprite b before it is loaded, so b is never shown
    // No frame has passed since c was requested, so its load is pending. A loader that let go of a
    // on the request would lose it here, and the image would be left without a sprite.
    Engine::Assets::UnloadUnused();
    EXPECT_TRUE(a);
    EXPECT_EQ(image.GetSprite(), a.Get());
    Run();
    EXPECT_EQ(image.GetSprite(), Engine::Assets::FindLoaded("c"));
    EXPECT_FALSE(IsInMemory("a") || IsInMemory("b"));
    Run(20);
    EXPECT_EQ(image.Alpha(), 1);

    // SetSpriteRef refuses a sprite that doesn't exist: it returns null and leaves the image
    // alone. The existing loader takes the same reference below, and then the image becomes empty,
    // but the loader can still load c afterwards.
    EXPECT_EQ(FetchableReleaseUtils::SetSpriteRef(image, Sprite("nothing")), nullptr);
    EXPECT_NE(image.GetSprite(), nullptr);
    loader->SetAssetReference(Sprite("nothing"));
    Run();
    EXPECT_EQ(image.GetSprite(), nullptr);
    loader->SetAssetReference(Sprite("c"));
    Run();
    EXPECT_NE(image.GetSprite(), nullptr);
    Engine::Destroy(loader);
    Run();
    EXPECT_EQ(image.GetSprite(), nullptr);
    EXPECT_EQ(image.Alpha(), 0);
    EXPECT_FALSE(IsInMemory("c"));
}

TEST_F(Fetchables, SpriteCanBeSetBeforeTheObjectIsActive) {
    auto& object = Make(R"({"active": false, "components": ["RectTransform", {"$type": "Image", "sprite": "a"}]})");
    auto& image = Get<Engine::Image>(object);
    auto* loader = FetchableReleaseUtils::SetSpriteRef(image, Sprite("b"));
    EXPECT_EQ(image.GetSprite(), nullptr) << "The old sprite isn't shown any more";
    Engine::Sprite* c = Engine::Assets::Load<Engine::Sprite>("c");
    // Overrides the pending request for b with a sprite that is already loaded. After activation b
    // must not replace it.
    loader->SetSprite(c);
    object.SetActive(true);
    Run(20);
    EXPECT_EQ(image.GetSprite(), c);
    loader->SetSprite(c);
    // No frame passes between the call and this check, so a fade that started again would show as
    // an opacity below 1.
    EXPECT_EQ(image.Alpha(), 1) << "The same sprite doesn't fade in again";
}

TEST_F(Fetchables, PrefabInstanceIsReplacedWhenTheNextIsLoaded) {
    auto& object = Make(R"({"components": [{"$type": "PrefabAssetReferenceReleaseBehaviour", "destroyOldPrefabAfterNewLoadCompletes": true}]})");
    auto& loader = Get<PrefabAssetReferenceReleaseBehaviour>(object);
    loader.SetAssetReference(Template("a"));
    Run();
    loader.SetAssetReference(Template("b"));
    loader.SetAssetReference(Template("c"));
    // The old copy stays until the new one is ready, and b is skipped because c was requested
    // before any frame passed. Exactly one child also means that old and new are not shown side by
    // side.
    ASSERT_EQ(object.Children().size(), 1u);
    EXPECT_EQ(object.Children()[0]->Name(), "a");
    Run();
    ASSERT_EQ(object.Children().size(), 1u);
    EXPECT_EQ(object.Children()[0]->Name(), "c");
    loader.Release();
    Run();
    EXPECT_TRUE(object.Children().empty());
    EXPECT_FALSE(IsInMemory("templates/c"));
}

TEST_F(Fetchables, PrefabInstanceCanKeepItsWorldPosition) {
    content.Write("templates/far.json", R"({"name": "Far", "position": [5, 0, 0]})");
    for (bool isInWorld : {false, true}) {
        auto& object = Make(fmt::format(R"({{"position": [10, 0, 0], "components": ["RectTransform", "ParentViewBehaviour",
            {{"$type": "FetchablePrefabSetter", "defaultPrefabReference": "templates/far", "instantiateInWorldSpace": {}}}]}})",
                                        isInWorld));
        Get<View::ParentViewBehaviour>(object).OnShowView(nullptr);
        Run();
        auto* copy = Get<FetchablePrefabSetter>(object).CurrentInstance();
        ASSERT_NE(copy, nullptr);
        // The object is at x = 10 and the template at x = 5. In world space the copy stays at 5,
        // so 5 - 0 = 5; otherwise it is placed relative to the object, so 15 - 10 = 5.
        EXPECT_NEAR(copy->GetTransform().Position().x - (isInWorld ? 0 : object.GetTransform().Position().x), 5, 1e-3f);
    }
}

TEST_F(Fetchables, ViewKeepsItsAssetsLoadedWhileShown) {
    auto& object = Make(R"({"components": ["RectTransform", "Image", "ParentViewBehaviour",
        {"$type": "FetchableSpriteSetter", "targetImage": "#made", "defaultSpriteReference": "a"},
        {"$type": "FetchablePrefabSetter", "defaultPrefabReference": "templates/a"}]})");
    auto& sprite = Get<FetchableSpriteSetter>(object);
    auto& prefab = Get<FetchablePrefabSetter>(object);
    auto& image = Get<Engine::Image>(object);
    auto& view = Get<View::ParentViewBehaviour>(object);
    int changes = 0;
    sprite.LoadedStateChanged().AddListener([&](IFetchableLoadable&) { ++changes; });
    EXPECT_TRUE(sprite.IsLoaded());  // nothing needs to be loaded before the view is shown

    view.OnShowView(nullptr);
    EXPECT_FALSE(sprite.IsLoaded());
    Engine::Task<> loaded = FetchableLoadables::WaitForChildrenLoadedAsync(&object);
    EXPECT_FALSE(loaded.IsDone());
    Run();
    EXPECT_TRUE(loaded.IsDone());
    // One change to not loaded when the view is shown, and one back to loaded when the sprite has
    // arrived.
    EXPECT_EQ(changes, 2);
    EXPECT_EQ(image.GetSprite(), Engine::Assets::FindLoaded("a"));
    ASSERT_NE(prefab.CurrentInstance(), nullptr);
    auto& icon = Engine::DataSheet::Create<VisualPresets::SpriteVisualID>();
    VisualPresets::AsyncSpriteVisualPreset look;
    look.Set(&icon, Sprite("b"));
    VisualPresets::SpriteVisualSwitcher switcher;
    // The preset maps icon to sprite b, and this element ties icon to the sprite setter. Applying
    // the preset therefore passes b to the setter.
    switcher.Elements = {{true, &sprite, &icon}};
    switcher.ApplyPreset(look);
    prefab.SetPrefabReference(Template("b"));
    EXPECT_EQ(prefab.CurrentInstance(), nullptr) << "The old copy is removed before the new template is loaded";
    Run();
    EXPECT_EQ(image.GetSprite(), Engine::Assets::FindLoaded("b"));
    prefab.SetPrefabReference(Template("c"));
    // Nothing has been unloaded since c was requested, so b is still in memory.
    prefab.SetPrefabReference(Template("b"));
    ASSERT_NE(prefab.CurrentInstance(), nullptr);
    EXPECT_EQ(prefab.CurrentInstance()->Name(), "b(Clone)") << "A loaded template is shown at once";

    view.OnHideView(nullptr);
    Run();
    EXPECT_EQ(image.GetSprite(), nullptr);
    EXPECT_EQ(prefab.CurrentInstance(), nullptr);
    EXPECT_FALSE(IsInMemory("a") || IsInMemory("b") || IsInMemory("templates/b"));
    view.OnShowView(nullptr);
    Run();
    // The setters differ here: the sprite from the preset is forgotten when the view is hidden and
    // the default a returns, while the prefab reference set in code is kept.
    EXPECT_EQ(image.GetSprite(), Engine::Assets::FindLoaded("a"));
    EXPECT_EQ(prefab.CurrentInstance()->Name(), "b(Clone)");
    // An empty reference removes the copy and also clears the override, so the next showing falls
    // back to defaultPrefabReference.
    prefab.SetPrefabReference({});
    EXPECT_EQ(prefab.CurrentInstance(), nullptr);
    view.OnHideView(nullptr);
    view.OnShowView(nullptr);
    Run();
    EXPECT_EQ(prefab.CurrentInstance()->Name(), "a(Clone)") << "The template that designers have set is shown again";
}

}  // namespace
}  // namespace Orvo::FetchableAssets
