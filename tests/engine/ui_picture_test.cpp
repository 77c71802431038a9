/*
 * Draws interface canvases together with the scene and compares single pixels of the result.
 * Places and reading points are both fractions of the picture, so one can be checked against the
 * other. The first case lays a canvas over the whole picture, the second hangs one in the world,
 * and the third gives one to a camera with its own target.
 */
#include "engine/render_picture.h"
#include "engine/ui/graphic.h"

using namespace Torvella::Engine;

TEST_F(Pictures, CanvasesLieOverThePicture) {
	Canvas& canvas = Canvas::Create("Schermo", 10);
	Image::Create("Sinistra", &canvas.node(), {0.2f, 0.4f, 0.6f}).Transform().Place(0, 0, 0.5f, 1);
	Image::Create("Velo", &canvas.node(), {1, 1, 1, 0.5f}).Transform().Place(0, 0.5f, 1, 1);
	Image::Create("Acceso", &canvas.node(), {0.2f, 0.4f, 0.6f}).Transform().Place(0.8f, 0, 1, 0.2f);
	// The tint multiplies the colour: red goes from 0.2 to 0.4, which is 102 of 255.
	canvas.node().Child("Acceso")->Get<Image>()->SetTint({2, 1, 1});
	Draw();
	EXPECT_EQ(At(0.25f, 0.25f), (Pixel{51, 102, 153}));
	EXPECT_EQ(At(0.75f, 0.25f), (Pixel{0, 0, 0}));
	// Half of 255 rounds to 128; blending in linear light would give about 188.
	EXPECT_EQ(At(0.75f, 0.75f), (Pixel{128, 128, 128})); // blended as it is seen
	EXPECT_EQ(At(0.9f, 0.1f), (Pixel{102, 102, 153}));
}

TEST_F(Pictures, ACanvasInTheWorldIsHiddenByWhatIsNearer) {
	Canvas& sign = Canvas::CreateInWorld("Insegna", {4000, 4000});
	// 4000 units at 0.001 make a sign 4 world units wide.
	sign.node().SetLocalScale(0.001f);
	Image::Create("Fondo", &sign.node(), {0, 1, 0}).Transform().Fill();
	Loop::Frame(0, false);
	Draw();
	EXPECT_EQ(Middle(), (Pixel{0, 255, 0}));
	Place(Mesh::Cube(), Flat({1, 0, 0}), {0, 0, -1});
	Draw();
	EXPECT_EQ(Middle(), (Pixel{255, 0, 0}));
	EXPECT_EQ(At(0.1f, 0.5f), (Pixel{0, 255, 0}));
}

TEST_F(Pictures, ACanvasOfACameraIsInItsPictureAlone) {
	Camera& poster = Node::Create("Foto").Add<Camera>();
	poster.clear = Camera::Clear::Colour;
	poster.clearColour = {0, 0, 0};
	poster.layers = 0;
	poster.automatic = false;
	poster.target = Texture::CreateTarget("Manifesto", 40, 20, {});
	Canvas& canvas = Canvas::Create("Manifesto", 0);
	canvas.SetSpace(Canvas::Space::Camera, &poster);
	Image::Create("Fondo", &canvas.node(), {0, 0, 1}).Transform().Place(0.5f, 0, 1, 1);
	poster.Render(); // in the same frame: its layout is made now
	const Bytes pixels = poster.target->Read();
	EXPECT_EQ(pixels[2], 0);
	// Four bytes to a pixel: this is the blue of pixel 39, the last of the first row.
	EXPECT_EQ(pixels[39 * 4 + 2], 255);
	Draw();
	EXPECT_EQ(At(0.9f, 0.5f), (Pixel{0, 0, 0}));
}
