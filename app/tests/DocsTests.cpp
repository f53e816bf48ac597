#include <gtest/gtest.h>

#include <regex>

#include "app/tests/ContentCopy.h"
#include "engine/Application.h"
#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/ContentFiles.h"
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"

namespace {

using namespace Engine;

struct Example {
    std::string page;
    int line;
    Json data;
};

std::string ReplaceAll(std::string text, std::string_view what, std::string_view by) {
    for (std::size_t at = 0; (at = text.find(what, at)) != std::string::npos; at += by.size()) text.replace(at, what.size(), by);
    return text;
}

// Parses an example. It can consist of several values, or of some fields of an object. Three dots stand for omitted parts.
std::vector<Json> Parse(std::string text) {
    text = ReplaceAll(ReplaceAll(ReplaceAll(std::move(text), ", …", ""), " … ", ""), "}\n{", "},\n{");
    for (const auto& [before, after] : {std::pair("[", "]"), std::pair("[{", "}]")}) {
        Json values = Json::parse(before + text + after, nullptr, false);
        if (!values.is_discarded()) return values;
    }
    ADD_FAILURE() << "This is no JSON: " << text;
    return {};
}

// Returns true if the example uses files or classes that the page invents.
bool Invents(const std::string& page, const Json& value) {
    if (value.is_structured()) return std::ranges::any_of(value, [&](const Json& each) { return Invents(page, each); });
    if (!value.is_string()) return false;
    const auto& name = value.get_ref<const std::string&>();
    return std::ranges::any_of(std::initializer_list<std::string>{name + ".json`", "class " + name + " "},
                               [&](const std::string& told) { return page.find(told) != std::string::npos; });
}

std::vector<Example> Examples() {
    static const std::regex example("```json\n([^`]*)```");
    std::vector<Example> examples;
    for (const auto& file : std::filesystem::directory_iterator("docs")) {
        if (file.path().extension() != ".md") continue;
        const std::string page = ReadFile(file.path()).value();
        for (std::sregex_iterator found(page.begin(), page.end(), example), end; found != end; ++found) {
            auto line = std::count(page.begin(), page.begin() + found->position(), '\n') + 1;
            for (Json& data : Parse(found->str(1))) {
                if (!Invents(page, data)) examples.push_back({file.path(), static_cast<int>(line), std::move(data)});
            }
        }
    }
    return examples;
}

// Inserts an example from the documentation into a file of the game's data. The example replaces an object of the same or a similar class. If the
// example has no class, its fields are added to the object that has the most fields in common with it.
class Places {
public:
    Places() {
        auto paths = ContentFiles::In(Content::Root());
        std::ranges::sort(paths);  // sorts the files, because each file system lists them in a different order
        for (const std::filesystem::path& path : paths) {
            if (path.extension() == ".json" && path.string().find("/scenes/") == std::string::npos)
                _files.push_back(Content::Read(path.lexically_relative(Content::Root()).replace_extension().generic_string()));
        }
    }
    Json FileWith(const Json& example) {
        const Type* type = Type::Find(example.value("$type", ""));
        if (example.contains("name") || example.contains("template") || (type && type->Is<DataSheet>())) return example;
        if (type && type->Is<Component>()) return {{"name", "Example"}, {"components", {example}}};
        Place best;
        for (Json& file : _files) Look(file, file, example, type, best);
        if (!best.value) return nullptr;
        Json before = *best.value;
        type ? void(*best.value = example) : best.value->update(example);
        Json file = *best.file;
        *best.value = std::move(before);
        return file;
    }

private:
    struct Place {
        Json* file = nullptr;
        Json* value = nullptr;
        int likeness = 0;
    };

    // Returns the class of the objects in a list.
    static std::string KindIn(const Json& list) { return list.is_array() && !list.empty() && list[0].is_object() ? list[0].value("$type", "") : ""; }
    static int Likeness(const Json& value, const Json& example, const Type* type) {
        int alike = 0;
        for (const auto& [field, content] : example.items()) {
            if (!type && value.contains(field)) alike += KindIn(value[field]) == KindIn(content) ? 2 : 1;
        }
        if (!type) return alike;
        const Type* other = Type::Find(value.value("$type", ""));
        if (!other) return 0;
        return other == type ? 2 : type->Base() && other->DerivesFrom(*type->Base()) ? 1 : 0;
    }
    static void Look(Json& file, Json& value, const Json& example, const Type* type, Place& best) {
        int likeness = value.is_object() ? Likeness(value, example, type) : 0;
        if (likeness > best.likeness) best = {&file, &value, likeness};
        if (!value.is_structured()) return;
        for (Json& each : value) Look(file, each, example, type, best);
    }

    std::vector<Json> _files;
};

// An example that is copied into the game's data must load without errors.
TEST(Docs, HaveExamplesThatCanBeLoaded) {
    App::ContentCopy content;
    Application application;
    std::string complaints;
    int listener = Log::AddListener([&](const LogEntry& entry) {
        // An example may show only a part of a file, and refer to other parts. Errors about missing parts and fields are ignored.
        bool isAboutMissing = entry.text.find("in this file") != std::string::npos || entry.text.find("without this field") != std::string::npos;
        if (entry.level >= LogLevel::Error && !isAboutMissing) complaints += entry.text + "\n";
    });
    Places places;
    int count = 0;
    for (const Example& example : Examples()) {
        Json file = places.FileWith(example.data);
        EXPECT_FALSE(file.is_null()) << example.page << ":" << example.line << ": nothing in the game's data is like " << example.data;
        if (file.is_null()) continue;
        const std::string id = fmt::format("docs/example{}", ++count);
        content.Write(id, file.dump());
        complaints.clear();
        Guarded("The example", [&] { Assets::Get(id); });
        EXPECT_EQ(complaints, "") << example.page << ":" << example.line << ": " << example.data;
    }
    Log::RemoveListener(listener);
    EXPECT_GT(count, 50);
}

}  // namespace
