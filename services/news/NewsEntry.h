#pragma once

#include <map>
#include <memory>
#include <optional>

#include "engine/objects/Ref.h"
#include "framework/core/definitions/ICondition.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/time/UDateTime.h"

namespace Engine {
class Sprite;
}
namespace Orvo::View {
class WindowDefinition;
}

// What a letter to the player is made of.
namespace Orvo::News {

class NewsConfig;

// A plain text is the fallback of a string without a term.
struct NewsTextConfig {
    static void Describe(Engine::TypeBuilder<NewsTextConfig>& type);
    static NewsTextConfig Plain(std::string title, std::string description, std::string shortText);
    // One of the three as the player reads it.
    Localization::EngineLocalizedString WithParameters(Localization::EngineLocalizedString text) const;

    Localization::EngineLocalizedString Title;
    Localization::EngineLocalizedString Description;
    Localization::EngineLocalizedString ShortText;
    std::map<std::string, std::string> Parameters;  // of all three

private:
    // What comes from outside is often just a text.
    template <Localization::EngineLocalizedString NewsTextConfig::* text>
    void SetPlain(std::string plain) {
        (this->*text).SetFallback(std::move(plain));
    }
};

struct NewsTimeConfig {
    // Both ends belong to it. A time that doesn't say on which clock is UTC.
    struct Interval {
        static void Describe(Engine::TypeBuilder<Interval>& type);
        bool Contains(const DateTime& utc) const;

        DataStructures::UDateTime Start;
        DataStructures::UDateTime End;
    };
    static void Describe(Engine::TypeBuilder<NewsTimeConfig>& type);
    // The display interval decides alone where both are given.
    bool IsNow() const;
    bool IsOver() const;
    // Now, if not before.
    void Begin();

    std::optional<Interval> LimitedDuration;  // counted down for the player to see
    std::optional<Interval> DisplayInterval;  // when it may be listed
};

// Something attached to a letter. Letters are saved with what is attached to them.
class ANewsComponent {
public:
    virtual ~ANewsComponent() = default;
    // In which the letter opens instead of the usual one.
    virtual View::WindowDefinition* CustomWindow(const NewsConfig&) const { return nullptr; }
};

struct NewsEntry {
    static void Describe(Engine::TypeBuilder<NewsEntry>& type);
    bool ShouldBeDisplayed() const;

    std::string ID;
    NewsTextConfig Text;
    NewsTimeConfig Time;
    bool IsDirectAction = false;  // a touch in the list does what it is about, without opening it
    bool IsPopup = false;         // opens by itself, once
    std::vector<std::shared_ptr<ANewsComponent>> Components;
    std::string MainGraphicUrl;
    std::string VideoUrl;
    Engine::Ref<Engine::Sprite> MainGraphic;  // where there is no address
    float Priority = 0;                       // higher ones stand first
    bool OnlyForDevs = false;
    std::shared_ptr<Conditions::ICondition> DisplayCondition;

private:
    std::string PictureID() const;
    void SetPictureID(const std::string& id);  // none where a later version has taken it away
};

}  // namespace Orvo::News
