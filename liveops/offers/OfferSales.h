#pragma once

#include "framework/core/time/UDateTime.h"
#include "framework/core/time/UTimeSpan.h"
#include "framework/scheduling/timers/MomentTimer.h"
#include "liveops/offers/IBaseOffer.h"

// Offers that cost less, or look different, for a while.
namespace Orvo::UniversalOffers {

class OfferDefinitionProvider;

// The same goods at another price. Each kind says when it is on.
class ASaleVariant : public Engine::Tracked, public IBaseOffer {
public:
    static void Describe(Engine::TypeBuilder<ASaleVariant>& type);
    virtual bool IsOn() const = 0;
    // In one line, for whoever looks after the shop: "cheaper - Once (24.12.2026 - 27.12.2026)".
    virtual std::string GetSummary() const = 0;

    // That of the provider, "_" and its own.
    const std::string& OfferID() const override { return _offerID; }
    const PricingData& Pricing() const override { return _pricing; }
    const PricingData* FullPricing() const override;
    bool IsAvailable() const override;
    bool StillStands() const override;
    Rewards::Reward GenerateReward() const override;
    OfferVisualBundle VisualBundle() const override;
    Rewards::ClaimMetaData ClaimMetaData() const override;
    void CountPurchase(int by) override;

    // These are the provider's.
    void SetProvider(OfferDefinitionProvider& provider);
    virtual void Enable() {}
    virtual void Disable() {}

protected:
    virtual std::string VariantID() const { return _variantID; }
    OfferDefinitionProvider* Provider() const { return _provider; }
    void OnStateChanged();

private:
    std::string _variantID;
    PricingData _pricing;
    OfferVisualBundle _visual;
    OfferDefinitionProvider* _provider = nullptr;  // which owns it
    std::string _offerID;
};

// On by the local clock, whose state is worked out anew whenever somebody asks.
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
        std::optional<DateTime> End;  // none when nothing follows
    };
    virtual Phase PhaseAt(const DateTime& now) const = 0;
    std::string Summary(std::string_view kind) const;

    DateTime Start() const { return _start; }
    DateTime End() const { return _end; }

private:
    DataStructures::UDateTime _start;
    DataStructures::UDateTime _end;
    std::shared_ptr<Timer::MomentTimer> _timer;
};

// From its start to its end.
class OneTimeSaleVariant : public ATimedSaleVariant {
public:
    std::string GetSummary() const override { return Summary("Once"); }

protected:
    Phase PhaseAt(const DateTime& now) const override;
};

// Within that time again and again: at the beginning of each cycle for its duration.
class PeriodicSaleVariant : public ATimedSaleVariant {
public:
    static void Describe(Engine::TypeBuilder<PeriodicSaleVariant>& type);
    std::string GetSummary() const override { return Summary("Periodic"); }

protected:
    Phase PhaseAt(const DateTime& now) const override;

private:
    DataStructures::UTimeSpan _duration = std::chrono::days(2);
    DataStructures::UTimeSpan _cooldown = std::chrono::days(7);
};

// While its requirement is met; without one always.
class ConditionalSaleVariant : public ASaleVariant {
public:
    static void Describe(Engine::TypeBuilder<ConditionalSaleVariant>& type);
    bool IsOn() const override { return Conditions::ConditionExtensions::TryEvaluate(_requirement); }
    std::string GetSummary() const override;
    void Enable() override;
    void Disable() override;

private:
    std::shared_ptr<Unlockables::IRequirement> _requirement;
};

// By it other features, such as a season, switch sales on and off. They forget it when the game ends, and so does it.
class SaleTriggerDefinition : public Data::AUniqueDefinition {
public:
    // A sale is on while anybody wants it. Whoever is gone wants nothing any more. False when he wanted just that before.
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

class TriggeredSaleOfferVariant : public ASaleVariant {
public:
    static void Describe(Engine::TypeBuilder<TriggeredSaleOfferVariant>& type);
    bool IsOn() const override;
    std::string GetSummary() const override { return VariantID() + " - Triggered"; }
    void Enable() override;
    void Disable() override;

protected:
    std::string VariantID() const override { return _trigger ? _trigger->UniqueID() : ""; }

private:
    Engine::Ref<SaleTriggerDefinition> _trigger;
};

}  // namespace Orvo::UniversalOffers
