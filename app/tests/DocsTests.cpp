#include <gtest/gtest.h>

#include <regex>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/types/Type.h"

namespace {

using namespace Engine;

using Test = FunctionRef<bool(const std::string& name)>;

void ExpectAll(const std::string& text, const std::regex& kind, const std::string& place, Test isKnown) {
    for (std::sregex_iterator name(text.begin(), text.end(), kind), end; name != end; ++name)
        EXPECT_TRUE(isKnown(name->str(1))) << place << ": " << name->str(1);
}

// Whoever copies one finds what it names. A page may invent files and classes that it tells how to write.
TEST(Docs, HaveExamplesOfWhatThereIs) {
    static const std::regex example("```json\n([^`]*)```"), type(R"re("\$type": "([^"]+))re"),
        asset(R"re("((?:animations|data|parts|scenes|sprites|templates)/[^"#]+))re");
    Content::SetRoot("content");
    Application application;
    for (const auto& file : std::filesystem::directory_iterator("docs")) {
        const std::string page = ReadFile(file.path()).value();
        auto invents = [&](const std::string& name) {
            return page.find(name + ".json`") != std::string::npos || page.find("class " + name + " ") != std::string::npos ||
                   page.find("`" + name + "`") != std::string::npos;
        };
        for (std::sregex_iterator found(page.begin(), page.end(), example), end; found != end; ++found) {
            ExpectAll(found->str(1), asset, file.path(), [&](const std::string& id) {
                return !Content::Find(id).empty() || std::filesystem::is_directory(Content::Root() / id) || invents(id);
            });
            ExpectAll(found->str(1), type, file.path(), [&](const std::string& name) { return Type::Find(name) || invents(name); });
        }
    }
}

}  // namespace
