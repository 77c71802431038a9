// For the sanitizers: what a graphics driver keeps to the end of the program is found through its own variables, so its
// libraries stay loaded. Otherwise every window would count as a leak.
extern "C" int dlclose(void*) { return 0; }
