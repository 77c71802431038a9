/*
 * Turns a fault, or the running history of a spark plug, into Italian advice that fits one
 * particular engine. Fixed tables hold the wording; placeholders in it are filled from the build,
 * and a few cases replace the table's advice when the engine's settings show that it would not
 * help. The same checks of jet, squish and advance serve both the fault reports and the plug
 * reading, so changing a tolerance moves both. The plug reading tests its signs in order of
 * precedence: too short a run, detonation, oil, and then the average mixture. Nothing is kept
 * between calls.
 */
#include "simulation/running/fault_descriptions.h"

#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/engine/fuel_mix.h"
#include "simulation/engine/squish.h"

namespace Torvella::FaultDescriptions {

namespace {

/// {jet}, {squish} and {clutch} stand for the engine's own figures.
struct FaultTexts {
	// The key by which `Describe` finds the row. The texts beside it are views of string literals,
	// so they stay valid for the whole run and the table can be built at compile time.
	FaultType fault;
	std::string_view title, symptom, cause, solution, mechanicalWhy;
};
// Rows are found by their fault, so their order is free, but of two rows for one fault only the
// first would be used. Placeholders work in `cause` and `solution` only: the other texts are
// copied as they stand, braces included. Figures written out here, such as 185 °C or 14 Nm, are
// plain text and don't follow a change of any constant.
constexpr FaultTexts Texts[] = {
	{FaultType::PistonReversed, "Grippaggio: pistone montato al contrario",
	 "Il motore si blocca appena prende giri sotto carico.",
	 "Freccia sul cielo rivolta verso l'aspirazione invece che verso lo scarico.",
	 "Smonta il gruppo termico, sostituisci pistone e fasce rigate, rimonta con la freccia verso la luce di scarico e "
	 "rimisura lo squish.",
	 "Le estremità delle fasce finiscono sulle luci: la fascia aggancia la luce e grippa."},
	{FaultType::SeegerLateral, "Seeger uscito: cilindro rigato", "Grippaggio dopo un tratto ad alti giri.",
	 "Anello Seeger dello spinotto montato con l'apertura laterale.",
	 "Sostituisci pistone, spinotto e seeger (apertura in alto o in basso); verifica la canna.",
	 "Con l'apertura di lato le forze d'inerzia lo spingono fuori dalla sede."},
	{FaultType::RingGapsMisaligned, "Fascia spezzata", "Rumore metallico e blocco del motore.",
	 "Estremità delle fasce non allineate ai grani di fermo.",
	 "Smonta il cilindro, sostituisci le fasce e posizionale sui grani.",
	 "Senza grano la fascia ruota, l'estremità entra in una luce e si spezza."},
	{FaultType::FlywheelSealReversed, "Aspira aria dal paraolio volano",
	 "Il minimo sale da solo, carburazione magra, testata calda.", "Paraolio lato volano montato con il labbro girato.",
	 "Apri il carter, sostituisci il paraolio con il labbro verso la camera di manovella.",
	 "La depressione del carter richiama aria non dosata dal carburatore."},
	{FaultType::ClutchSealReversed, "Aspira olio dal paraolio frizione",
	 "Fumo bianco/grigio denso, candela nera e bagnata, olio del cambio che cala.",
	 "Paraolio lato frizione montato con il labbro girato.",
	 "Sostituisci il paraolio lato frizione con il labbro verso la camera di manovella e rabbocca l'olio cambio.",
	 "Il carter in depressione aspira l'olio del cambio che brucia in camera di scoppio."},
	{FaultType::HeadNutsUnderTorque, "Testata sotto coppia",
	 "Poca compressione, potenza in calo, sbuffi dalla guarnizione.", "Dadi testata serrati sotto 14 Nm.",
	 "Serra a croce i 4 dadi a 14–16 Nm.", "Il piano testata non schiaccia la guarnizione: i gas soffiano fuori."},
	{FaultType::FlywheelNutUnderTorque, "Volano schiavettato",
	 "Anticipo che cambia da solo, ritorni di fiamma e scoppi allo scarico.",
	 "Dado volano sotto 45 Nm: il volano è scivolato e la chiavetta mezzaluna si è tranciata.",
	 "Sostituisci la chiavetta, pulisci i coni e serra il dado volano a 45–50 Nm; ricontrolla l'anticipo con la "
	 "stroboscopica.",
	 "La chiavetta posiziona il volano rispetto all'albero: se trancia, la scintilla arriva in un momento sbagliato."},
	{FaultType::CaseBoltsUnderTorque, "Carter sotto coppia: aspira aria", "Minimo instabile che sale, magra.",
	 "Bulloni M7 del carter sotto 13 Nm.", "Serra a croce i 10 bulloni M7 a 13–15 Nm.",
	 "I semicarter non chiudono sulla guarnizione: entra aria."},
	{FaultType::StrippedThread, "Filetto spanato", "Il bullone non tiene.",
	 "Serraggio oltre la coppia sul carter in alluminio.",
	 "Ripara il filetto con inserto filettato e serra alla coppia indicata.",
	 "L'alluminio cede prima dell'acciaio del bullone."},
	{FaultType::DryClutchDiscs, "Dischi frizione asciutti", "Frizione che strappa e slitta.",
	 "Dischi in sughero non immersi in olio SAE 30.",
	 "Smonta il pacco, immergi i dischi in sughero in olio SAE 30 e rimonta.", "Il sughero asciutto attacca e brucia."},
	{FaultType::LeanMixture, "Carburazione magra",
	 "Testata oltre 185 °C, suono secco e vuoto in apertura, candela bianca.",
	 "Getto massimo troppo piccolo per questo motore (o aria che entra da un paraolio/guarnizione).",
	 "Aumenta il getto massimo{jet} e controlla paraolio e collettore.",
	 "Poca benzina: la combustione è più calda e manca il raffreddamento interno della miscela."},
	{FaultType::RichMixture, "Carburazione grassa", "Borbotta (\"quattrotempa\"), fumo, candela nera.",
	 "Getto massimo troppo grande.", "Riduci il getto massimo{jet}.",
	 "Troppa benzina: combustione incompleta e scoppi saltati."},
	{FaultType::SquishTooLow, "Detonazione da squish troppo basso",
	 "Battito in testa, elettrodo perlinato, testata rovente.", "Squish {squish} mm, sotto il target.",
	 "Monta una guarnizione di base più spessa e rimisura lo squish col filo di stagno.",
	 "Troppa compressione e fronte di fiamma che detona prima del PMS."},
	{FaultType::SquishTooHigh, "Squish troppo alto", "Potenza in calo e combustione lenta.",
	 "Squish {squish} mm, sopra il target.", "Usa una guarnizione di base più sottile e rimisura.",
	 "Meno turbolenza e compressione: la miscela brucia peggio."},
	{FaultType::AdvanceTooHigh, "Anticipo eccessivo", "Battito in testa: rischio buco nel pistone.",
	 "Anticipo oltre il valore della bibbia (19° originale, 17–18° elaborato).",
	 "Ruota lo statore e verifica con la pistola stroboscopica.",
	 "La pressione sale mentre il pistone sta ancora salendo: detonazione."},
	{FaultType::AdvanceTooLow, "Anticipo troppo basso", "Ritorni di fiamma, scarico rovente, poca potenza.",
	 "Anticipo sotto il valore corretto.", "Porta l'anticipo al valore della bibbia con la pistola stroboscopica.",
	 "La miscela brucia ancora mentre si apre lo scarico."},
	{FaultType::WeakClutch, "Frizione che slitta", "In accelerazione i giri salgono ma la Allodolina non spinge.",
	 "Tenuta della frizione inferiore alla coppia del motore ({clutch} Nm).",
	 "Monta molla rinforzata o frizione a più dischi adatta ai CV del motore.",
	 "Le molle non premono abbastanza i dischi per trasmettere la coppia."},
	{FaultType::Overheat, "Surriscaldamento", "Testata oltre 185 °C.",
	 "Pieno carico prolungato con miscela, squish o anticipo al limite.",
	 "Arricchisci di un numero, controlla squish e anticipo, verifica la cuffia di raffreddamento.",
	 "Oltre la soglia l'olio della miscela non protegge più pistone e canna."},
	{FaultType::PistonHole, "Pistone forato", "Motore spento, compressione assente, fumo dal carter.",
	 "Detonazione prolungata (squish troppo basso o anticipo eccessivo).",
	 "Sostituisci il pistone, correggi squish e anticipo prima di riavviare.",
	 "La detonazione martella il cielo del pistone fino a forarlo."},
	{FaultType::ShiftWithoutClutch, "Cambiata senza frizione", "Colpo metallico al cambio.",
	 "Marcia inserita senza tirare la frizione o con giri non sincronizzati.",
	 "Tira la frizione e togli gas prima di cambiare.",
	 "La crociera innesta con gli ingranaggi a velocità diverse e si consuma."},
	{FaultType::ChassisFlex, "Scocca che flette",
	 "In curva la Allodolina allarga e non tiene la linea, sotto gas le ruote non sono più allineate.",
	 "Motore oltre i 20 CV senza Barra di Rinforzo Centrale: la scocca in lamiera si torce sotto coppia.",
	 "Monta la Barra di Rinforzo Centrale (Negozio → Telaio) prima che compaiano le crepe.",
	 "La scocca portante Vudazaruzo nasce per pochi CV: ogni apertura violenta la torce tra cannotto e attacco "
	 "motore."},
	{FaultType::ChassisCrack, "Crepe da fatica sul tunnel centrale",
	 "Crepe visibili vicino alla pedana, scricchiolii in frenata.",
	 "Stress ripetuto (gas spalancato, frenate, atterraggi da impennata) senza barra di rinforzo.",
	 "Banco Dima: misura il fuori-asse, salda le crepe a TIG e salda la barra di rinforzo; poi carteggiatura, fondo e "
	 "vernice.",
	 "La lamiera lavora a fatica: ogni ciclo di carico allarga la cricca finché la scocca cede."},
	{FaultType::ChassisBroken, "Scocca piegata al centro", "La Allodolina si è chiusa a metà ad alta velocità: caduta.",
	 "Telaio già criccato e caricato oltre il limite a più di 100 km/h.",
	 "Raddrizzatura sul Banco Dima fino a 0,00 mm di fuori-asse, saldature TIG e barra di rinforzo saldata.",
	 "Con le crepe la sezione resistente del tunnel si riduce: un picco di coppia o una frenata la piega."},
	{FaultType::SpeedWobble, "Sbacchettamento dell'avantreno",
	 "Il manubrio oscilla destra-sinistra sempre più forte fino alla caduta.",
	 "Oltre 115 km/h o accelerando forte in 2ª/3ª con più di 20 CV l'anteriore si alleggerisce e l'avantreno entra in "
	 "oscillazione.",
	 "Monta l'Ammortizzatore di Sterzo e aumenta i click; forcella rinforzata e barra aiutano.",
	 "L'oscillazione dello sterzo si autoalimenta quando lo smorzamento è più basso dell'energia che la velocità le "
	 "dà."},
	{FaultType::OilMixTooLean, "Miscela povera d'olio",
	 "Il motore si indurisce in pieno gas, fa un rumore metallico e si pianta sul rettilineo.",
	 "Meno dell'1,5% di olio su un motore elaborato: il velo d'olio tra pistone e cilindro si rompe e il pistone "
	 "grippa.",
	 "Miscela al 3-3,5% sui motori elaborati da 130-180 cc e in rodaggio, al 2% sui motori stradali.",
	 "Nel 2 tempi l'olio arriva solo con la benzina: a regime alto e caldo la canna resta a secco."},
	{FaultType::OilMixTooRich, "Miscela troppo ricca d'olio",
	 "Fumo bianco-azzurro denso allo scarico, candela nera e untuosa, poca ripresa.",
	 "Più del 4,5% di olio: meno benzina per litro e depositi sulla candela.",
	 "Rifai il pieno al 2% (stradale) o al 3-3,5% (elaborato/rodaggio) e cambia la candela.",
	 "L'olio in eccesso non brucia del tutto: sporca elettrodi, luci di scarico e marmitta."},
	{FaultType::DirtyIntakeWear, "Fasce e cilindro consumati dalla polvere",
	 "Meno compressione e meno potenza col passare dei chilometri.",
	 "Tromboncino aperto senza rete su strade sporche: la polvere aspirata fa da abrasivo.",
	 "Monta un filtro in spugna per l'uso su strada; quando l'usura è alta rifai il gruppo termico.",
	 "La sabbia fine si incastra tra fasce e canna e asporta materiale a ogni corsa."},
};

/// By how much the table's jet must grow in area: too large a throat runs lean on it.
float JetGrowth(const EngineBuild& build) {
	// The air-fuel ratio at which the jet counts as right. An engine that gets 14.3 needs 14.3 /
	// 13 = 1.1 times the jet area; one that gets exactly 13 needs no change.
	constexpr float RightAfr = 13;
	return DynoMathSolver::Afr(build, 1) / RightAfr;
}

/// The right main jet for this engine, in brackets; empty when there is no telling.
std::string JetHint(const EngineBuild& build) {
	const float table = AllodolaBuildFactory::JetNeeded(AllodolaSimDatabase::Load().get(), build);
	// Growth is in area but a jet's number goes by its diameter, hence the square root: a table
	// jet of 100 with a growth of 1.1 becomes 100 * 1.049, shown as 105. Multiplying by the growth
	// itself would advise 110, which is too rich.
	const float jet = table * std::sqrt(JetGrowth(build));
	if (jet <= 0) return "";
	// The leading space belongs to the hint, because the texts write `massimo{jet}` without one.
	// So the sentence reads well with the hint and also when it is empty.
	return " (getto corretto per questo motore: circa " + std::to_string(Engine::RoundToInt(jet)) + ")";
}

/// What helps a lean engine that has the right main jet, or a larger one.
constexpr std::string_view CheckSeals = "Controlla paraolio e collettore.";

// Replaces the placeholders in one text with this engine's figures. A placeholder that has no
// replacement here would reach the player as it is written.
std::string FillIn(std::string_view text, const EngineBuild& build) {
	std::string filled(text);
	// Most texts have no placeholder and leave here. Past this point the jet is worked out even if
	// the text asks only for the squish, since the arguments of `Replace` are evaluated first;
	// that includes a call to load the database.
	if (!Engine::Contains(text, "{")) return filled;
	filled = Engine::Replace(filled, "{squish}", Engine::Number(build.squishMm, "0.00"));
	filled = Engine::Replace(filled, "{clutch}", Engine::Number(build.clutchCapacityNm, "0"));
	return Engine::Replace(filled, "{jet}", JetHint(build));
}

/// The highest at the revs where the engine pulls: the piston suffers wherever the curve is too high.
float HighestAdvance(const EngineBuild& build) {
	// With the peak at 6000 rpm the scan starts at 3600 and goes on in steps of 50 up to the
	// redline. A larger step is cheaper but may miss a narrow hump in the curve.
	constexpr float PullsFrom = 0.6f, Step = 50; // of the peak's revs; rpm
	// Starting from the value at the peak makes sure that the peak counts even if the steps pass
	// beside it, and gives an answer when the redline lies below the start of the scan.
	float highest = build.Advance(build.peakRpm);
	for (float rpm = PullsFrom * build.peakRpm; rpm <= build.redlineRpm; rpm += Step)
		highest = std::max(highest, build.Advance(rpm));
	return highest;
}

} // namespace

// Compares the fitted jet with the growth in area, without the square root that `JetHint` takes,
// so `jetRatio` has to be on the area scale. `build.owned` must not be null here. `Describe` and
// `ReadPlug` ask this only once they know that the mixture is lean.
bool JetIsLargeEnough(const EngineBuild& build) {
	// Allows for 3% too little: with a growth of 1.1 the ratio must exceed 1.067, so 1.07 is large
	// enough and 1.06 is not. Without this margin, a jet rounded down to a whole number would be
	// blamed for a leak.
	constexpr float Right = 0.97f; // 1, but jets come in whole numbers
	return build.owned->jetRatio > Right * JetGrowth(build);
}
// Judges the worst point of the pulling range and not just the peak. With a maximum of 18°, a
// highest advance of 19.5° is still tolerated, as the difference must be more than 1.5°; 19.6° is
// too high.
bool AdvanceTooHigh(const EngineBuild& build) {
	const float highest = AllodolaBuildFactory::Targets(build.engine.get()).advanceMax;
	return HighestAdvance(build) - highest > AdvanceToleranceDeg;
}
// Measures how far the squish falls short of the minimum, so a squish above it gives a negative
// number and passes. With a minimum of 1.20 mm, 1.17 is within the tolerance and 1.10 is too low.
bool SquishTooLow(const EngineBuild& build) {
	return AllodolaBuildFactory::Targets(build.engine.get()).squishMin - build.squishMm > SquishToleranceMm;
}
// Tells whether the engine's own settings explain a detonation. If not, `Describe` and `ReadPlug`
// look for the cause elsewhere, such as a slipped flywheel.
static bool SetToDetonate(const EngineBuild& build) { return SquishTooLow(build) || AdvanceTooHigh(build); }

// Copies the table's texts into a fresh report and then adapts those that depend on the state of
// the engine. The special cases come after the copy because they overwrite parts of it.
DiagnosisPtr Describe(FaultType fault, const EngineBuild& build) {
	const auto report = std::make_shared<DiagnosisReport>();
	// The report keeps the fault it was asked about, even where it borrows another's texts: a
	// sheared key stays `KeySheared` although it reads like the loose flywheel nut.
	report->fault = fault;
	// A flywheel that was not tightened shears its key: one story.
	const FaultType told = fault == FaultType::KeySheared ? FaultType::FlywheelNutUnderTorque : fault;
	const auto texts = std::ranges::find(Texts, told, &FaultTexts::fault);
	// Faults without a row end here with a title and no other text. Only `Seizure` has a title of
	// its own; any other reads "None", so a new fault needs a row in `Texts` to be explained.
	if (texts == std::end(Texts)) {
		report->title = fault == FaultType::Seizure ? "Seizure" : "None";
		return report;
	}
	report->title = texts->title;
	report->symptom = texts->symptom;
	report->cause = FillIn(texts->cause, build);
	// The fault is tested first, so the jet is looked at for a lean mixture only. If the jet is
	// already large enough, the solution drops the advice to enlarge it and keeps just the seals
	// and the manifold; the cause stays, since it names both possibilities.
	const bool leaks = fault == FaultType::LeanMixture && JetIsLargeEnough(build);
	report->solution = leaks ? std::string(CheckSeals) : FillIn(texts->solution, build);
	report->mechanicalWhy = texts->mechanicalWhy;
	// The table blames squish or advance for the hole. When both are within tolerance that would
	// send the player to settings that are right, so cause and solution are replaced, while title,
	// symptom and explanation still hold.
	if (fault == FaultType::PistonHole && !SetToDetonate(build)) { // it was told what else is wrong
		report->cause = "Detonazione prolungata: testata rovente o volano scivolato.";
		report->solution = "Sostituisci il pistone e, prima di riavviare, correggi il guasto del report precedente.";
	}
	return report;
}

// Names one culprit at a time, squish before advance. If both are wrong, the advance shows up once
// the squish has been corrected. `ReadPlug` ranks them the other way round when it picks its
// fault.
std::string WhatHolesThePiston(const EngineBuild& build) {
	const AllodolaBuildFactory::TuningTargets targets = AllodolaBuildFactory::Targets(build.engine.get());
	// The text quotes the bare minimum, without the tolerance that the check allows, so the player
	// aims at the target and not at the edge of what the engine survives.
	if (SquishTooLow(build))
		return "Così il pistone si fora: squish " + Engine::Number(build.squishMm, "0.00") + " mm, minimo " +
			   Engine::Number(targets.squishMin, "0.0#") + ". Nel dettaglio del Maestro: «Guarn. +»";
	// Shows the highest advance in the pulling range, the same figure the check used. The advance
	// at the peak could lie below the maximum and make the message contradict itself.
	if (AdvanceTooHigh(build))
		return "Così il pistone si fora: anticipo " + Engine::Number(HighestAdvance(build), "0.#") + "°, massimo " +
			   Engine::Number(targets.advanceMax, "0.#") + "°. Al banco prova: «Antic. −»";
	return "";
}

/// What the plug shows of the mixture, from rich to lean; beyond the last row it is `White`.
struct MixtureRow {
	// The rows must stay in ascending order of this limit, as the first one that fits is taken.
	// Each row therefore begins where the one before it ends.
	float below; // air-fuel ratio, the limit itself included where `inclusive`
	// Decides who owns the limit itself: exactly 12.4 is no longer dark brown but hazelnut, while
	// exactly 13.2 is still hazelnut and not light grey.
	bool inclusive;
	PlugColor color;
	Colour rgb;
	// Only `advice` may hold a placeholder; the other two are shown unchanged.
	std::string_view electrode, verdict, advice;
	// `None` for the two middle colours, which are fit to drive with even where the advice
	// suggests a finer jet.
	FaultType fault;
};
// clang-format off
static constexpr MixtureRow MixtureRows[] = {
	{11.5f, false, PlugColor::BlackWet,  {0.09f, 0.08f, 0.07f}, "Nero, fuligginoso e bagnato", "GRASSA",             "Riduci il getto massimo{jet}.", FaultType::RichMixture},
	{12.4f, false, PlugColor::DarkBrown, {0.36f, 0.24f, 0.14f}, "Marrone scuro",               "LEGGERMENTE GRASSA", "Va bene per sicurezza; per la massima potenza scendi di un numero di getto.", FaultType::None},
	{13.2f, true,  PlugColor::Hazelnut,  {0.62f, 0.45f, 0.27f}, "Nocciola / marrone chiaro",   "PERFETTA",           "Carburazione corretta: non toccare il getto.", FaultType::None},
	{14.5f, true,  PlugColor::LightGrey, {0.76f, 0.76f, 0.73f}, "Grigio chiaro",               "MAGRA",              "Aumenta il getto massimo{jet}.", FaultType::LeanMixture},
};
// Stands apart from the table because it has no upper limit: its `below` is never compared. In the
// table, a limit of 0 would match no lean mixture at all.
static constexpr MixtureRow White =
	{0,     false, PlugColor::White,     {0.93f, 0.93f, 0.91f}, "Bianco",                      "MOLTO MAGRA – PERICOLO GRIPPAGGIO", "Aumenta subito il getto massimo{jet} e controlla che non entri aria.", FaultType::LeanMixture};
// clang-format on

SparkPlugReading ReadPlug(const AllodolaVehicleState* state, const EngineBuild& build) {
	// The checks run from left to right, so neither pointer is followed while null. A plug that
	// has run for less than 2 counts as new, and the reading keeps `None` as its fault.
	if (!state || !state->plug || state->plug->runTime < 2)
		return {PlugColor::NotRead,
				{0.55f, 0.55f, 0.55f},
				"Candela pulita",
				"Nessun dato",
				"Fai un lancio al banco prova o una gara, poi svita la candela.",
				0};

	const SparkPlugHistory& plug = *state->plug;
	// The average over the time under load: an `afrWeighted` of 195 over a `loadTime` of 15 gives
	// 13. With hardly any load the result is 0, which avoids dividing by nearly nothing and serves
	// below as the mark for "never under load".
	const float afr = plug.loadTime > 0.01f ? plug.afrWeighted / plug.loadTime : 0;
	// Builds each reading below, so that all of them carry the same average and have their
	// placeholders filled. It copies the views into strings of its own, which is why a caller may
	// pass a text put together on the spot.
	const auto reading = [&](FaultType fault, PlugColor color, Colour rgb, std::string_view electrode,
							 std::string_view verdict, std::string_view advice) {
		return SparkPlugReading{color, rgb,  std::string(electrode), std::string(verdict), FillIn(advice, build),
								afr,   fault};
	};
	// 13.2 also stands as a number in the clutch seal check and as the limit of the hazelnut row.
	// All three must change together, or a plug could look perfect and be treated as lean.
	constexpr float PerfectAfr = 13.2f, LeakAfr = 0.3f; // the least by which a leak makes the mixture leaner
	const bool wronglySet = SetToDetonate(build);
	// With squish and advance in order and a lean average, the detonation is taken as a result of
	// the mixture. The reading then passes over the fused electrode and goes on to the checks that
	// follow.
	const bool onlyHot = !wronglySet && afr > PerfectAfr; // a lean mixture detonates too: that one is to be cured
	// Wrong settings win over a lean mixture. The fault names the advance first if both are off,
	// though the advice mentions both; with neither off, what remains is the sheared key.
	if (plug.detonationTime > 1.5f && !onlyHot)
		return reading(AdvanceTooHigh(build) ? FaultType::AdvanceTooHigh
					   : wronglySet          ? FaultType::SquishTooLow
											 : FaultType::KeySheared,
					   PlugColor::Fused, {0.86f, 0.82f, 0.74f}, "Elettrodo fuso / perlinato", "DETONAZIONE",
					   wronglySet ? "Squish troppo basso o anticipo eccessivo: aumenta lo spessore della guarnizione "
									"di base o riduci l'anticipo."
								  : "Squish e anticipo sono giusti: controlla chiavetta e dado del volano.");
	// Comes before the gearbox oil and the mixture, since the oily deposits would hide the colour
	// that either of them leaves. It holds at any average, lean ones too.
	if (plug.oilRichTime > 3)
		return reading(FaultType::OilMixTooRich, PlugColor::BlackWet, {0.06f, 0.05f, 0.04f},
					   "Nera, untuosa, con depositi d'olio", "MISCELA TROPPO RICCA D'OLIO",
					   std::string("Rifai il pieno al ") + (FuelMixSystem::Tuned(&build) ? "3-3,5%" : "2%") +
						   " e cambia la candela: oltre il 4,5% fuma, imbratta e perde potenza.");
	// A lean average goes on to the mixture rows instead. An average of 0 passes this test, so oil
	// from the gearbox is reported even if the engine has only idled.
	if (plug.oilTime > 3 && afr <= 13.2f)
		return reading(FaultType::ClutchSealReversed, PlugColor::BlackWet, {0.07f, 0.06f, 0.05f},
					   "Nero, fuligginoso e bagnato d'olio", "PARAOLIO LATO FRIZIONE",
					   "Il carter aspira olio del cambio: sostituisci il paraolio lato frizione.");

	const auto mixture = [&](const MixtureRow& row) {
		// A leak needs all three: a lean average, clearly leaner than the build alone explains,
		// and a jet that is large enough. If the build gives 13.1 and the plug averaged 14.0, the
		// gap of 0.9 exceeds 0.3 and points to air from outside. At 13.3 against 13.1 the gap is
		// too small, and the row's own jet advice stands.
		const bool leaks = afr > PerfectAfr && afr > build.Afr() + LeakAfr && JetIsLargeEnough(build);
		// Colour and verdict still come from the row, because the plug looks lean whatever the
		// reason. Only the fault and the advice change, so that nobody is sent to fit a larger
		// jet.
		return reading(leaks ? FaultType::None : row.fault, row.color, row.rgb, row.electrode, row.verdict,
					   leaks ? CheckSeals : row.advice);
	};
	// Must come before the search: 0 lies below 11.5, so the first row would otherwise report a
	// rich mixture and advise a smaller jet to an engine that has only idled. The exact comparison
	// works because 0 is assigned as such above.
	if (afr == 0) { // never under load
		const MixtureRow& black = MixtureRows[0];
		return reading(
			FaultType::None, black.color, black.rgb, black.electrode, black.verdict,
			"Finora ha girato solo al minimo: fai un lancio al banco prova o una gara, poi svita la candela.");
	}
	// Takes the first limit that the average doesn't pass: 13.0 fails 11.5 and 12.4 and stops at
	// 13.2, hazelnut. An average of 14.6 passes every row and falls through to `White`.
	for (const MixtureRow& row : MixtureRows)
		if (afr < row.below || (row.inclusive && afr == row.below)) return mixture(row);
	return mixture(White);
}

} // namespace Torvella::FaultDescriptions
