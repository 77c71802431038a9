#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "data/career/workshop_state.h"

/// Stands before every start of a race. A scooter that is broken or not whole starts in none. One without the master's
/// certificate may not enter an official one: the player reads why, and may ride freely instead.
namespace Torvella::AllodolaSim::HomologationGate {

inline constexpr std::string_view FreeDriveRace = "race_testtune";

// The rule, as the player reads it.
inline constexpr std::string_view Rule =
	"Le Gare Ufficiali richiedono il Certificato di Omologazione del Maestro Meccanico. Lo ottieni al Banco Prova se "
	"le luci del motore sono fresate 100% a mano libera (anche seguendo i consigli del Maestro): la Dima serve per "
	"imparare e fare pratica, ma non rilascia il certificato.";
inline constexpr std::string_view JigWarning =
	"REGOLA DI OMOLOGAZIONE: La Dima serve per imparare e fare pratica, ma NON rilascia il Certificato di Omologazione "
	"del Maestro Meccanico. Con questo motore potrai girare SOLO in Pista / Guida Libera. Per partecipare alle Gare "
	"Ufficiali devi fresare 100% a mano libera (anche seguendo i consigli del Maestro)!";

/// What must be repaired before the scooter goes anywhere, in Italian; empty = nothing.
std::string ToRepair(const SaveData& career, const OwnedVehicle& scooter, const AllodolaVehicleState& state);

/// True when the caller may start the race now. Otherwise the refusal stands on screen; where a free ride is allowed,
/// `start` is called with it should the player choose it.
bool Check(const std::string& raceId, const std::function<void(const std::string& raceId)>& start);

/// The refusal, in place of one that is still open. `freeDrive` may be empty.
void Show(const std::string& raceName, const std::string& why, std::function<void()> freeDrive);
void Close();

} // namespace Torvella::AllodolaSim::HomologationGate
