#pragma once

#include "services/cloud/ICloudSaveProvider.h"

namespace Orvo::CloudSave {

// The player's progress as the cloud has it: one item there, so that one device's wallet never meets another's marks.
struct CloudCopy {
    static constexpr const char* Key = "save";
    using TextsById = std::map<std::string, std::string>;

    // What can't be read of it is kept for the next upload.
    static CloudCopy Read(const CloudSaveItems& items);
    CloudSaveData Write(const std::string& revision) const;
    bool IsThere() const { return !Revision.empty() || !Texts.empty(); }
    // Takes the place of what is there. A text that couldn't be read stays beside it, as "ID_bkp".
    void Replace(const std::string& saveID, std::string text);

    std::string Revision;  // a new one with each upload, which also names the one on which it builds
    DateTime Changed;      // when the player last did something in it, by the clock of the servers
    TextsById Texts;       // by save ID, also of what this version doesn't know
    TextsById Unread;      // those of them that can't be read; that of the whole item by its key
};

}  // namespace Orvo::CloudSave
