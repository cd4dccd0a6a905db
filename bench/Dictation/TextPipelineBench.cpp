/*
 * Times the cleaning of a dictated text: fillers are stripped, the dictionary is applied, and
 * snippets are expanded. Pipeline holds the text and both stores, and its cleaned() runs these
 * steps in that order. The benchmarks differ in what they add to it: nothing, a dictionary set
 * anew each time, or the articulate step.
 */
#include "Dictation/Text/ArticulateService.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"
#include "Dictation/Text/TranscriptFormatter.h"

#include "TestPlatform.h"

#include <benchmark/benchmark.h>

using namespace Qt::StringLiterals;

namespace {

/// 200 words, and a dictionary of 1,000 pairs of which some are among them. The aim is 5 ms.
struct Pipeline
{
    TestPlatform platform;
    DictionaryStore dictionary;
    SnippetStore snippets;
    QString speech;

    Pipeline()
    {
        QList<DictionaryEntry> entries = dictionary.entries();
        while (entries.size() < 1000) {
            // The list's size numbers the entry: 101 gives "term101", and 102 gives "the module
            // 102".
            const QString find = entries.size() % 2 ? u"term%1"_s : u"the module %1"_s;
            entries << DictionaryEntry{QUuid::createUuid(), find.arg(entries.size()), u"Name%1"_s.arg(entries.size())};
        }
        dictionary.setEntries(entries);
        snippets.add(u"sig"_s, u"Yours"_s);
        // Ten sentences of twenty words. They name term101, term103 and so on to term119, as only
        // odd numbers are terms.
        for (int sentence = 0; sentence < 10; ++sentence) {
            speech +=
                u"Um, I wanna open the the term%1 in vs code and then, uh, actually fix main.cpp before it ships today. "_s
                    .arg(101 + 2 * sentence);
        }
    }

    QString cleaned() const
    {
        const QString text = dictionary.apply(TranscriptFormatter::restripCoreFillers(speech));
        return snippets.expand(text).value_or(text);
    }
};

} // namespace

static void cleanDictation(benchmark::State &state)
{
    const Pipeline pipeline;
    for (auto _ : state)
        benchmark::DoNotOptimize(pipeline.cleaned());
}
BENCHMARK(cleanDictation)->Unit(benchmark::kMillisecond);

static void cleanDictationAfterDictionaryChanged(benchmark::State &state)
{
    Pipeline pipeline;
    for (auto _ : state) {
        // The entries stay the same, but taking in a thousand of them now counts in each round.
        pipeline.dictionary.setEntries(pipeline.dictionary.entries());
        benchmark::DoNotOptimize(pipeline.cleaned());
    }
}
BENCHMARK(cleanDictationAfterDictionaryChanged)->Unit(benchmark::kMillisecond);

static void articulateDictation(benchmark::State &state)
{
    const Pipeline pipeline;
    // The dictionary goes over the text a second time, after articulate has reworked it.
    for (auto _ : state)
        benchmark::DoNotOptimize(pipeline.dictionary.apply(ArticulateService::articulate(pipeline.cleaned())));
}
BENCHMARK(articulateDictation)->Unit(benchmark::kMillisecond);
