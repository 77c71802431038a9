/*
 * Lists what the mechanic can do for the current vehicle, the jobs still open, and a switch for
 * how fast their time runs. Offers pass through this screen's Commission to NPCMechanicSystem,
 * which decides and takes the money. The job then shows up in the list below, where its state is
 * read afresh in each pass until it can be collected.
 */
#include "classic/mechanic/mechanic_screen.h"

#include "classic/mechanic/mechanic_jobs.h"
#include "classic/shell/widgets.h"
#include "data/catalogue/car_engine.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;

// Asks the same function that Commission charges by, so the price on the button is the price paid.
static std::string Price(const VehicleData& vehicle, JobType kind, int stage = 0) {
	return std::to_string(NPCMechanicSystem::QuoteCost(vehicle, kind, stage)) + " €";
}

void MechanicScreen::Draw() {
	if (app.Back()) return;
	const PadList list(7, {140, 64, app.vw - 160, app.vh - 110}, app.scroll);
	Gui::Label("Servizi (tempo reale, proseguono a gioco chiuso)", GameApp::sTitle());
	DrawOffers();
	Gui::Space(12);
	Gui::Label("Lavori", GameApp::sTitle());
	DrawJobs();
	Gui::Space(10);
	DrawTimeScale();
}

void MechanicScreen::Commission(JobType kind, const InventoryItem* target, int stage) {
	std::string reason;
	// A refusal changes nothing in the career, so app.Dirty() is called only for a job that began.
	if (!NPCMechanicSystem::Commission(*app.save, *app.ov, kind, target, stage, reason)) return app.Say(reason);
	app.Dirty();
	app.Say("Lavoro commissionato");
}

void MechanicScreen::DrawOffers() {
	constexpr int LastStage = 3;
	const VehiclePtr vehicle = app.B()->vehicle;
	if (vehicle->IsTwoWheeler()) {
		if (!app.ov->crankcaseBored &&
			PadNav::Btn("Barenatura carter - " + Price(*vehicle, JobType::Boring) + "  (10 min)",
						Centred(UiKit::Tone::Normal), {.height = 40}))
			Commission(JobType::Boring, nullptr, 0);
		OfferPortWork(*vehicle);
	}
	// Past the third stage nothing is left to offer. This limit has to agree with the one in
	// mechanic_jobs.cpp, which refuses higher stages.
	if (!vehicle->HasStages() || app.ov->stage >= LastStage) return;
	const int next = app.ov->stage + 1;
	// May be null. The button then shows no name, and a press is answered with the mechanic's
	// refusal.
	const auto stage = DatabaseManager::GetStage(vehicle.get(), next);
	if (PadNav::Btn("Stage " + std::to_string(next) + " - " + Price(*vehicle, JobType::StageInstall, next) + "   " +
						(stage ? stage->name : ""),
					Centred(UiKit::Tone::Normal), {.height = 44}))
		Commission(JobType::StageInstall, nullptr, next);
}

void MechanicScreen::OfferPortWork(const VehicleData& vehicle) {
	constexpr float WorkedEnough = 0.6f;
	for (const ItemPtr& item : app.save->inventory) {
		const PartPtr part = DatabaseManager::GetPart(item->partId);
		if (!part || part->Category() != PartCategory::Cylinder || item->ruined) continue;
		// The mechanic reaches at least 0.6, so a cylinder he has ported is not offered again.
		// Cylinders for other types of vehicle are passed over.
		if (item->workFraction >= WorkedEnough || !part->FitsVehicleType(vehicle.Type())) continue;
		if (PadNav::Btn("Lavorazione luci: " + part->name + " - " + Price(vehicle, JobType::PortWork) +
							"  (20 min, resa 60-80%)",
						Centred(UiKit::Tone::Normal), {.height = 40}))
			return Commission(JobType::PortWork, item.get(), 0);
	}
}

static std::string StateOf(const MechanicJob& job) {
	using namespace std::chrono;
	const JobStatus status = NPCMechanicSystem::Status(job);
	if (status == JobStatus::Ready) return "PRONTO";
	// Parts of a second are cut off: 754.9 seconds left read "12m 34s".
	const auto left = duration_cast<seconds>(NPCMechanicSystem::Remaining(job)).count();
	return (status == JobStatus::Delayed ? "IN RITARDO (imprevisto del meccanico), " : "in corso, ") +
		   std::to_string(left / 60) + "m " + std::to_string(left % 60) + "s";
}

void MechanicScreen::DrawJobs() {
	// Backwards, as new jobs are added at the end and the latest should come first. Testing before
	// the decrement keeps the unsigned index from wrapping when there are no jobs.
	for (size_t i = app.save->jobs.size(); i-- > 0;) {
		const std::shared_ptr<MechanicJob> job = app.save->jobs[i];
		const OwnedVehiclePtr vehicle = app.save->FindVehicle(job->vehicleUid);
		// Jobs of all the player's vehicles are shown, not only those of the current one.
		if (job->collected || !vehicle) continue;
		const auto row = Gui::Row(&Gui::GetSkin().box);
		Gui::Label(std::string(EnumUtil::Name(job->Type())) + " su " + vehicle->nickname + " - " + StateOf(*job));
		const EnabledIf ready(NPCMechanicSystem::Status(*job) == JobStatus::Ready);
		if (!PadNav::Btn("Ritira", Centred(UiKit::Tone::Normal), {.width = 110})) continue;
		// Collect marks the job but leaves it in the list, so the loop can carry on after a press.
		app.Say(NPCMechanicSystem::Collect(*app.save, *job));
		app.Dirty();
	}
}

void MechanicScreen::DrawTimeScale() {
	Gui::Label("Test: velocita' lavori x" + Number(NPCMechanicSystem::timeScale, "0"), GameApp::sSmall());
	const auto row = Gui::Row();
	// At x600 the two hours of a third stage pass in 12 seconds.
	for (const int factor : {1, 60, 600})
		if (PadNav::Btn("x" + std::to_string(factor), Centred(UiKit::Tone::Normal), {.width = 80}))
			NPCMechanicSystem::timeScale = factor;
}

} // namespace Torvella
