/*
 * Times the parser of server-sent events on a stream of 10,000 equal events, cut into pieces of
 * three sizes.
 */
#include "Platform/Network/ServerSentEvents.h"

#include <benchmark/benchmark.h>

#include <algorithm>

/// A long answer of a language model, in pieces as large as the network hands them over.
static void readEventStream(benchmark::State &state)
{
    const QByteArray event =
        "event: content_block_delta\n"
        "data: {\"type\":\"content_block_delta\",\"index\":1,\"delta\":{\"type\":\"text_delta\",\"text\":\" in mid-May\"}}\n\n";
    const QByteArray stream = event.repeated(10'000);
    const qsizetype pieceSize = state.range(0);
    for (auto _ : state) {
        // A new parser for each pass, so nothing left from the last stream gets into this one.
        ServerSentEvents events;
        // An event has 126 bytes, so pieces of 100 cut through every event, while one of 64 KiB
        // holds about 520. The last piece is shortened to what is left, as `sliced` must stay
        // within the view.
        for (qsizetype at = 0; at < stream.size(); at += pieceSize)
            benchmark::DoNotOptimize(
                events.read(QByteArrayView(stream).sliced(at, std::min(pieceSize, stream.size() - at))));
    }
    state.SetBytesProcessed(state.iterations() * stream.size());
}
BENCHMARK(readEventStream)->Arg(100)->Arg(1400)->Arg(64 * 1024)->Unit(benchmark::kMillisecond);
