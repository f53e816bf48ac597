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

enum class Course { Level, Rising, Falling, Mixed };

Course CourseOf(const Steps& steps) {
    const bool rises = std::ranges::is_sorted(steps, {}, &Number::value), falls = std::ranges::is_sorted(steps, std::greater(), &Number::value);
    if (rises && falls) return Course::Level;
    return rises ? Course::Rising : falls ? Course::Falling : Course::Mixed;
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
        constexpr int Enough = 2;  // other lists
        std::map<Course, int> counts;
        for (const auto& [place, steps] : lists) ++counts[CourseOf(steps)];
        for (const auto& [place, steps] : lists) {
            const Course course = CourseOf(steps);
            if (course == Course::Rising) CheckLast(steps);
            if (course == Course::Mixed) FindOutlier(steps);
            const int rising = counts[Course::Rising] - (course == Course::Rising), falling = counts[Course::Falling] - (course == Course::Falling);
            if (counts[Course::Mixed] > (course == Course::Mixed)) continue;
            if (rising >= Enough && falling == 0) ReportTurns(steps, "falls", "rise", std::less());
            if (falling >= Enough && rising == 0) ReportTurns(steps, "rises", "fall", std::greater());
        }
    }

    template <class Predicate>
    void ReportTurns(const Steps& steps, std::string_view turns, std::string_view expected, Predicate isTurn) {
        for (std::size_t i = 1; i < steps.size(); ++i) {
            const Number &before = *steps[i - 1], &number = *steps[i];
            if (isTurn(number.value, before.value))
                Report(number, fmt::format("This {} from {} to {}. In all other lists, the values {}.", turns, before.text->dump(),
                                           number.text->dump(), expected));
        }
    }

    // Finds a last step that is much too high. Any other one would be higher than the next.
    void CheckLast(const Steps& steps) {
        constexpr std::size_t Enough = 3;
        const std::size_t count = steps.size();
        if (count < Enough || steps[count - Enough]->value <= 0) return;
        const Number &before = *steps[count - 2], &last = *steps[count - 1];
        if (last.value > 10 * before.value)
            Report(last, fmt::format("{} is more than ten times the {} before it.", last.text->dump(), before.text->dump()));
    }

    // Finds a number that is much higher or lower than all others in its list. Ignores the first one, because the others are often added to it.
    void FindOutlier(const Steps& steps) {
        constexpr std::size_t Enough = 3;
        constexpr double Much = 5;
        if (steps.size() < Enough) return;
        Steps sorted = steps;
        std::ranges::sort(sorted, {}, &Number::value);
        const Number &lowest = *sorted.front(), &second = *sorted[1], &last = *sorted[sorted.size() - 2], &highest = *sorted.back();
        auto report = [&](const Number& number, const Number& low, const Number& high) {
            if (&number == steps.front() || lowest.value <= 0) return;
            Report(number, fmt::format("{} is unusual. The others in this list are from {} to {}.", number.text->dump(), low.text->dump(),
                                       high.text->dump()));
        };
        if (highest.value > Much * last.value) report(highest, lowest, last);
        if (lowest.value * Much < second.value) report(lowest, second, highest);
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
