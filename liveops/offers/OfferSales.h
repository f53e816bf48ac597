#pragma once

#include "framework/core/game/Subscriptions.h"
#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "liveops/offers/IBaseOffer.h"
#include "liveops/offers/PricingData.h"

// Offers with a lower price or another look for a limited time.
namespace Orvo::UniversalOffers {

class OfferDefinitionProvider;

// Sells the same reward at another price. Subclasses define when the sale is on.
class ASaleVariant : public Engine::Tracked, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<ASaleVariant>& type);
    virtual bool IsOn() const = 0;
    // Returns one line for logs, such as "cheaper - Once (24.12.2026 - 27.12.2026)".
    virtual std::string GetSummary() const = 0;

    // The ID of the provider, "_" and the ID of the variant.
    const std::string& OfferID() const override { return _offerID; }
    const PricingData& Pricing() const override { return _pricing; }
    const PricingData* FullPricing() const override;
    bool IsAvailable() const override;
    bool IsStillForSale() const override;
    Rewards::Reward GenerateReward() const override;
    OfferVisualBundle VisualBundle() const override;
    Rewards::ClaimMetaData ClaimMetaData() const override;
    void CountPurchase(int count) override;

    // The following functions are for the provider.
    bool IsComplete() const { return !VariantID().empty() && _pricing.IsComplete(); }
    void SetProvider(OfferDefinitionProvider& provider);
    virtual void Enable() {}
    virtual void Disable() { _subscriptions.End(); }
    // Reports mistakes for ./play --check. path is the place of the sale in the data of the provider.
    virtual void FindMistakes(const std::string& path, const Engine::AssetReview& review) const;

protected:
    virtual std::string VariantID() const { return _variantID; }
    OfferDefinitionProvider* Provider() const { return _provider; }
    void OnStateChanged();

    Core::Subscriptions _subscriptions;

private:
    std::string _variantID;
    PricingData _pricing;                          // the price during the sale
    OfferVisualBundle _visual;                     // replaces the look of the offer; optional
    OfferDefinitionProvider* _provider = nullptr;  // the owner
    std::string _offerID;
};

// A sale that depends on the local clock. Its state is calculated on each call.
class ATimedSaleVariant : public ASaleVariant {
public:
    static void Describe(Engine::TypeBuilder<ATimedSaleVariant>& type);
    bool IsOn() const override;
    std::string DurationTimerID() const override { return OfferID() + "_Duration"; }
    void Enable() override;
    void Disable() override { _timer = nullptr; }

protected:
    struct Phase {
        bool IsOn = false;
        std::optional<DateTime> End;  // the time at which IsOn changes; nullopt if it never changes again
    };
    virtual Phase PhaseAt(const DateTime& now) const = 0;
    std::string Summary(std::string_view kind) const;

    DateTime Start() const { return _start; }
    DateTime End() const { return _end; }

private:
    DataStructures::UDateTime _start;  // the beginning of the sale, in local time
    DataStructures::UDateTime _end;    // the end of the sale, in local time
    std::shared_ptr<Timer::MomentTimer> _timer;
};

// A sale that takes place once, from its start to its end.
class OneTimeSaleVariant : public ATimedSaleVariant {
public:
    static void Describe(Engine::TypeBuilder<OneTimeSaleVariant>& type);
    std::string GetSummary() const override { return Summary("Once"); }

protected:
    Phase PhaseAt(const DateTime& now) const override;
};

// A sale that repeats between its start and its end. In each cycle, it is active for _duration, beginning with the start of the cycle.
class PeriodicSaleVariant : public ATimedSaleVariant {
public:
    static void Describe(Engine::TypeBuilder<PeriodicSaleVariant>& type);
    std::string GetSummary() const override { return Summary("Periodic"); }
    void FindMistakes(const std::string& path, const Engine::AssetReview& review) const override;

protected:
    Phase PhaseAt(const DateTime& now) const override;

private:
    DataStructures::UTimeSpan _duration = std::chrono::days(2);  // the length of each sale
    DataStructures::UTimeSpan _cooldown = std::chrono::days(7);  // the time from the start of one sale to the start of the next
};

// A sale that is active while its requirement is met. Without a requirement, it is always active.
class ConditionalSaleVariant : public ASaleVariant {
public:
    static void Describe(Engine::TypeBuilder<ConditionalSaleVariant>& type);
    bool IsOn() const override { return Conditions::ConditionExtensions::TryEvaluate(_requirement); }
    std::string GetSummary() const override;
    void Enable() override;

private:
    std::shared_ptr<Unlockables::IRequirement> _requirement;  // the sale is active while this is met
};

// Lets other features, such as a season, turn sales on and off. The state isn't saved, so features must set it again after each start.
class SaleTriggerDefinition : public Saving::SavedDefinition {
public:
    // The sale is on while at least one existing owner wants it. Returns false if the owner had already set the same state.
    bool Set(ABaseOfferDefinitionProvider& offerProvider, const Engine::Tracked& owner, bool isOn);
    bool IsSet(const ABaseOfferDefinitionProvider& offerProvider) const;
    Utils::SafeSignal<> StateChanged;

protected:
    void PlayModeStarted() override { _records.clear(); }

private:
    struct Record {
        Engine::ObjectId Provider, Owner;
        bool operator==(const Record&) const = default;
    };
    std::vector<Record> _records;
};

class SaleTriggerDefinitionsTranslator : public Saving::DefinitionsTranslator<SaleTriggerDefinition, SaleTriggerDefinitionsTranslator> {};

class TriggeredSaleOfferVariant : public ASaleVariant {
public:
    static void Describe(Engine::TypeBuilder<TriggeredSaleOfferVariant>& type);
    bool IsOn() const override;
    std::string GetSummary() const override { return VariantID() + " - Triggered"; }
    void Enable() override;

protected:
    std::string VariantID() const override { return _trigger ? _trigger->UniqueID() : ""; }

private:
    Engine::Ref<SaleTriggerDefinition> _trigger;  // the sale is active while a feature sets this trigger
};

}  // namespace Orvo::UniversalOffers
