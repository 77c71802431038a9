#pragma once

#include "engine/core/files.h"

namespace Torvella::Engine {

/// Every `FileError` of the system, with what the player could do about it.
struct FileTrouble : FileError {
	enum class Cause {
		Gone,
		Held, // by another program, or the system can open no more now: it may pass
		DiskFull,
		Forbidden,
		Other
	};
	FileTrouble(const std::string& text, Cause cause) : FileError(text), cause(cause) {}
	Cause cause;
};

namespace Files {

/// What a file of the player's holds, or why that can't be had. What is refused stays so: it is to be set aside.
struct Reading {
	enum { Done, Gone, Held, Refused } result = Done;
	Bytes content;
	std::string problem; // for the log, when held or refused
};
Reading Read(const std::filesystem::path& path);

} // namespace Files

} // namespace Torvella::Engine
