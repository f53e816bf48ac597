#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"

namespace Orvo::Accounts {

// Returns whether other players may see this name. It needs a visible character, and must not contain control characters or change the
// direction of text. "#" is reserved for the number that distinguishes players of the same name.
bool IsValidName(const std::string& name);
// Converts a name to the form in which names are compared: in lower case, without surrounding spaces, and with one code for each letter. So a
// player can sign in to the account "Bob" with "bob ".
std::string NormalizedName(const std::string& name);

// The player's public identity. It is available from the boot on, even if the player has never signed in.
class IPlayerAccount : public Core::IService {
public:
    virtual std::string PlayerId() const = 0;
    // Returns the chosen name, or a generated one if the player hasn't chosen any.
    virtual std::string PlayerName() const = 0;
    // Returns the name with the number that distinguishes players of the same name, such as "Ann#0042".
    virtual std::string PlayerFullName() const { return PlayerName(); }
    virtual std::string FallBackUserName() const = 0;
    virtual bool HasChangedName() const = 0;
    // Changes the player's name. If the backend refuses the new name, logs an error and returns false.
    virtual Engine::Task<bool> ChangePlayerName(std::string name) = 0;
    virtual Engine::Signal<const std::string&>& NameChangedSignal() = 0;
    // Returns whether the player can sign in on another device.
    virtual bool IsLinkedToAnyPlatform() const { return false; }
    // Returns true while the player switches to another account. Anything granted now may be lost with the old save.
    virtual bool IsLeaving() const { return false; }
    // Dispatched with the new player's ID when a player signs in, and with an empty ID when the player signs out.
    virtual Engine::Signal<const std::string&>& PlayerIdChanged() {
        static Engine::Signal<const std::string&> never;
        return never;
    }
};

}  // namespace Orvo::Accounts
