#pragma once

#include <filesystem>

#include <stdlib.h>

/// A folder of its own for a test, removed with everything in it.
struct TemporaryFolder {
	std::filesystem::path path;

	TemporaryFolder() {
		std::string name = (std::filesystem::temp_directory_path() / "allodola-test-XXXXXX").string();
		path = mkdtemp(name.data());
	}
	~TemporaryFolder() {
		std::error_code ignored;
		std::filesystem::remove_all(path, ignored);
	}

	std::filesystem::path operator/(std::string_view name) const { return path / name; }
	size_t FileCount() const {
		size_t count = 0;
		for (const auto& entry : std::filesystem::recursive_directory_iterator(path)) count += entry.is_regular_file();
		return count;
	}
};
