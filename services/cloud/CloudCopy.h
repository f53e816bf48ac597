#pragma once

#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::CloudSave {

// The player's progress as the cloud has it: one item there, so that one device's wallet never meets another's marks.
struct CloudCopy {
    static constexpr const char* Key = "save";
    // The backend keeps it beside that, so that nobody has to load a save to learn that it's still the same.
    static constexpr const char* RevisionKey = "saveRevision";
    // The backend answers to this key with the ID of its database's history. Restoring a backup changes the ID.
    static constexpr const char* HistoryKey = "saveHistory";
    using TextsById = std::map<std::string, std::string>;

    // One of his that has sent a save.
    struct Device {
        std::string Name;
        DateTime Played;       // by the clock of the servers
        std::string Revision;  // the last one that it sent
    };

    // What can't be read of it is kept for the next upload.
    static CloudCopy Read(const CloudSaveItems& items);
    // In place of the one of that revision.
    CloudSaveData Write(const std::string& base) const;
    bool IsThere() const { return !Revision.empty() || !Texts.empty(); }
    // Takes the place of what is there. A text that couldn't be read stays beside it, as "ID_bkp".
    void Replace(const std::string& saveID, std::string text);

    // Returns whether that save, from before a backup was restored, is among those on which this one builds.
    bool BuildsOn(const std::string& history, const std::string& revision) const;
    // Each upload has a greater number than the save on which it builds.
    static std::string RevisionAfter(const std::string& revision);
    // 0 where an older version of the game has made it.
    static std::int64_t NumberOf(const std::string& revision);

    std::string Revision;
    std::string History;                    // of the database in which it was found. Empty if the server has no ID for it
    TextsById LastRevisions;                // the last of each history on which it builds
    std::string PlayedIn;                   // the history in which the player last did something in it. Empty if an older version has sent it
    DateTime Played;                        // when he last did something in it, by the clock of the servers
    std::string SentBy;                     // one of the devices
    std::map<std::string, Device> Devices;  // by their IDs
    TextsById Deeds;                        // IDs of what the player did last in each part of the progress; none from older versions
    TextsById Texts;                        // by save ID, also of what this version doesn't know
    TextsById Unread;                       // those of them that can't be read; that of the whole item by its key
};

// In both of which he has gone on.
struct TwoSaves {
    CloudCopy Here, InCloud;
    DateTime Now;
};

}  // namespace Orvo::CloudSave
