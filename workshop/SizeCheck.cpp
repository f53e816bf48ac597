#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "workshop/Numbers.h"

namespace App {

using namespace Engine;

namespace {

double SizeOf(const Number* number) { return std::abs(number->value); }

// The values of one field in all files, or only in those with a common trait.
class Group {
public:
    struct Range {
        const Number *lowest, *highest;
    };

    // Numbers of the same file must be added one after another.
    void Add(const Number& number) {
        _files += _numbers.empty() || _numbers.back()->file != number.file;
        _numbers.push_back(&number);
    }
    void Sort() { std::ranges::sort(_numbers, {}, &SizeOf); }
    std::size_t CountFiles() const { return _files; }
    std::size_t Count() const { return _numbers.size(); }

    // Returns the smallest and the largest of the numbers that isCompared accepts, or null.
    template <class Predicate>
    Range Find(Predicate isCompared) const {
        auto lowest = std::ranges::find_if(_numbers, isCompared);
        if (lowest == _numbers.end()) return {};
        return {*lowest, *std::find_if(_numbers.rbegin(), _numbers.rend(), isCompared)};
    }

    template <class Predicate>
    bool Has(bool isNegative, Predicate isCompared) const {
        return std::ranges::any_of(_numbers, [&](const Number* number) { return (number->value < 0) == isNegative && isCompared(number); });
    }

private:
    std::vector<const Number*> _numbers;
    std::size_t _files = 0;
};

class SizeCheck {
public:
    explicit SizeCheck(ReportMistakeIn report) : _report(report) {}

    void Run(const std::vector<Number>& numbers) {
        for (const Number& number : numbers) {
            if (number.value == 0 || number.isConfirmed) continue;
            GroupOf(number.field).Add(number);
            for (const std::string* trait : number.traits) GroupOf(number.field, trait).Add(number);
        }
        for (auto& [key, group] : _groups) group.Sort();
        for (const Number& number : numbers) {
            if (number.value != 0 && !number.IsRight()) Compare(number);
        }
    }

private:
    using Key = std::pair<const std::string*, const std::string*>;
    struct HashOfKey {
        std::size_t operator()(const Key& key) const { return std::hash<const void*>()(key.first) * 31 + std::hash<const void*>()(key.second); }
    };
    Group& GroupOf(const std::string* field, const std::string* trait = nullptr) { return _groups[{field, trait}]; }

    // Compares the number with those of other files, or with the others in its own file if no other file has the field.
    void Compare(const Number& number) {
        // A part's numbers are also in all files that use the part.
        const bool isPart = number.file->starts_with("parts/");
        auto isElsewhere = [&](const Number* other) { return other->file != number.file && !(isPart && other->value == number.value); };
        const Group& field = GroupOf(number.field);
        if (ReportIfUnusual(number, field, isElsewhere)) return;
        for (const std::string* trait : number.traits) {
            const Group& groupWithTrait = GroupOf(number.field, trait);
            if (groupWithTrait.CountFiles() > (DefinesUnit(*trait) ? 1 : 3) && ReportIfUnusual(number, groupWithTrait, isElsewhere, " " + *trait))
                return;
        }
        if (field.CountFiles() == 1 && field.Count() > 2) ReportIfUnusual(number, field, [&](const Number* other) { return other != &number; });
    }

    template <class Predicate>
    bool ReportIfUnusual(const Number& number, const Group& group, Predicate isCompared, std::string_view trait = "") {
        const auto [lowest, highest] = group.Find(isCompared);
        if (!lowest) return false;
        // The more files have the field, the better its usual size is known. Files that use a part don't count, because they contain the same number.
        const std::size_t files = number.file->starts_with("parts/") ? 2 : std::max<std::size_t>(group.CountFiles(), 2);
        // Templates and scenes may differ more than data, because sizes vary there, and mistakes are easy to see.
        const bool isData = number.file->starts_with("data/");
        const double factor = std::min(2 + (isData ? 20.0 : 30.0) / files, 9.5);
        const bool hasOtherSign = files > 3 && isData && !group.Has(number.value < 0, isCompared);
        if (!hasOtherSign && !IsUnlike(number, SizeOf(lowest), SizeOf(highest), factor)) return false;
        const std::string low = lowest->text->dump(), high = highest->text->dump();
        Report(number, fmt::format("All others{} are {}", trait, low == high ? low : fmt::format("from {} to {}", low, high)));
        return true;
    }

    // Returns true for traits that define the unit of a number, such as its currency. One other file with such a trait is enough for a comparison.
    static bool DefinesUnit(std::string_view trait) {
        constexpr std::string_view Units[] = {"with \"currency\"",  "with \"definition\"", "with \"attribute\"",
                                              "with \"enemyType\"", "with \"tower\"",      "with \"skin\""};
        return std::ranges::any_of(Units, [&](std::string_view unit) { return trait.starts_with(unit); });
    }

    static bool IsUnlike(const Number& number, double lowest, double highest, double factor) {
        return SizeOf(&number) > factor * highest || SizeOf(&number) * factor < lowest;
    }

    void Report(const Number& number, std::string_view usual) const {
        const std::string value = number.text->dump();
        _report(*number.file, fmt::format("{} is unusual. {}. Correct it, or add \"$confirmed\": {} beside it.", value, usual, value), number.path);
    }

    ReportMistakeIn _report;
    std::unordered_map<Key, Group, HashOfKey> _groups;
};

}  // namespace

void FindUnusualSizes(const std::vector<Number>& numbers, ReportMistakeIn report) { SizeCheck(report).Run(numbers); }

}  // namespace App
