/*
 * Checks the player's level, level rewards, avatars and names against managers that are built from
 * JSON assets written by the fixture. Gems count as experience, and coins are both the level
 * reward and the price of a new name, so a test adds currency, lets the managers react and then
 * reads levels, balances or the badge. Where progress must survive, Frame comes before Restart,
 * because changes are saved at the end of a frame. Restart replaces the managers, and what still
 * holds afterwards came from the save. The level reel, the name filter and the name generator are
 * checked directly, without a restart.
 */
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AServiceManager.h"
#include "framework/core/random/RandomHelper.h"
#include "framework/core/text/ProfanityFilter.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/tests/EconomyTest.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "game/meta/profile/ProfileCosmeticViews.h"
#include "game/meta/profile/ProfileLevelUpWindow.h"
#include "services/account/IPlayerAccount.h"

namespace Entities::Profile {
namespace {

using Orvo::Rewards::InstantClaimMetaData;

// The second profile level costs 10 gems, the third one 20, and so on. Each level grants 100 coins.
class ProfileLevels : public Orvo::Currencies::EconomyTest {
protected:
    // The assets have to exist before Restart, which instantiates templates/profile and so needs
    // the files that it refers to. A test that rewrites one of these files calls Restart
    // afterwards to bring the change into effect.
    ProfileLevels() {
        Write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "CurrencyDefinitionsTranslator", "asset": "data/all"},
            {"type": "CurrencyGlobalData", "asset": "data/known"}, {"type": "ProfileCosmeticDefinitionTranslator", "asset": "data/cosmetics"}]})");
        Write("data/plain", R"({"$type": "AvatarDefinition", "uniqueID": "plain"})");
        // While plain can be used from the start, proud needs level 2, which is reached with 10
        // gems. Avatar tests add that amount to go from locked to unlocked.
        Write("data/proud", R"({"$type": "AvatarDefinition", "uniqueID": "proud", "unlockedByDefault": false,
            "unlockRequirement": {"$type": "ProfileLevelRequirement", "activationVal": 2}})");
        WriteAvatars(R"("data/plain", "data/proud")");
        Write("data/pictures", R"({"$type": "CosmeticDataVariable", "saveID": "cosmetics", "dataContainerDefinition": "data/progress"})");
        Write("data/profile", R"({"$type": "LocalProfileVariable", "saveID": "profile", "dataContainerDefinition": "data/progress"})");
        // The function gets the level to be reached: 10 * 2 - 10 = 10 gems for level 2, 10 * 3 -
        // 10 = 20 for level 3 and 30 for level 4.
        WritePrice(R"({"$type": "LinearFunction", "Increment": 10, "YShift": -10})");
        Write("data/bundle",
              R"({"$type": "BundleDefinition", "uniqueID": "b", "records": [{"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins",
            "amount": 100}}]})");
        Write("data/rewards", R"({"$type": "ProfileLvlUpRewardsConfig", "rewardGenerators": ["data/bundle"]})");
        Write("data/badge", R"({"$type": "GlobalNotificationHolder"})");
        Write("templates/profile", R"({"components": [{"$type": "LocalProfileManager", "profile": "data/profile", "levelPricing": "data/price",
            "experienceCurrency": "data/gems", "nameChangeCost": {"currency": "data/coins", "amount": 30}, "levelRewards": "data/rewards", "cosmetics": "data/pictures", "cosmeticModules": ["data/avatars"], "rewardNotification": "data/badge"}]})");
        // Inside a constructor this call reaches the Restart of ProfileLevels itself, even if a
        // more derived class overrides it. It sets `profile` before the body of a test runs.
        Restart();
    }
    void WritePrice(const std::string& function) { Write("data/price", R"({"$type": "ProfileLvlUpCost", "function": )" + function + "}"); }
    // The same list goes into the global sheet of cosmetics and into the avatar module. Leaving an
    // avatar out of both simulates its removal from the game, although its own asset still exists.
    void WriteAvatars(const std::string& list) {
        Write("data/cosmetics", R"({"$type": "ProfileCosmeticDefinitionTranslator", "definitions": [)" + list + "]}");
        Write("data/avatars", R"({"$type": "AvatarCosmeticModule", "uniqueID": "avatars", "default": "data/plain", "cosmetics": [)" + list + "]}");
    }
    // Starts the game again with the current assets and saves. The base class goes first, so that
    // the profile manager is created in the new session and not in the one that ends. `profile` is
    // fetched again because the old pointer belongs to the previous start; the same goes for other
    // pointers that a test has kept.
    void Restart() override {
        EconomyTest::Restart();
        Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/profile")).GetComponent<Orvo::Loader::ILoadable>()->Load({});
        profile = Orvo::Core::AGame::Service<Level::ILevelableProfileManager>();
    }
    // Nothing is returned, so tests learn from the balance or from IsLvlUpRewardClaimable whether
    // a claim was accepted. They can do so right after the call, with no frame in between, because
    // the reward is paid instantly.
    void Claim(int level) { profile->ClaimLvlUpReward(level, std::make_shared<InstantClaimMetaData>()); }
    static int Badge() { return Engine::Assets::Load<Orvo::NotificationIcons::GlobalNotificationHolder>("data/badge")->OwnNotificationsCount(); }

    Level::ILevelableProfileManager* profile = nullptr;
};

TEST_F(ProfileLevels, UpdateTheBadgeWhenAnotherSaveIsLoaded) {
    auto& save = *Engine::Assets::Load<LocalProfileVariable>("data/profile");
    // Both texts come from the same variable, the first at level 1 and the second after 10 gems
    // have raised the level to 2. Loading them in turn takes the badge from 1 to 0 and back to 1,
    // so it has to follow the loaded data in both directions and not just react to a new level.
    std::string atFirst = save.TrySerializeData().value();
    Money().AddCurrency({gems, 10});
    std::string later = save.TrySerializeData().value();
    for (const auto& [text, badge] : {std::pair(atFirst, 0), {later, 1}}) {
        save.TryLoadDataFromExternalString(text, Orvo::Saving::DirtyFlag::OnEndOfFrame);
        EXPECT_EQ(Badge(), badge);
    }
}

TEST_F(ProfileLevels, RiseWithExperienceAndPayEachRewardOnce) {
    std::vector<int> levels;
    profile->OnLevelChanged().AddListener([&](int level) { levels.push_back(level); });
    // 9 gems are one short of level 2. With 26 more there are 35, of which 10 pay for level 2 and
    // 20 for level 3. The remaining 5 are the current experience, and level 4 costs 30.
    Money().AddCurrency({gems, 9});
    EXPECT_EQ(profile->Level(), 1);
    Money().AddCurrency({gems, 26});
    EXPECT_THAT(levels, testing::ElementsAre(3)) << "Two levels at once must notify only once";
    EXPECT_EQ(profile->CurrentExperience(), 5);
    EXPECT_EQ(profile->NextLevelRequiredExperience(), 30);
    // Two rewards are waiting, but the badge counts 1: it tells that there is something to claim,
    // not how much.
    EXPECT_EQ(Badge(), 1);

    // A listener of the reward tries to claim it again.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange&) { Claim(2); });
    Claim(3);
    EXPECT_EQ(Balance(coins), 0) << "Rewards must be claimed in order";
    // The first call pays 100 coins, and the listener calls Claim(2) again during that payment.
    // The reward must already count as claimed when the coins arrive, or the nested call would pay
    // once more. The second call covers a repetition after the first claim has ended.
    Claim(2);
    Claim(2);
    EXPECT_EQ(Balance(coins), 100);
    Frame();
    Restart();
    EXPECT_EQ(profile->Level(), 3);
    EXPECT_EQ(Balance(gems), 5);
    // Claimed levels are part of the save, so level 2 pays nothing here and level 3 adds its 100
    // coins. With both rewards taken, the badge falls to 0.
    Claim(2);
    Claim(3);
    EXPECT_EQ(Balance(coins), 200);
    EXPECT_EQ(Badge(), 0);
}

TEST_F(ProfileLevels, ShowEachCurrencyOnce) {
    // Both generators grant 100 coins for the same level. The list has to merge them into one
    // entry of 200 instead of showing two entries of 100.
    Write("data/rewards", R"({"$type": "ProfileLvlUpRewardsConfig", "rewardGenerators": ["data/bundle", "data/bundle"]})");
    Restart();
    auto parts = Orvo::Rewards::RewardUtils::FlattenRewardInstanceToList(profile->GetRewardForLevelUp(2));
    // ASSERT ends the test if the list has another size, because front() must not be called on an
    // empty one.
    ASSERT_EQ(parts.size(), 1u);
    EXPECT_EQ(Engine::As<Orvo::Rewards::IHasAmount>(parts.front().get())->Amount(), 200);
}

TEST_F(ProfileLevels, KeepARewardClaimableIfClaimingFails) {
    Write("data/bow", R"({"$type": "HealTowerDefinition", "uniqueID": "bow"})");
    // The coins come first in the bundle and the part that can't be granted comes second. A claim
    // has to be all or nothing: if the coins were paid before the failure, the balance would be
    // 100, and since the reward stays claimable, the next attempt would pay them again.
    Write("data/bundle", R"({"$type": "BundleDefinition", "uniqueID": "b", "records": [
        {"preset": {"$type": "CurrencyRewardPreset", "currency": "data/coins", "amount": 100}},
        {"preset": {"$type": "TowerMaterialRewardPreset", "tower": "data/bow", "amount": 5}}]})");
    Restart();
    Money().AddCurrency({gems, 10});
    Claim(2);
    EXPECT_EQ(Balance(coins), 0);
    EXPECT_TRUE(profile->IsLvlUpRewardClaimable(2));
}

// If the game ends after the reward of a run was granted, but before it was displayed, the next start must raise the profile level.
TEST_F(ProfileLevels, RiseAtTheNextStartIfTheGameEndedEarly) {
    // AddSilent changes the balance without the usual signal, so the level stays 1 although 10
    // gems are enough for level 2. The restart brings no new gems either, so the manager has to
    // compare the balance with the price while it loads.
    auto update = Money().GetCurrencyPocket(gems)->AddSilent(10, DirtyFlag::OnEndOfFrame);
    Frame();
    EXPECT_EQ(profile->Level(), 1);
    Restart();
    EXPECT_EQ(profile->Level(), 2);
}

TEST_F(ProfileLevels, DoNotRiseIfTheNextLevelCostsNothing) {
    // Prices are rounded to a multiple of five: 102.5 becomes 100 and 103 becomes 105. A negative
    // result and a missing function both give 0. That has to mean that no further level can be
    // bought, since a loop that buys levels while the gems suffice would never end at a price of
    // 0.
    for (auto [function, price] : {std::pair(R"({"$type": "LinearFunction", "YShift": 102.5})", 100),
                                   {R"({"$type": "LinearFunction", "YShift": 103})", 105},
                                   {R"({"$type": "LinearFunction", "YShift": -20})", 0},
                                   {"null", 0}}) {
        WritePrice(function);
        Restart();
        EXPECT_EQ(profile->NextLevelRequiredExperience(), price) << function;
        Money().AddCurrency({gems, 1});
        EXPECT_EQ(profile->Level(), 1);
    }
}

TEST_F(ProfileLevels, UnlockAvatarsThatStayEquippedAfterARestart) {
    // The assets are looked up at each call, so that the checks after a Restart don't use pointers
    // from before it.
    auto avatars = [] { return Engine::Assets::Load<AProfileCosmeticModuleDefinition>("data/avatars"); };
    auto proud = [] { return Engine::Assets::Load<AProfileCosmeticDefinition>("data/proud"); };
    EXPECT_EQ(avatars()->EquippedCosmetic()->UniqueID(), "plain");
    EXPECT_FALSE(avatars()->TryEquip(proud()));
    // Level 2 unlocks the avatar at once and marks it as new. Equipping it doesn't replace
    // SetSeen, and both results are saved by the same Frame and checked after the restart.
    Money().AddCurrency({gems, 10});
    EXPECT_TRUE(proud()->IsNew());
    EXPECT_TRUE(avatars()->TryEquip(proud()));
    proud()->SetSeen();
    Frame();
    Restart();
    EXPECT_EQ(avatars()->EquippedCosmetic(), proud());
    EXPECT_FALSE(proud()->IsNew());

    // The save still names proud, but the module no longer lists it. The module has to fall back
    // to its default instead of returning the missing avatar or none.
    WriteAvatars(R"("data/plain")");
    Restart();
    EXPECT_EQ(avatars()->EquippedCosmetic()->UniqueID(), "plain") << "The equipped avatar was removed from the game";
}

TEST_F(ProfileLevels, AvatarsCanHaveTheirOwnButtonAndLook) {
    // The look is chosen by the ID of the cosmetic's module: `avatars` selects Round and `frames`
    // selects Square. Round starts inactive and Square active, so the checks at the end fail
    // unless both have been switched.
    Write("templates/avatar", R"({"name": "Avatar", "components": ["Button", {"$type": "ProfileCosmeticDisplay", "equipButton": "#Avatar",
        "moduleState": "#Avatar"}, {"$type": "MultiStateStageObjectBehaviour", "states": [
        {"state": "avatars", "targets": ["#Avatar/Round"]}, {"state": "frames", "targets": ["#Avatar/Square"]}]}],
        "children": [{"name": "Round", "active": false}, {"name": "Square"}]})");
    auto& avatar = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("templates/avatar"));
    auto& button = *avatar.GetComponent<Engine::Button>();
    auto* proud = Engine::Assets::Load<AProfileCosmeticDefinition>("data/proud");
    // In the first pass the avatar is locked, so the button is disabled and a click must have no
    // effect. In the second pass the click equips it, and the button is disabled again because
    // nothing is left to do.
    for (bool isUnlocked : {false, true}) {
        if (isUnlocked) Money().AddCurrency({gems, 10});
        avatar.GetComponent<ProfileCosmeticDisplay>()->SetCosmetic(proud);
        EXPECT_EQ(button.IsInteractable(), isUnlocked);
        button.Click();
        EXPECT_EQ(proud->IsEquipped(), isUnlocked);
        EXPECT_FALSE(button.IsInteractable());
    }
    EXPECT_TRUE(avatar.FindChild("Round")->IsActive());
    EXPECT_FALSE(avatar.FindChild("Square")->IsActive());
}

TEST_F(ProfileLevels, MigrateAvatarsFromOldSaves) {
    LocalProfileSO& data = Orvo::Core::AGame::Service<LocalProfileManager>()->Data();
    // Puts the fields of an old save into the live profile data, which Frame then saves. The level
    // is still 1, so the avatar can't be unlocked by its requirement, just by this list.
    Orvo::Saving::SaveSerializer::Global().Populate(R"({"avatar": "proud", "unlockedAvatars": ["proud"]})", data);
    data.SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);
    Frame();
    // The other saveID leaves the cosmetics without saved data of their own, as for a player whose
    // save is older than they are. The restart then has to fill them from the profile.
    Write("data/pictures", R"({"$type": "CosmeticDataVariable", "saveID": "newPictures", "dataContainerDefinition": "data/progress"})");
    Restart();
    auto* proud = Engine::Assets::Load<AProfileCosmeticDefinition>("data/proud");
    EXPECT_TRUE(proud->IsUnlocked());
    EXPECT_EQ(Engine::Assets::Load<AvatarCosmeticModule>("data/avatars")->Avatar(), proud);
    // The text "vatar" occurs in both `avatar` and `unlockedAvatars`, whatever the case of the
    // letter before it. The old fields must be gone after the migration, so that a later start has
    // nothing to migrate again.
    EXPECT_EQ(Orvo::Saving::SaveSerializer::Global().Write(Orvo::Core::AGame::Service<LocalProfileManager>()->Data()).find("vatar"),
              std::string::npos);
}

TEST_F(ProfileLevels, DoNotAcceptFramesAsAvatars) {
    Write("data/gilded", R"({"$type": "FrameDefinition", "uniqueID": "gilded"})");
    // The frame is listed in the avatar module itself, so the module has to sort it out by type.
    // One of the two entries remains available, and equipping the other is refused.
    WriteAvatars(R"("data/plain", "data/gilded")");
    Restart();
    auto* avatars = Engine::Assets::Load<AvatarCosmeticModule>("data/avatars");
    EXPECT_EQ(avatars->AvailableCosmetics().size(), 1u);
    EXPECT_FALSE(avatars->TryEquip(Engine::Assets::Load<AProfileCosmeticDefinition>("data/gilded")));
}

TEST(ProfileLevelReel, ShowsThePreviousLevelAtItsTop) {
    std::string lines;
    // For level 12 the first entry is 11. The next ones count the last digit down to 10 and then
    // 19, where 0 wraps to 9 and the tens stay the same. The last of the four is 11 again, so the
    // reel ends with the text it began with.
    for (int i = 0; i < 4; ++i) lines += ProfileLevelUpWindow::GetReelText(12, i, 4) + " ";
    EXPECT_EQ(lines, "11 10 19 11 ");
}

TEST_F(ProfileLevels, TheFirstNameChangeIsFree) {
    auto names = [] { return Orvo::Core::AGame::Service<IProfileManager>(); };
    Money().AddCurrency({coins, 50});
    EXPECT_EQ(names()->GetName(), "Player");
    EXPECT_FALSE(names()->HasChosenName());
    // The first pass costs nothing and leaves 50 coins, the second takes 30 and leaves 20. That is
    // too little for a third change, which is refused below.
    for (int balance : {50, 20}) {
        EXPECT_TRUE(names()->TrySpendNameChangeCost("Ada"));
        names()->TryChangeName("Ada");
        EXPECT_EQ(Balance(coins), balance);
    }
    EXPECT_FALSE(names()->TrySpendNameChangeCost("Ada"));
    Frame();
    Restart();
    EXPECT_EQ(names()->GetName(), "Ada");
    EXPECT_FALSE(names()->IsNameChangeFree());
    names()->TryChangeName("Player");
    EXPECT_TRUE(names()->HasChosenName()) << "In other languages, this isn't the default name";
}

// An account that accepts or refuses names.
class Account : public Orvo::Core::AServiceManager<Orvo::Accounts::IPlayerAccount>, public Orvo::Accounts::IPlayerAccount {
public:
    static void Describe(Engine::TypeBuilder<Account>& type) { type.Base<ABaseServiceManager>(); }
    std::string PlayerId() const override { return "me"; }
    std::string PlayerName() const override { return ""; }
    std::string FallBackUserName() const override { return ""; }
    bool HasChangedName() const override { return true; }
    Engine::Task<bool> ChangePlayerName(std::string) override { co_return agrees; }
    Engine::Signal<const std::string&>& NameChangedSignal() override { return _changed; }
    // Static, so that a test can choose the answer before an Account exists: a pending name change
    // is decided as soon as the component is added. The value also outlives a test, and both tests
    // that set it end with true.
    static inline bool agrees = true;

private:
    Engine::Signal<const std::string&> _changed;
};
const Engine::Described<Account> account;

TEST_F(ProfileLevels, CompleteOrRefundANameChangeAfterTheGameIsKilled) {
    auto names = [] { return Orvo::Core::AGame::Service<IProfileManager>(); };
    Money().AddCurrency({coins, 60});
    // Uses up the free change, so that the ones in the loop cost 30 coins.
    names()->TrySpendNameChangeCost("Ada");
    names()->TryChangeName("Ada");
    for (bool agrees : {false, true}) {
        // TryChangeName isn't called, as if the game ended between the payment and the change.
        // Frame saves the payment together with the wanted name. After the restart there is no
        // account yet, so the change stays pending and the balance stays at 30.
        EXPECT_TRUE(names()->TrySpendNameChangeCost("Eve"));
        EXPECT_FALSE(names()->TrySpendNameChangeCost("Fay")) << "A name change is already pending";
        Frame();
        Restart();
        EXPECT_EQ(Balance(coins), 30);
        Account::agrees = agrees;
        // Adding the account settles the pending change. In the first pass it refuses, so 30 coins
        // come back and the name stays Ada. In the second it accepts, so the coins stay spent and
        // the name becomes Eve.
        Engine::StageObject::Create("Account").AddComponent<Account>();
        EXPECT_EQ(names()->GetName(), agrees ? "Eve" : "Ada");
        EXPECT_EQ(Balance(coins), agrees ? 30 : 60);
    }
    Frame();
    Restart();
    EXPECT_EQ(Balance(coins), 30) << "Once";
}

TEST_F(ProfileLevels, ARejectedNameChangeIsNotCountedAsSpending) {
    auto* names = Orvo::Core::AGame::Service<IProfileManager>();
    Engine::StageObject::Create("Account").AddComponent<Account>();
    Money().AddCurrency({coins, 60});
    double counted = 0;
    // Absolute values are added up, so a payment of -30 and a refund of +30 would show as 60
    // instead of cancelling each other out.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](auto&, const Orvo::Currencies::CurrencyChange& change) { counted += std::abs(change.Counted); });
    // The expected numbers are running totals: the first change is free, the second is refused and
    // must add nothing, and the third adds 30.
    for (auto [agrees, spent] : {std::pair(true, 0), {false, 0}, {true, 30}}) {
        Account::agrees = agrees;
        EXPECT_TRUE(names->TrySpendNameChangeCost("Ada"));
        names->TryChangeName("Ada");
        EXPECT_EQ(counted, spent);
    }
}

TEST_F(ProfileLevels, RemoveProfanityAndLinksFromNames) {
    Write("data/filter", R"({"$type": "ProfanityFilter", "words": ["*rot*", "Їжа", "zinn", "blau*"], "domains": ["com"]})");
    auto* filter = Engine::Assets::Load<Orvo::Utils::ProfanityFilter>("data/filter");
    // An asterisk lets a word go on at that side: *rot* is found inside CaRRoty and blau* at the
    // start of Blaubart, but not at the end of Himmelblau. Without one the whole word must match,
    // so Zinnia and Їжак pass. Underscores and digits end a word, which is why x_Zinn7 is caught.
    // Spaces and dots between letters don't hide a word, and they stay in place when its letters
    // are masked.
    for (auto [name, clean] : {std::pair("Ada", "Ada"),
                               {"Дзвін 2", "Дзвін 2"},
                               {"CaRRoty", "CaR***y"},
                               {"їЖА!", "***!"},
                               {"Їжак", "Їжак"},
                               {"Zinnia", "Zinnia"},
                               {"x_Zinn7", "x_****7"},
                               {"Blaubart", "****bart"},
                               {"Himmelblau", "Himmelblau"},
                               {"r o.T", "* *.*"},
                               {"a r o d", "a r o d"},
                               {"buy.com", "buy com"},
                               {"v.comet", "v.comet"},
                               {"SHOUTER", "SHOuter"},
                               {"a!!!!", "a!!"},
                               {"<b>x", "bx"},
                               {"   ", ""}}) {
        // The filter also tidies names without a listed word. The dot in buy.com becomes a space,
        // while v.comet stays because comet isn't a listed domain. Capitals after the third are
        // lowered in SHOUTER, four exclamation marks shrink to two, angle brackets vanish, and a
        // name made of blanks ends up empty.
        EXPECT_EQ(filter->ReplaceAll(name), clean);
    }
}

TEST_F(ProfileLevels, RandomNamesUseAllSyllables) {
    Write("data/names", R"({"$type": "WordGenerator", "syllables": [["a", "b", "c", "d", "e", "f", "g", "h", "i", "j"]]})");
    auto* names = Engine::Assets::Load<Orvo::Utils::WordGenerator>("data/names");
    std::set<std::string> generated;
    // A word here is a single syllable out of ten. If the choice is even, 200 draws miss a certain
    // one with a probability of 0.9^200, so failing by bad luck is less likely than one in a
    // hundred million.
    for (int i = 0; i < 200; ++i) generated.insert(names->GenerateRandomWord(Orvo::Utils::RandomHelper::GlobalRng().NextInt()));
    EXPECT_EQ(generated.size(), 10);
}

}  // namespace
}  // namespace Entities::Profile
