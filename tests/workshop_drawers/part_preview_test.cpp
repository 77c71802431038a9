/*
 * Checks the two ways in which a part is pictured: the 3D preview, by its caption and number of
 * pieces, and the thumbnails, by what their callbacks receive. The preview answers within the
 * call, while a thumbnail may arrive some frames later, so that test waits. The driver runs with
 * pictures on here, because real pixels are read back.
 */
#include "workshop_drawers/parts/part_preview.h"

#include <gtest/gtest.h>

#include "data/catalogue/database_manager.h"
#include "support/driver.h"
#include "workshop_drawers/parts/part_thumbnails.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::TexturePtr;

namespace {

class Preview : public testing::Test {
protected:
	Tests::Driver game{""};
	ShopPreview3D& preview = ShopPreview3D::Build(Engine::Canvas::Create("Negozio", 10).node(), {});

	void Show(const char* partId) { preview.Show(DatabaseManager::GetPart(partId)); }
	/// The range of grey in the picture: a part stands out from its background.
	static int Contrast(const TexturePtr& picture) {
		const Engine::Bytes pixels = picture->Read();
		int darkest = 255, brightest = 0;
		// Steps over four bytes for each pixel and reads only the first channel. With 40 as the
		// darkest value and 200 as the brightest the result is 160; a plain area gives 0.
		for (size_t i = 0; i < pixels.size(); i += 4) {
			darkest = std::min<int>(darkest, pixels[i]);
			brightest = std::max<int>(brightest, pixels[i]);
		}
		return brightest - darkest;
	}
};

} // namespace

TEST_F(Preview, ShowsEveryKindOfPart) {
	struct Case {
		const char *part, *caption;
		int pieces;
	};
	for (const Case& c : {
			 Case{"cambio_allodola_cambio_4_marce_originale", "Modello 3D indicativo: gruppo cambio 4 marce", 7},
			 Case{"cambio_vmc_vmc_5_marce", "Modello 3D indicativo: gruppo cambio 5 marce", 8},
			 Case{"carter_allodola_carter_originale_allodola", "Modello 3D indicativo: semicarter Vudazaruzo originali",
				  2},
			 Case{"carter_vmc_vmc_x1_lamellare",
				  "Modello 3D indicativo: semicarter Vudazaruzo rinforzati, finitura CNC con pacco lamellare", 2},
			 Case{"scarico_allodola_siluro_ru3",
				  "Modello 3D dedicato: 2. Siluro Touring (gruppo 1: Originale & Touring)", 2},
			 Case{"scarico_quattrini_quattrini_m3xc", "Modello 3D dedicato: 6. Espansione Racing High-End", 3},
			 Case{"freni_vari_disco_freno_flottante_200_mm",
				  "Modello 3D dedicato: kit freno a disco, pezzo 3 di 6: disco freno", 1},
			 Case{"gomme_sport_soft", "Modello 3D dedicato: gomma 3.00-10", 3},
			 Case{"cerchi_lamiera_scomponibili", "Anteprima 3D non disponibile", 0},
			 Case{"specchietto_tondo_cromato", "Anteprima 3D non disponibile: mancano le quote di questo pezzo", 0},
		 }) {
		Show(c.part);
		// Only the beginning is compared, so a caption may go on with further details.
		EXPECT_TRUE(preview.Caption().starts_with(c.caption)) << preview.Caption();
		EXPECT_EQ(preview.ShownParts(), c.pieces) << c.part;
	}
	// Null empties the preview, so the part shown last leaves neither its caption nor its pieces
	// behind.
	preview.Show(nullptr);
	EXPECT_EQ(preview.Caption(), "");
	EXPECT_EQ(preview.ShownParts(), 0);
}

TEST_F(Preview, TakesOnePictureForAllWhoAsk) {
	std::vector<TexturePtr> taken;
	const auto take = [&](const TexturePtr& picture) { taken.push_back(picture); };
	PartThumbnails::Request("", take);
	// An empty id is answered within the call, with a null picture.
	EXPECT_EQ(taken, std::vector<TexturePtr>{nullptr});
	taken.clear();
	for (const char* part : {"cil_polini75ghisa", "no_such_part", "cil_polini75ghisa"})
		PartThumbnails::Request(part, take);
	ASSERT_TRUE(game.Wait([&] { return taken.size() == 3; }));
	// Both askers for the cylinder are served together with one picture, ahead of the unknown
	// part, although that was asked for second. The unknown part gets null, so its asker isn't
	// left waiting.
	EXPECT_EQ(taken[0], taken[1]);
	EXPECT_EQ(taken[2], nullptr);
	EXPECT_EQ(taken[0]->Width(), PartThumbnails::Size);
	EXPECT_GT(Contrast(taken[0]), 60);
	PartThumbnails::Request("cil_polini75ghisa", take); // at once
	EXPECT_EQ(taken.back(), taken[0]);
}
