#pragma once

#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::CloudSave {

// The player's save in the cloud. It is a single item, so that it never mixes data of different devices.
struct CloudCopy {
    static constexpr const char* Key = "save";
    // The backend stores the revision separately, so that devices can detect a new save without loading it.
    static constexpr const char* RevisionKey = "saveRevision";
    // The backend answers to this key with the ID of its database's history. Restoring a backup changes the ID.
    static constexpr const char* HistoryKey = "saveHistory";
    using TextsById = std::map<std::string, std::string>;

    // A device of the player that has uploaded a save.
    struct Device {
        std::string Name;
        DateTime Played;       // server time
        std::string Revision;  // the last revision that this device uploaded
    };

    // Reads the save. Parts that can't be read are kept for the next upload.
    static CloudCopy Read(const CloudSaveItems& items);
    // Returns the data for an upload that replaces the revision `base`.
    CloudSaveData Write(const std::string& base) const;
    bool IsThere() const { return !Revision.empty() || !Texts.empty(); }
    // Replaces the text of a saved object. If the old text couldn't be read, it is kept as "ID_bkp".
    void Replace(const std::string& saveID, std::string text);

    // Returns whether this save is based on `revision` or a later one of the same `history`. Used after a backup of the database was restored, which
    // begins a new history.
    bool BuildsOn(const std::string& history, const std::string& revision) const;
    // Returns a new revision. Its number is one higher than that of the given revision.
    static std::string RevisionAfter(const std::string& revision);
    // Returns 0 for revisions of older versions of the game.
    static std::int64_t NumberOf(const std::string& revision);

    std::string Revision;
    std::string History;                    // ID of the database that it was loaded from; empty if the server has none
    TextsById LastRevisions;                // the last revision of each history that this save is based on
    std::string PlayedIn;                   // the history in which the player last made progress; empty if uploaded by an older version
    DateTime Played;                        // server time of the player's last progress
    std::string SentBy;                     // ID of the device that uploaded it
    std::map<std::string, Device> Devices;  // by ID
    TextsById Deeds;                        // ID of the last progress in each part; empty if uploaded by an older version
    TextsById Texts;                        // by save ID, including those that this version doesn't know
    TextsById Unread;                       // texts that can't be read, by save ID; if nothing could be read, the whole item, with Key as its ID
};

// Two saves that both contain new progress.
struct TwoSaves {
    CloudCopy Here, InCloud;
    DateTime Now;
};

}  // namespace Orvo::CloudSave
