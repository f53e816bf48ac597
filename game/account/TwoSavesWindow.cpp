/*
 * Fills a window in which the player compares the save of this device with the one in the cloud.
 * PrepareToOpenWindow names both sides and then builds three texts in parallel: titles, values
 * here and values in the cloud. The first row is the age from FormatAge, and the others come from
 * ComparedNumber::In, which adds up numbers in the saved JSON text.
 */
#include "game/account/TwoSavesWindow.h"

#include <nlohmann/json.hpp>

#include "engine/json/Json.h"
#include "engine/types/Type.h"
#include "framework/core/localization/Locale.h"
#include "framework/core/text/FormatHelper.h"

namespace Entities::CloudSave {

using Engine::Json;
using Orvo::CloudSave::CloudCopy;

// Adds up the numbers below each field called member, at any depth, because isMeant is passed on
// to all nested parts. With member "level", {"a": {"level": 3}, "b": {"level": 4, "xp": 9}} gives
// 7. Text, booleans and null count as 0.
static double Sum(const Json& value, const std::string& member, bool isMeant) {
    if (value.is_number()) return isMeant ? value.get<double>() : 0;
    double sum = 0;
    if (value.is_structured()) {
        for (const auto& [name, part] : value.items()) sum += Sum(part, member, isMeant || name == member);
    }
    return sum;
}

std::int64_t ComparedNumber::In(const CloudCopy& save) const {
    auto savedText = save.Texts.find(Variable ? Variable->SaveID() : "");
    if (savedText == save.Texts.end()) return 0;
    // An empty Member makes every number count from the root on, so the text "4" with Added = 1
    // gives 5.
    double sum = Sum(Engine::JsonDocument(savedText->second).Root(), Member, Member.empty()) + Added;
    // Converting NaN or a value outside the range of int64 would be undefined behaviour. Infinity
    // and NaN therefore become 0, and the rest is limited to 1e15 either way. The fraction is cut
    // off, so 7.9 becomes 7.
    return std::isfinite(sum) ? static_cast<std::int64_t>(std::clamp(sum, -1e15, 1e15)) : 0;
}

std::string TwoSavesWindow::FormatAge(const Orvo::DateTime& played, const Orvo::DateTime& now) const {
    Orvo::TimeSpan age = now - played;
    // Also covers a negative age, which arises if the save's time is later than now.
    if (age < std::chrono::minutes(1) || !_timeFormatter) return _justNow.ToString();
    Orvo::Localization::EngineLocalizedString agoText = _ago;
    // Whole minutes only: 3 minutes 59 seconds counts as 3 minutes.
    return agoText.WithLocalizedParameter("TIME", _timeFormatter->Format(std::chrono::floor<std::chrono::minutes>(age)));
}

// Refreshes the window if the player changes the language. This loses no input, because the window has no input fields.
void TwoSavesWindow::OnCreate() {
    BaseWindowController::OnCreate();
    Orvo::Localization::Locale::Changed().AddListener({this, &TwoSavesWindow::ShowAgain});
}

void TwoSavesWindow::PrepareToOpenWindow(const Orvo::CloudSave::TwoSaves& saves) {
    const auto& [onDevice, inCloud, now] = saves;
    auto device = inCloud.Devices.find(inCloud.SentBy);
    // The sender may be absent from Devices or have no name. The general name for another device
    // is shown then.
    bool isNamed = device != inCloud.Devices.end() && !device->second.Name.empty();
    _nameHere->SetText(_thisDevice.ToString());
    _nameInCloud->SetText(isNamed ? device->second.Name : _otherDevice.ToString());

    std::string titles = _played.ToString(), left = FormatAge(onDevice.Played, now), right = FormatAge(inCloud.Played, now);
    for (const ComparedNumber& number : _numbers) {
        std::int64_t valueHere = number.In(onDevice), valueInCloud = number.In(inCloud);
        // Skips the row before any of the three texts grows, since each row must add one line to
        // all of them or the values would stand beside the wrong titles. The comparison uses whole
        // numbers, so 7.2 and 7.9 count as equal.
        if (valueHere == valueInCloud && !number.IsAlwaysShown) continue;
        titles += "\n" + number.Title.ToString();
        left += "\n" + Orvo::Utils::FormatHelper::FormatLargeNumber(valueHere);
        right += "\n" + Orvo::Utils::FormatHelper::FormatLargeNumber(valueInCloud);
    }
    _titles->SetText(titles);
    _here->SetText(left);
    _inCloud->SetText(right);
}

void ComparedNumber::Describe(Engine::TypeBuilder<ComparedNumber>& type) {
    type.Fields<&ComparedNumber::Title, &ComparedNumber::Variable, &ComparedNumber::Added, &ComparedNumber::IsAlwaysShown>();
    type.Field<&ComparedNumber::Member>().Names("saved name");
}
void TwoSavesWindow::Describe(Engine::TypeBuilder<TwoSavesWindow>& type) {
    using Self = TwoSavesWindow;
    type.Base<BaseWindowController>();
    type.Fields<&Self::_numbers, &Self::_titles, &Self::_here, &Self::_inCloud, &Self::_nameHere, &Self::_nameInCloud, &Self::_timeFormatter,
                &Self::_played, &Self::_justNow, &Self::_thisDevice, &Self::_otherDevice>();
    // Must match the parameter name that FormatAge fills in.
    type.Field<&Self::_ago>().Placeholders({"TIME"});
}

}  // namespace Entities::CloudSave
