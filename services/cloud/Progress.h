#pragma once

#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Orvo::CloudSave {

// Finds out in which of two saves the player has made progress. A save consists of parts, such as the gold or the won nights. For each part, this class
// stores two values:
// - the mark, a hash of the part's content
// - the progress ID, which changes when the player earns something by playing, but not when the game adds something automatically
// Two saves with the same ID have the same progress. The ID is usually the mark. Sums such as gold get random IDs, because the same amount on two devices
// can have been earned twice. Parts without an ID are compared by their marks.
class Progress {
public:
    static void Describe(Engine::TypeBuilder<Progress>& type);
    using TextsById = std::map<std::string, std::string>;

    Progress() = default;
    // Describes the progress in another save, which has the same parts as `parts`. texts contains the objects of that save by ID, and progressIDs the ID of
    // the player's last progress in each part.
    Progress(const Progress& parts, const TextsById& texts, TextsById progressIDs = {});

    bool IsKnown() const { return !_marks.empty(); }
    const TextsById& LastProgressIDs() const { return _progressIDs; }
    void AddPart(const std::string& saveID, const std::vector<std::string>& only, const std::vector<std::string>& without, bool isSum);
    // Continues with the IDs of the previous session. If a part has changed since then, this counts as progress.
    void Resume(const Progress& before);
    // Reads the changed text of a variable. Returns whether that changes any part. isPlayed is false for changes that the player didn't play
    // for.
    bool Mark(const std::string& saveID, const std::string& text, bool isPlayed);
    // Returns the parts in which the player has made progress that the other save lacks.
    std::vector<std::string> SaveIDsWithNewProgress(const Progress& since) const;
    // Returns a hash of all marks. Two saves with the same fingerprint have the same contents in all parts.
    std::string Fingerprint() const;
    bool operator==(const Progress&) const = default;

private:
    std::string NewProgressID(const std::string& part, const std::string& mark) const;
    const std::string& ProgressIDIn(const std::string& part) const;

    std::map<std::string, std::string> _marks, _progressIDs;  // the mark of each part, and the ID of the player's last progress in it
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
