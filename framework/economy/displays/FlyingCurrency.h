#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"

namespace Orvo::Currencies {

// One piece of what flies to a counter.
class CurrencyChunk : public CurrencyDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyChunk>& type);
    void SetCurrency(ABaseCurrencyDefinition* currency) { SetCurrencyDefinition(currency); }
    void SetAmount(int amount);

private:
    Engine::Ref<Engine::Text> _text;
};

// From where which pieces set out, and to which counter.
struct CurrencyFlight {
    // A hundred pieces are a shower. What comes beside them is counted at once.
    static bool HasRoom(const Engine::StageObject& layer);
    // A piece bursts out of its place, then goes home. The update counts once it is there, or gone.
    void Send(const CurrencyUpdate& update, int amount, float delay, Engine::Action<> arrived) const;

    const Engine::StageObject& Template;
    Engine::Ref<ABaseCurrencyDefinition> Currency;
    Engine::Vector3 From;
    Engine::Transform& Target;
};

}  // namespace Orvo::Currencies
