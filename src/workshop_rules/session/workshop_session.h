#pragma once

#include <set>

#include "data/career/workshop_state.h"
#include "data/rules/rule_database.h"
#include "simulation/engine/engine_curve.h"
#include "workshop_rules/session/assembly_rules.h"

namespace Torvella {
class EngineDiagnosticsAndFailureSystem;
}

namespace Torvella::AllodolaSim {

class DynoRunSimulator;

/// What is heard at the bench; the workshop's screen plays it.
namespace SoundCues {
inline constexpr const char* Ratchet = "ratchet";
inline constexpr const char* Click = "click";
inline constexpr const char* Mount = "mount";
inline constexpr const char* Clink = "clink";
inline constexpr const char* Clunk = "clunk";
inline constexpr const char* DremelOn = "dremel_on";
inline constexpr const char* DremelOff = "dremel_off";
inline constexpr const char* Kickback = "kickback";
} // namespace SoundCues

/// Work on the player's scooter: the one place where parts go on and come off, are machined and set up. After every
/// change the engine is worked out anew and everybody is told. What it remembers lives in the career and the workshop
/// state; the session itself stores nothing.
class WorkshopSession {
public:
	/// Opens it on the player's scooter and makes it the current one.
	static std::shared_ptr<WorkshopSession> Open();
	static std::shared_ptr<WorkshopSession> Current(); // null when the live career is another one since
	static void SetCurrent(std::shared_ptr<WorkshopSession> session);
	WorkshopSession();
	~WorkshopSession();

	// What it works on; owned by the save store and the database.
	DatabasePtr db;
	SavePtr save;
	OwnedVehiclePtr vehicle;
	StatePtr state;
	BlueprintPtr blueprint;
	GaragePtr garage;
	bool persist = true; // do operations save?

	// Worked out by `Rebuild`, each time anew.
	BuildPtr build;
	CurvePtr curve;
	std::shared_ptr<EngineDiagnosticsAndFailureSystem> diag;
	std::shared_ptr<DynoRunSimulator> dyno;

	// Listeners run inside the operation that raises the event.
	Event<> OnChanged;
	Event<const DiagnosisPtr&> OnReport;
	Event<const std::string&> OnMessage; // an Italian sentence for the player
	Event<const std::string&> OnSfx;     // one of `SoundCues`

	void Rebuild();
	void Retuned(); // the engine runs otherwise now: the plug forgets how it ran, then `Rebuild`
	void Changed() { OnChanged(); }
	void Message(const std::string& text) { OnMessage(text); }
	void Sfx(const std::string& cue) { OnSfx(cue); }
	void Save();    // with the head's present temperature
	void Persist(); // when `persist` is on

	// Questions.
	PartPtr Cylinder() const;
	LevelPtr CurrentLevel() const;
	float CompressionRatio() const;
	int CurrentJet() const;
	float PrimaryRatio(std::string* label = nullptr) const;
	float GearOverallRatio(int gear) const;
	std::optional<std::string> InstalledName(PartCategory category) const;
	void ApplyInstalledNames();

	// Nodes on and off.
	InstallResult Install(const PartNode& node, float torqueNm, bool orientationOk);
	bool CanInstall(const PartNode& node, std::string& reason) const;
	bool Remove(const PartNode& node, std::string& reason);
	NodePtr CurrentStep(int phase) const; // what to work on next; null = the phase is complete
	NodePtr PendingMachiningNode(int phase, const PartNode* next) const;
	bool InReplacement(const PartNode& node) const;

	// Replacing a component: what stands before it comes off, then the new part is there.
	int StartReplacement(const std::string& label, const std::vector<std::string>& targets, const std::string& partId,
						 const std::string& itemUid = ""); // how many nodes must come off
	int StartProject(const std::string& label, const std::vector<PartPtr>& parts,
					 const std::vector<std::string>& itemUids); // -1 = refused
	NodePtr NextReplacementRemoval() const;
	std::vector<NodePtr> RemovalPlan(const PartNode& node) const; // all that comes off until it does, in that order
	void FinishReplacement();
	void CancelReplacement();
	int ResolveWithMaestro(const DiagnosisReport& report, std::string& hint);
	bool ReplacementActive() const { return !state->assembly->replaceLabel.empty(); }
	const std::string& ReplacementLabel() const { return state->assembly->replaceLabel; }
	std::string FinishFirst() const { return "Finisci prima la sostituzione in corso: " + ReplacementLabel(); }
	int ReplacementTotal() const { return int(state->assembly->replacePlan.size()); }
	int ReplacementLeft() const;
	std::set<std::string> ActiveVariants() const; // of the engine modules

	// Setting up.
	void SetJet(int size);
	void SetAdvance(float degrees);
	void SetOil(float percent);
	void SetGasket(const std::string& partId);
	float MeasureSquishNow(); // mm
	void ApplyLevelPreset(const ElaborationLevel& level);
	void RepairThermalGroup(); // or whatever else broke

	// Machining, at the bench or sent out ("Manda in Rettifica").
	void DoMachining(const std::string& machiningId);
	std::vector<std::string> PendingRettifica(std::vector<std::string>& quotes, int& total) const;
	std::vector<std::string> PendingRettificaFor(const PartData* cylinder, const PartData* crank,
												 const PartData* carter, bool newCarter,
												 std::vector<std::string>& quotes, int& total) const;
	std::vector<std::string> PendingRettificaFor(const PartData* cylinder, const PartData* crank,
												 std::vector<std::string>& quotes, int& total) const;
	bool DoRettifica(const std::vector<std::string>& ids, const std::vector<std::string>& quotes, int total,
					 const PartData* cylinder, const PartData* crank);
	bool SendToRettifica();
	bool SendToRettificaFor(const PartData* cylinder, const PartData* crank);

	/// The nodes' names before installed parts changed them, for the whole process.
	static std::map<std::string, std::string>& StockNames();

private:
	bool SwapProjectParts(std::vector<std::string> partIds, std::vector<std::string> itemUids); // false = none fitted
	void ReportLeftovers(const std::vector<std::string>& itemUids);
	void AskForProjectBoring();
	void RememberMounting(const PartNode& node, float torqueNm, bool orientationOk);
	void ReturnCarried(const PartNode& node);
	float MinTorque(std::string_view idPrefix) const;
	bool AllOriented(std::string_view idPrefix) const;

	Engine::Subscription reports; // of `diag`
};
using SessionPtr = std::shared_ptr<WorkshopSession>;

} // namespace Torvella::AllodolaSim
