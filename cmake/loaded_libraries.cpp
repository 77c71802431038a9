// For the sanitizers: what a graphics driver keeps to the end of the program is found through its own variables, so its
// libraries stay loaded. Otherwise every window would count as a leak.
extern "C" int dlclose(void*) { return 0; }

/// Leaks that are none of ours: the window's library never closes its connection to the desktop's message bus.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1.so\n"; }
