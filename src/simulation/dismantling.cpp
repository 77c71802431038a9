/*
 * Keeps the state of each fastener and a list of the parts taken off, and decides from both which
 * step may come next. The constructor fills them from the manifest and then lays a saved state
 * over them; Snapshot goes the other way. Rotate asks CanWorkFastener and then moves the screw
 * through TurnOut or TurnIn. A part comes off once its covers and fasteners are gone, and goes
 * back with its fasteners loose, so they must be tightened before IsRoadworthy agrees.
 */
#include "simulation/dismantling.h"

#include "engine/core/format.h"

namespace Torvella {

namespace {

struct Thread {
	std::string_view name;
	double pitchMm;
};
constexpr Thread Threads[] = {{"M3", 0.5},  {"M4", 0.7},   {"M5", 0.8}, {"M6", 1},  {"M7", 1},    {"M8", 1.25},
							  {"M10", 1.5}, {"M12", 1.75}, {"M14", 2},  {"M16", 2}, {"M20", 2.5}, {"M22", 2.5}};

// At the first thread, without torque: TurnIn has to go the whole way back before it can tighten.
void PutIn(FastenerRuntime& fastener) {
	fastener.state = FastenerState::Inserted;
	fastener.turnsOut = fastener.turnsTotal;
	fastener.torquePct = fastener.breakawayDeg = 0;
}

/// The latest of one name counts, at the place of the first.
template <class T>
void Put(std::vector<T>& list, std::map<std::string, size_t, std::less<>>& index, const std::string& name, T entry) {
	// The size before the push is the new entry's place. For A, B, A the second A finds place 0
	// and overwrites it, so the list keeps two entries and the index stays right.
	const auto [at, isNew] = index.emplace(name, list.size());
	if (isNew)
		list.push_back(std::move(entry));
	else
		list[at->second] = std::move(entry);
}

} // namespace

double FastenerRuntime::PitchMm() const { return DisassemblyLogic::PitchMm(def.thread); }

// The whole text must match; a thread that isn't in the table gets the pitch of M8.
double DisassemblyLogic::PitchMm(std::string_view thread) {
	const auto* found = std::ranges::find(Threads, thread, &Thread::name);
	return found != std::end(Threads) ? found->pitchMm : 1.25;
}

// A nut holds by 0.8 of the diameter, a screw by its length but at most 1.5 diameters. An M6 screw
// of 20 mm holds by 9 mm, which is 9 turns at a pitch of 1 mm; an M6 nut needs 4.8.
double DisassemblyLogic::EngagementMm(const DFastener& fastener) {
	// Stands when the thread doesn't begin with M or no number can be read after it.
	double diameter = 8;
	if (fastener.thread.starts_with('M'))
		if (const auto stated = Engine::ParseDouble(std::string_view(fastener.thread).substr(1))) diameter = *stated;
	return fastener.kind == "dado" ? 0.8 * diameter : std::min(fastener.length_mm, 1.5 * diameter);
}

DisassemblyLogic::DisassemblyLogic(const DManifest& manifest, const DisassemblyState* saved) {
	for (const DPart& part : manifest.parts) Put(parts, partIndex, part.name, part);
	for (const DFastener& def : manifest.fasteners) {
		FastenerRuntime fastener{.def = def};
		// A negative length counts as no thread, so that turnsOut never starts below 0.
		fastener.turnsTotal = std::max(0.0, EngagementMm(def) / PitchMm(def.thread));
		Put(fasteners, fastenerIndex, def.name, fastener);
	}
	if (!saved) return;
	// A name saved twice goes in once, since the list's size is what the player is told.
	for (const std::string& name : saved->removedParts)
		if (!IsRemoved(name)) removedParts.push_back(name);
	const auto restore = [this](const std::vector<std::string>& names, FastenerState state) {
		for (const std::string& name : names) {
			FastenerRuntime* fastener = Find(name);
			if (!fastener) continue;
			// Removed and inserted fasteners stand fully out. A stripped one keeps the position it
			// has, seated unless an earlier list moved it.
			if (state != FastenerState::Stripped) PutIn(*fastener);
			fastener->state = state;
		}
	};
	// The order decides when a name is in more than one list: the last list sets the state.
	restore(saved->removedFasteners, FastenerState::Removed);
	restore(saved->looseFasteners, FastenerState::Inserted);
	restore(saved->strippedFasteners, FastenerState::Stripped);
}

DisassemblyState DisassemblyLogic::Snapshot() const {
	DisassemblyState saved;
	saved.removedParts = removedParts;
	// Fasteners in none of the three lists are tight. Turns and torque aren't saved, so a screw
	// that was halfway out comes back as just inserted.
	for (const FastenerRuntime& fastener : fasteners) {
		const std::string& name = fastener.def.name;
		if (fastener.state == FastenerState::Removed)
			saved.removedFasteners.push_back(name);
		else if (fastener.state == FastenerState::Stripped)
			saved.strippedFasteners.push_back(name);
		else if (fastener.state != FastenerState::Tight || (fastener.torquePct < MinOkPct && fastener.turnsOut > 0))
			saved.looseFasteners.push_back(name);
	}
	return saved;
}

// Look-ups

const DPart* DisassemblyLogic::Part(std::string_view name) const {
	// The map compares without building a string from the view. The vectors don't grow after the
	// constructor, so the pointer stays good while this object lives and isn't assigned to.
	const auto found = partIndex.find(name);
	return found != partIndex.end() ? &parts[found->second] : nullptr;
}

const FastenerRuntime* DisassemblyLogic::Fastener(std::string_view name) const {
	const auto found = fastenerIndex.find(name);
	return found != fastenerIndex.end() ? &fasteners[found->second] : nullptr;
}

// The cast is allowed because this object isn't const here; only the shared look-up made it so.
FastenerRuntime* DisassemblyLogic::Find(std::string_view name) { return const_cast<FastenerRuntime*>(Fastener(name)); }

std::string DisassemblyLogic::Label(std::string_view name) const {
	const DPart* part = Part(name);
	return part ? part->label : std::string(name);
}

bool DisassemblyLogic::IsRemoved(std::string_view part) const {
	return std::ranges::find(removedParts, part) != removedParts.end();
}

// Climbs from part to parent. If B is mounted on A and A was taken off, B is off too, though only
// A is in the list. The climb ends at the root, an empty name or a name the manifest lacks, and
// the limit of 32 steps ends it when parents form a loop.
bool DisassemblyLogic::IsOnVehicle(std::string_view name) const {
	for (int depth = 0; depth < 32 && !name.empty() && name != RootName; ++depth) {
		if (IsRemoved(name)) return false;
		const DPart* part = Part(name);
		if (!part) return true;
		name = part->parent;
	}
	return true;
}

bool DisassemblyLogic::DependenciesRemoved(const DPart& part, std::string& reason) const {
	reason.clear();
	// A cover also counts as gone when the part that carries it is off. The reason names just the
	// first one still in the way.
	const auto cover = std::ranges::find_if(part.depends_on, [this](const auto& name) { return IsOnVehicle(name); });
	if (cover == part.depends_on.end()) return true;
	reason = "Prima togli: " + Label(*cover);
	return false;
}

static std::string PartsOff(const std::vector<std::string>& removedParts) {
	return removedParts.size() == 1 ? "1 pezzo smontato" : std::to_string(removedParts.size()) + " pezzi smontati";
}

// Looks at parts alone; loose screws matter only to IsRoadworthy.
std::string WhyNotReady(const DisassemblyState& vehicle) {
	return vehicle.removedParts.empty() ? "" : "Veicolo non pronto: " + PartsOff(vehicle.removedParts);
}

bool DisassemblyLogic::IsRoadworthy(std::string& reason) const {
	reason.clear();
	if (!removedParts.empty()) {
		reason = PartsOff(removedParts);
		return false;
	}
	// Fasteners are counted only once no part is missing. A stripped one counts as loose whatever
	// its torque, because its state isn't Tight.
	const auto loose = std::ranges::count_if(fasteners, [](const FastenerRuntime& fastener) {
		return fastener.state != FastenerState::Tight || fastener.torquePct < MinOkPct;
	});
	if (loose > 0) reason = std::to_string(loose) + " viti/bulloni da serrare";
	return loose == 0;
}

// Fasteners

bool DisassemblyLogic::CanWorkFastener(std::string_view name, std::string& reason) const {
	// The order of the tests picks the message. A stripped fastener passes here; Rotate turns it
	// away itself.
	reason.clear();
	const FastenerRuntime* fastener = Fastener(name);
	const DPart* held = fastener ? Part(fastener->def.holds) : nullptr;
	if (!fastener)
		reason = "Sconosciuto";
	else if (fastener->state == FastenerState::Removed)
		reason = "Gia' tolto";
	else if (!held || !IsOnVehicle(held->name))
		reason = "Il pezzo non e' montato";
	else
		return DependenciesRemoved(*held, reason);
	return false;
}

std::string_view DisassemblyLogic::Rotate(std::string_view name, double deg) {
	std::string reason;
	FastenerRuntime* fastener = Find(name);
	// The reason is dropped: for the caller a refusal looks like a turn in which nothing happened.
	if (!fastener || fastener->state == FastenerState::Stripped || !CanWorkFastener(name, reason)) return "";
	return deg > 0 ? TurnOut(*fastener, deg) : TurnIn(*fastener, deg);
}

std::string_view DisassemblyLogic::TurnOut(FastenerRuntime& fastener, double deg) {
	if (fastener.state == FastenerState::Tight) {
		// Small turns add up: two of 15° reach the 30° that break it loose. That turn doesn't move
		// the thread yet; any excess is lost.
		fastener.breakawayDeg += deg;
		if (fastener.breakawayDeg < BreakawayDeg) return "";
		fastener.state = FastenerState::Loosening;
		fastener.torquePct = 0;
		return "sbloccato";
	}
	// Also reached by a seated screw that never got tight: it needs no breaking loose, and loses
	// all its torque at once.
	fastener.state = FastenerState::Loosening;
	fastener.torquePct = 0;
	// A full turn of the hand gives 3 of the thread, so a screw with 9 turns is out after 1080°.
	fastener.turnsOut += deg * SpinAssist / 360;
	if (fastener.turnsOut < fastener.turnsTotal) return "";
	fastener.turnsOut = fastener.turnsTotal;
	fastener.state = FastenerState::Removed;
	return "tolto";
}

std::string_view DisassemblyLogic::TurnIn(FastenerRuntime& fastener, double deg) {
	if (fastener.turnsOut > 0) {
		fastener.state = FastenerState::Loosening;
		// The angle is negative here, so this brings the screw closer. What goes beyond the seat
		// is cut off, and torque begins with the next turn.
		fastener.turnsOut += deg * SpinAssist / 360;
		if (fastener.turnsOut > 0) return "";
		fastener.turnsOut = fastener.torquePct = 0;
		return "in battuta";
	}
	const double before = fastener.torquePct;
	// 30° from the seat make 100 %: 24° reach the 80 % that count as tight, and anything past
	// 40.5° strips the thread.
	fastener.torquePct += -deg / SnugDeg * 100;
	if (fastener.torquePct > StripPct) {
		fastener.state = FastenerState::Stripped;
		return "spanato";
	}
	if (fastener.torquePct >= MinOkPct) fastener.state = FastenerState::Tight;
	// Tight from 80 % on, but reported only by the turn that crosses 100 %: from 90 to 105 says
	// so, from 105 to 120 says nothing.
	if (before >= 100 || fastener.torquePct < 100) return "";
	fastener.breakawayDeg = 0;
	return "serrato";
}

bool DisassemblyLogic::InsertFastener(std::string_view name, std::string& reason) {
	reason.clear();
	FastenerRuntime* fastener = Find(name);
	if (!fastener || fastener->state != FastenerState::Removed)
		reason = "Non e' tolta";
	else if (!Part(fastener->def.holds) || !IsOnVehicle(fastener->def.holds))
		reason = "Prima rimonta il pezzo";
	else
		PutIn(*fastener);
	// The reason doubles as the result, so every refusal above must set one.
	return reason.empty();
}

void DisassemblyLogic::ReplaceStripped(std::string_view name) {
	FastenerRuntime* fastener = Find(name);
	// A stripped fastener neither turns nor counts as removed, so it would hold its part for good.
	// The new one starts loose.
	if (fastener && fastener->state == FastenerState::Stripped) PutIn(*fastener);
}

// Parts

bool DisassemblyLogic::CanRemovePart(std::string_view name, std::string& reason) const {
	reason.clear();
	const DPart* part = Part(name);
	if (!part || name == RootName) {
		reason = "Non smontabile";
		return false;
	}
	if (!IsOnVehicle(name)) {
		reason = "Gia' smontato";
		return false;
	}
	if (!DependenciesRemoved(*part, reason)) return false;
	// A stripped fastener is still in the way; names that the manifest lacks are skipped.
	const auto left = std::ranges::count_if(part->fasteners, [this](const std::string& fastenerName) {
		const FastenerRuntime* fastener = Fastener(fastenerName);
		return fastener && fastener->state != FastenerState::Removed;
	});
	if (left > 0) reason = "Mancano " + std::to_string(left) + (left == 1 ? " vite/bullone" : " viti/bulloni");
	return left == 0;
}

bool DisassemblyLogic::RemovePart(std::string_view name, std::string& reason) {
	if (!CanRemovePart(name, reason)) return false;
	// Only the part itself is listed. What is mounted on it goes along through IsOnVehicle, and
	// can't be removed on its own meanwhile.
	removedParts.emplace_back(name);
	return true;
}

bool DisassemblyLogic::CanInstallPart(std::string_view name, std::string& reason) const {
	reason.clear();
	const DPart* part = Part(name);
	// Asks for the part itself: one that merely came off with its carrier returns with that.
	if (!part || !IsRemoved(name)) {
		reason = "Non e' smontato";
		return false;
	}
	if (!IsOnVehicle(part->parent)) {
		reason = "Prima rimonta: " + Label(part->parent);
		return false;
	}
	// Parts that this one covers go back first. If C covers B and both are off, mounting C would
	// leave B refused by its own cover.
	for (const std::string& other : removedParts) {
		const DPart* below = other != name ? Part(other) : nullptr;
		if (!below || std::ranges::find(below->depends_on, name) == below->depends_on.end()) continue;
		reason = "Prima rimonta: " + below->label;
		return false;
	}
	return DependenciesRemoved(*part, reason);
}

bool DisassemblyLogic::InstallPart(std::string_view name, std::string& reason) {
	if (!CanInstallPart(name, reason)) return false;
	std::erase(removedParts, name);
	for (const std::string& fastenerName : Part(name)->fasteners) {
		FastenerRuntime* fastener = Find(fastenerName);
		// Stripped fasteners stay so until ReplaceStripped.
		if (fastener && fastener->state != FastenerState::Stripped) PutIn(*fastener);
	}
	return true;
}

} // namespace Torvella
