#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AServiceManager.h"
#include "services/account/IPlayerAccount.h"

namespace Orvo::Accounts {

// An account on this device alone, where there is no server to sign in to.
class LocalPlayerAccount : public Core::AServiceManager<IPlayerAccount>, public IPlayerAccount {
public:
    static void Describe(Engine::TypeBuilder<LocalPlayerAccount>& type);
    // Also the one under which the local cloud keeps his things.
    static std::string LocalId();

    std::string PlayerId() const override { return LocalId(); }
    std::string PlayerName() const override;
    std::string FallBackUserName() const override { return "Player"; }
    bool HasChangedName() const override;
    Engine::Task<bool> ChangePlayerName(std::string name) override;
    Engine::Signal<const std::string&>& NameChangedSignal() override { return _nameChanged; }

private:
    Utils::SafeSignal<const std::string&> _nameChanged;
};

}  // namespace Orvo::Accounts
