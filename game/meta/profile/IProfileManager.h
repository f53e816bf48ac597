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

// What the player is called.
class IProfileManager : public Orvo::Core::IService {
public:
    // Tells the account, once the name is paid for. What was paid comes back when that refuses.
    virtual Engine::Task<NameChangeResult> TryChangeName(std::string newName) = 0;
    virtual const std::string& GetName() const = 0;
    bool HasChosenName() const;
    // In his own language, who has chosen none is a player, too.
    std::string ShownName() const;
    virtual Engine::Signal<>& OnNameChanged() = 0;
    virtual int NameChangeCount() const = 0;
    virtual bool IsNameChangeFree() const = 0;
    // Takes the price and books the name in one go: it reaches the account after a restart, too. Where there is too little money it shows where to
    // get more. False also while another name is on its way.
    virtual bool TrySpendNameChangeCost(const std::string& newName) = 0;
    virtual const Orvo::Currencies::CurrencyAmount& NameChangeCost() const = 0;
};

}  // namespace Entities::Profile
