/*
 * Drives a running game through changes to a player's account and compares what each change does
 * to battle stats with what the same bonus, shown in its window, promises. The fixture opens a
 * shooting range, creates a weapon for each tower and reads the stats of hero, account and weapons
 * into a map. A check first adds the promised values as a temporary provider, takes them away,
 * performs the real change and expects equal stats. Changes are not undone between checks, so each
 * one builds on the account state left by those before it. Separate tests cover the ordinary
 * range, the public profile and the lower limit of cooldowns.
 */
#include "app/tests/TheGame.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "game/level/fight/attachments/AAttachmentController.h"
#include "game/level/fight/attributes/KindConstraints.h"
#include "game/level/fight/attributes/StatModifiers.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/IModBehaviour.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/towers/PlayerVariables.h"
#include "game/level/fight/towers/TowersManager.h"
#include "game/level/fight/units/PlayerController.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/meta/buildings/ModifierBuildingModule.h"
#include "game/meta/buildings/TalentModule.h"
#include "game/meta/buildings/UpgradingModule.h"
#include "game/meta/equipment/EquipmentPower.h"
#include "game/meta/equipment/EquipmentSetsManager.h"
#include "game/meta/equipment/SocketedEquipmentManager.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/loadout/LoadoutTowerDisplay.h"
#include "game/meta/profile/PublicProfileSections.h"
#include "game/meta/skins/artifacts/ArtifactSkinModule.h"
#include "game/meta/skins/heroes/HeroSkins.h"
#include "game/meta/skins/walls/WallSkins.h"

// Tests all permanent bonuses: each affects a battle exactly once, and by the value that its window shows.
namespace {

using namespace App;
using namespace Orvo::Modifiers;
using namespace Entities;
using Level::CurrentLevel;

// The shooting range with the bonuses of the player's account, which don't count there otherwise.
class RangeWithBonuses : public Level::DpsTestLevelContext {
public:
    using DpsTestLevelContext::DpsTestLevelContext;
    const Level::LevelTestRules& TestRules() const override {
        // Static, because the method returns a reference that must stay valid after the call.
        static const Level::LevelTestRules rules{.SuppressAccountModifiers = false};
        return rules;
    }
};

// Puts each test into a running battle on the range. Tests that call Start again must call
// GoToTheRange afterwards, because the stats are read from the current level and from the weapons
// created in it.
class Bonuses : public TheGame {
protected:
    Bonuses() {
        expected.push_back("was not preloaded");  // the game can't preload the enemies of this test, because they aren't part of a wave
        UnlockMenu();
        GoToTheRange();
    }
    // The context type decides whether account bonuses count: the default lets them in, while a
    // test can pass the plain DpsTestLevelContext to measure without them.
    template <class Range = RangeWithBonuses>
    void GoToTheRange() {
        AGame::Service<Level::LevelManager>()->StartLevel(
            std::make_shared<Range>(Assets::Load<Level::AStageDefinition>("data/world/stages/range"), 0));
        Play(3);
        // The old entries refer to attachments of the previous battle, so they go before the new
        // weapons are created.
        weapons.clear();
        for (auto* tower : Loadout::LoadoutManager::AllTowers())
            weapons[tower] = CurrentLevel::Get<Level::TowerFactory>()->CreateTowerController(tower->CreateInstance())->Attachment();
        Play(0.1);
    }

    // The value of each stat of the hero and the towers.
    using Stats = std::map<std::string, double>;
    // Keys combine an owner with the position of the variable, such as "warden 3". Towers use
    // their unique ID instead of a pointer, so maps read in different battles can be compared.
    // Variables that are neither float nor int are left out, but still use up their index.
    Stats Read() const {
        Stats stats;
        auto add = [&](const std::string& owner, IModifierReceiver& receiver) {
            auto variables = receiver.GetAllModifiableVariables();
            for (std::size_t i = 0; i < variables.size(); ++i) {
                auto* real = dynamic_cast<FloatModifiableVariable*>(variables[i]);
                auto* whole = dynamic_cast<IntModifiableVariable*>(variables[i]);
                if (real || whole) stats[fmt::format("{} {}", owner, i)] = real ? real->CurrentValue() : whole->CurrentValue();
            }
        };
        add("warden", *CurrentLevel::Get<Level::PlayerController>());
        add("power", *AGame::Service<Equipment::EquipmentPower>());
        add("run", *CurrentLevel::Variables());
        for (const auto& [tower, weapon] : weapons) add(tower->UniqueID(), *weapon);
        return stats;
    }
    static void ExpectSame(const Stats& expected, const Stats& found, const std::string& why) {
        // The tolerance is relative plus a small constant, so that stats of zero can be compared
        // too: a value of 200 may differ by about 0.02. A stat missing from `found` throws, while
        // an extra one there goes unnoticed.
        for (const auto& [stat, value] : expected) EXPECT_NEAR(found.at(stat), value, 1e-4 * std::abs(value) + 1e-5) << why << ": " << stat;
    }

    // Templates are bonuses whose values depend on a level. At returns the bonuses with their values at `level`, as a window shows them.
    using Templates = std::vector<std::shared_ptr<ILevelableModifierTemplate>>;
    static ModifierList At(int level, const Templates& bonuses) {
        ModifierList shown;
        for (const auto& bonus : bonuses) shown.push_back(bonus->GetModifier("", level));
        return shown;
    }
    // Wraps a plain number in a modifier, so that Check can add or negate hero power together with
    // the template bonuses.
    static ModifierList Power(float power) {
        auto bonus = std::make_shared<Level::HeroPowerModifier>();
        bonus->SetValue(power);
        return {bonus};
    }
    // A holder without the attribute counts as zero power, which adds nothing to the promised
    // stats.
    static float PowerOf(Orvo::Attributes::IAttributeSetHolder& holder, int level) {
        auto power = holder.TryGetAttributeValue(*Level::GlobalAttributes::HeroPower(), level);
        return power ? std::get<float>(*power) : 0;
    }
    // `shown` holds the bonuses expected after `act`, and `shownBefore` those which are already
    // active and which `act` replaces. If level 1 gives 5 and level 10 gives 50, the temporary
    // window adds 50 and -5, so the stats rise by the difference of 45. The arguments are built
    // before `act` runs, so they describe the state before the change.
    void Check(const std::string& what, std::vector<ModifierList> shown, const std::vector<ModifierList>& shownBefore,
               const std::function<void()>& act) {
        for (const ModifierList& list : shownBefore) {
            for (const auto& bonus : shown.emplace_back(list)) {
                // Negating cancels the old bonus, which is still active in the account while the
                // promise is measured.
                if (auto* real = Engine::As<AFloatValueModifier>(bonus.get())) real->SetValue(-real->Value());
                else if (auto* whole = Engine::As<AIntValueModifier>(bonus.get())) whole->SetValue(-whole->Value());
            }
        }
        ModifierList all;
        for (ModifierList& list : shown) std::ranges::move(list, std::back_inserter(all));
        SimpleModifierProvider window(all);
        for (std::size_t i = 0; i < all.size(); ++i) all[i]->Initialize(fmt::format("Shown {}", i), nullptr, &window);

        Stats before = Read();
        AGame::Service<ModifierManager>()->AddProvider(&window);
        Play(0.05);
        Stats promised = Read();
        // The window must be gone before the real change, or the bonus would count twice. It is
        // also a local object, so the manager must not keep it beyond this function.
        AGame::Service<ModifierManager>()->RemoveProvider(&window);
        Play(0.05);
        act();
        Play(0.05);
        // Without this, a bonus that does nothing both in the window and in battle would pass the
        // comparison below.
        EXPECT_NE(promised, before) << what << " shows nothing";
        ExpectSame(promised, Read(), what);
    }

    std::map<Level::ATowerDefinition*, Engine::Ref<Level::AAttachmentController>> weapons;
};

// Makes the protected function ModifyValue public, which calculates a value in the window of a tower.
struct ShownAttribute : Loadout::LoadoutAttributeDisplay {
    using LoadoutAttributeDisplay::ModifyValue;
};

// Goes through equipment, gems, skins, buildings and talents in turn, then checks that the sum of
// them all survives a change of equipment set and a new start of the game.
TEST_F(Bonuses, HaveTheEffectInBattleThatTheirWindowsShow) {
    auto& equipment = *AGame::Service<Equipment::SocketedEquipmentManager>();
    auto items = Equipment::SocketedEquipmentManager::AllEquipmentTypeDefinitions();
    for (auto* item : items) {
        // The level 1 values are subtracted because the item already gives them before it is
        // raised to 10.
        Check(item->UniqueID(), {At(10, item->Modifiers()), Power(PowerOf(*item, 10))}, {At(1, item->Modifiers()), Power(PowerOf(*item, 1))}, [&] {
            equipment.GetEquipmentByType(*item).SetLevel(10);
            equipment.NotifyChanged();
        });
    }
    auto* rarity = Assets::Load<Orvo::Rewards::RarityDefinition>("data/rarities/epic");
    std::size_t index = 0;
    for (const auto& bonus : Equipment::GemDefinitionsTranslator::Instance()->GetDefinitions()) {
        // Each bonus is equipped twice, on consecutive items. The index wraps around: with six
        // items, the seventh gem goes to the first item again.
        for (int twice = 0; twice < 2; ++twice) {
            auto& item = *items[index++ % items.size()];  // which may have no free socket, because there can be more bonuses than sockets
            if (auto equipped = equipment.GetEquippedGems(item); std::ssize(equipped) == equipment.GemSocketCount()) {
                // Room is made before Check starts, so the loss of the old gem is already in the
                // stats that Check reads first, and the list of replaced bonuses can stay empty.
                equipment.UnequipGem(*equipped.front());
                Play(0.05);
            }
            auto gem = std::make_shared<Equipment::GemInstance>(*bonus, item, *rarity);
            equipment.AddGem(gem);
            Check("rune of " + bonus->UniqueID(), {At(rarity->RarityNumber(), bonus->RarityModifierTemplates())}, {},
                  [&] { EXPECT_TRUE(equipment.TryEquipGem(*gem)); });
        }
    }

    auto& skins = *AGame::Service<Skins::SkinManager>();
    auto* relics = skins.TryGetModule<Skins::ArtifactSkinModule>();
    for (Skins::AGachaSkinModule* module :
         {static_cast<Skins::AGachaSkinModule*>(skins.TryGetModule<Skins::HeroSkinModule>()),
          static_cast<Skins::AGachaSkinModule*>(skins.TryGetModule<Skins::WallSkinModule>()), static_cast<Skins::AGachaSkinModule*>(relics)}) {
        for (auto* skin : module->GetAllGachaSkins()) {
            if (!skin->IsUnlocked())
                Check(skin->UniqueID() + " at home", {At(1, skin->CollectionModifierTemplates())}, {}, [&] { module->UnlockGachaSkin(*skin); });
            // Equipping a hero or wall skin replaces the worn one, whose bonuses must be
            // subtracted. Relics have no such predecessor here, because the loop takes each one
            // off before the next.
            auto* former = module == relics ? nullptr : Engine::As<Skins::AGachaSkinDefinition>(module->EquippedSkin());
            // Uses the current star level, so a former skin that this loop has already upgraded is
            // subtracted with its two-star values. Without a skin the list is empty.
            auto worn = [](Skins::AGachaSkinDefinition* skin) {
                auto* hero = Engine::As<Skins::HeroDefinition>(skin);
                ModifierList shown = skin ? At(skin->StarLevel(), skin->EquippedModifierTemplates()) : ModifierList();
                if (hero) shown.push_back(Power(PowerOf(*hero, 1)).front());
                return shown;
            };
            // A skin that is already worn is skipped: its bonuses would cancel out, and Check
            // would report that it shows nothing.
            if (former != skin) Check(skin->UniqueID(), {worn(skin)}, {worn(former)}, [&] { skin->Equip(); });
            skin->AddGachaCurrency(10'000);
            // The skin is worn at this point, so the upgrade changes its collection bonuses and
            // its equipped bonuses together.
            Check(skin->UniqueID() + " with two stars", {At(2, skin->CollectionModifierTemplates()), At(2, skin->EquippedModifierTemplates())},
                  {At(1, skin->CollectionModifierTemplates()), At(1, skin->EquippedModifierTemplates())},
                  [&] { EXPECT_TRUE(skin->TryUpgradeStarLevel()); });
            // The last relic stays on, so the later comparisons of all stats include a worn relic.
            if (module == relics && skin != module->GetAllGachaSkins().back()) relics->Unequip(*Engine::As<Skins::ArtifactDefinition>(skin));
        }
    }

    using namespace Buildings;
    // Writes the level straight into the data and then dispatches the signal itself, so that
    // listeners learn of the change. The building must have an UpgradingModule.
    auto raise = [](BuildingDefinition& building, int level) {
        building.GetOrCreateDataModule<BuildingUpgradeData>().SetLevel(level);
        building.TryGetBuildingModule<UpgradingModule>()->LevelChanged.Dispatch();
    };
    for (const auto& building : BuildingTranslator::Instance()->GetDefinitions()) {
        auto* bonuses = building->TryGetBuildingModule<ModifierBuildingModule>();
        if (bonuses) Check(building->UniqueID(), {At(7, bonuses->ModifierTemplates())}, {}, [&] { raise(*building, 7); });
    }
    auto school = []() -> BuildingDefinition& { return *Assets::Load<BuildingDefinition>("data/buildings/school"); };
    auto* talents = school().TryGetBuildingModule<TalentModule>();
    // The school's level is the second argument of GetModifiersForLevel below, so it has to be 20
    // before the first talent is checked.
    raise(school(), 20);
    Play(0.1);
    for (ASkinTalentDefinition* talent : talents->GetActiveTalents()) {
        auto* bonus = Engine::As<ITalentWithModifier>(talent);
        auto learn = [&] { talents->SetTalentLevel(talent, 10); };
        // Talents without a modifier have no stats to compare, but are learned as well, since the
        // end of this test needs one of them.
        if (bonus) Check(talent->UniqueID(), {bonus->GetModifiersForLevel(10, 20)}, {bonus->GetModifiersForLevel(1, 20)}, learn);
        else learn();
    }

    Stats all = Read();
    auto& sets = *AGame::Service<Equipment::EquipmentSetsManager>();
    // Ends on the first set, so a bonus that the second one leaves behind, or that gets lost on
    // the way back, changes the result.
    for (const char* set : {"data/equipment/sets/second", "data/equipment/sets/first"}) {
        sets.SetActiveEquipmentSet(Assets::Load<Equipment::EquipmentSetDefinition>(set));
        Play(0.1);
    }
    ExpectSame(all, Read(), "The first set again");

    startsAtHome = true;
    Start();
    GoToTheRange();
    ExpectSame(all, Read(), "The next day");

    // Highest loadout levels make the window calculate from upgraded tower values in the
    // comparison below.
    for (auto* tower : Loadout::LoadoutManager::AllTowers()) tower->SaveData()->SetCurrentLoadoutLevel(tower->MaxLoadoutLevel());
    Start();
    GoToTheRange();

    for (const auto& [tower, weapon] : weapons) {
        ShownAttribute window;
        auto expectShown = [&](Orvo::Attributes::AttributeDefinition* attribute, auto value) {
            // Attributes that a tower doesn't have are skipped. The others may differ by 0.1
            // percent, so damage of 500 allows 0.5.
            auto towerValue = tower->TryGetAttributeValue(*attribute, tower->CurrentLoadoutLevel());
            if (towerValue)
                EXPECT_NEAR(std::get<float>(window.ModifyValue(*attribute, *tower, *towerValue)), value, 0.001 * value)
                    << tower->UniqueID() << ": " << attribute->UniqueID();
        };
        auto* attacker = Engine::As<Level::IDamageVariableOwner>(weapon.Get());
        if (attacker) expectShown(Level::GlobalAttributes::Damage(), attacker->Damage().CurrentValue());
        expectShown(Level::GlobalAttributes::Cooldown(), weapon->Cooldown().CurrentValue());
    }

    // Improving a building during a battle must keep its learned talents. So the rule of the talent "parry" is still active, and can be removed.
    talents = school().TryGetBuildingModule<TalentModule>();
    raise(school(), 14);
    EXPECT_TRUE(
        AGame::Service<Level::ModBehaviourManager>()->Remove(*Assets::Load<ModBehaviourTalentDefinition>("data/buildings/talents/parry"), *talents));
}

// Reads the stats with bonuses first, then starts the plain range with the same gear, where they
// must be different.
TEST_F(Bonuses, DontCountOnTheShootingRange) {
    auto& equipment = *AGame::Service<Equipment::SocketedEquipmentManager>();
    for (auto* item : Equipment::SocketedEquipmentManager::AllEquipmentTypeDefinitions()) equipment.GetEquipmentByType(*item).SetLevel(50);
    equipment.NotifyChanged();
    Play(0.1);
    Stats equipped = Read();
    startsAtHome = true;
    Start();
    GoToTheRange<Level::DpsTestLevelContext>();
    Stats measured = Read();
    EXPECT_NE(measured, equipped);
    // A change of gear makes the bonuses be reported anew, which must not bring them back while
    // they are suppressed.
    AGame::Service<Equipment::SocketedEquipmentManager>()->NotifyChanged();
    Play(0.1);
    ExpectSame(measured, Read(), "The gear has changed");
    // Lifting the suppression must restore the full bonuses, equal to those read in the first
    // battle.
    AGame::Service<ModifierManager>()->SuppressAccountModifiers(false);
    Play(0.1);
    ExpectSame(equipped, Read(), "The end of the level");
}

// The bonuses of the equipped hero change the player's power. So the public profile must be updated if the player equips another hero.
TEST_F(TheGame, UpdatesThePublicProfileWhenAnotherHeroIsEquipped) {
    PublicProfile::EquipmentProfileProvider seen;
    seen.Register();
    auto* heroes = AGame::Service<Skins::SkinManager>()->TryGetModule<Skins::HeroSkinModule>();
    auto* stormcaller = Assets::Load<Skins::HeroDefinition>("data/skins/heroes/stormcaller");
    heroes->UnlockGachaSkin(*stormcaller);
    Play(0.1);
    // Unlocking may mark the profile as well, so the flag is cleared afterwards and only equipping
    // can set it again.
    seen.ClearDirty();
    stormcaller->Equip();
    Play(0.1);
    EXPECT_TRUE(seen.IsDirty());
    seen.Unregister();
}

TEST_F(Bonuses, NeverReduceACooldownBelowOneFifth) {
    auto cards = std::make_shared<Level::CooldownModifier>();
    SimpleModifierProvider provider({cards});
    // An additive -200 percent would turn a base cooldown of 10 into -10, so the limit of one
    // fifth, here 2, must take effect.
    cards->Initialize("Test", -200, std::make_shared<Level::PlayerModifierApplyConstraint>(), &provider);
    cards->SetType(Orvo::ValueScalingType::AdditivePercentage);
    AGame::Service<ModifierManager>()->AddProvider(&provider);

    Level::AAttachmentController& bow = *weapons.at(Assets::Load<Level::ATowerDefinition>("data/towers/crossbow"));
    bow.SetCooldownProgress(1);
    // A tenth of the base is half of the shortened cooldown, so the progress moves from 1 to 0.5.
    // With the full cooldown it would move by only 0.1.
    bow.ChangeCooldown(bow.Cooldown().BaseValue() / 10);
    EXPECT_NEAR(bow.CooldownProgress(), 0.5, 0.01);

    Level::AAttachmentController& hearth = *weapons.at(Assets::Load<Level::ATowerDefinition>("data/towers/hearth"));
    Level::PlayerController& warden = *CurrentLevel::Get<Level::PlayerController>();
    // Set before the listener is added, so this change of health isn't counted as a heal.
    warden.OverrideHealth(1);
    int heals = 0;
    warden.HealthChangedSignal().AddListener([&](float, float) { ++heals; });
    hearth.EnableBehaviour();
    // With a base of 10 the cooldown is 2, and 11 seconds hold five heals. The extra tenth ends
    // the wait halfway between the fifth and the sixth, away from either.
    Play(hearth.Cooldown().BaseValue() * 1.1);
    EXPECT_EQ(heals, 5);

    for (const auto& [tower, weapon] : weapons) {
        float base = weapon->Cooldown().BaseValue();
        // The tower's window must apply the same limit as the battle.
        EXPECT_FLOAT_EQ(std::get<float>(ShownAttribute().ModifyValue(*Level::GlobalAttributes::Cooldown(), *tower, base)), base / 5)
            << tower->UniqueID();
    }
    // The provider is local to this test, so it is removed before it goes out of scope.
    AGame::Service<ModifierManager>()->RemoveProvider(&provider);
}

}  // namespace
