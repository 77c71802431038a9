/*
 * Asks the assembly rules about single steps and compares the answers with what a mechanic would
 * expect. The order checks use two extremes, a scooter with nothing mounted and one complete from
 * the factory. The torque check and the wrench check then use a node of the blueprint and the
 * garage's tools.
 */
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "workshop_rules/session/assembly_rules.h"

/// Parts go on in their order and come off in reverse, and bolts want their torque.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

static std::string_view VerdictName(TorqueVerdict verdict) {
	// Indexed by the verdict's number, so the names must keep the order of the enum.
	constexpr std::string_view Names[] = {"NotRequired", "Under", "Ok", "Over", "Stripped"};
	return Names[size_t(verdict)];
}

static void CheckOrder(Suite& suite) {
	const VehicleBlueprint& blueprint = *suite.blueprint;
	const AssemblyProgress empty;
	// The check passes when the rules refuse, and their reason becomes its detail. The node must
	// exist in the blueprint, because the result of Find is dereferenced at once.
	const auto refusesToMount = [&](const char* name, const char* node) {
		std::string reason;
		const bool goes =
			AssemblyRules::CanInstall(blueprint, empty, *blueprint.Find(node), suite.garage.get(), reason);
		suite.Check(name, !goes, reason);
	};
	refusesToMount("Montaggio: pistone prima dei pezzi precedenti bloccato", "pistone");
	refusesToMount("Montaggio: motore nel telaio senza Fasi 1-3 bloccato", "motore_punto1");
	refusesToMount("Montaggio: forcella prima delle guaine (Fase 1) bloccata", "forcella");

	std::string reason;
	const ProgressPtr complete = AssemblyProgress::FactoryAssembled(blueprint);
	const bool comesOff = AssemblyRules::CanRemove(blueprint, *complete, *blueprint.Find("pistone"), reason);
	suite.Check("Smontaggio: pistone con cilindro montato bloccato", !comesOff, reason);
}

void CheckAssemblyRules(Suite& suite) {
	CheckOrder(suite);

	const NodePtr nut = suite.blueprint->Find("dado_testata_1");
	// The nut's window is 14 to 16 Nm: 15 lies inside and 10 below, while 22 is far enough above
	// to strip the thread instead of being merely too tight.
	const TorqueVerdict right = nut->CheckTorque(15), loose = nut->CheckTorque(10), tooTight = nut->CheckTorque(22);
	suite.Check("Coppia dado testata 15 Nm = OK, 10 Nm = sotto, 22 Nm = filetto spanato",
				right == TorqueVerdict::Ok && loose == TorqueVerdict::Under && tooTight == TorqueVerdict::Stripped,
				Line("{} / {} / {}", VerdictName(right), VerdictName(loose), VerdictName(tooTight)));

	// 95 Nm is the middle of the window from 90 to 100 Nm.
	const WorkshopTool* wrench = suite.garage->TorqueWrenchFor(95);
	suite.Check("Garage: chiave dinamometrica per 90–100 Nm", wrench, wrench ? wrench->name : "manca");
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
