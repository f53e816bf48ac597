#pragma once

#include <memory>
#include <optional>

#include "framework/core/time/DateTime.h"

// Events with a start and an end date. The features of a season are a list of modules; see docs/seasons.md.
namespace Orvo::Seasonality {

// Saved as a number; don't renumber.
enum class SeasonState {
    Undefined = 0,  // not calculated yet
    Upcoming = 1,
    Announced = 2,   // visible, but not playable yet
    InProgress = 3,  // from the start to the end
    Overtime = 4,    // after the end, until the time of all modules is over
    Ended = 5,
    Invalid = 6,
};

namespace SeasonStateExtensions {

constexpr bool IsActiveState(SeasonState state) {
    return state == SeasonState::Announced || state == SeasonState::InProgress || state == SeasonState::Overtime;
}

}  // namespace SeasonStateExtensions

enum class TimeAnchor { Start = 0, End = 1 };

// Identifies one run of an event. Identifiers of different classes are never equal.
class SeasonIdentifier {
public:
    static void Describe(Engine::TypeBuilder<SeasonIdentifier>& type);
    SeasonIdentifier() = default;
    explicit SeasonIdentifier(std::string id) : _id(std::move(id)) {}
    virtual ~SeasonIdentifier() = default;

    const std::string& ID() const { return _id; }
    virtual bool IsValid() const { return _id.find_first_not_of(" \t\r\n") != std::string::npos; }
    virtual std::string ToString() const { return _id; }

    bool operator==(const SeasonIdentifier& other) const { return typeid(*this) == typeid(other) && IsSame(other); }
    virtual std::size_t Hash() const { return std::hash<std::string>()(_id); }

protected:
    virtual bool IsSame(const SeasonIdentifier& other) const { return _id == other._id; }

private:
    std::string _id;
};
using SeasonIdentifierPtr = std::shared_ptr<SeasonIdentifier>;

// Identifies one cycle of a repeating event, such as "race:12".
class IndexedSeasonIdentifier : public SeasonIdentifier {
public:
    static void Describe(Engine::TypeBuilder<IndexedSeasonIdentifier>& type);
    IndexedSeasonIdentifier() = default;
    IndexedSeasonIdentifier(std::string id, std::int64_t index) : SeasonIdentifier(std::move(id)), _index(index) {}

    std::int64_t Index() const { return _index; }
    bool IsValid() const override { return SeasonIdentifier::IsValid() && _index >= 0; }
    std::string ToString() const override;
    std::size_t Hash() const override { return SeasonIdentifier::Hash() * 31 + std::hash<std::int64_t>()(_index); }

protected:
    bool IsSame(const SeasonIdentifier& other) const override {
        return SeasonIdentifier::IsSame(other) && _index == static_cast<const IndexedSeasonIdentifier&>(other)._index;
    }

private:
    std::int64_t _index = 0;
};

// The dates of one run, as a schedule generates them. All times are UTC.
struct SeasonPrototype {
    SeasonIdentifierPtr ID;
    DateTime StartDate;
    TimeSpan Duration{};
    std::optional<TimeSpan> AnnounceOffset;  // how long before its start the run is visible
};

}  // namespace Orvo::Seasonality
