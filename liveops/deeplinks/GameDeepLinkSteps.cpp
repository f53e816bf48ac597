/*
 * Turns the parameters of a deep link into a place in the game: a battle pass, the window of a
 * season module, the shop, a special offer, a promo code or a stage mode. TargetState tells
 * whether a link would lead anywhere, and FindTarget then returns the window or screen with its
 * context, or an empty target. The stage mode has no window and does its work in Execute. The
 * actions keep no result between these calls but look everything up again, since a season or an
 * offer may end in between.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/meta/world/WorldManager.h"
#include "liveops/promocodes/RedeemPromoCodeWindow.h"
#include "liveops/seasons/SeasonalityManager.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/battlepass/BattlePassWindows.h"
#include "liveops/seasons/modules/IModuleWithWindow.h"
#include "liveops/seasons/modules/SeasonTabs.h"
#include "liveops/shop/ShopManager.h"
#include "liveops/specialoffers/SpecialOfferManager.h"
#include "services/deeplinks/ViewDeepLinkSteps.h"

// Targets of deep links in this game.
namespace Entities::DeepLinking {

using Level::StageDiffMode;
using Orvo::Core::AGame;
using Orvo::DeepLinking::AWindowDeepLinkSubAction;
using Orvo::DeepLinking::LinkData;
using Orvo::DeepLinking::LinkTargetState;
using Orvo::DeepLinking::TrimmedValue;
using Orvo::Seasonality::SeasonalityManager;
using Orvo::Seasonality::SeasonModuleID;

// Doesn't use the translator's own search, because that creates a definition for an unknown ID.
static SeasonModuleID* FindModuleID(const std::string& id) {
    // An empty name, an unknown name and an absent translator all give null, so callers have just
    // one failure to handle.
    auto* ids = Orvo::Seasonality::SeasonModuleIDTranslator::Instance();
    return ids && !id.empty() ? ids->DefinitionsProviderOf::GetDefinition(id) : nullptr;
}

// "module=pass": opens this pass if it is active. Without a name, opens the default pass.
class BattlePassDeepLinkSubAction : public AWindowDeepLinkSubAction {
public:
    static void Describe(Engine::TypeBuilder<BattlePassDeepLinkSubAction>& type) {
        // The window is marked as needed, while the requirement isn't.
        type.Field<&BattlePassDeepLinkSubAction::_window>().Needed();
        type.Field<&BattlePassDeepLinkSubAction::_unlockRequirement>();
        type.Field("defaultModuleID", &BattlePassDeepLinkSubAction::_defaultSeasonModuleID);
    }
    LinkTargetState TargetState(const LinkData& data) const override {
        LinkTargetState state = Orvo::DeepLinking::StateForRequirement(_unlockRequirement);
        // The requirement is judged first, and its result is kept unless it is Available. A link
        // to an inactive pass is therefore reported as Missing only to players who meet the
        // requirement.
        return state == LinkTargetState::Available && !FindPass(data) ? LinkTargetState::Missing : state;
    }

protected:
    Target FindTarget(const LinkData& data) override {
        if (!IsAvailable(data)) return {};
        return {_window.Get(), Orvo::Seasonality::BattlePassWindowContext{FindPass(data)}};
    }

private:
    // Returns null if the pass isn't active.
    SeasonModuleID* FindPass(const LinkData& data) const {
        // The name may come as "module" or as "id", and "module" wins if both are given.
        std::string name = TrimmedValue(data, "module");
        if (name.empty()) name = TrimmedValue(data, "id");
        // The default stands in only for an absent name. A name that is unknown gives null, so
        // that a mistyped link doesn't open some other pass.
        SeasonModuleID* id = name.empty() ? _defaultSeasonModuleID.Get() : FindModuleID(name);
        return SeasonalityManager::FindActive<Orvo::Seasonality::BattlePassSeasonModule>(id) ? id : nullptr;
    }

    Engine::Ref<Orvo::View::WindowDefinition> _window;
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
    Engine::Ref<SeasonModuleID> _defaultSeasonModuleID;
};

// "module=luckyDraw": opens the window of a season module.
class SeasonalityWindowDeepLinkSubAction : public AWindowDeepLinkSubAction {
public:
    LinkTargetState TargetState(const LinkData& data) const override {
        auto* module = FindModule(data);
        // Locked means that the module is active but its season isn't open yet for the player. The
        // null check must come first, because an unknown or inactive module has no season to ask
        // and ends as Missing below.
        if (module && !module->ParentSeason()->Definition()->IsOpen()) return LinkTargetState::Locked;
        return FindWindow(module) ? LinkTargetState::Available : LinkTargetState::Missing;
    }

protected:
    Target FindTarget(const LinkData& data) override {
        auto window = IsAvailable(data) ? FindWindow(FindModule(data)) : std::nullopt;
        return window ? Target{window->definition, window->context} : Target{};
    }
    void ShowPage(const Engine::StageObject& window, const LinkData& data) override {
        // One window can hold the tabs of several modules, so opening it isn't enough to show the
        // right one. Windows without tabs are left as they are.
        auto* pages = window.GetComponentInChildren<Orvo::Seasonality::SeasonTabGroupController>(true);
        if (pages) pages->TrySelectByModuleID(FindModuleID(TrimmedValue(data, "module")));
    }

private:
    static Orvo::Seasonality::UniqueSeasonModule* FindModule(const LinkData& data) {
        return SeasonalityManager::FindActive<Orvo::Seasonality::UniqueSeasonModule>(FindModuleID(TrimmedValue(data, "module")));
    }
    // Returns nullopt if the module has no window, or if there is nothing to show now.
    static std::optional<Orvo::Seasonality::IModuleWithWindow::Window> FindWindow(Orvo::Seasonality::UniqueSeasonModule* module) {
        // A module that doesn't implement IModuleWithWindow gives the same nullopt as one with
        // nothing to show, and TargetState reports both as Missing.
        auto* owner = Engine::As<Orvo::Seasonality::IModuleWithWindow>(module);
        return owner ? owner->TryGetWindowWithContext() : std::nullopt;
    }
};

// "section=coins": returns the context for opening the shop at this section. If there is no such section, the shop opens at its start.
static Shop::ShopOpenContext FindSection(const Shop::ShopManager& shop, const LinkData& data) {
    return {shop.TryGetSectionByID(TrimmedValue(data, "section"))};
}

// Gives Locked only if the shop exists and is locked. Without a shop service the result is
// Available, so both FindTarget methods below test for the service again and return an empty
// target.
static LinkTargetState StateOfShop() {
    auto* shop = AGame::Service<Shop::ShopManager>();
    return shop && !shop->IsUnlocked() ? LinkTargetState::Locked : LinkTargetState::Available;
}

class ShopWindowDeepLinkSubAction : public AWindowDeepLinkSubAction {
public:
    LinkTargetState TargetState(const LinkData&) const override { return StateOfShop(); }

protected:
    Target FindTarget(const LinkData& data) override {
        auto* shop = AGame::Service<Shop::ShopManager>();
        if (!shop || !shop->IsUnlocked()) return {};
        return {shop->Window(), FindSection(*shop, data)};
    }
};
// Shares StateOfShop and FindSection with the window action, so a "section" parameter means the
// same for both. Only the target differs: the shop's screen instead of its window.
class ShopScreenDeepLinkSubAction : public Orvo::DeepLinking::AScreenDeepLinkSubAction {
public:
    LinkTargetState TargetState(const LinkData&) const override { return StateOfShop(); }

protected:
    Target FindTarget(const LinkData& data) override {
        auto* shop = AGame::Service<Shop::ShopManager>();
        if (!shop || !shop->IsUnlocked()) return {};
        return {shop->Screen(), {FindSection(*shop, data)}};
    }
};

// "offer=cart1": opens a special offer while it is active.
class SpecialOfferDeepLinkSubAction : public AWindowDeepLinkSubAction {
public:
    static void Describe(Engine::TypeBuilder<SpecialOfferDeepLinkSubAction>& type) { type.Field<&SpecialOfferDeepLinkSubAction::_window>().Needed(); }
    LinkTargetState TargetState(const LinkData& data) const override {
        return FindOffer(data) ? LinkTargetState::Available : LinkTargetState::Missing;
    }

protected:
    Target FindTarget(const LinkData& data) override {
        // The shared pointer keeps the offer alive while its context is built, even if the manager
        // drops it from the active offers.
        auto offer = FindOffer(data);
        return offer ? Target{_window.Get(), offer->GetOfferWindowContext(true)} : Target{};
    }

private:
    // Returns null if the offer isn't active.
    static std::shared_ptr<Economy::SpecialOfferInstance> FindOffer(const LinkData& data) {
        auto* manager = AGame::Service<Economy::SpecialOfferManager>();
        // Without a manager the list is empty, so the search ends in null like that for an unknown
        // offer. The list is a local copy, which keeps the iterator valid until the pointer is
        // returned.
        auto offers = manager ? manager->GetActiveOffers() : Economy::SpecialOfferManager::Offers();
        auto found = std::ranges::find(offers, TrimmedValue(data, "offer"), [](const auto& offer) { return offer->OfferId(); });
        return found == offers.end() ? nullptr : *found;
    }

    Engine::Ref<Orvo::View::WindowDefinition> _window;
};

// "code=THANKS": opens the window for promo codes, which redeems this code.
class PromoCodeDeepLinkSubAction : public Orvo::DeepLinking::WindowDeepLinkSubAction {
protected:
    // Only hands the code over in the context. The window comes from the base class, so this
    // action needs no field of its own.
    Target FindTarget(const LinkData& data) override { return {Window(), PromoCodes::PromoCodeWindowContext{TrimmedValue(data, "code")}}; }
};

// "mode=hard": selects the highest unlocked stage of that mode.
class StageModeDeepLinkSubAction : public Orvo::DeepLinking::ADeepLinkSubAction {
public:
    LinkTargetState TargetState(const LinkData& data) const override {
        auto mode = ReadMode(TrimmedValue(data, "mode"));
        auto* world = AGame::Service<WorldProgress::WorldManager>();
        // Locked requires a known mode, a world and a negative index, which means that no stage of
        // the mode is unlocked. An unknown mode counts as Available, and Execute then logs a
        // warning and changes nothing.
        return mode && world && world->GetHighestUnlockedStageIndex(*mode) < 0 ? LinkTargetState::Locked : LinkTargetState::Available;
    }
    Engine::Task<> Execute(const LinkData& data) override {
        auto mode = ReadMode(TrimmedValue(data, "mode"));
        if (!mode) Debug::LogWarning("[DeepLink] StageModeDeepLinkSubAction could not resolve stage mode.");
        auto* world = AGame::Service<WorldProgress::WorldManager>();
        if (!mode || !world) co_return;
        // Asks for the index again instead of relying on TargetState, and skips a negative one,
        // which isn't a valid stage.
        int stage = world->GetHighestUnlockedStageIndex(*mode);
        if (stage >= 0) world->SetCurrentStage(world->GetStageInstance(stage), *mode);
    }

private:
    // Accepts the name of a mode in any case, such as "hard" or "HARD", or its number in the enum.
    // Other text gives nullopt. A new mode can't be reached by links until it is added to the list
    // in the loop.
    static std::optional<StageDiffMode> ReadMode(const std::string& text) {
        for (StageDiffMode mode : {StageDiffMode::Normal, StageDiffMode::Hard}) {
            bool isName = Orvo::Core::StringExtensions::EqualsIgnoreCase(text, Engine::EnumText(mode));
            if (isName || text == std::to_string(static_cast<int>(mode))) return mode;
        }
        return {};
    }
};

// Lists the actions that have no Describe of their own. The battle pass and special offer actions
// aren't here, because they describe their fields themselves.
static const Engine::Described<SeasonalityWindowDeepLinkSubAction, ShopWindowDeepLinkSubAction, ShopScreenDeepLinkSubAction,
                               PromoCodeDeepLinkSubAction, StageModeDeepLinkSubAction>
    described;

}  // namespace Entities::DeepLinking
