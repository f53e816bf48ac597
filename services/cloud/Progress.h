#pragma once

#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Orvo::CloudSave {

// Describes the player's progress in a save, so that two saves can be compared. A save has several parts, and the name of a part defines which data
// belongs to it. For each part this class stores a mark, which is a short hash of the content, and the ID of the player's last progress. Rewards that
// the player didn't earn by playing change the mark, but not the ID. Equal contents of two saves get the same ID, unless the part is a sum such as
// gold, because two devices may have earned the same amount separately. Saves of older versions have no IDs, so their marks are compared.
class Progress {
public:
    static void Describe(Engine::TypeBuilder<Progress>& type);
    using TextsById = std::map<std::string, std::string>;

    Progress() = default;
    // Describes the progress in another save, which has the same parts as `parts`. texts contains the objects of that save by ID, and deeds the ID of
    // the player's last progress in each part.
    Progress(const Progress& parts, const TextsById& texts, TextsById deeds = {});

    bool IsKnown() const { return !_marks.empty(); }
    const TextsById& Deeds() const { return _deeds; }
    void AddPart(const std::string& saveID, const std::vector<std::string>& only, const std::vector<std::string>& without, bool isSum);
    // Continues with the IDs of the previous session. If a part has changed since then, this counts as progress.
    void Resume(const Progress& before);
    // Reads the changed text of a variable. Returns whether that changes any part. isDeed is false for changes that the player didn't play
    // for.
    bool Mark(const std::string& saveID, const std::string& text, bool isDeed);
    // Returns the parts in which the player has made progress that the other save lacks.
    std::vector<std::string> PartsGoneOn(const Progress& since) const;
    bool operator==(const Progress&) const = default;

private:
    std::string NewProgressID(const std::string& part, const std::string& mark) const;
    const std::string& DeedIn(const std::string& part) const;

    std::map<std::string, std::string> _marks, _deeds;  // the mark of each part, and the ID of the player's last progress in it
    std::set<std::string> _sums;
};

// A saved variable, or a selection of its members, that counts as progress.
struct ProgressPart {
    static void Describe(Engine::TypeBuilder<ProgressPart>& type);
    Engine::Ref<Saving::IPersistentDataContainer> Variable;
    std::vector<std::string> Only, Without;  // names of members on any level; if Only is empty, all members count
    bool IsSum = false;                      // for amounts such as gold: equal values on two devices can still be different progress
};

}  // namespace Orvo::CloudSave
