#pragma once

#include <gtest/gtest.h>
#include <unistd.h>

#include <nlohmann/json.hpp>
#include <thread>

#include "engine/Application.h"
#include "engine/Time.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Paths.h"
#include "engine/objects/Instantiate.h"
#include "framework/core/game/DefaultGame.h"
#include "framework/core/text/StringHelper.h"
#include "services/account/IPlayerAccount.h"
#include "services/cloud/backend/DeviceBackend.h"
#include "services/cloud/backend/ParseBackend.h"
#include "services/web/Http.h"

namespace Orvo::EngineGameServices {

// Simulates the sender's address, as a proxy in front of the server reports it.
inline std::string From(const std::string& address) { return "X-Forwarded-For: " + address; }

// Tests what all backends have in common, with the device's backend and with the server in TEST_BACKEND:
//
//     tools/backend --content services/cloud/tests/content
//
// Each profile simulates a separate device. Two devices are signed in, each as a player without a name.
class Backend : public testing::TestWithParam<const char*> {
protected:
    Backend() {
        std::filesystem::remove_all(folder);
        Engine::Paths::SetPersistentData(folder);
        Engine::Content::Open("services/cloud/tests/content");
        Engine::StageObject::Create("Game").AddComponent<Core::DefaultGame>();
    }
    ~Backend() override {
        Engine::Content::Open("content");
        Engine::Paths::SetPersistentData({});
    }
    static std::string Url() { return std::string(GetParam()) == "server" ? std::getenv("TEST_BACKEND") : ""; }
    void SetUp() override {
        if (std::string(GetParam()) == "server" && !std::getenv("TEST_BACKEND")) GTEST_SKIP() << "TEST_BACKEND names no server";
        phone = &Device("phone");
        tablet = &Device("tablet");
        for (ABackend* device : {phone, tablet}) Get(device->SignInAnonymously({}));
    }

    ABackend& Device(const std::string& profile) {
        ABackend* backend;
        if (Url().empty()) {
            backend = Engine::Instantiate(*Engine::Assets::Load<Engine::StageObject>("device")).GetComponent<DeviceBackend>();
        } else {
            Engine::Time::UseSystemClocks();  // uses the real time, like the server
            auto& server = Engine::StageObject::Create(profile).AddComponent<ParseBackend>();
            server.SetUrl(Url());
            backend = &server;
        }
        backend->SwitchProfile(profile);
        Get(backend->Initialize("production"));
        return *backend;
    }
    template <class T>
    T Get(Engine::Task<T> task) {
        auto end = std::chrono::steady_clock::now() + std::chrono::minutes(3);
        while (!task.IsDone() && std::chrono::steady_clock::now() < end) {
            application.Frame(0.1);
            if (!Url().empty()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return task.Result();
    }
    // Returns the error code of a refused request, or 0 if it succeeded.
    template <class T>
    int Refused(Engine::Task<T> task) {
        try {
            Get(task);
            return 0;
        } catch (const RequestFailedError& error) {
            return error.ErrorCode;
        }
    }
    // Signs in with the stored session token, as the next start of the game would. Returns the error code, or 0.
    int Return(ABackend& backend) {
        backend.SignOut();
        return Refused(backend.SignInAnonymously({.CreateAccount = false}));
    }
    Engine::Json Call(ABackend& backend, std::string function, Engine::Json arguments) {
        return Engine::Json::parse(Get(backend.Call(std::move(function), std::move(arguments))));
    }
    // Sends a request like a program other than the game could.
    static Engine::Task<Utils::HttpAnswer> Send(std::string path, Engine::Json body, std::vector<std::string> headers = {},
                                                std::string verb = "POST") {
        headers.insert(headers.end(), {"X-Parse-Application-Id: hexwatch", "Content-Type: application/json"});
        return Utils::SendHttp(
            {.Url = Url() + path, .Verb = std::move(verb), .Headers = std::move(headers), .Body = body.is_null() ? "" : body.dump()});
    }
    // Returns a name and a password to sign in with. The name isn't used yet, even if other tests have used the same server.
    PlatformProof Password(std::string secret = "open sesame") { return {PlatformProof::NameAndPassword, name, std::move(secret)}; }

    std::filesystem::path folder = testing::TempDir() + "backend-" + std::to_string(getpid());
    Engine::Application application;
    std::string name = Accounts::NormalizedName(Utils::StringHelper::GetGloballyUniqueID(16));  // the server's tables contain this form
    ABackend* phone = nullptr;
    ABackend* tablet = nullptr;
};

// Tests the requests that need the master key.
class BackendWithMasterKey : public Backend {
protected:
    void SetUp() override {
        Backend::SetUp();
        if (!std::getenv("TEST_BACKEND_KEY")) GTEST_SKIP() << "TEST_BACKEND_KEY has no master key";
    }
    Engine::Task<Engine::Json> Ask(std::string verb, std::string path, Engine::Json body) {
        std::string key = fmt::format("X-Parse-Master-Key: {}", std::getenv("TEST_BACKEND_KEY"));
        auto answer = co_await Send(std::move(path), std::move(body), {std::move(key)}, std::move(verb));
        if (!answer.IsSuccess()) throw std::runtime_error(answer.Text + answer.Error);
        co_return Engine::Json::parse(answer.Text);
    }
    void Keep(const std::string& className, Engine::Json object) { Get(Ask("POST", "/classes/" + className, std::move(object))); }
    void Ban(const std::string& player) { Keep("Notification", {{"player", player}, {"type", BackendNotification::Ban}, {"message", "No!"}}); }
    // Runs a command with access to the database, as described in docs/backend.md. The test's server runs its own database.
    int Run(const std::string& command) {
        std::string port = std::to_string(std::stoi(Url().substr(Url().rfind(':') + 1)) + 1);
        std::string location = "PGPASSWORD=$TEST_BACKEND_PASSWORD PGHOST=127.0.0.1 PGUSER=hexwatch PGPORT=" + port;
        return std::system((location + " " + command).c_str());
    }
    void Sql(const std::string& text) { ASSERT_EQ(Run(fmt::format("psql -qX -v ON_ERROR_STOP=1 -d hexwatch -c '{}'", text)), 0) << text; }
    // Creates a player at this address, and returns the headers for further requests.
    std::vector<std::string> JoinAt(const std::string& address) {
        std::string secret = Utils::StringHelper::GetGloballyUniqueID(16) + std::string(16, 'x');
        auto answer = Get(
            Send("/users", {{"authData", {{"anonymous", {{"id", secret}}}}}}, {From(address), R"(X-Parse-Cloud-Context: {"createAccount": true})"}));
        return {From(address), "X-Parse-Session-Token: " + Engine::Json::parse(answer.Text).at("sessionToken").get<std::string>()};
    }
    // Counts with a condition that is always true, because without one the database only returns an estimate.
    int CountPlayers() { return Get(Ask("GET", "/users?count=1&limit=0&where=%7B%22createdAt%22:%7B%22$exists%22:true%7D%7D", {})).at("count"); }
};

}  // namespace Orvo::EngineGameServices
