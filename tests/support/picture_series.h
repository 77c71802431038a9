#pragma once

#include "support/driver.h"

namespace Torvella::Tests {

/// A folder of pictures of a game that is played meanwhile, for the programs in tests/tools. Their arguments are
/// FOLDER [WIDTH HEIGHT] [PRESET], the highest preset but one when none is named.
///
///     PictureSeries series(argc, argv);
///     Driver& game = series.Play("MainMenu_And_GarageHub");
///     series.See("GARE SU STRADA", "05_races");
class PictureSeries {
public:
	PictureSeries(int argc, char** argv); // without a folder it says what to write, and ends the program
	Driver& Play(std::string_view scene); // a new game with a data folder of its own; the one before ends
	Driver& Game() { return *game; }
	void Snap(const std::string& name); // at once
	void Take(const std::string& name); // when sliding panels and cameras have arrived
	void See(std::string_view press, const std::string& name);

private:
	std::filesystem::path folder;
	Driver::Options options;
	std::unique_ptr<Driver> game;
};

} // namespace Torvella::Tests
