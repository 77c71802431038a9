/*
 * Tests both kinds of update, the game's content and the app itself, from the published version
 * file to the installed result. Content sets are published on the back end, downloaded to a
 * staging folder and exchanged with the set in use; app packages come from a TLS server of the
 * test's own and go to a pretended Android installer. The updaters keep their state in statics, so
 * a test sets the update address first, starts a step and then polls the state. Version comparison
 * is tested last, on its own.
 */
#include "data/build_settings.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/content_store.h"
#include "data/catalogue/database_manager.h"
#include "data/catalogue/exhaust_database.h"
#include "engine/core/crypto.h"
#include "engine/core/device.h"
#include "engine/core/files.h"
#include "engine/core/http.h"
#include "engine/core/scenes.h"
#include "engine_core/loopback_server.h"
#include "online/account/app_version_gate.h"
#include "online/online_test.h"
#include "online/updates/content_set.h"
#include "online/updates/content_updater.h"
#include "online/updates/update_checker.h"
#include "online/updates/version_text.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::BackEnd;
using Tests::Online::Json;
using Content = InAppContentUpdater;
using testing::HasSubstr;

namespace {

std::string Hash(const std::string& text) { return Engine::Crypto::Hex(Engine::Crypto::Sha256(Engine::AsBytes(text))); }

class ContentUpdateTest : public Tests::OnlineTest {
protected:
	void SetUp() override { AppVersionGate::SetUpdateBase(backEnd.UpdateBase() + "/"); }
	// Publishes the text and returns an entry that matches it, so a test can falsify a single
	// field and leave the rest true.
	Json File(const std::string& path, const std::string& text) {
		backEnd.Publish("files/" + path, text);
		return {{"path", path},
				{"url", backEnd.UpdateBase() + "/files/" + path},
				{"bytes", text.size()},
				{"sha256", Hash(text)}};
	}
	/// Offers a set and takes it; the state in which that ends.
	Content::Stato Update(int version, const Json& files) {
		const Json manifest{
			{"contentVersion", version}, {"versionName", std::to_string(version) + ".0"}, {"files", files}};
		backEnd.Publish("content_version.json", manifest.dump());
		Content::CheckNow(true);
		EXPECT_TRUE(Await([] { return Content::State == Content::Stato::Disponibile; })) << Content::Message;
		Content::DownloadNow();
		// Relies on the order of the enum: each state after Download has to be an end, such as
		// Pronto or Errore. A passing state added there would stop the wait too early.
		EXPECT_TRUE(Await([] { return Content::State > Content::Stato::Download; }));
		return Content::State;
	}
	// A missing text reads like an empty one.
	static std::string Text() { return ContentStore::Text("Prova/testo").value_or(""); }
};

} // namespace

TEST_F(ContentUpdateTest, AGoodSetIsInUseAfterwardsAndABadOneLeavesItAlone) {
	ASSERT_EQ(Update(1, {File("Prova/testo.json", "uno"), File("Prova/altro.json", "resta")}), Content::Stato::Pronto)
		<< Content::Message;
	EXPECT_EQ(Text(), "uno");

	// Copies of one good entry, each with a single fault. "due" has 3 bytes, so announcing 4 makes
	// the download incomplete.
	Json shorter = File("Prova/testo.json", "due"), forged = shorter, escaping = shorter, rooted = shorter,
		 gone = shorter;
	shorter["bytes"] = 4;
	forged["sha256"] = Hash("tre");
	escaping["path"] = "../testo.json";
	rooted["path"] = "/tmp/testo.json";
	gone["url"] = backEnd.UpdateBase() + "/files/manca";
	// Needs a folder where the set in use already has a file called testo.json.
	Json unwritable = File("Prova/testo.json/sotto.json", "tre"); // as on a full disk
	const std::pair<Json, const char*> bad[] = {{unwritable, "Il disco non prende il file ("},
												{shorter, "File incompleto: "},
												{forged, "File danneggiato (controllo SHA-256): "},
												{escaping, "Pacchetto non valido: ../testo.json"},
												{rooted, "Pacchetto non valido: /tmp"},
												{gone, "Download interrotto ("}};
	// Version 2 can be offered again and again, because a failed set leaves version 1 in use.
	for (const auto& [file, message] : bad) {
		EXPECT_EQ(Update(2, Json::array({file})), Content::Stato::Errore);
		EXPECT_THAT(Content::Message, HasSubstr(message));
		EXPECT_EQ(Text(), "uno");
		EXPECT_FALSE(std::filesystem::exists(ContentStore::Root() / "staging_2")) << "it would fill the disk";
	}
	// Leftovers of another version's staging folder, which the next good update has to clear away.
	Engine::Files::WriteWhole(ContentStore::Root() / "staging_7/resti", std::string_view("di una partita interrotta"));
	// Has the same path as the file before it. If entries for another platform weren't skipped,
	// the text would become "android".
	Json other = File("Prova/testo.json", "android");
	other["platform"] = "android";
	EXPECT_EQ(Update(2, {File("Prova/testo.json", "due"), other}), Content::Stato::Pronto);
	EXPECT_EQ(Text(), "due");
	EXPECT_EQ(ContentStore::Text("Prova/altro"), "resta");
	EXPECT_EQ(ContentStore::LocalVersion(), 2);
	EXPECT_FALSE(std::filesystem::exists(ContentStore::Root() / "staging_7"));
}

TEST_F(ContentUpdateTest, TheExhaustsFiguresAreNewToo) {
	ASSERT_EQ(Update(1, Json::array({File("Database/ExhaustDatabase.json", R"({"exhausts":[{"id":"nuovo"}]})")})),
			  Content::Stato::Pronto);
	// The set is ready before the databases have been read again, hence the wait.
	EXPECT_TRUE(Await([] { return ExhaustDatabase::All().size() == 1; }));
	// The databases are static and outlive the test. The files must go before the reload, or the
	// same figures would be read once more.
	std::filesystem::remove_all(ContentStore::ActiveDir()); // for the tests after this one
	ExhaustDatabase::Reload();
	DatabaseManager::Reload();
}

TEST_F(ContentUpdateTest, AnExchangeThatBreaksOffLosesNothing) {
	ASSERT_EQ(Update(1, Json::array({File("Prova/testo.json", "uno")})), Content::Stato::Pronto);
	const std::filesystem::path elsewhere = "/dev/shm/allodola-staging"; // another disk: it can't be moved into place
	std::filesystem::create_directories(elsewhere);
	// Called directly, since a normal update stages beside the set in use, where the move would
	// succeed.
	EXPECT_THAT(ContentSet::Install(elsewhere, {}), HasSubstr("Installazione fallita: "));
	std::filesystem::remove_all(elsewhere);
	EXPECT_EQ(Text(), "uno");

	// A rename can't replace a folder that has something in it, so an older one has to make way.
	std::filesystem::remove_all(ContentStore::Root() / "previous");
	std::filesystem::rename(ContentStore::ActiveDir(), ContentStore::Root() / "previous"); // the power went out here
	ASSERT_EQ(Update(2, Json::array({File("Prova/altro.json", "due")})), Content::Stato::Pronto);
	// The new set doesn't contain this file: its text can only have come from the previous set,
	// recovered before the update.
	EXPECT_EQ(Text(), "uno");
}

TEST_F(ContentUpdateTest, ASetWithoutVehiclesIsPutAside) {
	// The file arrives intact, so the update first counts as ready. Only the reload finds no
	// vehicles; then the set is dropped, the version falls back to 0 and the game's own catalogue
	// serves again.
	ASSERT_EQ(Update(1, Json::array({File("Database/vehicles_database.json", "{}")})), Content::Stato::Pronto);
	EXPECT_TRUE(Await([] { return Content::State == Content::Stato::Errore; }));
	EXPECT_TRUE(DatabaseManager::Usable());
	EXPECT_EQ(ContentStore::LocalVersion(), 0);
}

TEST_F(ContentUpdateTest, TheReloadWaitsForTheEndOfARace) {
	// Comes before the listener is added, so the race itself isn't counted. Of the two loads at
	// the end, the first is the hub and the second the reload that had been waiting.
	Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
	int loaded = 0;
	const int listener = Engine::Scenes::Loaded.Add([&](const std::string&) { ++loaded; });
	ASSERT_EQ(Update(1, Json::array({File("Prova/testo.json", "uno")})), Content::Stato::Pronto);
	game.Seconds(3);
	EXPECT_EQ(loaded, 0);
	Engine::Scenes::LoadNow(AllodolaSim::SceneTransitionManager::HubScene);
	game.Seconds(1);
	EXPECT_EQ(loaded, 2);
	Engine::Scenes::Loaded.Remove(listener);
}

TEST_F(ContentUpdateTest, ChecksSayWhatTheyFound) {
	const auto check = [&](const std::string& manifest) {
		backEnd.Publish("content_version.json", manifest);
		Content::CheckNow(true);
		EXPECT_TRUE(Await([] { return Content::State != Content::Stato::Controllo; }));
		return Content::Message;
	};
	EXPECT_THAT(check("<html>"), HasSubstr("non valida"));
	EXPECT_THAT(check(R"({"contentVersion":0})"), HasSubstr("non valida"));
	EXPECT_THAT(check(R"({"contentVersion":3,"versionName":"3","minAppVersion":"99.0"})"),
				HasSubstr("richiede l'app 99.0"));
	EXPECT_EQ(Content::State, Content::Stato::Errore);
	// Without an address there is nothing to ask, so the empty manifest published by the call
	// plays no part.
	AppVersionGate::SetUpdateBase("");
	EXPECT_EQ(check(""), "Nessun aggiornamento dei contenuti disponibile.");
}

TEST_F(ContentUpdateTest, ACheckThatItsSceneCutsShortIsNotTheLast) {
	backEnd.Publish("version.json", R"({"versionName":"99.0"})");
	AppVersionGate::SetUpdateBase(backEnd.Url());
	// Keeps the check running until its scene, and the node it belongs to, are gone. A state stuck
	// at InCorso would then block each later check.
	backEnd.Fail("version.json", BackEnd::Fault::Stall);
	Engine::Node::Create("Garage").Add<UpdateChecker>();
	game.Frames(2);
	ASSERT_EQ(UpdateChecker::State, UpdateChecker::Stato::InCorso);
	Engine::Scenes::LoadNow(AllodolaSim::SceneTransitionManager::HubScene);
	backEnd.Resume();
	AppVersionGate::SetUpdateBase(backEnd.UpdateBase());
	UpdateChecker::CheckNow();
	EXPECT_TRUE(Await([] {
		// On a busy machine the new scene's first frame can last longer than a check waits.
		if (UpdateChecker::State == UpdateChecker::Stato::Errore) UpdateChecker::CheckNow();
		return UpdateChecker::Available();
	}));
}

namespace {

/// A phone whose installer answers as it is told.
struct FakePhone final : Engine::Device::PhoneServices {
	// Reads the file during the call, so the test can compare what really reached the installer.
	// The empty answer means it was accepted.
	std::string InstallPackage(const std::filesystem::path& file) override {
		installed = Engine::Files::ReadText(file);
		return "";
	}
	// The first two questions find the copy still going on, and the third finds it waiting for the
	// player's confirmation.
	std::string InstallStatus() override { return ++asked < 3 ? "copia 42" : "conferma"; }
	// Static because the phone is given away to the device; the tests have no other way to reach
	// it.
	static inline std::string installed;
	int asked = 0;
};

class AppUpdateTest : public Tests::OnlineTest {
protected:
	void SetUp() override {
		certificate.SaveTo(game.DataFolder() / "test.pem");
		Engine::Http::SetCertificates(game.DataFolder() / "test.pem");
		// The handlers read the members at each request, so a test can change version while the
		// server runs.
		host.server.Get("/version.json",
						[this](const auto&, auto& reply) { reply.set_content(version.dump(), "text/json"); });
		host.server.Get("/gioco.apk",
						[this](const auto&, auto& reply) { reply.set_content(package, "application/zip"); });
		host.Start();
		AppVersionGate::SetUpdateBase(host.Url(""));
		Engine::Device::SetPlatform(Engine::Device::Platform::Android);
		Engine::Device::SetPhone(std::make_unique<FakePhone>());
		FakePhone::installed.clear();
		// The spaces around the hash are deliberate: the good case passes only if they are
		// ignored.
		version = {{"versionName", "99.1"},
				   {"apkUrl", host.Url("/gioco.apk")},
				   {"apkBytes", package.size()},
				   {"apkSha256", " " + Hash(package) + " "}};
	}
	void TearDown() override {
		Engine::Device::SetPhone(nullptr);
		Engine::Device::SetPlatform(Engine::Device::Platform::Desktop);
		Engine::Http::SetCertificates({});
	}
	/// What the player reads in the end.
	std::string Update() {
		UpdateChecker::CheckNow();
		// The check has to end before the listener is added, so that what is heard belongs to the
		// download.
		EXPECT_TRUE(Await([] { return UpdateChecker::State != UpdateChecker::Stato::InCorso; }));
		std::string said;
		const int listener = UpdateChecker::Message.Add([&](const std::string& text) { said = text; });
		UpdateChecker::OpenDownload();
		EXPECT_TRUE(Await([&] { return !said.empty(); }));
		// The listener writes to a local and must be gone before this method returns.
		UpdateChecker::Message.Remove(listener);
		EXPECT_TRUE(Await([] { return !UpdateChecker::Downloading; }));
		return said;
	}

	// Must stay above host, which is built from it: members are initialised in the order of
	// declaration.
	const TestCertificate certificate;
	Loopback<httplib::SSLServer> host{certificate.certificate, certificate.key};
	const std::string package = std::string(1'000'000, 'p');
	Json version;
};

} // namespace

TEST_F(AppUpdateTest, OnlyAVerifiedPackageReachesTheInstaller) {
	EXPECT_THAT(Update(), HasSubstr("Conferma \"Aggiorna\""));
	EXPECT_EQ(FakePhone::installed, package);

	FakePhone::installed.clear();
	const std::tuple<const char*, Json, const char*> bad[] = {
		{"apkSha256", Hash("altro"), "NON autentico"},
		{"apkSha256", "", "impronta per verificarlo"},
		{"apkBytes", 1'000'001, "incompleto"},
		{"apkUrl", "https://altrove.example/gioco.apk", "non autorizzato"},
		{"apkUrl", "https://127.0.0.1@altrove.example/gioco.apk", "non autorizzato"},
	};
	const Json good = version;
	for (const auto& [field, value, said] : bad) {
		// Starts from the good version each time, or the faults would add up and hide which one
		// was noticed.
		version = good;
		version[field] = value;
		EXPECT_THAT(Update(), HasSubstr(said));
		EXPECT_EQ(FakePhone::installed, "");
	}
}

TEST_F(AppUpdateTest, NothingIsInstalledOnTheWordOfAPlainConnection) {
	AppVersionGate::SetUpdateBase(backEnd.UpdateBase());
	// The macro is a string literal joined to its neighbours, giving an https address. What
	// differs from the good case is also where version.json comes from.
	version["apkUrl"] = "https://giochi" UPDATE_STORAGE_SUFFIX "/gioco.apk";
	backEnd.Publish("version.json", version.dump());
	EXPECT_THAT(Update(), HasSubstr("non autorizzato"));
}

TEST(VersionTextTest, VersionsCompareByTheirParts) {
	// A part that is absent ranks below a zero, and parts compare as numbers: 10 is above 9,
	// though as text it would come first.
	EXPECT_TRUE(IsLowerVersion("1.4", "1.4.0"));
	EXPECT_TRUE(IsLowerVersion("1.9", "1.10"));
	EXPECT_FALSE(IsLowerVersion("1.4.0", "1.4"));
	// Versions have two to four parts, each a plain number: one part, five parts, a letter, a gap
	// or a sign is refused.
	for (const char* text : {"2", "1.2.3.4.5", "1.x", "", "1..2", "-1.2"}) EXPECT_FALSE(ParseVersion(text)) << text;
}
