/*
 * Checks what the player sees when the hero's health or mood changes: flashes, the health bar and
 * the animated avatar. Each test builds a small scene from JSON, changes the hero or the avatar,
 * advances time by hand and compares the display with expected values. The Avatar fixture writes
 * its own sprite sheet and clip set, so that a string of digits can stand for a sequence of
 * frames. State carries over within a test, so the order of its steps matters.
 */
#include "engine/draw/Mesh.h"
#include "engine/draw/Png.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RawImage.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/view/events/HeroAvatarFlipbookDisplay.h"
#include "game/level/view/feedback/HealthBars.h"
#include "game/level/view/feedback/HitFlashes.h"

namespace Entities::Level {
namespace {

TEST_F(HeroTest, TheScreenFlashesForHitsButNotForHeals) {
    StartScene("", R"(, {"name": "Flashes", "components": [{"$type": "ScreenFlashController", "flashDuration": 0.5, "flashEase": "Linear",
        "damageFlash": "#Level/Red", "shieldDamageFlash": "#Level/Blue", "playerController": "#Level/Hero"}]},
        {"name": "Red", "components": ["CanvasGroup"]}, {"name": "Blue", "components": ["CanvasGroup"]}, {"name": "Body", "components": ["MeshRenderer"]})",
               R"(, {"$type": "DamageFlashEffect", "meshRenderers": ["#Level/Body"], "fadeEase": "Linear"})");
    auto& red = Find<Engine::CanvasGroup>("Red");
    auto damage = [&] { return Find<Engine::MeshRenderer>("Body").OwnValues.GetFloat("_Damage"); };
    EXPECT_EQ(red.Alpha(), 0);

    // The second hit comes while the first screen flash is still fading, which shows that a new
    // hit starts again at full strength.
    for (int hit = 0; hit < 2; ++hit) {
        hero->TakeDamage(100);
        EXPECT_EQ(red.Alpha(), 1);
        EXPECT_EQ(damage(), 1);
        // After 0.06 of 0.5 seconds the linear screen flash is at 1 - 0.12 = 0.88. The body's 0.4
        // fits a fade of 0.1 seconds: 1 - 0.6.
        Run(0.06);
        EXPECT_NEAR(damage(), 0.4f, 0.01f);
        EXPECT_NEAR(red.Alpha(), 0.88f, 0.01f);
    }
    Run(1);
    hero->TakeDamage(10);
    EXPECT_NEAR(red.Alpha(), 0.37f, 0.01f);  // the opacity after one light hit
    Run(1);
    hero->Heal(5);
    hero->OverrideHealth(1);  // the health of an interrupted night, which was lost before
    EXPECT_EQ(red.Alpha(), 0);
    EXPECT_EQ(damage(), 0);
    EXPECT_EQ(Find<Engine::CanvasGroup>("Blue").Alpha(), 0);
}

TEST_F(HeroTest, AHealthBarCanConsistOfSeveralStackedBars) {
    StartScene("", R"(, {"name": "Bar", "components": ["RectTransform", "Slider", {"$type": "BaseHealthBarDisplay", "healthBar": "#Level/Bar",
        "remainingBarCountText": "#Level/Left", "animateHealthChange": true}]}, {"name": "Left", "components": ["RectTransform", "Text"]})");
    auto& display = Find<BaseHealthBarDisplay>("Bar");
    auto& slider = Find<Engine::Slider>("Bar");
    hero->OverrideHealth(1);
    display.Initialize(*hero);
    EXPECT_NEAR(slider.Value(), 0.051f, 0.001f) << "The bar of a living unit is never empty";
    hero->OverrideHealth(1000);
    display.SetMultiBarConfig(4);
    struct Case {
        float health, fill;
        const char* left;
    };
    Engine::Time::SetScale(0);  // the battle is paused while the player chooses a card, which may heal
    // Four bars share 1000 health, so each holds 250. 600 is two full bars and 100 of the third:
    // the part 0.4 gives 0.05 + 0.95 * 0.4 = 0.43 with x3. 500 is exactly two full bars, so it
    // shows 1 with x2 and not an empty third bar. Only 0 empties the slider.
    for (const Case& testCase :
         {Case{1000, 1, "x4"}, Case{600, 0.43f, "x3"}, Case{500, 1, "x2"}, Case{10, 0.088f, "x1"}, Case{800, 0.24f, "x4"}, Case{0, 0, "x0"}}) {
        hero->OverrideHealth(testCase.health);
        Run(1);
        EXPECT_NEAR(slider.Value(), testCase.fill, 0.001f) << testCase.health;
        EXPECT_EQ(Find<Engine::Text>("Left").GetText(), testCase.left) << testCase.health;
    }
    // A failed EXPECT doesn't leave the test, so the scale is restored even then.
    Engine::Time::SetScale(1);
}

// Sprite sheets with four frames in a row. Each frame is shown for 0.1 seconds.
class Avatar : public HeroTest {
protected:
    Avatar() {
        content.Write("sheet.png", Engine::WritePng(Engine::Surface(40, 10)));
        auto clip = [](const std::string& what) {
            return fmt::format(R"({{{}, "spriteSheet": "sheet", "columns": 4, "rows": 1, "frameRate": 10}})", what);
        };
        content.Write("face.json",
                      fmt::format(R"({{"$type": "AvatarClipSet", "clips": [{}, {}, {}], "transitions": [{}], "reactions": [{}, {}]}})",
                                  clip(R"("mood": "Enjoying", "pingPong": true)"), clip(R"("mood": "Focused", "frameCount": 2)"),
                                  clip(R"("mood": "Beaten", "frameCount": 1)"), clip(R"("from": "Enjoying", "to": "Focused")"),
                                  clip(R"("trigger": "Hit", "cooldown": 3, "frameCount": 3)"), clip(R"("trigger": "BossKill", "priority": 1)")));
        StartScene("", R"(, {"name": "View", "components": ["RectTransform", "ParentViewBehaviourEnable"], "children": [{"name": "Face",
            "components": ["RectTransform", "RawImage", {"$type": "HeroAvatarFlipbookDisplay", "flipbook": "#Level/View/Face", "fallbackClipSet": "face", "idleInterval": [100, 100]}]}]})");
        face = level->FindChild("View")->FindChild("Face")->GetComponent<HeroAvatarFlipbookDisplay>();
        face->SetMood(AvatarMood::Enjoying);
    }
    // Returns the visible frame after each 0.1 seconds.
    std::string Pictures(int count) {
        std::string pictures;
        for (int i = 0; i < count; ++i) {
            // A frame covers a quarter of the sheet, so a min.x of 0.5 is frame 2. The picture is
            // read before time advances, so the first digit is the frame that is already visible.
            pictures += std::to_string(static_cast<int>(face->GetComponent<Engine::RawImage>()->UvRect().min.x * 4));
            // Slightly more than 0.1 seconds, so that rounding can't keep a frame for one step too
            // long.
            application.Frame(0.1001);
        }
        return pictures;
    }

    HeroAvatarFlipbookDisplay* face = nullptr;
};

TEST_F(Avatar, PlaysATransitionWhenTheMoodChanges) {
    EXPECT_EQ(Pictures(8), "01232101");
    face->SetMood(AvatarMood::Beaten);
    // Enjoying only has a transition to Focused. It plays for Beaten too, as 0123, and then
    // Beaten's single frame stays at 0.
    EXPECT_EQ(Pictures(7), "0123000") << "There is no way but the first";
    face->SetMood(AvatarMood::Focused);
    // Beaten has no transition, so the two frames of Focused begin at once.
    EXPECT_EQ(Pictures(4), "0101");
}

TEST_F(Avatar, PlaysReactionsByPriorityWithACooldown) {
    Pictures(2);
    EXPECT_TRUE(face->PlayReaction(AvatarReaction::Hit));
    EXPECT_FALSE(face->PlayReaction(AvatarReaction::Hit));
    EXPECT_EQ(Pictures(2), "01");
    EXPECT_TRUE(face->PlayReaction(AvatarReaction::BossKill)) << "A higher priority replaces the current reaction";
    face->SetMood(AvatarMood::Focused);
    EXPECT_EQ(Pictures(10), "0123012301") << "The reaction is followed by the transition and the new mood";
    // Only about 1.2 of the 3 seconds have passed since the hit, as 2 + 10 pictures took 0.1
    // seconds each. The three seconds below end the cooldown.
    EXPECT_FALSE(face->PlayReaction(AvatarReaction::Hit)) << "The reaction has a cooldown";
    EXPECT_FALSE(face->PlayReaction(AvatarReaction::Reload)) << "There is no clip for this reaction";
    Run(3, 0.1);
    EXPECT_TRUE(face->PlayReaction(AvatarReaction::Hit));
}

}  // namespace
}  // namespace Entities::Level
