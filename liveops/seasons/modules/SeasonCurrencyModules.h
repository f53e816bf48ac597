#pragma once

#include "framework/core/definitions/ToggleableField.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "liveops/seasons/SeasonInstance.h"

// Currencies that can only be used during one season.
namespace Orvo::Seasonality {

using CurrencyAmounts = std::vector<Currencies::CurrencyAmount>;

class ResetCurrencyModuleData : public ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<ResetCurrencyModuleData>& type);
    bool WasCompensated() const { return _wasCompensated; }
    void SetWasCompensated(bool wasCompensated) { Change(_wasCompensated, wasCompensated); }
    // True after this run has reset its currencies. From then on, the amounts in the pockets belong to other runs.
    bool WasReset() const { return _wasReset; }
    void SetWasReset() { Change(_wasReset, true); }
    // Undoes the reset marks if the season had only ended because the clock was far ahead.
    void UndoReset() {
        Change(_wasReset, false);
        Change(_wasCompensated, false);
    }

private:
    bool _wasCompensated = false;
    bool _wasReset = false;
};

struct CurrencyResetRecord {
    static void Describe(Engine::TypeBuilder<CurrencyResetRecord>& type);

    Engine::Ref<Currencies::CurrencyDefinitionInt> Currency;
    int ResetToAmount = 0;
    bool CompensateOnReset = false;
    Rewards::InlineBundleGenerator CompensationPerUnit;
};

// Resets the season's currencies after its end, and compensates the player for the remaining amounts. The run stays in overtime for a while, so that
// players who return late still see it. Amounts that were added during the overtime are compensated at its end.
//
// If several runs use the same currencies, the currencies belong to the latest run that has started and hasn't reset them yet.
class AResetCurrencyOnSeasonEndModule : public UniqueSeasonModule, public ITimedSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<AResetCurrencyOnSeasonEndModule>& type);

    // Resets the currencies once per run. If the compensation fails, keeps them for another attempt.
    void TryClearCurrencies(bool compensate);
    CurrencyAmounts GetCurrenciesBeforeReset() const;
    // Returns an empty reward if there is nothing to compensate.
    Rewards::Reward GenerateCompensationReward(const CurrencyAmounts& currenciesBeforeReset) const;
    void MarkAsCompensated();
    ResetCurrencyModuleData* SaveData() const { return GetOrCreateSaveData<ResetCurrencyModuleData>(); }
    // Returns true if this run hasn't reset its currencies and no later run uses them.
    bool IsOpen() const;

    int InitPriority() const override { return -50; }  // before other modules grant anything for a new season
    void ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const override;
    void OnSeasonStarting() override;
    void OnSeasonStateChanged(SeasonState newState) override;
    void OnOfflineSeasonEnd() override { TryClearCurrencies(true); }
    void SendLeftovers() override { TryClearCurrencies(true); }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

protected:
    // Grants the compensation and marks it as granted, in one step. Returns false if that isn't possible.
    virtual bool ProcessCompensation(const CurrencyAmounts& currenciesBeforeReset) = 0;
    TimeSpan CompensationAvailableDuration() const { return _compensationAvailableDuration; }

private:
    bool HasPlayerMetSeason() const;
    void Clear(bool compensate);
    void ClearLateAmounts();
    void ResetPockets() const;
    bool IsPartOf(const SeasonInstance& season) const;
    std::vector<SeasonInstance*> OtherOpenRuns() const;

    // How long the run stays in overtime. If the compensation is sent by letter, how long the player can claim the letter.
    DataStructures::UTimeSpan _compensationAvailableDuration{std::chrono::days(7)};
    std::vector<CurrencyResetRecord> _currencies;  // the currencies to reset, with the payment for each unit
};

// The context of a window that shows the compensation. The reward is already granted.
struct SeasonCompensationWindowContext {
    CurrencyAmounts CurrenciesBeforeReset;
    Rewards::Reward CompensationReward;
    Rewards::IGlobalRewardClaimer::Result ClaimResultContext;
    Engine::Ref<SeasonInstance> ParentSeason;
};

// Grants the compensation at once. Shows it when no battle is open and the game has loaded.
class ResetCurrencyOnSeasonEndModule : public AResetCurrencyOnSeasonEndModule {
public:
    static void Describe(Engine::TypeBuilder<ResetCurrencyOnSeasonEndModule>& type);
    // If true, TryClearSeasonCurrenciesAndCompensate resets the currencies of a season that ends without overtime.
    bool ClearManually() const { return _clearManually; }
    void OnSeasonStateChanged(SeasonState newState) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

protected:
    bool ProcessCompensation(const CurrencyAmounts& currenciesBeforeReset) override;

private:
    bool _clearManually = false;  // if the season ends without overtime, resets the currencies only when the player returns to the main menu
    // If true, _compensationWindow shows the reward if it has several parts; otherwise, the claim window shows it.
    bool _openCompensationWindow = false;
    Engine::Ref<View::WindowDefinition> _compensationWindow;  // shows what the player got for the currencies
};

// Adds an amount of a currency when the season starts.
class CurrencyRegenOnSeasonStartModule : public ASeasonModule {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRegenOnSeasonStartModule>& type);
    std::string UniqueID() const override;
    void OnSeasonStarting() override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Ref<Currencies::CurrencyDefinitionInt> _currency;  // the currency to fill up
    Utils::ToggleableField<int> _maxRegenAmount;               // the amount to add; if off, fills the currency up to _limit
    Utils::ToggleableField<int> _limit;                        // the highest balance that the module creates; off for no limit
};

}  // namespace Orvo::Seasonality
