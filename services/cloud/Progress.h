#pragma once

#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Orvo::CloudSave {

// Describes the progress in a save that the player shouldn't lose. For each part it stores a short mark of the content, and the ID of the
// player's last progress in it. Rewards that weren't played for only change the mark. Equal contents of two saves have the same ID, unless
// the part is a sum, because two devices may have earned the same amount. Saves of older versions have no IDs, so their marks are compared.
// The name of a part defines its content, so that other versions of the game can find it.
class Progress {
public:
    static void Describe(Engine::TypeBuilder<Progress>& type);
    using TextsById = std::map<std::string, std::string>;

    Progress() = default;
    // Describes the same parts as `parts`, but in another save with these texts. deeds contains the IDs of the last progress there.
    Progress(const Progress& parts, const TextsById& texts, TextsById deeds = {});

    bool IsKnown() const { return !_marks.empty(); }
    const TextsById& Deeds() const { return _deeds; }
    void AddPart(const std::string& saveID, const std::vector<std::string>& only, const std::vector<std::string>& without, bool isSum);
    // Continues with the IDs of the previous session. If a part has changed since then, its ID is derived from the content.
    void Resume(const Progress& before);
    // Reads the changed text of a variable. Returns whether that changes any part. isDeed is false for changes that the player didn't play
    // for.
    bool Mark(const std::string& saveID, const std::string& text, bool isDeed);
    // Returns the parts in which the player has made progress that the other save lacks.
    std::vector<std::string> PartsGoneOn(const Progress& since) const;
    bool operator==(const Progress&) const = default;

private:
    const std::string& DeedIn(const std::string& part) const;

    std::map<std::string, std::string> _marks, _deeds;  // by part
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
