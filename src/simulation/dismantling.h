#pragma once

#include <map>

#include "data/career/workshop_records.h"

namespace Torvella {

/// A part of a detailed vehicle model that can be taken off.
struct DPart {
	std::string name; // its node in the model
	std::string system;
	std::string parent;                  // part it is mounted on; empty or the root = the vehicle itself
	std::string label;                   // Italian
	std::vector<std::string> depends_on; // parts that cover it
	double mass_kg = 0;
	int price_eur = 0;
	bool wear_part = false;
	std::vector<std::string> fasteners; // that hold it
	RECORD_FIELDS(name, system, parent, label, depends_on, mass_kg, price_eur, wear_part, fasteners)
};

/// A screw, bolt or nut.
struct DFastener {
	std::string name;   // its node in the model
	std::string holds;  // a part
	std::string kind;   // "dado" = a nut
	std::string thread; // "M6"
	std::string tool;
	double length_mm = 0, torque_nm = 0;
	RECORD_FIELDS(name, holds, kind, thread, tool, length_mm, torque_nm)
};

/// What comes with each detailed model.
struct DManifest {
	std::vector<DPart> parts;
	std::vector<DFastener> fasteners;
	RECORD_FIELDS(parts, fasteners)
};

enum class FastenerState { Tight, Loosening, Removed, Inserted, Stripped };

struct FastenerRuntime {
	DFastener def;
	FastenerState state = FastenerState::Tight;
	double turnsOut = 0;     // 0 = seated
	double turnsTotal = 0;   // from seated to free
	double torquePct = 100;  // of the torque it wants
	double breakawayDeg = 0; // turned so far against a tight fastener

	double PitchMm() const;
	double OffsetM() const { return turnsOut * PitchMm() / 1000; } // by which it stands out
};

/// Takes a vehicle apart and puts it together again, screw by screw: which fastener turns, which part comes off or goes
/// back, and in which order. Every refusal has an Italian `reason`, which is empty otherwise.
class DisassemblyLogic {
public:
	static constexpr std::string_view RootName = "ALD_ROOT";
	static constexpr double BreakawayDeg = 30; // breaks a tight fastener loose
	static constexpr double SpinAssist = 3;    // turns of the thread for each turn of the hand
	static constexpr double SnugDeg = 30;      // from seated to full torque
	static constexpr double StripPct = 135, MinOkPct = 80;

	/// Without a saved state everything is mounted and tight.
	explicit DisassemblyLogic(const DManifest& manifest, const DisassemblyState* saved = nullptr);
	DisassemblyState Snapshot() const;

	const std::vector<DPart>& Parts() const { return parts; }
	const std::vector<FastenerRuntime>& Fasteners() const { return fasteners; }
	const DPart* Part(std::string_view name) const;
	const FastenerRuntime* Fastener(std::string_view name) const;

	/// Off when it, or anything that carries it, was taken off.
	bool IsOnVehicle(std::string_view part) const;
	bool IsRemoved(std::string_view part) const; // itself
	bool DependenciesRemoved(const DPart& part, std::string& reason) const;
	bool IsRoadworthy(std::string& reason) const;

	bool CanWorkFastener(std::string_view name, std::string& reason) const;
	/// Above 0 turns it out. Says what happened: "sbloccato", "tolto", "in battuta", "serrato", "spanato" or nothing.
	std::string_view Rotate(std::string_view name, double deg);
	bool InsertFastener(std::string_view name, std::string& reason);
	void ReplaceStripped(std::string_view name);

	bool CanRemovePart(std::string_view name, std::string& reason) const;
	bool RemovePart(std::string_view name, std::string& reason);
	bool CanInstallPart(std::string_view name, std::string& reason) const;
	bool InstallPart(std::string_view name, std::string& reason); // its fasteners go back in, loose

	static double PitchMm(std::string_view thread);
	static double EngagementMm(const DFastener& fastener); // length of thread that holds

private:
	FastenerRuntime* Find(std::string_view name);
	std::string Label(std::string_view part) const; // its name when the model lacks it
	static std::string_view TurnOut(FastenerRuntime& fastener, double deg);
	static std::string_view TurnIn(FastenerRuntime& fastener, double deg);

	std::vector<DPart> parts;
	std::vector<FastenerRuntime> fasteners;
	std::map<std::string, size_t, std::less<>> partIndex, fastenerIndex;
	std::vector<std::string> removedParts; // in the order in which they came off
};

/// Why neither dyno nor race may begin; empty = no part is off.
std::string WhyNotReady(const DisassemblyState& vehicle);

} // namespace Torvella
