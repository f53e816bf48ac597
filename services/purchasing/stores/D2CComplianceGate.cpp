/*
 * Decides whether a purchase may use the web shop. D2CStoreProvider returns the shop's store if
 * its rules allow it. D2CComplianceGate waits for the purchasing service, registers a check with
 * the shop, and removes it again when destroyed. The check tests sign-in, terms and age in this
 * order, and the first requirement that isn't met leaves the answer to its handler.
 */
#include "services/purchasing/stores/D2CComplianceGate.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "services/purchasing/IAPManager.h"

namespace Orvo::Purchasing {

using Core::AGame;

Engine::Task<Engine::Ref<IStoreController>> D2CStoreProvider::ResolveStoreAsync(std::stop_token) {
    if (!_rules.ShouldUse(WebShop::StoreName)) co_return nullptr;
    for (IStoreController* store : GetObject().GetComponents<IStoreController>()) {
        if (store->StoreName() == WebShop::StoreName) co_return store;
    }
    // Null means that no store component has the web shop's name, or, above, that the rules
    // decline it.
    co_return nullptr;
}

void D2CComplianceGate::OnCreate() {
    Component::OnCreate();
    AGame::WhenService<IPurchasingManager>().Then({this, &D2CComplianceGate::OnPurchasing});
}

void D2CComplianceGate::OnDestroy() {
    // _manager is null if the purchasing service never arrived or is not an IAPManager. No check
    // was set then.
    if (_manager) _manager->GetWebShop().SetD2CComplianceCheck(nullptr);
    Component::OnDestroy();
}

void D2CComplianceGate::OnPurchasing(IPurchasingManager& purchasing) {
    _manager = Engine::As<IAPManager>(&purchasing);
    if (!_manager) return;
    // The check holds a Ref instead of a plain pointer, so it can notice that the gate is gone. It
    // then throws and gives no answer, so an order is never approved without a gate.
    _manager->GetWebShop().SetD2CComplianceCheck([self = Engine::Ref<D2CComplianceGate>(this)](const StoreOrder& cart) {
        if (!self) throw std::runtime_error("The compliance gate was destroyed");
        return self->EvaluateComplianceAsync(cart);
    });
}

void D2CComplianceGate::LogDecision(const std::string& decision) const {
    if (_logDecisions && _manager) _manager->Log(Engine::LogLevel::Info, "[D2C][Compliance] " + decision);
}

bool D2CComplianceGate::IsSignedIn() const {
    auto* account = AGame::Service<Accounts::IPlayerAccount>();
    return account && !account->PlayerId().empty();
}

// Only a stored 1 counts as accepted. SetTermsAccepted writes 1 or 0.
bool D2CComplianceGate::HasAcceptedTerms() const { return Engine::Preferences::GetInt(_termsAcceptedPrefsKey) == 1; }

void D2CComplianceGate::SetTermsAccepted(bool accepted) {
    Engine::Preferences::SetInt(_termsAcceptedPrefsKey, accepted);
    Engine::Preferences::Save();
    LogDecision(fmt::format("terms acceptance set to {}", accepted ? "True" : "False"));
}

// Takes the cart by value because a coroutine can outlive the caller's reference while a handler
// waits.
Engine::Task<bool> D2CComplianceGate::EvaluateComplianceAsync(StoreOrder cart) {
    if (_requireSignedInAccount && !IsSignedIn()) {
        LogDecision("player is not signed in");
        co_return co_await HandleNotSignedInAsync(cart);
    }
    if (_requireTermsAccepted && !HasAcceptedTerms()) {
        LogDecision("D2C terms of sale not accepted");
        co_return co_await HandleTermsNotAcceptedAsync(cart);
    }
    if (_requireMinimumAge) {
        int required = GetRequiredAge(cart);
        std::optional<int> age = TryGetPlayerAge();
        if (!age) {
            LogDecision(fmt::format("player age is unknown (required {}+)", required));
            // If unknown ages are approved, the handler is not called at all.
            co_return _approveWhenAgeUnknown || co_await HandleAgeUnknownAsync(cart, required);
        }
        // The required age itself is enough: with 18 required, 18 passes and 17 goes to the
        // handler.
        if (*age < required) {
            LogDecision(fmt::format("player is {}, below the required {}", *age, required));
            co_return co_await HandleUnderageAsync(cart, *age, required);
        }
    }
    LogDecision("approved");
    co_return true;
}

void D2CStoreProvider::Describe(Engine::TypeBuilder<D2CStoreProvider>& type) { type.Field<&D2CStoreProvider::_rules>(); }
void D2CComplianceGate::Describe(Engine::TypeBuilder<D2CComplianceGate>& type) {
    using Self = D2CComplianceGate;
    type.Fields<&Self::_requireSignedInAccount, &Self::_requireTermsAccepted, &Self::_termsAcceptedPrefsKey, &Self::_requireMinimumAge>();
    type.Field<&Self::_minimumAge>().Between(0, 120);
    type.Fields<&Self::_approveWhenAgeUnknown, &Self::_logDecisions>();
    type.Check([](const Self& gate) -> std::string {
        // Compares the exact type of the object, so the settings are judged only for this class
        // itself.
        if (typeid(gate) != typeid(Self)) return "";  // a subclass can ask the player
        if (gate._requireTermsAccepted)
            return "Nobody can buy, because nothing asks the player to accept the terms. Set requireTermsAccepted to false.";
        // An unknown age blocks purchases only if an age is required and unknown ages are not
        // approved.
        bool needsAge = gate._requireMinimumAge && !gate._approveWhenAgeUnknown;
        return needsAge ? "Nobody can buy, because the player's age is unknown. Set requireMinimumAge to false, or approveWhenAgeUnknown to true."
                        : "";
    });
}

}  // namespace Orvo::Purchasing
