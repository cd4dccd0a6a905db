/*
 * Times four small text jobs on fixed input: clipping a long reply with and without emoji,
 * matching a list marker, and parsing a transcript of JSON lines. The input is built before each
 * loop.
 */
#include "Platform/Expression.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Text.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

static void cutPlainReply(benchmark::State &state)
{
    // 53 UTF-16 units times 500 make 26,500, well above the limit of 16,000. The dash and the
    // quotes aren't ASCII, but each is still a single unit.
    const QString reply = u"The build is green again — 12 files changed, “done”. "_s.repeated(500);
    for (auto _ : state)
        benchmark::DoNotOptimize(Text::clipped(reply, 16000));
}
BENCHMARK(cutPlainReply)->Unit(benchmark::kMicrosecond);

static void cutReplyWithEmoji(benchmark::State &state)
{
    // The woman at the computer is one visible character made of four code points, or seven UTF-16
    // units, so a cut could fall inside it.
    const QString reply = u"✅ The build is green again 👩🏽‍💻, 12 files changed. "_s.repeated(500);
    for (auto _ : state)
        benchmark::DoNotOptimize(Text::clipped(reply, 16000));
}
BENCHMARK(cutReplyWithEmoji)->Unit(benchmark::kMicrosecond);

static void matchExpression(benchmark::State &state)
{
    // Static, so that the library's repeated calls of this function share one expression.
    static const Expression listMarker(uR"(^\d+[.)]\s+)");
    const QString line = u"12. Check the login screen"_s;
    for (auto _ : state)
        benchmark::DoNotOptimize(listMarker->match(line).hasMatch());
}
BENCHMARK(matchExpression);

static void readTranscript(benchmark::State &state)
{
    // In the raw strings `\n` stays a JSON escape of two characters. Only the last "\n" is a real
    // line break, so each row is one line.
    const QByteArray row = R"({"type":"assistant","message":{"role":"assistant","content":[{"type":"text","text":")"
        + QByteArray(R"(The build is green again.\n\nint main()\n{\n    return 0;\n}\n)").repeated(20)
        + R"("}]},"timestamp":"2025-06-01T12:00:00.000Z"})"
          "\n";
    // The division rounds down, so the transcript consists of whole rows and stays at or just
    // below 5 MB.
    const QByteArray transcript = row.repeated(5'000'000 / row.size());
    for (auto _ : state) {
        for (const QJsonObject &object : JsonLines(transcript))
            benchmark::DoNotOptimize(object["type"_L1]);
    }
    state.SetBytesProcessed(state.iterations() * transcript.size());
}
BENCHMARK(readTranscript)->Unit(benchmark::kMillisecond);
