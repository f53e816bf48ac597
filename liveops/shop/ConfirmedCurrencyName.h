#pragma once

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"

namespace Entities::Shop {

// Sets {CURRENCY} and {AMOUNT} of the text beside it: spending at least this amount of the currency must be confirmed.
class ConfirmedCurrencyName : public Engine::Component {
protected:
    void OnEnable() override;
    void OnDisable() override;

private:
    void Refresh() { ShowName(); }
    Engine::Task<> ShowName();
};

}  // namespace Entities::Shop
