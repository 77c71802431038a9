// Sealing a career as a save does it: AES-256-CBC, then HMAC-SHA256 over the result. 300 KB must take less than 1 ms.

#include <benchmark/benchmark.h>

#include "engine/core/crypto.h"

using namespace Torvella::Engine;

static void Seal300KB(benchmark::State& state) {
	const Bytes key = Crypto::RandomBytes(32), iv = Crypto::RandomBytes(16), plain = Crypto::RandomBytes(300 * 1024);
	for (auto _ : state) {
		const Bytes sealed = Crypto::EncryptAes(key, iv, plain);
		benchmark::DoNotOptimize(Crypto::HmacSha256(key, sealed));
	}
}
BENCHMARK(Seal300KB)->Unit(benchmark::kMillisecond);
