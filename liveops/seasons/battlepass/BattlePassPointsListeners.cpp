/*
 * Feeds a battle pass from four sources: won runs, spent currency, profile levels and claimed
 * quests. Initialize subscribes to the source, and the handlers turn what happens into points sent
 * through PointsEarned. Only the listener for profile levels also adds points to the pass
 * directly, to catch up when it starts. Listeners that look up a service in Initialize name it in
 * PopulateDependencies; the other two rely on events.
 */
#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/core/numbers/MathHelper.h"
#include "framework/economy/currencies/CurrencyPocket.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "game/level/fight/run/RunEvents.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ILevelableProfileManager.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/seasons/battlepass/BattlePassSeasonModule.h"
#include "liveops/seasons/battlepass/BattlePassSeasonTemplate.h"

// Sources of points for a battle pass in this game.
namespace Entities::Seasonality {

using Level::ILevelableProfileManager;
using Orvo::Core::AGame;
using Orvo::Currencies::ICurrencyManager;
using Orvo::QuestSystem::EventQuestRewardClaimed;
using Orvo::Seasonality::ABattlePassPointsListener;
using Orvo::Seasonality::BattlePassSeasonModule;

class RunWonPointsListener : public ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<RunWonPointsListener>& type) { type.Both<&RunWonPointsListener::_pointsPerRun>().AtLeast(0); }
    void Initialize(BattlePassSeasonModule&) override {
        _subscriptions.ListenToEvent<Level::RunEndedEvent>({this, &RunWonPointsListener::OnRunEnded});
    }

private:
    void OnRunEnded(const Level::RunEndedEvent& event) {
        // Lost runs, and events without a run, give nothing.
        if (event.Run && event.Run->IsWin()) PointsEarned.Dispatch(_pointsPerRun);
    }
    int _pointsPerRun = 1;  // points for each won night
};

// Gives points when the player spends one chosen currency.
class CurrencySpentPointsListener : public ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<CurrencySpentPointsListener>& type) {
        type.Both<&CurrencySpentPointsListener::_currencyDefinition>().field.Needed();
        type.Both<&CurrencySpentPointsListener::_currencyMultiplier>().AtLeast(0);
    }
    void Initialize(BattlePassSeasonModule&) override {
        auto* pocket = ICurrencyManager::PocketOf(_currencyDefinition.Get());
        // Without a pocket there is no subscription, and this source gives no points.
        if (pocket) _subscriptions.Listen(pocket->SignalOnCurrencyChange, {this, &CurrencySpentPointsListener::OnCurrencyChange});
    }
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override { dependencies.insert(typeid(ICurrencyManager)); }

private:
    void OnCurrencyChange(Orvo::Currencies::CurrencyPocket&, const Orvo::Currencies::CurrencyChange& change) {
        // Spending is a negative change, so gains and zero changes stop here.
        if (change.Counted >= 0) return;
        int spent = Orvo::Currencies::CurrencyAmount(_currencyDefinition.Get(), -change.Counted).Value();
        // Spending 250 with a multiplier of 0.1 gives 25 points. Each change is rounded by itself,
        // so many small purchases can give a different total than a single large one.
        PointsEarned.Dispatch(Orvo::Utils::MathHelper::MultiplyAndRound(spent, _currencyMultiplier));
    }
    Engine::Ref<Orvo::Currencies::ABaseCurrencyDefinition> _currencyDefinition;  // the currency whose spending gives points
    float _currencyMultiplier = 1;                                               // points per unit of the currency
};

// Gives one point for each profile level, including levels that the player already has.
class ProfileLevelPointsListener : public ABattlePassPointsListener {
public:
    void Initialize(BattlePassSeasonModule& pass) override {
        auto* profile = AGame::Service<ILevelableProfileManager>();
        if (!profile) return;
        _lastKnownLevel = profile->Level();
        _subscriptions.Listen(profile->OnLevelChanged(), {this, &ProfileLevelPointsListener::OnLevelChanged});
        // Tops the pass up to the current level: at level 10, a pass with 3 cumulative points gets
        // 7, and one with 10 or more gets nothing. Starting again at the same level therefore
        // doesn't pay twice.
        if (int missing = _lastKnownLevel - pass.CumulativeProgressPoints(); missing > 0) pass.AddProgressPoints(missing);
    }
    void PopulateDependencies(Orvo::Loader::ServiceTypes& dependencies) const override { dependencies.insert(typeid(ILevelableProfileManager)); }

private:
    void OnLevelChanged(int level) {
        // Stores the new level and subtracts the old one, so a jump from 5 to 7 gives 2 points. A
        // lower level is stored as well, but gives none.
        int gained = level - std::exchange(_lastKnownLevel, level);
        if (gained > 0) PointsEarned.Dispatch(gained);
    }
    int _lastKnownLevel = 0;
};

// Gives the points of claimed quests.
class QuestPointsListener : public ABattlePassPointsListener {
public:
    static void Describe(Engine::TypeBuilder<QuestPointsListener>& type) { type.Both<&QuestPointsListener::_categories>().field.Needed(); }
    void Initialize(BattlePassSeasonModule&) override {
        _subscriptions.ListenToEvent<EventQuestRewardClaimed>({this, &QuestPointsListener::OnQuestRewardClaimed});
    }

private:
    void OnQuestRewardClaimed(const EventQuestRewardClaimed& event) {
        // The count only serves as a test for membership, so a category listed twice still pays
        // once.
        if (std::ranges::count(_categories, event.Category)) PointsEarned.Dispatch(event.Quest->Definition()->Points());
    }
    std::vector<Engine::Ref<Orvo::QuestSystem::AQuestCategoryDefinition>> _categories;  // the categories whose quests give their points
};

static const Engine::Described<ProfileLevelPointsListener> described;

}  // namespace Entities::Seasonality
