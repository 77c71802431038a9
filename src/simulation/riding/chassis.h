#pragma once

#include "data/career/workshop_state.h"

#include "data/catalogue/part_function.h"

namespace Torvella {

/// What a chassis part does; factors on the stock scooter.
struct ChassisPartSpec {
	std::string_view id;
	std::string_view function; // key of its place on the scooter
	float stiffnessMul = 1, forkRigidity = 1, frontBrakeMul = 1;
	float precision = 0; // steering precision gained
	bool steeringDamper = false;
};

/// A scooter's chassis with all that is mounted and counts.
struct ChassisSetup {
	bool bar = false;                   // central reinforcement, bolted or welded
	bool damper = false;                // of the steering
	bool fork = false;                  // the disc brake is complete
	bool shocks = false;                // a good rear shock absorber
	int discParts = 0;                  // of the disc brake's six
	float discDiaMm = 0;                // 0 = drum
	std::string caliperName, shockName; // empty = none
	float stiffness = 1, forkRigidity = 1, frontBrakeMul = 1;
	float precision = 0;
	int clicks = 0; // of the damper, 0..16

	float SteerFactor() const { return damper ? 1 - 0.3f * float(clicks) / 16 : 1; } // a damped bar turns slower
};

/// The chassis parts that change how a scooter rides. A part that isn't in this table has no effect.
namespace ChassisCatalog {

// Places on the scooter.
inline constexpr std::string_view FnBar = PartFunctions::FrameBar, FnDamper = PartFunctions::SteeringDamper,
								  FnFork = PartFunctions::Brakes, FnDrum = PartFunctions::Brakes,
								  FnShocks = PartFunctions::Suspension, FnDiscConv = PartFunctions::BrakeConversion,
								  FnDiscHub = PartFunctions::BrakeHub, FnDisc = PartFunctions::BrakeDisc,
								  FnCaliper = PartFunctions::BrakeCaliper, FnHose = PartFunctions::BrakeHose,
								  FnPump = PartFunctions::BrakePump;
/// The disc brake works only as a whole. Names as the player reads them.
inline constexpr std::string_view DiscKit[] = {FnDiscConv, FnDiscHub, FnDisc, FnCaliper, FnHose, FnPump};
inline constexpr std::string_view DiscKitNames[] = {
	"forcella tornita e biscotto CNC", "mozzo portadisco CNC", "disco freno", "pinza radiale",
	"tubo freno in treccia",           "pompa freno radiale"};
inline constexpr std::string_view Functions[] = {FnBar,  FnDamper,  FnDrum, FnDiscConv, FnDiscHub,
												 FnDisc, FnCaliper, FnHose, FnPump,     FnShocks};
inline constexpr std::string_view BrakeAndSuspension[] = {FnDrum,    FnDiscConv, FnDiscHub, FnDisc,
														  FnCaliper, FnHose,     FnPump,    FnShocks};

// What opens or closes steps of the assembly.
inline constexpr std::string_view GateDiscKit = "kit:freno_disco", GateNoDiscKit = "!kit:freno_disco";

inline constexpr std::string_view BarId = "telaio_vari_barra_duomi_centrale",
								  DamperId = "telaio_vari_ammortizzatore_di_sterzo_idraulico_16_click",
								  DiscConversionId =
									  "freni_vari_conversione_freno_a_disco_anteriore_forcella_pk_zip_sp_"
									  "quartz_tornita",
								  DiscHubId = "freni_vmc_mozzo_portadisco_cnc",
								  HoseId = "freni_crimaz_tubo_freno_treccia_1260";

// Beyond these the bare frame doesn't hold.
inline constexpr float VudazaruzoPowerLimitCv = 20, VudazaruzoBigBoreCc = 144;
inline constexpr float WobbleSpeedMs = 32; // from which the front end can start to wobble
inline constexpr std::string_view PowerWarning =
	"ATTENZIONE SICUREZZA TELAIO: Con questa potenza la scocca originale Vudazaruzo flette fino a piegarsi o spezzarsi "
	"e "
	"l'avantreno sbacchetterà violentemente oltre i 115 km/h. È fortemente consigliato installare la Barra di Rinforzo "
	"Centrale e l'Ammortizzatore di Sterzo prima di scendere in gara!";

const ChassisPartSpec* Spec(std::string_view partId); // null = no effect
bool IsDiscKitFn(std::string_view function);
bool IsDiscFork(const ChassisPartSpec* spec);
bool NeedsReinforcement(float displacementCc, float powerCv);

// `owned` may be null: nothing is mounted.
int DiscPartsInstalled(const SaveData& career, const OwnedVehicle* owned);
std::vector<std::string> MissingDiscParts(const SaveData& career, const OwnedVehicle* owned); // by name
std::vector<std::string> Gates(const SaveData& career, const OwnedVehicle* owned);
/// `state` may be null: everything mounted counts as assembled.
ChassisSetup Current(const SaveData& career, const OwnedVehicle* owned, const AllodolaVehicleState* state);

} // namespace ChassisCatalog

/// The chassis on the road: at speed the front end wobbles, and the frame tires under power, jolts and corners until it
/// flexes, cracks and bends.
class ChassisDynamics {
public:
	static constexpr float StiffnessWobbleGain = 0.5f;
	static constexpr float BarFatigueCap = 0.5f;
	static constexpr float ImpactWithBar = 0.25f, ImpactNoBar = 0.45f;

	/// `frame` may be null: nothing happens.
	void Step(float dt, const ChassisSetup& setup, ChassisState* frame, float powerCv, float speedMs, int gear,
			  float throttle, float accelMs2, bool hardLanding, float lateralMs2);
	void ViolentImpact(const ChassisSetup& setup, ChassisState* frame, float speedMs);
	void Reset();

	float wobbleAmpDeg = 0, wobbleDeg = 0; // amplitude, and the bar's angle now
	float precision = 1;                   // of the steering, 0.35..1.1
	/// "flex", "crack", "break" and "wobble_crash".
	Event<std::string_view> OnEvent;

private:
	void Wobble(float dt, const ChassisSetup& setup, const ChassisState& frame, float powerCv, float speedMs, int gear,
				float throttle, float accelMs2);
	float CountJolts(float dt, float speedMs, int gear, float throttle, float accelMs2, bool hardLanding);
	void Tire(ChassisState& frame, float newStress);
	void Bend(ChassisState& frame);

	float phase = 0;      // of the wobble, rad
	float crashTimer = 0; // s of a wobble that can't be held
	float prevThrottle = 0;
	bool braking = false; // hard
};

} // namespace Torvella
