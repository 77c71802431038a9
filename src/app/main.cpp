#include "app/start_up.h"

int main(int argc, char** argv) { return Torvella::App::Main(argc, argv); }
