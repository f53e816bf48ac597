/*
 * Checks the backends through the calls that the game makes, and through raw requests that another
 * program could send. Tests of Backend run with the device's backend and with a server, those of
 * BackendWithMasterKey only with a server, whose database they also change directly. The fixture
 * signs in a phone and a tablet as separate players before each test. A server keeps its data
 * between tests, so they use the fixture's random name, and some checks allow for earlier runs.
 * The last tests replace the server by a local one with prepared answers, to check how
 * ParseBackend treats broken ones.
 */
#include <sys/wait.h>

#include <random>

#include "engine/content/Files.h"
#include "engine/tests/Patience.h"
#include "framework/core/text/UriUtils.h"
#include "services/cloud/EngineGameServicesManager.h"
#include "services/cloud/LeaderboardsManager.h"
#include "services/cloud/tests/BackendTest.h"
#include "services/web/tests/LocalServer.h"

namespace Orvo::EngineGameServices {
namespace {

using testing::AnyOf;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::SizeIs;

// Passed to PlayUntil, so that it doesn't send requests without a pause.
void Pause() { std::this_thread::sleep_for(std::chrono::milliseconds(100)); }

// The stranger's profile has no stored session token. Without permission to create an account, the
// sign-in must fail and must not leave a token behind, or the next start would take the device for
// a known one.
TEST_P(Backend, SignsInTheSamePlayerAgainWithoutCreatingAnother) {
    ABackend& stranger = Device("stranger");
    EXPECT_EQ(Refused(stranger.SignInAnonymously({.CreateAccount = false})), BackendError::NoActiveSession);
    EXPECT_FALSE(stranger.SessionTokenExists());
    std::string id = phone->PlayerId();
    EXPECT_FALSE(id.empty());
    phone->SignOut();
    EXPECT_FALSE(phone->IsSignedIn());
    // Builds a second backend for the same profile without signing it in, so the ID can only come
    // from what is stored for that profile.
    EXPECT_EQ(Device("phone").PlayerId(), id) << "after a restart too";
    Get(phone->SignInAnonymously({.CreateAccount = false}));
    EXPECT_EQ(phone->PlayerId(), id);

    Get(phone->SaveItems(PlayerArea::Private, {{"a", "1"}}));  // a server remembers nothing of an account without a save
    Get(phone->DeleteAccount());
    // Return signs out and signs in again with the stored token, but without creating an account.
    // The deleted account must be reported as such, and only the next sign-in, which may create
    // one, gives the device a new player.
    EXPECT_EQ(Return(*phone), BackendError::AccountDeleted);
    Get(phone->SignInAnonymously({}));
    EXPECT_NE(phone->PlayerId(), id);
}

// Follows one name from the phone to the tablet. The refused attempts come first, while the tablet
// still has its own player, so that the check of the two IDs shows that none of them changed it.
TEST_P(Backend, SignsInByNameAndPasswordFromAnyDevice) {
    EXPECT_EQ(Get(phone->GetPlayerInfo()).FindIdentity(PlatformProof::NameAndPassword), std::nullopt);
    Get(phone->LinkWithPlatform(Password(), {}));
    EXPECT_EQ(Get(phone->GetPlayerInfo()).FindIdentity(PlatformProof::NameAndPassword), name);

    // ForceLink takes a name away from another player, but it doesn't replace the password.
    EXPECT_EQ(Refused(tablet->LinkWithPlatform(Password("a guess"), {.ForceLink = true})), BackendError::InvalidParameters);
    // On the server, the failed login leads to an attempt to create an account with this name.
    // That fails because the name is taken, and the tablet must keep the player it had.
    EXPECT_EQ(Refused(tablet->SignInWithPlatform(Password("a guess"), {.CreateAccount = true})), BackendError::InvalidParameters);
    EXPECT_EQ(Refused(tablet->LinkWithPlatform(Password(), {})), BackendError::AccountAlreadyLinked);
    EXPECT_NE(tablet->PlayerId(), phone->PlayerId());
    Get(phone->SaveItems(PlayerArea::Private, {{"a", "1"}, {"b", "2"}}));
    // Reads an item of the other account with its password, while the tablet stays signed in as
    // its own player.
    EXPECT_EQ(Get(tablet->LoadItemsOf(Password(), {"a"})).at("a").value, "1");
    EXPECT_EQ(Refused(tablet->LoadItemsOf(Password("guess"), {"a"})), BackendError::InvalidParameters);
    tablet->SignOut();
    Get(tablet->SignInWithPlatform(Password(), {.CreateAccount = false}));
    EXPECT_EQ(tablet->PlayerId(), phone->PlayerId());
    EXPECT_EQ(Return(*tablet), 0);
    EXPECT_EQ(tablet->PlayerId(), phone->PlayerId()) << "and no password is asked for again";
    Get(phone->GetPlayerInfo());  // the phone is still signed in
}

// The stored name begins with an e with diaeresis as one character. The spellings use the capital
// letter with extra spaces, and a plain e followed by a combining mark. Both must lead to the same
// player.
TEST_P(Backend, AcceptsOtherSpellingsOfANameAndAllLettersOfAPassword) {
    const std::string large(100, 'x');
    // The right and the wrong password have 101 letters and differ only in the last one. A hash
    // that reads just the first 72 bytes, as bcrypt does, would take them for the same.
    PlatformProof proof = Password(large + "1");
    name = "Zo\u00eb " + name;
    proof.UserId = name;
    Get(phone->LinkWithPlatform(proof, {}));
    // The prefix takes five bytes in UTF-8: one each for Z, o and the space, and two for the
    // accented letter. Therefore substr(5) returns the random name alone.
    for (std::string spelling : {" ZO\u00cb " + name.substr(5) + " ", "zoe\u0308 " + name.substr(5)}) {
        proof.UserId = spelling;
        tablet->SignOut();
        EXPECT_EQ(Refused(tablet->SignInWithPlatform(proof, {.CreateAccount = false})), 0) << spelling;
        EXPECT_EQ(tablet->PlayerId(), phone->PlayerId());
    }
    EXPECT_EQ(Refused(Device("thief").SignInWithPlatform(Password(large + "2"), {.CreateAccount = false})), BackendError::InvalidParameters);
    // The proof still contains the last spelling of the loop. Linking the same name again with the
    // current password replaces the displayed spelling, without a conflict with the player's own
    // name.
    Get(phone->LinkWithPlatform(proof, {.Password = large + "1"}));
    EXPECT_EQ(Get(phone->GetPlayerInfo()).FindIdentity(PlatformProof::NameAndPassword), proof.UserId) << "The player can change the spelling";
}

// The tablet knows the password, so it may take the name over. Afterwards the phone's player has
// no name, and the name leads to the tablet's player.
TEST_P(Backend, ForceLinkMovesTheNameToAnotherPlayer) {
    Get(phone->LinkWithPlatform(Password(), {}));
    Get(tablet->LinkWithPlatform(Password(), {.ForceLink = true}));
    EXPECT_EQ(Get(phone->GetPlayerInfo()).FindIdentity(PlatformProof::NameAndPassword), std::nullopt);
    ABackend& third = Device("third");
    // An unknown name gives the same error as a wrong password, so the answer doesn't tell which
    // names exist.
    EXPECT_EQ(Refused(third.SignInWithPlatform({PlatformProof::NameAndPassword, name + "x", "y"}, {.CreateAccount = false})),
              BackendError::InvalidParameters);
    Get(third.SignInWithPlatform(Password(), {}));
    EXPECT_EQ(third.PlayerId(), tablet->PlayerId());
}

// Both devices belong to the same player here. Being signed in isn't enough to change the
// password, remove the name or delete the account, whether the password is missing or wrong.
TEST_P(Backend, ChangesTheAccountOnlyWithTheCurrentPasswordOnEveryDevice) {
    Get(phone->LinkWithPlatform(Password(), {}));
    Get(tablet->SignInWithPlatform(Password(), {.CreateAccount = false}));
    for (ABackend* finder : {phone, tablet}) {
        EXPECT_EQ(Refused(finder->LinkWithPlatform(Password("a long night"), {})), BackendError::InvalidParameters);
        EXPECT_EQ(Refused(finder->UnlinkPlatform(PlatformProof::NameAndPassword, "guess")), BackendError::InvalidParameters);
        EXPECT_EQ(Refused(finder->DeleteAccount("guess")), BackendError::InvalidParameters);
    }
    Get(tablet->DeleteAccount("open sesame"));
    // The phone didn't delete the account itself, and still has to learn from its stored token
    // what has happened.
    EXPECT_EQ(Return(*phone), BackendError::AccountDeleted);
}

// Three devices share an account, and the tablet changes the password. The others must lose their
// access tokens, the stored session tokens and the use of the old password, while the tablet stays
// signed in.
TEST_P(Backend, SignsOutAllOtherDevicesWhenThePasswordChanges) {
    Get(phone->LinkWithPlatform(Password("0"), {}));
    ABackend& thief = Device("thief");
    Get(thief.SignInWithPlatform(Password("0"), {.CreateAccount = false}));
    Get(tablet->SignInWithPlatform(Password("0"), {.CreateAccount = false}));
    // Sends the request twice, because the network may repeat it. Both requests must succeed.
    for (int i = 0; i < 2; ++i) Get(tablet->LinkWithPlatform(Password("1"), {.Password = "0"}));
    for (ABackend* out : {phone, &thief}) {
        EXPECT_EQ(Refused(out->LoadItems(PlayerArea::Private)), BackendError::InvalidAccessToken);
        // The account was created on the phone, so only the phone is told that it can undo the
        // change.
        EXPECT_EQ(Return(*out), out == phone ? BackendError::SignedOutCanUndo : BackendError::SignedOut);
        EXPECT_EQ(Refused(out->SignInWithPlatform(Password("0"), {.CreateAccount = false})), BackendError::InvalidParameters);
    }
    EXPECT_EQ(Refused(tablet->LoadItems(PlayerArea::Private)), 0);
    Get(phone->SignInWithPlatform(Password("1"), {.CreateAccount = false}));
    // The second request finds no name any more and must still succeed. Removing the name also
    // signs out the other devices, this time the tablet that changed the password before.
    for (int i = 0; i < 2; ++i) Get(phone->UnlinkPlatform(PlatformProof::NameAndPassword, "1"));
    EXPECT_EQ(Refused(tablet->LoadItems(PlayerArea::Private)), BackendError::InvalidAccessToken);
    EXPECT_EQ(Refused(phone->LoadItems(PlayerArea::Private)), 0);
}

// The tablet plays the thief, who changes the password from x to 0 and then onwards. The phone
// must get the account back with a former password, and the thief must not be able to do the same.
TEST_P(Backend, LetsTheFirstDeviceUndoAPasswordChange) {
    ABackend& thief = *tablet;
    Get(phone->LinkWithPlatform(Password("x"), {}));
    std::string player = phone->PlayerId();
    Get(thief.SignInWithPlatform(Password("x"), {.CreateAccount = false}));
    Get(thief.LinkWithPlatform(Password("0"), {.Password = "x"}));
    phone->SignOut();
    Get(phone->SignInWithPlatform(Password("0"), {.CreateAccount = false}));  // the phone still counts as the first device
    // Further changes by an attacker must not push the owner's password out of the list of former passwords.
    int changes = 0;
    // The current password is the number in changes. Each accepted round sets the next number:
    // from 0 to 1, then from 1 to 2. The loop ends when the backend refuses a further change, so
    // changes still names the valid password afterwards. The limit of 20 keeps the test from
    // running on if no refusal comes.
    while (Refused(thief.LinkWithPlatform(Password(std::to_string(changes + 1)), {.Password = std::to_string(changes)})) == 0)
        ASSERT_LT(++changes, 20);
    phone->SignOut();
    // An undo is a sign-in that contains a former password and the new password to set. The new
    // one depends on the device, so that a wrongly accepted undo by the thief would also lock out
    // the phone.
    auto undo = [&](ABackend& device, const std::string& previous) {
        PlatformProof proof = Password(&device == phone ? "mine again" : "the thief's again");
        proof.Previous = previous;
        return Refused(device.SignInWithPlatform(proof, {.CreateAccount = false}));
    };
    EXPECT_EQ(undo(*phone, "guess"), BackendError::InvalidParameters) << "A wrong former password is refused";
    EXPECT_EQ(undo(thief, "0"), BackendError::InvalidParameters) << "Only the first device can undo the change";
    // The second request repeats the first, as the network may do. It must succeed although the
    // change has already been undone.
    for (int i = 0; i < 2; ++i) EXPECT_EQ(undo(*phone, "0"), 0);
    EXPECT_EQ(phone->PlayerId(), player);
    EXPECT_EQ(Refused(phone->LoadItems(PlayerArea::Private)), 0);

    EXPECT_EQ(Return(thief), BackendError::SignedOut);
    EXPECT_EQ(undo(thief, "0"), BackendError::InvalidParameters);
    EXPECT_EQ(Refused(thief.SignInWithPlatform(Password(std::to_string(changes)), {.CreateAccount = false})), BackendError::InvalidParameters);
    // Now the thief has learnt the new password too and changes it again. This time the phone
    // offers the last password from the earlier series, which the thief had set, and is refused.
    Get(thief.SignInWithPlatform(Password("mine again"), {.CreateAccount = false}));
    Get(thief.LinkWithPlatform(Password("0"), {.Password = "mine again"}));
    phone->SignOut();
    EXPECT_EQ(undo(*phone, std::to_string(changes)), BackendError::InvalidParameters) << "A password set by the thief can't undo the change";
}

// A thief has given the account another name, and then the old name to another player.
TEST_P(Backend, ReportsATakenNameOnlyToTheOwnerWhoUndoesAChange) {
    // The phone's account gets another name and password from the tablet, which frees the old name
    // for a third player. Undoing the change can then no longer restore that name.
    Get(phone->LinkWithPlatform(Password("all mine"), {}));
    Get(tablet->SignInWithPlatform(Password("all mine"), {.CreateAccount = false}));
    Get(tablet->LinkWithPlatform({PlatformProof::NameAndPassword, name + " 2", "now stolen"}, {.Password = "all mine"}));
    ABackend& other = Device("other");
    Get(other.SignInAnonymously({}));
    Get(other.LinkWithPlatform(Password("taken"), {}));

    phone->SignOut();
    // The fourth member of the proof is the former password. The name is the one that the account
    // shall have after the undo.
    auto undo = [&](std::string newName, std::string previous) {
        return Refused(phone->SignInWithPlatform({PlatformProof::NameAndPassword, newName, "mine again", previous}, {.CreateAccount = false}));
    };
    // A wrong former password gives the general error. Only the right one reveals that the name is
    // taken, and the same password then works with a name that is free.
    EXPECT_EQ(undo(name, "guess"), BackendError::InvalidParameters);
    EXPECT_EQ(undo(name, "all mine"), BackendError::AccountAlreadyLinked);
    EXPECT_EQ(undo(name + " 3", "all mine"), 0);
    EXPECT_EQ(Return(*tablet), BackendError::SignedOut);
}

// Signing in on trial, for example to look at another account, must not replace the stored player.
TEST_P(Backend, StoresAPlayerOnTrialOnlyOnRequest) {
    // The first round leaves the trial without keeping it, so the tablet must return to its own
    // player. The second one keeps it. The order matters, because keeping the player replaces the
    // one that the first round expects.
    Get(phone->LinkWithPlatform(Password(), {}));
    std::string playerOfTablet = tablet->PlayerId();
    for (bool isKept : {false, true}) {
        Get(tablet->SignInWithPlatform(Password(), {.CreateAccount = false, .IsKept = false}));
        Get(tablet->GetPlayerInfo());
        EXPECT_EQ(tablet->PlayerId(), phone->PlayerId());
        if (isKept) tablet->KeepPlayer();
        tablet->SignOut();
        // Reads the stored player again, as a new start would. PlayerId then shows what was
        // stored, not who was signed in last.
        tablet->ReadPlayer();
        EXPECT_EQ(tablet->PlayerId(), isKept ? phone->PlayerId() : playerOfTablet);
        EXPECT_EQ(Return(*tablet), 0);
    }
}

// The phone isn't signed out when it loses the name, so it learns of this through a notification.
// The date of the last one already comes with the sign-in, before the notifications are requested.
TEST_P(Backend, NotifiesAPlayerIfTheNameIsMovedToAnother) {
    Get(phone->LinkWithPlatform(Password(), {}));
    Get(tablet->LinkWithPlatform(Password(), {.ForceLink = true}));
    EXPECT_EQ(Return(*phone), 0);
    EXPECT_TRUE(phone->LastNotificationDate());
    auto told = Get(phone->GetNotifications());
    ASSERT_THAT(told, SizeIs(1));
    EXPECT_EQ(told[0].Type, BackendNotification::NameTaken);
}

// The stranger has never signed in and is refused. A signed-in player can read the public items of
// others, but gets an empty result, not an error, for their private ones.
TEST_P(Backend, ShowsOnlyPublicItemsToOtherPlayers) {
    EXPECT_EQ(Refused(Device("stranger").SaveItems(PlayerArea::Private, {{"a", "1"}})), BackendError::NoActiveSession);
    Get(phone->SaveItems(PlayerArea::Private, {{"a", {{"n", 1}}}, {"b", "text"}}));
    // Saves only b, which must replace the old text of b and leave a as it is.
    Get(phone->SaveItems(PlayerArea::Private, {{"b", "two\nlines \"ü\""}}));
    Get(phone->SaveItems(PlayerArea::Public, {{"name", "Ada"}}));
    auto items = Get(phone->LoadItems(PlayerArea::Private));
    // Objects come back as JSON text, while texts come back without added quotation marks or
    // escapes.
    EXPECT_EQ(items.at("a").value, R"({"n":1})");
    EXPECT_EQ(items.at("b").value, "two\nlines \"ü\"");
    EXPECT_TRUE(items.at("b").modified);
    // The key x was never saved. Unknown keys are left out, so only b is returned.
    EXPECT_THAT(Get(phone->LoadItems(PlayerArea::Private, "", CloudSave::CloudSaveKeys{"b", "x"})), SizeIs(1));

    EXPECT_EQ(Get(tablet->LoadItems(PlayerArea::Public, phone->PlayerId())).at("name").value, "Ada");
    EXPECT_THAT(Get(tablet->LoadItems(PlayerArea::Private, phone->PlayerId())), SizeIs(0));
    EXPECT_THAT(Get(tablet->LoadItems(PlayerArea::Private)), SizeIs(0));

    Get(phone->DeleteItem("b"));
    EXPECT_EQ(Refused(phone->DeleteItem("b")), BackendError::NotFound);
    EXPECT_THAT(Get(phone->LoadItems(PlayerArea::Private)), SizeIs(1));
}

// Each upload names its own revision and the one it is based on. It is accepted if the base is the
// stored revision, or if it is itself already stored. After 1 and 2a, another 2a passes, but 2b is
// refused, because its base 1 is no longer the stored one.
TEST_P(Backend, AcceptsOnlyTheFirstOfConflictingUploads) {
    auto save = [&](std::string revision, std::string base) {
        return Refused(phone->SaveItems(PlayerArea::Private, {{"save", {{"revision", revision}, {"base", base}}}}));
    };
    EXPECT_EQ(save("1", ""), 0);
    EXPECT_EQ(save("2a", "1"), 0);
    EXPECT_EQ(save("2a", "1"), 0) << "The same request may arrive twice";
    EXPECT_EQ(save("2b", "1"), BackendError::Conflict);
    EXPECT_EQ(save("1", ""), BackendError::Conflict);
    EXPECT_EQ(save("3", "2a"), 0);

    std::vector<Engine::Task<>> together;
    // All six uploads are based on revision 3. Whichever comes first replaces it, so the other
    // five no longer match. If checking and writing weren't one step, several could pass.
    for (std::string revision : {"4a", "4b", "4c", "4d", "4e", "4f"}) {
        together.push_back(phone->SaveItems(PlayerArea::Private, {{"save", {{"revision", revision}, {"base", "3"}}}}));
    }
    auto isFirst = [&](auto& request) { return Refused(request) == 0; };
    EXPECT_EQ(std::ranges::count_if(together, isFirst), 1);

    // An upload without a base is accepted, because a device that can't read the old item doesn't know its revision.
    EXPECT_EQ(Refused(phone->SaveItems(PlayerArea::Private, {{"save", {{"revision", "5"}}}})), 0);
    EXPECT_EQ(save("6", "5"), 0);

    // An upload is also refused if the device hasn't noticed yet that the server was restored from a backup.
    std::string history = Get(phone->LoadItems(PlayerArea::Private, "", CloudSave::CloudSaveKeys{"saveHistory"})).at("saveHistory").value;
    EXPECT_EQ(Refused(phone->SaveItems(PlayerArea::Private, {{"save", {{"revision", "7"}, {"base", "6"}, {"history", "another"}}}})),
              BackendError::Conflict);
    EXPECT_EQ(Refused(phone->SaveItems(PlayerArea::Private, {{"save", {{"revision", "7"}, {"base", "6"}, {"history", history}}}})), 0);
}

// After the fork, the parent saves 30 items for the phone and the child 30 for the tablet, both
// into the same file. The file contains all players, so a process that wrote back an outdated copy
// would delete items of the other.
TEST_P(Backend, KeepsAllItemsIfTwoGamesWriteAtTheSameTime) {
    if (!Url().empty()) GTEST_SKIP() << "Only the backend on the device uses a file";
    pid_t other = fork();
    int refused = 0;
    for (int i = 0; i < 30; ++i) refused += Refused((other ? phone : tablet)->SaveItems(PlayerArea::Private, {{std::to_string(i), "x"}}));
    // The child must leave with _exit. Otherwise it would go on with the remaining tests as a
    // second test program, and its fixture would clean up what the parent still uses.
    if (!other) _exit(refused);
    waitpid(other, nullptr, 0);
    for (ABackend* backend : {phone, tablet}) EXPECT_THAT(Get(backend->LoadItems(PlayerArea::Private)), SizeIs(30));
}

// Validating a code only reports what a claim would give, while claiming it uses it up: GOOD gives
// 1 until the phone has claimed it, and -101 afterwards.
TEST_P(Backend, AcceptsACodeOncePerPlayer) {
    auto validate = [&](ABackend& device, const char* code) {
        return Call(device, "PromoCodes_ValidatePromoCode", {{"promoCode", code}}).at("ReturnCode").get<int>();
    };
    auto claimTogether = [&](const std::vector<ABackend*>& devices, const char* code) {
        std::vector<Engine::Task<std::string>> answers;
        for (ABackend* device : devices) answers.push_back(device->Call("PromoCodes_ClaimPromoCode", {{"promoCode", code}}));
        // The answers are sorted by the multiset, so the checks don't depend on which request
        // wins. Four claims by one player give -101 three times and 1 once.
        std::multiset<int> codes;
        for (auto& answer : answers) codes.insert(std::stoi(Get(answer)));
        return codes;
    };
    for (auto [code, answer] : {std::pair("", 0), {"UNHEARD", -100}, {"OVER", -104}, {"SOON", -104}, {"GOOD", 1}})
        EXPECT_EQ(validate(*phone, code), answer);
    EXPECT_THAT(claimTogether({phone, phone, phone, phone}, "GOOD"), ElementsAre(-101, -101, -101, 1));
    EXPECT_EQ(validate(*phone, "GOOD"), -101);

    // The network may repeat a request, or lose its response. A repeated request must get the same answer as the first one.
    for (auto [request, answer] : {std::pair("one", 1), {"one", 1}, {"another", -101}}) {
        EXPECT_EQ(Call(*tablet, "PromoCodes_ClaimPromoCode", {{"promoCode", "GOOD"}, {"request", request}}), answer) << request;
    }

    // A server remembers the claims of earlier runs, so the shared limit of this code may already
    // be reached.
    if (validate(*phone, "FEW") != 1) GTEST_SKIP() << "Earlier tests have used it up";
    std::vector<ABackend*> players;
    for (const char* profile : {"a", "b", "c", "d", "e"}) Get(players.emplace_back(&Device(profile))->SignInAnonymously({}));
    // Five players claim the code at once. Two of them get it, and the other three must be told
    // that it is used up, even though the requests overlap.
    EXPECT_THAT(claimTogether(players, "FEW"), ElementsAre(-102, -102, -102, 1, 1));
}

// All players get the same settings. On a server, they can only be changed with the master key.
TEST_P(Backend, ReturnsTheSameSettingsToAllPlayers) {
    // The settings of a server are unknown here, so the test only checks that the request
    // succeeds.
    if (!Url().empty()) {
        EXPECT_EQ(Refused(phone->GetConfig()), 0);
        return;
    }
    // The new world replaces the whole file, including the players of the fixture. That is why the
    // phone signs in again. The tablet's request shows that reading the settings doesn't depend on
    // its lost player.
    DeviceWorld world;
    world.Config = {{"look", "snow"}, {"prices", {{"gems", 5}}}};
    world.Write(DeviceWorld::DefaultFile());
    Get(phone->SignInAnonymously({}));
    // The values are JSON, so the text snow is returned with its quotation marks.
    EXPECT_EQ(Get(tablet->GetConfig()), (std::map<std::string, std::string>{{"look", R"("snow")"}, {"prices", R"({"gems":5})"}}));
}

TEST_P(Backend, KeepsTheBestScoreOfEachPlayer) {
    // Adds the current time in seconds to a billion, so that a later run beats the scores that
    // earlier runs left on the server, and the phone reaches rank 0. The result is still far below
    // 1e12, which is refused further down.
    double best = 1e9 + std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
    std::string fullName = Get(phone->UpdatePlayerName("Ada"));
    EXPECT_TRUE(fullName.starts_with("Ada#")) << fullName;
    // The full name consists of the chosen name, a # and a number. Cutting off the three letters
    // of Ada leaves the # and the number, which must follow Bo unchanged.
    EXPECT_EQ(Get(phone->UpdatePlayerName("Bo")), "Bo" + fullName.substr(3)) << "The number belongs to the player";
    std::vector<Engine::Task<std::string>> together;
    // Sends best - 3, best, best - 2 and best - 1 together. The highest must remain, in whatever
    // order they arrive.
    for (double below : {3, 0, 2, 1}) together.push_back(phone->Call("addScore", {{"board", "weekly"}, {"score", best - below}}));
    for (auto& answer : together) Get(answer);
    // A score of 5 doesn't replace the better one, but its metadata is stored. The page below
    // shows the avatar together with the best score.
    Engine::Json row = Call(*phone, "addScore", {{"board", "weekly"}, {"score", 5}, {"metadata", R"({"avatar":"owl"})"}});
    EXPECT_EQ(row.at("score"), best);
    EXPECT_EQ(row.at("rank"), 0);
    // Renames the player after the score was added. The leaderboard must show the new name, not
    // the one from the time of the score.
    EXPECT_EQ(Get(phone->UpdatePlayerName("Ada")), fullName);
    // Half a point below the phone's score puts the tablet right behind it, at rank 1, because
    // ranks begin at 0.
    Call(*tablet, "addScore", {{"board", "weekly"}, {"score", best - 0.5}});
    Engine::Json page = Call(*tablet, "scores", {{"board", "weekly"}, {"limit", 2}});
    EXPECT_GE(page.at("total"), 2);
    EXPECT_EQ(page.at("results").at(0).at("playerId"), phone->PlayerId());
    EXPECT_EQ(page.at("results").at(0).at("playerName"), fullName);
    EXPECT_EQ(page.at("results").at(0).at("metadata"), R"({"avatar":"owl"})");
    EXPECT_EQ(page.at("results").at(1).at("playerId"), tablet->PlayerId());
    // With around 0, the answer contains just the caller's own row. A player without a score on
    // that board gets NotFound instead, as the request for allTime shows.
    Engine::Json around = Call(*tablet, "scores", {{"board", "weekly"}, {"around", 0}});
    EXPECT_EQ(around.at("results").at(0).at("rank"), 1);
    Engine::Json some = Call(*tablet, "scores", {{"board", "weekly"}, {"players", {phone->PlayerId(), "nobody"}}});
    EXPECT_THAT(some.at("results"), SizeIs(1));
    EXPECT_THAT(some.at("missing"), ElementsAre("nobody"));

    EXPECT_EQ(Refused(phone->Call("scores", {{"board", "allTime"}, {"around", 0}})), BackendError::NotFound);
    EXPECT_EQ(Refused(phone->Call("addScore", {{"board", "unheard of"}, {"score", 1}})), BackendError::NotFound);
    EXPECT_NE(Refused(phone->Call("addScore", {{"board", "weekly"}, {"score", "a lot"}})), 0);
    for (double impossible : {-1.0, 1e12}) {
        EXPECT_EQ(Refused(phone->Call("addScore", {{"board", "weekly"}, {"score", impossible}})), BackendError::InvalidArgument) << impossible;
    }
    EXPECT_EQ(Refused(phone->Call("addScore", {{"board", "weekly"}, {"score", 1}, {"metadata", std::string(20'000, 'x')}})), BackendError::TooMuch);
}

// Others can't see the score of a new player on this board yet. Each of the two sees a board with
// one row and takes rank 0, although 9 is better than 5.
TEST_P(Backend, ShowsScoresOfNewPlayersOnlyToThemselves) {
    auto rank = [](const Engine::Json& answer) { return answer.at("results").at(0).at("rank").get<int>(); };
    for (ABackend* player : {phone, tablet})
        EXPECT_EQ(Call(*player, "addScore", {{"board", "seasonRanks"}, {"score", player == phone ? 5 : 9}}).at("rank"), 0);
    for (ABackend* player : {phone, tablet}) {
        EXPECT_EQ(rank(Call(*player, "scores", {{"board", "seasonRanks"}, {"around", 0}})), 0);
        Engine::Json page = Call(*player, "scores", {{"board", "seasonRanks"}});
        EXPECT_EQ(page.at("total"), 1);
        ASSERT_THAT(page.at("results"), SizeIs(1));
        EXPECT_EQ(page.at("results").at(0).at("playerId"), player->PlayerId());
        // A request for both players returns the hidden one as missing, just like a player without
        // a score.
        Engine::Json both = Call(*player, "scores", {{"board", "seasonRanks"}, {"players", {phone->PlayerId(), tablet->PlayerId()}}});
        EXPECT_EQ(both.at("missing"), Engine::Json::array({(player == phone ? tablet : phone)->PlayerId()}));
    }
}

// Letters of all scripts, emoji and angle brackets are allowed. Refused are names that look empty,
// contain a line break or a character that reverses the direction of the text, or have 51
// characters. A # is refused because it separates the name from the player's number.
TEST_P(Backend, RefusesInvisibleOrMisleadingPlayerNames) {
    for (const char* name : {"Ada", "Лісовий Вартовий", "محمد الحارس", "🔥", "<b>"}) EXPECT_EQ(Refused(phone->UpdatePlayerName(name)), 0) << name;
    for (const char* name : {"", "  ", "\u200b", "a\nb", "\u202eAda", "Ada#1", "123456789012345678901234567890123456789012345678901"}) {
        EXPECT_EQ(Refused(phone->UpdatePlayerName(name)), BackendError::InvalidParameters) << name;
    }
}

// Compares the server's cycles with those that BoardCycle calculates on the device. Both must
// agree on the ID and the end of the current week, or the game would show the wrong time until the
// reset.
TEST_P(Backend, ReturnsLeaderboardCyclesAndRefusesEndedCycles) {
    Engine::Json cycles = Call(*phone, "cycles", {{"board", "weekly"}, {"limit", 2}});
    BoardCycle current = BoardCycle::At(7, DateTime::UtcNow());
    EXPECT_EQ(cycles.at("versionId"), current.Id);
    EXPECT_EQ(DateTime::Parse(cycles.at("nextReset").get<std::string>()), current.End);
    EXPECT_THAT(cycles.at("results"), SizeIs(2));
    // The results are the past cycles, newest first. The day before the start of the current cycle
    // lies in the previous one, so it gives the expected ID.
    EXPECT_EQ(cycles.at("results").at(0).at("id"), BoardCycle::At(7, current.Start - std::chrono::days(1)).Id);
    std::string last = cycles.at("results").at(0).at("id");
    EXPECT_EQ(Refused(phone->Call("addScore", {{"board", "weekly"}, {"score", 1}, {"cycle", last}})), BackendError::Conflict);
    EXPECT_FALSE(Call(*phone, "cycles", {{"board", "allTime"}}).contains("nextReset"));
    // A cycle of four weeks doesn't begin with the month. The 30th is 25 days after Monday the
    // 5th, and therefore still belongs to the cycle that began then.
    EXPECT_EQ(BoardCycle::At(28, DateTime(std::chrono::January / 30 / 2026)).Id, "2026-01-05") << "Cycles start on the same days as seasons";
}

// The values are no day at all, a day far in the future, and a valid first day followed by more
// text. The last one would pass if only the beginning of the text were read.
TEST_P(Backend, RefusesUnknownLeaderboardCycles) {
    for (const char* cycle : {"x", "2999-01-07", "2026-01-05 new"}) {
        EXPECT_EQ(Refused(phone->Call("scores", {{"board", "weekly"}, {"cycle", cycle}})), BackendError::NotFound) << cycle;
    }
    EXPECT_EQ(Refused(phone->Call("scores", {{"board", "unheard of"}, {"cycle", "2026-01-05"}})), BackendError::NotFound);
}

// Ends the session without telling the phone's backend, which therefore still believes in its
// access token until the next request fails.
TEST_P(Backend, NotifiesWhenTheSessionHasExpired) {
    int expired = 0;
    Engine::Signal<>::Listener count([&] { ++expired; });
    phone->SessionExpired.AddListener(count);
    if (auto* device = dynamic_cast<DeviceBackend*>(phone)) {
        device->ExpireSessions();
    } else {
        Get(Send("/logout", Engine::Json::object(), {"X-Parse-Session-Token: " + phone->AccessToken()}));
    }
    EXPECT_EQ(Refused(phone->LoadItems(PlayerArea::Private)), BackendError::InvalidAccessToken);
    // The signal must come once. The player stays known and signed in, but isn't authorized until
    // a new sign-in with the stored session token, which needs no new account.
    EXPECT_EQ(expired, 1);
    EXPECT_TRUE(phone->IsSignedIn());
    EXPECT_FALSE(phone->IsAuthorized());
    Get(phone->SignInAnonymously({.CreateAccount = false}));
    EXPECT_EQ(Refused(phone->LoadItems(PlayerArea::Private)), 0);
}

// The phone learns of its name from the player info, the tablet from the sign-in alone. A new
// player after a deletion must not inherit the state of the old one.
TEST_P(Backend, KnowsWhetherThePlayerIsLinked) {
    Get(phone->LinkWithPlatform(Password(), {}));
    Get(phone->GetPlayerInfo());
    EXPECT_TRUE(phone->IsLinked());
    Get(tablet->SignInWithPlatform(Password(), {.CreateAccount = false}));
    EXPECT_TRUE(tablet->IsLinked()) << "even if the next request fails";
    Get(phone->DeleteAccount("open sesame"));
    Get(phone->SignInAnonymously({}));
    EXPECT_FALSE(phone->IsLinked());
}

TEST_P(Backend, EndsTheSessionOnSignOut) {
    // The token must be copied before signing out, because it is needed later to check that the
    // session has ended.
    std::string token = phone->AccessToken(), id = phone->PlayerId();
    phone->SignOut();
    // SignOut returns before its request is finished. These frames give the device's backend the
    // time to remove the session from the file.
    for (int frame = 0; frame < 3; ++frame) application.Frame(0.1);
    if (Url().empty()) {
        EXPECT_THAT(DeviceWorld::Read(DeviceWorld::DefaultFile()).Player(id).Sessions, SizeIs(0));
        return;
    }
    Get(phone->SignInAnonymously({}));
    // Uses the old token in a raw request, since the phone itself has a new one by now. The
    // session is over once this is refused.
    auto isOver = [&] { return !Get(Send("/functions/player", Engine::Json::object(), {"X-Parse-Session-Token: " + token})).IsSuccess(); };
    // Waits until the session has ended, because SignOut doesn't wait for the request.
    EXPECT_TRUE(Engine::PlayUntil(isOver, Pause));
}

// Five requests with the same new ID arrive together, and all must get the same player. The count
// would also reveal players that were created in parallel and then abandoned.
TEST_P(BackendWithMasterKey, CreatesOnePlayerForParallelCustomIDSignIns) {
    int before = CountPlayers();
    std::vector<Engine::Task<Engine::Json>> together;
    for (int i = 0; i < 5; ++i) together.push_back(Ask("POST", "/functions/signInWithCustomID", {{"externalId", name}}));
    std::set<std::string> players;
    for (auto& answer : together) players.insert(Get(answer).at("result").at("userId"));
    EXPECT_THAT(players, SizeIs(1));
    EXPECT_EQ(CountPlayers(), before + 1);
}

// Renaming the table makes writing to the second database fail in the middle of the password
// change. The phone gets an error, but the tablet must be signed out all the same.
TEST_P(BackendWithMasterKey, SignsOutAThiefEvenIfTheRecordForRestoresFails) {
    Get(phone->LinkWithPlatform(Password("0"), {}));
    Get(tablet->SignInWithPlatform(Password("0"), {.CreateAccount = false}));
    ASSERT_EQ(Run("psql -q hexwatch_accounts -c 'ALTER TABLE account RENAME TO broken'"), 0);
    EXPECT_NE(Refused(phone->LinkWithPlatform(Password("1"), {.Password = "0"})), 0);
    EXPECT_EQ(Refused(tablet->LoadItems(PlayerArea::Private)), BackendError::InvalidAccessToken);
    // The later checks and tests need the table, so it gets its name back here. The checks before
    // it use EXPECT, which doesn't leave the test, so this line is reached even if they fail.
    ASSERT_EQ(Run("psql -q hexwatch_accounts -c 'ALTER TABLE broken RENAME TO account'"), 0);
    EXPECT_EQ(Refused(phone->LinkWithPlatform(Password("1"), {.Password = "0"})), 0) << "The player can repeat the change";
}

// Makes a backup, changes several accounts, and restores the backup. The restore brings back old
// saves, but must not bring back the old password, the deleted player or the state of the bans.
TEST_P(BackendWithMasterKey, RestoringABackupKeepsNewPasswordsDeletionsAndBans) {
    auto history = [&] { return Get(phone->LoadItems(PlayerArea::Private, "", CloudSave::CloudSaveKeys{"saveHistory"})).at("saveHistory").value; };
    ABackend& other = Device("other");
    ABackend &banned = Device("banned"), &pardoned = Device("pardoned");
    for (ABackend* each : {&other, &banned, &pardoned}) Get(each->SignInAnonymously({}));
    Ban(pardoned.PlayerId());
    Get(phone->LinkWithPlatform(Password("known to a thief"), {}));
    Get(tablet->SignInWithPlatform(Password("known to a thief"), {.CreateAccount = false}));
    std::string before = history();
    Get(other.SaveItems(PlayerArea::Private, {{"a", "1"}}));
    std::string file = (folder / "backup").string();
    // The dump contains the main database only. What must survive a restore is everything that
    // happens between this line and the restore: a ban, a lifted ban, a new password, a deletion
    // and a sign-in on a new device.
    ASSERT_EQ(Run("pg_dump -Fc hexwatch -f " + file), 0);
    Ban(banned.PlayerId());
    Engine::Json bans =
        Get(Ask("GET", "/classes/Notification?where=" + Core::UriUtils::Escape(fmt::format(R"({{"player":"{}"}})", pardoned.PlayerId())), {}));
    // Deleting the notification lifts the ban. The backup still contains it, so the restored data
    // alone would lock this player out again.
    Get(Ask("DELETE", "/classes/Notification/" + bans.at("results").at(0).at("objectId").get<std::string>(), {}));
    Get(phone->LinkWithPlatform(Password("new password"), {.Password = "known to a thief"}));
    Get(other.DeleteAccount());
    Get(Device("newer").SignInWithPlatform(Password("new password"), {.CreateAccount = false}));

    Sql(R"(CREATE TABLE "Newer" (player text REFERENCES "_User"))");  // the backup of an older version lacks some tables
    EXPECT_NE(Run(fmt::format("head -c 20000 {0} >{0}.half && tools/restore hexwatch {0}.half 2>/dev/null", file)), 0);
    // Meanwhile, a request uses two tables in the opposite order, so that each waits for the other.
    Run(R"(psql -qX hexwatch -c 'SELECT FROM "Newer"; SELECT pg_sleep(1); SELECT FROM "Item"' >/dev/null 2>&1 & sleep 0.3)");
    ASSERT_EQ(Run("tools/restore hexwatch " + file), 0);
    // The tablet was signed out by the password change after the backup. Its sessions are in the
    // backup, but neither these nor the old password may work again.
    EXPECT_NE(Refused(tablet->GetPlayerInfo()), 0) << "A restored session must not be accepted";
    EXPECT_EQ(Refused(tablet->SignInAnonymously({.CreateAccount = false})), BackendError::SignedOut);
    EXPECT_EQ(Refused(tablet->SignInWithPlatform(Password("known to a thief"), {.CreateAccount = false})), BackendError::InvalidParameters);
    EXPECT_EQ(Refused(other.SignInAnonymously({.CreateAccount = false})), BackendError::AccountDeleted);
    EXPECT_EQ(Refused(banned.SignInAnonymously({.CreateAccount = false})), BackendError::Banned);
    EXPECT_EQ(Refused(pardoned.SignInAnonymously({.CreateAccount = false})), 0);
    // This device signed in after the backup, so the restored server doesn't know its token. It
    // isn't reported as signed out, and signing in with the new password works at the end of the
    // test.
    EXPECT_EQ(Refused(Device("newer").SignInAnonymously({.CreateAccount = false})), BackendError::InvalidSessionToken);
    Get(phone->SignInAnonymously({.CreateAccount = false}));
    // The changed history tells the devices that their saves may be ahead of the server. Uploads
    // that still name the old one are refused.
    EXPECT_NE(history(), before);
    EXPECT_EQ(Refused(Device("newer").SignInWithPlatform(Password("new password"), {.CreateAccount = false})), 0);
}

// Parse refuses nested keys that contain a dollar sign, but the game's settings use them for
// types. The value must come back exactly as it was stored.
TEST_P(BackendWithMasterKey, AcceptsSettingsWithSpecialKeys) {
    Engine::Json condition = {{"$type", "WorldUnlckReq"}, {"_ActivationVal", 8}};
    auto set = [&](Engine::Json value) { Get(Ask("PUT", "/config", {{"params", {{name, std::move(value)}}}})); };
    set(condition);
    EXPECT_EQ(Engine::Json::parse(Get(phone->GetConfig()).at(name)), condition);
    set({{"__op", "Delete"}});
    // The object with __op isn't a value but an instruction of Parse to remove the setting, so it
    // must not be stored like the one before.
    EXPECT_FALSE(Get(phone->GetConfig()).contains(name));
    // A setting that is marked as masterKeyOnly must not reach the players.
    Get(Ask("PUT", "/config", {{"params", {{name, "secret"}}}, {"masterKeyOnly", {{name, true}}}}));
    EXPECT_FALSE(Get(phone->GetConfig()).contains(name));
}

// Moves the password change into the past instead of waiting. After 13 days the phone may still
// undo it, after 15 days it may not, which encloses the limit of 14 days from both sides.
TEST_P(BackendWithMasterKey, LetsTheFirstDeviceUndoAPasswordChangeFor14Days) {
    Get(phone->LinkWithPlatform(Password("0"), {}));
    Get(tablet->SignInWithPlatform(Password("0"), {.CreateAccount = false}));
    Get(tablet->LinkWithPlatform(Password("1"), {.Password = "0"}));
    for (int days : {13, 15}) {
        // The statement is inside single quotes for the shell, so its texts are enclosed in $$,
        // the other way to quote in PostgreSQL. Each entry supplies the table together with the
        // column to change.
        for (const char* date : {R"("FormerPassword" SET "createdAt")", R"("Device" SET "updatedAt")"})
            Sql(fmt::format("UPDATE {} = now() - interval $${} days$$ WHERE player = $${}$$", date, days, phone->PlayerId()));
        // Runs the server's regular cleanup, which must not remove the former password or the
        // device too early.
        Get(Ask("POST", "/functions/upkeep", {}));
        EXPECT_EQ(Return(*phone), days < 14 ? BackendError::SignedOutCanUndo : BackendError::SignedOut) << days;
    }
}

// Normally the first device can undo a password change. If support has ended that device, it must
// lose this right too, because somebody else may have it now.
TEST_P(BackendWithMasterKey, SupportCanSignOutALostDevicePermanently) {
    Get(phone->LinkWithPlatform(Password(), {}));
    Get(tablet->SignInWithPlatform(Password(), {.CreateAccount = false}));
    std::string where = fmt::format(R"({{"player":"{}"}})", phone->PlayerId());
    Engine::Json devices = Get(Ask("GET", "/classes/Device?order=createdAt&where=" + Core::UriUtils::Escape(where), {})).at("results");
    ASSERT_THAT(devices, SizeIs(2));
    // The devices are sorted by their creation, so the first entry is the phone.
    Engine::Json lost = {{"device", devices[0].at("objectId")}};
    // The player's own session isn't enough for this function; the same request with the master
    // key succeeds.
    EXPECT_FALSE(Get(Send("/functions/endDevice", lost, {"X-Parse-Session-Token: " + phone->AccessToken()})).IsSuccess());
    Get(Ask("POST", "/functions/endDevice", lost));
    EXPECT_EQ(Refused(phone->LoadItems(PlayerArea::Private)), BackendError::InvalidAccessToken);
    Get(tablet->LinkWithPlatform(Password("a long night"), {.Password = "open sesame"}));
    EXPECT_EQ(Return(*phone), BackendError::EndedBySupport) << "The lost device can't undo the change";
    EXPECT_EQ(Refused(tablet->LoadItems(PlayerArea::Private)), 0);
}

// A ban must end the session, hide the scores and prevent each kind of sign-in, and the player
// must be told the reason. Deleting the notification must undo it.
TEST_P(BackendWithMasterKey, ReportsTheReasonForABan) {
    Call(*phone, "addScore", {{"board", "allTime"}, {"score", 1}});
    // Connects the phone's player with an ID from elsewhere, so that the test can also check this
    // second way to sign in.
    auto signInElsewhere = [&] {
        return Ask("POST", "/functions/signInWithCustomID", {{"externalId", name}, {"accessToken", phone->AccessToken()}});
    };
    Get(signInElsewhere());
    // Parse returns 100 objects by default. With 101 other messages, a query that doesn't ask for
    // bans in particular could miss the ban.
    for (int i = 0; i < 101; ++i) Keep("Notification", {{"player", phone->PlayerId()}, {"message", "Hello"}});
    // A ban for an unknown player must fail, or support wouldn't notice a mistake in the ID.
    EXPECT_THROW(Ban("mistyped"), std::runtime_error);
    Engine::Json ban =
        Get(Ask("POST", "/classes/Notification", {{"player", phone->PlayerId()}, {"type", BackendNotification::Ban}, {"message", "No!"}}));
    EXPECT_EQ(Refused(phone->LoadItems(PlayerArea::Private)), BackendError::InvalidAccessToken);
    EXPECT_THAT(Call(*tablet, "scores", {{"board", "allTime"}, {"players", {phone->PlayerId()}}}).at("results"), SizeIs(0));
    EXPECT_THROW(Get(signInElsewhere()), std::runtime_error);
    phone->SignOut();
    std::string reason;
    try {
        Get(phone->SignInAnonymously({}));
    } catch (const RequestFailedError& error) {
        for (const BackendNotification& notification : error.Notifications) reason += notification.Message;
    }
    // The error contains only the message of the ban, and none of the 101 others.
    EXPECT_EQ(reason, "No!");
    Get(Ask("DELETE", "/classes/Notification/" + ban.at("objectId").get<std::string>(), {}));
    EXPECT_EQ(Refused(phone->SignInAnonymously({})), 0);
}

// Sends 84 guesses for one account, twelve for each of seven forms of the request. The forms
// differ in slashes, capital letters, the function, and a name or password in the URL. If each had
// its own count, far more than twelve guesses would get through.
TEST_P(BackendWithMasterKey, LimitsPasswordAttemptsRegardlessOfTheRequestPath) {
    Get(phone->LinkWithPlatform(Password(), {}));
    Engine::Json guess = {{"username", name}, {"password", "guess"}};
    std::vector<Engine::Task<Utils::HttpAnswer>> together;
    for (int i = 0; i < 12; ++i) {
        std::string other = "/login?username=other" + std::to_string(i), wrongPassword = "/login?username=" + name + "&password=guess";
        for (const std::string& path : std::vector<std::string>{"/login", "//login", "/login/", "/LOGIN", "/verifyPassword", other, wrongPassword}) {
            // Both addresses belong to the same customer, so their attempts are counted together.
            together.push_back(Send(path, guess, {From(i % 2 ? "2001:db8:1:2::7" : "2001:db8:1:3:3:4:5:6")}));
        }
    }
    // Status 404 means that the server has compared the password and found it wrong. Refused
    // attempts have another status.
    auto isLookedAt = [&](auto& answer) { return Get(answer).Status == 404; };
    EXPECT_THAT(std::ranges::count_if(together, isLookedAt), testing::AllOf(testing::Ge(5), testing::Le(12)));

    Get(phone->SaveItems(PlayerArea::Private, {{"a", "1"}}));  // players who are signed in aren't affected
    Engine::Json right = {{"username", name}, {"password", "open sesame"}};
    // This address differs from the two above within the first 48 bits, so it counts as another
    // customer.
    EXPECT_TRUE(Get(Send("/login", right, {From("2001:db8:2:2::7")})).IsSuccess()) << "The player can sign in from another network";
}

// Guesses until the server stops comparing passwords, and waits for the pause to end. Then 30
// guesses arrive at once, but at most 4 may be compared. A pause must not give back the whole
// number of attempts.
TEST_P(BackendWithMasterKey, LimitsPasswordAttemptsAgainAfterEachPause) {
    int guesses = 0;
    // Each guess is a new password, so the limit can't depend on repetitions of the same one.
    auto guess = [&] { return Send("/login", {{"username", name}, {"password", std::to_string(++guesses)}}, {From("198.51.100.6")}); };
    while (Get(guess()).Status == 404) ASSERT_LT(guesses, 20);
    std::this_thread::sleep_for(std::chrono::seconds(4));  // longer than the pause, which takes two seconds
    std::vector<Engine::Task<Utils::HttpAnswer>> together;
    for (int i = 0; i < 30; ++i) together.push_back(guess());
    EXPECT_LE(std::ranges::count_if(together, [&](auto& answer) { return Get(answer).Status == 404; }), 4);  // more than 2 only on a slow machine
}

// Somebody who tries many codes must be slowed down. After the limit is reached, existing codes
// are refused as well, with the same status 429.
TEST_P(BackendWithMasterKey, LimitsUnknownCodes) {
    auto guesser = JoinAt("198.51.100.10");
    auto isRefused = [&](const std::string& code) {
        return Get(Send("/functions/PromoCodes_ValidatePromoCode", {{"promoCode", code}}, guesser)).Status == 429;
    };
    int refused = 0;
    for (int i = 0; i < 120; ++i) refused += isRefused("GUESS" + std::to_string(i));
    EXPECT_GT(refused, 10);
    EXPECT_TRUE(isRefused("GOOD")) << "Otherwise, the refusals would tell which codes exist";
}

// Sends 50 requests for new accounts from one address at once. Each must be answered, either with
// a session or with the error for a wait that took too long, and none may be dropped silently.
TEST_P(BackendWithMasterKey, DelaysMassAccountCreationFromOneAddress) {
    auto begin = [](std::string secret) {
        Engine::Json player = {{"authData", {{"anonymous", {{"id", secret + std::string(32, 'x')}}}}}};
        return Send("/users", std::move(player), {From("198.51.100.7"), R"(X-Parse-Cloud-Context: {"createAccount": true})"});
    };
    auto start = std::chrono::steady_clock::now();
    std::vector<Engine::Task<Utils::HttpAnswer>> crowd;
    for (int i = 0; i < 50; ++i) crowd.push_back(begin(name + std::to_string(i)));
    for (auto& request : crowd) EXPECT_THAT(Get(request).Text, AnyOf(HasSubstr("sessionToken"), HasSubstr("waited for too long")));
    EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(900)) << "The accounts must be created one after another";
}

TEST_P(BackendWithMasterKey, LimitsTheStorageOfANewPlayer) {
    std::vector<Engine::Task<>> together;
    std::string large;  // can't be packed
    // Each number adds eight hexadecimal digits, so the text has exactly 90,000 letters. The
    // generator has its default seed, so the text is the same in each run.
    for (std::mt19937 random; large.size() < 90'000;) large += fmt::format("{:08x}", random());
    // The 15 items have 1,350,000 letters in all. Six of them, 540,000 letters, fit into the
    // storage of a new player.
    for (int i = 0; i < 15; ++i) together.push_back(phone->SaveItems(PlayerArea::Private, {{std::to_string(i), large}}));
    auto isRefused = [&](auto& request) { return Refused(request) == BackendError::TooMuch; };
    EXPECT_GT(std::ranges::count_if(together, isRefused), 0) << "others may have waited for too long on a busy machine";
    auto kept = Get(phone->LoadItems(PlayerArea::Private));
    EXPECT_THAT(kept, SizeIs(6));
    // An upload is stored as a whole or not at all. A refused one must not leave a part of an item
    // behind.
    EXPECT_TRUE(std::ranges::all_of(kept, [&](const auto& item) { return item.second.value == large; }));
}

// The ledger lists what a player has received. Each entry has an ID that is stored once, and a
// revision, so that a device can ask for what is new to it.
TEST_P(Backend, StoresEachGrantOnceAndReturnsItToAllDevices) {
    auto add = [&](std::vector<const char*> ids) {
        Engine::Json grants = Engine::Json::array();
        for (const char* id : ids) grants.push_back({{"id", id}, {"text", "gems"}});
        return phone->Call("grants", {{"add", grants}});
    };
    std::int64_t revision = 0;
    // Asks for the grants after the last known revision and remembers the new one. Each call
    // therefore returns only what was added since the call before.
    auto whatIsNew = [&] {
        std::vector<std::string> ids;
        Engine::Json answer = Call(*phone, "grants", {{"after", revision}});
        for (const Engine::Json& grant : answer.at("grants")) ids.push_back(grant.at("id"));
        revision = answer.at("revision");
        return ids;
    };
    Get(add({"film", "purchase"}));
    EXPECT_THAT(whatIsNew(), ElementsAre("film", "purchase"));
    std::vector<Engine::Task<std::string>> together;
    // The purchase is already known, and five parallel requests add the same gift. Only one new
    // entry may result.
    for (int i = 0; i < 5; ++i) together.push_back(add({"purchase", "gift"}));
    for (auto& answer : together) Get(answer);
    EXPECT_THAT(whatIsNew(), ElementsAre("gift"));

    // A code with a reward writes its own entry into the ledger, with an ID made from the code.
    // The repeated claim gets the same answer, but must not add a second entry.
    Engine::Json claim = {{"promoCode", "GOOD"}, {"request", "one"}, {"brings", "coins"}};
    for (int i = 0; i < 2; ++i) EXPECT_EQ(Call(*phone, "PromoCodes_ClaimPromoCode", claim), 1);
    EXPECT_THAT(whatIsNew(), ElementsAre("code:GOOD"));
    Get(tablet->SignInAnonymously({}));  // simulates a new account for a save that already contains the reward of the code
    Get(tablet->Call("grants", {{"add", {{{"id", "code:GOOD"}, {"text", "coins"}}}}}));
    // The entry from the transferred save is enough to count the code as used, although this
    // account has never claimed it.
    EXPECT_EQ(Call(*tablet, "PromoCodes_ClaimPromoCode", claim), -101);
}

// Raises the number of gems that the server believes step by step, so the order of the checks
// matters. The number depends on the age of the account, the recorded purchases and the gifts of
// support.
TEST_P(BackendWithMasterKey, RefusesSavesWithMoreGemsThanTheReceiptsCover) {
    auto save = [&](const char* gems) {
        Engine::Json wallets = {{"w", {{"Global", {{"a", {{"gems", Engine::Json::parse(gems)}}}}}}}};
        return Refused(phone->SaveItems(PlayerArea::Private, {{"save", {{"values", {{"wallets", std::move(wallets)}}}}}}));
    };
    // One of the values is a number written as text. It must be counted like a number, or the
    // check could be avoided.
    for (const char* made : {"9999999", "\"9999999\"", "14000"}) EXPECT_EQ(save(made), BackendError::InvalidArgument) << made;
    EXPECT_EQ(save("1450"), 0);
    auto receipt = [](int gems) { return Engine::Json{{"$type", "crcIRew"}, {"UID", "gems"}, {"V", gems}}.dump(); };
    Get(phone->Call("grants",
                    {{"add", {{{"id", "order:1:gems_casket:1"}, {"text", receipt(4000)}}, {{"id", "order:2:x:1"}, {"text", receipt(9'999'999)}}}}}));
    // With the purchases, 14,000 gems are accepted, which were too many before. The second order
    // claims 9,999,999, but 54,000 are still refused, so the number in the text isn't simply
    // believed.
    EXPECT_EQ(save("14000"), 0);
    EXPECT_EQ(save("54000"), BackendError::InvalidArgument);
    // Makes the account 90 days old. This alone raises the limit above 54,000, but not to
    // 9,999,999.
    Run(fmt::format(R"(psql -qX -d hexwatch -c 'UPDATE "_User" SET "createdAt" = now() - interval $$90 days$$ WHERE "objectId" = $${}$$')",
                    phone->PlayerId()));
    EXPECT_EQ(save("54000"), 0) << "Older players can have earned more";
    EXPECT_EQ(save("9999999"), BackendError::InvalidArgument);
    auto give = [&](int gems) {
        Keep("Grant", {{"player", phone->PlayerId()}, {"key", "support:1"}, {"revision", 1}, {"gems", gems}, {"text", receipt(gems)}});
    };
    give(20'000);
    // The gift of 20,000 is added to the 54,000 that were accepted before, which makes 74,000.
    EXPECT_EQ(save("74000"), 0) << "Support has given gems to the player";
    give(-100'000);
    EXPECT_EQ(save("74000"), 0) << "A negative gift must not prevent the player from saving";

    // The game also reads these forms.
    static constexpr const char* rich = R"({"w": {"Global": {"a": {"gems": 9999999}}}})";
    // The wallets appear as JSON inside a text, under a key that occurs a second time with an
    // empty object, and after a comment. A server that only understood strict JSON, or only looked
    // at the last of two equal keys, would overlook the gems.
    for (const std::string& text :
         {fmt::format(R"({{"values": {{"wallets": {}}}}})", Engine::Json(rich).dump()),
          fmt::format(R"({{"values": {{"wallets": {}, "wallets": {{}}}}}})", rich), fmt::format(R"(/**/ {{"values": {{"wallets": {}}}}})", rich)}) {
        // Calls the function directly, because SaveItems would convert the value to regular JSON
        // first, and these forms would be lost.
        Engine::Json items = {{{"key", "save"}, {"text", text}}};
        EXPECT_EQ(Refused(phone->Call("save", {{"area", "private"}, {"items", items}})), BackendError::InvalidArgument) << text;
    }
}

// Fills the ledger with 1,000 entries and then uploads a large save. The ledger must not take up
// the room that the save needs.
TEST_P(BackendWithMasterKey, KeepsRoomForTheSaveIfTheLedgerIsFull) {
    auto add = [&](int first, const std::string& text) {
        Engine::Json grants = Engine::Json::array();
        for (int i = first; i < first + 100; ++i) grants.push_back({{"id", "video:" + std::to_string(i)}, {"text", text}});
        // The revision after which the answer shall begin is higher than any that occurs here, so
        // the answers don't repeat the growing list.
        Get(phone->Call("grants", {{"after", 1e15}, {"add", std::move(grants)}}));
    };
    // The first hundred entries are worth 100 gems each, 10,000 in all. Without them, a new player
    // couldn't save 19,000 gems. The 900 entries that follow contain none.
    add(0, R"({"$type": "crcIRew", "UID": "gems", "V": 100})");
    for (int first = 100; first < 1000; first += 100) add(first, "coins");
    std::string noise;  // can't be packed
    // Draws from the 64 characters between 0 and o. The backslash is one of them and is removed
    // afterwards, because JSON would write it as two characters and enlarge the save.
    for (std::mt19937 random(1); noise.size() < 200'000;) noise += static_cast<char>('0' + random() % 64);
    std::erase_if(noise, [](char letter) { return letter == '\\'; });
    Engine::Json save = {{"values", {{"wallets", {{"w", {{"Global", {{"a", {{"gems", 19'000}}}}}}}}}, {"noise", noise}}}};
    EXPECT_EQ(Refused(phone->SaveItems(PlayerArea::Private, {{"save", save}})), 0) << "Gems count even if their grants were deleted";
}

// Support sets the common password here. Players may have chosen it before such passwords were refused.
TEST_P(BackendWithMasterKey, MovesANameWithACommonPassword) {
    // Sets the password with the master key, since a player could no longer choose it. The tablet
    // must still be able to prove with it that the name may be moved, although it isn't fit for a
    // new account.
    Get(phone->LinkWithPlatform(Password(), {}));
    Get(Ask("PUT", "/users/" + phone->PlayerId(), {{"password", "12345678"}}));
    EXPECT_EQ(Refused(tablet->LinkWithPlatform(Password("12345678"), {.ForceLink = true})), 0);
    EXPECT_EQ(Get(tablet->GetPlayerInfo()).FindIdentity(PlatformProof::NameAndPassword), name);
}

// Another node of the server. Requests to it send "Connection: close", because its end waits up to 20 seconds for open connections.
class AnotherNode {
public:
    // The new node writes into its own data folder, but joins the database of the first one. If
    // the first node listens on port 8000, the database has 8001 and this node gets 8002.
    AnotherNode(const std::string& firstUrl, const std::filesystem::path& folder, const std::string& settings = "") {
        Engine::WriteFile(folder / "node/password", std::getenv("TEST_BACKEND_PASSWORD"));
        Engine::WriteFile(folder / "node/master-key", std::getenv("TEST_BACKEND_KEY"));
        int port = std::stoi(firstUrl.substr(firstUrl.rfind(':') + 1)) + 2;
        // With exec, the shell is replaced by the server, so process is the server's own ID and
        // the signal in the destructor reaches it. Through setpriv, the server also ends if the
        // test program dies before the destructor runs.
        std::string command = fmt::format("{} exec setpriv --pdeathsig TERM tools/backend --port {} --join 127.0.0.1:{} --data {}/node "
                                          "--content services/cloud/tests/content >/dev/null 2>&1",
                                          settings, port, port - 1, folder.string());
        url = fmt::format("http://127.0.0.1:{}", port);
        process = fork();
        if (!process) execl("/bin/sh", "sh", "-c", command.c_str(), nullptr);
    }
    ~AnotherNode() {
        // Waits for the end of the process, so that the port is free again when the next test
        // starts a node.
        kill(process, SIGTERM);
        waitpid(process, nullptr, 0);
    }
    // A copy would stop the same process a second time.
    AnotherNode(const AnotherNode&) = delete;

    std::string url;
    pid_t process;
};

// A stopped process still exists and keeps its connections, so its parent doesn't notice an exit.
// The server must find out by itself that the process no longer answers, and replace it.
TEST_P(BackendWithMasterKey, ReplacesANodeThatHangs) {
    AnotherNode node(Url(), folder);
    auto isAnswering = [&] { return Get(Utils::SendHttp({.Url = node.url + "/alive", .Headers = {"Connection: close"}})).IsSuccess(); };
    ASSERT_TRUE(Engine::PlayUntil(isAnswering, Pause)) << "The node doesn't start";
    // Stops only a child of this node whose command line begins with node. The first server, which
    // the other tests need, isn't affected.
    ASSERT_EQ(std::system(fmt::format("pkill -STOP -f -P {} ^node", node.process).c_str()), 0);
    EXPECT_TRUE(Engine::PlayUntil(isAnswering, Pause));
}

// The key of the store is created for this test.
TEST_P(BackendWithMasterKey, CountsOnlyPurchasesThatAStoreHasSigned) {
    // Runs a command in the test's folder and returns what it has written to the file named
    // output. A command that doesn't write there returns the text of an earlier one.
    auto run = [&](const std::string& command) {
        EXPECT_EQ(std::system(fmt::format("cd {} && {}", folder.string(), command).c_str()), 0) << command;
        return Engine::ReadFile(folder / "output").value_or("");
    };
    // Creates a key pair. The node gets the public half, and sign uses the private one in place of
    // the store.
    std::string key = run("openssl genrsa -out key 2048 2>/dev/null && openssl rsa -in key -pubout -outform DER 2>/dev/null | base64 -w0 >output");
    AnotherNode node(Url(), folder, "STORE_KEYS=" + key);
    auto call = [&](ABackend& player, const std::string& function, Engine::Json arguments) {
        std::vector<std::string> headers = {"X-Parse-Application-Id: hexwatch", "X-Parse-Session-Token: " + player.AccessToken(),
                                            "Connection: close"};
        return Get(Utils::SendHttp(
                       {.Url = node.url + "/parse/functions/" + function, .Verb = "POST", .Headers = std::move(headers), .Body = arguments.dump()}))
            .Status;
    };
    // The text claims 4,000 gems for each purchase, whatever the product. The checks below show
    // that the signed receipt counts and not this text.
    auto buy = [&](ABackend& player, const std::string& order, const std::string& receipt) {
        Engine::Json gems = {{"$type", "crcIRew"}, {"UID", "gems"}, {"V", 4000}};
        EXPECT_EQ(call(player, "grants", {{"add", {{{"id", order}, {"text", gems.dump()}, {"receipt", receipt}}}}}), 200);
    };
    auto save = [&](ABackend& player, int gems) {
        Engine::Json text = {{"values", {{"wallets", {{"w", {{"Global", {{"a", {{"gems", gems}}}}}}}}}}}};
        return call(player, "save", {{"items", {{{"key", "save"}, {"text", text.dump()}}}}});
    };
    ASSERT_TRUE(Engine::PlayUntil([&] { return call(*phone, "player", Engine::Json::object()) == 200; }, Pause)) << "The node doesn't start";

    // The order's ID consists of the random name and the product, so two receipts for a casket
    // belong to the same order. The space is added after signing, which makes the signature
    // invalid for the changed text.
    auto sign = [&](const char* product, const char* space = "", int state = 0) {
        std::string order = Engine::Json{{"orderId", name + product}, {"productId", product}, {"purchaseState", state}}.dump();
        std::string signature = run(fmt::format("echo -n '{}' | openssl dgst -sha1 -sign key | base64 -w0 >output", order));
        return Engine::Json{{"json", order + space}, {"signature", signature}}.dump();
    };
    buy(*phone, "unsigned", sign("casket", " "));
    buy(*phone, "small", sign("handful"));
    // The handful raises the limit to at least 10,080 but less than 10,200 gems. The 4,000 of its
    // text would have allowed more.
    EXPECT_EQ(save(*phone, 10'080), 200);
    EXPECT_EQ(save(*phone, 10'200), 400) << "The product in the receipt decides";
    buy(*phone, "unpaid", sign("casket", "", 4));
    EXPECT_EQ(save(*phone, 10'200), 400) << "The order isn't paid yet";
    // Enters the same order under two IDs. The limit rises by 4,000 once: 14,080 gems are
    // accepted, and 14,200 are not.
    for (const char* id : {"first", "second"}) buy(*phone, id, sign("casket"));
    EXPECT_EQ(save(*phone, 14'080), 200);
    EXPECT_EQ(save(*phone, 14'200), 400) << "A receipt only counts once";
    Get(phone->DeleteAccount());
    // Offers the phone's order again for another player, after the first owner was deleted. It
    // must not count a second time.
    buy(*tablet, "stolen", sign("casket"));
    EXPECT_EQ(save(*tablet, 14'000), 400) << "A receipt stays known after its player was deleted";
}

// Each request tries another name, so only the shared address can slow the crowd down. The request
// from a second address must be answered while some of the 60 still wait.
TEST_P(BackendWithMasterKey, DelaysRequestsPerAddressWithoutDelayingOthers) {
    int guesses = 0;
    auto guess = [&](const char* address) {
        return Send("/login", {{"username", name + std::to_string(++guesses)}, {"password", "guess"}}, {From(address)});
    };
    std::vector<Engine::Task<Utils::HttpAnswer>> crowd;
    for (int i = 0; i < 60; ++i) crowd.push_back(guess("198.51.100.8"));
    EXPECT_EQ(Get(guess("198.51.100.9")).Status, 404);
    EXPECT_GT(std::ranges::count_if(crowd, [](const auto& each) { return !each.IsDone(); }), 0) << "The last of them has to wait for ten seconds";
    // Waits for the rest, so that the delayed requests don't run into the next test.
    for (auto& each : crowd) Get(each);
}

// The body has the fields for all of these paths, so that a refusal isn't just due to a missing
// role name or device type.
TEST_P(BackendWithMasterKey, RefusesWritesWithoutASession) {
    EXPECT_TRUE(Get(Utils::SendHttp({.Url = Url() + "/health", .Verb = "HEAD"})).IsSuccess()) << "Games check their connection with this request";
    for (const char* path : {"/roles", "/installations", "/classes/Score", "/classes/New"}) {
        EXPECT_FALSE(Get(Send(path, {{"name", "Owner"}, {"installationId", "1"}, {"deviceType", "android"}})).IsSuccess()) << path;
    }
}

// The record of a deletion is kept only if a restored backup could bring the player's data back.
// For a player with neither a name nor a save, nothing may remain.
TEST_P(BackendWithMasterKey, KeepsNoDataOfADeletedPlayer) {
    // Writes the item with the master key, as a request would that another node had already
    // accepted.
    auto save = [&](const std::string& player, const char* key) {
        Keep("Item", {{"objectId", player + key}, {"player", player}, {"area", "public"}, {"key", key}, {"text", "Ada"}});
    };
    auto isForgotten = [&](const std::string& player) {
        // The pattern must match the whole line, so 10 isn't mistaken for 0.
        return Run(fmt::format(R"(psql -qXAt -d hexwatch_accounts -c 'SELECT count(*) FROM account WHERE player = $${}$$' | grep -qx 0)", player)) ==
               0;
    };
    std::string saved = phone->PlayerId(), unused = tablet->PlayerId();
    save(saved, "name");
    for (ABackend* device : {phone, tablet}) Get(device->DeleteAccount());
    EXPECT_FALSE(isForgotten(saved)) << "The deletion must be repeated after a restore";
    EXPECT_TRUE(isForgotten(unused)) << "This account had neither a name nor a save";
    // The tablet has just deleted its own account, and needs a new player to read the items of
    // others.
    Get(tablet->SignInAnonymously({}));
    EXPECT_THAT(Get(tablet->LoadItems(PlayerArea::Public, saved)), SizeIs(0));
    // Another node of the server may still have accepted a request from the player's other device.
    EXPECT_THROW(save(saved, "late"), std::runtime_error);
}

// Each case is a player just before or beyond a limit. A player without a name is kept after 80
// days, but not after 100; one with a name after 300, but not after 400. Seven days with a save,
// or a value in knownSince, keep a player for good.
TEST_P(BackendWithMasterKey, DeletesOnlyPlayersWhoHavePlayedLittle) {
    struct Case {
        const char *id, *loginName, *knownSince;
        int days, daysAway;  // days with a save, and days since the last visit
        bool isKept;
    };
    static constexpr Case cases[] = {{"empty", "NULL", "NULL", 0, 2, false},          {"away", "NULL", "NULL", 1, 80, true},
                                     {"gone", "NULL", "NULL", 6, 100, false},         {"named", "$$Ann$$", "NULL", 0, 300, true},
                                     {"forgotten", "$$Ann$$", "NULL", 6, 400, false}, {"faithful", "NULL", "NULL", 7, 4000, true},
                                     {"customer", "NULL", "now()", 1, 4000, true}};
    for (const Case& each : cases) {
        // Creates the players directly in the database, because their past can't be simulated with
        // requests. The random name is part of the ID, so that repeated runs don't collide.
        Sql(fmt::format(R"(INSERT INTO "_User" ("objectId", "loginName", "knownSince", days, "createdAt")
            VALUES ($${}$$, {}, {}, {}, now() - interval $${} days$$))",
                        name + each.id, each.loginName, each.knownSince, each.days, each.daysAway));
    }
    Get(Ask("POST", "/functions/upkeep", {}));
    for (const Case& each : cases) {
        std::string count = fmt::format(R"(SELECT count(*) FROM "_User" WHERE "objectId" = $${}$$)", name + each.id);
        // The count must be exactly 1 for the command to succeed, so the comparison gives true for
        // a player who still exists.
        EXPECT_EQ(Run(fmt::format("psql -qXAt -d hexwatch -c '{}' | grep -qx 1", count)) == 0, each.isKept) << each.id;
    }
}

// Holds back each answer of a function for a second after the data was written. This gives a test
// the time to sign out while the answer is on its way.
class SlowBackend : public DeviceBackend {
protected:
    Engine::Task<std::string> RequestCall(std::string function, Engine::Json arguments) override {
        std::string answer = co_await DeviceBackend::RequestCall(std::move(function), std::move(arguments));
        co_await Engine::UnscaledSeconds(1);
        co_return answer;
    }
};

TEST(SlowBackendTest, IgnoresAnswersForAPlayerWhoHasSignedOut) {
    std::filesystem::path folder = testing::TempDir() + "slow-" + std::to_string(getpid());
    Engine::Paths::SetPersistentData(folder);
    Engine::Application application;
    auto& backend = Engine::StageObject::Create("Backend").AddComponent<SlowBackend>();
    backend.SignInAnonymously({}).Result();
    // Both requests are begun for the first player. Before their answers arrive, that player signs
    // out and the next sign-in follows.
    auto renaming = backend.UpdatePlayerName("Ada");
    auto loading = backend.GetPlayerInfo();
    backend.SignOut(true);
    backend.SignInAnonymously({}).Result();
    // One frame of 1.1 seconds ends the delay of one second, so both late answers arrive now. They
    // must fail, and neither the name nor the player info may be entered for the new player.
    application.Frame(1.1);
    EXPECT_THROW(renaming.Result(), RequestFailedError);
    EXPECT_THROW(loading.Result(), RequestFailedError);
    EXPECT_EQ(backend.PlayerName(), "");
    EXPECT_EQ(backend.LastPlayerInfo().Id, "");
    Engine::Paths::SetPersistentData({});
    std::filesystem::remove_all(folder);
}

// Connects a ParseBackend to a local server whose answer each test can choose. The constructor
// signs in the player ada, so that the tests can check that a bad answer leaves this player
// untouched.
class ParseBackendTest : public testing::Test {
protected:
    ParseBackendTest() {
        Engine::Paths::SetPersistentData(testing::TempDir() + "no-sense-" + std::to_string(getpid()));
        backend = &Engine::StageObject::Create("Backend").AddComponent<ParseBackend>();
        backend->SetUrl(server.url);
        // Must be set before the first request. The same answer serves both requests: the check of
        // the connection needs only the echo, and the sign-in also the ID and the token.
        answer = R"({"objectId": "ada", "sessionToken": "x"})";
        Finish(backend->Initialize(""));
        Finish(backend->SignInAnonymously({}));
    }
    ~ParseBackendTest() override { Engine::Paths::SetPersistentData({}); }
    void Finish(Engine::Task<> task) {
        // Sleeps between the frames, because the answers come over a real connection and not with
        // the simulated time.
        for (; !task.IsDone(); std::this_thread::sleep_for(std::chrono::milliseconds(1))) application.Frame(0.01);
        task.Result();
    }
    int Refused(Engine::Task<> task) {
        try {
            Finish(std::move(task));
            return 0;
        } catch (const RequestFailedError& error) {
            return error.ErrorCode;
        }
    }
    // Returns the prepared answer. Begins it with the echo of the request, as the server does, unless it comes from a stranger.
    std::string Answer(const Utils::LocalServer::Request& request) {
        // Replaces the first line of the answer, which has 17 characters with its line break, to
        // add a date in the far future. The backend must not take over the time of a stranger.
        if (isStranger) return "HTTP/1.0 200 OK\r\nDate: Mon, 01 Jan 2035 00:00:00 GMT\r\n" + Utils::LocalServer::Ok(answer).substr(17);
        // The name of the header with its colon and space has eight characters, and the secret
        // after it has 64.
        std::string echo = request.Text.substr(request.Text.find("X-Echo: ") + 8, 64);
        // Puts the echo in front of the members of the prepared object. The comma is left out for
        // an empty object, where it would make the JSON invalid. Other answers, such as a list or
        // a web page, can't contain an echo and are sent as they are.
        lastAnswer = answer.starts_with('{') ? fmt::format(R"({{"echo": "{}"{}{})", echo, answer == "{}" ? "" : ",", answer.substr(1)) : answer;
        return Utils::LocalServer::Ok(lastAnswer);
    }

    std::string answer, lastAnswer;
    bool isStranger = false;
    // Declared after the strings that its answers use. Members are destroyed in reverse order, so
    // the server ends before they do.
    Utils::LocalServer server{[this](const Utils::LocalServer::Request& request) { return Answer(request); }};
    Engine::Application application;
    ParseBackend* backend = nullptr;
};

// Otherwise the game would believe that its save has arrived, or that the account was deleted.
TEST_F(ParseBackendTest, TakesTheAnswersOfStrangersForOutages) {
    // This answer contains a valid echo, but for an earlier request. It must be refused like one
    // without an echo.
    const std::string earlierAnswer = lastAnswer;
    isStranger = true;
    for (const std::string& each : {std::string("{}"), std::string(R"({"code": 10012, "error": "x"})"), earlierAnswer}) {
        // The assignment also sets the answer that the server will send, not only the text for a
        // failed check.
        SCOPED_TRACE(answer = each);
        EXPECT_EQ(Refused(backend->SaveItems(PlayerArea::Private, {{"a", "1"}})), BackendError::Unavailable);
        EXPECT_EQ(Refused(backend->SignInAnonymously({})), BackendError::Unavailable);
    }
    EXPECT_FALSE(backend->IsServerTimeKnown());
}

TEST_F(ParseBackendTest, RecognizesARefusalEvenIfAProxyHasChangedItsStatus) {
    // The local server sends this with status 200. The code in the body decides, and since it is
    // at least 400, it isn't converted.
    answer = R"({"code": 413, "error": "x"})";
    EXPECT_EQ(Refused(backend->SaveItems(PlayerArea::Private, {{"a", "1"}})), BackendError::TooMuch);
}

// Unexpected answers can come from a failing server. An answer can also be cut off halfway.
TEST_F(ParseBackendTest, TreatsAnInvalidAnswerAsAFailure) {
    // clang-format off
    static constexpr const char* answers[] = {
        "", "<html>Welcome to our hotel</html>", R"({"result": {"id")", "null", "[]", "{}", R"({"result": null})", R"({"result": 5})", R"({"result": false})",
        R"({"result": [5]})", R"({"result": {"id": 5}})", R"({"result": [{"key": 5, "text": "x"}]})", R"({"result": [{"key": "a", "text": "x", "modified": 20000}]})",
        R"({"code": 1e300, "error": 5})", R"({"code": 99999999999999999999, "error": "x"})", R"({"objectId": 5, "sessionToken": []})", R"({"params": 5})",
        R"({"objectId": "another", "sessionToken": "x", "authData": 5})"};
    // clang-format on
    using Request = std::function<Engine::Task<>(ABackend&)>;
    // Wraps requests that return a value in a task without one, so that Refused can run all of
    // them in the same way.
    static const auto requests = std::to_array<std::pair<const char*, Request>>(
        {{"sign in", [](ABackend& backend) { return backend.SignInAnonymously({}); }},
         {"password", [](ABackend& backend) { return backend.SignInWithPlatform({PlatformProof::NameAndPassword, "Ada", "x"}, {}); }},
         {"player", [](ABackend& backend) -> Engine::Task<> { co_await backend.GetPlayerInfo(); }},
         {"name", [](ABackend& backend) -> Engine::Task<> { co_await backend.UpdatePlayerName("Ada"); }},
         {"items", [](ABackend& backend) -> Engine::Task<> { co_await backend.LoadItems(PlayerArea::Private); }},
         {"config", [](ABackend& backend) -> Engine::Task<> { co_await backend.GetConfig(); }}});
    std::string known = *Engine::ReadFile(ABackend::SessionFile());
    for (const auto& [name, request] : requests) {
        // Objects get a valid echo and so reach the code that reads the members, while the other
        // answers already fail at the echo. The two odd codes aren't integers for nlohmann::json,
        // one being 1e300 and the other too large for 64 bits.
        for (const char* each : answers) {
            SCOPED_TRACE(fmt::format("{}: {}", name, each));
            answer = each;
            EXPECT_EQ(Refused(request(*backend)), BackendError::Unavailable);
            // One of the answers names another player but has a malformed member. It must not be
            // accepted in part: both the player in memory and the stored session have to stay as
            // they were.
            EXPECT_EQ(backend->PlayerId(), "ada");
            EXPECT_EQ(Engine::ReadFile(ABackend::SessionFile()), known);
        }
    }
}

// The parameter decides which backend the fixture creates. The device's backend has no master key
// and no database, so these tests are created for the server alone.
INSTANTIATE_TEST_SUITE_P(Any, BackendWithMasterKey, testing::Values("server"), [](const auto& info) { return std::string(info.param); });
INSTANTIATE_TEST_SUITE_P(Any, Backend, testing::Values("device", "server"), [](const auto& info) { return std::string(info.param); });

}  // namespace
}  // namespace Orvo::EngineGameServices
