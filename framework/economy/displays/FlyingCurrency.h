#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"

namespace Orvo::Currencies {

// A piece of a currency that flies to its counter.
class CurrencyChunk : public CurrencyDefinitionDisplay {
public:
    static void Describe(Engine::TypeBuilder<CurrencyChunk>& type);
    void SetCurrency(ABaseCurrencyDefinition* currency) { SetCurrencyDefinition(currency); }
    void SetAmount(int amount);

private:
    Engine::Ref<Engine::Text> _text;
};

// Animates pieces of a currency from a position to a counter.
struct CurrencyFlight {
    // Returns false if about a hundred pieces are already in flight. Further gains are then counted without an animation.
    static bool HasRoom(const Engine::StageObject& layer);
    // Creates a piece that bursts out of From and then flies to Target. The update is applied when the piece arrives or is destroyed.
    void Send(const CurrencyUpdate& update, int amount, float delay, Engine::Action<> arrived) const;

    const Engine::StageObject& Template;
    Engine::Ref<ABaseCurrencyDefinition> Currency;
    Engine::Vector3 From;
    Engine::Transform& Target;
};

}  // namespace Orvo::Currencies
