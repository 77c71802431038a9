// Whatever the hub says stands whole inside its box, on every kind of screen.

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "hub/menu/hub_manager.h"
#include "online/updates/content_updater.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"
#include "support/gallery/showroom.h"
#include "support/legibility.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

// Walks through the hub at one screen size per parameter, width first, pressing buttons by their
// text. See presses and then checks the texts; a plain Click only moves on, for instance to close
// a dialog.
class HubLegibility : public testing::TestWithParam<std::pair<int, int>> {
protected:
	/// After the responsive adapter has been there.
	void Look() {
		game.Frames(2);
		// Canvases that do not lie on the screen are left out.
		for (const Engine::Canvas* canvas : Engine::Canvas::All())
			if (canvas->GetSpace() == Engine::Canvas::Space::Screen) Tests::ExpectWholeTexts(canvas->node());
	}
	void See(const char* press) {
		// Names the button in any failure that Look reports.
		SCOPED_TRACE(press);
		game.Click(press);
		Look();
	}

	// GetParam may be used here because the parameter is set before the fixture is constructed.
	Tests::Driver game{"MainMenu_And_GarageHub",
					   {.width = GetParam().first, .height = GetParam().second, .pictures = false}};
};

TEST_P(HubLegibility, Menu) {
	Look();
	using Content = Cloud::InAppContentUpdater;
	// Plays an update on offer without a download, with forty repeated words as its description.
	// Remote is filled before State announces it.
	Content::Remote = std::make_shared<Content::Manifest>();
	for (int i = 0; i < 40; ++i) Content::Remote->description += "novità ";
	Content::State = Content::Stato::Disponibile;
	Look();
	EXPECT_TRUE(game.Sees("Dimensione: "));
	// State is static, so it has to be put back or the offer would reach the pages that follow.
	Content::State = Content::Stato::Mai;
	See("ENTRA IN OFFICINA");
	for (const char* choice : {"Allodolina", "Allodolina", "Realismo", "Realismo", "Guida del Maestro Meccanico"})
		See(choice);
	game.Click("Inizia");
	SaveData& career = *EncryptedLocalSaveManager::Current();
	constexpr const char* LongestName = "cil_polini130ghisaaspcarter";
	AllodolaBuildFactory::InstallEngine(career, *AllodolaBuildFactory::PlayerAllodola(career), LongestName);
	ASSERT_TRUE(SaveGameSystem::Save(false, ""));
	auto& hub = *Engine::Scenes::First<MainMenuAndGarageHubManager>();
	// Goes by number, so a page added to the count is looked at too.
	for (int page = 0; page < HubPageCount; ++page) {
		SCOPED_TRACE(page);
		hub.Show(HubPage(page));
		Look();
	}
	hub.Show(pRaces);
	game.Frames(2);
	// A separator dot must not be left hanging at the end of a wrapped line. The text is taken
	// from its beginning up to the end of the line, as only the last character matters.
	for (const auto* text : Engine::Node::FindActive("Gara_race_amalfi")->Parent()->AllBelow<Engine::Text>())
		for (const auto& line : text->Layout().lines)
			EXPECT_FALSE(Engine::Trim(text->GetText().substr(0, line.to)).ends_with("·")) << text->GetText();
	hub.Show(pRemap);
	See("Tasto");
}

TEST_P(HubLegibility, Overlays) {
	game.Click("ENTRA IN OFFICINA");
	game.Click("Inizia");
	SaveData& career = *EncryptedLocalSaveManager::Current();
	// Both scooters and the sale are in place before the first press, so the pages opened below
	// can show them.
	Tests::AddScooter(career, "Un nome lungo quanto è permesso!");
	Tests::AddScooter(career, "Nonna Pina");
	career.vehiclesOnSale.push_back(career.vehicles.back()->uid);
	// Each press needs the screen that the one before it has left, so the order matters.
	See("COLLEZIONE PRIVATA · i tuoi mezzi");
	See("RINOMINA");
	game.Click("Annulla");
	See("Compra");
	game.Click("Annulla");
	See("RASTRELLIERA MOTORI");
	See("SMONTA MOTORE COMPLETO");
	See("SMONTA");
	See("A PEZZI");
	game.Click("Annulla");
	See("MONTA SULLA ALLODOLINA");
}

// Both are wide, but of different shape: 1.6 to 1 and about 2.17 to 1. Each test runs once for
// either.
INSTANTIATE_TEST_SUITE_P(Screens, HubLegibility, testing::Values(std::pair(1280, 800), std::pair(2340, 1080)));
