/*
 * Describes the device, the engine and the running game as categories of titled values. An entry
 * holds a function that returns its text. Entries made with Read already contain the finished
 * text, while those for the display and the running game look up their value when it is requested.
 * CreateDefaultSet collects the categories in the order of the report, and CreateReport turns them
 * into text and can leave out private entries.
 */
#include "services/diagnostics/SystemInformationService.h"

#include <sys/sysinfo.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/Log.h"
#include "engine/Screen.h"
#include "engine/Time.h"
#include "engine/content/Files.h"
#include "engine/draw/gpu/DeviceInfo.h"
#include "engine/objects/Names.h"
#include "engine/objects/Scene.h"
#include "framework/core/files/FileUtils.h"
#include "framework/core/game/AGame.h"
#include "framework/core/platform/FrameRateSetter.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/versions/GameVersion.h"

namespace Orvo::Debugging::Diagnostics {

using InfoEntry = SystemInformationService::InfoEntry;

std::string InfoEntry::Value() const {
    // A getter that throws costs only its own line, which then names the type of the exception.
    // This doesn't cover the arguments of Read, which are evaluated earlier, while the set is
    // being built.
    try {
        return ValueGetter();
    } catch (const std::exception& error) {
        return fmt::format("Error ({})", Engine::ReadableName(typeid(error)));
    }
}

std::string SystemInformationService::GetBytesReadable(std::int64_t bytes) { return Core::FileUtils::GetReadableBytesSize(bytes); }

namespace {

std::string Text(const std::string& text) { return text.empty() ? "Unknown" : text; }
// A bool also fits the integral overload below, but a function that isn't a template wins if both
// match equally. So true is written as "True" and not as "1".
std::string Text(bool value) { return value ? "True" : "False"; }
std::string Text(std::integral auto value) { return std::to_string(value); }

// Pass text as std::string, never as a literal. A literal would become a pointer and then prefer
// the bool overload, so "Desktop" would be reported as "True".
template <class T>
InfoEntry Read(std::string title, const T& value, bool isPrivate = false) {
    return {std::move(title), [text = Text(value)] { return text; }, isPrivate};
}

// Returns the value after "KEY=" or "KEY : " in a file with one entry per line.
std::string Value(const char* file, std::string_view key, char separator) {
    std::ifstream lines(file);
    for (std::string line; std::getline(lines, line);) {
        std::size_t index = line.find(separator);
        // The first line that fits wins. That is enough for /proc/cpuinfo, which repeats its
        // entries for each processor.
        if (!line.starts_with(key) || index == std::string::npos) continue;
        // Skips blanks and quotes on both sides. For PRETTY_NAME="Some Linux", the separator is at
        // 11, start is 13 and the last letter is at 22, so 10 characters are returned. A missing
        // file or key gives an empty string, which Text shows as "Unknown".
        std::size_t start = line.find_first_not_of(" \t\"", index + 1);
        return start == std::string::npos ? "" : line.substr(start, line.find_last_not_of(" \t\"") - start + 1);
    }
    return "";
}

std::string FirstLine(const std::filesystem::path& file) {
    std::ifstream lines(file);
    std::string line;
    // If the file is missing, the line stays empty. Battery relies on this to skip supplies
    // without these files.
    std::getline(lines, line);
    return line;
}

std::vector<InfoEntry> System() {
    // Both structures are zeroed, so if a call fails, the report contains empty or zero values
    // instead of random memory.
    utsname system{};
    uname(&system);
    // The keyword struct is needed, because a function has the same name.
    struct sysinfo memory{};
    sysinfo(&memory);
    // The name of the device is marked as private, so that CreateReport(false) omits it. The
    // memory is counted in units of mem_unit bytes and is widened to 64 bits before the
    // multiplication.
    return {
        Read("Operating System", fmt::format("{} ({} {})", Text(Value("/etc/os-release", "PRETTY_NAME", '=')), system.sysname, system.release)),
        Read("Device Name", std::string(system.nodename), true),
        Read("Device Type", std::string("Desktop")),
        Read("Device Model", FirstLine("/sys/devices/virtual/dmi/id/product_name")),
        Read("CPU Type", Value("/proc/cpuinfo", "model name", ':')),
        Read("CPU Count", std::thread::hardware_concurrency()),
        Read("System Memory", SystemInformationService::GetBytesReadable(static_cast<std::int64_t>(memory.totalram) * memory.mem_unit)),
    };
}

std::vector<InfoEntry> Battery() {
    std::error_code ignored;
    for (const auto& supply : std::filesystem::directory_iterator("/sys/class/power_supply", ignored)) {
        std::string status = FirstLine(supply.path() / "status"), level = FirstLine(supply.path() / "capacity");
        // Mains adapters are listed here too, but have no capacity. The first supply with a known
        // status and a level is used.
        if (status.empty() || level.empty() || status == "Unknown") continue;
        // The file contains a percentage, so "87" is reported as 0.87.
        return {Read("Status", status), Read("Battery Level", fmt::format("{}", std::atoi(level.c_str()) / 100.0))};
    }
    return {};
}

std::vector<InfoEntry> EngineFacts() {
    auto* game = Core::AGame::HasInstance() ? Core::AGame::Instance() : nullptr;  // the report may be created while the game restarts
    auto* version = game ? game->GetGameVersion() : nullptr;
#ifdef NDEBUG
    constexpr bool isDevelopmentBuild = false;
#else
    constexpr bool isDevelopmentBuild = true;
#endif
    // getenv returns null if the variable isn't set, and a std::string can't be made from null.
    // The empty string used instead is reported as "Unknown", like the other empty values below.
    const char* language = std::getenv("LANG");
    return {Read("Version", std::string("Own")),
            Read("Debug", isDevelopmentBuild),
            Read("System Language", std::string(language ? language : "")),
            Read("Platform", std::string("Linux")),
            Read("Install Mode", std::string()),
            Read("Sandbox", std::string()),
            Read("Karvex", std::string("Yes")),
            Read("Application Version", version ? version->GetVersion().GetString(3, "", "") : "")};
}

std::vector<InfoEntry> Display() {
    using Engine::Screen;
    // These are functions and not finished texts, so an entry that is kept shows the current size
    // and orientation whenever Value is called.
    return {{"Resolution", [] { return fmt::format("{}x{}", Screen::Width(), Screen::Height()); }},
            {"DPI", [] { return fmt::format("{}", Screen::Dpi()); }},
            {"Fullscreen", [] { return Text(false); }},
            {"Fullscreen Mode", [] { return std::string("Windowed"); }},
            {"Orientation", [] { return std::string(Screen::IsPortrait() ? "Portrait" : "Landscape"); }}};
}

std::string CurrentLevel() {
    const auto& scenes = Engine::Scene::All();
    // Compares addresses, because the list holds pointers to the scenes. The active scene must be
    // in the list, since the result is dereferenced without a check. Its position is reported as
    // the index.
    auto active = std::ranges::find(scenes, &Engine::Scene::Active(), [](const auto& scene) { return scene.get(); });
    return fmt::format("{} (Index: {})", (*active)->Name(), active - scenes.begin());
}
std::string QualityLevel() {
    int level = Utils::GraphicsQualitySettingsController::CurrentQuality();
    // Level 0 gives "Low (0)", and level 2 gives "High (2)".
    return fmt::format("{} ({})", level > 0 ? "High" : "Low", level);
}
std::vector<InfoEntry> Runtime() {
    return {{"Play Time", [] { return fmt::format("{:.3f}", Engine::Time::RealSinceStart()); }},
            {"Level Play Time", [] { return fmt::format("{:.3f}", Engine::Time::RealSinceStart() - Engine::Scene::Active().OpenedAt()); }},
            {"Current Level", &CurrentLevel},
            {"Quality Level", &QualityLevel}};
}

std::vector<InfoEntry> Features() {
    // The features are asked for by their Android names, whatever the current platform is. Audio
    // is the exception and depends on whether Linux lists a first sound card.
    auto has = [](const char* title, const char* feature) { return Read(title, Utils::IPlatform::Current().HasSystemFeature(feature)); };
    return {has("Location", "android.hardware.location"), has("Accelerometer", "android.hardware.sensor.accelerometer"),
            has("Gyroscope", "android.hardware.sensor.gyroscope"), has("Vibration", "android.hardware.vibrator"),
            Read("Audio", std::filesystem::exists("/proc/asound/card0"))};
}

void AddGraphics(std::vector<SystemInformationService::Category>& set) {
    auto gpu = Engine::Gpu::DeviceInfo::Read();
    set.push_back({"Graphics - Device",
                   {Read("Device Name", gpu.Name), Read("Device Vendor", gpu.Vendor), Read("Device Version", gpu.Driver),
                    Read("Graphics Memory", std::string()), Read("Max Tex Size", gpu.LargestTexture)}});
    // Most features are derived from the version of the graphics interface and not tested one by
    // one. With version 3.1, compute shaders are reported as True, but cubemap arrays, which need
    // 3.2, as False.
    bool supportsES3 = gpu.IsAtLeast(3, 0);
    // clang-format off
    set.push_back({"Graphics - Features",
                   {Read("UV Starts at top", false), Read("Shader Level", gpu.Version * 10), Read("Multi Threaded", false),
                    Read("Hidden Service Removal (GPU)", false), Read("Uniform Array Indexing (Fragment Shaders)", supportsES3),
                    Read("Shadows", supportsES3),
                    Read("Raw Depth Sampling (Shadows)", supportsES3), Read("Motion Vectors", false), Read("Cubemaps", supportsES3),
                    Read("Image Effects", supportsES3),
                    Read("3D Textures", supportsES3), Read("2D Array Textures", supportsES3), Read("3D Render Textures", supportsES3),
                    Read("Cubemap Array Textures", gpu.IsAtLeast(3, 2)), Read("Copy Texture Support", gpu.IsAtLeast(3, 2)),
                    Read("Compute Shaders", gpu.IsAtLeast(3, 1)), Read("Instancing", supportsES3), Read("Hardware Quad Topology", false),
                    Read("32-bit index buffer", supportsES3), Read("Sparse Textures", false), Read("Render Target Count", gpu.DrawBuffers),
                    Read("Separated Render Targets Blend", gpu.IsAtLeast(3, 2)), Read("Multisampled Textures", gpu.Samples),
                    Read("Texture Wrap Mirror Once", 0), Read("Reversed Z Buffer", false)}});
    // clang-format on
}

}  // namespace

std::vector<SystemInformationService::Category> SystemInformationService::CreateDefaultSet() {
    std::vector<Category> set{{"System", System()}};
    // A device without a usable battery gets no such category, instead of an empty one.
    if (auto battery = Battery(); !battery.empty()) set.push_back({"Battery", std::move(battery)});
    set.push_back({"Engine", EngineFacts()});
    set.push_back({"Display", Display()});
    set.push_back({"Runtime", Runtime()});
    set.push_back({"Features", Features()});
    AddGraphics(set);
    return set;
}

std::vector<std::pair<std::string, SystemInformationService::Lines>> SystemInformationService::CreateReport(bool includePrivate) {
    std::vector<std::pair<std::string, Lines>> report;
    for (const auto& [name, entries] : CreateDefaultSet()) {
        Lines lines;
        for (const InfoEntry& entry : entries) {
            // The flag is checked first, so the getter of an omitted entry isn't called.
            if (includePrivate || !entry.IsPrivate) lines.emplace_back(entry.Title, entry.Value());
        }
        // A category is added even if all its entries were left out, so its heading still appears.
        report.emplace_back(name, std::move(lines));
    }
    return report;
}

}  // namespace Orvo::Debugging::Diagnostics
