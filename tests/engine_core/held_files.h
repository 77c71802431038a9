#pragma once

#include <sys/resource.h>

/// This process can open no more files: the nearest thing to another program that holds them.
struct HeldFiles {
	rlimit before;
	HeldFiles() {
		getrlimit(RLIMIT_NOFILE, &before);
		const rlimit none{0, before.rlim_max};
		setrlimit(RLIMIT_NOFILE, &none);
	}
	~HeldFiles() { setrlimit(RLIMIT_NOFILE, &before); }
};
