/*
 * Plays random careers against the whole workshop and checks after each move that no item
 * vanished, appeared twice or sits in two places. A move is a member function that returns whether
 * it really happened; Choose draws one by weight, and all draws come from one seeded generator, so
 * a failing step can be replayed from its seed. Moves may fail freely, since refusals are part of
 * play. At intervals a rescue routine must bring the scooter back to a running state, whatever the
 * moves before it led to.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/random.h"
#include "workshop_rules/economy/damage_economy.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/master/adaptation_plan.h"
#include "workshop_rules/workshop_test.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

/// A player who does whatever comes to mind, as far as the rules let him.
class CareerWalk : public DataTest {
protected:
	~CareerWalk() override {
		WorkshopSession::SetCurrent(nullptr);
		Forget();
	}

	// Drops what both save systems hold in memory, so that the next Open has to read the files
	// again.
	static void Forget() {
		SaveGameSystem::ResetForTests();
		WorkshopSaveSystem::ResetCache();
	}
	// The caches go before the folder, and both before Open; otherwise the new career would start
	// with data of the one before.
	void BeginCareer(uint64_t seed) {
		Forget();
		std::filesystem::remove_all(folder.path);
		random = Engine::Random(seed);
		Open();
	}
	void Open() {
		EncryptedLocalSaveManager::LoadOrCreate();
		s = WorkshopSession::Open();
		s->persist = false; // `Reload` saves
	}

	/// One of the list, or an empty one.
	template <class T>
	T Any(const std::vector<T>& list) {
		// An empty list costs no random draw and gives a default value, which is null for
		// pointers, so callers check the result or pass it on to a rule that has to refuse it.
		return list.empty() ? T() : list[size_t(random.Next(int(list.size())))];
	}
	bool Chance(int percent) { return random.Next(100) < percent; }
	// Loose means neither mounted nor ruined, and of a part that the shop has a category for. Null
	// when there is no such item.
	ItemPtr AnyLooseItem() {
		std::vector<ItemPtr> loose;
		for (const ItemPtr& item : s->save->inventory)
			if (!item->IsInstalled() && !item->ruined && ShopCatalog::CatOf(ShopCatalog::PartOf(item.get()).get()) >= 0)
				loose.push_back(item);
		return Any(loose);
	}
	// The engine's own nodes in phase 3 come first, then those of phase 4 that put it into the
	// frame. Null when both are complete.
	NodePtr NextNode() {
		const NodePtr next = s->CurrentStep(3);
		return next ? next : s->CurrentStep(4);
	}

	// What the player may do. True = it was done.
	bool WinRace() {
		s->save->Earn(random.Range(100, 3000), "premio gara");
		return true;
	}
	bool BuyPart() {
		const PartPtr part = Any(DatabaseManager::AllParts());
		if (ShopCatalog::CatOf(part.get()) < 0 || part->id == "telaio_allodolina_prototipo") return false;
		const ItemPtr item = ShopCatalog::Buy(*s->save, part.get(), Any(PartData::StrokeOptions(part.get())));
		return item != nullptr;
	}
	bool MountNode() {
		const NodePtr node = NextNode();
		// The specified torque keeps the thread whole. About one time in twenty the last argument
		// is false, so the rules also see that case.
		return node && s->Install(*node, node->TorqueSpecNm(), Chance(95)).ok;
	}
	bool StripThread() {
		const NodePtr node = NextNode();
		// Twice the maximum lies well past the stripping limit: a bolt of at most 12 Nm gets 24,
		// and strips above 15. The move counts only if the thread really went, not if the rules
		// refused for another reason.
		return node && node->HasTorque() &&
			   s->Install(*node, node->torqueSpecNmMax * 2, true).torque == TorqueVerdict::Stripped;
	}
	bool BuySpares() { return DamageEconomy::BuySpares(*s); }
	bool RemoveNode() {
		std::string reason;
		// Goes backwards to the last mounted node of phase 3 or later and tries that one alone, as
		// nodes come off in reverse order. If it is refused, no other is tried.
		const std::vector<NodePtr> order = s->blueprint->Ordered();
		for (auto node = order.rbegin(); node != order.rend(); ++node)
			if ((*node)->phase >= 3 && s->state->assembly->IsInstalled((*node)->id)) return s->Remove(**node, reason);
		return false;
	}
	bool StartReplacement() {
		const ItemPtr item = AnyLooseItem();
		const PartPtr part = ShopCatalog::PartOf(item.get());
		return item && ShopCatalog::MountOnAllodola(s.get(), part.get(), item);
	}
	bool StartProject() {
		std::vector<PartPtr> parts;
		std::vector<std::string> uids;
		// Three draws that may hit the same item twice or a part that is skipped, so the project
		// gets between none and three parts. The two lists stay in step, one uid for each part.
		for (int i = 0; i < 3; ++i) {
			const ItemPtr item = AnyLooseItem();
			const PartPtr part = ShopCatalog::PartOf(item.get());
			if (!part || part->Category() == PartCategory::Tool || part->system == "minuteria") continue;
			parts.push_back(part);
			uids.push_back(item->uid);
		}
		return s->StartProject("progetto", parts, uids) >= 0;
	}
	bool RemovePlanned() {
		std::string reason;
		const NodePtr node = s->NextReplacementRemoval();
		return node && s->Remove(*node, reason);
	}
	bool CancelReplacement() {
		if (!s->ReplacementActive()) return false;
		s->CancelReplacement();
		return true;
	}
	bool Adapt() {
		const ItemPtr item = AnyLooseItem();
		const PartPtr part = ShopCatalog::PartOf(item.get());
		if (!part || s->ReplacementActive()) return false;
		const AdaptationPlan::Plan plan = AdaptationPlan::For(s.get(), part, item);
		for (const AdaptationPlan::Step& step : plan.steps) AdaptationPlan::Do(s.get(), plan, step);
		// The steps have changed the state that the first plan was made from, so mounting takes a
		// fresh plan. The first one still decides whether this counts as an adaptation.
		return plan.NeedsAdaptation() && AdaptationPlan::Mount(s.get(), AdaptationPlan::For(s.get(), part, item));
	}
	bool SendToRettifica() { // for what is mounted, or for a part that is to come
		if (s->SendToRettifica()) return true;
		const PartPtr part = ShopCatalog::PartOf(AnyLooseItem().get());
		// A crank that is to come is prepared together with the present cylinder; a cylinder that
		// is to come is sent without a crank.
		if (AdaptationPlan::IsCrank(part.get())) return s->SendToRettificaFor(s->Cylinder().get(), part.get());
		const bool isCylinder = part && part->Category() == PartCategory::Cylinder;
		return isCylinder && s->SendToRettificaFor(part.get(), nullptr);
	}
	bool WorkAtTheBench() {
		// Success is read from the growth of the list of finished work, so a refused job or one
		// done before does not count.
		const size_t done = s->state->machiningDone.size();
		s->DoMachining(Any(s->db->machining)->id);
		return s->state->machiningDone.size() > done;
	}
	bool Seize() {
		if (!EngineRack::HasEngine(*s->save, s->vehicle.get())) return false;
		s->RepairThermalGroup();
		return true;
	}
	bool Regrind() { return DamageEconomy::Regrind(*s); }
	bool Tune() {
		s->SetJet(random.Range(50, 150));
		s->SetAdvance(random.Range(15.0f, 22.0f));
		s->SetOil(random.Range(1.0f, 5.0f));
		return true;
	}
	bool ApplyLevel() {
		s->ApplyLevelPreset(*Any(s->db->levels));
		return true;
	}
	bool RunDyno() {
		// Holds its own share of the dyno, because a rebuild during a step puts another one into
		// the session and this loop still uses the old one.
		const auto dyno = s->dyno;
		if (!dyno->Start()) return false;
		while (dyno->phase == RunPhase::Running) dyno->Step(1 / 30.0f);
		return true;
	}
	bool EngineToRack() {
		std::string reason;
		const bool done = EngineRack::Unmount(*s->save, s->vehicle, "", reason) != nullptr;
		// The rack works on the save and the vehicle, not on the session, so the session is
		// rebuilt afterwards, even after a refusal.
		s->Rebuild();
		return done;
	}
	bool EngineFromRack() {
		std::string reason;
		const bool done = EngineRack::Mount(*s->save, s->vehicle, Any(s->save->engineRack), reason);
		s->Rebuild();
		return done;
	}
	bool DissolveEngine() {
		const EngineBlockPtr block = Any(s->save->engineRack);
		if (block) EngineRack::Dissolve(*s->save, block);
		return block != nullptr;
	}
	bool Reload() {
		// Taken as text before saving, since Open replaces the session and its state. The reloaded
		// assembly must give the same text, and the inventory the same number of items.
		const std::string before = Engine::WriteJson(*s->state->assembly);
		const size_t items = s->save->inventory.size();
		if (!WorkshopSaveSystem::SaveAll()) return false;
		Forget();
		Open();
		EXPECT_EQ(s->save->inventory.size(), items);
		EXPECT_EQ(Engine::WriteJson(*s->state->assembly), before);
		return true;
	}

	// The way back from whatever that led to.
	void Fit(const char* partId) {
		std::string reason;
		const PartPtr part = DatabaseManager::GetPart(partId);
		// Buys the part, plans its replacement and takes off whatever the plan names. After the
		// last removal the plan closes by itself, and the open nodes are left to FollowTheGuide.
		EXPECT_TRUE(ShopCatalog::MountOnAllodola(s.get(), part.get(), ShopCatalog::Buy(*s->save, part.get())));
		while (const NodePtr node = s->NextReplacementRemoval()) EXPECT_TRUE(s->Remove(*node, reason)) << reason;
		EXPECT_FALSE(s->ReplacementActive());
	}
	/// The first node that the guide names and the rules refuse; empty when the scooter is complete.
	std::string FollowTheGuide() {
		std::string reason;
		// The engine is built on the bench first, then the frame in phases 1 and 2, and phase 4
		// joins them, which the rules refuse while phase 2 is open. The node's id is part of the
		// answer, so a failure is not empty even if no reason was given.
		for (int phase : {3, 1, 2, 4})
			while (const NodePtr node = s->CurrentStep(phase))
				if (!s->CanInstall(*node, reason) || !s->Install(*node, node->TorqueSpecNm(), true).ok)
					return node->id + ": " + reason;
		return "";
	}
	/// With some money any scooter runs again.
	void BringBackToLife() {
		s->save->money += 20000;
		// An open plan would get in the way of the guide, so it is dropped before anything is
		// repaired or mounted.
		s->CancelReplacement();
		DamageEconomy::BuySpares(*s);
		if (s->vehicle->Failure() != EngineFailure::None) s->RepairThermalGroup();
		s->save->BuyPart("minuteria_kit_prigionieri_m7_lunghi");
		s->save->BuyPart("attrezzi_frese_sferiche");
		s->SendToRettifica();
		// Parts that don't go together, a seized cylinder, or an engine that is on the rack.
		if (!FollowTheGuide().empty() || !EngineRack::HasEngine(*s->save, s->vehicle.get())) {
			// A crank and a cylinder that are known to fit each other. The machine shop is asked
			// once more because its first visit dealt with the old pair, and this time the guide
			// has to reach the end.
			Fit("albero_allodola_originale_c51");
			Fit("cil_polini130ghisaaspcarter");
			s->SendToRettifica();
			EXPECT_EQ(FollowTheGuide(), "");
		}
		EXPECT_TRUE(s->dyno->Start()) << s->dyno->blockReason;
	}

	struct Operation {
		const char* name;
		int weight;
		bool (CareerWalk::*run)();
		// Counts successes over all seeds, as BeginCareer leaves the operations alone.
		int done = 0;
	};
	// clang-format off
	std::vector<Operation> operations{
		{"win a race",           20, &CareerWalk::WinRace},
		{"buy a part",           40, &CareerWalk::BuyPart},
		{"mount a node",        400, &CareerWalk::MountNode},
		{"strip a thread",      150, &CareerWalk::StripThread},
		{"buy spares",          160, &CareerWalk::BuySpares},
		{"remove a node",        20, &CareerWalk::RemoveNode},
		{"start a replacement",  40, &CareerWalk::StartReplacement},
		{"start a project",      40, &CareerWalk::StartProject},
		{"remove as planned",   300, &CareerWalk::RemovePlanned},
		{"cancel it",            20, &CareerWalk::CancelReplacement},
		{"adapt",                60, &CareerWalk::Adapt},
		{"machine shop",        300, &CareerWalk::SendToRettifica},
		{"work at the bench",    30, &CareerWalk::WorkAtTheBench},
		{"seize",                15, &CareerWalk::Seize},
		{"regrind",             150, &CareerWalk::Regrind},
		{"tune",                 10, &CareerWalk::Tune},
		{"apply a level",        30, &CareerWalk::ApplyLevel},
		{"run the dyno",         30, &CareerWalk::RunDyno},
		{"engine to the rack",   20, &CareerWalk::EngineToRack},
		{"engine from the rack",  50, &CareerWalk::EngineFromRack},
		{"dissolve an engine",   50, &CareerWalk::DissolveEngine},
		{"reload",               10, &CareerWalk::Reload},
	};
	// clang-format on
	Operation& Choose() {
		// The weights add up to 1945. A draw of 50 becomes 30 after the first entry and -10 after
		// the second, so it buys a part; a draw of 60 falls to 0 there and goes on to mounting a
		// node.
		int total = 0;
		for (const Operation& operation : operations) total += operation.weight;
		int at = random.Next(total);
		for (Operation& operation : operations)
			if ((at -= operation.weight) < 0) return operation;
		// Not reached while the weights are positive, since a draw below the total turns negative
		// by the last entry.
		return operations.front();
	}

	std::map<std::string, std::string> Items() const { // part by uid
		std::map<std::string, std::string> items;
		for (const ItemPtr& item : s->save->inventory)
			EXPECT_TRUE(items.try_emplace(item->uid, item->partId).second) << "twice: " << item->partId;
		return items;
	}
	/// Every item says where it is, and that place holds it once.
	void CheckPlaces() const {
		// Holders by item uid. They are kept in a list, not a set, so an item entered twice in the
		// same place shows up too. A loose item must have an empty list, a mounted one exactly the
		// holder it names itself.
		std::map<std::string, std::vector<std::string>> places;
		for (const OwnedVehiclePtr& vehicle : s->save->vehicles) {
			if (!vehicle->engineItemUid.empty()) places[vehicle->engineItemUid].push_back(vehicle->uid);
			for (const std::string& uid : vehicle->installedItemUids) places[uid].push_back(vehicle->uid);
		}
		// Items of a racked engine carry the block's tag where others carry a vehicle's uid.
		for (const EngineBlockPtr& block : s->save->engineRack)
			for (const std::string& uid : block->itemUids) places[uid].push_back(block->RackTag());
		for (const ItemPtr& item : s->save->inventory) {
			const std::vector<std::string> expected =
				item->IsInstalled() ? std::vector{item->installedOnVehicleUid} : std::vector<std::string>{};
			EXPECT_EQ(places[item->uid], expected) << item->partId;
		}
	}

	Engine::Random random{0};
	SessionPtr s;
};

TEST_F(CareerWalk, NothingIsLostDoubledOrStuck) {
	for (uint64_t seed : {1, 2, 3}) {
		BeginCareer(seed);
		std::map<std::string, std::string> items = Items();
		// Stops at the first failure, as later steps would only repeat its consequences.
		for (int step = 1; step <= 6000 && !HasFailure(); ++step) {
			Operation& operation = Choose();
			// Names the seed, the step and the move in each failure message, including those from
			// the helpers.
			SCOPED_TRACE("seed " + std::to_string(seed) + ", step " + std::to_string(step) + ": " + operation.name);
			operation.done += (this->*operation.run)();

			EXPECT_GE(s->save->money, 0);
			std::map<std::string, std::string> now = Items();
			for (const auto& [uid, partId] : items) // only spares are used up
				EXPECT_TRUE(now.contains(uid) || partId.starts_with("minuteria_")) << "lost: " << partId;
			items = std::move(now);
			CheckPlaces();
			// Fifteen rescues for each seed. The item list is taken anew after them, because they
			// buy parts and use up spares.
			if (step % 400 == 0) {
				BringBackToLife();
				items = Items();
			}
		}
	}
	// A move that hardly ever succeeds would leave its rules untested, so each needs twenty
	// successes in the 18000 steps. A new move that falls short wants more weight or easier
	// conditions.
	for (const Operation& operation : operations) EXPECT_GE(operation.done, 20) << operation.name;
}

} // namespace
