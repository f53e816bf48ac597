/*
 * Builds the entries of cheat pages on demand and finds entries by their path. At and Find call
 * each other, each round taking one name off the end of the path, until the empty path leads to
 * the categories; PageOf then lists each level on the way back. Nothing is cached, so a lookup
 * runs the fill functions along its path again and sees the current state.
 */
#include "devtools/cheats/CheatList.h"

#include <algorithm>
#include <cmath>

#include "engine/Log.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Debugging::Cheats {

namespace StringExtensions = Core::StringExtensions;

// The local static is created on first use, so a CheatCategory in any source file can register
// itself during static initialization, whatever the order.
std::vector<CheatCategories::Category>& CheatCategories::All() {
    static std::vector<Category> categories;
    return categories;
}

void CheatNumber::SetLimited(double value) const {
    // NaN is dropped because std::clamp would pass it on to Set. Min must not be greater than Max.
    if (!std::isnan(value)) Set(std::clamp(value, Min, Max));
}

void CheatEnum::Step(int steps) const {
    int count = static_cast<int>(Names.size());
    // The second modulo makes negative results wrap: with 3 names, a step of -1 from 0 gives (-1 +
    // 3) % 3 = 2.
    if (count > 0) Set(((Get() + steps) % count + count) % count);
}

CheatEntry& CheatEntry::Between(double min, double max) {
    std::get<CheatNumber>(Content).Min = min;
    std::get<CheatNumber>(Content).Max = max;
    return *this;
}

CheatEntry& CheatEntry::By(double increment) {
    std::get<CheatNumber>(Content).Increment = increment;
    return *this;
}

CheatEntry& CheatEntry::Sort(int priority) {
    SortPriority = priority;
    return *this;
}

CheatEntry& CheatList::Add(std::string name, decltype(CheatEntry::Content) content) {
    std::ranges::replace(name, '/', ' ');  // "/" separates the names in a path
    std::string path = _path.empty() ? name : _path + "/" + name;
    // The reference is only valid until the next entry is added, because the vector can move its
    // elements.
    return _entries.emplace_back(CheatEntry{.Name = std::move(name), .Content = std::move(content), .Path = std::move(path), .Group = _group});
}

CheatList CheatList::Filled(std::string path, const Fill& fill) {
    CheatList list(std::move(path));
    Engine::Guarded("Listing the cheats of " + list._path, [&] { fill(list); });
    list.MergeGroupsAndSort();
    return list;
}

// Merges groups with the same name, and sorts the entries by their priority.
void CheatList::MergeGroupsAndSort() {
    std::vector<std::shared_ptr<External::PropertyGroupAttribute>> groups;
    for (CheatEntry& entry : _entries) {
        if (!entry.Group) continue;
        // The first group with an ID is kept. Later ones are combined into it and their entries
        // point to it, so entries with equal IDs share one object.
        auto found = std::ranges::find(groups, entry.Group->GroupID, [](const auto& group) { return group->GroupID; });
        if (found == groups.end()) {
            groups.push_back(entry.Group);
        } else if (*found != entry.Group) {
            (*found)->CombineValuesWith(*entry.Group);
            entry.Group = *found;
        }
    }
    // The sort is stable, so entries with equal priority stay in the order in which they were
    // added.
    std::ranges::stable_sort(_entries, std::greater(), &CheatEntry::SortPriority);
}

CheatList CheatList::Categories() {
    std::vector<std::string> names;
    for (const auto& category : CheatCategories::All()) {
        if (!std::ranges::count(names, category.Name)) names.push_back(category.Name);
    }
    std::ranges::sort(names);
    return Filled("", [&](CheatList& list) {
        for (const std::string& name : names) {
            // The name is captured by value because the page's function outlives `names`.
            CheatEntry& entry = list.Page(name, [name](CheatList& page) {
                for (const auto& category : CheatCategories::All()) {
                    // Without this reset, the first entries of a category would join the last
                    // group of the previous category with the same name.
                    page._group = nullptr;
                    if (category.Name == name) Engine::Guarded("Listing the cheats of " + name, [&] { category.Fill(page); });
                }
            });
            for (const auto& category : CheatCategories::All()) {
                if (category.Name == name && !category.Icon.empty()) entry.Icon = External::ScriptIconAttribute(category.Icon);
            }
        }
    });
}

CheatList CheatList::PageOf(const CheatEntry& entry) {
    if (auto* page = std::get_if<CheatPage>(&entry.Content)) return Filled(entry.Path, page->Fill);
    auto* choice = std::get_if<CheatEnum>(&entry.Content);
    if (!choice) return CheatList(entry.Path);
    return Filled(entry.Path, [choice](CheatList& list) {
        int chosen = choice->Get();
        // The item gets copies of the setter and the index, since it can outlive the entry that
        // `choice` points into.
        for (int i = 0; i < std::ssize(choice->Names); ++i) list.Item(choice->Names[i], [set = choice->Set, i] { set(i); }, i == chosen);
    });
}

std::optional<CheatEntry> CheatList::Find(std::string_view path) {
    std::size_t slash = path.rfind('/');
    CheatList list = At(slash == path.npos ? "" : path.substr(0, slash));
    auto found = std::ranges::find(list._entries, path, &CheatEntry::Path);
    return found == list._entries.end() ? std::nullopt : std::optional(*found);
}

CheatList CheatList::At(std::string_view path) {
    if (path.empty()) return Categories();
    std::optional<CheatEntry> entry = Find(path);
    return entry ? PageOf(*entry) : CheatList(std::string(path));
}

std::vector<CheatEntry> CheatList::Search(std::string_view text, std::size_t maxCount) {
    constexpr int deepest = 4;  // limits the search, because pages can lead to each other in a circle
    std::vector<CheatEntry> entries;
    Search(Categories(), text, deepest, maxCount, entries);
    return entries;
}

void CheatList::Search(const CheatList& list, std::string_view text, int depth, std::size_t maxCount, std::vector<CheatEntry>& into) {
    for (const CheatEntry& entry : list._entries) {
        if (into.size() >= maxCount) return;
        if (StringExtensions::Contains(entry.Name, text, Core::StringComparison::OrdinalIgnoreCase)) into.push_back(entry);
        // Categories are searched at depth 4 and pages aren't opened at depth 1, so the search
        // reaches three levels below the categories.
        if (depth > 1 && std::holds_alternative<CheatPage>(entry.Content)) Search(PageOf(entry), text, depth - 1, maxCount, into);
    }
}

}  // namespace Orvo::Debugging::Cheats
