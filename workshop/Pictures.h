#pragma once

#include <filesystem>

namespace App {

// Saves a picture of the screen. If number isn't 0, adds it to the name of the file with at least this number of digits: shot-03.png.
void SavePicture(std::filesystem::path file, int number = 0, int digits = 1);

}  // namespace App
