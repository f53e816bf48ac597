#pragma once

#include <string>
#include <string_view>

namespace Engine {

// Small settings that belong to the device, such as the frame rate or whether music plays; not the player's progress.
// They are written on Save, when the player leaves the game, and when the program ends.
class Preferences {
public:
    // The default when there is none of that name and kind. A whole number may be read as a float.
    static int GetInt(std::string_view key, int otherwise = 0);
    static float GetFloat(std::string_view key, float otherwise = 0);
    static std::string GetString(std::string_view key, std::string otherwise = "");

    static void SetInt(std::string_view key, int value);
    static void SetFloat(std::string_view key, float value);
    static void SetString(std::string_view key, std::string value);

    static bool Has(std::string_view key);
    static void Delete(std::string_view key);
    static void DeleteAll();

    // Where the device doesn't take them, they wait for the next time.
    static void Save();
    // So that no frame waits for the disk: Save only begins it.
    static inline bool WritesInBackground = false;
    // Returns when all that was saved so far is on the disk.
    static void Finish();
};

}  // namespace Engine
