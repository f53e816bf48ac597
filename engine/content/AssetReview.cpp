#include "engine/content/AssetReview.h"

#include <vector>

#include "engine/objects/StageObject.h"

namespace Engine {

static std::vector<AssetReview::Rule>& Rules() {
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

std::string AssetReview::NameOf(const Object* asset) const {
    auto found = _all.find(const_cast<Object*>(asset));
    return found == _all.end() ? "" : found->second;
}

}  // namespace Engine
