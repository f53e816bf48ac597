#pragma once

#include <algorithm>

#include "engine/objects/Scene.h"
#include "framework/ui/tutorials/TutorialUtils.h"

namespace Entities::Tutorials {

// Returns all active components of type T in the open scenes. Too slow to call in every frame.
template <class T>
std::vector<T*> FindAllInScene() {
    std::vector<T*> components;
    for (const auto& scene : Engine::Scene::All()) {
        for (const auto& root : scene->Roots()) {
            if (root->IsActive()) root->template ForEachInChildren<T>(false, [&](T& component) { components.push_back(&component); });
        }
    }
    return components;
}
template <class T>
T* FindInScene() {
    auto components = FindAllInScene<T>();
    return components.empty() ? nullptr : components.front();
}

// Sorts components by their position on the screen: from top to bottom, then from left to right.
template <class T>
void SortTopLeftFirst(std::vector<T*>& components) {
    auto positionOf = [](const T* component) {
        auto area = Orvo::Tutorials::TutorialUtils::GetScreenRect(component->GetObject());
        return area ? std::pair(-area->Center().y, area->Center().x) : std::pair(0.f, 0.f);
    };
    std::ranges::stable_sort(components, {}, positionOf);
}

}  // namespace Entities::Tutorials
