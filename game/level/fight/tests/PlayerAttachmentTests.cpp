/*
 * Tests how the hero's attachments are added, switched and removed, how damage is split between
 * shield and health, and how a healing attachment works. The attachments are created from JSON
 * definitions through the manager on the hero, whose own switch and the wish stored for each
 * attachment together decide whether it is enabled.
 */
#include "game/level/fight/attachments/UtilityAttachments.h"
#include "game/level/fight/hit_modifiers/Hits.h"
#include "game/level/fight/tests/HeroTest.h"
#include "game/level/fight/units/PlayerAttachments.h"

namespace Entities::Level {
namespace {

// The least an attachment needs to exist, so that the test sees nothing but the work of the
// manager.
class Lamp : public AAttachmentController {
public:
    static void Describe(Engine::TypeBuilder<Lamp>& type) { type.Base<AAttachmentController>(); }
    void ResetCooldown() override {}
};
// Registers Lamp with the engine, so that lamp.json can name it as a component.
const Engine::Described<Lamp> described;

TEST_F(HeroTest, AttachmentsActOnlyWhileTheirBehavioursAreEnabled) {
    content.Write("lamp.json", R"({"components": ["Lamp"]})");
    for (const char* id : {"red", "blue"}) {
        content.Write(std::string(id) + ".json",
                      fmt::format(R"({{"$type": "PlayerAttachmentDefinition", "uniqueID": "{}", "attachmentPrefab": "lamp"}})", id));
    }
    StartScene("", "", R"(, {"$type": "PlayerAttachmentsManager", "maxAttachments": 2})");
    auto& manager = *hero->GetComponent<PlayerAttachmentsManager>();
    manager.Initialize(*hero);
    auto& red = *Engine::Assets::Load<PlayerAttachmentDefinition>("red");
    auto& blue = *Engine::Assets::Load<PlayerAttachmentDefinition>("blue");
    std::string removed;
    manager.AttachmentRemoved().AddListener([&](PlayerAttachmentController&) { removed += '-'; });

    // The last argument is the wish to be enabled. It takes effect when the manager enables its
    // behaviours: red turns on then, and blue stays off until its wish changes.
    PlayerAttachmentController* first = manager.AddAttachment(&red, nullptr, true);
    PlayerAttachmentController* second = manager.AddAttachment(&blue, nullptr, false);
    EXPECT_EQ(manager.AddAttachment(&red, nullptr, true), nullptr) << "There is room for two";
    EXPECT_FALSE(first->IsEnabled());
    manager.EnableAllBehaviours();
    EXPECT_TRUE(first->AttachmentInstance()->IsBehaviourEnabled());
    EXPECT_FALSE(second->IsEnabled());
    manager.SetAttachmentDesiredEnabled(blue, true);
    EXPECT_TRUE(second->IsEnabled());
    manager.DisableAllBehaviours();
    EXPECT_FALSE(first->IsEnabled() || second->IsEnabled());
    // With the wishes withdrawn, enabling the manager again turns nothing on.
    manager.SetAllAttachmentsDesiredEnabled(false);
    manager.EnableAllBehaviours();
    EXPECT_FALSE(first->IsEnabled() || second->IsEnabled());

    EXPECT_TRUE(manager.RemoveAttachment(red));
    EXPECT_FALSE(manager.HasAttachment(red));
    EXPECT_FALSE(manager.RemoveAttachment(red));
    manager.RemoveAllAttachments();
    // One signal came from removing red and one from blue. The failed second removal of red sent
    // none.
    EXPECT_EQ(removed, "--");
    Run(0.02);
    EXPECT_TRUE(hero->GetObject().Children().empty());
}

TEST_F(HeroTest, AShieldTakesDamageBeforeTheHealthAndADodgedHitDoesNone) {
    StartScene("", "");
    hero->MaxShield().SetBaseValue(100);
    hero->SetShield(30);
    Hits::InitiateAttack(nullptr, *hero, {.BaseDamage = 50});
    // The shield takes 30 of the 50 damage, and the other 20 reduce the health from 1000 to 980.
    EXPECT_EQ(hero->Shield(), 0);
    EXPECT_EQ(hero->CurrentHealth(), 980);
    hero->DodgeChance().SetBaseValue(2);
    Hits::InitiateAttack(nullptr, *hero, {.BaseDamage = 50});
    EXPECT_EQ(hero->CurrentHealth(), 980);
}

TEST_F(HeroTest, AHealingTowerRestoresAPercentageOfTheHealth) {
    StartScene("", R"(, {"name": "Hearth", "components": ["HealAttachmentController"]})");
    hero->OverrideHealth(500);
    HealAttachmentConfig config;
    config.HealPercentage = 20;
    auto& hearth = Find<HealAttachmentController>("Hearth");
    hearth.Initialize(&config, hero, nullptr);
    hearth.Cooldown().SetBaseValue(1);
    hearth.EnableBehaviour();
    // With a cooldown of 1 second there is time for a single healing. It restores 20 percent of
    // the maximum, 200, and not of the current 500, which would give 600.
    Run(1.5);
    EXPECT_EQ(hero->CurrentHealth(), 700);
}

}  // namespace
}  // namespace Entities::Level
