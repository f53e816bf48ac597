#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "engine/callbacks/FunctionRef.h"
#include "engine/objects/Cast.h"
#include "engine/objects/Object.h"

namespace Engine {

// Reports a mistake in designers' data and the path of its field, such as "flow.waves[2].duration".
using ReportMistake = FunctionRef<void(std::string_view mistake, std::string_view path)>;

// Looks for mistakes in one asset after all assets have been loaded, for ./play --check. The rules are defined beside the classes that
// they are about: see Reviewed.
class AssetReview {
public:
    using Names = std::map<Object*, std::string>;  // all assets and their ids, such as data/enemies/walker

    struct File {
        bool isIntact = true;  // false if mistakes were found while the file was read
        bool isNamed = true;   // true if another file refers to the asset; the list of all assets of its kind doesn't count
    };

    AssetReview(Object& asset, const File& file, const Names& names, ReportMistake report)
        : _asset(asset), _file(file), _all(names), _report(report) {}
    // Applies the rules for the classes of the asset and, if it is a template, of all components in it.
    void Run();
    // Applies the rules for the classes of a part of the asset, such as a behaviour of an enemy.
    void RunFor(const Tracked& part);

    void Report(std::string_view mistake, std::string_view path) const { _report(mistake, path); }
    // Reports that the component doesn't work, because its object has no component of the other class.
    void ReportMissing(const Component& component, const std::type_info& other) const;
    Object& Asset() const { return _asset; }
    bool IsIntact() const { return _file.isIntact; }
    bool IsNamed() const { return _file.isNamed; }
    // Returns the id of an asset, or an empty string if it has no file of its own.
    std::string NameOf(const Object* asset) const;
    const Names& All() const { return _all; }

    // Registers a rule. All later reviews call it for their asset and its parts.
    using Rule = std::function<void(const Tracked& object, AssetReview& review)>;
    static void AddRule(Rule rule);

private:
    Object& _asset;
    File _file;
    const Names& _all;
    ReportMistake _report;
};

// Registers a rule for objects of the class T when the program starts:
// static const Engine::Reviewed<Lamp> reviewed(FindMistakesInLamp);
template <class T>
struct Reviewed {
    explicit Reviewed(void (*findMistakes)(const T& object, AssetReview& review)) {
        AssetReview::AddRule([findMistakes](const Tracked& object, AssetReview& review) {
            if (auto* fitting = As<const T>(&object)) findMistakes(*fitting, review);
        });
    }
};

// Registers a rule: a component of the class T only works if its object also has a component of the class Other.
// static const Engine::NeedsComponent<LampSwitch, Lamp> needsLamp;
template <class T, class Other>
struct NeedsComponent : Reviewed<T> {
    NeedsComponent()
        : Reviewed<T>([](const T& component, AssetReview& review) {
              if (!component.template GetComponent<Other>()) review.ReportMissing(component, typeid(Other));
          }) {}
};

}  // namespace Engine
