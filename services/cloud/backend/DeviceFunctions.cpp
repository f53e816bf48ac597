/*
 * Runs the functions that the game calls by name, for one signed-in player, directly on the data
 * of a DeviceWorld. Call finds the name in the table of All and runs the method with the JSON
 * arguments; the result goes back as JSON, and most refusals are thrown as RequestFailedError. The
 * methods change the world only in memory, so storing it is up to the caller. They share the
 * caller's ID, the hash of the access token and one fixed time, so everything within a request is
 * judged at the same moment. Leaderboard methods must go through DaysOf before they use the board
 * settings.
 */
#include "services/cloud/backend/DeviceFunctions.h"

#include <nlohmann/json.hpp>
#include <random>

#include "engine/json/JsonSerializer.h"
#include "framework/core/time/DateTimeHelper.h"
#include "services/account/IPlayerAccount.h"

namespace Orvo::EngineGameServices {

using Engine::Json;

// The keys are the names that callers send, so changing one breaks its callers, while the methods
// can be renamed freely. The flag has to be "writes" for a method that changes the world, because
// OnlyReads reports it to the outside.
const std::map<std::string, DeviceFunctions::Function>& DeviceFunctions::All() {
    using F = DeviceFunctions;
    constexpr bool onlyReads = true, writes = false;
    static const std::map<std::string, Function> functions = {
        {"player", {&F::GetPlayer, onlyReads}},
        {"rename", {&F::Rename, writes}},
        {"link", {&F::Link, writes}},
        {"unlink", {&F::Unlink, writes}},
        {"deletePlayer", {&F::DeletePlayer, writes}},
        {"notifications", {&F::GetNotifications, onlyReads}},
        {"save", {&F::Save, writes}},
        {"items", {&F::FindItems, onlyReads}},
        {"itemsOf", {&F::FindItemsOf, onlyReads}},
        {"deleteItem", {&F::DeleteItem, writes}},
        {"grants", {&F::ExchangeGrants, writes}},
        {"PromoCodes_ValidatePromoCode", {&F::ValidateCode, onlyReads}},
        {"PromoCodes_ClaimPromoCode", {&F::ClaimCode, writes}},
        {"addScore", {&F::AddScore, writes}},
        {"scores", {&F::FindScores, onlyReads}},
        {"cycles", {&F::FindCycles, onlyReads}},
    };
    return functions;
}

// An unknown name counts as reading, because Call throws for it before anything is changed.
bool DeviceFunctions::OnlyReads(const std::string& function) {
    auto found = All().find(function);
    return found == All().end() || found->second.OnlyReads;
}

Json DeviceFunctions::Call(const std::string& function, const Json& arguments) {
    auto found = All().find(function);
    if (found == All().end()) throw RequestFailedError(BackendError::NotFound, "There is no function " + function);
    return (this->*found->second.Run)(arguments);
}

// Players

std::string DeviceFunctions::CallingDevice() {
    // Sessions is keyed by the hash of the device's session token, and its values are hashes of
    // access tokens. The search therefore goes by value, and the key it returns is what
    // SignOutOtherDevices compares with SessionTokens.
    auto device = std::ranges::find_if(CallingPlayer().Sessions, [this](const auto& session) { return session.second == _accessTokenHash; });
    if (device == CallingPlayer().Sessions.end()) throw RequestFailedError(BackendError::InvalidAccessToken, "The session has expired");
    return device->first;
}

// Throws if the request doesn't contain the current password. If a change of the password arrives twice, the account already has the new one, which
// is accepted as well.
void DeviceFunctions::RequirePassword(const Json& arguments) {
    // An account without a name has no password to ask for, so it passes.
    auto name = CallingPlayer().Identities.find(PlatformProof::NameAndPassword);
    if (name == CallingPlayer().Identities.end() || CallingPlayer().HasPassword(arguments.value("password", ""))) return;
    // For example, a request changes the password from "a" to "b" and arrives twice. The second
    // time "a" is wrong, but the name is already the sent userId and "b" is the current password,
    // so it passes. The secret is only read if the name matches, so requests without a secret,
    // like those to Unlink, normally don't get that far.
    bool isRepeated = arguments.value("userId", "") == name->second && CallingPlayer().HasPassword(arguments.at("secret").get<std::string>());
    if (!isRepeated) throw RequestFailedError(BackendError::InvalidParameters, "The current password is wrong");
}

Json DeviceFunctions::GetPlayer(const Json&) {
    return {{"id", _playerId}, {"createdAt", CallingPlayer().CreatedAt.UTC().ToText()}, {"identities", CallingPlayer().Identities}};
}

// Changes the player's public name, and adds the player's number. Nobody else has this number, so names that look the same can be distinguished.
Json DeviceFunctions::Rename(const Json& arguments) {
    std::string name = arguments.value("name", "");
    if (!Accounts::IsValidName(name)) throw RequestFailedError(BackendError::InvalidParameters, "A name has 1 to 50 letters, and no #");
    // From "Ada#0427" this takes "0427", so the number survives each renaming. For a player
    // without a name, find returns npos, adding 1 wraps around to 0, and the result is the whole
    // empty name, which means that there is no number yet.
    std::string number = CallingPlayer().Name.substr(CallingPlayer().Name.find('#') + 1);
    auto hasNumber = [&](const auto& player) { return player.second.Name.ends_with("#" + number); };
    if (number.empty()) {
        // Draws from 0000 to 9999 until no player has the number. It is padded, so 42 becomes
        // "0042".
        do number = fmt::format("{:04}", std::random_device()() % 10000);
        while (std::ranges::any_of(_world.Players, hasNumber));
    }
    std::string fullName = CallingPlayer().Name = name + "#" + number;
    // Each score has its own copy of the name, in past cycles too, so all copies are changed along
    // with the player.
    for (auto& [board, cycles] : _world.Boards) {
        for (auto& [cycle, scores] : cycles) {
            if (auto score = scores.find(_playerId); score != scores.end()) score->second.PlayerName = fullName;
        }
    }
    return fullName;
}

// Removes an identity, or prepares its replacement. Fails after too many password changes, because otherwise an attacker could push the owner's
// password out of the list of former passwords.
void DeviceFunctions::RemoveIdentity(DevicePlayer& player, const std::string& provider) {
    constexpr std::size_t maxPasswords = 10;
    // Only a name with a password leaves something behind. Identities of other providers are
    // simply gone, and removing one that the player doesn't have does nothing.
    if (player.Identities.erase(provider) == 0 || provider != PlatformProof::NameAndPassword) return;
    // Old entries go first, so that only recent changes count towards the limit.
    std::erase_if(player.FormerPasswords, [this](const FormerPassword& former) { return !former.IsRecent(_now); });
    if (player.FormerPasswords.size() >= maxPasswords)
        throw RequestFailedError(BackendError::TooManyRequests, "The name and password were changed too often");
    // The salt is kept with the hash because each password has its own. HadPassword needs both,
    // and FindPlayerWhoCanUndo checks whether such a recent entry exists.
    player.FormerPasswords.push_back({player.PasswordSalt, player.PasswordHash, _now});
}

// Gives the calling player an identity, which also serves to change the name or password. With
// "force" it can be taken from another player, who gets a notification.
Json DeviceFunctions::Link(const Json& arguments) {
    RequirePassword(arguments);
    PlatformProof proof{arguments.at("provider"), arguments.at("userId"), arguments.at("secret")};
    // FindOwner ignores the secret. That matters when players change their own password: the new
    // secret doesn't match the stored one yet, and FindByProof would refuse it.
    bool isOwn = _world.FindOwner(proof) == _playerId;
    // Empty if nobody has this identity. If the name belongs to somebody else and the password is
    // wrong, this throws, so "force" can't help there.
    std::string owner = isOwn ? _playerId : _world.FindByProof(proof);
    if (!owner.empty() && owner != _playerId) {
        if (!arguments.value("force", false)) throw RequestFailedError(BackendError::AccountAlreadyLinked, "That account belongs to another player");
        RemoveIdentity(_world.Player(owner), proof.Provider);
        std::string date = std::to_string(Utils::DateTimeHelper::ToEpochTimeMilliseconds(_now));
        _world.Player(owner).Notifications.push_back({.PlayerId = owner, .Type = BackendNotification::NameTaken, .CreatedAt = date});
    }
    // Has to come before AddProof, which overwrites the salt and hash that RemoveIdentity puts
    // into the former passwords.
    RemoveIdentity(CallingPlayer(), proof.Provider);
    DeviceWorld::AddProof(CallingPlayer(), proof);
    // Devices that signed in before the change have to sign in again, except the calling one.
    SignOutOtherDevices();
    return nullptr;
}

Json DeviceFunctions::Unlink(const Json& arguments) {
    RequirePassword(arguments);
    // The password hash stays in the player, but without the name RequirePassword no longer asks
    // for it.
    RemoveIdentity(CallingPlayer(), arguments.at("provider"));
    SignOutOtherDevices();
    return nullptr;
}

Json DeviceFunctions::DeletePlayer(const Json& arguments) {
    RequirePassword(arguments);
    // Has to run before the player is erased, because it takes the session tokens from the player
    // and notes for each that the account was deleted.
    _world.SignOutOtherDevices(CallingPlayer(), "", BackendError::AccountDeleted, _now);
    _world.Players.erase(_playerId);
    // Scores are stored in the boards under the player's ID and not in the player, so they are
    // removed separately from every cycle.
    for (auto& [board, cycles] : _world.Boards) {
        for (auto& [cycle, scores] : cycles) scores.erase(_playerId);
    }
    return nullptr;
}

// The engine's serializer knows the fields of a notification but produces text, so the text is
// parsed again to get a JSON value.
Json DeviceFunctions::GetNotifications(const Json&) { return Json::parse(Engine::JsonSerializer().Write(CallingPlayer().Notifications)); }

// Items

static PlayerArea AreaOf(const Json& arguments) { return arguments.value("area", "") == "public" ? PlayerArea::Public : PlayerArea::Private; }

// Stores items, provided that the device knew their current revision. "base" is the revision that
// the device's change started from, and "revision" is the new one.
Json DeviceFunctions::Save(const Json& arguments) {
    auto& items = CallingPlayer().Items(AreaOf(arguments));
    for (const Json& sentItem : arguments.at("items")) {
        std::string key = sentItem.at("key");
        // Creates an empty item if the key is new. Its revision is empty, so a "base" sent for a
        // new key has to be empty too.
        DeviceItem& item = items[key];
        // For example, an item goes from base "r1" to revision "r2" and the request is sent again.
        // Now the base "r1" no longer matches the stored "r2", but the sent revision does, so it
        // isn't a conflict.
        bool isRepeated = !item.Revision.empty() && sentItem.value("revision", "") == item.Revision;  // the request has arrived before
        bool isBasedOnCurrent = !sentItem.contains("base") || sentItem.at("base") == item.Revision || isRepeated;
        // Both "base" and "history" are optional, and without them nothing is compared. A
        // different history means that the device's revisions belong to other data than this
        // world's, even if they happen to match.
        if (!isBasedOnCurrent || sentItem.value("history", _world.History) != _world.History) {
            throw RequestFailedError(BackendError::Conflict, "Another device has changed the data");
        }
        item = {sentItem.at("text"), sentItem.value("revision", ""), _now};
        // ItemsIn returns only texts, so the revision is also stored as an item of its own. Saving
        // "progress" with revision "r2" adds "progressRevision" with the text "r2", which a device
        // can request by key.
        if (!item.Revision.empty()) items[key + "Revision"] = {item.Revision, "", _now};
    }
    return nullptr;
}

Json DeviceFunctions::FindItems(const Json& arguments) {
    auto player = _world.Players.find(arguments.value("player", _playerId));
    // Other players' items can be read only in the public area. A forbidden or unknown player
    // gives an empty list and not an error.
    bool mayRead = player != _world.Players.end() && (AreaOf(arguments) == PlayerArea::Public || player->first == _playerId);
    return mayRead ? ItemsIn(player->second, arguments) : Json::array();
}

// Reads the items of the player who has the given identity, who needn't be the calling one. For a
// name with a wrong password FindByProof throws, so an empty owner means that nobody has the
// identity.
Json DeviceFunctions::FindItemsOf(const Json& arguments) {
    std::string owner = _world.FindByProof({arguments.at("provider"), arguments.at("userId"), arguments.at("secret")});
    if (owner.empty()) throw RequestFailedError(BackendError::InvalidParameters, "There is no player with that name");
    return ItemsIn(_world.Player(owner), arguments);
}

Json DeviceFunctions::ItemsIn(DevicePlayer& player, const Json& arguments) const {
    Json items = Json::array();
    auto isRequested = [&](const std::string& key) {
        // Without "keys" every item is requested.
        return !arguments.contains("keys") || std::ranges::find(arguments.at("keys"), Json(key)) != arguments.at("keys").end();
    };
    for (const auto& [key, item] : player.Items(AreaOf(arguments))) {
        if (isRequested(key)) items.push_back({{"key", key}, {"text", item.Text}, {"modified", item.Modified.UTC().ToText()}});
    }
    // The history isn't a stored item, so it is added only if it was asked for by name. The first
    // check is needed because isRequested is true for everything if there are no keys.
    bool isHistoryRequested = arguments.contains("keys") && isRequested("saveHistory");
    if (isHistoryRequested) items.push_back({{"key", "saveHistory"}, {"text", _world.History}, {"modified", _now.ToText()}});
    return items;
}

Json DeviceFunctions::DeleteItem(const Json& arguments) {
    std::string key = arguments.at("key");
    // Deletes only from the private area. A repeated request finds nothing and gets NotFound.
    if (CallingPlayer().PrivateItems.erase(key) == 0) throw RequestFailedError(BackendError::NotFound, "There is no item " + key);
    return nullptr;
}

// Grants

void DeviceFunctions::AddGrant(const std::string& id, const std::string& text) {
    constexpr std::size_t maxGrants = 10'000;
    // A grant that is sent again keeps its first text and revision.
    if (HasGrant(id)) return;
    auto& grants = CallingPlayer().Grants;
    // Revisions start at 1 and go up in list order. They come from the last grant and not from the
    // size, because the oldest are dropped: after 10,001 grants the list holds revisions 2 to
    // 10,001, and the next one is 10,002.
    grants.push_back({id, text, grants.empty() ? 1 : grants.back().Revision + 1, _now});
    if (grants.size() > maxGrants) grants.erase(grants.begin());
}

// Adds the device's grants and returns those it doesn't have yet, which can include the ones it
// just sent.
Json DeviceFunctions::ExchangeGrants(const Json& arguments) {
    constexpr std::size_t longestId = 100, longestText = 100'000;
    const Json added = arguments.value("add", Json::array());
    // All grants are checked before the first is added, so one that is too large doesn't leave
    // half of the request behind. The sizes are in bytes.
    for (const Json& grant : added) {
        if (grant.at("id").get<std::string>().size() > longestId || grant.at("text").get<std::string>().size() > longestText) {
            throw RequestFailedError(BackendError::TooMuch, "The data is too large");
        }
    }
    for (const Json& grant : added) AddGrant(grant.at("id"), grant.at("text"));
    std::int64_t revision = arguments.value("after", std::int64_t(0));
    Json newer = Json::array();
    for (const DeviceGrant& grant : CallingPlayer().Grants) {
        if (grant.Revision <= revision) continue;
        newer.push_back({{"id", grant.Id}, {"text", grant.Text}, {"revision", grant.Revision}, {"time", grant.Time.UTC().ToText()}});
    }
    // The device sends this number as "after" next time. With revisions up to 7 and "after" 5, it
    // gets 6 and 7 and the number 7. If nothing is newer, it gets its own number back.
    if (!newer.empty()) revision = newer.back().at("revision");
    return {{"revision", revision}, {"isAll", true}, {"grants", std::move(newer)}};
}

// Codes

enum CodeAnswer { Empty = 0, Success = 1, Invalid = -100, AlreadyClaimed = -101, ClaimLimitReached = -102, Expired = -104 };

// The first reason that applies is the answer, so a code that the player has claimed stays
// AlreadyClaimed after it expires. Code data is returned only with Success, and callers use null
// to recognize a refusal.
std::pair<int, Json> DeviceFunctions::FindError(const std::string& text) {
    if (text.empty()) return {Empty, nullptr};
    // Without a configuration every code is invalid.
    const Json noCodes = Json::array(), &codes = _codes ? _codes->PromoCodes : noCodes;
    auto code = std::ranges::find_if(codes, [&](const Json& each) { return each.at("code") == text; });
    if (code == codes.end()) return {Invalid, nullptr};
    // The grant counts as well, because it can also have come from a device through
    // ExchangeGrants, which doesn't add to Codes.
    if (CallingPlayer().Codes.contains(text) || HasGrant("code:" + text)) return {AlreadyClaimed, nullptr};
    auto date = [&](const char* name) { return DateTime::Parse(code->at(name).get<std::string>()); };
    // The start belongs to the valid time, the expiration doesn't.
    if (date("startDate") > _now || date("expirationDate") <= _now) return {Expired, nullptr};
    int limit = code->value("claimLimit", 0);
    // Counts the players who have the code now, so a deleted player's claim is free again. With a
    // limit of 3, the fourth player is refused; a limit of 0 or none at all means unlimited.
    auto claims = std::ranges::count_if(_world.Players, [&](const auto& player) { return player.second.Codes.contains(text); });
    if (limit > 0 && claims >= limit) return {ClaimLimitReached, nullptr};
    return {Success, *code};
}

// Checks a code without claiming it. "Value" is JSON as text within the JSON answer, and it is
// empty if the code was refused.
Json DeviceFunctions::ValidateCode(const Json& arguments) {
    auto [answer, code] = FindError(arguments.value("promoCode", ""));
    return {{"ReturnCode", answer}, {"Value", code.is_null() ? "" : Json{{"code", code.at("code")}, {"actions", code.at("actions")}}.dump()}};
}

Json DeviceFunctions::ClaimCode(const Json& arguments) {
    std::string text = arguments.value("promoCode", ""), request = arguments.value("request", "");
    auto claimed = CallingPlayer().Claims.find(text);
    // Without this, a repeated request would get AlreadyClaimed although its first try succeeded.
    // Requests without an ID aren't stored below, so they don't match here.
    if (claimed != CallingPlayer().Claims.end() && claimed->second == request) return Success;  // the same request gets the same answer
    auto [answer, code] = FindError(text);
    if (code.is_null()) return answer;
    CallingPlayer().Codes.insert(text);
    if (!request.empty()) CallingPlayer().Claims[text] = request;
    // Stores what the code brings along with the claim, so the player's other devices receive it
    // through ExchangeGrants.
    if (arguments.contains("brings")) AddGrant("code:" + text, arguments.at("brings"));
    return answer;
}

// Leaderboards

namespace {

// Sorts by score, highest first. If scores are equal, the one that was reached earlier is first.
std::vector<std::pair<std::string, DeviceScore>> InOrder(const DeviceWorld::Scores& scores) {
    std::vector<std::pair<std::string, DeviceScore>> ordered(scores.begin(), scores.end());
    // Complete ties keep the order of the map, so that ranks don't change between requests.
    std::ranges::stable_sort(ordered, [](const auto& a, const auto& b) {
        return a.second.Score != b.second.Score ? a.second.Score > b.second.Score : a.second.Updated < b.second.Updated;
    });
    return ordered;
}

// Ranks are positions in the sorted list, so the best score has rank 0.
Json Row(const std::pair<std::string, DeviceScore>& score, std::size_t rank) {
    return {{"playerId", score.first},     {"playerName", score.second.PlayerName}, {"rank", rank},
            {"score", score.second.Score}, {"metadata", score.second.Metadata},     {"updatedTime", score.second.Updated.UTC().ToText()}};
}

Json CycleAsJson(const BoardCycle& cycle) {
    Json json = {{"id", cycle.Id}, {"start", cycle.Start.ToText()}};
    if (cycle.End) json["end"] = cycle.End->ToText();
    return json;
}

}  // namespace

// Returns the length of the board's cycles. It throws if there are no board settings, which is why
// IsPossible and IsNewcomer can use _boards without a check, as long as DaysOf was called before.
int DeviceFunctions::DaysOf(const Json& arguments) const {
    std::string board = arguments.at("board");
    if (_boards && _boards->Days.contains(board)) return _boards->Days.at(board);
    throw RequestFailedError(BackendError::NotFound, "There is no leaderboard " + board);
}

// Returns whether the player can have reached this score. The board's maximum per day is multiplied by the number of days since the cycle has
// started, or since the account was created if that was later.
bool DeviceFunctions::IsPossible(const std::string& board, double score, const DateTime& start) {
    auto maxPerDay = _boards->MostADay.find(board);
    // Days of the cycle are counted as begun, but the account's age as a fraction. With a cycle
    // that began 2.5 days ago and an account of 11 hours, this is min(3, 12 / 24) = 0.5, so a
    // maximum of 1000 per day allows 500. Without the extra hour, a new account could hardly have
    // any score.
    double days = std::min(std::floor(TotalOf<std::chrono::days>(_now - start)) + 1,
                           TotalOf<std::chrono::days>(_now - CallingPlayer().CreatedAt + std::chrono::hours(1)));
    return score >= 0 && score <= (maxPerDay == _boards->MostADay.end() ? 1e15 : maxPerDay->second) * days;
}

// With 2 days set for the board, an account counts as new until it is 48 hours old. Boards without
// such a setting have no newcomers, and players who don't exist aren't newcomers either.
bool DeviceFunctions::IsNewcomer(const std::string& player, const std::string& board) const {
    auto days = _boards->RankedAfter.find(board);
    auto found = _world.Players.find(player);
    return days != _boards->RankedAfter.end() && found != _world.Players.end() && _now - found->second.CreatedAt < std::chrono::days(days->second);
}

Json DeviceFunctions::AddScore(const Json& arguments) {
    BoardCycle cycle = BoardCycle::At(DaysOf(arguments), _now);
    // A device can send the cycle it played in, so a late score doesn't end up in the next one.
    if (arguments.value("cycle", cycle.Id) != cycle.Id) throw RequestFailedError(BackendError::Conflict, "That cycle is over");
    if (arguments.value("metadata", "").size() > 2000) throw RequestFailedError(BackendError::TooMuch, "The data is too large");
    double score = arguments.at("score").get<double>();
    if (!IsPossible(arguments.at("board"), score, cycle.Start))
        throw RequestFailedError(BackendError::InvalidArgument, "The score is higher than possible");
    DeviceWorld::Scores& scores = _world.Boards[arguments.at("board").get<std::string>()][cycle.Id];
    // Has to be asked before the next line, which creates the entry. Otherwise a first score that
    // isn't higher than the initial value would get no time.
    bool isFirst = !scores.contains(_playerId);
    DeviceScore& playersScore = scores[_playerId];
    // An equal score keeps its earlier time, which decides ties in InOrder.
    if (isFirst || score > playersScore.Score) {
        playersScore.Score = score;
        playersScore.Updated = _now;
    }
    // Name and metadata are updated even if the score isn't better.
    playersScore.PlayerName = CallingPlayer().Name;
    playersScore.Metadata = arguments.value("metadata", playersScore.Metadata);
    // There is always a result, because the score was just stored and FindScores doesn't hide
    // players from themselves.
    return FindScores({{"board", arguments.at("board")}, {"players", {_playerId}}}).at("results").at(0);
}

Json DeviceFunctions::FindScores(const Json& arguments) {
    std::string current = BoardCycle::At(DaysOf(arguments), _now).Id, cycle = arguments.value("cycle", current);
    // IDs of past cycles are dates like "2025-01-06", so comparing them as text compares them by
    // time.
    bool isPast = cycle.size() == 10 && cycle < current && cycle.find_first_not_of("0123456789-") == cycle.npos;
    if (cycle != current && !isPast) throw RequestFailedError(BackendError::NotFound, "There is no such cycle");
    auto ordered = InOrder(_world.Boards[arguments.at("board").get<std::string>()][cycle]);
    // Newcomers are removed before ranks and pages are determined, so the visible ranks have no
    // gaps. Newcomers do see themselves, so the same board can have different ranks for different
    // players.
    std::erase_if(ordered, [&](const auto& score) { return score.first != _playerId && IsNewcomer(score.first, arguments.at("board")); });
    // A negative offset becomes 0, and one behind the end gives an empty page.
    std::size_t offset = std::min<std::size_t>(std::max(arguments.value("offset", 0), 0), ordered.size());
    std::size_t end = offset + std::clamp(arguments.value("limit", 10), 0, 100);
    Json results = Json::array(), missing = Json::array();
    // Looks up certain players, regardless of offset and limit. Their ranks refer to the whole
    // board.
    if (arguments.contains("players")) {
        for (const Json& id : arguments.at("players")) {
            auto found = std::ranges::find(ordered, id.get<std::string>(), [](const auto& score) { return score.first; });
            if (found == ordered.end()) missing.push_back(id);
            else results.push_back(Row(*found, static_cast<std::size_t>(found - ordered.begin())));
        }
        return {{"results", results}, {"missing", missing}};
    }
    if (arguments.contains("around")) {
        auto players = std::ranges::find(ordered, _playerId, [](const auto& score) { return score.first; });
        if (players == ordered.end()) throw RequestFailedError(BackendError::NotFound, "The player has no score there");
        std::size_t index = static_cast<std::size_t>(players - ordered.begin()), range = std::clamp(arguments.value("around", 5), 0, 50);
        // The smaller value is subtracted because the index is unsigned and would wrap below 0.
        // With a range of 5, index 12 gives rows 7 to 17, and index 2 gives rows 0 to 7.
        offset = index - std::min(index, range);
        end = index + range + 1;
    }
    for (std::size_t i = offset; i < std::min(end, ordered.size()); ++i) results.push_back(Row(ordered[i], i));
    // "limit" is the size of the requested window, so near the end of the board there can be fewer
    // results.
    return {{"offset", offset}, {"limit", end - offset}, {"total", ordered.size()}, {"results", results}};
}

Json DeviceFunctions::FindCycles(const Json& arguments) {
    int days = DaysOf(arguments);
    BoardCycle current = BoardCycle::At(days, _now);
    Json past = Json::array();
    DateTime start = current.Start;
    // Lists past cycles from the newest to the oldest, calculated from the calendar, whether or
    // not they have scores. An endless board has none.
    for (int i = std::clamp(arguments.value("limit", 10), 0, 100); i > 0 && days > 0; --i) {
        // The day before a cycle's start lies in the previous cycle. With 7 days and a start on
        // 2025-01-20, the 19th leads to the cycle of 2025-01-13.
        BoardCycle before = BoardCycle::At(days, start - std::chrono::days(1));
        past.push_back(CycleAsJson(before));
        start = before.Start;
    }
    Json answer = {{"leaderboardId", arguments.at("board")}, {"results", past}, {"versionId", current.Id}, {"start", current.Start.ToText()}};
    if (current.End) answer["nextReset"] = current.End->ToText();
    return answer;
}

}  // namespace Orvo::EngineGameServices
