#pragma once

#include <optional>

#include "framework/stats/conditions/ActivationRules.h"
#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::DataStructures {
template <class T>
class AVariable;
}

namespace Orvo::Unlockables {

using Conditions::BoolActivationRule;
using Conditions::ComparisonActivationRule;
using Conditions::ListConditionMatchType;

// The base of requirements that notify listeners of changes. RegisterListeners must start to observe everything that can change the result.
// UnregisterListeners must stop observing it.
class ARequirement : public IRequirement {
public:
    Engine::Signal<>& StateChangedSignal() override { return _stateChangedSignal; }
    void RegisterListeners() override {}
    void UnregisterListeners() override { _sources.End(); }

protected:
    void DispatchStateChanged() { _stateChangedSignal.Dispatch(); }
    template <class... Args>
    void ListenTo(Engine::Signal<Args...>& signal) {
        _sources.Listen(signal, {this, [this](const auto&...) { DispatchStateChanged(); }});
    }
    template <class T>
    void ListenTo(DataStructures::AVariable<T>& variable) {
        Engine::Action<DataStructures::AVariable<T>&> listener(this, [this](DataStructures::AVariable<T>&) { DispatchStateChanged(); });
        variable.OnChangedEvent.Add(listener);
        _sources.EndWith([variable = Engine::Ref(&variable), listener] {
            if (variable) variable->OnChangedEvent.Remove(listener);
        });
    }
    template <class TEvent>
    void ListenToEvent() {
        _sources.ListenToEvent<TEvent>({this, [this](const TEvent&) { DispatchStateChanged(); }});
    }
    // Calls callback once the service T is registered, or immediately if it already is. If the service is registered later, also notifies the
    // followers of a change, because the service can affect the result.
    template <Core::ServiceKey T>
    void WhenService(std::function<void(T&)> callback = [](T&) {}) {
        bool isRegistered = Core::AGame::IsServiceRegistered<T>();
        _sources.WhenService<T>({this, [this, isRegistered, callback](T& service) {
                                     callback(service);
                                     if (!isRegistered) DispatchStateChanged();
                                 }});
    }

    Core::Subscriptions _sources;

private:
    Engine::Signal<> _stateChangedSignal;
};

// The base of requirements that compare a bool with the value that designers expect:
//
//     void VipRequirement::RegisterListeners() { ListenTo(vip.Changed); }
//     bool VipRequirement::GetValue() const { return vip.IsActive(); }
class ABoolRequirement : public ARequirement {
public:
    static void Describe(Engine::TypeBuilder<ABoolRequirement>& type);
    RequirementState EvaluateState() const override { return RequirementState::Of(GetValue() == (_activationRule == BoolActivationRule::IsTrue)); }

protected:
    virtual bool GetValue() const = 0;

    BoolActivationRule _activationRule = BoolActivationRule::IsTrue;  // IsFalse inverts the result
};

// The base of requirements about a service, which can be registered later. Changed is the signal that the service sends when the result may change.
//
//     class ShopUnlockedRequirement : public AServiceRequirement<ShopManager, &ShopManager::UnlockedSignal> {
//         bool IsMet(const ShopManager& shop) const override { return shop.IsUnlocked(); }
template <class TService, auto Changed>
class AServiceRequirement : public ABoolRequirement {
public:
    void RegisterListeners() override {
        WhenService<TService>([this](TService& service) { ListenTo(service.*Changed); });
    }

protected:
    virtual bool IsMet(const TService& service) const = 0;
    bool GetValue() const override {
        auto* service = Core::AGame::Service<TService>();
        return service && IsMet(*service);
    }
};

// Compares the current value of something in the game with the activation value, for example "current value >= activation value". Not met while the
// current value isn't available.
template <class T>
class AComparingRequirement : public ARequirement {
public:
    static void Describe(Engine::TypeBuilder<AComparingRequirement>& type) {
        type.template Field<&AComparingRequirement::_activationRule>();
        type.Saved("_ActivationRule", &AComparingRequirement::_activationRule);
    }
    RequirementState EvaluateState() const override {
        std::optional<T> value = TryGetValue();
        if (!value) return {};
        bool isMet = Conditions::ComparisonActivationRuleExtension::Allows(_activationRule, Compare(*value, ActivationValue()));
        return {isMet, GetRequirementProgress(isMet)};
    }
    ComparisonActivationRule ActivationRule() const { return _activationRule; }
    virtual T ActivationValue() const = 0;

protected:
    virtual std::optional<T> TryGetValue() const = 0;
    // Override this function to compare values in another order than that of their type.
    virtual std::partial_ordering Compare(const T& value, const T& activationValue) const { return value <=> activationValue; }
    virtual float GetRequirementProgress(bool isMet) const { return RequirementState::Of(isMet).progress; }

    ComparisonActivationRule _activationRule = ComparisonActivationRule::GreaterOrEqualsTo;
};

template <class T>
class AConstComparingRequirement : public AComparingRequirement<T> {
public:
    static void Describe(Engine::TypeBuilder<AConstComparingRequirement>& type) {
        type.template Base<AComparingRequirement<T>>();
        type.template Field<&AConstComparingRequirement::_activationVal>();
        type.Saved("_ActivationVal", &AConstComparingRequirement::_activationVal);
    }
    T ActivationValue() const override { return _activationVal; }

protected:
    T _activationVal{};
};

using AIntRequirement = AConstComparingRequirement<int>;

}  // namespace Orvo::Unlockables
