/*
 * Draws a spark plug from simple shapes and fills the texts beside it from a SparkPlugReading.
 * `shown` tells two states apart: while the plug counts as mounted, opening the drawer shows a
 * fixed placeholder; once Inspect has unscrewed it, each opening reads the diagnosis afresh.
 * Inspect also posts readings that call for action to the master's log, and Renew wipes the plug's
 * history and goes back to the mounted state. Show writes through the widgets without a check, so
 * Build must have made them first.
 */
#include "workshop_drawers/spark_plug_drawer.h"

#include "advisor/repair_routes.h"
#include "simulation/engine/build_factory.h"
#include "simulation/running/engine_diagnostics.h"
#include "ui_input/kits/allodola_ui.h"
#include "ui_input/kits/sprite_shapes.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Label;
using AllodolaUI::Panel;

namespace {

constexpr Colour UnscrewBg{0.55f, 0.35f, 0.10f};
constexpr Colour Cloth{0.30f, 0.33f, 0.38f}; // white and black both stand out on it

// Stands in for a diagnosis until the plug is unscrewed, so opening the drawer gives nothing away.
// NotRead makes VerdictInk choose the dim ink.
const SparkPlugReading InTheEngine{
	PlugColor::NotRead, {0.4f, 0.4f, 0.4f}, "Candela montata nel motore", "—", "Svita la candela per controllarla.", 0};

struct PlugPiece {
	const char* name;
	Area at;
	Colour colour;
	SpriteShapes::Shape shape;
};

// The shapes fill a square of 64 pixels, which is stretched over their place.

/// Glazed, with ribs against leaking current.
float Ribs(Vec2 p) {
	// Four ribs of 16 pixels, each with a 5 pixel waist: y = -30 gives 2 and the half width 22, y
	// = -20 gives 12 and 30. Adding 32 keeps fmod's operand from going negative, where its result
	// would be negative too.
	const float waist = std::fmod(p.y + 32, 16.f) < 5 ? 22.f : 30.f;
	return SpriteShapes::Box(p, {waist, 31});
}
/// Three faces of a nut, with an edge between each two.
float Hexagon(Vec2 p) {
	// Two darker lines, 3 pixels wide, at x = -15 and x = 15: x = 14 is 1 away and is scaled to
	// 0.55, x = 0 is 15 away and stays full.
	const float edge = std::abs(std::abs(p.x) - 15) < 1.5f ? 0.55f : 1;
	return edge * SpriteShapes::RoundBox(p, {31, 31}, 6);
}
float Thread(Vec2 p) {
	// Each turn is 8 pixels high, 3 of them a narrower, darker groove. The slope of 0.12 shifts it
	// by 64 * 0.12 = 7.7 pixels from side to side, almost one turn, which makes it look like a
	// helix. Adding 64 keeps the operand positive.
	const float turn = std::fmod(p.y + 0.12f * p.x + 64, 8.f);
	return SpriteShapes::Box(p, {turn < 3 ? 28.f : 31.f, 32}) * (turn < 3 ? 0.45f : 1);
}
float Disc(Vec2 p) { return SpriteShapes::Disc(p, 31); }

// clang-format off
constexpr PlugPiece Plug[] = {
	{"Isolante",   {0.13f, 0.80f, 0.27f, 0.90f}, {0.95f, 0.95f, 0.93f}, Ribs},
	{"Esagono",    {0.06f, 0.74f, 0.34f, 0.80f}, {0.60f, 0.62f, 0.66f}, Hexagon},
	{"Filetto",    {0.10f, 0.68f, 0.30f, 0.74f}, {0.50f, 0.52f, 0.55f}, Thread},
	{"Elettrodo",  {0.04f, 0.56f, 0.36f, 0.68f}, {0.40f, 0.40f, 0.40f}, Disc},
};

struct Shade {
	Colour colour;
	const char* meaning;
};
constexpr Shade Legend[] = {
	{{0.85f, 0.85f, 0.82f}, "Bianco/grigio: MAGRA → più getto"},
	{{0.62f, 0.45f, 0.27f}, "Nocciola/marrone: PERFETTA"},
	{{0.08f, 0.07f, 0.06f}, "Nero e bagnato: GRASSA o paraolio"},
	{{0.86f, 0.82f, 0.74f}, "Fuso/perlinato: DETONAZIONE"},
};
// clang-format on

Colour VerdictInk(PlugColor colour) {
	// Colours without a case of their own come out red, and so would a newly added one.
	switch (colour) {
	case PlugColor::NotRead:
		return AllodolaUI::DimText;
	case PlugColor::Hazelnut:
		return AllodolaUI::Green;
	case PlugColor::DarkBrown:
		return AllodolaUI::Yellow;
	default:
		return AllodolaUI::Red;
	}
}

std::string SuitablePlug(const WorkshopSession& session) {
	// The level in use names its own plug; without one, the choice between two fixed models hangs
	// on whether the cylinder is the original.
	if (const LevelPtr level = session.CurrentLevel()) return level->sparkPlug;
	return AllodolaBuildFactory::IsOriginalCylinder(session.Cylinder().get()) ? "NGK B7HS" : "NGK B9HS";
}

} // namespace

// Plain pointers to nodes of the drawer's tree, which owns them. Defined here to keep the widget
// types out of the header.
struct SparkPlugReaderUI::Widgets {
	Image* electrode;
	Text *verdict, *description, *model, *advice, *afr;

	explicit Widgets(Node& drawer);
	void DrawPlug(Node& drawer);
};

// Both are defined here because unique_ptr needs the complete Widgets to destroy it.
SparkPlugReaderUI::SparkPlugReaderUI() = default;
SparkPlugReaderUI::~SparkPlugReaderUI() = default;

SparkPlugReaderUI& SparkPlugReaderUI::Build(Node& parent) {
	Node& drawer = AllodolaUI::Card(parent, "SparkPlugReaderUI", AllodolaUI::Drawer, AllodolaUI::PanelBg).node();
	SparkPlugReaderUI& reader = drawer.Add<SparkPlugReaderUI>();
	reader.widgets = std::make_unique<Widgets>(drawer);
	Button& unscrew = AllodolaUI::Button(drawer, "Svita", "Svita e ispeziona la candela",
										 {0.015f, 0.235f, 0.985f, 0.30f}, AllodolaUI::BigButton);
	unscrew.node().Get<Image>()->SetColour(UnscrewBg);
	// `reader` refers to the component on the drawer's node, not to a local object, so the capture
	// stays valid after Build returns.
	unscrew.clicked.Add([&reader] { reader.Inspect(); });
	AllodolaUI::Button(drawer, "Nuova", "Candela nuova (azzera lo storico)", {0.015f, 0.165f, 0.985f, 0.225f})
		.clicked.Add([&reader] { reader.Renew(); });
	return reader;
}

SparkPlugReaderUI::Widgets::Widgets(Node& drawer) {
	using enum TextAnchor;
	Label(drawer, "Titolo", "ISPEZIONE CANDELA", 28, {0.03f, 0.948f, 0.97f, 0.995f}, MiddleLeft, FontStyle::Bold);
	Label(drawer, "Sottotitolo", "Leggi la carburazione come un vero meccanico", 18, {0.03f, 0.91f, 0.97f, 0.948f})
		.SetColour(AllodolaUI::DimText);
	DrawPlug(drawer);
	verdict = &Label(drawer, "Verdetto", "", 28, {0.40f, 0.80f, 0.97f, 0.90f}, MiddleLeft, FontStyle::Bold);
	description = &Label(drawer, "Descrizione", "", 20, {0.40f, 0.62f, 0.97f, 0.80f}, UpperLeft);
	model = &Label(drawer, "Modello", "", 19, {0.03f, 0.51f, 0.97f, 0.555f}, MiddleLeft, FontStyle::Bold);
	advice = &Label(drawer, "Consiglio", "", 20, {0.03f, 0.35f, 0.97f, 0.51f}, UpperLeft);
	afr = &Label(drawer, "AFR", "", 19, {0.03f, 0.31f, 0.97f, 0.35f});

	for (int i = 0; i < int(std::size(Legend)); ++i) {
		// The four centres run from 0.135 down to 0.03. A fifth would be at -0.005, below the
		// drawer's edge.
		const float y = 0.135f - 0.035f * float(i);
		const std::string number = std::to_string(i);
		Panel(drawer, "Scala" + number, {0.03f, y - 0.013f, 0.08f, y + 0.013f}, Legend[i].colour)
			.SetEdges({{Cloth, {1.5f, 1.5f}}});
		Label(drawer, "ScalaTesto" + number, Legend[i].meaning, 18, {0.10f, y - 0.017f, 0.98f, y + 0.017f});
	}
}

void SparkPlugReaderUI::Widgets::DrawPlug(Node& drawer) {
	AllodolaUI::RoundCorners(Panel(drawer, "Panno", {0.03f, 0.553f, 0.37f, 0.905f}, Cloth));
	for (const PlugPiece& piece : Plug) {
		// Each turn overwrites the pointer, so the disc must remain the last entry of Plug: it is
		// the piece that Show colours.
		electrode = &Panel(drawer, piece.name, piece.at, piece.colour); // the last one
		electrode->SetSprite(SpriteShapes::Make(piece.name, 64, piece.shape));
	}
	// Children of the disc, placed in fractions of it. They keep their own greys when Show
	// recolours the disc.
	Panel(electrode->node(), "ElettrodoMassa", {0.35f, 0.65f, 0.65f, 0.95f}, {0.25f, 0.25f, 0.27f});
	Panel(electrode->node(), "ElettrodoCentrale", {0.45f, 0.30f, 0.55f, 0.62f}, {0.30f, 0.30f, 0.32f});
}

void SparkPlugReaderUI::OnEnable() {
	const SessionPtr session = WorkshopSession::Current();
	// `widgets` is still empty if this runs while Build is adding the component.
	if (session && widgets) Show(shown ? session->diag->ReadPlug() : InTheEngine);
}

void SparkPlugReaderUI::Show(const SparkPlugReading& reading) {
	widgets->electrode->SetColour(reading.rgb);
	widgets->description->SetText("Elettrodo: " + reading.electrode);
	widgets->verdict->SetText(reading.verdict);
	widgets->verdict->SetColour(VerdictInk(reading.color));
	widgets->advice->SetText(reading.advice);
	// Undoes the yellow that a refused Inspect leaves behind.
	widgets->advice->SetColour(AllodolaUI::TextCol);
	// An average of 0 means there is none, and the line stays blank.
	widgets->afr->SetText(reading.avgAfr > 0 ? "AFR medio sotto carico: " + AllodolaUI::Num(reading.avgAfr, "0.0")
											 : "");
	// Worked out on each call, since the level or the cylinder may have changed since the last
	// one.
	if (const SessionPtr session = WorkshopSession::Current())
		widgets->model->SetText("Candela consigliata: " + SuitablePlug(*session));
}

void SparkPlugReaderUI::Inspect() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;
	// Refused before `shown` is set, so the plug still counts as mounted.
	if (session->dyno->phase == RunPhase::Running) {
		const char* why = "Ferma il banco prima di svitare la candela";
		widgets->advice->SetText(why); // above the button: the message alone waits behind the bulb
		widgets->advice->SetColour(AllodolaUI::Yellow);
		return session->Message(why);
	}
	session->Sfx(SoundCues::Ratchet);
	shown = true;
	const SparkPlugReading reading = session->diag->ReadPlug();
	Show(reading);
	// Unread and hazelnut need no action. Dark brown is posted, though its verdict is yellow and
	// not red.
	if (reading.color == PlugColor::NotRead || reading.color == PlugColor::Hazelnut) return;
	// A reading without a repair route is still posted, with a null route.
	const auto route = RepairGuide::ForPlug(reading);
	MaestroAdviceCenter::Post(reading.verdict + ": " + reading.advice, "Candela", route ? &*route : nullptr);
}

void SparkPlugReaderUI::Renew() {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	// Cleared before the reading at the end, which would otherwise still show the old plug's
	// history.
	session->state->plug->Clear();
	shown = false;
	session->Sfx(SoundCues::Ratchet);
	session->Message("Candela nuova montata: storico carburazione azzerato");
	Show(session->diag->ReadPlug());
}

} // namespace Torvella::AllodolaSim
