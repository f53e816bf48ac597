/*
 * Supplies the player's ID and shows it on screen. One provider only reads a variable that is
 * filled elsewhere. The other takes its ID from the preferences, or generates one if there is
 * none, and copies it into its variable in OnCreate, so GetOrvoUserID depends on that step. The
 * view controller reads a string variable when it is shown and hands the text to its view.
 */
#include <random>

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/core/text/Debug.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/common/UserIdView.h"

namespace Entities::Authentication {

namespace Preferences = Engine::Preferences;

using StringVariable = Orvo::DataStructures::AVariable<std::string>;

// Provides the player's ID from a variable that the account manager writes.
class VariableUserIdProvider : public Orvo::Core::AService<Orvo::UserIdentification::IOrvoUserIDProvider>,
                               public Orvo::UserIdentification::IOrvoUserIDProvider {
public:
    static void Describe(Engine::TypeBuilder<VariableUserIdProvider>& type) { type.Field<&VariableUserIdProvider::_userIdVariable>(); }
    // Without an assigned variable, the ID is empty and an error is logged, so an empty result
    // doesn't identify a player.
    std::string GetOrvoUserID() const override {
        if (_userIdVariable) return _userIdVariable->GetValue();
        Debug::LogError("User id variable missing", this);
        return "";
    }

private:
    Engine::Ref<StringVariable> _userIdVariable;
};

// Provides the player's ID in a game without accounts. The ID is generated once on each device.
class OfflineOrvoUserIDProvider : public Orvo::Core::AService<Orvo::UserIdentification::IOrvoUserIDProvider>,
                                  public Orvo::UserIdentification::IOrvoUserIDProvider {
public:
    static void Describe(Engine::TypeBuilder<OfflineOrvoUserIDProvider>& type) { type.Field<&OfflineOrvoUserIDProvider::_userIdVariable>(); }
    static std::string GenerateNewUserID() {
        std::random_device random;
        // Four random 32-bit numbers become a version 4 UUID. The digit 4 is the version, and
        // 0x8000 plus 14 random bits gives the variant, 8000 to bfff. For example, b = 0x12345678
        // yields "1234-4678" in the middle.
        unsigned a = random(), b = random(), c = random(), d = random();
        return fmt::format("{:08x}-{:04x}-4{:03x}-{:04x}-{:04x}{:08x}", a, b >> 16, b & 0xfff, 0x8000 | (c >> 18), c & 0xffff, d);
    }
    std::string GetOrvoUserID() const override { return _userIdVariable ? _userIdVariable->GetValue() : ""; }

protected:
    void OnCreate() override {
        constexpr const char* key = "OrvoUserID";
        AService::OnCreate();
        std::string id = Preferences::GetString(key);
        // An ID of nothing but whitespace counts as missing, like an empty one. Other text is kept
        // without a check of its format.
        if (id.find_first_not_of(" \t\r\n") == id.npos) {
            id = GenerateNewUserID();
            Preferences::SetString(key, id);
            Preferences::Save();
        }
        // Runs on each start, not only after generating, because the preferences hold the lasting
        // ID and the variable just receives a copy.
        if (_userIdVariable) _userIdVariable->SetValue(id);
    }

private:
    Engine::Ref<StringVariable> _userIdVariable;
};

// Shows the value of a string variable, such as the player's ID or name.
class VariablePlayerIdController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VariablePlayerIdController>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&VariablePlayerIdController::_view, &VariablePlayerIdController::_playerIdVariable>();
    }

protected:
    // Reads the value once per showing. A later change of the variable appears only when OnShow
    // runs again.
    void OnShow() override {
        if (_view && _playerIdVariable) _view->SetId(_playerIdVariable->GetValue());
    }

private:
    Engine::Ref<UserIdView> _view;
    Engine::Ref<StringVariable> _playerIdVariable;
};

class UserNameView : public VariablePlayerIdController {};

static const Engine::Described<UserNameView> described;

}  // namespace Entities::Authentication
