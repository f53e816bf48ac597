#pragma once

#include "framework/economy/displays/CurrencyDisplays.h"

namespace Orvo::Currencies {

// Lets a counter be heard: each currency has a sound for more and one for less of it.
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
