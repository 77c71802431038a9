/*
 * Drives the report of mounted parts through a stock scooter, a tuned one and one without its
 * engine. The report is a snapshot, so a test that changes the session makes a new one before it
 * looks again. Labels and values are compared as the player reads them, in Italian and with their
 * colour tags.
 */
#include <gtest/gtest.h>

#include "support/driver.h"
#include "workshop_drawers/parts/mounted_parts_report.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

class InstalledParts : public testing::Test {
protected:
	// The current session is global, so it is cleared here or the next test would start with this
	// one.
	~InstalledParts() override { WorkshopSession::SetCurrent(nullptr); }

	/// Value and detail of a line, without colours; the last line with that label counts.
	static std::string Line(const MountedPartsReport& report, std::string_view label) {
		std::string text = "no such line";
		for (const MountedPartsReport::Section& section : report.sections)
			for (const MountedPartsReport::Line& line : section.lines)
				if (line.label == label) text = line.value + " | " + line.detail;
		return text;
	}

	Tests::Driver game{"", {.pictures = false}};
	const SessionPtr s = WorkshopSession::Open();
};

} // namespace

TEST_F(InstalledParts, TellsTunedPartsFromStockOnes) {
	const MountedPartsReport stock = MountedPartsReport::Make(s.get());
	EXPECT_EQ(stock.sections.size(), 5u);
	EXPECT_EQ(Line(stock, "Albero motore"), "<color=#9AA3AD>albero di serie</color> | corsa 51,0 mm");

	s->ApplyLevelPreset(*s->db->Level(3));
	s->vehicle->installedItemUids.push_back(s->save->AddItem("specchietto_tondo_cromato")->uid);
	// No item in the save has this uid. The report must pass over it, and the mirror's line below
	// must still be the last one labelled "Accessorio".
	s->vehicle->installedItemUids.push_back("gone");
	const MountedPartsReport tuned = MountedPartsReport::Make(s.get());
	EXPECT_TRUE(Line(tuned, "Marmitta").starts_with("Promax Classica | risonanza 7800 giri · accordo "));
	EXPECT_EQ(Line(tuned, "Accessorio"), "Specchietto tondo cromato | ");
	EXPECT_EQ(tuned.sections[4].name, "ALTRI PEZZI MONTATI");
}

TEST_F(InstalledParts, SaysTheSameOutsideTheWorkshop) {
	s->ApplyLevelPreset(*s->db->Level(2));
	const MountedPartsReport inside = MountedPartsReport::Make(s.get()), outside = MountedPartsReport::Make(nullptr);
	EXPECT_EQ(inside.title, outside.title);
	for (const char* label : {"Cilindro", "Primaria", "Frizione", "Cambio", "Potenza calcolata", "Getto max / min"})
		EXPECT_EQ(Line(inside, label), Line(outside, label));
}

TEST_F(InstalledParts, ListsNoEngineThatIsOnTheRack) {
	std::string reason;
	// Taking the engine off must remove the engine's own lines, while what belongs to the scooter
	// itself, such as the tyres, stays listed.
	ASSERT_TRUE(EngineRack::Unmount(*s->save, s->vehicle, "", reason)) << reason;
	const MountedPartsReport bare = MountedPartsReport::Make(s.get());
	EXPECT_TRUE(bare.title.ends_with("Allodolina senza motore")) << bare.title;
	EXPECT_EQ(Line(bare, "Cilindro"), "no such line");
	EXPECT_EQ(Line(bare, "Potenza calcolata"), "no such line");
	EXPECT_NE(Line(bare, "Gomme"), "no such line");
}
