/*
 * Runs this same program a second time as a checker and shows its result in the game. StartSearch
 * opens a pipe to that process; OnFrame collects the output in `found` without waiting, until the
 * pipe ends. Then the component either destroys its object or shows the last line, and a click
 * lists everything.
 */
#include "devtools/ContentMistakes.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>

#include "devtools/cheats/EngineCheats.h"
#include "engine/Log.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"

namespace Orvo::Debugging {

namespace {

// Null before a search starts and after it has ended. HasEnded treats both alike.
FILE* search = nullptr;  // the output of the process that searches for mistakes
std::string found;       // one mistake per line; the last line contains their number

std::string Quoted(std::string text) {
    // The shell allows no quote within single quotes, so each one closes the text, adds an escaped
    // quote and opens it again: it's becomes 'it'\''s'. Moving on by 4 skips the replacement,
    // whose own quotes would otherwise be replaced forever.
    for (std::size_t i = 0; (i = text.find('\'', i)) != std::string::npos; i += 4) text.replace(i, 1, "'\\''");
    return "'" + text + "'";
}

// Reads the available output. Returns true when the search has ended.
bool HasEnded() {
    if (!search) return true;
    char part[4096];
    ssize_t size;
    while ((size = read(fileno(search), part, sizeof part)) > 0) found.append(part, size);
    // A negative size means that nothing is available at the moment, so the next frame tries
    // again. Zero is the end of the output.
    if (size < 0) return false;
    pclose(std::exchange(search, nullptr));
    return true;
}

}  // namespace

void ContentMistakes::StartSearch(const std::filesystem::path& content) {
    std::error_code ignored;
    std::string executable = std::filesystem::read_symlink("/proc/self/exe", ignored);
    search = popen(fmt::format("exec nice {} --check --content {} 2>/dev/null", Quoted(executable), Quoted(content)).c_str(), "re");
    // Without this, read would stop the game's frame until the checker writes something.
    if (search) fcntl(fileno(search), F_SETFL, O_NONBLOCK);
}

void ContentMistakes::OnCreate() {
    _plate->SetActive(false);
    if (auto* button = _plate->GetComponent<Engine::Button>()) button->Clicked.AddListener({this, &ContentMistakes::List});
}

void ContentMistakes::OnFrame() {
    if (_plate->IsActive() || !HasEnded()) return;
    // The number takes up one line, so fewer than two lines mean that no mistake was listed. That
    // includes empty output.
    if (std::ranges::count(found, '\n') < 2) return Engine::Destroy(&GetObject());
    Show();
}

void ContentMistakes::Show() {
    // Drops the final line break, so that rfind finds the one before the last line: "a\nb\n2\n"
    // shows "2".
    std::string_view lines = std::string_view(found).substr(0, found.size() - 1);
    _text->SetText(std::string(lines.substr(lines.rfind('\n') + 1)));
    _plate->SetActive(true);
    Engine::Log::Warning(found);
}

void ContentMistakes::List() const {
    if (auto* cheats = Core::AGame::Service<Cheats::EngineCheats>()) cheats->ShowText("Mistakes in the data", found);
}

void ContentMistakes::Describe(Engine::TypeBuilder<ContentMistakes>& type) {
    type.Field<&ContentMistakes::_plate>().Needed();
    type.Field<&ContentMistakes::_text>().Needed();
}

}  // namespace Orvo::Debugging
