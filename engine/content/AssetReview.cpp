/*
 * Applies each registered rule to an asset and, if it is a template, to its components. Rules made
 * by Reviewed skip objects of other classes, so nothing is sorted by class here.
 */
#include "engine/content/AssetReview.h"

#include <fmt/format.h>

#include <vector>

#include "engine/objects/Names.h"
#include "engine/objects/StageObject.h"

namespace Engine {

static std::vector<AssetReview::Rule>& Rules() {
    // Created at the first call and never destroyed, so rules can be registered by static objects
    // of other files in whatever order those are initialized.
    static auto& rules = *new std::vector<AssetReview::Rule>;
    return rules;
}

void AssetReview::AddRule(Rule rule) { Rules().push_back(std::move(rule)); }

void AssetReview::RunFor(const Tracked& part) {
    for (const Rule& rule : Rules()) rule(part, *this);
}

void AssetReview::Run() {
    RunFor(_asset);
    auto* object = As<StageObject>(&_asset);
    if (object) object->ForEachInChildren<Component>(true, [&](const Component& component) { RunFor(component); });
}

void AssetReview::ReportMissing(const Component& component, const std::type_info& other) const {
    Report(fmt::format("{} doesn't work without a {} on the same object.", ShortName(typeid(component)), ShortName(other)),
           component.GetObject().Path().substr(1));
}

std::string AssetReview::NameOf(const Object* asset) const {
    auto found = _all.find(const_cast<Object*>(asset));
    return found == _all.end() ? "" : found->second;
}

}  // namespace Engine
