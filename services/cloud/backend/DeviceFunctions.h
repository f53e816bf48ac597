#pragma once

#include "services/cloud/backend/DeviceWorld.h"

namespace Orvo::EngineGameServices {

// The functions of DeviceBackend, which the game calls by name. backend/functions.js contains the same functions for the server.
class DeviceFunctions {
public:
    struct Caller {
        std::string PlayerId;
        std::string AccessTokenHash;
    };
    DeviceFunctions(DeviceWorld& world, Caller caller, const DateTime& now, const BoardCycles* boards, const PromoCodeConfig* codes)
        : _world(world), _playerId(std::move(caller.PlayerId)), _accessTokenHash(std::move(caller.AccessTokenHash)), _now(now), _boards(boards),
          _codes(codes) {}
    static bool OnlyReads(const std::string& function);
    Engine::Json Call(const std::string& function, const Engine::Json& arguments);

private:
    struct Function {
        Engine::Json (DeviceFunctions::*Run)(const Engine::Json&);
        bool OnlyReads;
    };
    static const std::map<std::string, Function>& All();

    DevicePlayer& CallingPlayer() { return _world.Player(_playerId); }

    std::string CallingDevice();
    void SignOutOtherDevices() { _world.SignOutOtherDevices(CallingPlayer(), CallingDevice(), BackendError::SignedOut, _now); }
    // Throws unless the request has the current password, or the account has no name.
    void RequirePassword(const Engine::Json& arguments);
    void RemoveIdentity(DevicePlayer& player, const std::string& provider);

    Engine::Json GetPlayer(const Engine::Json&);
    Engine::Json Rename(const Engine::Json& arguments);
    Engine::Json Link(const Engine::Json& arguments);
    Engine::Json Unlink(const Engine::Json& arguments);
    Engine::Json DeletePlayer(const Engine::Json& arguments);
    Engine::Json GetNotifications(const Engine::Json&);

    Engine::Json Save(const Engine::Json& arguments);
    Engine::Json FindItems(const Engine::Json& arguments);
    Engine::Json FindItemsOf(const Engine::Json& arguments);
    Engine::Json ItemsIn(DevicePlayer& player, const Engine::Json& arguments) const;
    Engine::Json DeleteItem(const Engine::Json& arguments);

    bool HasGrant(const std::string& id) { return std::ranges::count(CallingPlayer().Grants, id, &DeviceGrant::Id) > 0; }
    void AddGrant(const std::string& id, const std::string& text);
    Engine::Json ExchangeGrants(const Engine::Json& arguments);

    // Checks whether the player can redeem the code. Returns the result as a number, and the code's data if the code is valid.
    std::pair<int, Engine::Json> FindError(const std::string& text);
    Engine::Json ValidateCode(const Engine::Json& arguments);
    Engine::Json ClaimCode(const Engine::Json& arguments);

    int DaysOf(const Engine::Json& arguments) const;
    bool IsPossible(const std::string& board, double score, const DateTime& start);
    bool IsNewcomer(const std::string& player, const std::string& board) const;  // other players don't see the player's scores on this board yet
    Engine::Json AddScore(const Engine::Json& arguments);
    Engine::Json FindScores(const Engine::Json& arguments);
    Engine::Json FindCycles(const Engine::Json& arguments);

    DeviceWorld& _world;
    std::string _playerId, _accessTokenHash;
    DateTime _now;
    const BoardCycles* _boards;
    const PromoCodeConfig* _codes;
};

}  // namespace Orvo::EngineGameServices
