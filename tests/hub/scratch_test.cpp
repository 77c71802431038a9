/*
 * Draws the showroom gallery and saves its picture, and what any camera with a target has drawn,
 * for looking at; it compares nothing.
 */
#include <gtest/gtest.h>
#include "engine/core/scenes.h"
#include "engine/core/files.h"
#include "engine/render/camera.h"
#include "support/driver.h"
#include "support/galleries.h"
using namespace Torvella;
TEST(Scratch, Mirror) {
	Tests::RegisterGalleries();
	Tests::Driver game("Gallery_Showroom", {.preset = 3});
	game.Seconds(2);
	game.Picture("/tmp/t5/m.png");
	for (auto* cam : Engine::Scenes::All<Engine::Camera>())
		if (cam->target) {
			Engine::Files::WriteWhole("/tmp/t5/mirror.png", Engine::EncodePng(cam->target->Width(), cam->target->Height(), 4, cam->target->Read()));
		}
}
