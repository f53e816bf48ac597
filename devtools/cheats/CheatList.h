#pragma once

#include <functional>
#include <limits>
#include <memory>
#include <variant>
#include <vector>

#include "devtools/cheats/EditorIcons.h"
#include "devtools/cheats/GroupAttributes.h"

// Builds for developers have cheats. In what players get there is no CheatCategory, so a line that registers one doesn't even compile, unless it
// stands between #ifdef CHEATS_ENABLED and #endif.
#ifndef NDEBUG
#define CHEATS_ENABLED
#endif

namespace Orvo::Debugging::Cheats {

class CheatList;

// What an entry can be. The panel shows each in its own way.
struct CheatPage {  // leads to further entries
    std::function<void(CheatList&)> Fill;
};
struct CheatMethod {
    std::function<void()> Run;
};
struct CheatReport {  // too long for a line
    std::function<std::string()> Write;
};
struct CheatItem {  // one of those to choose from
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

    // To the next one or the one before, and from the last to the first.
    void Step(int steps) const;
};
struct CheatString {
    std::function<std::string()> Get;
    std::function<void(const std::string&)> Set;
};

// One line of the panel.
struct CheatEntry {
    std::string Name;
    std::variant<CheatPage, CheatMethod, CheatReport, CheatItem, CheatFact, CheatBool, CheatNumber, CheatEnum, CheatString> What;
    std::string Path;  // "Night/Enemies/Kill all"
    int SortPriority = 0;
    std::shared_ptr<External::PropertyGroupAttribute> Group;  // none where it stands for itself
    External::ScriptIconAttribute Icon;

    CheatEntry& Between(double min, double max);
    CheatEntry& By(double increment);
    CheatEntry& Sort(int priority);  // the highest come first
};

// The entries of one page. Whoever fills it is asked again whenever it is shown, so he lists what there is at that moment:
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

    // The page at a path, as it is now: that of all categories for "", and none where nothing is.
    static CheatList At(std::string_view path);
    static std::optional<CheatEntry> Find(std::string_view path);
    // Those of all pages whose names have this in them.
    static std::vector<CheatEntry> Search(std::string_view text, std::size_t most = 50);

    const std::vector<CheatEntry>& Entries() const& { return _entries; }
    std::vector<CheatEntry> Entries() && { return std::move(_entries); }

    CheatEntry& Page(std::string name, Fill fill) { return Add(std::move(name), CheatPage{std::move(fill)}); }
    CheatEntry& Method(std::string name, std::function<void()> run) { return Add(std::move(name), CheatMethod{std::move(run)}); }
    CheatEntry& Report(std::string name, std::function<std::string()> write) { return Add(std::move(name), CheatReport{std::move(write)}); }
    CheatEntry& Item(std::string name, std::function<void()> choose, bool isChosen) { return Add(std::move(name), CheatItem{std::move(choose), isChosen}); }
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

    // What is listed from here on stands in that group.
    BoxGroup& Box(std::string name) { return Begin<BoxGroup>(std::move(name)); }
    FoldoutGroup& Foldout(std::string name) { return Begin<FoldoutGroup>(std::move(name)); }

private:
    explicit CheatList(std::string path) : _path(std::move(path)) {}
    static CheatList Filled(std::string path, const Fill& fill);
    static CheatList Of(const CheatEntry& entry);
    static CheatList Categories();
    static void Search(const CheatList& list, std::string_view text, int depth, std::size_t most, std::vector<CheatEntry>& into);

    template <class Group>
    Group& Begin(std::string name) {
        auto group = std::make_shared<Group>(std::move(name));
        _group = group;
        return *group;
    }
    CheatEntry& Add(std::string name, decltype(CheatEntry::What) what);
    void Settle();

    std::string _path;
    std::vector<CheatEntry> _entries;
    std::shared_ptr<External::PropertyGroupAttribute> _group;
};

// All that were registered. No build for players has any.
struct CheatCategories {
    struct Category {
        std::string Name;
        CheatList::Fill Fill;
        std::string Icon;
    };
    static std::vector<Category>& All();
};

#ifdef CHEATS_ENABLED
// Puts a page into the panel, or adds to the one of that name, from the start of the program. One of them has its icon.
struct CheatCategory {
    CheatCategory(std::string name, CheatList::Fill fill, std::string icon = "") {
        CheatCategories::All().push_back({std::move(name), std::move(fill), std::move(icon)});
    }
};
#endif

}  // namespace Orvo::Debugging::Cheats
