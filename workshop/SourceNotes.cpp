/*
 * Reads the project's C++ sources as text and collects the comments of classes and variables, the
 * values of enumerations, the bases of classes, and the variables behind named fields. OfProject
 * passes each source file to Read, which goes through it line by line and hands classes to
 * AddClass and field descriptions to AddFields. All files add to the same two maps: _classes by
 * full name, and _fullNames from short to full name. Find and FullNameOfBase look things up there,
 * so they need the files to be read first.
 */
#include "workshop/SourceNotes.h"

#include <algorithm>
#include <utility>

#include "engine/content/Files.h"

namespace App {

namespace {

std::string Trimmed(std::string_view text) {
    std::size_t start = text.find_first_not_of(" \n"), end = text.find_last_not_of(" \n");
    return start == std::string_view::npos ? "" : std::string(text.substr(start, end - start + 1));
}

// The cast is needed because std::isalnum is undefined for negative values, which a char of a
// UTF-8 text can have.
bool IsPartOfName(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

std::string FirstWord(std::string_view text) { return std::string(text.begin(), std::ranges::find_if_not(text, IsPartOfName)); }

// Returns "prices" for "std::map<int, int> _prices = {…};".
std::string VariableIn(std::string_view code) {
    std::string_view declared = code.substr(0, code.find_first_of("={;"));
    while (!declared.empty() && !IsPartOfName(declared.back())) declared.remove_suffix(1);
    std::string name(std::ranges::find_if_not(declared.rbegin(), declared.rend(), IsPartOfName).base(), declared.end());
    // Without the underscores and with a small first letter, names from declarations and from
    // field descriptions get the same form, so that one can be looked up by the other.
    name.erase(0, name.find_first_not_of('_'));
    if (!name.empty()) name.front() = static_cast<char>(std::tolower(name.front()));
    return name;
}

std::vector<std::string> Split(std::string_view list) {
    std::vector<std::string> parts(1);
    int depth = 0;
    for (char letter : list) {
        // Commas inside angle brackets don't separate parts: "public A<int, B>, public C" gives
        // two parts, not three.
        depth += (letter == '<') - (letter == '>');
        if (letter == ',' && depth == 0) {
            parts.emplace_back();
        } else {
            parts.back() += letter;
        }
    }
    for (std::string& part : parts) part = Trimmed(part);
    // Drops the empty part after a trailing comma, and the only part of an empty list.
    std::erase(parts, "");
    return parts;
}

// Returns "AService" for "public Orvo::Core::AService<IClock>".
std::string NameOfBase(std::string base) {
    base.resize(std::min(base.find('<'), base.size()));
    return base.substr(base.find_last_of(" :") + 1);
}

struct Line {
    std::size_t indent;
    std::string code;
    std::string comment;
};

Line Understand(std::string_view text) {
    std::size_t slashes = text.find("//");
    if (slashes != std::string_view::npos && slashes > 0 && text[slashes - 1] != ' ') slashes = std::string_view::npos;  // a URL, not a comment
    std::string comment = slashes == std::string_view::npos ? "" : Trimmed(text.substr(slashes + 2));
    // In a blank line, the indent is the length of the line. Read uses this to tell blank lines
    // from comments, whose code is empty, too.
    return {std::min(text.find_first_not_of(' '), text.size()), Trimmed(text.substr(0, slashes)), comment};
}

// Returns true if a comment contains C++ code, which is indented there. Designers don't need it.
bool IsExample(std::string_view comment) { return comment.substr(comment.find("//")).starts_with("//     "); }

std::string WithoutComments(std::string_view text) {
    std::string code;
    for (std::size_t end; !text.empty(); text.remove_prefix(std::min(end + 1, text.size()))) {
        end = std::min(text.find('\n'), text.size());
        // The space keeps words of neighbouring lines apart, since the line break is lost.
        code += Understand(text.substr(0, end)).code + " ";
    }
    return code;
}

}  // namespace

// The folders are relative, so the working directory must be the root of the project. Folders that
// don't exist are skipped, and a file that can't be read counts as empty.
SourceNotes SourceNotes::OfProject() {
    SourceNotes notes;
    for (const char* room : {"engine", "framework", "services", "game", "liveops", "devtools"}) {
        if (!std::filesystem::exists(room)) continue;
        for (auto file = std::filesystem::recursive_directory_iterator(room); file != std::filesystem::recursive_directory_iterator(); ++file) {
            std::string name = file->path().filename();
            if (name == "tests" || name == "bench") file.disable_recursion_pending();
            if (name.ends_with(".h") || name.ends_with(".cpp")) notes.Read(Engine::ReadFile(file->path()).value_or(""));
        }
    }
    return notes;
}

// Relies on the layout of the code: a class begins at the start of a line, and its variables are indented by one step.
void SourceNotes::Read(std::string_view source) {
    constexpr std::size_t Step = 4;
    std::string space, comment, opening;  // `opening` is the comment at the start of the file, which describes its first class
    std::string self;                     // the class for which Self stands
    std::string classes[2];               // the class that was read last, and the last class inside it
    for (std::size_t end; !source.empty(); source.remove_prefix(std::min(end + 1, source.size()))) {
        end = std::min(source.find('\n'), source.size());
        auto [indent, code, note] = Understand(source.substr(0, end));
        // Skips the line without clearing the comment, so that a comment above a template still
        // reaches the class below it.
        if (code.starts_with("template <")) continue;
        if (code.empty()) {
            // A blank line separates a comment from the code after it. Other comment lines are
            // joined to one text, except examples.
            if (indent == end) comment.clear();
            else if (!IsExample(source.substr(0, end))) comment = Trimmed(comment + " " + note);
            continue;
        }
        // Must come before AddFields, which puts this class in the place of Self.
        if (code.starts_with("using Self = ")) self = FirstWord(code.substr(13));
        AddFields(code, space, self);
        // A comment at the end of the line takes precedence over the one above it.
        const std::string& about = note.empty() ? comment : note;
        std::size_t depth = indent / Step;
        if (code.starts_with("namespace ") && code != "namespace {") {
            space = code.substr(10, code.find(" {") - 10) + "::";
            opening = comment;
        } else if (std::size_t name = StartOfClass(code); name > 0 && depth < 2) {
            std::string full = space + (depth > 0 ? classes[0] + "::" : "") + std::string(code.substr(name, code.find_first_of(" ;{<", name) - name));
            // "class Timer;" only declares a class and is not added, but "struct Empty {};" is,
            // because it has a brace.
            bool isDefined = !code.ends_with(";") || code.find('{') != std::string::npos;
            if (isDefined) {
                // The first class that is defined uses up the opening comment, even if it has its
                // own, so that no later class gets it.
                std::string first = std::exchange(opening, "");
                AddClass(full, about.empty() ? first : about, source.substr(0, source.find('}')));
            }
            // Holds the name without the namespace, such as "Outer::Inner" at depth 1. Variables
            // at depth 1 then belong to classes[0], and those at depth 2 to classes[1].
            classes[depth] = full.substr(space.size());
        } else if (depth > 0 && depth <= 2 && code.ends_with(";") && !about.empty() && code.find('(') > code.find_first_of("={;")) {
            // Functions don't get here, because their parenthesis comes before any "=", "{" or
            // ";". In "int _size = Count(1);" it comes later, so this is a variable.
            _classes[space + classes[depth - 1]].variables.emplace(VariableIn(code), about);
        }
        comment.clear();
    }
}

std::size_t SourceNotes::StartOfClass(std::string_view code) {
    // "enum class " must be tried before "enum ", which would also match and leave "class" as the
    // name.
    for (std::string_view word : {"enum class ", "enum ", "class ", "struct "}) {
        if (code.starts_with(word)) return word.size();
    }
    return 0;
}

// text ends at the first closing brace, which is the end of an enumeration.
void SourceNotes::AddClass(const std::string& name, const std::string& comment, std::string_view text) {
    Class& added = _classes[name];
    // Maps "Inner" to "App::Outer::Inner". If several classes have the same short name, the one
    // read last wins.
    _fullNames[name.substr(name.rfind(':') + 1)] = name;
    // An empty comment doesn't replace one that was found earlier.
    if (!comment.empty()) added.comment = comment;
    std::size_t brace = std::min(text.find('{'), text.size());
    if (Trimmed(text).starts_with("enum ")) {
        if (brace == text.size()) return;
        // Comments must go first, because their commas would split the list. FirstWord then turns
        // "Rare = 3" into "Rare".
        added.values = Split(WithoutComments(text.substr(brace + 1)));
        for (std::string& value : added.values) value = FirstWord(value);
    } else if (std::size_t colon = text.find(" : "); colon < brace) {
        for (const std::string& base : Split(text.substr(colon + 3, brace - colon - 3))) added.bases.push_back(NameOfBase(base));
    }
}

// Reads descriptions such as type.Field("length", &TimerPreset::_duration).
void SourceNotes::AddFields(std::string_view code, const std::string& space, const std::string& self) {
    constexpr std::string_view link = "\", &";
    // One line can contain several descriptions. The example above gives the field "length" of
    // TimerPreset with the variable "duration".
    for (std::size_t at; (at = code.find(link)) != std::string_view::npos;) {
        std::string field(code.substr(code.rfind('"', at - 1) + 1, at - code.rfind('"', at - 1) - 1));
        code.remove_prefix(at + link.size());
        std::string owner = FirstWord(code);
        // An address without a class, such as "&value", is no field. The search goes on behind it.
        if (!code.substr(owner.size()).starts_with("::")) continue;
        std::string variable = VariableIn(FirstWord(code.substr(owner.size() + 2)));
        _classes[space + (owner == "Self" ? self : owner)].fields.emplace(field, variable);
    }
}

const SourceNotes::Class* SourceNotes::Find(const std::string& name) const {
    // Template arguments are cut off, because classes are stored without them: "App::List<int>" is
    // found as "App::List".
    auto found = _classes.find(name.substr(0, name.find('<')));
    return found == _classes.end() ? nullptr : &found->second;
}

std::string SourceNotes::FullNameOfBase(const std::string& space, const std::string& base) const {
    // `space` must end with "::". A class in this namespace takes precedence over one with the
    // same short name elsewhere, and an unknown base gives an empty text.
    if (_classes.contains(space + base)) return space + base;
    auto found = _fullNames.find(base);
    return found == _fullNames.end() ? "" : found->second;
}

}  // namespace App
