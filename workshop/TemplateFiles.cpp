#include "workshop/TemplateFiles.h"

#include <filesystem>
#include <map>
#include <span>
#include <vector>

#include "engine/content/Content.h"
#include "engine/json/Json.h"
#include "engine/objects/Scene.h"
#include "engine/objects/StageObject.h"

namespace App {

using Engine::Json;

namespace {

constexpr std::string_view Copied = "(Clone)";

class TemplateFiles {
public:
    TemplateFiles() {
        for (const std::string& id : Engine::Content::IdsIn("templates")) _byName[NameOf(id, Read(id))].push_back(id);
    }

    std::string Find(const Engine::StageObject& element) {
        std::vector<std::string> path;  // the names from the current object down to the element
        for (const Engine::StageObject* object = &element;; object = object->Parent()) {
            std::string name = object->Name();
            bool isCopy = name.ends_with(Copied);
            if (isCopy) name.resize(name.size() - Copied.size());
            for (const std::string& file : isCopy ? _byName[name] : std::vector<std::string>()) {
                if (std::string found = FindBelow(file, Read(file), path); !found.empty()) return found;
            }
            if (!object->Parent()) return object->GetScene() ? FindInScene("scenes/" + object->GetScene()->Name(), name, path) : "";
            path.insert(path.begin(), name);
        }
    }

private:
    const Json& Read(const std::string& id) {
        auto [file, isNew] = _files.try_emplace(id);
        if (isNew) file->second = Engine::Content::Read(id);
        return file->second;
    }
    // Returns the name of an object in a file. An object without a name has that of its template, or of its file.
    std::string NameOf(const std::string& file, const Json& object) {
        if (object.contains("name")) return object["name"];
        if (object.contains("template")) return NameOf(object["template"], Read(object["template"]));
        return std::filesystem::path(file).filename();
    }
    std::string FindInScene(const std::string& file, const std::string& root, std::span<const std::string> path) {
        if (Engine::Content::Find(file).empty()) return "";
        for (const Json& object : Read(file).value("objects", Json::array())) {
            if (NameOf(file, object) == root) return FindBelow(file, object, path);
        }
        return "";
    }
    std::string FindBelow(const std::string& file, const Json& object, std::span<const std::string> path) {
        if (path.empty()) return file;
        for (const Json& child : object.value("children", Json::array())) {
            if (NameOf(file, child) != path.front()) continue;
            if (std::string found = FindBelow(file, child, path.subspan(1)); !found.empty()) return found;
        }
        return object.contains("template") ? FindBelow(object["template"], Read(object["template"]), path) : "";
    }

    std::map<std::string, Json> _files;
    std::map<std::string, std::vector<std::string>> _byName;  // the templates with each name
};

}  // namespace

std::string TemplateOf(const Engine::StageObject& element) {
    static TemplateFiles files;
    return files.Find(element);
}

}  // namespace App
