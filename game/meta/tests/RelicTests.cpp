/*
 * Checks which relics can be equipped in which slot, how equipment sets keep them apart, and when
 * their behaviours run. The fixture writes the assets and loads the managers, and tests then equip
 * relics and compare short texts that list the slots or the active behaviours. Restart after Frame
 * shows what the save preserves, also when the list of relics or slots has changed in between.
 * Slots, sets and behaviours are linked: a change of the active set replaces the equipped relics
 * and, during a level, the running behaviours as well.
 */
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/view/ParentViewBehaviour.h"
#include "game/level/draft/mod_behaviours/AModBehaviour.h"
#include "game/level/fight/projectiles/AProjectile.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/skins/SkinViews.h"
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"

namespace Entities::Skins {
namespace {

using Equipment::EquipmentSetsManager;
using Orvo::Core::AGame;

// Adds its ID to `inForce` while it is active.
class Rule : public Level::AModBehaviourInstance {
public:
    using AModBehaviourInstance::AModBehaviourInstance;
    void Initialize() override { inForce += Definition()->UniqueID() + " "; }
    // Removes the first entry with this ID, and one more character for the space after it.
    // Initialize must have run before: if the ID is missing, find returns npos and erase throws
    // std::out_of_range.
    void Terminate() override { inForce.erase(inForce.find(Definition()->UniqueID() + " "), Definition()->UniqueID().size() + 1); }
    // Shared by the instances and ordered by their start, so the tests compare the whole text.
    // Being static, it has to be cleared between tests, which Restart does.
    static inline std::string inForce;
};
class RuleTemplate : public Level::ABaseModBehaviourTemplate {
public:
    static void Describe(Engine::TypeBuilder<RuleTemplate>& type) { type.Base<ABaseModBehaviourTemplate>(); }
    // The definition is passed on because Rule reports its ID. The tower filter isn't needed, as
    // the rule affects no towers.
    std::shared_ptr<Level::IModBehaviourInstance> GenerateInstance(Level::IModBehaviourDefinition& definition,
                                                                   std::shared_ptr<Level::ITowerFilter>) const override {
        return std::make_shared<Rule>(definition);
    }
};
const Engine::Described<RuleTemplate> rule;

// Two slots, of which the first accepts only common relics, and two equipment sets. The player owns the first relic from the start.
class Relics : public Orvo::Currencies::EconomyTest {
protected:
    Relics() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "SkinDefinitionTranslator", "asset": "data/skins"},
            {"type": "EquipmentSetDefinitionsTranslator", "asset": "data/sets"}, {"type": "RarityDefinitionsTranslator", "asset": "data/rarities"}]})");
        // The braces of the JSON are doubled in these texts because fmt would take single ones for
        // placeholders.
        for (const char* id : {"common", "rare"})
            Write(fmt::format("data/{}", id), fmt::format(R"({{"$type": "RarityDefinition", "uniqueID": "{}"}})", id));
        Write("data/rarities", R"({"$type": "RarityDefinitionsTranslator", "definitions": ["data/common", "data/rare"]})");
        for (const char* id : {"day", "night"})
            Write(fmt::format("data/{}", id), fmt::format(R"({{"$type": "EquipmentSetDefinition", "uniqueID": "{}"}})", id));
        Write("data/sets", R"({"$type": "EquipmentSetDefinitionsTranslator", "definitions": ["data/day", "data/night"]})");
        Write("data/setsSave", R"({"$type": "EquipmentSetsDataVariable", "saveID": "sets", "dataContainerDefinition": "data/progress"})");
        Write("data/stars", R"({"$type": "HeroUpgradingConfig"})");
        // The bell is the one common relic and thus the one that fits into both slots. The horn
        // and the drum are rare and have to share the second slot, which lets the tests create a
        // conflict.
        for (auto [id, rarity] : {std::pair("bell", "common"), {"horn", "rare"}, {"drum", "rare"}}) {
            Write(
                fmt::format("data/{}", id),
                fmt::format(
                    R"({{"$type": "ArtifactDefinition", "uniqueID": "{}", "upgrading": "data/stars", "rarity": "data/{}", "behaviour": {{"$type": "RuleTemplate"}}}})",
                    id, rarity));
        }
        WriteSkins(R"("data/bell", "data/horn", "data/drum")");
        Write("data/small", R"({"$type": "ArtifactSlotDefinition", "rarities": ["data/common"]})");
        // A slot without a list of rarities accepts every relic here.
        Write("data/large", R"({"$type": "ArtifactSlotDefinition"})");
        Write("data/slots", R"({"$type": "ArtifactConfig", "slots": ["data/small", "data/large"]})");
        Write("data/skinsSave", R"({"$type": "SkinDataVariable", "saveID": "skins", "dataContainerDefinition": "data/progress"})");
        Write("templates/skins",
              R"({"components": ["ModBehaviourManager", {"$type": "EquipmentSetsManager", "save": "data/setsSave", "defaultEquipmentSet": "data/day"},
            {"$type": "SkinManager", "data": "data/skinsSave", "modules": ["data/relics"]}]})");
        // Comes last, since the managers read the assets above while they load.
        Restart();
    }
    // The sheet and the module get the same list, so that a relic left out is unknown to both. The
    // default skin stays the bell, which therefore has to be in the list.
    void WriteSkins(const std::string& list) {
        Write("data/skins", R"({"$type": "SkinDefinitionTranslator", "definitions": [)" + list + "]}");
        Write("data/relics",
              R"({"$type": "ArtifactSkinModule", "uniqueID": "relics", "config": "data/slots", "defaultSkin": "data/bell", "skins": [)" + list +
                  "]}");
    }
    // `inForce` is cleared after the base class has restarted, so that nothing from the previous
    // session remains in it. The module and the three relics are then fetched again, because the
    // pointers belong to the session in which they were loaded. A relic that is missing from the
    // list can still be loaded from its own asset.
    void Restart() override {
        EconomyTest::Restart();
        Rule::inForce.clear();
        auto& services = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/skins"));
        for (auto* service : services.GetComponents<Orvo::Loader::ILoadable>()) service->Load({});
        relics = AGame::Service<SkinManager>()->TryGetModule<ArtifactSkinModule>();
        for (auto [relic, id] : {std::pair(&bell, "data/bell"), {&horn, "data/horn"}, {&drum, "data/drum"}})
            *relic = Engine::Assets::Load<ArtifactDefinition>(id);
    }
    // Returns which relic is in which slot.
    std::string Laid() const {
        // An empty slot is written as a dash, so the position in the text tells the slot: "- horn
        // " means that the first is empty and the second holds the horn.
        std::string laid;
        for (int slot = 0; slot < relics->SlotCount(); ++slot)
            laid += relics->GetEquippedInSlot(slot) ? relics->GetEquippedInSlot(slot)->UniqueID() + " " : "- ";
        return laid;
    }
    static void Play(const char* set) {
        AGame::Service<EquipmentSetsManager>()->SetActiveEquipmentSet(Engine::Assets::Load<Equipment::EquipmentSetDefinition>(set));
    }

    ArtifactSkinModule* relics = nullptr;
    ArtifactDefinition *bell = nullptr, *horn = nullptr, *drum = nullptr;
};

TEST_F(Relics, EachSetHasItsOwnRelicsInMatchingSlots) {
    EXPECT_TRUE(bell->IsUnlocked());
    EXPECT_EQ(bell->StarLevel(), 1);
    EXPECT_EQ(Laid(), "- - ") << "No relic is equipped automatically";
    // The bell is owned and a slot is free, so there is something for the player to do.
    EXPECT_TRUE(relics->IsNotificationActive());
    EXPECT_FALSE(relics->TryEquip(*horn)) << "It is locked";
    relics->UnlockGachaSkin(*horn);
    relics->UnlockGachaSkin(*drum);
    EXPECT_FALSE(relics->TryEquipToSlot(*horn, 0)) << "It is too rare";
    // Equip chooses the slot itself. The first one is free but doesn't accept rare relics, so the
    // horn has to go to the second.
    horn->Equip();
    EXPECT_EQ(Laid(), "- horn ");
    EXPECT_TRUE(relics->HasEquippableSlot()) << "The bell fits into the first slot";
    EXPECT_FALSE(relics->TryEquipToSlot(*drum, 1)) << "The slot is already occupied";
    EXPECT_FALSE(relics->CanEquipInSlot(*horn, 0));
    // The candidates depend on rarity and on what is already equipped, not on whether the slot is
    // free: the horn is left out although it occupies this very slot.
    EXPECT_THAT(relics->GetCandidatesForSlot(relics->GetSlot(1)), testing::ElementsAre(bell, drum));
    bell->Equip();

    Play("data/night");
    EXPECT_EQ(Laid(), "- - ");
    // The bell lies in the first slot by day and in the second by night, so a set has to store
    // slots of its own. The restart must also restore night as the active set, which is why the
    // next check comes before another call of Play.
    EXPECT_TRUE(relics->TryEquipToSlot(*bell, 1));
    Frame();
    Restart();
    EXPECT_EQ(Laid(), "- bell ");
    Play("data/day");
    EXPECT_EQ(Laid(), "bell horn ");

    // Simulates an update of the game that removes a relic, and another update that adds it again.
    Frame();
    // The horn is no longer listed, so its slot appears empty. Its ID has to stay in the save
    // nevertheless, even though the set is changed and saved again while the horn is missing.
    // Otherwise the slot would still be empty once the horn returns.
    WriteSkins(R"("data/bell", "data/drum")");
    Restart();
    EXPECT_EQ(Laid(), "bell - ");
    relics->UnequipFromSlot(0);
    Frame();
    WriteSkins(R"("data/bell", "data/horn", "data/drum")");
    Restart();
    EXPECT_EQ(Laid(), "- horn ");
}

TEST_F(Relics, TheViewShowsWhetherARelicIsEquippedOrCanBe) {
    Write("templates/relic", R"({"name": "View", "components": ["RectTransform", "ParentViewBehaviourEnable"], "children": [
        {"name": "Relic", "components": ["RectTransform", {"$type": "SkinDisplayController", "isEquippedToggle": "#View/Laid", "isBlockedToggle": "#View/Blocked",
            "equipButton": "#View/Lay"}]},
        {"name": "Laid", "components": ["RectTransform", "ToggleStageObject"]}, {"name": "Blocked", "components": ["RectTransform", "ToggleStageObject"]},
        {"name": "Lay", "components": ["RectTransform", "Button"]}]})");
    auto& view = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/relic"));
    auto toggles = view.GetComponentsInChildren<Orvo::StateControls::AToggleableBehaviour>();
    auto* lay = view.GetComponentInChildren<Engine::Button>();
    // The three values are whether the relic is equipped, whether it is blocked, and whether the
    // button can be used. The toggles are found in the order of the children, so Laid has to stay
    // before Blocked in the template.
    auto shown = [&] { return std::tuple(toggles[0]->State(), toggles[1]->State(), lay->IsInteractable()); };
    view.GetComponentInChildren<SkinDisplayController>()->DisplaySkin(bell);
    EXPECT_EQ(shown(), std::tuple(false, false, true));
    // DisplaySkin isn't called again, so the view has to notice by itself that the relic was
    // equipped or removed.
    bell->Equip();
    EXPECT_EQ(shown(), std::tuple(true, false, false));
    relics->Unequip(*bell);
    EXPECT_EQ(shown(), std::tuple(false, false, true));

    // With the horn in the second slot, the drum has no place although the first slot is empty.
    // Blocked therefore means that no free slot accepts the relic, not that the slots are full.
    // Removing the horn has to unblock the drum in the open view.
    for (auto* relic : {horn, drum}) relics->UnlockGachaSkin(*relic);
    horn->Equip();
    view.GetComponentInChildren<SkinDisplayController>()->DisplaySkin(drum);
    EXPECT_EQ(shown(), std::tuple(false, true, false)) << "The free slot accepts only common relics";
    relics->Unequip(*horn);
    EXPECT_EQ(shown(), std::tuple(false, false, true));
}

TEST_F(Relics, ReturnFromASlotThatAnUpdateRemoves) {
    relics->UnlockGachaSkin(*horn);
    horn->Equip();
    EXPECT_EQ(Laid(), "- horn ");
    Frame();
    // The horn was saved in the second slot, which no longer exists. It must not count as equipped
    // after the restart, since it would then be stuck in a slot that can't be emptied. Equipping
    // it again puts it into the one slot that is left.
    Write("data/slots", R"({"$type": "ArtifactConfig", "slots": ["data/large"]})");
    Restart();
    EXPECT_FALSE(relics->IsEquipped(*horn));
    horn->Equip();
    EXPECT_EQ(Laid(), "horn ");
}

TEST_F(Relics, TheirBehavioursRunOnlyDuringALevel) {
    relics->UnlockGachaSkin(*horn);
    // No level is loaded yet, so equipping the bell starts nothing. Its behaviour begins when the
    // level is loaded.
    bell->Equip();
    EXPECT_EQ(Rule::inForce, "");
    Level::CurrentLevel::Loaded().Dispatch();
    EXPECT_EQ(Rule::inForce, "bell ");
    // During a level, a newly equipped relic takes effect at once and is added after the bell.
    horn->Equip();
    EXPECT_EQ(Rule::inForce, "bell horn ");
    // The other set is empty, so both behaviours have to end. Going back starts them again, and
    // removing the bell ends its behaviour alone.
    Play("data/night");
    EXPECT_EQ(Rule::inForce, "");
    Play("data/day");
    relics->Unequip(*bell);
    EXPECT_EQ(Rule::inForce, "horn ");
    Level::CurrentLevel::Unloaded().Dispatch();
    EXPECT_EQ(Rule::inForce, "");
    // The level is over, so equipping has to leave the behaviours alone, just as before the level.
    bell->Equip();
    EXPECT_EQ(Rule::inForce, "");
}

}  // namespace
}  // namespace Entities::Skins
