#pragma once

#include "framework/core/game/IOrvoUserIDProvider.h"
#include "framework/saving/variables/AVariable.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/startup/UserIdView.h"

namespace Entities::Authentication {

using StringVariable = Orvo::DataStructures::AVariable<std::string>;

// By which ID the rest of the game knows the player: that in a variable, which the account writes.
class VariableUserIdProvider : public Orvo::Core::AService<Orvo::UserIdentification::IOrvoUserIDProvider>,
                               public Orvo::UserIdentification::IOrvoUserIDProvider {
public:
    static void Describe(Engine::TypeBuilder<VariableUserIdProvider>& type);
    std::string GetOrvoUserID() const override;

private:
    Engine::Ref<StringVariable> _userIdVariable;
};

// For a game without accounts: one that this device makes up once.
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

// Shows there what a variable holds: the player's ID, or his name.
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
