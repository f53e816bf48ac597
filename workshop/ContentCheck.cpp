#include "workshop/ContentCheck.h"

#include <fmt/format.h>

#include <algorithm>
#include <nlohmann/json.hpp>
#include <ranges>

#include "engine/Log.h"
#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/DataReader.h"
#include "engine/content/ObjectReader.h"
#include "workshop/Checks.h"
#include "workshop/LinkCheck.h"
#include "workshop/MeaningCheck.h"
#include "workshop/ReadingCheck.h"

namespace App {

using namespace Engine;

namespace {

class Check {
public:
    Check()
        : _listener(Log::AddListener([this](const LogEntry& entry) {
              if (entry.level < LogLevel::Error) return;
              Add(entry.text);
              if (!_isUnlikely) _unclear.insert(entry.text.substr(0, entry.text.find(".json:")));
          })) {
        DataReader::Checks = ChecksWhileReading(_isUnlikely);
    }
    ~Check() {
        DataReader::Checks.clear();
        Log::RemoveListener(_listener);
    }
    Check(const Check&) = delete;
    Check& operator=(const Check&) = delete;

    std::vector<std::string> Run() {
        ReadFiles();
        FindParts();
        for (const auto& [id, data] : _content.files) Load(id, data);
        for (const auto& [id, data] : _content.files) {
            if (Object* asset = Assets::FindLoaded(id)) _content.names.emplace(asset, id);
        }
        // Last, because the rules for their components need the names of all assets.
        for (const auto& [id, data] : _content.files) {
            if (id.starts_with("scenes/")) Try(id, [&] { LoadScene(id, data); });
        }
        _content.named = NamedOutsideLists(_content);
        for (auto look : {&FindUnlisted, &FindUnusedDefinitions, &FindUnbuilt, &FindUnofferedCards, &FindSharedIDs, &FindSharedProgress,
                          &FindUselessCards, &FindLostBonuses, &FindUnsafeSaves, &FindUnkeptPoints, &FindWrongTranslations, &FindUnfairOffers,
                          &FindHiddenModules, &FindMissingChallenges, &CheckCampaign, &CheckLessons, &FindCircles, &FindUnused}) {
            RunCheck(*look);
        }
        CheckParts();
        ReviewAssets();
        _meanings.Run(_content, [&](const std::string& mistake) { Add(mistake); });
        // Last, because other checks say more about the same field.
        const std::size_t previousCount = _mistakes.size();
        FindUnusualNumbers(_content, [&](const std::string& id, std::string_view mistake, std::string_view path) {
            if (!IsReported(id, path, previousCount)) Add(id, mistake, path);
        });
        std::ranges::sort(_mistakes);
        return std::move(_mistakes);
    }

private:
    // Reports a file that can't be read only once, not again for each file that refers to it.
    void Add(const std::string& mistake) {
        auto isKnown = [&](const std::string& broken) { return mistake.find(broken) != std::string::npos; };
        if (std::ranges::any_of(_loadingErrors, isKnown) || !_reportedMistakes.insert(mistake).second) return;
        _mistakes.push_back(mistake);
    }
    void Add(std::string_view id, std::string_view mistake, std::string_view path) {
        Add(path.empty() ? fmt::format("{}.json: {}", id, mistake) : fmt::format("{}.json: {} Path '{}'.", id, mistake, path));
    }

    // Returns true if one of the first `previousCount` mistakes is about this field.
    bool IsReported(const std::string& id, std::string_view path, std::size_t previousCount) const {
        const std::string end = fmt::format("Path '{}'.", path);
        return std::ranges::any_of(_mistakes | std::views::take(previousCount),
                                   [&](const std::string& mistake) { return mistake.starts_with(id + ".json") && mistake.ends_with(end); });
    }

    void Try(const std::string& id, FunctionRef<void()> act) {
        try {
            act();
        } catch (const std::exception& error) {
            std::string_view mistake = error.what();
            bool namesFile = mistake.find(id) != mistake.npos;
            if (mistake.starts_with("[json.")) mistake.remove_prefix(mistake.find("] ") + 2);
            Add(namesFile ? std::string(mistake) : fmt::format("{}.json: {}", id, mistake));
        }
    }

    // Runs one of the checks. Data with a wrong structure have already been reported, and may make a check throw.
    void RunCheck(void (&look)(const CheckedContent&, ReportMistakeIn)) {
        try {
            look(_content, [&](const std::string& id, std::string_view mistake, std::string_view path) { Add(id, mistake, path); });
        } catch (const std::exception& error) {
            if (_mistakes.empty()) Add(error.what());
        }
    }

    void ReadFiles() {
        for (const std::string& id : Content::IdsIn("")) {
            try {
                _content.files.emplace(id, Content::Read(id));
            } catch (const std::exception& error) {
                Add(error.what());
                _loadingErrors.emplace_back(error.what());
            }
        }
    }

    // Finds the templates that are only used as parts of others.
    void FindParts() {
        std::set<std::string> otherNames;
        auto sort = [&](const Json& part, const std::string&) {
            for (const auto& [field, value] : part.items()) {
                if (value.is_string()) (field == "template" ? _templateIDs : otherNames).insert(TextOf(value));
            }
        };
        for (const auto& [id, data] : _content.files) ForEachPart(data, "", sort);
        std::erase_if(_templateIDs, [&](const std::string& part) { return otherNames.contains(part); });
    }

    void Load(const std::string& id, const Json& data) {
        std::string_view folder = std::string_view(id).substr(0, id.find('/'));
        if (folder == "templates" && _templateIDs.contains(id)) return Try(id, [&] { Assets::GetTemplate(id); });
        if (folder == "animations" || folder == "data" || folder == "templates" || folder == "GlobalData") Try(id, [&] { Assets::Get(id); });
    }

    // Creates the objects of a scene without starting them.
    void LoadScene(const std::string& id, const Json& data) {
        if (!data.contains("objects")) throw std::runtime_error(fmt::format("{}.json lists no objects", id));
        ObjectReader reader(id);
        std::vector<std::unique_ptr<StageObject>> roots;
        for (const Json& object : data["objects"]) roots.push_back(reader.Create(object));
        while (reader.ReadNext()) {
        }
        for (const auto& root : roots) CheckNeededFields(*root, id);
        auto report = [&](std::string_view mistake, std::string_view path) { _reviewed[std::string(mistake)].emplace(id, path); };
        for (const auto& root : roots) AssetReview(*root, {}, _content.names, report).Run();
    }

    void CheckParts() {
        LinkCheck links(_content);
        const std::size_t previousCount = _mistakes.size();
        for (const auto& [id, data] : _content.files) {
            // Skips fields that were already reported when the file was read.
            auto report = [&](std::string_view mistake, std::string_view path) {
                if (path.empty() || !IsReported(id, path, previousCount)) Add(id, mistake, path);
            };
            // Skips names that were already reported when the file was read.
            auto reportName = [&](const std::string& name, std::string_view problem, std::string_view path) {
                auto isReported = [&](const std::string& mistake) { return mistake.starts_with(id + ".json") && mistake.find(name) != mistake.npos; };
                if (std::ranges::none_of(_mistakes, isReported)) Add(id, problem, path);
            };
            Try(id, [&] {
                ForEachPart(data, "", [&](const Json& part, const std::string& path) {
                    CheckFields(part, path, report);
                    links.FindDeadLinks(part, path, report);
                    links.FindDeadNames(part, path, reportName);
                });
            });
        }
    }

    // Applies the rules that are defined beside the classes of the assets.
    void ReviewAssets() {
        for (const auto& [asset, id] : _content.names) {
            auto report = [&](std::string_view mistake, std::string_view path) { _reviewed[std::string(mistake)].emplace(id, path); };
            AssetReview::File file{.isIntact = !_unclear.contains(id), .isNamed = _content.named.contains(id)};
            Try(id, [&] { AssetReview(*asset, file, _content.names, report).Run(); });
        }
        for (const auto& [mistake, places] : _reviewed) ReportInFirstFile(mistake, places);
    }

    // Reports a mistake in a template only for the template, not again for each file that uses it. If all files with the mistake use each other, such
    // as two enemies that spawn each other, reports it for the first one.
    void ReportInFirstFile(const std::string& mistake, const std::multimap<std::string, std::string>& places) {
        bool isReported = false;
        for (const auto& [id, path] : places) {
            std::set<std::string> used = TextsIn(_content.File(id));
            used.erase(id);
            if (std::ranges::any_of(used, [&](const std::string& other) { return places.contains(other); })) continue;
            Add(id, mistake, path);
            isReported = true;
        }
        if (!isReported) Add(places.begin()->first, mistake, places.begin()->second);
    }

    CheckedContent _content;
    MeaningCheck _meanings;
    std::vector<std::string> _mistakes;
    std::vector<std::string> _loadingErrors;
    std::set<std::string> _reportedMistakes;
    std::set<std::string> _templateIDs;
    std::map<std::string, std::multimap<std::string, std::string>> _reviewed;  // the files and paths of each mistake that a review has found
    std::set<std::string> _unclear;                                            // the IDs of files that could not be read without mistakes
    bool _isUnlikely = false;  // true while a value is reported that was read, but is probably a mistake
    int _listener;
};

}  // namespace

std::vector<std::string> FindMistakesInContent() {
    std::vector<std::string> mistakes = Check().Run();
    std::ranges::move(FindUnreadRemoteData(), std::back_inserter(mistakes));
    return mistakes;
}

}  // namespace App
