/*
 * Moves whole engines between the scooter on the lift and the rack, and offers to sell or take
 * apart those on the rack. Each button first asks in a dialog; the answer calls EngineRack, which
 * does the work and may refuse with a reason for the player. What succeeds ends in Changed, which
 * saves, tells the other views and redraws. The dialogs may outlast the screen, so the answers to
 * mounting and dissolving check a handle to the rack first.
 */
#include "workshop_rules/economy/engine_rack.h"

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "hub/overlays/overlays.h"
#include "hub/overlays/sale.h"
#include "online/cloud/garage_cloud_sync.h"
#include "simulation/engine/build_factory.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_rules/economy/titles.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using CloudUI::Btn;
using CloudUI::Toast;
using CloudUI::Txt;

static constexpr int CanvasOrder = 540, DialogOrder = 620;
static constexpr int LongestName = 40;

namespace {

class Rack final : public Component {
public:
	void Build();
	void Refresh();

private:
	void AddEngine(const SaveData& career, const EngineBlockPtr& block);
	void AskUnmount();
	void Unmount(const std::string& name);
	void AskMount(const EngineBlockPtr& block);
	void Mount(const EngineBlockPtr& block);
	void AskDissolve(const EngineBlockPtr& block);
	void Changed(const std::string& reason, const std::string& notice);
	/// What a question is to do, if the rack is still open then.
	auto IfOpen(void (Rack::*action)(const EngineBlockPtr&), const EngineBlockPtr& block) {
		// The block is captured by value, so the question keeps its engine even when the rows
		// behind it are rebuilt.
		return [self = Handle(this), action, block] {
			if (self) (self.Get()->*action)(block);
		};
	}

	Handle<Node> list;
	Handle<Text> mounted;
	Handle<Node> unmountBtn;
	// A member, so the subscription lasts as long as the rack, whose Refresh it calls.
	Subscription traded;
};

const SavePtr& S() { return EncryptedLocalSaveManager::Current(); }
// Looked up anew at each call, so it follows the scooter on the lift; null without a career or a
// scooter.
OwnedVehiclePtr V() { return S() ? AllodolaBuildFactory::PlayerAllodola(*S()) : nullptr; }

// Engine names are typed by the player and go into texts that read markup, so tags are taken out.
std::string Quoted(const EngineBlock& block) { return "\"" + WithoutTags(block.name) + "\""; }

// The screen

void Rack::Build() {
	Node& screen = node();
	Txt(screen, "Titolo", "RASTRELLIERA MOTORI", 36, {0.04f, 0.88f, 0.7f, 0.97f}, TextAnchor::MiddleLeft,
		FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	list = CloudUI::List(screen, "Motori", {0.03f, 0.08f, 0.97f, 0.7f}).node();
	Node& card = CloudUI::CardAt(screen, {0.03f, 0.72f, 0.97f, 0.87f}).node();
	mounted = Txt(card, "Montato", "", 22, {0.03f, 0.05f, 0.68f, 0.95f});
	unmountBtn =
		Btn(card, "Smonta", "SMONTA MOTORE COMPLETO", {0.7f, 0.18f, 0.98f, 0.82f}, CloudUI::Orange, 19, [this] {
			AskUnmount();
		}).node();
	Btn(screen, "Chiudi", "CHIUDI", {0.82f, 0.89f, 0.97f, 0.96f}, CloudUI::Grey, 22, [this] { node().Destroy(); });
	Txt(screen, "Nota",
		"Monta un motore: quello che hai sulla Allodolina torna qui in automatico. Dopo il cambio rifai il Banco Prova "
		"per il certificato del Maestro.",
		17, {0.04f, 0.01f, 0.96f, 0.075f})
		.SetColour(AllodolaUI::DimText);
	Refresh();
	// Comes last, when the list, the label and the button that Refresh writes to exist. From then
	// on a change of the inventory by the cloud sync redraws the rack.
	traded = Subscription(Cloud::GarageCloudSync::OnInventoryChanged, [this] { Refresh(); });
}

void Rack::Refresh() {
	const OwnedVehiclePtr scooter = V();
	if (!scooter) return mounted->SetText("Nessuna Allodolina nella carriera.");
	SaveData& career = *S();
	WorkshopSaveSystem::StateFor(*scooter, *AllodolaSimDatabase::Load()); // or its engine would leave without a history
	// Stands before the reads below, so the question of the engine and the rows both see the rack
	// as Tidy leaves it.
	EngineRack::Tidy(career);
	const bool hasEngine = EngineRack::HasEngine(career, scooter.get());
	// The hint depends on what the player can do next: with an empty rack an engine has to be
	// built from parts, otherwise one of those listed can go on.
	const std::string none = career.engineRack.empty()
								 ? "Rimontane uno dai suoi pezzi: in officina INVENTARIO → USATO → RIMONTA SUL BANCO."
								 : "Monta uno dei motori qui sotto per tornare in pista.";
	mounted->SetText(hasEngine ? "<b>Montato sulla Allodolina</b>\n" +
									 DynamicVehicleAndPartTitleSystem::VehicleTitle(career, scooter.get())
							   : "<b>Allodolina senza motore</b>\n" + none);
	// Without an engine on the scooter there is nothing to take off, so the button goes.
	unmountBtn->SetActive(hasEngine);

	CloudUI::Clear(*list);
	for (const EngineBlockPtr& block : career.engineRack) AddEngine(career, block);
	// The row below is only the placeholder of an empty rack.
	if (!career.engineRack.empty()) return;
	Node& row = CloudUI::Row(*list, "Vuota", 90, {0, 0, 0, 0.2f}).node();
	Txt(row, "Testo",
		"La rastrelliera è vuota. Smonta il motore completo per conservarlo e prepararne un altro con cilindrata "
		"diversa.",
		20, {0.02f, 0, 0.98f, 1})
		.SetColour(AllodolaUI::DimText);
}

void Rack::AddEngine(const SaveData& career, const EngineBlockPtr& block) {
	Node& row = CloudUI::Row(*list, "Motore", 150, {0.12f, 0.12f, 0.15f, 0.98f}).node();
	Txt(row, "Nome", WithoutTags(block->name), 26, {0.02f, 0.58f, 0.6f, 0.95f}, TextAnchor::MiddleLeft,
		FontStyle::Bold);
	// A best of 0 means there is no bench figure to show, and the line ends after the number of
	// parts.
	const float best = EngineRack::BestDyno(*block);
	Txt(row, "Dati",
		Number(EngineRack::Displacement(career, *block), "0.0") + " cc · " + EngineRack::CylinderName(career, *block) +
			" · " + std::to_string(block->itemUids.size()) + (block->itemUids.size() == 1 ? " pezzo" : " pezzi") +
			(best > 0 ? " · banco " + Number(best, "0.0") + " CV" : ""),
		19, {0.02f, 0.3f, 0.6f, 0.58f})
		.SetColour(AllodolaUI::DimText);
	Btn(row, "Monta", "MONTA SULLA ALLODOLINA", {0.61f, 0.55f, 0.985f, 0.93f}, CloudUI::Green, 18,
		[=, this] { AskMount(block); });
	// The rack itself is the host, so the sale runs on it and can't be started once it is closed.
	Btn(row, "Vendi", "VENDO (BLOCCO)", {0.61f, 0.08f, 0.79f, 0.47f}, CloudUI::Orange, 16,
		[=, this] { EngineRackUI::AskSell(*this, block); });
	Btn(row, "Scomponi", "A PEZZI", {0.8f, 0.08f, 0.985f, 0.47f}, CloudUI::Grey, 16, [=, this] { AskDissolve(block); });
}

// The common end of mounting, unmounting and dissolving, called only after the career has changed.
// The reason goes to the save, the notice to the player. Saving comes before the redraw, whose
// tidying is therefore not part of this save.
void Rack::Changed(const std::string& reason, const std::string& notice) {
	SaveGameSystem::Save(false, reason);
	GarageCollectionUI::OnChanged();
	Toast(notice);
	Refresh();
}

// Off the scooter

void Rack::AskUnmount() {
	Node& dialog = CloudUI::Overlay("SmontaMotore", DialogOrder);
	const std::function<void()> close = [at = Handle(&dialog)] { at->Destroy(); };
	Node& card = CloudUI::CardAt(dialog, {0.2f, 0.28f, 0.8f, 0.72f}).node();
	Txt(card, "T", "SMONTA MOTORE COMPLETO", 28, {0.05f, 0.8f, 0.95f, 0.95f}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(CloudUI::Gold);
	Txt(card, "D",
		"Cilindro, albero, carter, frizione, cambio, carburatore, accensione e scarico vanno sulla rastrelliera come "
		"un unico motore. Telaio e ciclistica restano sulla Allodolina.",
		19, {0.05f, 0.5f, 0.95f, 0.8f}, TextAnchor::UpperLeft);
	TextField& name =
		CloudUI::Field(card, "Nome", "Nome del motore (es. 130 Drag domenica)", {0.05f, 0.3f, 0.95f, 0.46f}, false, 24);
	name.limit = LongestName;
	Btn(card, "Ok", "SMONTA", {0.05f, 0.06f, 0.55f, 0.24f}, CloudUI::Orange, 22, [=, this, field = Handle(&name)] {
		// Read while the dialog still exists. An empty name isn't refused here but handed on to
		// EngineRack::Unmount.
		const std::string typed(Trim(field->Value()));
		close();
		Unmount(typed);
	});
	Btn(card, "No", "Annulla", {0.6f, 0.06f, 0.95f, 0.24f}, CloudUI::Grey, 20, close);
}

void Rack::Unmount(const std::string& name) {
	std::string reason;
	const OwnedVehiclePtr scooter = V();
	const EngineBlockPtr block = scooter ? EngineRack::Unmount(*S(), scooter, name, reason) : nullptr;
	// No block means that the engine stayed where it was: the reason is shown, and nothing is
	// saved or redrawn.
	if (!block) return Toast(reason);
	Changed("rastrelliera", Quoted(*block) + " è sulla rastrelliera.");
}

// Onto it

void Rack::AskMount(const EngineBlockPtr& block) {
	const OwnedVehiclePtr scooter = V();
	if (!scooter) return;
	// Tells the player beforehand that a mounted engine isn't lost but changes places with the
	// chosen one.
	const std::string what =
		EngineRack::HasEngine(*S(), scooter.get())
			? "Il motore montato ora torna sulla rastrelliera e al suo posto va " + Quoted(*block) + "."
			: Quoted(*block) + " va sulla Allodolina.";
	CloudUI::Confirm("CAMBIO MOTORE", what + "\nPoi rifai il Banco Prova per il certificato del Maestro.", "MONTA",
					 IfOpen(&Rack::Mount, block));
}

void Rack::Mount(const EngineBlockPtr& block) {
	std::string reason;
	// Asked for again and not carried over from the question, since the scooter on the lift may
	// have changed in the meantime.
	const OwnedVehiclePtr scooter = V();
	if (!EngineRack::Mount(*S(), scooter, block, reason)) return Toast(reason);
	// The title is made after the swap, so it describes the scooter with its new engine.
	Changed("cambio motore", "Motore montato: " + DynamicVehicleAndPartTitleSystem::VehicleTitle(*S(), scooter.get()));
}

// Away

void Rack::AskDissolve(const EngineBlockPtr& block) {
	// The same check as in IfOpen, written out because there is no single method to pass: the
	// block is dissolved and the change is then announced.
	const auto dissolve = [self = Handle(this), block] {
		if (!self) return;
		EngineRack::Dissolve(*S(), block);
		self->Changed("scomponi motore", "Pezzi in magazzino.");
	};
	CloudUI::Confirm("SCOMPONI A PEZZI",
					 Quoted(*block) + " torna pezzi sciolti in magazzino: potrai rimontarli o venderli uno per "
									  "uno.\nI dati del motore (banco, rodaggio) si perdono.",
					 "SCOMPONI", dissolve);
}

} // namespace

void EngineRackUI::Open() {
	// The rack reads the career without asking again while it is being filled, so it isn't opened
	// without one.
	if (!S()) return Toast("Apri prima una carriera.");
	CloudUI::Overlay("Rastrelliera", CanvasOrder).Add<Rack>().Build();
}

} // namespace Torvella::AllodolaSim
