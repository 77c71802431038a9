/*
 * Lets the player match the main jet to the air filter and set the share of oil in the fuel. The
 * buttons write to the session, and OnFrame reads jet, filter, build and oil back from it to
 * rewrite the texts, the button states and the level in the cup, so a click needs no refresh of
 * its own. The buttons go through SessionAtRest and do nothing when it yields no session, while
 * the display uses the current one.
 */
#include "workshop_drawers/departments/intake_department.h"

#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/fuel_mix.h"
#include "simulation/engine/intake_rules.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using AllodolaUI::Label;
using AllodolaUI::Num;

// Between the two the jet counts as right: for a need of 80, jet 76 is lean (0.95), 77 to 84 are
// right and 85 is rich (1.0625).
static constexpr float LeanBelow = 0.96f, RichAbove = 1.06f; // of the jet that is right
static constexpr float DirtyFrom = 0.3f;                     // wear, % a minute
static constexpr float FullCup = 5;                          // % of oil
// Five litres are 5000 ml, so one percent is 50 ml; a mix of 2.5% reads as 125 ml.
static constexpr float MlPerPercent = 50;                    // in five litres of petrol

/// The jet that suits the engine; 0 = nobody knows it for this carburettor.
static float JetNeeded(const WorkshopSession& session) {
	return AllodolaBuildFactory::JetNeeded(session.db.get(), *session.build);
}

// What the buttons do

static void ChangeJet(int step) {
	if (const SessionPtr session = SessionAtRest()) session->SetJet(session->CurrentJet() + step);
}

static void FitRightJet() {
	// Without a session the need stays 0, so the test below also keeps a null session from being
	// used. An unknown jet gives 0 too and changes nothing.
	const SessionPtr session = SessionAtRest();
	const float need = session ? JetNeeded(*session) : 0;
	if (need > 0) session->SetJet(RoundToInt(need));
}

static void Oil(float percent) {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	// Starts from what the tank holds now, so repeated clicks add up.
	session->SetOil(session->state->fuelOilPct + percent);
	session->Sfx(SoundCues::Clink);
}

// Building

/// Returns the level in it.
static Image& AddMeasuringCup(Node& pane) {
	Label(pane, "MisurinoTitolo", "Misurino graduato (1-5%)", 18, {0.03f, 0.54f, 0.97f, 0.59f});
	Node& cup = AllodolaUI::Panel(pane, "Misurino", {0.03f, 0.22f, 0.15f, 0.53f}, {0.85f, 0.85f, 0.8f, 0.25f}).node();
	Image& level = AllodolaUI::Panel(cup, "Livello", {}, AllodolaUI::Green);
	level.SetSprite(AllodolaUI::WhiteSprite());
	level.SetFill(Image::Fill::Vertical, 0);
	for (int percent = 1; percent <= int(FullCup); ++percent) {
		const std::string number = std::to_string(percent);
		// The mark stands at the same share of the cup that OnFrame fills: 3% is at 0.6, and oil
		// at 3% fills 0.6. A change of FullCup moves both together.
		const float y = float(percent) / FullCup;
		Label(cup, "Tacca" + number, "— " + number + "%", 18, {1.05f, y - 0.07f, 2.6f, y + 0.04f});
	}
	return level;
}

IntakeDepartment& IntakeDepartment::Build(Node& pane) {
	IntakeDepartment& intake = pane.Add<IntakeDepartment>();
	const auto button = [&](const char* name, const char* caption, Area at, auto action) {
		Button& made = AllodolaUI::Button(pane, name, caption, at);
		made.clicked.Add(action);
		return &made;
	};
	using enum TextAnchor;
	intake.intakeText = &Label(pane, "Filtro", "", 19, {0.03f, 0.68f, 0.97f, 0.99f}, UpperLeft);
	intake.jetMinus = button("GettoMeno", "Getto −1", {0.015f, 0.6f, 0.32f, 0.67f}, [] { ChangeJet(-1); });
	intake.jetPlus = button("GettoPiu", "Getto +1", {0.335f, 0.6f, 0.64f, 0.67f}, [] { ChangeJet(+1); });
	intake.jetRight = button("GettoGiusto", "Getto giusto", {0.655f, 0.6f, 0.985f, 0.67f}, FitRightJet);
	intake.mixFill = &AddMeasuringCup(pane);
	intake.mixText = &Label(pane, "Miscela", "", 19, {0.36f, 0.36f, 0.97f, 0.53f}, UpperLeft);
	button("OlioMeno", "Olio −0,5%", {0.36f, 0.27f, 0.66f, 0.345f}, [] { Oil(-FuelMixSystem::Step); });
	button("OlioPiu", "Olio +0,5%", {0.675f, 0.27f, 0.985f, 0.345f}, [] { Oil(+FuelMixSystem::Step); });
	intake.mixAdvice = &Label(pane, "Consiglio", "", 18, {0.03f, 0.01f, 0.97f, 0.2f}, UpperLeft);
	return intake;
}

// Every frame

static std::string JetVerdict(int jet, float need) {
	// Nothing to compare with, and this keeps the division below from dividing by zero.
	if (need <= 0) return "";
	const float share = float(jet) / need;
	if (share < LeanBelow) return "<color=#FF5A4A>MAGRA: sul rettilineo scalda e grippa</color>";
	if (share > RichAbove) return "<color=#FFD24A>GRASSA: meno potenza, candela scura</color>";
	return "<color=#7CFF8A>carburazione giusta</color>";
}

// Too little oil is tested first, as for the colour of the cup, so that text and colour agree. The
// result is empty when the mix is fine.
static std::string MixWarning(const EngineBuild* build, float oil) {
	if (oil < FuelMixSystem::LowThreshold(build))
		return "\n<color=#FF5A4A>Troppo poco olio per questo motore: attrito, surriscaldamento e grippaggio sicuro sul "
			   "rettilineo.</color>";
	if (FuelMixSystem::Smoky(oil))
		return "\n<color=#FFD24A>Troppo olio: fumo denso, candela imbrattata e meno potenza.</color>";
	return "";
}

void IntakeDepartment::OnFrame() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return;

	const IntakeAndAirFilterSystem::Spec& filter =
		IntakeAndAirFilterSystem::Installed(*session->save, session->vehicle.get());
	const int jet = session->CurrentJet();
	const float need = JetNeeded(*session);
	// The step buttons need both a reference and a jet in place. The button for the right jet
	// needs just the reference, and goes away once the rounded value is fitted.
	const bool known = need > 0 && jet > 0;
	// With no reference this reads "0", but then neither the text nor a visible button shows it.
	const std::string right = std::to_string(RoundToInt(need));
	std::string text = "Filtro: " + std::string(filter.name) + "\n";
	text += known
				? "Getto massimo nel carburatore: " + std::to_string(jet) + "   ·   giusto con questo filtro: " + right
				: "Carburatore senza getto di riferimento nel catalogo: la taratura del getto non è disponibile";
	text += "\n" + JetVerdict(jet, need);
	if (filter.dirtWearPerMin > DirtyFrom)
		text += "\n<color=#FFD24A>Tromboncino senza rete: usura fasce/cilindro " +
				Num(session->state->ringWear, "0.0") + "%</color>";
	intakeText->SetText(text);
	jetMinus->node().SetActive(known);
	jetPlus->node().SetActive(known);
	jetRight->node().SetActive(need > 0 && jet != RoundToInt(need));
	AllodolaUI::SetText(jetRight, "Getto giusto (" + right + ")");

	const EngineBuild* build = session->build.get();
	const float oil = session->state->fuelOilPct;
	mixText->SetText("Miscela nel serbatoio: " + Num(oil, "0.0") + "% di olio 2T sintetico\nMisurino: " +
					 std::to_string(RoundToInt(oil * MlPerPercent)) + " ml di olio ogni 5 litri di benzina");
	mixFill->SetFillAmount(oil / FullCup);
	mixFill->SetColour(oil < FuelMixSystem::LowThreshold(build) ? AllodolaUI::Red
					   : FuelMixSystem::Smoky(oil)              ? AllodolaUI::Yellow
																: AllodolaUI::Green);
	mixAdvice->SetText(FuelMixSystem::Advice(build) + MixWarning(build, oil));
}

} // namespace Torvella::AllodolaSim
