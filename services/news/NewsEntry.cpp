/*
 * Holds the data of a letter: its texts, the times at which it is shown, and how both are read and
 * written. Most members have two sets of names, one for fields and one for saved or remote data.
 * Reading must cope with keys in any order and with conditions or pictures that this version
 * lacks, so intervals are cleaned up after reading, an unreadable condition hides the letter, and
 * an unknown picture is left out.
 */
#include "services/news/NewsEntry.h"

#include "engine/content/AssetLoading.h"
#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/stats/conditions/CompoundCondition.h"

namespace Orvo::News {

namespace DateTimeExtensions = DataStructures::DateTimeExtensions;
using DataStructures::UDateTime;
using Engine::Assets;
using Localization::EngineLocalizedString;
namespace TimerUtils = Timer::TimerUtils;

// Sets the texts as fallbacks, while TrySendLeftovers sets terms.
NewsTextConfig NewsTextConfig::Plain(std::string title, std::string description, std::string shortText) {
    NewsTextConfig config;
    config.Title.SetFallback(std::move(title));
    config.Description.SetFallback(std::move(description));
    config.ShortText.SetFallback(std::move(shortText));
    return config;
}

// Works on its own copy of the text, so the variables don't end up in the stored Title,
// Description or ShortText.
EngineLocalizedString NewsTextConfig::WithParameters(EngineLocalizedString text) const {
    for (const auto& [name, value] : Parameters) text.AddStringVariable(name, value);
    return text;
}

// Converts only the two ends, so the caller must pass a time that is already in UTC.
bool NewsInterval::Contains(const DateTime& utc) const {
    return DateTimeExtensions::IsInInterval(utc, DateTimeExtensions::ConvertToUtc(Start), DateTimeExtensions::ConvertToUtc(End));
}

// DisplayInterval replaces LimitedDuration here, they aren't combined. If the letter is displayed
// on days 1 to 10 and limited to days 5 to 20, day 15 gives false. Without any interval the result
// is true.
bool NewsTimeConfig::IsNow() const {
    const auto& interval = DisplayInterval ? DisplayInterval : LimitedDuration;
    return !interval || interval->Contains(TimerUtils::UtcNow());
}

// Here either interval is enough, unlike in IsNow. If LimitedDuration ended on day 10 and
// DisplayInterval lasts until day 20, the letter is over on day 15, although IsNow returns true.
// An interval that ends exactly now isn't over yet.
bool NewsTimeConfig::IsOver() const {
    auto hasEnded = [](const std::optional<NewsInterval>& interval) {
        return interval && DateTimeExtensions::ConvertToUtc(interval->End) < TimerUtils::UtcNow();
    };
    return hasEnded(DisplayInterval) || hasEnded(LimitedDuration);
}

// Moves only starts that lie in the future. The ends stay, so such an interval becomes longer.
void NewsTimeConfig::MoveStartToNow() {
    for (auto* interval : {&LimitedDuration, &DisplayInterval}) {
        if (*interval && DateTimeExtensions::ConvertToUtc((*interval)->Start) > TimerUtils::UtcNow()) (*interval)->Start = TimerUtils::UtcNow();
    }
}

void NewsTextConfig::Describe(Engine::TypeBuilder<NewsTextConfig>& type) {
    using Self = NewsTextConfig;
    type.Fields<&Self::Title, &Self::Description, &Self::ShortText, &Self::Parameters>();
    type.Saved("titleLoc", &Self::Title);
    type.Saved("descLoc", &Self::Description);
    type.Saved("shortDescLoc", &Self::ShortText);
    // These names are only read. They carry plain text for the same members as the "Loc" names
    // above.
    type.Read("title", &Self::SetPlain<&Self::Title>);
    type.Read("desc", &Self::SetPlain<&Self::Description>);
    type.Read("shortDescPlain", &Self::SetPlain<&Self::ShortText>);
    type.Saved("params", &Self::Parameters);
}
void NewsInterval::Describe(Engine::TypeBuilder<NewsInterval>& type) { type.Fields<&NewsInterval::Start, &NewsInterval::End>(); }

// Drops the intervals whose flag was false or didn't come at all. Until then, dates that were read
// may have created them.
void NewsTimeConfig::RemoveUnusedIntervals() {
    for (auto* interval : {&LimitedDuration, &DisplayInterval}) {
        if (*interval && !(*interval)->IsUsed) interval->reset();
    }
}

// Saves an optional interval as a flag and two dates. They can be read in any order, because databases don't keep the order of remote data.
template <auto interval>
static void DescribeSaved(Engine::TypeBuilder<NewsTimeConfig>& type, const char* flag, const char* start, const char* end) {
    // Whichever key comes first creates the interval, marked as unused. If "startTime" comes
    // before "hasLimitedDuration", the date is kept, and the flag later sets IsUsed to true or
    // leaves the interval to RemoveUnusedIntervals.
    constexpr auto Reading = [](NewsTimeConfig& time) -> NewsInterval& {
        if (!(time.*interval)) (time.*interval).emplace().IsUsed = false;
        return *(time.*interval);
    };
    type.Saved(
        flag, [](NewsTimeConfig& time) { return (time.*interval).has_value(); },
        [=](NewsTimeConfig& time, bool hasOne) { Reading(time).IsUsed = hasOne; });
    auto date = [&](const char* name, auto end) {
        // Without an interval, a default date is written. The flag tells it apart from a real one.
        type.Saved(
            name, [end](NewsTimeConfig& time) { return time.*interval ? (*(time.*interval)).*end : UDateTime(DateTime()); },
            [=](NewsTimeConfig& time, const UDateTime& date) { Reading(time).*end = date; });
    };
    date(start, &NewsInterval::Start);
    date(end, &NewsInterval::End);
}
void NewsTimeConfig::Describe(Engine::TypeBuilder<NewsTimeConfig>& type) {
    // Must wait until everything is read, because the flag may be the last key.
    type.AfterRead(&NewsTimeConfig::RemoveUnusedIntervals);
    type.Fields<&NewsTimeConfig::LimitedDuration, &NewsTimeConfig::DisplayInterval>();
    DescribeSaved<&NewsTimeConfig::LimitedDuration>(type, "hasLimitedDuration", "startTime", "endTime");
    DescribeSaved<&NewsTimeConfig::DisplayInterval>(type, "hasDisplayInterval", "displayIntervalStart", "displayIntervalEnd");
}

// Reads conditions strictly. If remote data contains a condition that this version doesn't know, it evaluates to false and the letter isn't
// shown.
class StrictConditionConverter : public Engine::JsonConverter {
public:
    using Condition = std::shared_ptr<Conditions::ICondition>;
    bool CanConvert(const Engine::ValueKind&, const Engine::ClassInfo&) const override { return true; }
    bool CanWrite() override { return false; }
    void Write(Engine::JsonWriter&, const Engine::ValueKind&, const void*) override {}
    void Read(const Engine::JsonReader& reader, const Engine::ValueKind&, void* value) override {
        auto& condition = *static_cast<Condition*>(value);
        // Assigned before the strict read: if that throws, the assignment below doesn't happen and
        // the condition stays false.
        condition = std::make_shared<Conditions::ConstantBooleanCondition>(Conditions::BoolActivationRule::IsFalse);
        Engine::JsonSerializer strict = reader.Serializer();
        // Changes a local serializer, so the rest of the letter is still read with the reader's
        // own error handling.
        strict.settings.onError = nullptr;
        condition = strict.ReadTree<Condition>(reader.Value());
    }
};

std::string NewsEntry::PictureID() const { return Engine::IdOfAsset(MainGraphic.Get()); }
// An ID without an asset clears the picture, so data can name one that this version doesn't
// contain.
void NewsEntry::SetPictureID(const std::string& id) { MainGraphic = Assets::Exists(id) ? Assets::Load<Engine::Sprite>(id) : nullptr; }

void NewsEntry::Describe(Engine::TypeBuilder<NewsEntry>& type) {
    type.SaveName("NewsEntry");
    type.Field("id", &NewsEntry::ID);
    type.Fields<&NewsEntry::Text, &NewsEntry::Time>();
    type.BothCapitalized<&NewsEntry::IsDirectAction, &NewsEntry::IsPopup, &NewsEntry::Components, &NewsEntry::VideoUrl, &NewsEntry::Priority,
                         &NewsEntry::OnlyForDevs>();
    type.Field("pictureUrl", &NewsEntry::MainGraphicUrl);
    type.Field("picture", &NewsEntry::MainGraphic);
    type.Field<&NewsEntry::DisplayCondition>();

    type.Saved("ID", &NewsEntry::ID);
    type.Saved("TextConfig", &NewsEntry::Text);
    type.Saved("TimeConfig", &NewsEntry::Time);
    type.Saved("MainGraphicUrl", &NewsEntry::MainGraphicUrl);
    // Saves contain the ID of the picture, while the field above holds the asset itself.
    type.Saved("MainGraphic", &NewsEntry::PictureID, &NewsEntry::SetPictureID);
    // The strict converter applies only to this saved form, not to the field DisplayCondition.
    type.Saved("UnlockCondition", &NewsEntry::DisplayCondition).SkipNone().Convert(std::make_shared<StrictConditionConverter>());
}

}  // namespace Orvo::News
