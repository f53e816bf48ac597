#include <map>
#include <nlohmann/json.hpp>
#include <set>

#include "app/tests/TheGame.h"
#include "engine/draw/Sprite.h"
#include "engine/ui/Image.h"
#include "engine/ui/Mask.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"

namespace {

using namespace App;
using Orvo::NotificationIcons::GlobalNotificationHolder;

// Who sets each badge: the places in the content that name it, but for those that only show it or hand it on.
class BadgeOwners {
public:
    BadgeOwners() {
        for (const char* folder : {"data", "scenes", "templates"}) {
            for (const auto& file : std::filesystem::recursive_directory_iterator(std::string("content/") + folder)) {
                std::string id = std::filesystem::relative(file.path(), "content").replace_extension().generic_string();
                if (file.path().extension() == ".json" && !id.starts_with("data/badges/")) Read(Content::Read(id), "", id);
            }
        }
    }
    std::map<std::string, std::set<std::string>> byBadge;

private:
    void Read(const Json& json, const std::string& type, const std::string& place) {
        static const std::set<std::string> readers{"NotificationIconDisplay", "NotificationToggleDisplay", "NotificationHolderProviderModule",
                                                   "NotificationHolderSeasonModule"};
        if (json.is_string() && json.get<std::string>().starts_with("data/badges/") && !readers.contains(type))
            byBadge[json].insert(type == "NotificationModifierViewBehaviour" ? type : place);
        if (!json.is_structured()) return;
        std::string own = json.is_object() ? json.value("$type", type) : type;
        for (const auto& [key, value] : json.items()) Read(value, own, place + "/" + key);
    }
};

TEST(Badges, AreSetByOneEach) {
    Content::SetRoot("content");
    for (const auto& [badge, owners] : BadgeOwners().byBadge) {
        std::string all;
        for (const std::string& owner : owners) all += "\n" + owner;
        EXPECT_EQ(owners.size(), 1) << badge << " would show what the last of these has said:" << all;
    }
}

// Dots that are to be seen there, and not folded away or behind the edge of a list.
int CountDots(const StageObject& root) {
    auto* dot = Assets::Load<Sprite>("data/ui/badge");
    return static_cast<int>(std::ranges::count_if(root.GetComponentsInChildren<Image>(), [&](const Image* image) {
        auto corners = RectTransform::Of(image->GetObject()).WorldCorners();
        auto hides = [&](const RectMask* mask) {
            return !RectTransform::Of(mask->GetObject()).ContainsScreenPoint(Vector2(corners[0] + corners[2]) / 2.f);
        };
        return image->GetSprite() == dot && std::ranges::none_of(image->GetObject().GetComponentsInParent<RectMask>(), hides);
    }));
}

// In a week in which everything is on.
TEST_F(TheGame, FindsFromHomeWhateverWearsABadge) {
    using namespace std::chrono;
    Time::SetWallClock([] { return sys_days(December / 22 / 2026); });
    Start();
    KnowTheWay(80);
    SeeWhatOpened();
    std::map<std::string, Ref<GlobalNotificationHolder>> badges;
    for (const auto& [id, _] : BadgeOwners().byBadge) badges[id] = Assets::Load<GlobalNotificationHolder>(id);
    auto light = [&](std::string_view lit) {
        for (const auto& [id, badge] : badges) badge->SetOwnNotificationsCount(id == lit ? 1 : 0);
        Play(0.05);
        return CountDots(Home()) + CountDots(Bar());
    };
    light("none");
    Play(1);  // what folds things away counts the hidden ones by and by
    int others = light("none");
    for (const auto& [id, _] : badges) EXPECT_GT(light(id), others) << id;
}

// So he finds again what he only clicked away.
TEST_F(TheGame, FindsABadgeAtWhatHasOpenedUntilHeLooksIntoIt) {
    AGame::Service<Entities::WorldProgress::WorldManager>()->SetHighestStageIndexCompleted(3);
    GoTo("equipment");
    GoTo("home");
    SeeWhatOpened();
    auto isNew = [] { return Assets::Load<GlobalNotificationHolder>("data/badges/patrolNew")->OwnNotificationEnabled(); };
    EXPECT_TRUE(isNew());
    Start();
    EXPECT_TRUE(isNew());
    Tap(Home(), "Patrol", 1);
    EXPECT_FALSE(isNew());
}

}  // namespace
