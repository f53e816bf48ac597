#pragma once

#include "engine/types/TypeFwd.h"
#include "framework/saving/containers/IPersistentDataContainer.h"

namespace Orvo::CloudSave {

// What the player would be sorry to lose of a save: a short mark for each part of it. Where two saves have the same mark, they have the same there.
// The parts say themselves what belongs to them, so that a save can be compared with one that another version of the game has left.
class Progress {
public:
    static void Describe(Engine::TypeBuilder<Progress>& type);
    using TextsById = std::map<std::string, std::string>;

    Progress() = default;
    // The same parts in another save.
    Progress(const Progress& parts, const TextsById& texts);

    bool IsKnown() const { return !_marks.empty(); }
    void AddPart(const std::string& saveID, const std::vector<std::string>& only, const std::vector<std::string>& without);
    // After that text has changed. Whether he has done something.
    bool Mark(const std::string& saveID, const std::string& text);
    // The parts in which somebody has done something since that one, which the other doesn't have as well.
    std::vector<std::string> PartsGoneOn(const Progress& since, const Progress& other) const;
    // Where it was the same as the one before, it is the same as the one after now.
    void Follow(const Progress& before, const Progress& after);
    bool operator==(const Progress&) const = default;

private:
    std::map<std::string, std::string> _marks;
};

// A saved variable that belongs to it, or what of it doesn't change by itself.
struct ProgressPart {
    static void Describe(Engine::TypeBuilder<ProgressPart>& type);
    Engine::Ref<Saving::IPersistentDataContainer> Variable;
    std::vector<std::string> Only, Without;  // names of members, wherever in it they are; all where none is named
};

}  // namespace Orvo::CloudSave
