#include "workshop/TextTour.h"

#include <fmt/format.h>

#include "devtools/WindowSamples.h"
#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/content/Assets.h"
#include "engine/content/Content.h"
#include "engine/content/Files.h"
#include "engine/draw/Png.h"
#include "engine/input/EventSystem.h"
#include "engine/math/Random.h"
#include "engine/objects/Scene.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScreenDrawing.h"
#include "engine/ui/ScreenRect.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "framework/core/localization/Locale.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/rewards/ARewardGenerator.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/saving/variables/Variables.h"
#include "framework/ui/prerendering/PrerenderManager.h"
#include "framework/ui/screen/ScreenDefinition.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/widgets/tabs/TabGroup.h"
#include "framework/ui/window/AInfoBubbleController.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/InfoBubbleButtons.h"
#include "framework/ui/window/InfoBubbleManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "framework/ui/window/WindowManager.h"
#include "game/common/Navigation.h"
#include "game/common/ViewExtensions.h"
#include "game/level/fight/pace/AutoPlayManager.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/StageLevelContext.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/night/lifecycle/LevelManager.h"
#include "game/level/view/ui/EnemyDetails.h"
#include "game/meta/loadout/LoadoutManager.h"
#include "game/meta/profile/LocalProfileManager.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/offers/OfferManager.h"
#include "liveops/patrol/PatrolEarningsManager.h"
#include "liveops/vip/VipManager.h"
#include "services/news/NewsManager.h"
#include "workshop/CrowdedTexts.h"
#include "workshop/LongTexts.h"
#include "workshop/MissedButtons.h"
#include "workshop/Shortcuts.h"
#include "workshop/TemplateFiles.h"
#include "workshop/Touchables.h"
#include "workshop/UnreadableTexts.h"

namespace App {

using Engine::Ref;
using Engine::UnscaledSeconds;
using Orvo::Core::AGame;
using Orvo::Core::Param;
using Orvo::Debugging::WindowSamples::For;
using Orvo::View::WindowDefinition;
using Orvo::View::WindowManager;

namespace {

constexpr int TourFrameRate = 20;      // is enough, because nobody watches the animations
constexpr int WonNights = 491;         // as in workshop/bench/save
constexpr int NightWithRubble = 7;     // has places that show a price
constexpr double SixDigits = 262'483;  // the player's coins and gems
constexpr double ThreeCoins = 3;       // the same for a player who can't pay
constexpr const char* WithThreeCoins = ", with three coins";
constexpr const char* LongestName = "WMWMWMWMWMWMWM";

const std::set<std::string, std::less<>> OfNights{"afterLevel",       "magicButton",       "pause",    "revive", "skillChoice", "skillChoiceElite",
                                                  "skillChoiceMulti", "skillTierUnlocked", "towerInfo"};
constexpr std::string_view OfAdNetworks = "video";
constexpr const char *Home = "home", *Battle = "battle", *Bar = "bar", *Templates = "templates";

// Returns the data with which a window is opened, one after another.
std::vector<Param> ContextsOf(const WindowDefinition& window) {
    using namespace Entities::Level;
    std::vector<Param> contexts{For(window.ID())};
    if (window.ID() == "tower" || window.ID() == "towerSkills") {
        for (auto* tower : Entities::Loadout::LoadoutManager::AllTowers()) contexts.emplace_back(tower);
    } else if (window.ID() == "enemyDetail") {
        for (const auto& enemy : EnemyDefinitionsTranslator::Instance()->GetDefinitions())
            contexts.emplace_back(EnemyDetailContext::InBiome(enemy.Get(), nullptr));
    } else if (window.ID() == "letter") {
        for (const Orvo::News::NewsEntry& letter : Engine::Assets::Load<Orvo::News::NewsConfig>("data/news/config")->News)
            contexts.emplace_back(Orvo::News::NewsDetailWindowContext{false, "sample", std::make_shared<Orvo::News::NewsInstance>(letter)});
    }
    return contexts;
}

void SetMoney(double amount) {
    Orvo::Currencies::UncountedChanges uncounted;  // otherwise, quests would be completed
    for (const char* id : {"data/currencies/coins", "data/currencies/gems"}) {
        auto* currency = Engine::Assets::Load<Orvo::Currencies::ABaseCurrencyDefinition>(id);
        AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(currency)->Set(amount, Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
}

// Lets patrols find as much as in early nights. Later ones bring coins instead of cards that the towers don't need.
void FillPatrols() {
    auto& patrol = *Engine::Assets::Load<Entities::Patrol::PatrolEarningsConfig>("data/patrol/config");
    patrol.FreeReward = patrol.BoughtReward = Engine::Assets::Load<Orvo::Rewards::ARewardGenerator>("data/world/rewards/runWithRunes");
}

// Makes the player a member of all tiers, with 31 unclaimed days.
void JoinCircle() {
    using namespace Entities::Vip;
    Orvo::Rewards::Grant::Restoring withoutWelcome;  // because its coins would fly over the texts
    Orvo::DateTime end = Orvo::DateTime::UtcNow() + std::chrono::hours(1);
    for (VipType tier : VIP_TYPES) AGame::Service<VipManager>()->Subscribe(tier, end, end - std::chrono::days(30));
}

// Takes cards until no more are offered.
Engine::Task<> AnswerDrafts() {
    for (int i = 0; i < 20 && TopWindow(); ++i) {
        if (!Tap("Card(Clone)")) Tap("Done");
        co_await UnscaledSeconds(1.5);
    }
}

// Prints a problem as a line: the location, the path of the element, the problem, the template and the picture.
void Print(std::string_view location, std::string problem, std::string_view picture = "") {
    std::ranges::replace(problem, '\n', ' ');
    fmt::print("unreadable\t{}\t{}\t{}\n", location, problem, picture);
    std::fflush(stdout);
}
void PrintFailure(std::string_view location) { Print(location, "\tdoesn't open\t"); }

// Returns true if the player sees the middle of the element. Lists hide some elements until the player scrolls, and others have no size.
bool IsOnTop(const Engine::StageObject& element) {
    auto hits = Engine::EventSystem::RaycastAll(Engine::ScreenRect(*Engine::As<Engine::RectTransform>(&element.GetTransform())).Center());
    return !hits.empty() && hits.front()->IsUnder(element);
}

void DrawFrame(Engine::Surface& picture, const Engine::Rect& area) {
    constexpr Engine::Pixel Red = 0xffff2020;
    constexpr int Space = 3;
    int left = std::max(0, int(area.min.x) - Space), right = std::min(picture.Width() - 1, int(area.Max().x) + Space);
    int top = std::max(0, picture.Height() - int(area.Max().y) - Space),
        bottom = std::min(picture.Height() - 1, picture.Height() - int(area.min.y) + Space);
    for (int y = top; y <= bottom; ++y) {
        for (int x = left; x <= right; ++x) {
            if (x == left || x == right || y == top || y == bottom) picture.Row(y)[x] = Red;
        }
    }
}

}  // namespace

TextTour::TextTour(const Options& options)
    : _picture(options.screenshot), _language(options.language), _onlyWindow(options.window), _ownSave(options.save.empty()) {
    Engine::Random::Seed(options.seed);
}

Engine::Task<> TextTour::Walk(TextTour& self) {
    co_await FillGame();
    if (!self._language.empty()) Orvo::Localization::Locale::Select(self._language);
    co_await UnscaledSeconds(1);
    if (self.IsWanted(Templates)) self.LookAtTemplates();
    co_await self.LookAtScreens();
    AGame::Service<Orvo::UniversalOffers::OfferManager>()->PurchasedOffers().Add("coins_bag", 1);  // now the shop recommends another offer
    co_await self.LookAtWindows();
    bool isOfNight = self._onlyWindow.empty() || self._onlyWindow == Battle || OfNights.contains(self._onlyWindow);
    for (bool isWon : {true, false}) {
        if (isOfNight) co_await self.LookAtNight(isWon);
    }
    JoinCircle();  // last, because members fight faster. This window then shows them other texts
    if (self.IsWanted("vip")) co_await self.LookAtWindow(*WindowManager::GetWindowDefinitionFromID("vip"), For("vip"));
    Engine::Application::Quit();
}

Engine::Task<> TextTour::FillGame() {
    StartAtHome();
    co_await Engine::Until(AGame::IsLoaded);
    Engine::Application::TargetFrameRate = TourFrameRate;
    auto& world = co_await AGame::WaitForService<Entities::WorldProgress::WorldManager>();
    world.SetHighestStageIndexCompleted(WonNights - 1);
    co_await SkipTutorials();
    for (const auto& currency : Orvo::Currencies::CurrencyDefinitionsTranslator::Instance()->GetDefinitions()) {
        auto* pocket = AGame::Service<Orvo::Currencies::ICurrencyManager>()->GetCurrencyPocket(currency.Get());
        if (pocket) pocket->Set(std::max(1, pocket->Value()), Orvo::Saving::DirtyFlag::OnEndOfFrame);
    }
    SetMoney(SixDigits);
    FillPatrols();
    AGame::Service<Entities::Profile::LocalProfileManager>()->Data().SetName(LongestName);
    Engine::Assets::Load<Orvo::DataStructures::AVariable<std::string>>("data/account/playerName")->SetValue(LongestName);
    co_await CloseAutomaticWindows();
}

// Sets a screen whose pixels are the units of the layout, so that the result doesn't depend on the real one.
void TextTour::LookAtTemplates() {
    Engine::Vector2 size = Engine::Screen::Size();
    Engine::Rect safeArea = Engine::Screen::SafeArea();
    Engine::Screen::SetSize(1080, 1920);
    for (const std::string& id : Engine::Content::IdsIn("templates")) {
        for (const auto& [path, problem, definedIn] : FindLongTexts(*Engine::Assets::Load<Engine::StageObject>(id)))
            Print(Templates, fmt::format("{}\t{}\t{}", path, problem, definedIn));
    }
    Engine::Screen::SetSize(static_cast<int>(size.x), static_cast<int>(size.y));
    Engine::Screen::SetSafeArea(safeArea);
}

// Ends at home, because most windows are opened there.
Engine::Task<> TextTour::LookAtScreens() {
    auto& screens = *AGame::Service<Orvo::View::ScreenManager>();
    for (const char* id : {"towers", "base", "equipment", "collection", "armory", "shop", Home}) {
        auto* screen = Engine::Assets::Load<Orvo::View::ScreenDefinition>(std::string("data/screens/") + id);
        bool mustReturn = id == std::string_view(Home) && screens.ActiveScreen()->ScreenDefinition() != screen;
        if (!IsWanted(id) && !IsWanted(Bar) && !mustReturn) continue;
        bool isThere = co_await screens.ChangeScreenAsync(*screen);
        co_await CloseAutomaticWindows();
        if (isThere && IsWanted(id)) co_await LookAtPages(id, screens.ActiveScreen()->LoadedScene()->Roots().front().get());
        if (!isThere) PrintFailure(id);
        if (IsWanted(Bar)) co_await LookAt(Bar, &AGame::Service<Entities::Global::ViewExtensions>()->Navigation()->GetObject());
    }
}

Engine::Task<> TextTour::LookAtWindows() {
    for (const auto& window : Orvo::View::WindowDefinitionsProvider::Instance()->GetDefinitions()) {
        if (OfNights.contains(window->ID()) || window->ID() == OfAdNetworks || !IsWanted(window->ID())) continue;
        for (const Param& context : ContextsOf(*window)) co_await LookAtWindow(*window, context);
    }
}

Engine::Task<> TextTour::LookAtWindow(WindowDefinition& window, Param context) {
    auto& windows = *AGame::Service<WindowManager>();
    windows.CloseAllWindowsImmediately();
    co_await Engine::NextFrame();
    Ref opened = window.OpenWindow(context);
    co_await UnscaledSeconds(0.8);
    while (opened && windows.GetTopWindow() && windows.GetTopWindow() != opened) {  // another window has opened automatically
        windows.CloseWindowImmediately(*windows.GetTopWindow());
        co_await UnscaledSeconds(0.3);
    }
    Object root = opened && opened->GetWindowController() ? &opened->GetWindowController()->GetObject() : nullptr;
    if (!root) co_return PrintFailure(window.ID());
    co_await LookAt(window.ID(), root);
    co_await UnscaledSeconds(1);  // some elements appear one after another
    if (root) co_await LookAtPages(window.ID(), root);
}

Engine::Task<> TextTour::LookAtNight(bool isWon) {
    using namespace Entities::Level;
    auto& windows = *AGame::Service<WindowManager>();
    windows.CloseAllWindowsImmediately();
    auto* night = AGame::Service<Entities::WorldProgress::WorldManager>()->GetStageDefinition(NightWithRubble, StageDiffMode::Normal);
    co_await AGame::Service<LevelManager>()->StartLevelAsync(std::make_shared<StageLevelContext>(night, NightWithRubble));
    co_await UnscaledSeconds(4);
    Object field = Engine::Scene::Find("Level")->Roots().front().get();
    if (IsWanted(Battle)) co_await LookAtPages(Battle, field);
    Tap("Go");
    co_await UnscaledSeconds(2);
    co_await AnswerDrafts();
    if (IsWanted(Battle)) co_await LookAtPages(Battle, field);
    AGame::Service<AutoPlayManager>()->SetAutoPlayActive(isWon);  // adds an explanation to the windows with cards
    for (const std::string& id : OfNights) {
        if (id != "afterLevel" && IsWanted(id)) co_await LookAtWindow(*WindowManager::GetWindowDefinitionFromID(id), For(id));
    }
    windows.CloseAllWindowsImmediately();
    AGame::Service<AutoPlayManager>()->SetAutoPlayActive(false);
    isWon ? CurrentLevel::Run()->ForceWin() : CurrentLevel::Run()->Surrender();
    co_await UnscaledSeconds(8);
    if (Engine::StageObject* report = TopWindow()) co_await LookAtPages("afterLevel", report);
    else PrintFailure("afterLevel");
    Tap("Leave");
    co_await UnscaledSeconds(4);
    co_await CloseAutomaticWindows();
}

Engine::Task<> TextTour::LookAtPages(std::string location, Object root) {
    co_await LookAtPrices(location, root);
    co_await LookAtLists(location, root);
    if (!root) co_return;
    std::vector<Ref<Engine::Button>> buttons;
    root->ForEachInChildren<Orvo::CustomUI::TabController>(false, [&](auto& tab) { std::ranges::copy(tab.Buttons(), std::back_inserter(buttons)); });
    for (const auto& button : buttons) {
        if (!root || !button || !button->IsActiveAndEnabled()) continue;
        button->Click();
        co_await UnscaledSeconds(0.6);
        if (root && button) co_await LookAtLists(fmt::format("{}, {}", location, button->GetObject().Name()), root);
    }
}

// Looks at prices that the player can't pay, because they have another colour.
Engine::Task<> TextTour::LookAtPrices(std::string location, Object root) {
    bool hasPrices = root && root->GetComponentInChildren<Orvo::Currencies::CurrencyDisplay>();
    location += WithThreeCoins;
    if (_language != "en" || !hasPrices || !_known.insert(location).second) co_return;
    SetMoney(ThreeCoins);
    co_await LookAt(location, root);
    SetMoney(SixDigits);
}

Engine::Task<> TextTour::LookAtLists(std::string location, Object root) {
    co_await LookAt(location, root);
    co_await LookAtBubbles(location, root);
    if (!root) co_return;
    std::vector<Ref<Engine::ScrollRect>> lists;
    root->ForEachInChildren<Engine::ScrollRect>(false, [&](auto& list) { lists.emplace_back(&list); });
    for (const auto& list : lists) {
        if (!root || !list || !list->IsActiveAndEnabled() || !list->Content()) continue;
        auto axis = list->Scrolls(Engine::Axis::Vertical) ? Engine::Axis::Vertical : Engine::Axis::Horizontal;
        auto lengthOf = [axis](const Engine::RectTransform& area) { return area.Size()[static_cast<int>(axis)]; };
        float pages = lengthOf(*list->Content()) / std::max(1.f, lengthOf(list->Viewport())), first = list->NormalizedPosition(axis);
        for (float page = 1; pages > 1.05f && page < pages && root && list; ++page) {
            float fraction = std::min(1.f, page / (pages - 1));
            list->SetNormalizedPosition(axis, axis == Engine::Axis::Vertical ? 1 - fraction : fraction);
            co_await Engine::Frames(3);
            co_await LookAt(location, root);
            co_await LookAtBubbles(location, root);
        }
        if (list) list->SetNormalizedPosition(axis, first);
    }
}

Engine::Task<> TextTour::LookAtBubbles(std::string location, Object root) {
    using namespace Orvo::InfoBubbles;
    if (!root) co_return;
    std::vector<Ref<AInfoBubbleButton>> buttons;
    root->ForEachInChildren<AInfoBubbleButton>(false, [&](auto& button) { buttons.emplace_back(&button); });
    for (const auto& button : buttons) {
        if (!button || !button->IsActiveAndEnabled() || !IsOnTop(button->GetObject()) || !_seenBubbles.insert(button->InstanceId()).second) continue;
        Ref<ABaseInfoBubbleController> bubble;
        Engine::Action<ABaseInfoBubbleController&> remember([&bubble](ABaseInfoBubbleController& openedBubble) { bubble = &openedBubble; });
        button->BubbleCreated.AddListener(remember);
        button->TryShowBubble();
        co_await UnscaledSeconds(0.4);
        if (!button) continue;
        button->BubbleCreated.RemoveListener(remember);
        if (bubble) co_await LookAt(fmt::format("{}, bubble of {}", location, button->GetObject().Name()), &bubble->GetObject());
        AGame::Service<InfoBubbleManager>()->HideAllBubbles();
        co_await Engine::Frames(2);
    }
}

Engine::Task<> TextTour::LookAt(std::string location, Object root) {
    if (!root) co_return;
    Orvo::Render::PrerenderManager::Prepare(*root);  // pictures of figures are only drawn if they are requested
    co_await Engine::Frames(2);
    if (!root) co_return;
    std::string window = location.substr(0, location.find(','));
    std::vector<std::string> lines;
    std::vector<Engine::Rect> areas;
    std::vector<std::string> problems = FindUnreadableTexts(*root);
    // Colours and the sizes of buttons hardly depend on the language, and looking at them takes long.
    if (_language == "en" && (location.ends_with(WithThreeCoins) || (location == window && _known.insert(window).second))) {
        std::ranges::move(FindFaintTexts({root.Get()}), std::back_inserter(problems));
        std::ranges::move(FindMissedButtons(*root), std::back_inserter(problems));
    }
    for (const std::string& problem : problems) {
        if (_known.insert(window + problem).second) lines.push_back(fmt::format("\t{}\t", problem));
    }
    for (const auto& [text, area, problem] : FindCrowdedTexts(*root)) {
        std::string path = text->GetObject().Path();
        if (!_known.insert(fmt::format("{}{}{}", window, path, problem.substr(0, problem.find(' ')))).second) continue;
        lines.push_back(fmt::format("{}\t'{}' {}\t{}", path, text->GetText(), problem, TemplateOf(text->GetObject())));
        areas.push_back(area);
    }
    if (lines.empty() && _onlyWindow.empty()) co_return;
    std::string picture = TakePicture(areas);
    for (const std::string& line : lines) Print(location, line, picture);
}

std::string TextTour::TakePicture(const std::vector<Engine::Rect>& areas) {
    if (_picture.empty()) return "";
    Engine::Surface picture = Engine::TakeScreenshot();
    for (const Engine::Rect& area : areas) DrawFrame(picture, area);
    std::filesystem::path file = _picture;
    file.replace_filename(fmt::format("{}-{}.png", _picture.stem().string(), ++_pictureCount));
    Engine::WriteFile(file, Engine::WritePng(picture));
    return file.string();
}

}  // namespace App
