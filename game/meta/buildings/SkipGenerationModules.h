#pragma once

#include "game/meta/buildings/CurrencyGeneratorModule.h"

namespace Entities::Buildings {

struct CurrencyGeneratorSkippedEvent : ABaseBuildingEvent {
    CurrencyAmount Cost;  // empty if the player watched a video ad
};

class ASkipGenerationData : public ABuildingDataModule {
public:
    static void Describe(Engine::TypeBuilder<ASkipGenerationData>& type);
    int SkipsUsed() const { return _skipsUsed; }
    void SetSkipsUsed(int count) { Change(_skipsUsed, count); }

private:
    int _skipsUsed = 0;
};
class SkipGenerationWithAdData : public ASkipGenerationData {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithAdData>& type);
};
class SkipGenerationWithCurrency : public ASkipGenerationData {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithCurrency>& type);
};

// Lets the player finish the current portion immediately, up to FinishNowCount times in each refresh interval.
class ASkipGenerationModule : public ABuildingModule {
public:
    static void Describe(Engine::TypeBuilder<ASkipGenerationModule>& type);
    float DisplayOrder() const override { return 10.1f; }
    ModuleTypes GetDependencies() const override { return {typeid(CurrencyGeneratorModule)}; }
    void Initialize(BuildingDefinition& building) override;
    void Terminate() override;

    virtual void TrySkipNow() = 0;
    int SkipsUsed() const { return _data ? _data->SkipsUsed() : 0; }
    int FinishNowCount() const { return _finishNowCount; }
    int RemainingFinishNowCount() const { return _finishNowCount - SkipsUsed(); }
    bool IsSkipAvailable() const { return Generator() && Generator()->CanGenerateNow() && SkipsUsed() < _finishNowCount; }
    Orvo::Utils::SafeSignal<> StateChanged;

protected:
    virtual ASkipGenerationData& InitializeData(BuildingDefinition& building) = 0;
    CurrencyGeneratorModule* Generator() const { return TryGetModule<CurrencyGeneratorModule>(); }
    bool Skip(const CurrencyAmount& cost);

private:
    void OnRefreshTimer(Orvo::Timer::TimerState state);
    void RefreshSkips();

    int _finishNowCount = 1;
    Orvo::DataStructures::UTimeSpan _refreshInterval = std::chrono::days(1);
    Engine::Ref<ASkipGenerationData> _data;
    Orvo::Timer::TimerHandler _refreshTimer;
};

// Finishes the portion after a video ad.
class SkipGenerationWithAdModule : public ASkipGenerationModule {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithAdModule>& type);
    std::string UniqueID() const override { return "SkipCurrencyGenerationForAd"; }
    void TrySkipNow() override;

protected:
    ASkipGenerationData& InitializeData(BuildingDefinition& building) override { return building.GetOrCreateDataModule<SkipGenerationWithAdData>(); }
};

// Finishes the portion for a price that depends on the remaining time, but is never below the portion's worth.
class SkipGenerationWithCurrencyModule : public ASkipGenerationModule {
public:
    static void Describe(Engine::TypeBuilder<SkipGenerationWithCurrencyModule>& type);
    std::string UniqueID() const override { return "SkipCurrencyGenerationForCurrency"; }
    CurrencyAmount FinishNowForCurrencyAmount() const;
    void TrySkipNow() override { ProcessTrySkipNow(); }

protected:
    ASkipGenerationData& InitializeData(BuildingDefinition& building) override {
        return building.GetOrCreateDataModule<SkipGenerationWithCurrency>();
    }

private:
    Engine::Task<> ProcessTrySkipNow();

    Engine::Ref<Orvo::Currencies::CurrencyDefinitionInt> _finishNowCurrencyDefinition;
    Orvo::DataStructures::UTimeSpan _timePerOneCurrency = std::chrono::minutes(30);
};

}  // namespace Entities::Buildings
