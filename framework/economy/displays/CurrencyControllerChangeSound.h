#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"

namespace Orvo::Currencies {

// Plays the currency's sound when its counter rises or falls.
class CurrencyControllerChangeSound : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CurrencyControllerChangeSound>& type);

protected:
    void OnCreate() override;
    virtual void PlaySound(const std::string& sound);

private:
    void OnChange(const CurrencyChange& change);

    Engine::Ref<CurrencyController> _currencyController;
};

}  // namespace Orvo::Currencies
