/*
 * Shows the list of mounted parts over the game, from the text of a MountedPartsReport. The first
 * Open creates one Sheet that outlives scene changes; afterwards its panel is just switched on and
 * off. Fill throws the old rows away, makes a new report and turns sections into header rows and
 * lines into rows, so the figures are those of the moment of opening. With a workshop session at
 * hand, rows also get buttons to the repair guide and the shop.
 */
#include "workshop_drawers/parts/installed_parts_sheet.h"

#include "advisor/repair_routes.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "ui_input/input/layer.h"
#include "workshop_drawers/parts/mounted_parts_report.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Label;

static constexpr int CanvasOrder = 940;
static constexpr float SectionHeight = 44, LineHeight = 52; // canvas units
// Compared with the unrounded value: 69.6 is shown as 70% but still in yellow, and 34.8 as 35% in
// red.
static constexpr float Sound = 70, Tired = 35;              // %, of integrity

namespace {

class Sheet final : public Component {
public:
	static inline Handle<Sheet> I;

	void OnCreate() override;
	void Fill();

	Node *panel = nullptr, *content = nullptr;
	Text* title = nullptr;

private:
	SessionPtr session; // null outside the workshop
	void AddSection(const MountedPartsReport::Section& section);
	void AddLine(const MountedPartsReport::Line& line);
	bool AddWays(Node& row, const MountedPartsReport::Line& line);
};

void Sheet::OnCreate() {
	I = this;
	AllodolaUI::EnsureCanvas(node(), CanvasOrder);
	panel = &AllodolaUI::Panel(node(), "Scheda", {}, {0, 0, 0, 0.72f}).node();
	Image& ground = AllodolaUI::Panel(*panel, "Riquadro", {0.06f, 0.05f, 0.94f, 0.95f}, AllodolaUI::PanelBg2);
	AllodolaUI::Back(ground);
	Node& box = ground.node();
	title = &Label(box, "Titolo", "", 28, {0.02f, 0.925f, 0.84f, 0.995f}, TextAnchor::MiddleLeft, FontStyle::Bold);
	title->SetColour(AllodolaUI::Accent);
	AllodolaUI::Button(box, "ChiudiScheda", "✕  Chiudi", {0.85f, 0.932f, 0.99f, 0.99f}, 22)
		.clicked.Add(InstalledPartsSheet::Close);
	// Refers to the close button by its node name, so the two strings must stay the same.
	panel->Add<Layer>().ways = {"ChiudiScheda"};
	content = &AllodolaUI::ScrollList(box, "Elenco", {0.012f, 0.012f, 0.988f, 0.92f}).node();
}

void Sheet::Fill() {
	content->DestroyChildren();
	// Without the workshop's screen in the scene the session is left null, and AddWays then makes
	// no buttons.
	session = Scenes::First<WorkshopUIManager>() ? WorkshopSession::Current() : nullptr;
	const MountedPartsReport report = MountedPartsReport::Make(session.get());
	title->SetText(report.title);
	for (const MountedPartsReport::Section& section : report.sections) AddSection(section);
}

void Sheet::AddSection(const MountedPartsReport::Section& section) {
	Node& row = AllodolaUI::Row(*content, "Sezione", SectionHeight, {0.16f, 0.10f, 0.03f, 0.95f}).node();
	Label(row, "T", section.name, 24, {0.012f, 0, 1, 1}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(AllodolaUI::Accent);
	for (const MountedPartsReport::Line& line : section.lines) AddLine(line);
}

// The columns share the row by fractions of its width: label up to 0.2, value to 0.7, integrity to
// 0.765, buttons from 0.77. Widening one means moving its neighbours.
void Sheet::AddLine(const MountedPartsReport::Line& line) {
	Node& row = AllodolaUI::Row(*content, "Riga", LineHeight, {1, 1, 1, 0.045f}).node();
	Label(row, "Voce", line.label, 20, {0.012f, 0, 0.2f, 1}, TextAnchor::MiddleLeft, FontStyle::Bold)
		.SetColour(AllodolaUI::DimText);
	Label(row, "Valore",
		  line.detail.empty() ? line.value
							  : line.value + "   <color=#9AA3AD><size=21>" + line.detail + "</size></color>",
		  20, {0.205f, 0, 0.7f, 1});
	if (line.integrity >= 0)
		Label(row, "Stato", std::to_string(RoundToInt(line.integrity)) + "%", 20, {0.705f, 0, 0.765f, 1},
			  TextAnchor::MiddleCentre, FontStyle::Bold)
			.SetColour(line.integrity >= Sound   ? AllodolaUI::Green
					   : line.integrity >= Tired ? AllodolaUI::Yellow
												 : AllodolaUI::Red);
	if (!AddWays(row, line)) { // a pad rests here, so that the list follows it
		Image& rest = AllodolaUI::Panel(row, "Sosta", {}, AllodolaUI::Clear);
		// The pointer passes through this invisible button, and pressing it does nothing.
		rest.catchesPointer = false;
		rest.node().Add<Button>();
	}
}

/// In the workshop a line leads to the part on the engine, and to others like it. False = it leads nowhere.
bool Sheet::AddWays(Node& row, const MountedPartsReport::Line& line) {
	// The report names its nodes by fixed ids, so a line whose node this blueprint lacks gets no
	// button.
	const bool guides = session && !line.nodeId.empty() && session->blueprint->Find(line.nodeId);
	const bool sells = session && line.inShop;
	// The report is gone by the time of a click, so the lambda keeps its own copies of label and
	// id.
	if (guides)
		AllodolaUI::Button(row, "Guidami", "Guidami", {0.77f, 0.12f, 0.875f, 0.88f}, 18)
			.clicked.Add([label = line.label, node = line.nodeId] {
				InstalledPartsSheet::Close();
				RepairGuide::Begin(RepairGuide::ToPart("sostituire o regolare: " + Lower(label), node, Upper(label)));
			});
	if (sells)
		AllodolaUI::Button(row, "Negozio", "Negozio", {0.885f, 0.12f, 0.99f, 0.88f}, 18).clicked.Add([] {
			InstalledPartsSheet::Close();
			auto* screen = Scenes::First<WorkshopUIManager>();
			if (screen && screen->ActiveTab() != WorkshopTab::Shop) screen->ShowTab(WorkshopTab::Shop);
		});
	return guides || sells;
}

} // namespace

void InstalledPartsSheet::Open() {
	if (!Sheet::I) {
		Node& node = Node::Create("SchedaPezziMontati");
		node.KeepAcrossScenes();
		node.Add<Sheet>();
	}
	Sheet::I->panel->SetActive(true);
	Sheet::I->Fill();
}

void InstalledPartsSheet::Close() {
	if (Sheet::I) Sheet::I->panel->SetActive(false);
}

bool InstalledPartsSheet::IsOpen() { return Sheet::I && Sheet::I->panel->ActiveSelf(); }

// Considers the button that was enabled last, and gives null while that one is not running.
Button* InstalledPartsButton::Shown() { return latest && latest->Running() ? latest->node().Get<Button>() : nullptr; }

void InstalledPartsButton::OnEnable() { latest = this; }

void InstalledPartsButton::OnStart() {
	if (auto* button = node().Get<Button>()) button->clicked.Add(InstalledPartsSheet::Open);
}

} // namespace Torvella::AllodolaSim
