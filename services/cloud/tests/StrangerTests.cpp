#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/socket.h>

#include <deque>
#include <random>

#include "engine/tests/Patience.h"
#include "framework/core/files/CompressionExtensions.h"
#include "services/cloud/tests/BackendTest.h"

namespace Orvo::EngineGameServices {
namespace {

using std::chrono::steady_clock;
using testing::AnyOf;
using testing::HasSubstr;

// Tests that a stranger can neither stop the server nor lock other players out.
class BackendStranger : public BackendWithMasterKey {
protected:
    // A connection from another address than that of the tests' other requests.
    class Line {
    public:
        explicit Line(const std::string& text) {
            timeval soon{.tv_sec = 20};
            int little = 4096, packet = 1400;  // as on the internet. By default, a packet to the same machine is larger than the buffer
            setsockopt(_socket, SOL_SOCKET, SO_RCVTIMEO, &soon, sizeof soon);
            setsockopt(_socket, SOL_SOCKET, SO_RCVBUF, &little, sizeof little);
            setsockopt(_socket, IPPROTO_TCP, TCP_MAXSEG, &packet, sizeof packet);
            sockaddr_in clientAddress = Place("127.0.0.2", 0), server = Place("127.0.0.1", std::stoi(Url().substr(Url().rfind(':') + 1)));
            bind(_socket, reinterpret_cast<sockaddr*>(&clientAddress), sizeof clientAddress);
            connect(_socket, reinterpret_cast<sockaddr*>(&server), sizeof server);
            Send(text);
        }
        ~Line() { close(_socket); }
        Line(const Line&) = delete;

        void Send(const std::string& text) { send(_socket, text.data(), text.size(), MSG_NOSIGNAL); }
        // Waits for an answer for a second at most.
        bool IsAnswered() {
            pollfd answer{.fd = _socket, .events = POLLIN, .revents = 0};
            return poll(&answer, 1, 1000) > 0;
        }
        // Waits until the server ends the connection, for 40 seconds at most. Reads nothing.
        bool IsEnded() {
            pollfd end{.fd = _socket, .events = 0, .revents = 0};
            return poll(&end, 1, 40'000) > 0;
        }
        // Reads until the server closes the connection, or sends nothing for 20 seconds.
        std::string Read() {
            std::string text;
            char part[16384];
            ssize_t size;
            while ((size = recv(_socket, part, sizeof part, 0)) > 0) text.append(part, static_cast<std::size_t>(size));
            isClosed = size == 0 || errno != EAGAIN;
            return text;
        }
        bool isClosed = false;

    private:
        static sockaddr_in Place(const char* address, int port) {
            return {.sin_family = AF_INET, .sin_port = htons(static_cast<std::uint16_t>(port)), .sin_addr = {inet_addr(address)}};
        }
        int _socket = socket(AF_INET, SOCK_STREAM, 0);
    };
    static std::string Text(std::string path, std::string headers, const std::string& body) {
        return fmt::format(
            "POST /parse{} HTTP/1.1\r\nHost: x\r\nX-Parse-Application-Id: hexwatch\r\nContent-Type: application/json\r\n{}Content-Length: {}\r\n\r\n{}",
            path, headers, body.size(), body);
    }
    std::string Session(ABackend& player) { return "X-Parse-Session-Token: " + player.AccessToken(); }
    // Returns a request with almost as many bytes as the server accepts.
    std::string LargeRequest(ABackend& player) {
        return Text("/functions/player", Session(player) + "\r\nConnection: close\r\n", std::string(290'000, 'x'));
    }
    // Returns a request that takes long, because the server counts the values of each save.
    static std::string LongSave(const std::string& session) {
        std::string text = "[1";
        for (int i = 0; i < 30'000; ++i) text += ",{}";
        const Engine::Json save = {{"items", {{{"key", "save"}, {"text", text + "]"}}}}};
        return Text("/functions/save", session + "\r\nConnection: close\r\nContent-Encoding: gzip\r\n",
                    Core::CompressionExtensions::CompressToGzip(save.dump()));
    }
    // Sets how much of their common space the new players of an address have used, from 0 to 144.
    void UseSpace(const std::string& address, double count) {
        Sql(fmt::format(R"(INSERT INTO "Guesses" ("objectId", count, "updatedAt")
            VALUES (encode(sha256(($$space $$ || encode(sha256($${}$$), $$hex$$))::bytea), $$hex$$), {}, now())
            ON CONFLICT ("objectId") DO UPDATE SET count = excluded.count, "updatedAt" = now())",
                        address, count));
    }
    static bool IsRefused(const std::string& request) { return Line(request).Read().find(" 429 ") != std::string::npos; }
    // Sends unfinished requests until the large one is refused. It may arrive before them, so they are sent again.
    static void FillMemory(std::deque<Line>& lines, const std::string& unfinished, const std::string& large) {
        EXPECT_TRUE(Engine::PlayUntil([&] { return IsRefused(large); },
                                      [&] {
                                          for (int i = 0; i < 40; ++i) lines.emplace_back(unfinished);
                                          std::this_thread::sleep_for(std::chrono::milliseconds(100));
                                      }));
    }
};

TEST_P(BackendStranger, CantMakeTheServerUnpackMillionsOfValues) {
    std::string many = "[";
    for (int i = 0; i < 1'600'000; ++i) many += "{},";
    std::string packed = Core::CompressionExtensions::CompressToGzip(many + "1]");
    for (std::string session : {std::string("X-Nothing: x"), Session(*phone)}) {
        auto answer = Get(Utils::SendHttp({.Url = Url() + "/functions/player",
                                           .Verb = "POST",
                                           .Headers = {session, "X-Parse-Application-Id: hexwatch", "Content-Encoding: gzip"},
                                           .Body = packed}));
        EXPECT_EQ(Engine::Json::parse(answer.Text).value("code", 0), BackendError::TooMuch) << session;
    }
}

// The server reads the size at the end of the second text. Otherwise large requests could pass as small ones.
TEST_P(BackendStranger, CantUnderstateTheSizeOfAPackedRequest) {
    using Core::CompressionExtensions::CompressToGzip;
    const std::string packed = CompressToGzip("{" + std::string(200'000, ' ') + "}") + CompressToGzip(" ");
    auto answer = Get(Utils::SendHttp({.Url = Url() + "/functions/player",
                                       .Verb = "POST",
                                       .Headers = {Session(*phone), "X-Parse-Application-Id: hexwatch", "Content-Encoding: gzip"},
                                       .Body = packed}));
    EXPECT_EQ(Engine::Json::parse(answer.Text).value("code", 0), BackendError::TooMuch) << answer.Text;
}

// Gets the list of requests from the server, so that new ones are tested automatically.
TEST_P(BackendStranger, CantSendFieldsOfWrongTypesOrLengths) {
    const std::pair<const char*, Engine::Json> wrong[] = {{"type", {{"x", 1}}},
                                                          {"letters", std::string(100'001, 'x')},
                                                          {"letters in a list", {std::string(100'001, 'x')}},
                                                          {"members", std::vector<int>(140'000)}};
    const Engine::Json requests = Get(Ask("POST", "/functions/requests", {})).at("result");
    EXPECT_GT(requests.size(), 15u);
    for (const auto& [request, fields] : requests.items()) {
        if (request == "GET /parse/config") continue;
        auto send = [&](Engine::Json body) {
            auto answer = Get(Send(request.substr(std::string("POST /parse").size()), std::move(body), {Session(*phone)}));
            EXPECT_EQ(answer.Status, 400) << request;
            return answer.Text;
        };
        for (const std::string field : fields) {
            for (const auto& [kind, value] : wrong) {
                EXPECT_THAT(send({{field, value}}), AnyOf(HasSubstr("field " + field), HasSubstr("too large"))) << request << ": " << kind;
            }
        }
        send({{"unknown", 1}});
    }
}

// The database would store both keys as the same one.
TEST_P(BackendStranger, CantSendHalvesOfLetters) {
    Line stranger(Text("/functions/save", Session(*phone) + "\r\nConnection: close\r\n",
                       R"({"items": [{"key": "\ud800", "text": ""}, {"key": "\udc00", "text": ""}]})"));
    EXPECT_THAT(stranger.Read(), HasSubstr("field items"));
}

// The proxy answers this request itself. The game takes an answer without a code, or without the echo of its request, for an outage.
TEST_P(BackendStranger, IsToldWhyALargeRequestIsRefused) {
    std::string noise(700'000, ' ');
    std::ranges::generate(noise, [random = std::mt19937()]() mutable { return static_cast<char>('a' + random() % 26); });
    EXPECT_EQ(Refused(phone->SaveItems(PlayerArea::Private, {{"large", noise}})), BackendError::TooMuch);
}

TEST_P(BackendStranger, CantKeepConnectionsByNeitherSendingNorReading) {
    std::string noise(250'000, ' ');
    std::ranges::generate(noise, [random = std::mt19937()]() mutable { return static_cast<char>('a' + random() % 26); });
    Get(phone->SaveItems(PlayerArea::Private, {{"large", noise}}));
    std::string requests;
    for (int i = 0; i < 100; ++i) requests += Text("/functions/items", Session(*phone) + "\r\n", R"({"area": "private"})");
    Line reader(requests);
    std::string unfinished = Text("/functions/player", "Content-Encoding: gzip\r\n", "xx");
    unfinished.pop_back();
    Line sender(unfinished);
    sender.Read();
    EXPECT_TRUE(sender.isClosed);
    EXPECT_TRUE(reader.IsEnded()) << "The server must not keep all answers";
}

// The game gives up after 15 seconds. The proxy only ends connections that send nothing for ten, and passes on the refusal with the next byte.
TEST_P(BackendStranger, CantSendALargeRequestForAMinute) {
    Line sender(LargeRequest(*phone).substr(0, 1000));
    for (int seconds = 0; seconds < 45 && !sender.IsAnswered(); ++seconds) sender.Send("x");
    EXPECT_THAT(sender.Read(), HasSubstr("too slowly"));
}

// Otherwise a few strangers could use up the server's connection to the internet with small requests.
TEST_P(BackendStranger, CantLoadMoreThanWasSent) {
    Get(phone->SaveItems(PlayerArea::Private, {{"large", std::string(2'000'000, 'x')}}));
    std::string answer = Line(Text("/functions/items", Session(*phone) + "\r\nConnection: close\r\n", R"({"area": "private"})")).Read();
    EXPECT_LT(answer.size(), 100'000u);
    EXPECT_EQ(Get(phone->LoadItems(PlayerArea::Private)).at("large").value.size(), 2'000'000u);
}

TEST_P(BackendStranger, CantStopTheServerWithManyTinyItems) {
    Engine::Json items = Engine::Json::array();
    for (int i = 0; i < 100'000; ++i) items.push_back({{"key", std::to_string(i)}, {"text", ""}, {"revision", "1"}});
    auto start = steady_clock::now();
    EXPECT_EQ(Refused(phone->Call("save", {{"items", std::move(items)}})), BackendError::TooMuch);
    EXPECT_LT(steady_clock::now() - start, std::chrono::seconds(10));
}

// The first letter of the stranger's name is Cyrillic.
TEST_P(BackendStranger, CantGetTheNumberOfANameThatLooksTheSame) {
    Sql(R"(INSERT INTO "_User" ("objectId", name) SELECT $$number$$ || number, $$Ada#$$ || lpad(number::text, 4, $$0$$) FROM generate_series(0, 9999) AS number)");
    EXPECT_GT(Get(phone->UpdatePlayerName("\u0410da")).size(), std::string("\u0410da#1234").size())
        << "All numbers with four digits belong to others";
    EXPECT_EQ(Refused(phone->UpdatePlayerName("Ada\uff035975")), BackendError::InvalidParameters) << "This sign looks like #";
    Sql(R"(DELETE FROM "_User" WHERE "objectId" LIKE $$number%$$)");
}

// Otherwise somebody who knows the password could prevent the owner from changing it.
TEST_P(BackendStranger, CanOnlyLeaveTenSessionsOfAPlayerAndCantEndTheOwners) {
    Get(phone->LinkWithPlatform(Password(), {}));
    for (int i = 0; i < 15; ++i) EXPECT_EQ(Get(Send("/login", {{"username", name}, {"password", "open sesame"}})).Status, 200);
    EXPECT_EQ(
        Run(fmt::format(R"(psql -qXAt -d hexwatch -c 'SELECT count(*) FROM "_Session" WHERE "user" = $${}$$' | grep -qx 10)", phone->PlayerId())), 0);
    EXPECT_EQ(Refused(phone->UnlinkPlatform(PlatformProof::NameAndPassword, "open sesame")), 0);
}

// Each of these attempts compares several passwords, for which all players who sign in with a password would have to wait.
TEST_P(BackendStranger, CantTryTakenNamesWithoutLimitWhenUndoingAChange) {
    Get(phone->LinkWithPlatform(Password("0"), {}));
    Get(tablet->SignInWithPlatform(Password("0"), {.CreateAccount = false}));
    Get(tablet->LinkWithPlatform(Password("1"), {.Password = "0"}));
    ABackend& other = Device("other");
    Get(other.SignInAnonymously({}));
    Get(other.LinkWithPlatform({PlatformProof::NameAndPassword, name + " 2", "x"}, {}));
    phone->SignOut();
    auto undo = [&] { return Refused(phone->SignInWithPlatform({PlatformProof::NameAndPassword, name + " 2", "x", "0"}, {.CreateAccount = false})); };
    int attempts = 0, error;
    while ((error = undo()) == BackendError::AccountAlreadyLinked) ASSERT_LT(++attempts, 12);
    EXPECT_EQ(error, BackendError::TooManyRequests);
}

// The answer must be the same whether the name exists or not.
TEST_P(BackendStranger, CantFindAccountsWithCommonPasswords) {
    Get(phone->LinkWithPlatform(Password(), {}));
    for (const std::string& other : {name, name + " 2"}) {
        for (const char* password : {"12345678", "PassWord"})
            EXPECT_EQ(Refused(tablet->LinkWithPlatform({PlatformProof::NameAndPassword, other, password}, {})), BackendError::PasswordTooCommon);
    }
    EXPECT_EQ(Refused(phone->LinkWithPlatform(Password("12345678"), {.Password = "open sesame"})), BackendError::PasswordTooCommon);
    EXPECT_EQ(Refused(tablet->SignInWithPlatform(Password("12345678"), {.CreateAccount = false})), BackendError::InvalidParameters);
}

// The player has changed the name or password nine times, and then removes the name.
TEST_P(BackendStranger, CantFindOutWhichNamesExistWithoutChangingTheOwn) {
    Get(tablet->LinkWithPlatform(Password(), {}));
    Get(phone->LinkWithPlatform({PlatformProof::NameAndPassword, name + " 2", "x"}, {}));
    Sql(fmt::format(R"(INSERT INTO "FormerPassword" ("objectId", player, hash, "createdAt")
        SELECT gen_random_uuid(), $${}$$, $$x$$, now() FROM generate_series(1, 9))",
                    phone->PlayerId()));
    Get(phone->UnlinkPlatform(PlatformProof::NameAndPassword, "x"));
    Get(phone->LinkWithPlatform({PlatformProof::NameAndPassword, name + " 3", "x"}, {}));
    for (const std::string& other : {name, name + " 4"}) {
        EXPECT_EQ(Refused(phone->LinkWithPlatform({PlatformProof::NameAndPassword, other, "y"}, {.Password = "x"})), BackendError::TooManyRequests);
    }
}

TEST_P(BackendStranger, CantFindOutWhichNamesExistWithoutSpaceForAnother) {
    Get(phone->LinkWithPlatform(Password(), {}));
    auto newcomer = JoinAt("198.51.100.17");
    UseSpace("198.51.100.17", 200);
    for (const std::string& other : {name, name + " 2"})
        EXPECT_EQ(Get(Send("/functions/link", {{"provider", "name"}, {"userId", other}, {"secret", "x"}}, newcomer)).Status, 429);
}

// Large requests that never end must not use up the memory of a node. Small ones of other players at this address are still accepted, and large ones when
// the unfinished ones have ended.
TEST_P(BackendStranger, CantFillTheMemoryWithUnfinishedRequests) {
    std::string large = LargeRequest(*phone);
    std::string unfinished = large.substr(0, 1000), withoutLength = large.substr(0, large.find("Content-Length"));
    auto isAccepted = [&] { return !IsRefused(large); };
    for (const std::string& request : {unfinished, withoutLength + "Transfer-Encoding: chunked\r\n\r\n8000\r\nx"}) {
        std::deque<Line> lines;
        FillMemory(lines, request, large);
        EXPECT_THAT(Line(Text("/functions/player", Session(*phone) + "\r\nConnection: close\r\n", "{}")).Read(), HasSubstr(" 200 "));
        lines.clear();
        EXPECT_TRUE(Engine::PlayUntil(isAccepted, [] {}));
    }
}

TEST_P(BackendStranger, CantRefuseTheLargeSavesOfKnownPlayers) {
    for (ABackend* player : {phone, tablet})
        Sql(fmt::format(R"(UPDATE "_User" SET "knownSince" = now() WHERE "objectId" = $${}$$)", player->PlayerId()));
    std::string large = LargeRequest(*phone);
    std::deque<Line> lines;
    FillMemory(lines, large.substr(0, 1000), large);
    EXPECT_FALSE(IsRefused(LargeRequest(*tablet)));
}

// Each of the stranger's invented players sends a request that takes long.
TEST_P(BackendStranger, CantKeepNewPlayersOutWithRequestsOfOneKind) {
    std::vector<std::string> sessions;
    for (int i = 0; i < 60; ++i) sessions.push_back(JoinAt("198.51.100.15")[1]);
    std::deque<Line> lines;
    for (const std::string& session : sessions) lines.emplace_back(LongSave(session));
    EXPECT_THAT(Line(Text("/functions/player", Session(*phone) + "\r\nConnection: close\r\n", "{}")).Read(), HasSubstr(" 200 "));
}

// Each request has 100,000 unknown fields, so the server refuses it only after it has unpacked and parsed all of them.
TEST_P(BackendStranger, CantKeepNewPlayersOutWithLargeRequestsOfDifferentKinds) {
    std::string fields = "{";
    for (int i = 0; i < 100'000; ++i) fields += fmt::format("\"{}\":[],", i);
    const std::string packed = Core::CompressionExtensions::CompressToGzip(fields + "\"x\":0}");
    const Engine::Json requests = Get(Ask("POST", "/functions/requests", {})).at("result");
    std::deque<Line> lines;
    for (int round = 0; round < 3; ++round) {
        for (const auto& [request, unused] : requests.items()) {
            if (!request.starts_with("POST /parse/functions/")) continue;
            lines.emplace_back(
                Text(request.substr(std::string("POST /parse").size()), JoinAt("198.51.100.16")[1] + "\r\nContent-Encoding: gzip\r\n", packed));
        }
    }
    EXPECT_THAT(Line(Text("/functions/player", Session(*phone) + "\r\nConnection: close\r\n", "{}")).Read(), HasSubstr(" 200 "));
}

// Otherwise ten invented players could use up the connections of their address for minutes. Each request takes 2.5 seconds, and is followed by a pause of
// one second.
TEST_P(BackendStranger, CantLetRequestsWaitForMinutes) {
    // Known players don't wait for the unfinished requests of the previous test.
    Sql(fmt::format(R"(UPDATE "_User" SET "knownSince" = now() WHERE "objectId" = $${}$$)", phone->PlayerId()));
    Sql(R"(ALTER TABLE "Item" ADD CONSTRAINT wait CHECK (key <> $$slow$$ OR pg_sleep(2.5) IS NOT NULL))");
    const std::string save = Text("/functions/save", Session(*phone) + "\r\nConnection: close\r\n", R"({"items": [{"key": "slow", "text": ""}]})");
    Line first(save), second(save), third(save);
    EXPECT_THAT(first.Read() + second.Read() + third.Read(), HasSubstr("waited for too long"));
    for (int i = 0; i < 2; ++i) EXPECT_THAT(Line(save).Read(), HasSubstr(" 200 ")) << "A player who waits for each answer must be accepted";
    Sql(R"(ALTER TABLE "Item" DROP CONSTRAINT wait)");
}

// The game waits for an answer for 15 seconds. If a request is refused, the game can try again.
TEST_P(BackendStranger, CantDelaySignInsUntilTheGameGivesUp) {
    auto start = steady_clock::now();
    std::deque<Line> together;
    for (int i = 0; i < 100; ++i) {
        std::string invented = Engine::Json{{"username", name + std::to_string(i)}, {"password", "x"}}.dump();
        together.emplace_back(Text("/login", "Connection: close\r\n", invented));
    }
    for (Line& line : together) EXPECT_THAT(line.Read(), AnyOf(HasSubstr(" 404 "), HasSubstr("\"code\"")));
    EXPECT_LT(steady_clock::now() - start, std::chrono::seconds(15));
}

// The proxy must not refuse the player, too. On a slow machine, the node may do so later.
TEST_P(BackendStranger, CantKeepOthersAtTheAddressFromSigningIn) {
    std::deque<Line> together;
    for (int i = 0; i <= 30; ++i) {
        std::string guess = Engine::Json{{"username", name + std::to_string(i)}, {"password", "x"}}.dump();
        together.emplace_back(Text("/login", "Connection: close\r\n", guess));
    }
    EXPECT_THAT(together.back().Read(), testing::Not(HasSubstr("there are too many")));
}

// Otherwise the stranger's requests would count for the player, whose own requests would have to wait.
TEST_P(BackendStranger, CantUseAPublicIdAsASession) {
    for (const std::string& token : {phone->PlayerId(), std::string("127.0.0.1")}) {
        auto answer = Get(Send("/login", {{"username", name}, {"password", "guess"}}, {"X-Parse-Session-Token: " + token}));
        EXPECT_EQ(Engine::Json::parse(answer.Text).at("code"), 209) << answer.Text;
    }
    EXPECT_EQ(Refused(phone->LinkWithPlatform({PlatformProof::NameAndPassword, tablet->PlayerId(), "x"}, {})), BackendError::InvalidParameters);
}

TEST_P(BackendStranger, CantChooseAnAddress) {
    int lookedAt = 0;
    for (int i = 0; i < 20; ++i) {
        std::string header = fmt::format("X-Forwarded-For: 198.51.100.{}\r\nConnection: close\r\n", i);
        lookedAt +=
            Line(Text("/login", header, Engine::Json{{"username", name}, {"password", "x"}}.dump())).Read().find(" 404 ") != std::string::npos;
    }
    EXPECT_GE(lookedAt, 5);
    EXPECT_LE(lookedAt, 12);  // more than 6 only on a slow machine
}

// nginx limits sign-ins by their path, so the node must not read another path as the same one.
TEST_P(BackendStranger, CantSignInWithAPathThatIsNotLimited) {
    Line stranger(Text("\\login#", "Connection: close\r\n", R"({"username": "Ada", "password": "guess"})"));
    EXPECT_THAT(stranger.Read(), HasSubstr("master key"));
}

TEST_P(BackendStranger, CantUseUpTheSignInsOfAnotherAddress) {
    std::deque<Line> together;
    for (int i = 0; i < 120; ++i) together.emplace_back(Text("/login%20198.51.100.14%0A", "", ""));
    std::this_thread::sleep_for(std::chrono::milliseconds(500));
    std::vector<Engine::Task<Utils::HttpAnswer>> players;
    for (int i = 0; i < 5; ++i)
        players.push_back(Send("/login", {{"username", name + std::to_string(i)}, {"password", "x"}}, {From("198.51.100.14")}));
    for (auto& player : players) {
        EXPECT_THAT(Get(std::move(player)).Text, AnyOf(HasSubstr("password is wrong"), HasSubstr("waited for too long")))
            << "If the requests counted for this address, it could only sign in two players";
    }
}

// A stranger has added almost as much as the new players of one address can.
TEST_P(BackendStranger, CanOnlyUseUpTheSpaceOfNewPlayersAtTheSameAddress) {
    auto faithful = JoinAt("198.51.100.11"), newcomer = JoinAt("198.51.100.11"), elsewhere = JoinAt("198.51.100.13");
    Sql(R"(UPDATE "_User" SET "knownSince" = now() WHERE "objectId" = (SELECT "user" FROM "_Session" WHERE "sessionToken" = $$)" +
        faithful[1].substr(23) + "$$)");
    UseSpace("198.51.100.11", 143.99);
    auto save = [&](const std::vector<std::string>& player) {
        return Get(Send("/functions/save", {{"items", {{{"key", "a"}, {"text", std::string(200'000, 'x')}}}}}, player)).Status;
    };
    EXPECT_EQ(save(newcomer), 429);
    for (const auto& player : {faithful, elsewhere, JoinAt("198.51.100.13")}) EXPECT_EQ(save(player), 200);
    EXPECT_EQ(Get(Send("/functions/player", Engine::Json::object(), JoinAt("198.51.100.11"))).Status, 200) << "New players must be able to sign in";
}

TEST_P(BackendStranger, CanOnlyReachAFewPlacesAndRareCodesWithInventedPlayers) {
    std::vector<std::vector<std::string>> invented;
    for (int i = 0; i < 12; ++i) invented.push_back(JoinAt("198.51.100.12"));
    int redeemed = 0;
    for (const auto& player : invented) {
        Get(Send("/functions/addScore", {{"board", "calm"}, {"score", 1e6}}, player));
        redeemed += Get(Send("/functions/PromoCodes_ClaimPromoCode", {{"promoCode", "RARE"}}, player)).Text == R"({"result":1})";
    }
    EXPECT_EQ(redeemed, 2);
    EXPECT_EQ(Call(*phone, "PromoCodes_ClaimPromoCode", {{"promoCode", "RARE"}}), 1);
    auto countVisible = [&](const std::string& change) {
        Sql(R"(UPDATE "_User" SET )" + change + " WHERE address = encode(sha256($$198.51.100.12$$), $$hex$$)");
        Get(Ask("POST", "/functions/upkeep", {}));
        const Engine::Json page = Call(*phone, "scores", {{"board", "calm"}, {"limit", 100}});
        return std::ranges::count_if(page.at("results"), [](const Engine::Json& row) { return row.at("score") == 1e6; });
    };
    EXPECT_EQ(countVisible("days = 1"), 0);
    EXPECT_EQ(countVisible("days = 2"), 10);
    EXPECT_EQ(countVisible("days = 7"), 12) << "They are known now";
}

// Restores a backup that contains unusual accounts. None of them may prevent the others from signing in.
TEST_P(BackendStranger, CantPreventTheRestoreOfABackup) {
    auto sql = [&](const char* database, const std::string& text) {
        ASSERT_EQ(Run(fmt::format("psql -qX -v ON_ERROR_STOP=1 -d {} -c '{}'", database, text)), 0) << text;
    };
    // A player who has another player's ID as a name.
    Get(phone->LinkWithPlatform(Password(), {}));
    Get(tablet->LinkWithPlatform({PlatformProof::NameAndPassword, name + "2", "x"}, {}));
    sql("hexwatch", fmt::format(R"(UPDATE "_User" SET username = $${}$$ WHERE username = $${}$$)", tablet->PlayerId(), name));
    sql("hexwatch_accounts", fmt::format(R"(UPDATE account SET state = replace(state::text, $${}$$, $${}$$)::jsonb WHERE player = $${}$$)", name,
                                         tablet->PlayerId(), phone->PlayerId()));
    // A device whose account was deleted because the player was away for 90 days, and which then got another one.
    ABackend& returned = Device("returned");
    for (const char* attempt : {"3", "4"}) {
        Get(returned.SignInAnonymously({}));
        Get(returned.LinkWithPlatform({PlatformProof::NameAndPassword, name + attempt, "x"}, {}));
        Get(returned.UnlinkPlatform(PlatformProof::NameAndPassword, "x"));
        if (*attempt == '4') break;
        for (const char* table : {"_User\" WHERE \"objectId", "Device\" WHERE \"player"}) {
            sql("hexwatch", fmt::format("DELETE FROM \"{}\" = $${}$$", table, returned.PlayerId()));
        }
        returned.SignOut();
    }
    // Two accounts with the same name. One of them can't be restored.
    for (const char* profile : {"5", "6"}) {
        ABackend& twin = Device(profile);
        Get(twin.SignInAnonymously({}));
        Get(twin.LinkWithPlatform({PlatformProof::NameAndPassword, name + profile, "x"}, {}));
    }
    sql("hexwatch_accounts", fmt::format("UPDATE account SET state = replace(state::text, $${0}5$$, $${0}6$$)::jsonb", name));

    std::string backup = (folder / "backup").string();
    ASSERT_EQ(Run("pg_dump -Fc hexwatch -f " + backup), 0);
    ASSERT_EQ(Run("tools/restore hexwatch " + backup), 0);
    for (ABackend* player : {phone, tablet, &returned, &Device("5"), &Device("6")}) {
        std::string id = player->PlayerId();
        EXPECT_EQ(Return(*player), 0);
        EXPECT_EQ(player->PlayerId(), id);
    }
    EXPECT_EQ(Refused(Device("7").SignInWithPlatform({PlatformProof::NameAndPassword, name + "2", "x"}, {.CreateAccount = false})), 0);
    EXPECT_EQ(Refused(Device("8").SignInWithPlatform({PlatformProof::NameAndPassword, name + "6", "x"}, {.CreateAccount = false})), 0);
}

INSTANTIATE_TEST_SUITE_P(Any, BackendStranger, testing::Values("server"), [](const auto& info) { return std::string(info.param); });

}  // namespace
}  // namespace Orvo::EngineGameServices
