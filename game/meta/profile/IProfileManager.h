#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"
#include "framework/economy/currencies/CurrencyAmount.h"

namespace Entities::Profile {

struct NameChangeResult {
    bool Success = false;
    std::string ResultingName;
};

// Manages the player's name.
class IProfileManager : public Orvo::Core::IService {
public:
    // Sends the name to the backend. Call TrySpendNameChangeCost first. If the backend refuses the name, refunds the price.
    virtual Engine::Task<NameChangeResult> TryChangeName(std::string newName) = 0;
    virtual const std::string& GetName() const = 0;
    bool HasChosenName() const;
    // Returns the player's chosen name, or a localized default name if none was chosen.
    std::string ShownName() const;
    virtual Engine::Signal<>& OnNameChanged() = 0;
    virtual int NameChangeCount() const = 0;
    virtual bool IsNameChangeFree() const = 0;
    // Takes the price and saves the new name in one step, so that it is sent even if the game restarts. If the player can't pay, opens the shop and
    // returns false. Also returns false while another name is being sent.
    virtual bool TrySpendNameChangeCost(const std::string& newName) = 0;
    virtual const Orvo::Currencies::CurrencyAmount& NameChangeCost() const = 0;
};

}  // namespace Entities::Profile
