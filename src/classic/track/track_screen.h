#pragma once

#include "classic/shell/game_screen.h"
#include "classic/track/offline_test_track.h"

namespace Torvella {

/// The display over a run on the test strip. The player leaves by its button only.
class TrackScreen final : public GameScreen {
public:
	explicit TrackScreen(GameApp& app);
	void BeginTrack(TrackMode mode);
	void Draw() override;

	Engine::Handle<OfflineTestTrackManager> track; // null = none under way

private:
	void ExitTrack();
	void DrawVehicle() const;
	void DrawWheelie() const;
	void DrawLights() const;
	void DrawMessage() const;
	void DrawButtons();
	Engine::Subscription up, down;
};

/// Which run, and the best so far.
class TrackMenuScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void Draw() override;

private:
	void Offer(TrackMode mode, const char* name);
	void DrawRecord() const;
	TrackMode pickMode = TrackMode::Drag;
};

} // namespace Torvella
