/*
 * Checks amounts, pockets and wallets, from the arithmetic of a single amount to saving,
 * regeneration and prices that are read from data. The tests change balances through Money() and
 * compare them with Balance(). A pocket also has a displayed value, which may lag behind the
 * balance until an update is applied. Time passes only as the tests move wallClock and call
 * Frame(), and Restart() shows what survives in the save.
 */
#include "framework/economy/currencies/CurrencyAmountParamPreset.h"
#include "framework/economy/currencies/CurrencyPrices.h"
#include "framework/economy/currencies/HasEnoughCurrencyRequirement.h"
#include "framework/economy/tests/EconomyTest.h"

namespace Orvo::Currencies {
namespace {

constexpr int most = std::numeric_limits<int>::max();

TEST_F(EconomyTest, AmountsAreClampedToTheirNumberRange) {
    struct Case {
        CurrencyAmount amount;
        double expected;
    };
    CurrencyAmount many(coins, most), half(water, 2.5);
    // Coins are whole numbers and water has fractions. Results beyond the range of int stop at its
    // limits instead of wrapping around. Multiplying coins rounds halves to the even number, so
    // 1.5 and 2.5 both become 2. NaN counts as 0.
    for (const Case& test : {
             Case{many.Add({coins, 1}), most},
             {many.Multiply(2.0f), most},
             {many.Multiply(-3), std::numeric_limits<int>::min()},
             {CurrencyAmount(coins, 2.5), 2},
             {CurrencyAmount(coins, 3).Multiply(0.5f), 2},
             {CurrencyAmount(coins, 5).Multiply(0.5f), 2},
             {CurrencyAmount(coins, std::nan("")), 0},
             {half.Add(half), 5},
             {half.Multiply(0.5), 1.25},
             {CurrencyAmount(coins, 7).Add({gems, 5}), 7},  // an amount of another currency can't be added, and logs an error
         }) {
        EXPECT_EQ(test.amount.ExactValue(), test.expected);
    }
    EXPECT_EQ(CurrencyAmount(coins, 1234567).GetFormattedValue(), "1,234,567");
}

TEST_F(EconomyTest, SpendsSeveralPricesTogetherOrSpendsNothing) {
    Money().AddCurrency({coins, 10});
    Money().AddCurrency({gems, 1});
    // Each price in `twice` is affordable with 10 coins, but their sum of 12 isn't. In `both`,
    // only the gems are missing, so the coins must stay as well. `enough` names coins twice and
    // uses up exactly 10 coins and 1 gem.
    CurrencyAmount twice[] = {{coins, 6}, {coins, 6}}, both[] = {{coins, 6}, {gems, 2}}, enough[] = {{coins, 6}, {gems, 1}, {coins, 4}};
    // This overload looks at each price separately, while HasEnoughCurrencyTotal adds up prices of
    // the same currency first.
    EXPECT_TRUE(Money().HasEnoughCurrency(twice));
    EXPECT_FALSE(Money().HasEnoughCurrencyTotal(twice));
    EXPECT_FALSE(Money().TrySpendCurrency(twice));
    EXPECT_FALSE(Money().TrySpendCurrency(both));
    EXPECT_EQ(Balance(coins), 10);
    // An amount without a currency costs nothing, so paying it succeeds.
    EXPECT_TRUE(Money().TrySpendCurrency(CurrencyAmount()));
    EXPECT_TRUE(Money().TrySpendCurrency(enough));
    EXPECT_EQ(Balance(coins) + Balance(gems), 0);
    Money().AddCurrency({coins, 20'000'000});
    // A float can't hold this odd number, because it is above 2^24 = 16,777,216. A detour through
    // float would make the remaining balance wrong.
    EXPECT_TRUE(Money().TrySpendCurrency({coins, 16'777'219}));
    EXPECT_EQ(Balance(coins), 3'222'781) << "Large amounts must be exact";
}

TEST_F(EconomyTest, TakesAllPricesBeforeListenersAreNotified) {
    Money().AddCurrency({coins, 5});
    Money().AddCurrency({gems, 5});
    bool hasSpentGemsTwice = false;
    // The listener runs during the payment and tries to spend the same gems again. If the gems
    // were taken only after the coins had been announced, it would succeed.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [&](CurrencyPocket&, const CurrencyChange&) { hasSpentGemsTwice = Money().TrySpendCurrency({gems, 5}); });
    const CurrencyAmount prices[] = {{coins, 5}, {gems, 5}};
    EXPECT_TRUE(Money().TrySpendCurrency(prices));
    EXPECT_FALSE(hasSpentGemsTwice);
}

TEST_F(EconomyTest, AppliesEachChangeToTheDisplayedValueOnce) {
    CurrencyPocket& pocket = *Money().GetCurrencyPocket(coins);
    // A silent change raises the balance at once, but the displayed value waits until the returned
    // update is applied.
    CurrencyUpdate first = Money().GlobalWallet().AddCurrencySilent({coins, 100}, DirtyFlag::OnEndOfFrame);
    CurrencyUpdate second = Money().GlobalWallet().AddCurrencySilent({coins, 20}, DirtyFlag::OnEndOfFrame);
    EXPECT_EQ(pocket.Value(), 120);
    EXPECT_EQ(pocket.DisplayValue(), 0);

    // A combined entry covers the updates it was made from, here 100 + 20.
    auto both = std::make_shared<CurrencyPocketChangeEntry>(first, second);
    EXPECT_EQ(both->Change().ChangeDelta, 120);
    first->ApplyToDisplayValue();
    // Applying an update again has no effect, so several animations may finish the same one.
    first->ApplyToDisplayValue();
    EXPECT_EQ(pocket.DisplayValue(), 100);
    // Only the 20 of the second update are still missing here, and afterwards that update has
    // nothing left to add.
    both->ApplyToDisplayValue();
    second->ApplyToDisplayValue();
    EXPECT_EQ(pocket.DisplayValue(), 120);

    CurrencyUpdate third = Money().GlobalWallet().AddCurrencySilent({coins, 3}, DirtyFlag::OnEndOfFrame);
    auto late = std::make_shared<CurrencyPocketChangeEntry>(first, third);
    EXPECT_EQ(late->Change().ChangeDelta, 3) << "The first change is already displayed";
    CurrencyPocketExtensionMethods::Animate(late);
    EXPECT_EQ(pocket.DisplayValue(), 123);

    CurrencyUpdate forgotten = Money().GlobalWallet().AddCurrencySilent({coins, 5}, DirtyFlag::OnEndOfFrame);
    // The balance is 123 + 5 = 128, of which only 123 are displayed.
    EXPECT_TRUE(Money().TrySpendCurrency({coins, 128}));  // includes an amount that isn't displayed yet
    EXPECT_EQ(pocket.DisplayValue(), 0);
    // Releasing an update that was never applied must not add its 5 coins to the display now,
    // because they are already spent.
    forgotten = nullptr;
    EXPECT_EQ(pocket.DisplayValue(), 0);
}

TEST_F(EconomyTest, AddsCurrencyEvenIfAListenerThrows) {
    int received = 0;
    // The pocket's own listener throws, and the listener of all currencies must still get the
    // change.
    Money().GetCurrencyPocket(coins)->SignalOnCurrencyChange.AddListener(
        [](CurrencyPocket&, const CurrencyChange&) { throw std::runtime_error("No label"); });
    Money().SignalOnCurrencyChange().AddListener([&](CurrencyPocket& pocket, const CurrencyChange& change) { received += change.ChangeDelta; });
    EXPECT_NO_THROW(Money().AddCurrency({coins, 3}));
    EXPECT_EQ(received, 3);
}

TEST_F(EconomyTest, RefusesNegativePrices) {
    Money().AddCurrency({coins, 10});
    // Together these prices come to 3 coins, which the player has. Each price is therefore checked
    // for its sign, or a negative one could lower the others or even add currency.
    const CurrencyAmount prices[] = {{coins, -5}, {coins, 8}};
    EXPECT_FALSE(Money().HasEnoughCurrency(prices[0]));
    EXPECT_FALSE(Money().TrySpendCurrency(prices[0]));
    EXPECT_FALSE(Money().TrySpendCurrency(prices));
    EXPECT_EQ(Balance(coins), 10);
}

TEST_F(EconomyTest, SavesAllCurrenciesExceptThoseOfTheRun) {
    Money().AddCurrency({coins, 7});
    Money().AddCurrency({runXP, 50});
    Money().GetOrCreateCustomWallet("Season").AddCurrency({coins, 2}, DirtyFlag::OnEndOfFrame);
    // Changes marked with OnEndOfFrame need a finished frame before the restart, or they would not
    // be in the save yet.
    Frame();
    Restart();
    EXPECT_EQ(Balance(coins), 7);
    EXPECT_EQ(Balance(runXP), 0);
    ASSERT_TRUE(Money().ContainsCustomWallet("Season"));
    EXPECT_EQ(Money().TryGetCustomWallet("Season")->GetCurrencyPocket(coins)->Value(), 2);
    EXPECT_FALSE(Money().ContainsCustomWallet("Board"));
}

// The player gains 240 energy per day, which is one every six minutes.
TEST_F(EconomyTest, EnergyRegeneratesWhileTheGameIsClosedAndAfterClockChanges) {
    using std::chrono::minutes;
    // Moves the clock, lets one frame react to it and returns the energy.
    auto pass = [&](minutes time) {
        wallClock += time;
        Frame();
        return Balance(energy);
    };
    EXPECT_EQ(Balance(energy), 30);
    Money().AddCurrency({energy, 5});  // gifts can exceed the maximum
    // Above the maximum of 30 nothing regenerates, but the surplus isn't cut off either.
    EXPECT_EQ(pass(minutes(60)), 35);
    ASSERT_TRUE(Money().TrySpendCurrency({energy, 25}));
    EXPECT_EQ(pass(minutes(5)), 10);
    // 5 + 2 minutes give one energy and leave one minute over.
    EXPECT_EQ(pass(minutes(2)), 11);
    Restart();
    // The minute left over and these 11 make 12, which gives two energy.
    EXPECT_EQ(pass(minutes(11)), 13) << "the minutes before and during a break count together";
    // Setting the clock back by a year neither takes energy nor blocks it: counting goes on from
    // the new time, so the next six minutes give one again.
    EXPECT_EQ(pass(-minutes(60 * 24 * 365)), 13);
    EXPECT_EQ(pass(minutes(6)), 14);
    Engine::As<RegenCurrencyPocket>(Money().GetCurrencyPocket(energy))->ForceRegenerate();
    EXPECT_EQ(Balance(energy), 15);
    // A whole day would give 240 energy, but regeneration stops at 30.
    EXPECT_EQ(pass(minutes(60 * 24)), 30);
    EXPECT_EQ(pass(minutes(60 * 24)), 30);
    ASSERT_TRUE(Money().TrySpendCurrency({energy, 1}));
    EXPECT_EQ(pass(minutes(1)), 29) << "time at the maximum isn't kept";

    EXPECT_EQ(pass(minutes(60)), 30);
    // VIP players, for example, have a higher maximum.
    auto raiseMaximum = [this] { Engine::As<CurrencyDefinitionRegenInt>(energy)->SetRegenMax(40); };
    raiseMaximum();
    EXPECT_EQ(pass(minutes(1)), 30);
    wallClock += minutes(18);
    // The restart brings back the maximum of 30, so it must be raised again before the energy is
    // read. The 1 + 18 minutes since the first raise then give three energy.
    Restart();
    raiseMaximum();
    EXPECT_EQ(pass(minutes(0)), 33);
}

TEST_F(EconomyTest, LoadingACloudSaveReplacesBalancesAndRegeneratesEnergy) {
    auto* save = Engine::Assets::Load<CurrencySaveVariable>("data/wallets");
    Money().AddCurrency({coins, 7});
    ASSERT_TRUE(Money().TrySpendCurrency({energy, 20}));
    // The copy holds 7 coins and 30 - 20 = 10 energy. The hour that passes before it is loaded
    // adds another 10.
    std::string cloud = save->TrySerializeData().value();

    wallClock += std::chrono::hours(1);
    Money().AddCurrency({energy, 20});  // simulates a new device, on which energy starts at its maximum
    Money().AddCurrency({gems, 50});
    Money().AddCurrency({runXP, 3});
    save->TryLoadDataFromExternalString(cloud, DirtyFlag::OnEndOfFrame);
    Frame();
    // Checks the same balances right after loading and again after a restart, which proves that
    // the loaded state was also saved. The currency of the run isn't part of the save, so it keeps
    // its local value until the restart.
    for (bool isRestarted : {false, true}) {
        EXPECT_EQ(Balance(energy), 20);
        EXPECT_EQ(Balance(coins), 7);
        EXPECT_EQ(Balance(gems), 0) << "the loaded save replaces local currencies";
        EXPECT_EQ(Balance(runXP), isRestarted ? 0 : 3);
        if (!isRestarted) Restart();
    }
}

TEST_F(EconomyTest, ReadsPricesRequirementsAndFormatsFromData) {
    Write("data/price", R"({"$type": "IncrementalLevelPricingDefinition", "price": {"currency": "data/coins",
        "levelData": [{"level": 5, "increment": 10}, {"level": 1, "increment": 5}]}})");
    auto* price = Engine::Assets::Load<ALevelPricingDefinition>("data/price");
    // The levels are deliberately listed out of order. Levels 1 to 4 cost 5 each and all later
    // ones 10, so level 7 costs 4 * 5 + 3 * 10 = 50. The highest level would overflow and is
    // clamped.
    for (auto [level, expected] : {std::pair(0, 0), {1, 5}, {4, 20}, {5, 30}, {7, 50}, {most, most}}) {
        EXPECT_EQ(price->GetPrice(level), CurrencyAmount(coins, expected)) << level;
    }

    // With the settings for saves, a currency is named by its unique ID instead of its asset path.
    auto rich = Engine::JsonSerializer(Saving::SaveSerializer::CreateSettings())
                    .Read<std::shared_ptr<Unlockables::IRequirement>>(
                        R"({"$type": "HasEnoughCurrencyRequirement", "CurrencyAmount": {"Crc": "coins", "Amt": 10}})");
    int changes = 0;
    rich->StateChangedSignal().AddListener([&] { ++changes; });
    rich->RegisterListeners();
    Money().AddCurrency({gems, 10});
    EXPECT_FALSE(rich->Evaluate());
    Money().AddCurrency({coins, 10});
    EXPECT_TRUE(rich->Evaluate());
    rich->UnregisterListeners();
    Money().AddCurrency({coins, 10});
    // Only the coins that met the requirement count. Neither the gems nor the coins added after
    // unregistering may send a signal.
    EXPECT_EQ(changes, 1);

    Write("data/iconID", R"({"$type": "SpriteNameVisualID", "uniqueID": "icon"})");
    Write("data/toneID", R"({"$type": "ColorVisualID", "uniqueID": "tone"})");
    Write("data/shells", R"({"$type": "CurrencyDefinitionInt", "uniqueID": "shells", "visuals": {"presets": [
        {"$type": "SpriteNameVisualPreset", "elements": [{"id": "data/iconID", "value": "shell"}]},
        {"$type": "ColorVisualPreset", "elements": [{"id": "data/toneID", "value": "#ff0000"}]}]}})");
    // The preset names visual IDs, not values, so the color and sprite come from the visuals of
    // the currency that is passed in.
    Write("data/param", R"({"$type": "UTCurrencyAmountParamSOPreset", "boldText": true, "showNumberSign": true, "textColorID": "data/toneID",
        "spriteNameID": "data/iconID", "iconColorID": "data/toneID"})");
    auto* shells = Engine::Assets::Load<ABaseCurrencyDefinition>("data/shells");
    auto* param = Engine::Assets::Load<Localization::UTCurrencyAmountParamSOPreset>("data/param");
    EXPECT_EQ(param->GetParamValue({shells, 50}), "<b><color=#ff0000>+50</color></b> <sprite name=\"shell\" color=#ff0000>");
    // Without a currency only the plain number is left, without any tags.
    EXPECT_EQ(param->GetParamValue({nullptr, -3}), "-3");
}

}  // namespace
}  // namespace Orvo::Currencies
