// Measures the encryption and decryption of a match record, which the table saves after every claim.
#include "foundation/core/aes256.h"
#include "foundation/core/build_settings.h"

#include <benchmark/benchmark.h>

namespace {

const std::string &text() {
    static const BuildSettings settings("cipher.key = AAECAwQFBgcICQoLDA0ODwABAgMEBQYHCAkKCwwNDg8=\n"
                                        "cipher.vector = AAECAwQFBgcICQoLDA0ODwABAgMEBQYHCAkKCwwNDg8=");
    static const std::string text(100'000, 'x');
    BuildSettings::setCurrent(&settings);
    return text;
}

void encipher(benchmark::State &state) {
    for (auto _ : state)
        benchmark::DoNotOptimize(AES256::AES_Encrypt(text()));
}

void decipher(benchmark::State &state) {
    const std::string cipher = AES256::AES_Encrypt(text());
    for (auto _ : state)
        benchmark::DoNotOptimize(AES256::AES_Decrypt(cipher));
}

BENCHMARK(encipher)->Unit(benchmark::kMillisecond);
BENCHMARK(decipher)->Unit(benchmark::kMillisecond);

} // namespace

BENCHMARK_MAIN();
