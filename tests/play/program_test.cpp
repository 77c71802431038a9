// The real program, as a player starts it: in a window, from a folder of its own.

#include <fstream>

#include <gmock/gmock.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include "engine/core/system.h"
#include "engine/render/graphics.h"
#include "support/driver.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
namespace fs = std::filesystem;

namespace {

class Process {
public:
	/// `environment`: "NAME=value", added to the test's own.
	Process(std::vector<std::string> words, std::vector<std::string> environment, const fs::path& folder) : id(fork()) {
		if (id != 0) return;
		fs::current_path(folder);
		prctl(PR_SET_PDEATHSIG, SIGKILL); // ends with the test, however that ends
		for (std::string& variable : environment) putenv(variable.data());
		std::vector<char*> arguments;
		for (std::string& word : words) arguments.push_back(word.data());
		arguments.push_back(nullptr);
		execvp(arguments[0], arguments.data());
		_exit(127);
	}
	Process(const Process&) = delete;
	~Process() {
		if (Runs()) Send(SIGKILL), Result();
	}
	void Send(int signal) { kill(id, signal); }
	bool Runs() {
		if (!ended) ended = waitpid(id, &status, WNOHANG) == id;
		return !ended;
	}
	/// Once it has ended: what it returned, or -1 when a signal struck it down.
	int Result() {
		if (!ended) ended = waitpid(id, &status, 0) == id;
		return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
	}

private:
	pid_t id;
	int status = 0;
	bool ended = false;
};

/// What one knows the menu by: the mean colours of small fields in the left third of the picture, where it stands. In
/// the rest the scooter turns.
class Impression {
public:
	/// `pixels`: rows of red, green, blue and one more byte each.
	Impression(const uint8_t* pixels, int width, int height) {
		const int third = width / 3;
		for (int y = 0; y < height; ++y)
			for (int x = 0; x < third; ++x)
				for (int c = 0; c < 3; ++c)
					fields[size_t(y * Rows / height * Columns + x * Columns / third)][size_t(c)] +=
						pixels[(y * width + x) * 4 + c];
		for (auto& field : fields)
			for (double& colour : field) colour /= double(third) / Columns * height / Rows;
	}
	/// How far a colour is off in the mean, 0..255.
	double From(const Impression& other) const {
		double sum = 0;
		for (size_t i = 0; i < fields.size(); ++i)
			for (int c = 0; c < 3; ++c) sum += std::abs(fields[i][c] - other.fields[i][c]);
		return sum / double(3 * fields.size());
	}

private:
	static constexpr int Columns = 20, Rows = 40;
	std::array<std::array<double, 3>, Columns * Rows> fields{};
};

/// A display that nobody sees, its picture in a file.
struct VirtualScreen {
	static constexpr int Width = 1280, Height = 800;

	explicit VirtualScreen(const fs::path& folder)
		: folder(folder),
		  server({"sh", "-c", "exec Xvfb -displayfd 3 -screen 0 1280x800x24 -nolisten tcp -fbdir . 3>display"}, {},
				 folder) {}

	/// Of the form ":5"; empty until it is there.
	std::string Name() const {
		std::ifstream file(folder / "display");
		std::string number;
		std::getline(file, number);
		return file.good() ? ":" + number : ""; // the line is whole
	}
	Impression Seen() const {
		Engine::Bytes file = Engine::Files::TryReadBytes(folder / "Xvfb_screen0").value_or(Engine::Bytes());
		const size_t pixels = size_t(Width) * Height * 4;
		if (file.size() < pixels) return {Engine::Bytes(pixels).data(), Width, Height};
		uint8_t* first = &file[file.size() - pixels]; // blue, green, red
		for (size_t i = 0; i < pixels; i += 4) std::swap(first[i], first[i + 2]);
		return {first, Width, Height};
	}

	const fs::path folder;
	Process server;
};

/// The menu as the tests' own driver draws it.
Impression Menu() {
	Tests::Driver game(AllodolaSim::SceneTransitionManager::HubScene,
					   {.preset = 1}); // as the game chooses without a card
	game.Seconds(1);
	game.Picture(game.DataFolder() / "menu.png");
	const Engine::Bytes rows = Engine::Graphics::ReadScreen(); // from the bottom up
	constexpr size_t Row = VirtualScreen::Width * 4;
	Engine::Bytes turned;
	for (size_t y = VirtualScreen::Height; y > 0; --y)
		turned.insert(turned.end(), &rows[(y - 1) * Row], &rows[y * Row - 1] + 1);
	return {turned.data(), VirtualScreen::Width, VirtualScreen::Height};
}

class Folder {
public:
	Folder() {
		std::string name = (fs::temp_directory_path() / "allodola-program-XXXXXX").string();
		path = mkdtemp(name.data());
	}
	~Folder() {
		std::error_code ignored;
		fs::remove_all(path, ignored);
	}
	fs::path path;
};

} // namespace

TEST(ProgramTest, ShowsItsMenuInAWindowAndEndsWithASavedCareer) {
	// Program and content run wherever they are copied.
	const Folder folder;
	const fs::path built = Engine::System::ProgramFolder(), copy = folder.path / "gioco", data = folder.path / "dati";
	fs::create_directory(copy);
	fs::copy(built / "allodola", copy);
	fs::copy(built / "content", copy / "content", fs::copy_options::recursive);
	fs::create_directory(data);

	const Impression menu = Menu();
	VirtualScreen screen(folder.path);
	while (screen.Name().empty()) {
		ASSERT_TRUE(screen.server.Runs()) << "Xvfb does not start";
		usleep(50'000);
	}
	Process game(
		{(copy / "allodola").string()},
		{"DISPLAY=" + screen.Name(), "XDG_DATA_HOME=" + data.string(), "SDL_VIDEODRIVER=x11", "SDL_AUDIODRIVER=dummy"},
		folder.path);
	while (screen.Seen().From(menu) > 3) {
		ASSERT_TRUE(game.Runs()) << "it has ended with " << game.Result();
		usleep(200'000);
	}
	game.Send(SIGTERM); // as when the window is closed
	EXPECT_EQ(game.Result(), 0);
	EXPECT_TRUE(fs::exists(data / "allodola/Slots/slot_1/torvella.tvs"));
	EXPECT_TRUE(fs::exists(data / "allodola/Slots/slot_1/slot.json"));
}
