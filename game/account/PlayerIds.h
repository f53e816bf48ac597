#pragma once

#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/startup/UserIdView.h"

namespace Entities::Authentication {

using StringVariable = Orvo::DataStructures::AVariable<std::string>;

// Provides the player's ID from a variable that the account writes.
class VariableUserIdProvider : public Orvo::Core::AService<Orvo::UserIdentification::IOrvoUserIDProvider>,
                               public Orvo::UserIdentification::IOrvoUserIDProvider {
public:
    static void Describe(Engine::TypeBuilder<VariableUserIdProvider>& type);
    std::string GetOrvoUserID() const override;

private:
    Engine::Ref<StringVariable> _userIdVariable;
};

// Provides the player's ID in a game without accounts. The ID is generated once on each device.
class OfflineOrvoUserIDProvider : public Orvo::Core::AService<Orvo::UserIdentification::IOrvoUserIDProvider>,
                                  public Orvo::UserIdentification::IOrvoUserIDProvider {
public:
    static void Describe(Engine::TypeBuilder<OfflineOrvoUserIDProvider>& type);
    static std::string GenerateNewUserID();
    std::string GetOrvoUserID() const override { return _userIdVariable ? _userIdVariable->GetValue() : ""; }

protected:
    void OnCreate() override;

private:
    Engine::Ref<StringVariable> _userIdVariable;
};

// Shows the value of a string variable, such as the player's ID or name.
class VariablePlayerIdController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<VariablePlayerIdController>& type);

protected:
    void OnShow() override;

private:
    Engine::Ref<UserIdView> _view;
    Engine::Ref<StringVariable> _playerIdVariable;
};
class UserNameView : public VariablePlayerIdController {};

}  // namespace Entities::Authentication
