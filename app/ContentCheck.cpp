/*
 * Reads all JSON files below the content root, loads what they describe and gathers what is wrong
 * as a sorted list of sentences. While files are loaded, added converters look up texts and asset
 * names, and a log listener picks up errors. After that come the questions that need more than one
 * file: what nobody names, what is named and missing, and what two files claim at once. The order
 * in Run matters, since later steps use what earlier ones have collected: the files, the assets
 * with their IDs, all names in use and the goals of links.
 */
#include "app/ContentCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <regex>
#include <set>

#include "app/BattleCheck.h"
#include "app/FieldCheck.h"
#include "app/LessonCheck.h"
#include "app/SeasonCheck.h"
#include "app/TouchCheck.h"
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "engine/content/DataReader.h"
#include "engine/content/ObjectReader.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Names.h"
#include "engine/types/DidYouMean.h"
#include "framework/core/loader/LoadSetupDefinition.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/economy/rewards/RewardGenerators.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "framework/stats/control_expressions/AControlExpressionsHandler.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerCategories.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/quests/QuestPointTrack.h"

namespace App {

using namespace Engine;
using Orvo::Localization::Locale;

namespace {

// Texts and names are looked at while they are read, when it is known where they stand.

void CheckText(const JsonReader& reader, const Orvo::Localization::LocalizedString& text) {
    // A term is made of table and entry: "shop/title" gives "shop" and "title". Without a slash
    // the whole term is the table. The min then keeps substr from starting behind the end, which
    // would throw: for "shop" it starts at 4 instead of 5 and gives an empty entry.
    std::string term = text.GetTerm();
    std::string table = term.substr(0, term.find('/')), entry = term.substr(std::min(table.size() + 1, term.size()));
    if (term.empty() || Locale::FindIn(std::string(Locale::SourceLanguage), table, entry)) return;
    std::vector<std::string> known;
    // Only a failed lookup reads the whole file of texts, to suggest something close.
    Json tables = Content::Read(fmt::format("texts/{}", Locale::SourceLanguage));
    for (const auto& [name, entries] : tables.items()) {
        // If the table exists, only its own entries are suggested. If it doesn't, the table itself
        // may be misspelt, so the entries of all tables come into question.
        if (name != table && tables.contains(table)) continue;
        for (const auto& [other, value] : entries.items()) known.push_back(name + "/" + other);
    }
    reader.Fail(fmt::format("There is no text '{}' in texts/{}.json.{}", term, Locale::SourceLanguage, DidYouMean(term, known)));
}

// Reads the text as usual and looks it up right after, while the reader still knows the place in
// the file that a failure should name.
template <class T>
class TextCheck final : public ValueConverter<T> {
    void Write(JsonWriter& writer, const T& text) override { WriteJson(writer, text); }
    void Read(const JsonReader& reader, T& text) override {
        ReadJson(reader, text);
        CheckText(reader, text);
    }
};

// What is loaded later by its name. Its kinds have nothing in common but that.
class ReferenceCheck final : public JsonConverter {
    // Goes by the beginning of the readable type name, as the kinds share no base to ask for. If
    // the template or its namespace were renamed, this would match nothing and the check would
    // fall silent.
    bool CanConvert(const ValueKind&, const ClassInfo& type) const override { return ReadableName(type.Info()).starts_with("Engine::AssetReference<"); }
    void Write(JsonWriter& writer, const ValueKind& kind, const void* reference) override { kind.Write(writer, reference); }
    void Read(const JsonReader& reader, const ValueKind& kind, void* reference) override {
        kind.Read(reader, reference);
        std::string name = reader.Text();
        // An empty name means that nothing is referred to, and is allowed. It is compared only
        // after the value itself has been read.
        if (!name.empty() && !Assets::Exists(name)) reader.Fail(fmt::format("There is no asset '{}'.{}", name, DidYouMeanAsset(name)));
    }
};

// Holds all that one search collects. While it lives, its converters stand in DataReader::Checks
// and its listener hears the log, both of which are shared by the whole program. So there should
// be one Check at a time: the end of one clears the converters of all.
class Check {
public:
    // Errors that are only logged during loading become mistakes as well. The listener keeps a
    // pointer to this object, which is why the object can't be copied and has to remove the
    // listener at its end.
    Check() : _listener(Log::AddListener([this](const LogEntry& entry) {
        if (entry.level >= LogLevel::Error) Add(entry.text);
    })) {
        using namespace Orvo::Localization;
        DataReader::Checks = {std::make_shared<TextCheck<EngineLocalizedString>>(), std::make_shared<TextCheck<ColoredEngineLocalizedString>>(),
                              std::make_shared<ReferenceCheck>()};
    }
    ~Check() {
        DataReader::Checks.clear();
        Log::RemoveListener(_listener);
    }
    Check(const Check&) = delete;
    Check& operator=(const Check&) = delete;

    // Good for one call: the list of mistakes is moved out at the end, while _told still remembers
    // them and would hold back the same ones the next time.
    std::vector<std::string> Run() {
        ReadFiles();
        for (const auto& [id, data] : _files) Load(id, data);
        // Takes a copy of the mistakes as they are right after loading. A file with one of those
        // was perhaps read only in part, and the battle checks would then complain about fields
        // that are merely not filled. Mistakes found later don't change the answer.
        auto reads = [&, unclear = _mistakes](const std::string& id) {
            return std::ranges::none_of(unclear, [&](const std::string& mistake) { return mistake.starts_with(id + ".json:"); });
        };
        // Turns the loaded assets round, from object to ID. Whatever isn't loaded under its ID is
        // missing here and is later looked at only as JSON.
        for (const auto& [id, data] : _files) {
            if (Object* asset = Assets::FindLoaded(id)) _ids.emplace(asset, id);
        }
        // Each look runs on its own, so an exception ends that one and not the rest. FindForgotten
        // also fills _named, which CheckSeason gets further down.
        for (auto look : {&Check::FindUnlisted, &Check::FindForgotten, &Check::FindUnbuilt, &Check::FindUnofferedCards,
                          &Check::FindStrangeCards, &Check::FindSharedProgress, &Check::FindUnkeptPoints, &Check::FindUnsafeSaves, &Check::FindWrongTranslations}) {
            LookThroughAll([&] { (this->*look)(); });
        }
        LookThroughAll([&] { CheckLessons(_files, [&](const std::string& id, std::string_view what, std::string_view path) { Add(id, what, path); }); });
        // Has to come before the files are gone through, since FindDeadLinks compares with the
        // words and windows collected here.
        LookThroughAll([&] { CollectDestinations(); });
        for (const auto& [id, data] : _files) {
            // An exception ends the search of this file only and becomes one of its mistakes.
            Try(id, [&] {
                ForEachPart(data, "", [&](const Json& part, const std::string& path) {
                    CheckFields(part, path, [&](std::string_view what, std::string_view place) { Add(id, what, place); });
                    FindDeadLinks(id, part, path);
                    FindDeadNames(id, part, path);
                });
            });
        }
        for (const auto& [asset, id] : _ids) {
            // The casts give null for other kinds of assets, and the checks called with them have
            // to put up with that.
            CheckRewards(id, AssetAs<Orvo::Rewards::ARewardGenerator>(asset));
            CheckList(AssetAs<Orvo::Data::ADefinitionsProvider>(asset));
            auto tell = [&](std::string_view what, std::string_view path) { Add(id, what, path); };
            if (reads(id)) CheckBattle(*asset, _ids, tell);
            CheckSeason(*asset, _ids, _named.contains(id), tell);
            CheckLesson(*asset, tell);
            CheckQuest(id, AssetAs<Orvo::QuestSystem::AQuestDefinition>(asset));
            // The setup is asked to judge itself, and what it throws is told as a mistake of its
            // file.
            if (auto* boot = AssetAs<Orvo::Loader::LoadSetupDefinition>(asset)) Try(id, [&] { boot->CheckThatItCanFinish(); });
            if (auto* object = As<StageObject>(asset)) FindUntouchable(id, *object);
        }
        // Most mistakes begin with the ID of their file, so sorting brings those of one file
        // together and makes the order the same in each run.
        std::ranges::sort(_mistakes);
        return std::move(_mistakes);
    }

private:
    // What can't be read at all is told once, not again by each who refers to it.
    void Add(const std::string& mistake) {
        // A mistake that quotes the whole message of an unreadable file is only its echo and is
        // dropped. The same sentence is also taken only once, so callers needn't care whether they
        // come across a mistake repeatedly.
        auto isKnown = [&](const std::string& broken) { return mistake.find(broken) != std::string::npos; };
        if (std::ranges::any_of(_broken, isKnown) || !_told.insert(mistake).second) return;
        _mistakes.push_back(mistake);
    }
    // Adds the file in front and the path behind: "data/a", "It is empty." and "goal" give
    // "data/a.json: It is empty. Path 'goal'." An empty path means the whole file.
    void Add(std::string_view id, std::string_view what, std::string_view path) {
        Add(path.empty() ? fmt::format("{}.json: {}", id, what) : fmt::format("{}.json: {} Path '{}'.", id, what, path));
    }

    void Try(const std::string& id, FunctionRef<void()> act) {
        try {
            act();
        } catch (const std::exception& error) {
            std::string_view what = error.what();
            // A message that already names the file stays as it is, and others get the name in
            // front.
            bool namesFile = what.find(id) != what.npos;
            // The JSON library begins its messages with something like
            // "[json.exception.type_error.302] ". This cuts it off up to and including the space,
            // so that the sentence itself remains.
            if (what.starts_with("[json.")) what.remove_prefix(what.find("] ") + 2);
            Add(namesFile ? std::string(what) : fmt::format("{}.json: {}", id, what));
        }
    }

    // What has the wrong form was named when it was read, and may stop whoever looks through all.
    void LookThroughAll(FunctionRef<void()> look) {
        try {
            look();
        } catch (const std::exception& error) {
            // If there are mistakes already, the exception is taken for a consequence of them. If
            // there are none, it is the only sign that the look ended early and must not get lost.
            if (_mistakes.empty()) Add(error.what());
        }
    }

    void ReadFiles() {
        for (const std::filesystem::path& file : ContentFiles::In(Content::Root())) {
            if (file.extension() != ".json") continue;
            // The ID is the path below the root without its extension: "data/towers/cannon.json"
            // becomes "data/towers/cannon". generic_string writes forward slashes on each
            // platform, as the files do when they name each other.
            std::string id = file.lexically_relative(Content::Root()).replace_extension().generic_string();
            try {
                _files.emplace(id, Content::Read(id));
            } catch (const std::exception& error) {
                // The mistake has to be added before it is known as broken. The other way round
                // Add would take it for its own echo and drop it.
                Add(error.what());
                _broken.emplace_back(error.what());
            }
        }
    }

    // The folder is what stands before the first slash, and for an ID without one, such as
    // GlobalData, the ID itself. Scenes are built from their JSON here, the other named folders go
    // through Assets, and what lies elsewhere is not loaded at this step.
    void Load(const std::string& id, const Json& data) {
        std::string_view folder = std::string_view(id).substr(0, id.find('/'));
        if (folder == "scenes") Try(id, [&] { LoadScene(id, data); });
        else if (folder == "animations" || folder == "data" || folder == "templates" || folder == "GlobalData") Try(id, [&] { Assets::Get(id); });
    }

    // It doesn't wake up.
    void LoadScene(const std::string& id, const Json& data) {
        // Whoever calls this has to catch it; Load does so through Try, which turns it into a
        // mistake of the scene.
        if (!data.contains("objects")) throw std::runtime_error(fmt::format("{}.json lists no objects", id));
        ObjectReader reader(id);
        std::vector<std::unique_ptr<StageObject>> roots;
        for (const Json& object : data["objects"]) roots.push_back(reader.Create(object));
        // The work is done in the condition, so the loop needs no body. Only when nothing is left
        // to read are the objects looked at for touches.
        while (reader.ReadNext()) {
        }
        for (const auto& root : roots) FindUntouchable(id, *root);
    }

    // Used for scenes and for templates alike, so both are held to the same rules.
    void FindUntouchable(const std::string& id, const StageObject& object) {
        auto tell = [&](std::string_view what, std::string_view path) { Add(id, what, path); };
        CheckTouches(object, tell);
        CheckWayOut(object, tell);
    }

    // A definition that its list lacks works until somebody looks for its ID: a save, a link, the panel of cheats.
    void FindUnlisted() {
        // Learns from the lists themselves which type belongs where. If a list has one definition
        // of a type, other files of that type under data/ are expected in a list too. A type that
        // no list contains is never missed.
        std::map<std::string, std::string> listOfType;
        std::set<std::string> listed;
        auto global = _files.find("GlobalData");
        if (global == _files.end()) return;
        for (const Json& sheet : Member(global->second, "registeredDataSheets")) {
            auto list = _files.find(TextOf(Member(sheet, "asset")));
            if (list == _files.end() || list->first == "data/rewards/all") continue;  // most recipes are looked for by nobody
            for (const Json& definition : Member(list->second, "definitions")) {
                auto file = _files.find(TextOf(definition));
                if (file == _files.end()) continue;
                listed.insert(file->first);
                // The first list that has a type keeps it, and mistakes about that type are told
                // there.
                listOfType.emplace(TextOf(Member(file->second, "$type")), list->first);
            }
        }
        for (const auto& [id, data] : _files) {
            auto list = listOfType.find(TextOf(Member(data, "$type")));
            // Being in any of the registered lists is enough, not just in the one remembered for
            // the type.
            if (!id.starts_with("data/") || id.starts_with("data/showroom/") || list == listOfType.end() || listed.contains(id)) continue;
            Add(list->second, fmt::format("'{}' is missing here. Add it.", id), "definitions");
        }
    }

    // What is there, and what nobody would ever meet.
    void FindForgotten() {
        // Each list with what to say about a definition that only the list names. An empty
        // sentence means that nothing is told for that list, but it still has to stand here, so
        // that its own entries don't count as being named.
        constexpr std::pair<const char*, const char*> Remedies[] = {
            {"data/quests/all", "No category has this quest. Name it among the quests of one, such as data/quests/daily."},
            {"data/quests/categories", "Nobody gets its quests. Name it in templates/services/quests."},
            {"data/world/stages/all", "Nobody comes to this stage. Name it among those of data/world/frontier, or of a challenge."},
            {"data/enemies/ids/all", "No stage has this enemy. Name it among the unitPresets of one, and in its waves."},
            {"data/mutators/all", "No stage has this rule. Name it among the mutators of one."},
            {"data/skills/all", "No card offers this. Name it in data/skills/offers, and among the defaultUpgradeSkills of its towers."},
            {"data/currencies/all", "Nothing gives or costs this currency."},
            {"data/offers/all", "Nothing sells this. Give it a card in templates/shop/panel, or name it where its kind is sold."},
            {"data/store/purchases", "Nothing sells this. Give it a card in templates/shop/panel."},
            {"data/equipment/items/all", "Nobody can wear this. Give it a place in scenes/Equipment."},
            {"data/buildings/all", "It stands nowhere. Name it in templates/services/buildings, and give it a place in scenes/Base."},
            {"data/buildings/talents/all", "Nobody learns this. Name it in a building, such as data/buildings/school."},
            {"data/skins/all", "Nobody can wear this. Name it among its kind, such as in data/skins/heroes."},
            {"data/profile/cosmetics", "Nobody can choose this. Name it in data/profile/avatars or frames."},
            {"data/world/chests/all", "Nothing gives this chest."},
            {"data/seasons/all", ""},  // most have dates of their own
            {"data/windows/all", ""},
        };
        std::set<std::string>& named = _named;
        for (const auto& [id, data] : _files) {
            // The lists are left out, since they name all that they hold and nothing would ever
            // look forgotten.
            if (std::ranges::find(Remedies, id, &std::pair<const char*, const char*>::first) != std::end(Remedies)) continue;
            std::set<std::string> own;
            CollectTexts(data, own);
            // A file that mentions itself isn't needed by anybody for that reason.
            own.erase(id);
            named.merge(own);
        }
        for (const auto& [list, remedy] : Remedies) {
            auto all = _files.find(list);
            if (all == _files.end() || !*remedy) continue;
            for (const Json& definition : Member(all->second, "definitions")) {
                auto file = _files.find(TextOf(definition));
                if (file == _files.end() || named.contains(file->first)) continue;
                bool isMeasure = TextOf(Member(file->second, "$type")) == "DpsTestStageDefinition";  // ./play --range
                if (!isMeasure) Add(file->first, remedy, "");
            }
        }
        const std::map<std::string, const char*> remedyOfType = {
            {"TutorialStepList", "Nobody is taught this. Name it in a TutorialTask, such as that of data/taskQueues/home."},
            {"SpecialOfferDefinition", "Nobody is offered this. Name it in a bundle, such as data/specialOffers/cart."},
            {"WindowDefinition", "Nothing opens this window. Name it in an OpenWindowButton."},
        };
        for (const auto& [id, data] : _files) {
            if (named.contains(id) || id.starts_with("data/dev/")) continue;  // the panel of cheats finds its own
            // Windows are mostly opened by a link and not by the name of their file. One with the
            // ID "season" counts as reached if some file has exactly the text "OpenWindow*season".
            bool isLed = named.contains("OpenWindow*" + TextOf(Member(data, "ID")));
            auto remedy = remedyOfType.find(TextOf(Member(data, "$type")));
            if (remedy != remedyOfType.end() && !isLed) Add(id, remedy->second, "");
            if (id.starts_with("data/notifications/presets/")) Add(id, "Nobody is reminded. Name it among the presets of data/notifications/all.", "");
        }
    }
    // Takes every text at any depth, but not the names of fields. It doesn't ask what a text
    // means, so a mention in any field counts.
    static void CollectTexts(const Json& data, std::set<std::string>& into) {
        if (data.is_string()) into.insert(data.get<std::string>());
        if (!data.is_structured()) return;
        for (const Json& part : data) CollectTexts(part, into);
    }

    // A building is found by the name of what stands for it.
    void FindUnbuilt() {
        auto base = _files.find("scenes/Base"), all = _files.find("data/buildings/all");
        if (base == _files.end() || all == _files.end()) return;
        std::vector<std::string> places;
        // Takes the names of parts at any depth of the scene, since a place may lie below others.
        ForEachPart(base->second, "", [&](const Json& part, const std::string&) { places.push_back(TextOf(Member(part, "name"))); });
        for (const Json& definition : Member(all->second, "definitions")) {
            auto building = _files.find(TextOf(definition));
            // Stays empty if the file is missing or has no ID, and the building is then passed
            // over. That also keeps the lines below from using an entry that wasn't found.
            const std::string name = building == _files.end() ? "" : TextOf(Member(building->second, "uniqueID"));
            auto isIt = [&](const std::string& place) { return Orvo::Core::StringExtensions::EqualsIgnoreCase(place, name); };
            if (!name.empty() && std::ranges::none_of(places, isIt))
                Add(building->first, fmt::format("scenes/Base has no place for it. Call a figure and a plot there '{}'.", name), "");
        }
    }

    // A place on the way whose stars are those of an earlier one, and sketches that improve two things.
    void FindSharedProgress() {
        std::map<std::string, std::string> wearers;
        for (const auto& [id, data] : _files) {
            for (const char* part : {"stages", "loop"}) {
                // Begins anew for each of the two lists, so a stage may stand once in both. Twice
                // in the same one is told.
                std::set<std::string> stages;
                for (const Json& stage : Member(data, part)) {
                    if (stage.is_string() && !stages.insert(TextOf(stage)).second) Add(id, fmt::format("'{}' stands here twice. Make a stage of its own.", TextOf(stage)), part);
                }
            }
            const std::string sketches = TextOf(Member(data, "blueprintUpgradeCurrency"));
            // Files come in the order of their IDs, so the first keeps the currency and the later
            // ones are told. Files without one share the empty key, which the next line leaves
            // out.
            auto [first, isNew] = wearers.emplace(sketches, id);
            if (!sketches.empty() && !isNew) Add(id, fmt::format("'{}' takes these, too. Name sketches of its own.", first->second), "blueprintUpgradeCurrency");
        }
    }

    // A tower takes cards that a draft has to bring.
    void FindUnofferedCards() {
        // Cards count as offered if a generation strategy under data/skills/ mentions them. If
        // there are none at all, nothing is told, as otherwise each card would be.
        std::set<std::string> offered;
        for (const auto& [id, data] : _files) {
            if (id.starts_with("data/skills/") && TextOf(Member(data, "$type")).ends_with("GenerationStrategy")) CollectTexts(data, offered);
        }
        for (const auto& [id, data] : _files) {
            for (const Json& card : Member(data, "defaultUpgradeSkills")) {
                if (!offered.empty() && !offered.contains(TextOf(card))) Add(TextOf(card), "No draft brings this card. Name it in data/skills/offers.", "");
            }
        }
    }

    // Those that a tower takes and gains nothing by. What another card has to come before comes for all towers, once one has that.
    void FindStrangeCards() {
        std::map<std::string, std::string> takers;
        for (const auto& [id, sheet] : _files) {
            auto* tower = AssetAs<Entities::Level::ATowerDefinition>(Assets::FindLoaded(id));
            // If the category has a single slot, its towers can't stand beside each other in the
            // loadout. They may then share a card that waits for another one, and are not written
            // down as its takers.
            bool isAlone = tower && tower->Category() && tower->Category()->MaxEquipSlotCount() == 1;
            for (Object* skill : tower ? tower->AllUpgradeSkills() : std::vector<Entities::Level::ASkillDefinition*>()) {
                const std::string card = _ids[skill];
                const Json &data = _files[card], towers = Member(Member(Member(data, "behaviourTemplate"), "towerFilter"), "definitions");
                // A filter without towers is open to all. Otherwise this tower has to be in it, or
                // it takes a card whose change goes to others.
                if (!towers.empty() && std::ranges::find(towers, Json(id)) == towers.end()) {
                    Add(id, fmt::format("'{}' changes other towers. Name this one in its towerFilter, or give it another card.", card), "defaultUpgradeSkills");
                } else if (!isAlone && !Member(Member(data, "condition"), "skillDefinition").empty()) {
                    // Remembers the first tower with such a card and tells the later ones. A card
                    // that waits for no other may be shared freely.
                    auto [first, isNew] = takers.emplace(card, id);
                    if (!isNew)
                        Add(id, fmt::format("'{}' comes as soon as '{}' can use it, too. Give one of them a card of its own.", card, first->second),
                            "defaultUpgradeSkills");
                }
            }
        }
    }

    // A row of quests says what they are worth, which is true only where a ladder or a pass counts their category.
    void FindUnkeptPoints() {
        // Works in two steps: first which categories are counted by somebody, then what is written
        // in the files of those categories, the IDs of their quests among it.
        std::set<std::string> categories, counted;
        for (const auto& [id, data] : _files) CollectCountedCategories(data, categories);
        for (const std::string& category : categories) {
            if (auto file = _files.find(category); file != _files.end()) CollectTexts(file->second, counted);
        }
        for (const auto& [asset, id] : _ids) {
            auto* quest = AssetAs<Orvo::QuestSystem::AQuestDefinition>(asset);
            bool isLadder = Is<Orvo::QuestSystem::QuestPointTrackDefinition>(quest);
            // The ladder is what collects points, so it is let off, and a quest without points
            // promises nothing.
            if (!quest || isLadder || quest->Points() <= 0 || counted.contains(id)) continue;
            Add(id, fmt::format("It promises {} points, which nothing counts in its category. Say \"points\": 0.", quest->Points()), "points");
        }
    }
    // Looks at any depth, as a listener may sit deep inside a template. A single category and a
    // list of them both work, since CollectTexts takes either.
    static void CollectCountedCategories(const Json& data, std::set<std::string>& into) {
        if (!data.is_structured()) return;
        CollectTexts(Member(data, "countsQuestsOf"), into);
        if (TextOf(Member(data, "$type")) == "QuestPointsListener") CollectTexts(Member(data, "categories"), into);
        for (const Json& part : data) CollectCountedCategories(part, into);
    }

    // Of two values under one ID each would take the other's. And with a device goes what the cloud doesn't have.
    void FindUnsafeSaves() {
        // These outlive the save that a newer one from the cloud replaces.
        std::set<std::string> kept = {"data/ads/earned", "data/cloud/newGrants"};
        auto cloud = _files.find("data/cloud/config");
        if (cloud != _files.end()) CollectTexts(cloud->second, kept);
        // The key is the container together with the ID, so the same saveID in two containers does
        // no harm.
        std::map<std::pair<std::string, std::string>, std::string> owners;
        for (const auto& [id, data] : _files) {
            std::string file = TextOf(Member(data, "dataContainerDefinition")), saveID = TextOf(Member(data, "saveID"));
            if (file.empty()) continue;
            auto [first, isNew] = owners.emplace(std::pair(file, saveID), id);
            if (!isNew) Add(id, fmt::format("'{}' is saved as '{}', too. Give the newer one another ID.", first->second, saveID), "saveID");
            // Asked only for the progress container, and only if there is a cloud config at all. A
            // variable counts as kept if the config mentions its file anywhere.
            bool isLost = cloud != _files.end() && file == "data/saves/progress" && !kept.contains(id);
            if (isLost) Add(id, "It is lost with the device. Name it among the variablesToSyncWithServer of data/cloud/config.", "");
        }
    }

    // What one language lacks its players read in another.
    void FindUntranslated(const std::string& texts, const std::string& table, const Json& originals) {
        const Json translated = Member(_files[texts], table.c_str());
        for (const auto& [entry, original] : originals.items()) {
            if (!translated.contains(entry)) Add(texts, fmt::format("It lacks {}.", original.dump()), table + "." + entry);
        }
    }

    // Compares both ways: FindUntranslated goes through the source for what is missing, and the
    // loop below goes through the translation for what is wrong or too much.
    void FindWrongTranslations() {
        const std::string source = fmt::format("texts/{}", Locale::SourceLanguage);
        for (const std::string& code : Locale::Available()) {
            auto texts = _files.find("texts/" + code);
            if (texts == _files.end() || !_files.contains(source)) continue;
            for (const auto& [table, originals] : _files[source].items()) FindUntranslated(texts->first, table, originals);
            for (const auto& [table, entries] : texts->second.items()) {
                const Json originals = Member(_files[source], table.c_str());
                for (const auto& [entry, text] : entries.items()) {
                    const Json original = Member(originals, entry.c_str());
                    // The order of these questions matters: what is no text can't be compared, an
                    // empty one is told as such, and the values are compared only once there is an
                    // original. An entry gets one message at most here.
                    if (!text.is_string()) {
                        Add(texts->first, fmt::format("{} should be a text. Put it in quotes.", text.dump()), table + "." + entry);
                    } else if (text == "") {
                        Add(texts->first, "Players see nothing there. Write it.", table + "." + entry);
                    } else if (original.is_null()) {
                        Add(texts->first,
                            fmt::format("There is no text '{}/{}' in {}.json.{}", table, entry, source, DidYouMean(entry, NamesIn(originals))),
                            table);
                    } else if (ValuesIn(text) != ValuesIn(original)) {
                        Add(texts->first, fmt::format("It should show the same values as {} does: {}", source, original.dump()), table + "." + entry);
                    }
                }
            }
        }
    }
    static std::vector<std::string> NamesIn(const Json& data) {
        std::vector<std::string> names;
        for (const auto& [name, value] : data.items()) names.push_back(name);
        return names;
    }
    // A multiset ignores the order but keeps the number. "{0} of {1}" and "{1} from {0}" are
    // equal, as languages order words differently, while "{0} {0}" and "{0}" are not.
    static std::multiset<std::string> ValuesIn(const Json& data) {
        static const std::regex value(R"(\{\w+\})");
        // Has to be a variable of its own, because the iterators below point into it while the set
        // is filled.
        const std::string text = TextOf(data);
        return {std::sregex_token_iterator(text.begin(), text.end(), value), {}};
    }

    // All objects and lists of a file, each with its place.
    static void ForEachPart(const Json& data, const std::string& path, FunctionRef<void(const Json& part, const std::string& path)> act) {
        // Single values are not visited themselves; whoever needs them gets the object or list
        // around them. That one always comes before what it contains.
        if (!data.is_structured()) return;
        act(data, path);
        // For a list, items() gives the index as the name, so the third wave becomes "waves[2]".
        for (const auto& [name, value] : data.items())
            ForEachPart(value, data.is_array() ? fmt::format("{}[{}]", path, name) : Below(path, name), act);
    }

    // Fills what links are compared with: the first words that handlers answer to, and the IDs of
    // all windows.
    void CollectDestinations() {
        for (const auto& [asset, id] : _ids) {
            if (auto* handler = AssetAs<Orvo::ControlExpressions::AControlExpressionsHandler>(asset)) _linkWords.emplace_back(handler->ExpressionPrefix());
            if (TextOf(Member(_files[id], "$type")) == "WindowDefinition") _windows.push_back(TextOf(Member(_files[id], "ID")));
        }
    }

    // "OpenWindow*season": whether anybody understands the first word, and whether there is such a window.
    void FindDeadLinks(const std::string& id, const Json& data, const std::string& path) {
        const std::string link = TextOf(Member(data, "controlExpression")), word = link.substr(0, link.find('*'));
        if (link.empty()) return;
        // Without a star the link and its first word are the same, and the window stays empty and
        // isn't asked for. Cutting there regardless would throw, since "OpenWindow" has 10 letters
        // and substr would start at 11.
        const std::string place = Below(path, "controlExpression"), window = word == "OpenWindow" && link != word ? link.substr(word.size() + 1) : "";
        if (std::ranges::find(_linkWords, word) == _linkWords.end()) {
            Add(id, fmt::format("'{}' leads nowhere.{}", link, DidYouMean(word, _linkWords)), place);
        } else if (!window.empty() && std::ranges::find(_windows, window) == _windows.end()) {
            Add(id, fmt::format("There is no window '{}'.{}", window, DidYouMean(window, _windows)), place);
        }
    }

    // Some fields keep them as a text, which nobody looks at before it is needed.
    void FindDeadNames(const std::string& id, const Json& data, const std::string& path) {
        // The whole text has to look like a name: a known folder and at least one more part.
        // "data/towers/cannon" does, while "data/" or a sentence that mentions a folder does not.
        static const std::regex asset("(animations|data|parts|scenes|sounds|sprites|templates)(/\\w+)+");
        for (const auto& [field, value] : data.items()) {
            const std::string name = TextOf(value), place = data.is_array() ? fmt::format("{}[{}]", path, field) : Below(path, field);
            // The same name may have been told when the file was loaded, in other words, which Add
            // wouldn't recognise as the same mistake.
            auto isTold = [&](const std::string& mistake) { return mistake.starts_with(id + ".json") && mistake.find(name) != mistake.npos; };
            if (field.starts_with('$') || !std::regex_match(name, asset) || Exists(name) || std::ranges::any_of(_mistakes, isTold)) continue;
            Add(id, fmt::format("There is no asset '{}'.{}", name, DidYouMeanAsset(name)), place);
        }
    }
    // A file counts even if nothing was loaded from it, and so does a folder, since some fields
    // may name one.
    bool Exists(const std::string& name) const { return _files.contains(name) || Assets::Exists(name) || std::filesystem::is_directory(Content::Root() / name); }

    void CheckRewards(const std::string& id, const Orvo::Rewards::ARewardGenerator* generator) {
        if (!generator) return;
        // A generator that leads back to itself gets the hint behind each of its mistakes, so that
        // the reader knows where to begin.
        bool holdsItself = generator->ContainsReference(*generator);
        for (const std::string& mistake : generator->FindMistakes()) {
            Add(id, mistake + (holdsItself ? " Take out what leads back here." : ""), "records");
        }
        auto* tiers = As<const Orvo::Rewards::ARangeIndexBundleDefinition>(generator);
        // With the indices 0, 5, 3 somebody who reaches 5 would get the last record, that of 3. In
        // rising order the last one reached is also the highest.
        if (tiers && !std::ranges::is_sorted(tiers->Records(), {}, &Orvo::Rewards::RangeIndexBundleRecord::Index)) {
            Add(id, "The last record whose index is reached counts. Let the indices rise.", "records");
        }
    }

    void CheckList(const Orvo::Data::ADefinitionsProvider* list) {
        if (!list) return;
        // Made anew for each list, so IDs have to differ within a list and not between lists.
        std::map<std::string, std::string> owners;
        for (DataSheet* definition : list->GetAllDefinitions()) {
            auto* unique = As<Orvo::Data::IUniqueDefinition>(definition);
            auto own = _ids.find(definition);
            if (!unique || own == _ids.end()) continue;
            if (unique->UniqueID().empty()) {
                Add(own->second, "Neither saves nor links find it without an ID. Give it one of its own.", "uniqueID");
                // Stops here, since several definitions without an ID would otherwise be told as
                // having the same one.
                continue;
            }
            auto [first, isNew] = owners.emplace(unique->UniqueID(), own->second);
            if (isNew) continue;
            // The same file under the same ID is no copy but a second entry, and needs another
            // remedy.
            if (first->second == own->second) {
                Add(own->second, "It stands twice in its list.", "");
                continue;
            }
            // Saves know the elder one by this ID. It is mostly called so, and the other its copy.
            std::string elder = first->second, copy = own->second;
            // Say redCopy and red both have the ID "red", and redCopy comes first in the list.
            // Only red is called like the ID, so the two are swapped and redCopy is asked to
            // change. If both or neither fit, the order of the list decides.
            if (IsCalled(copy, first->first) && !IsCalled(elder, first->first)) std::swap(elder, copy);
            Add(copy, fmt::format("'{}' has the ID '{}', too. Give this one another.", elder, first->first),
                Member(_files[copy], "ID").is_null() ? "uniqueID" : "ID");
        }
    }

    // Compares the end of the ID with the last part of the file name, so "data/skins/red" is
    // called "red" and also "skin_red". Without a slash rfind gives npos, and adding 1 makes it 0,
    // the whole ID.
    static bool IsCalled(const std::string& id, std::string_view name) { return name.ends_with(std::string_view(id).substr(id.rfind('/') + 1)); }

    // Knows two kinds, a single quest and a deed with steps. If neither fits, isCounted is true
    // and the other two are false, so nothing is told and quest isn't used. That matters because
    // it is called for all assets, with null for most.
    void CheckQuest(const std::string& id, const Orvo::QuestSystem::AQuestDefinition* quest) {
        using namespace Orvo::QuestSystem;
        auto* single = As<QuestDefinition>(quest);
        auto* deed = As<AchievementDefinition>(quest);
        bool isCounted = single ? single->Counter() != nullptr : !deed || deed->Counter();
        if (!isCounted) Add(id, "Nobody can finish it. Say what \"counts\", such as { \"$type\": \"EnemiesDefeated\" }.", "counts");
        bool isGift = single ? single->Goal() < 1 : deed && std::ranges::any_of(deed->Steps(), [](const auto& step) { return step.Goal < 1; });
        if (isGift) Add(id, "It pays for nothing. A goal should be 1 or more.", single ? "goal" : "steps");
        // For a deed one step without a preset is enough. Points make up for a missing reward.
        bool isInVain = single ? !single->HasReward() : deed && std::ranges::any_of(deed->Steps(), [](const auto& step) { return !step.Preset; });
        if (isInVain && quest->Points() <= 0) Add(id, "Whoever finishes it gets nothing. Give it a reward, or points.", single ? "reward" : "steps");
    }

    // By ID, and sorted by it. Where two files claim the same thing, the one that comes first here
    // is taken as the owner.
    std::map<std::string, Json> _files;
    std::map<Object*, std::string> _ids;
    std::vector<std::string> _mistakes;
    // The messages of files that couldn't be read, by which Add recognises their echoes.
    std::vector<std::string> _broken;
    std::set<std::string> _told;
    std::set<std::string> _named;  // by others than their lists
    std::vector<std::string> _linkWords, _windows;  // to which links may lead
    // Stands last, so that the collections above exist before the listener can add to them.
    int _listener;
};

}  // namespace

// The Check lives until the end of this statement. Its converters and its listener are gone when
// the caller gets the list, also if Run throws.
std::vector<std::string> FindMistakesInContent() { return Check().Run(); }

}  // namespace App
