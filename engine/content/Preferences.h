#pragma once

#include <string>
#include <string_view>

namespace Engine {

// Small settings of the device, such as the frame rate or the volume of the music. The player's progress isn't stored here. Settings are written by
// Save, when the player leaves the game, and when the program ends.
namespace Preferences {

// Return defaultValue if there is no value of this name and type. An integer can also be read as a float.
int GetInt(std::string_view key, int defaultValue = 0);
float GetFloat(std::string_view key, float defaultValue = 0);
std::string GetString(std::string_view key, std::string defaultValue = "");

void SetInt(std::string_view key, int value);
void SetFloat(std::string_view key, float value);
void SetString(std::string_view key, std::string value);

bool Has(std::string_view key);
void Delete(std::string_view key);
void DeleteAll();

// Writes all changed settings to the disk. If that fails, the next call tries it again.
void Save();
// If true, Save returns before the file is written, so that no frame waits for the disk.
inline bool WritesInBackground = false;
// Waits until all saved settings are written to the disk.
void Finish();

}  // namespace Preferences

}  // namespace Engine
