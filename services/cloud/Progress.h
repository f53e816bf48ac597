#pragma once

#include "engine/types/TypeFwd.h"
#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Orvo::CloudSave {

// What the player would be sorry to lose of a save: for each part of it a short mark of its content, and the ID of the last thing that the player did in it.
// A gift changes the content alone. Equal contents of two saves have the same ID, unless the part is a sum: two devices may have earned the same amount. Saves
// of older versions have no IDs, so their marks are compared. The name of a part defines what belongs to it, so that other versions of the game can find it.
class Progress {
public:
    static void Describe(Engine::TypeBuilder<Progress>& type);
    using TextsById = std::map<std::string, std::string>;

    Progress() = default;
    // The same parts in another save, which came with these IDs.
    Progress(const Progress& parts, const TextsById& texts, TextsById deeds = {});

    bool IsKnown() const { return !_marks.empty(); }
    const TextsById& Deeds() const { return _deeds; }
    void AddPart(const std::string& saveID, const std::vector<std::string>& only, const std::vector<std::string>& without, bool isSum);
    // Takes the IDs of the last run of the game. A part that has changed since then gets one that follows from its content.
    void Resume(const Progress& before);
    // Reads the changed text of a variable. Returns whether that changes any part. isDeed is false for changes that the player didn't play for.
    bool Mark(const std::string& saveID, const std::string& text, bool isDeed);
    // Returns the parts in which the player has done something that the other save lacks.
    std::vector<std::string> PartsGoneOn(const Progress& since) const;
    bool operator==(const Progress&) const = default;

private:
    const std::string& DeedIn(const std::string& part) const;

    std::map<std::string, std::string> _marks, _deeds;  // by part
    std::set<std::string> _sums;
};

// A saved variable that belongs to it, or what of it doesn't change by itself.
struct ProgressPart {
    static void Describe(Engine::TypeBuilder<ProgressPart>& type);
    Engine::Ref<Saving::IPersistentDataContainer> Variable;
    std::vector<std::string> Only, Without;  // names of members, wherever in it they are; all where none is named
    bool IsSum = false;                      // equal contents of two saves may have been earned twice
};

}  // namespace Orvo::CloudSave
