#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"

namespace Orvo::Accounts {

// Others see it among theirs: nothing in it may turn their texts around, and there must be something to see. # stands before the number that tells
// namesakes apart.
bool IsFitName(const std::string& name);

// The player as other players know him. There is one from the boot on, whether or not he has ever signed in.
class IPlayerAccount : public Core::IService {
public:
    virtual std::string PlayerId() const = 0;
    // The one that he goes by, or the one that he was given.
    virtual std::string PlayerName() const = 0;
    // With the number that tells him from others of that name, such as "Ann#0042".
    virtual std::string PlayerFullName() const { return PlayerName(); }
    virtual std::string FallBackUserName() const = 0;
    virtual bool HasChangedName() const = 0;
    // False, with a word in the log, when the account refuses.
    virtual Engine::Task<bool> ChangePlayerName(std::string name) = 0;
    virtual Engine::Signal<const std::string&>& NameChangedSignal() = 0;
    // Only then he can sign in on another device.
    virtual bool IsLinkedToAnyPlatform() const { return false; }
    // Another player is about to come in his place. What he gets now may go with his save.
    virtual bool IsLeaving() const { return false; }
    // Empty when he has signed out.
    virtual Engine::Signal<const std::string&>& PlayerIdChanged() {
        static Engine::Signal<const std::string&> never;
        return never;
    }
};

}  // namespace Orvo::Accounts
