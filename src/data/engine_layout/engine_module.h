#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "data/catalogue/catalogue_records.h"

/// Where each part of the engine sits. One frame for all three modules, in mm: origin on the crank axis in the middle
/// of the crankcase, +y along the cylinder towards the head, +z towards the flywheel, −z towards clutch and wheel, −x
/// towards the exhaust, +x towards the carburettor.
namespace Torvella {

struct M1Part {
	std::string id;    // unique in all modules: "m1_…", "m2_…", "m3_…"
	std::string node;  // assembly node that mounts it; empty = always there
	std::string mesh;  // model under "AllodolaSim/EngineM1/Prefabs/"
	std::string label; // Italian
	Vec3 posMm{0}, euler{0};
	Vec3 approachMm{0};  // from where the loose part makes its last straight move; zero = none
	float spinTurns = 0; // turns about its own y while it is screwed in
	Vec3 restEuler{0};   // lying on the trolley
	std::string kind;
	float axialDeg = 0;  // turn about its own y before `euler`: thread phase, gear mesh
	std::string variant; // shown only while this tag is active; empty = always

	Engine::Quat Rot() const;
	bool Threaded() const { return spinTurns > 0; }
};

/// How sure a figure is.
enum class M1Fonte { Verificato, Norma, Forum, Bibbia, Derivato, DaConfermare, Utente };
/// One documented dimension.
struct M1Quota {
	std::string key, label;
	float value = 0;
	std::string unit;
	M1Fonte tipo = M1Fonte::Derivato;
	std::string fonte;
	static std::string Tipo(int tipo);
};
/// One bolt through the crankcase, mm: its axis, length, and where head and washers sit.
struct M1CaseBolt {
	float x, y, length, zClutch, zFly;
};

/// Distinct model names, in the order of first appearance.
std::vector<std::string> MeshNamesOf(const std::vector<M1Part>& parts);

} // namespace Torvella
