#pragma once

#include <map>
#include <memory>
#include <optional>

#include "engine/objects/Ref.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/time/UDateTime.h"
#include "framework/ui/Fwd.h"

// The data of a letter to the player.
namespace Orvo::News {

class NewsConfig;

// The texts of a letter. Each is the ID of a localized text (a term), or plain text that is the same in all languages.
struct NewsTextConfig {
    static void Describe(Engine::TypeBuilder<NewsTextConfig>& type);
    static NewsTextConfig Plain(std::string title, std::string description, std::string shortText);
    // Returns the text with the letter's parameters.
    Localization::EngineLocalizedString WithParameters(Localization::EngineLocalizedString text) const;

    Localization::EngineLocalizedString Title;
    Localization::EngineLocalizedString Description;
    Localization::EngineLocalizedString ShortText;
    // Values that replace parameters in Title, Description and ShortText, by the name of the parameter.
    std::map<std::string, std::string> Parameters;

private:
    // Sets a text that is the same in all languages. Remote data often contains such plain text instead of the ID of a localized text.
    template <Localization::EngineLocalizedString NewsTextConfig::* text>
    void SetPlain(std::string plain) {
        (this->*text).SetFallback(std::move(plain));
    }
};

// A period that includes its first and its last moment. Dates without a time zone are UTC.
struct NewsInterval {
    static void Describe(Engine::TypeBuilder<NewsInterval>& type);
    bool Contains(const DateTime& utc) const;

    DataStructures::UDateTime Start;
    DataStructures::UDateTime End;
    bool IsUsed = true;  // may be false while a save or remote data are read
};

struct NewsTimeConfig {
    static void Describe(Engine::TypeBuilder<NewsTimeConfig>& type);
    // Returns whether the letter may be listed now. DisplayInterval takes precedence over LimitedDuration.
    bool IsNow() const;
    bool IsOver() const;
    // Moves future start dates to the current time.
    void MoveStartToNow();
    void RemoveUnusedIntervals();

    std::optional<NewsInterval> LimitedDuration;  // if set, the player sees a countdown to its start and then to its end
    std::optional<NewsInterval> DisplayInterval;  // when the letter may be listed
};

// Something attached to a letter. Components are saved with their letter.
class ANewsComponent {
public:
    virtual ~ANewsComponent() = default;
    // Returns the window for the letter, or null for the usual one.
    virtual View::WindowDefinition* CustomWindow(const NewsConfig&) const { return nullptr; }
};

struct NewsEntry {
    static void Describe(Engine::TypeBuilder<NewsEntry>& type);
    bool ShouldBeDisplayed() const { return !OnlyForDevs && Time.IsNow() && Conditions::ConditionExtensions::TryEvaluate(DisplayCondition); }

    std::string ID;
    NewsTextConfig Text;
    NewsTimeConfig Time;
    bool IsDirectAction = false;  // a tap in the list runs the letter's action instead of opening it
    bool IsPopup = false;         // opens automatically, once
    std::vector<std::shared_ptr<ANewsComponent>> Components;
    std::string MainGraphicUrl;
    std::string VideoUrl;
    Engine::Ref<Engine::Sprite> MainGraphic;  // used if MainGraphicUrl is empty
    float Priority = 0;                       // letters with a higher priority are listed first
    bool OnlyForDevs = false;
    std::shared_ptr<Conditions::ICondition> DisplayCondition;

private:
    std::string PictureID() const;
    void SetPictureID(const std::string& id);  // sets MainGraphic to null if the image no longer exists
};

}  // namespace Orvo::News
