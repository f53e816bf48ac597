#pragma once

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"

namespace Entities::Shop {

// Gives the text beside it the {CURRENCY} of which nobody spends that {AMOUNT} without being asked.
class ConfirmedCurrencyName : public Engine::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Refresh() { ShowName(); }
    Engine::Task<> ShowName();
};

}  // namespace Entities::Shop
