#pragma once

#include "framework/core/definitions/ToggleableField.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "liveops/seasons/SeasonInstance.h"

// Money that is worth something for one season only.
namespace Orvo::Seasonality {

using CurrencyAmounts = std::vector<Currencies::CurrencyAmount>;

class ResetCurrencyModuleData : public ASeasonModuleSaveData {
public:
    static void Describe(Engine::TypeBuilder<ResetCurrencyModuleData>& type);
    bool WasCompensated() const { return _wasCompensated; }
    void SetWasCompensated() { Change(_wasCompensated, true); }
    // This run has had its end. What is there now belongs to others.
    bool WasReset() const { return _wasReset; }
    void SetWasReset() { Change(_wasReset, true); }
    // It was over only by a clock that was far ahead.
    void GoOn() {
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

// Takes the season's currencies away once it is over, and gives something for what was left. The run stays for a while after its end, so
// that who comes late finds it; what its last rewards have brought by then is settled when it goes.
//
// Several runs may use the same currencies. They belong to the latest that has started and isn't settled.
class AResetCurrencyOnSeasonEndModule : public UniqueSeasonModule, public ITimedSeasonModule {
public:
    static void Describe(Engine::TypeBuilder<AResetCurrencyOnSeasonEndModule>& type);

    // Once in the life of a run. What can't be compensated now stays for another try.
    void TryClearCurrencies(bool compensate);
    CurrencyAmounts GetCurrenciesBeforeReset() const;
    // An empty reward for nothing.
    Rewards::Reward GenerateCompensationReward(const CurrencyAmounts& currenciesBeforeReset) const;
    void MarkAsCompensated();
    ResetCurrencyModuleData* SaveData() const { return GetOrCreateSaveData<ResetCurrencyModuleData>(); }
    // Whether its currencies are still there and nobody else's.
    bool IsOpen() const;

    int InitPriority() const override { return -50; }  // before anything is given for a new season
    void ResolveTimeFrame(const SeasonInstance& season, DateTime& start, DateTime& end) const override;
    void OnSeasonStarting() override;
    void OnSeasonStateChanged(SeasonState newState) override;
    void OnOfflineSeasonEnd() override { TryClearCurrencies(true); }
    void SendLeftovers() override { TryClearCurrencies(true); }
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

protected:
    // Gives it and marks it as given, in one go. False when that isn't possible.
    virtual bool ProcessCompensation(const CurrencyAmounts& currenciesBeforeReset) = 0;
    TimeSpan CompensationAvailableDuration() const { return _compensationAvailableDuration; }

private:
    void Clear(bool compensate);
    void ClearWhatCameLate();
    void ResetPockets() const;
    bool IsPartOf(const SeasonInstance& season) const;
    std::vector<SeasonInstance*> OtherOpenRuns() const;

    DataStructures::UTimeSpan _compensationAvailableDuration{std::chrono::days(7)};
    std::vector<CurrencyResetRecord> _currencies;
};

// What a window about the compensation is opened with. It is the player's already.
struct SeasonCompensationWindowContext {
    CurrencyAmounts CurrenciesBeforeReset;
    Rewards::Reward CompensationReward;
    Rewards::IGlobalRewardClaimer::Result ClaimResultContext;
    Engine::Ref<SeasonInstance> ParentSeason;
};

// Compensates at once, and shows it as soon as the game can be seen.
class ResetCurrencyOnSeasonEndModule : public AResetCurrencyOnSeasonEndModule {
public:
    static void Describe(Engine::TypeBuilder<ResetCurrencyOnSeasonEndModule>& type);
    // A season without any time after its end leaves this to TryClearSeasonCurrenciesAndCompensate.
    bool ClearManually() const { return _clearManually; }
    void OnSeasonStateChanged(SeasonState newState) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

protected:
    bool ProcessCompensation(const CurrencyAmounts& currenciesBeforeReset) override;

private:
    bool _clearManually = false;
    bool _openCompensationWindow = false;  // for more than one reward, in place of the usual window
    Engine::Ref<View::WindowDefinition> _compensationWindow;
};

// Fills a currency up when the season begins.
class CurrencyRegenOnSeasonStartModule : public ASeasonModule {
public:
    static void Describe(Engine::TypeBuilder<CurrencyRegenOnSeasonStartModule>& type);
    std::string UniqueID() const override;
    void OnSeasonStarting() override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

private:
    Engine::Ref<Currencies::CurrencyDefinitionInt> _currency;
    Utils::ToggleableField<int> _maxRegenAmount;  // up to the limit when there is none
    Utils::ToggleableField<int> _limit;
};

}  // namespace Orvo::Seasonality
