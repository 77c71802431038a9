/*
 * Makes invitation codes and posters and reads them back with zbar, a decoder independent of the
 * encoder. Matrices from the encoder are painted as grey pixels, and posters go from PNG through a
 * texture to the same grey form, so both end in one Decode. Saving and sharing run against a
 * gallery that can be made to fail, and the last test follows the link and the code through the
 * running game.
 */
#include <zbar.h>

#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "online/account/app_version_gate.h"
#include "online/invitations/invite_banner.h"
#include "online/invitations/invite_poster.h"
#include "online/invitations/qr_encoder.h"
#include "online/online_test.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Engine::Bytes;

namespace {

/// What somebody else's decoder reads in a grey picture, rows from the top.
std::string Decode(int width, int height, const std::vector<uint8_t>& grey) {
	zbar::Image image(unsigned(width), unsigned(height), "Y800", grey.data(), grey.size());
	zbar::ImageScanner scanner;
	// Everything is switched off before QR is switched on, so the order matters: a chance bar code
	// in a poster can't come first in the result.
	scanner.set_config(zbar::ZBAR_NONE, zbar::ZBAR_CFG_ENABLE, 0);
	scanner.set_config(zbar::ZBAR_QRCODE, zbar::ZBAR_CFG_ENABLE, 1);
	scanner.scan(image);
	const auto found = image.symbol_begin();
	return found == image.symbol_end() ? "" : found->get_data();
}

// Paints each module as 4 x 4 pixels inside the blank margin a reader needs. 21 modules give a
// side of 4 * (21 + 8) = 116 pixels.
std::string Decode(const QrEncoder::Matrix& modules) {
	constexpr int Pixels = 4, Margin = 4;
	const int count = int(modules.size()), side = Pixels * (count + 2 * Margin);
	std::vector<uint8_t> grey(size_t(side) * size_t(side), 255);
	for (int y = 0; y < side; ++y)
		for (int x = 0; x < side; ++x) {
			// With 21 modules, pixels 0 to 15 give -4 to -1 and stay white, pixel 16 gives module
			// 0, pixel 99 gives 20, and pixel 100 gives 21, margin again.
			const int row = y / Pixels - Margin, column = x / Pixels - Margin;
			if (row < 0 || row >= count || column < 0 || column >= count) continue;
			if (modules[size_t(row)][size_t(column)]) grey[size_t(y * side + x)] = 0;
		}
	return Decode(side, side, grey);
}

/// A phone's, which may be full.
struct Gallery final : Engine::Device::PhoneServices {
	bool full = false;
	std::string SaveToGallery(Engine::ByteView, std::string_view) override { return full ? "memoria piena" : ""; }
	bool SharePicture(Engine::ByteView, std::string_view) override { return true; }
};

class InvitationTest : public Tests::OnlineTest {};

} // namespace

TEST(QrEncoderTest, EveryVersionIsReadByAnotherDecoder) {
	// The pairs probe the limits: 14 bytes still fit version 1 and 15 need version 2, while 213
	// fill version 10, whose side is 17 + 4 * 10 = 57 modules.
	for (const auto& [bytes, version] : {std::pair(1, 1),
										 {14, 1},
										 {15, 2},
										 {40, 3},
										 {60, 4},
										 {80, 5},
										 {100, 6},
										 {120, 7},
										 {150, 8},
										 {170, 9},
										 {190, 10},
										 {213, 10}}) {
		std::string text = "https://torvella.example/scarica?codice=TV-1234&x=";
		while (int(text.size()) < bytes) text += char('a' + text.size() % 26);
		text.resize(size_t(bytes));
		const QrEncoder::Matrix modules = QrEncoder::Encode(text);
		EXPECT_EQ(modules.size(), size_t(17 + 4 * version)) << bytes;
		EXPECT_EQ(Decode(modules), text);
	}
	EXPECT_EQ(QrEncoder::Encode("").size(), 21u);
	EXPECT_THROW(QrEncoder::Encode(std::string(214, 'a')), std::invalid_argument);
}

TEST(InvitePosterTest, WritesAPlainPng) {
	const Bytes png = InvitePoster::Png(2, 2, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12});
	const auto picture = Engine::Texture::FromPicture("x", png, {});
	ASSERT_TRUE(picture);
	EXPECT_EQ(picture->Width(), 2);
	const Bytes end(png.end() - 12, png.end());
	EXPECT_EQ(end, (Bytes{0, 0, 0, 0, 'I', 'E', 'N', 'D', 0xAE, 0x42, 0x60, 0x82}));
	// The signature takes 8 bytes and the IHDR chunk 25, so the IDAT length is at 33. Its data
	// starts at 41; skipping the 2-byte zlib header gives 43, and the 4-byte checksum at the end
	// makes it length - 6.
	const uint32_t length = uint32_t(png[33] << 24 | png[34] << 16 | png[35] << 8 | png[36]);
	const auto lines = Engine::Crypto::Inflate(Engine::ByteView(png).subspan(43, length - 6), 100);
	EXPECT_EQ(lines, (Bytes{0, 7, 8, 9, 10, 11, 12, 0, 1, 2, 3, 4, 5, 6})) << "from the top row";
}

TEST(InvitePosterTest, CanBeScanned) {
	const Tests::Driver game;
	for (const size_t length : {1, 213})
		for (const bool vertical : {false, true}) {
			const std::string link(length, 'a');
			const Bytes png = InvitePoster::Render(vertical, link, "TV-1234", 1000);
			const auto poster = Engine::Texture::FromPicture("Locandina", png, {});
			ASSERT_TRUE(poster);
			const Bytes rgba = poster->Read(); // rows from the bottom
			const size_t width = size_t(poster->Width()), height = size_t(poster->Height());
			std::vector<uint8_t> grey(width * height);
			for (size_t y = 0; y < height; ++y)
				for (size_t x = 0; x < width; ++x) grey[y * width + x] = rgba[((height - 1 - y) * width + x) * 4 + 1];
			EXPECT_EQ(Decode(int(width), int(height), grey), link) << vertical;
		}
}

TEST(InvitePosterTest, OnlyASavedPosterIsShared) {
	auto services = std::make_unique<Gallery>();
	Gallery& gallery = *services;
	Engine::Device::SetPhone(std::move(services));
	EXPECT_TRUE(InvitePoster::Save({1}, "a.png").starts_with("Locandina salvata"));
	EXPECT_TRUE(InvitePoster::Share("ciao"));
	gallery.full = true;
	EXPECT_EQ(InvitePoster::Save({1}, "a.png"), "Salvataggio non riuscito: memoria piena");
	// The earlier save succeeded and SharePicture would say yes, so the refusal can only come from
	// the failed save.
	EXPECT_FALSE(InvitePoster::Share("ciao"));
	Engine::Device::SetPhone(nullptr);
}

TEST_F(InvitationTest, TheMessageGoesToTheClipboard) {
	InviteAndEarnBanner::Share();
	EXPECT_TRUE(game.Sees("Entra col tuo account per avere il codice invito."));
	SignInAndPlay();
	// 325 bytes: the message must carry them whole, but the encoder stops at 213.
	AppVersionGate::LastApkUrl = "https://torvella.example/" + std::string(300, 'x');
	InviteAndEarnBanner::Share();
	const std::string message = Engine::Device::Clipboard();
	EXPECT_NE(message.find(AppVersionGate::LastApkUrl), std::string::npos);
	EXPECT_TRUE(message.ends_with(CloudSession::ClientCode()));

	InviteAndEarnBanner::ShowQr(); // a link that no code can hold
	EXPECT_TRUE(game.Sees("Codice invito: " + CloudSession::ClientCode()));
	game.Click("Chiudi");
	EXPECT_FALSE(game.Sees("INQUADRA"));
	AppVersionGate::LastApkUrl.clear();
}
