/*
 * Encodes the current screen as PNG and writes it; as file is passed by value, adding the number
 * leaves the caller's path unchanged.
 */
#include "workshop/Pictures.h"

#include <fmt/format.h>

#include "engine/content/Files.h"
#include "engine/draw/Png.h"
#include "engine/ui/ScreenDrawing.h"

namespace App {

void SavePicture(std::filesystem::path file, int number, int digits) {
    if (number != 0) file.replace_filename(fmt::format("{}-{:0{}}{}", file.stem().string(), number, digits, file.extension().string()));
    Engine::WriteFile(file, Engine::WritePng(Engine::TakeScreenshot()));
}

}  // namespace App
