/*
 * Hides the swap of one scene for another behind a full-screen cover. A request saves the career,
 * then runs a routine that shows the cover, loads in the background, lets the new scene in and
 * uncovers once no shaders are being made. The cover node's active flag is the state shared by all
 * of this: while it is set, no second change starts. The manager is made on first use and has to
 * outlive the scene that asked for it.
 */
#include "ui_input/transitions/scene_transition.h"

#include "data/career/save_slots.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "ui_input/input/layer.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float LeastShownS = 1.2f; // long enough to read the tip's beginning

// clang-format off
static constexpr const char* Tips[] = {
	"Dalla scatola filtro a un filtro aperto alza il getto massimo di 8-12 punti: se no la Allodolina smagrisce e grippa.",
	"Miscela al 2% per la strada, al 3-3,5% sui motori elaborati da 130-180 cc e in rodaggio.",
	"Testata: 14-16 Nm, a croce e in due passate. Sotto coppia perde compressione.",
	"Dado del volano e pignone della primaria: 45-50 Nm. Chiusura carter: 13-15 Nm.",
	"Con 144 cc o più di 20 CV monta Barra di Rinforzo Centrale e Ammortizzatore di Sterzo prima di correre.",
	"Candela color nocciola = carburazione giusta. Grigio chiaro o bianca = magra: alza il getto.",
	"Oltre i 185 °C di testata il pistone rischia il grippaggio: fermati e lascia raffreddare.",
	"Elettrodo perlinato = detonazione: squish troppo basso o anticipo eccessivo.",
	"Freccia del pistone verso lo scarico e aperture delle fasce sui grani: se no grippa subito.",
	"Dopo le saldature sulla dima carteggia e dai il fondo antiruggine prima di verniciare.",
	"Il tromboncino senza rete dà CV agli alti ma su strada sporca consuma fasce e cilindro.",
	"Se lasci la frizione prima del VIA è falsa partenza: un secondo di penalità.",
};
// clang-format on

static Handle<SceneTransitionManager> inst;

// Cover uses the handles set in OnCreate as soon as this returns, so OnCreate must have run by
// then. Without KeepAcrossScenes the cover would go away with the old scene, in the middle of a
// change.
SceneTransitionManager& SceneTransitionManager::I() {
	if (!inst) {
		Node& node = UiTransform::Create("TransizioniScena", nullptr).node();
		node.KeepAcrossScenes();
		inst = node.Add<SceneTransitionManager>();
	}
	return *inst;
}

void SceneTransitionManager::OnCreate() {
	constexpr int AboveAll = 1000;
	AllodolaUI::EnsureCanvas(node(), AboveAll);
	Node& ground = AllodolaUI::Panel(node(), "Sfondo", {0, 0, 1, 1}, {0.03f, 0.03f, 0.04f, 0.97f}).node();
	titleText = AllodolaUI::Label(ground, "Titolo", "Caricamento…", 34, {0.08f, 0.62f, 0.92f, 0.74f},
								  TextAnchor::MiddleLeft, FontStyle::Bold);
	titleText->SetColour(AllodolaUI::Accent);
	AllodolaUI::Label(ground, "Maestro", "IL MAESTRO MECCANICO DICE:", 20, {0.08f, 0.52f, 0.92f, 0.58f},
					  TextAnchor::MiddleLeft, FontStyle::Bold);
	tipText = AllodolaUI::Label(ground, "Consiglio", "", 26, {0.08f, 0.34f, 0.92f, 0.52f}, TextAnchor::UpperLeft);
	Node& track = AllodolaUI::Panel(ground, "Barra", {0.08f, 0.22f, 0.92f, 0.25f}, {1, 1, 1, 0.08f}).node();
	bar = AllodolaUI::Panel(track, "Avanzamento", {0, 0, 1, 1}, AllodolaUI::Accent);
	bar->SetSprite(AllodolaUI::WhiteSprite());
	bar->SetFill(Image::Fill::Horizontal, 0);
	ground.Add<Layer>();
	// Hidden at rest, because Busy reads this very flag: a cover left active would make Load drop
	// its changes.
	ground.SetActive(false);
	cover = ground;
}

bool SceneTransitionManager::SceneAvailable(std::string_view scene) { return Scenes::IsInBuild(scene); }
// Tests the handle first, so that asking does not create the manager.
bool SceneTransitionManager::Busy() { return inst && inst->cover->ActiveSelf(); }

// A scene missing from the build returns before the save. A request during a change still saves,
// but starts no second routine.
void SceneTransitionManager::Load(const std::string& scene, const std::string& reason) {
	if (!SceneAvailable(scene)) return Log::Warning("[Transizioni] scena non inclusa nella build: " + scene);
	SaveGameSystem::Save(false, reason); // one that fails is logged and holds up nobody
	if (!Busy()) I().Run(I().Change(scene));
}

// Runs only the last part of a change: no save and no load. Busy holds here too, so a Load in this
// time changes no scene.
void SceneTransitionManager::CoverFirst() {
	I().Cover(Scenes::ActiveName());
	I().Run(I().UncoverWhenDrawn());
}

void SceneTransitionManager::Cover(const std::string& scene) {
	cover->SetActive(true);
	titleText->SetText(scene == "StreetRace_TestTrack"       ? "Si va in strada…"
					   : scene == "Garage_Allodola_Workshop" ? "In officina…"
															 : "Caricamento…");
	tipText->SetText(Tips[Random::Shared().Next(std::size(Tips))]);
	bar->SetFillAmount(0);
}

// Takes the name by value, since the routine goes on after the caller's string may be gone.
Routine SceneTransitionManager::Change(std::string scene) {
	Cover(scene);
	// Gives the cover a frame to appear before loading begins.
	co_await NextFrame();
	const std::shared_ptr<Scenes::Loading> loading = Scenes::LoadAsync(scene);
	constexpr float Loaded = 0.9f; // where progress waits for the scene to be let in
	// Goes on until the scene is ready and the tip has had its time, whichever is later. The bar
	// follows the slower: progress 0.45 gives 0.5, 0.9 s gives 0.75, so it shows 0.5. Unscaled
	// time keeps it moving while the game's clock is slowed or stopped. With no loading object the
	// loop is skipped and the cover simply comes off.
	for (float shown = 0; loading && (loading->progress < Loaded || shown < LeastShownS);) {
		shown += Clock::UnscaledFrameTime();
		bar->SetFillAmount(Clamp01(std::min(loading->progress / Loaded, shown / LeastShownS)));
		co_await NextFrame();
	}
	bar->SetFillAmount(1);
	if (loading) loading->Activate();
	while (loading && !loading->done) co_await NextFrame();
	co_await UncoverWhenDrawn();
}

Routine SceneTransitionManager::UncoverWhenDrawn() {
	// The new scene needs a frame to ask for its shaders; checked at once, there might be none in
	// the making yet.
	co_await NextFrame();
	while (Graphics::MakesShaders()) co_await NextFrame();
	cover->SetActive(false);
}

} // namespace Torvella::AllodolaSim
