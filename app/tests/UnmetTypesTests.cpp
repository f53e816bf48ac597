#include <fmt/format.h>
#include <fmt/ranges.h>

#include <cstring>
#include <set>
#include <sstream>
#include <unordered_set>

#include "engine/content/Content.h"
#include "engine/content/ContentFiles.h"
#include "engine/content/Files.h"
#include "engine/types/Type.h"

namespace {

using namespace Engine;
using Names = std::unordered_set<std::string>;

bool IsPartOfName(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

// Calls visit(start, end) for each identifier in a text.
void ForEachName(std::string_view text, auto&& visit) {
    for (std::size_t start = 0; start < text.size(); ++start) {
        if (!IsPartOfName(text[start])) continue;
        std::size_t end = start;
        while (end < text.size() && IsPartOfName(text[end])) ++end;
        visit(start, end);
        start = end;
    }
}

std::string WordBefore(std::string_view text, std::size_t end) {
    std::size_t start = end;
    while (start > 0 && IsPartOfName(text[start - 1])) --start;
    return std::string(text.substr(start, end - start));
}

// Returns true if the name at `start` is a template argument of a container or a creating function, such as "std::map<int, Here>" or
// "AddComponent<Here>".
bool IsHeld(std::string_view text, std::size_t start) {
    static const std::set<std::string> holders = {
        "vector",     "list",        "deque",       "array",        "optional",          "map",  "unordered_map", "pair", "set", "unique_ptr",
        "shared_ptr", "make_unique", "make_shared", "AddComponent", "GetOrAddComponent", "List", "Adopt"};
    int depth = 0;
    for (std::size_t at = start; at > 0 && text[at] != ';' && text[at] != '\n'; --at) {
        depth += (text[at] == '>') - (text[at] == '<');
        if (depth < 0)
            return holders.contains(WordBefore(text, at)) || WordBefore(text, at).starts_with("Make") || WordBefore(text, at).starts_with("Create") ||
                   WordBefore(text, at).starts_with("GetOr") || WordBefore(text, at) == "AMultiStateItemsBehaviour";
    }
    return false;
}

// Returns true if the name is the type of a variable or function: "Here _name;", "Here name = …" and "Here Find(…)".
bool IsDeclared(std::string_view text, std::size_t end) {
    if (end < text.size() && text[end] == '<') end = std::min(text.find_first_of(">;", end), text.size() - 1) + 1;
    if (end + 1 >= text.size() || text[end] != ' ' || !IsPartOfName(text[end + 1])) return false;
    std::size_t after = end + 1;
    while (after < text.size() && IsPartOfName(text[after])) ++after;
    return after < text.size() && std::strchr(";{=( ,)", text[after]) && text.substr(end + 1, 5) != "final";
}

void FindMade(const std::string& source, Names& made) {
    std::string text;  // the source without comments
    for (std::size_t start = 0, end; start < source.size(); start = end + 1) {
        end = std::min(source.find('\n', start), source.size());
        std::string_view line(source.data() + start, end - start);
        text += line.substr(0, line.find("//"));
        text += '\n';
    }
    ForEachName(text, [&](std::size_t start, std::size_t end) {
        if (!std::isupper(static_cast<unsigned char>(text[start]))) return;
        std::string before = start > 0 && text[start - 1] == ' ' ? WordBefore(text, start - 1) : "";
        if (before == "class" || before == "struct") return;
        if (before == "new" || IsDeclared(text, end) || IsHeld(text, start)) made.insert(text.substr(start, end - start));
    });
}

Names MadeByCode() {
    Names made;
    for (const char* room : {"app", "engine", "framework", "services", "game", "liveops", "devtools", "workshop"}) {
        for (auto file = std::filesystem::recursive_directory_iterator(room); file != std::filesystem::recursive_directory_iterator(); ++file) {
            std::string name = file->path().filename();
            if (name == "tests" || name == "bench") file.disable_recursion_pending();
            if (name.ends_with(".h") || name.ends_with(".cpp")) FindMade(*ReadFile(file->path()), made);
        }
    }
    return made;
}

Names NamedByContent() {
    Names named;
    for (const std::filesystem::path& file : ContentFiles::In(Content::Root())) {
        if (file.extension() != ".json") continue;
        std::string text = *ReadFile(file);
        ForEachName(text, [&](std::size_t start, std::size_t end) { named.insert(text.substr(start, end - start)); });
    }
    return named;
}

std::string PlainName(const Type& type) {
    std::string name = type.ShortName();
    return name.substr(0, name.find('<'));
}

// Returns false for types that only appear in saves, replace missing objects, or are base classes.
bool IsForContent(const Type& type) {
    std::string name = PlainName(type);
    bool isAbstract = name.size() > 1 && name.starts_with('A') && std::isupper(static_cast<unsigned char>(name[1]));
    bool isSaved = name.ends_with("Data") || name.ends_with("SO") || name.ends_with("Save") || name.ends_with("PersistentEntry");
    return type.CanMake() && !isAbstract && !isSaved && !name.starts_with("Invalidated");
}

// Reads the list of exceptions. Each line is a type; the lines before it that begin with # give the reason.
std::set<std::string> Excused() {
    std::set<std::string> excused;
    std::istringstream lines(*ReadFile("app/tests/UnmetTypes.txt"));
    for (std::string line; std::getline(lines, line);) {
        if (!line.empty() && !line.starts_with('#')) excused.insert(line);
    }
    return excused;
}

// Stores the types that exist when the program starts, because other tests may add more.
class TypesFromTheStart final : public testing::Environment {
public:
    void SetUp() override { All = Type::All(); }
    static inline std::vector<const Type*> All;
};
const testing::Environment* const typesFromTheStart = testing::AddGlobalTestEnvironment(new TypesFromTheStart);

// Each type must be used, either by content or by code that creates it.
TEST(Types, AreUsedByContentOrCode) {
    Content::Open("content");
    Names met = NamedByContent();
    met.merge(MadeByCode());
    const std::vector<const Type*>& all = TypesFromTheStart::All;
    for (const Type* type : all) {
        if (type->Base()) met.insert(PlainName(*type->Base()));
    }
    std::set<std::string> unmet, excused = Excused();
    for (const Type* type : all) {
        if (IsForContent(*type) && !met.contains(PlainName(*type)) && !excused.contains(PlainName(*type))) unmet.insert(PlainName(*type));
    }
    EXPECT_TRUE(unmet.empty()) << "These types are never used. Use them in the game, or show them in the showroom:\n"
                               << fmt::format("{}", fmt::join(unmet, "\n"));
}

}  // namespace
