#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>
#include <unordered_map>

#include "workshop/Numbers.h"

namespace App {

using namespace Engine;

namespace {

// The same field in successive entries of a list, such as the price of each level.
using Steps = std::vector<const Number*>;

enum class Trend { Constant, Rising, Falling, Mixed };

Trend TrendOf(const Steps& steps) {
    const bool rises = std::ranges::is_sorted(steps, {}, &Number::value), falls = std::ranges::is_sorted(steps, std::greater(), &Number::value);
    if (rises && falls) return Trend::Constant;
    return rises ? Trend::Rising : falls ? Trend::Falling : Trend::Mixed;
}

class StepCheck {
public:
    explicit StepCheck(ReportMistakeIn report) : _report(report) {}

    void Run(const std::vector<Number>& numbers) {
        for (const Number& number : numbers) {
            if (number.file->starts_with("data/") || number.file->starts_with("parts/")) Add(number);
        }
        for (const auto& [field, lists] : _lists) Compare(lists);
    }

private:
    using Lists = std::unordered_map<std::string, Steps>;

    void Add(const Number& number) {
        // Entries with other texts have another meaning, such as the price in another currency.
        std::size_t meaning = 0;
        for (const std::string* trait : number.traits) meaning = meaning * 31 + std::hash<const void*>()(trait);
        std::size_t depth = number.entries.size();
        for (const Number::Entry& entry : number.entries) {
            std::string list = fmt::format("{}:{}{}", *number.file, number.path, meaning);
            list.erase(number.file->size() + 1 + entry.start, entry.length);
            _lists[{number.field, depth--}][list].push_back(&number);
        }
    }

    void Compare(const Lists& lists) {
        constexpr int MinOtherLists = 2;
        std::map<Trend, int> counts;
        for (const auto& [place, steps] : lists) ++counts[TrendOf(steps)];
        for (const auto& [place, steps] : lists) {
            const Trend trend = TrendOf(steps);
            if (trend == Trend::Rising) CheckLast(steps);
            if (trend == Trend::Mixed) FindOutlier(steps);
            const int rising = counts[Trend::Rising] - (trend == Trend::Rising), falling = counts[Trend::Falling] - (trend == Trend::Falling);
            if (counts[Trend::Mixed] > (trend == Trend::Mixed)) continue;
            if (rising >= MinOtherLists && falling == 0) ReportWrongDirection(steps, "falls", "rise", std::less());
            if (falling >= MinOtherLists && rising == 0) ReportWrongDirection(steps, "rises", "fall", std::greater());
        }
    }

    // Reports each step for which isWrong returns true, because it goes in the opposite direction to all other lists.
    template <class Predicate>
    void ReportWrongDirection(const Steps& steps, std::string_view direction, std::string_view expected, Predicate isWrong) {
        for (std::size_t i = 1; i < steps.size(); ++i) {
            const Number &previous = *steps[i - 1], &number = *steps[i];
            if (isWrong(number.value, previous.value))
                Report(number, fmt::format("This {} from {} to {}. In all other lists, the values {}.", direction, previous.text->dump(),
                                           number.text->dump(), expected));
        }
    }

    // Finds a last step that is much too high. Other steps of a rising list can't be, because they would be higher than the next.
    void CheckLast(const Steps& steps) {
        constexpr std::size_t MinSteps = 3;
        const std::size_t count = steps.size();
        if (count < MinSteps || steps[count - MinSteps]->value <= 0) return;
        const Number &previous = *steps[count - 2], &last = *steps[count - 1];
        if (last.value > 10 * previous.value)
            Report(last, fmt::format("{} is more than ten times the {} before it.", last.text->dump(), previous.text->dump()));
    }

    // Finds a number that is much higher or lower than all others in its list. Ignores the first one, because the others are often added to it.
    void FindOutlier(const Steps& steps) {
        constexpr std::size_t MinSteps = 3;
        constexpr double MaxFactor = 5;
        if (steps.size() < MinSteps) return;
        Steps sorted = steps;
        std::ranges::sort(sorted, {}, &Number::value);
        const Number &lowest = *sorted.front(), &secondLowest = *sorted[1], &secondHighest = *sorted[sorted.size() - 2], &highest = *sorted.back();
        auto report = [&](const Number& number, const Number& low, const Number& high) {
            if (&number == steps.front() || lowest.value <= 0) return;
            Report(number, fmt::format("{} is unusual. The others in this list are from {} to {}.", number.text->dump(), low.text->dump(),
                                       high.text->dump()));
        };
        if (highest.value > MaxFactor * secondHighest.value) report(highest, lowest, secondHighest);
        if (lowest.value * MaxFactor < secondLowest.value) report(lowest, secondLowest, highest);
    }

    void Report(const Number& number, const std::string& mistake) {
        if (number.IsRight()) return;
        _report(*number.file, fmt::format("{} Correct it, or add \"$confirmed\": {} beside it.", mistake, number.text->dump()), number.path);
    }

    std::map<std::pair<const std::string*, std::size_t>, Lists> _lists;  // by their field, and by how deep the number is in the entry
    ReportMistakeIn _report;
};

}  // namespace

void FindWrongSteps(const std::vector<Number>& numbers, ReportMistakeIn report) { StepCheck(report).Run(numbers); }

}  // namespace App
