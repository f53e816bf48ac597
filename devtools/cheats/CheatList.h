#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <variant>
#include <vector>

#include "devtools/cheats/EditorIcons.h"
#include "devtools/cheats/GroupAttributes.h"

// Cheats only exist in development builds. In builds for players, CheatCategory isn't declared, so code that registers one must be between #ifdef
// CHEATS_ENABLED and #endif.
#ifndef NDEBUG
#define CHEATS_ENABLED
#endif

namespace Orvo::Debugging::Cheats {

class CheatList;

// The kinds of entries. The panel has a display for each.
struct CheatPage {  // opens another page
    std::function<void(CheatList&)> Fill;
};
struct CheatMethod {
    std::function<void()> Run;
};
struct CheatLongText {  // a text that is too long for one line
    std::function<std::string()> Write;
};
struct CheatItem {  // an item of a list from which the developer can choose one
    std::function<void()> Choose;
    bool IsChosen = false;
};
struct CheatFact {
    std::function<std::string()> Get;
};
struct CheatBool {
    std::function<bool()> Get;
    std::function<void(bool)> Set;
};
struct CheatNumber {
    std::function<double()> Get;
    std::function<void(double)> Set;
    double Min = std::numeric_limits<double>::lowest();
    double Max = std::numeric_limits<double>::max();
    double Increment = 1;

    void SetLimited(double value) const;
};
struct CheatEnum {
    std::function<int()> Get;
    std::function<void(int)> Set;
    std::vector<std::string> Names;

    // Selects another value, `steps` after the current one. The last value is followed by the first.
    void Step(int steps) const;
};
struct CheatString {
    std::function<std::string()> Get;
    std::function<void(const std::string&)> Set;
};

// An entry of the cheat panel, which is shown on one line.
struct CheatEntry {
    std::string Name;
    std::variant<CheatPage, CheatMethod, CheatLongText, CheatItem, CheatFact, CheatBool, CheatNumber, CheatEnum, CheatString> Content;
    std::string Path;  // "Night/Enemies/Kill all"
    int SortPriority = 0;
    std::shared_ptr<External::PropertyGroupAttribute> Group;  // null if the entry isn't in a group
    External::ScriptIconAttribute Icon;

    CheatEntry& Between(double min, double max);
    CheatEntry& By(double increment);
    CheatEntry& Sort(int priority);  // entries with a higher priority come first
};

// The entries of one page. The function that fills it is called each time the page is shown, so it lists the current state:
//
//     static void ListMoney(CheatList& list) {
//         list.Number("Coins", &Coins, &SetCoins).Between(0, 1e6).By(100);
//         list.Method("Spend everything", [] { … });
//     }
//     static const CheatCategory money("Money", &ListMoney);
class CheatList {
public:
    using Fill = std::function<void(CheatList&)>;
    using BoxGroup = External::EnhancedBoxGroupAttribute;
    using FoldoutGroup = External::EnhancedFoldoutGroupAttribute;

    // Returns the current entries of the page at a path. "" is the list of all categories. If there is no such page, the list is empty.
    static CheatList At(std::string_view path);
    static std::optional<CheatEntry> Find(std::string_view path);
    // Searches all pages for entries whose names contain the text. Returns at most `maxCount` entries.
    static std::vector<CheatEntry> Search(std::string_view text, std::size_t maxCount = 50);

    const std::vector<CheatEntry>& Entries() const& { return _entries; }
    std::vector<CheatEntry> Entries() && { return std::move(_entries); }

    CheatEntry& Page(std::string name, Fill fill) { return Add(std::move(name), CheatPage{std::move(fill)}); }
    CheatEntry& Method(std::string name, std::function<void()> run) { return Add(std::move(name), CheatMethod{std::move(run)}); }
    CheatEntry& Report(std::string name, std::function<std::string()> write) { return Add(std::move(name), CheatLongText{std::move(write)}); }
    CheatEntry& Item(std::string name, std::function<void()> choose, bool isChosen) {
        return Add(std::move(name), CheatItem{std::move(choose), isChosen});
    }
    CheatEntry& Fact(std::string name, std::function<std::string()> get) { return Add(std::move(name), CheatFact{std::move(get)}); }
    CheatEntry& Bool(std::string name, std::function<bool()> get, std::function<void(bool)> set) {
        return Add(std::move(name), CheatBool{std::move(get), std::move(set)});
    }
    CheatEntry& Number(std::string name, std::function<double()> get, std::function<void(double)> set) {
        return Add(std::move(name), CheatNumber{std::move(get), std::move(set)});
    }
    CheatEntry& Enum(std::string name, std::vector<std::string> names, std::function<int()> get, std::function<void(int)> set) {
        return Add(std::move(name), CheatEnum{std::move(get), std::move(set), std::move(names)});
    }
    CheatEntry& String(std::string name, std::function<std::string()> get, std::function<void(const std::string&)> set) {
        return Add(std::move(name), CheatString{std::move(get), std::move(set)});
    }

    // Starts a group: a box that is always open, or a foldout that can be closed. All entries that are added before the next group starts belong to
    // it.
    BoxGroup& Box(std::string name) { return Begin<BoxGroup>(std::move(name)); }
    FoldoutGroup& Foldout(std::string name) { return Begin<FoldoutGroup>(std::move(name)); }

private:
    explicit CheatList(std::string path) : _path(std::move(path)) {}
    static CheatList Filled(std::string path, const Fill& fill);
    static CheatList PageOf(const CheatEntry& entry);
    static CheatList Categories();
    static void Search(const CheatList& list, std::string_view text, int depth, std::size_t maxCount, std::vector<CheatEntry>& into);

    template <class Group>
    Group& Begin(std::string name) {
        auto group = std::make_shared<Group>(std::move(name));
        _group = group;
        return *group;
    }
    CheatEntry& Add(std::string name, decltype(CheatEntry::Content) content);
    void MergeGroupsAndSort();

    std::string _path;
    std::vector<CheatEntry> _entries;
    std::shared_ptr<External::PropertyGroupAttribute> _group;
};

// All registered categories. Builds for players have none.
namespace CheatCategories {

struct Category {
    std::string Name;
    CheatList::Fill Fill;
    std::string Icon;
};
std::vector<Category>& All();

}  // namespace CheatCategories

#ifdef CHEATS_ENABLED
// Registers a page when the program starts. If the name exists, the entries are added to that page.
struct CheatCategory {
    CheatCategory(std::string name, CheatList::Fill fill, std::string icon = "") {
        CheatCategories::All().push_back({std::move(name), std::move(fill), std::move(icon)});
    }
};
#endif

}  // namespace Orvo::Debugging::Cheats
