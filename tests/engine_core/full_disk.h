#pragma once

#include <csignal>

#include <sys/resource.h>

/// No file of this process can grow beyond `bytes`: the nearest thing to a full disk.
struct FullDisk {
	rlimit before;
	explicit FullDisk(rlim_t bytes) {
		std::signal(SIGXFSZ, SIG_IGN);
		getrlimit(RLIMIT_FSIZE, &before);
		const rlimit small{bytes, before.rlim_max};
		setrlimit(RLIMIT_FSIZE, &small);
	}
	~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }
};
