#pragma once

#include "classic/porting/bore_grid.h"
#include "classic/porting/cylinder_porting.h"
#include "data/career/career.h"
#include "engine/core/random.h"
#include "engine/render/texture.h"
#include "engine/ui/ui_transform.h"
#include "workshop_rules/economy/burrs.h"

namespace Torvella {

/// The porting bench: a cylinder whose ports are cut cell by cell with a hand-held burr, and what the work is worth.
/// `Begin` puts a cylinder on it, `Grind` cuts, `Commit` writes the result into the cylinder's inventory item, from
/// where the engine gets its power. Left without `Commit`, the cylinder stays as it was.
class DremelBench {
public:
	static constexpr std::string_view ToolPartId = "tool_dremel_kit", JigPartId = "attrezzi_dima_riscontro";
	static constexpr int TigRepairPrice = 81; // euros

	// The burrs, see `AllodolaSim::Burr`. The drum polishes and cuts almost nothing.
	static constexpr int Kinds = 4;
	static constexpr int MaxRpm = 30000;
	static constexpr auto& KindPartId = AllodolaSim::BurrPartId;
	// clang-format off
	static constexpr float KindDiaMm[Kinds]  = {3.2f,   2.4f,   3.2f,   12.7f};
	static constexpr int   KindMaxRpm[Kinds] = {MaxRpm, MaxRpm, MaxRpm, 25000};
	static constexpr const char* KindName[Kinds] = {
		"9901 punta quadrata (testa piatta)",
		"9904 cilindrica, punta tonda",
		"9905 sferica",
		"407 tamburo abrasivo, grana 60"};
	static constexpr const char* KindUse[Kinds] = {
		"angoli vivi e bordi dritti delle luci",
		"raccordi stretti",
		"sgrossatura e raccordo dei travasi",
		"finitura delle pareti (asporta pochissimo)"};
	// clang-format on

	// What the player owns; without a career, everything.
	static bool HasBurr(const SaveData* career, int kind);
	static bool JigRequired(); // else it is free for all
	static bool HasJig(const SaveData* career);
	bool BurrOwned() const { return HasBurr(save.get(), burrKind); }

	/// False with the reason, in Italian, when the cylinder can't be worked; the bench is then idle.
	[[nodiscard]] bool Begin(const SavePtr& career, const ItemPtr& cylinder, std::string& reason);
	/// Writes the work into the cylinder. False when it is ruined (which is written, also as the failure of its scooter
	/// or of its engine on the rack) or has to be welded first (nothing is). Does not save the career.
	bool Commit();

	SavePtr save;
	ItemPtr item;                             // on the bench; null = idle
	std::shared_ptr<const CylinderPorting> d; // its sheet
	BoreGrid bore;
	std::vector<PortState> ports; // exhaust, left and right transfer, boost
	int view = 0;                 // the port that is shown and worked
	float bdcFromDeck = 0;        // the crown at bottom dead centre, mm
	const PortState& Exhaust() const { return ports.front(); }
	const PortState& View() const { return ports[size_t(view)]; }
	void SetView(int port);

	// The tool. Its settings outlast the cylinder.
	int burrKind = 2;
	float burrDiaMm = KindDiaMm[2];
	float burrRpm = 25000;
	float pressure = 0.4f; // 0.05..1; high it chatters at low speed, and beyond `SkidPressure` it skids
	static constexpr float SkidPressure = 0.85f;
	bool assisted = true; // the jig holds the burr within the targets
	void SetBurr(int kind);

	/// Holds the burr for so long at a place: mm to the right of the port's centre and below the deck.
	void Grind(float relMm, float v, float dt) { GrindAt(view, relMm, v, dt); }
	void GrindAt(int port, float relMm, float v, float dt);

	// What can go wrong. Both stop the work.
	bool holed = false;  // the exhaust is beyond its red line: `RepairTig`
	bool ruined = false; // the wall is scored: the cylinder is lost
	std::string holeReason, ruinReason;
	bool RepairTig(); // the caller has taken the money; false when there is nothing to weld

	// The work so far.
	int cuts = 0; // steps since `Begin` in which a cell was opened
	bool usedJig = false;
	int tigThisSession = 0;
	int chatterEvents = 0, slipEvents = 0;
	float polishSec = 0;   // of the drum
	float gougeDamage = 0; // pressure × seconds on the plain wall
	struct Grade {
		float quality;      // 0..1
		float workFraction; // up to 1 + the sheet's gain
		std::string note;   // in words
	};
	Grade Quality() const;
	static float Band(float x, float lo, float hi, float x0); // 1 from lo to hi, 0 at x0
	static std::string Pct(float fraction);

	// Timing, degrees of the crank.
	float ExhaustDeg() const { return d->Duration(Exhaust().roof); }
	float OrigExhaustDeg() const { return d->Duration(d->exhaustTopFromDeckMm); }
	float TransferDeg() const { return d->Duration(std::min(ports[1].roof, ports[2].roof)); }
	float BlowdownDeg() const { return (ExhaustDeg() - TransferDeg()) / 2; }

	// The picture: 64 mm of the wall around the viewed port, a pixel for each cell.
	static constexpr float ViewHalf = 32; // mm
	static constexpr int ViewW = 640;
	Engine::TexturePtr tex;
	void RefreshTexture(); // when something has changed
	static Engine::Vec2 ToScreen(Engine::Rect at, float du, float v);

private:
	void CreatePorts();
	void Stamp(const PortState& port);
	void MeasureFull(PortState& port);
	void OnOpen(PortState& port, int row, int offset);
	PortState& Nearest(int column);
	bool JigAllows(int column, int row);

	struct Touch;
	bool TouchesPort(const Touch& touch) const;
	bool Remove(const Touch& touch);
	void CheckRedLine();
	float PortScore(const PortState& port) const;
	void Repaint();

	bool dirty = false; // the picture is old
	Engine::Random rnd{7};
};

} // namespace Torvella
