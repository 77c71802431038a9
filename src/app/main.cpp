#include "app/start_up.h"

#ifdef _WIN32
// Laptops with two graphics chips draw with the faster one for programs that export these.
extern "C" {
__declspec(dllexport) extern const unsigned long NvOptimusEnablement = 1;
__declspec(dllexport) extern const unsigned long AmdPowerXpressRequestHighPerformance = 1;
}
#endif

int main(int argc, char** argv) { return Torvella::App::Main(argc, argv); }
