#pragma once

#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::CloudSave {

// The player's save in the cloud. It is a single item, so that it never mixes data of different devices.
struct CloudCopy {
    static constexpr const char* Key = "save";
    // Key under which the backend also provides the revision alone, so that devices can detect a new save without loading all of it.
    static constexpr const char* RevisionKey = "saveRevision";
    // Key under which the backend returns the ID of its database's history. This ID changes when a backup of the database is restored.
    static constexpr const char* HistoryKey = "saveHistory";
    using TextsById = std::map<std::string, std::string>;

    // A device of the player that has uploaded a save.
    struct Device {
        std::string Name;
        DateTime Played;       // server time at which the player last made progress on this device
        std::string Revision;  // the last revision that this device uploaded
        // If the device was full and couldn't store that revision: fingerprint of the progress in its file. Otherwise empty.
        std::string Stored;
    };

    // Reads the save. Parts that can't be read are kept for the next upload.
    static CloudCopy Read(const CloudSaveItems& items);
    // Returns the data for an upload that replaces the revision `base`.
    CloudSaveData Write(const std::string& base) const;
    bool Exists() const { return !Revision.empty() || !Texts.empty(); }
    // Replaces the text of the saved object with this ID. If the old text couldn't be read, keeps a copy of it as "ID_bkp".
    void Replace(const std::string& saveID, std::string text);

    // Returns whether this save was made from `revision` or a later one in the same `history`. Such a save contains all progress of `revision`. The
    // restore of a database backup begins a new history.
    bool BuildsOn(const std::string& history, const std::string& revision) const;
    // Returns a new revision. Its number is one higher than that of the given revision.
    static std::string RevisionAfter(const std::string& revision);
    // Returns the number that the revision contains, or 0 if it is empty.
    static std::int64_t NumberOf(const std::string& revision);

    std::string Revision;
    std::string History;                    // ID of the server's database from which this save was loaded; empty if the server has no ID
    TextsById LastRevisions;                // the last revision on which this save is based, by history
    std::string PlayedIn;                   // ID of the database history of the player's last progress
    DateTime Played;                        // server time of the player's last progress
    std::string SentBy;                     // ID of the device that uploaded this save
    std::map<std::string, Device> Devices;  // the player's devices by ID
    TextsById LastProgressIDs;              // ID of the player's last progress in each part of the save
    TextsById Texts;                        // the saved objects as text, by save ID; also contains objects that this version of the game doesn't know
    TextsById Unread;                       // texts that can't be read, by save ID; if the whole save can't be read, its text is stored under Key
};

// Two saves that both contain new progress.
struct TwoSaves {
    CloudCopy Here, InCloud;
    DateTime Now;
};

}  // namespace Orvo::CloudSave
