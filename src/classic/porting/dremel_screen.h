#pragma once

#include "classic/porting/dremel_bench.h"
#include "classic/shell/game_screen.h"

namespace Torvella {

/// The porting bench's screen: the unrolled wall around one port with the burr on it and a magnifier, measures and
/// tools beside it, a stick that moves the burr and a button that presses it on. Without a cylinder it offers those
/// that the player owns.
class DremelScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;
	void Update() override;
	bool MayLeave() override;
	bool NeedsStick() const override { return dremel.item && !dremel.ruined; } // it moves the burr
	void DremelOpenMounted(); // with the cylinder on the player's scooter; when there is none he picks

	DremelBench dremel;

	Vec2 burrMm{0, 36};       // to the right of the port's centre, and below the deck
	bool burrActive = false;  // pressed on in this frame
	int speedMode = 1;        // of the stick, see `JoySpeed`
	bool contactLock = false; // pressed on without a finger

	static constexpr float JoySpeed[] = {0.4f, 1.5f, 6}; // mm/s
	static constexpr const char* JoySpeedName[] = {"MICRO 0,4 mm/s", "FINE 1,5 mm/s", "NORMALE 6 mm/s"};
	static constexpr float JoyDead = 0.08f; // of the stick's way
	static constexpr const char* NoBurr =
		"Nessuna fresa in magazzino: comprane una in Negozio (Attrezzi & Dremel) per lavorare.";

	// Where things stand on the canvas.
	Rect BoreRect() const;
	Rect SideRect() const;
	Rect JoyRect() const;
	Rect GrindRect() const;
	Rect LockRect() const;
	Rect SpeedRect() const;

private:
	bool PutOn(const ItemPtr& cylinder, std::string& reason);
	void MindTheCertificate(const InventoryItem& cylinder);
	void CenterBurr();
	void DremelPick();
	void DrawPortTabs();
	static Engine::Gui::Style SmallButton(UiKit::Tone tone); // all with letters of one size

	// What moves the burr; each gives mm/s.
	Vec2 StickSpeed() const;
	Vec2 PadSpeed();
	void ReadPointers();
	void Grind(float seconds);

	// The side panel, from top to bottom (side_panel.cpp).
	void DrawSide();
	void DrawMeasures();
	void DrawTimingAndGrade();
	void DrawWayOfWorking();
	void DrawTools();
	void DrawEnd();
	void PayForTig();
	void Finish();

	// The view and the controls (porting_view.cpp).
	void DremelGuides(Rect area) const;
	static void HLine(Rect area, float depth, Colour colour);
	static void VLine(Rect area, float offset, Colour colour);
	void DrawBurr(Vec2 centre, float radius, float unitsPerMm) const;
	void DrawLens(Rect view) const;
	void DrawPad();
	void Turned(Rect at, const Engine::TexturePtr& picture, Colour tint) const; // by `burrAngle`

	std::optional<int> joyId; // the pointer that holds the stick
	Vec2 joyDefl{0};          // length up to 1, y down
	float burrAngle = 0;      // degrees
	int warnedAt = 0;         // `cuts`, when he was last told that they are not saved
	bool jigAside = false;    // off for this cylinder alone: the next one gets it back
	std::string dremelBlock;  // why the mounted cylinder could not be opened
};

/// Pictures that are computed once: a white disc or its rim, and the burrs seen from their tip.
namespace PortingPictures {
const Engine::TexturePtr& Disc(bool ring);
const Engine::TexturePtr& BurrTex(int kind);
} // namespace PortingPictures

} // namespace Torvella
