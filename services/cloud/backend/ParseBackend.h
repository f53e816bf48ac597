#pragma once

#include "services/cloud/backend/ABackend.h"

namespace Orvo::EngineGameServices {

// A Parse Server with the functions of backend/. It decides what each player may read and write. The game only knows the player's own
// tokens.
class ParseBackend : public ABackend {
public:
    // Sets the URL, such as "https://example.org/parse". Http is only allowed on this machine.
    void SetUrl(std::string url);
    bool OwnsAddress(std::string_view url) const override { return url.starts_with(_url + "/"); }
    bool IsAnswering() const override;

    Engine::Task<> Initialize(std::string environment) override;
    Engine::Task<std::map<std::string, std::string>> GetConfig() override;

protected:
    Engine::Task<Session> RequestSession(std::string sessionToken, bool createAccount) override;
    Engine::Task<Session> RequestSession(PlatformProof proof, std::string sessionToken, bool createAccount) override;
    Engine::Task<> RequestEnd(std::string accessToken) override;
    Engine::Task<std::string> RequestCall(std::string function, Engine::Json arguments) override;

private:
    // Sends a request, and returns the parsed answer. With a token, the request is made as that player.
    Engine::Task<Engine::Json> Send(std::string verb, std::string path, Engine::Json body, std::string accessToken = "");
    static Session ReadSession(const Engine::Json& user);

    std::string _url;
};

}  // namespace Orvo::EngineGameServices
