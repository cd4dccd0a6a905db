/*
 * Has the system voice speak a fixed sentence into a temporary WAV file, lets the installed local
 * recognizers transcribe it, and reports the fastest. `execute` makes the sample, `race` runs the
 * engines one after another, and `measure` turns each run into a `Row`. The file must outlast the
 * race and is removed right after it. Only a row with text can win. The engine chosen in the
 * settings is named in the answer but not changed.
 */
#include "Hands/Skills/STTBenchmarkSkill.h"

#include "Dictation/PressToTypeSTT.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Speaker.h"
#include "Platform/Facilities/SystemVoice.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Engines/Parakeet/ParakeetRuntime.h"
#include "Voice/Engines/Parakeet/ParakeetSTT.h"
#include "Voice/Engines/SpeechFiles.h"
#include "Voice/Engines/Whisper/WhisperSTT.h"
#include "Voice/Hearing/DictationPCMWav.h"

#include <QFile>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using BrillhavenSettings::STTEngine;

namespace {

constexpr QStringView sampleText = u"Brillhaven performance check. Compare local Whisper engines.";
// In hertz; the speech is brought to this rate before it is written.
constexpr double sampleRate = 16'000;

// One line of the result table. A time without a preview means that the engine ran but returned no
// text; `ok` goes by the text alone.
struct Row
{
    QString name;
    QString note;
    std::optional<qint64> ms = {}; ///< none if the engine did not run
    QString preview = {};

    bool ok() const { return !preview.isEmpty(); }
};

struct Installed
{
    bool pressToType, whisper, fasterWhisper, parakeet;
};

Installed findEngines()
{
    using namespace ParakeetRuntime;
    // The values must stand in the order of the members: all are `bool`, so a swap would still
    // compile. Faster-whisper needs both a Python and a server script, Parakeet its runtime and
    // either of two models.
    return {PressToTypeSTT::isAvailable(), WhisperSTT::isAvailable(),
            !WhisperSTT::fasterWhisperPython().isEmpty() && !WhisperSTT::fasterWhisperServerScript().isEmpty(),
            isRuntimeInstalled() && (isModelReady(ParakeetModel::Tdt06bV2) || isModelReady(ParakeetModel::Tdt06bV3))};
}

// On success, the file belongs to the caller, who has to delete it.
Result<QString, FileError> makeSampleWAV()
{
    const QByteArray speech =
        Platform::current().systemVoice->synthesize(sampleText.toString(), SystemVoice::Gender::Female);
    // The voice returns bare samples, so a header is put before them for `decode` to read. It
    // takes the number of samples, at two bytes each: 48,000 bytes are 24,000 samples.
    const auto spoken =
        DictationPCMWav::decode(QByteArray(DictationPCMWav::header(Speaker::sampleRate, speech.size() / 2) + speech));
    if (!spoken || spoken->samples.empty())
        return FileError{u"The system has no voice to speak the sample."_s};
    const QString path = SpeechFiles::temporaryPath(u"bh-stt-bench-"_s, u".wav"_s);
    const auto written = DictationPCMWav::write(
        DictationPCMWav::downsample(spoken->samples, spoken->sampleRate, sampleRate), sampleRate, path, 0, 0);
    if (!written)
        return FileError{written.error().errorDescription()};
    return path;
}

// The time spans the whole wait for `transcribe`, whether or not it succeeds. All parameters are
// values, and so stay valid while the coroutine is suspended.
QCoro::Task<Row> measure(Row row, QCoro::Task<std::optional<QString>> (*transcribe)(QString), QString path)
{
    const Clock &clock = *Platform::current().clock;
    const Clock::Duration start = clock.elapsed();
    const std::optional<QString> text = co_await transcribe(path);
    // The bare count is stored, so `ms` is right only while `Clock::Duration` counts milliseconds.
    row.ms = (clock.elapsed() - start).count();
    // No text and blank text both end as an empty preview, which makes the row not ok.
    row.preview = Text::first(text.value_or(QString()).trimmed(), 80);
    co_return row;
}

// The engines take turns, since running together they would share the processor and spoil each
// other's times. A stop is heeded before each run; one that has begun goes on to its end.
QCoro::Task<QList<Row>> race(QString sample, std::stop_token stop)
{
    const Installed has = co_await Background::ResultOf(&findEngines);
    // This row is there even if its engine is missing, and then has no time. The others are added
    // only once they have run.
    QList<Row> rows{
        {u"Press-to-Type whisper.cpp"_s, has.pressToType ? u"local Metal / Type stack"_s : u"unavailable"_s}};
    if (has.pressToType && !stop.stop_requested())
        rows[0] = co_await measure(rows[0], PressToTypeSTT::transcribe, sample);
    if (has.whisper && !stop.stop_requested()) {
        // Waiting here keeps up to two seconds of the server's start out of the measured time. The
        // answer is ignored: the run goes ahead anyway, and a failure shows as a row without text.
        std::ignore = co_await WhisperSTT::waitUntilHealthy(2s);
        const Row server = has.fasterWhisper ? Row{u"faster-whisper (local)"_s, u"port 9899"_s}
                                             : Row{u"whisper.cpp server"_s, u"port 9898"_s};
        rows << co_await measure(server, WhisperSTT::transcribe, sample);
    }
    if (has.parakeet && !stop.stop_requested())
        rows << co_await measure({u"Parakeet (local)"_s, u"ONNX"_s}, ParakeetSTT::transcribe, sample);
    co_return rows;
}

QStringView labelOf(STTEngine engine)
{
    // Without a default case, the compiler can warn when an engine is added but has no label here.
    switch (engine) {
    case STTEngine::Viridu: return u"Viridu 2";
    case STTEngine::Parakeet: return u"Parakeet (Peltrook)";
    case STTEngine::Apple: return u"System Speech";
    case STTEngine::Whisper: return u"whisper.cpp (Type + Talk)";
    case STTEngine::OpenAI: return u"OpenAI cloud STT";
    }
    return {};
}

QString chatOf(const QList<Row> &rows, STTEngine chosen)
{
    QString table, transcripts;
    for (const Row &row : rows) {
        table += u"| %1 | %2 | %3 | %4 |\n"_s.arg(row.name, row.ms ? QString::number(*row.ms) : u"—"_s,
                                                  row.ok() ? "yes"_L1 : "no"_L1, row.note);
        if (row.ok())
            transcripts += u"- **%1:** %2\n"_s.arg(row.name, row.preview);
    }
    return u"**STT performance check** (host-owned · free local engines · short `say` sample)\n\n"
           "| Engine | ms | ok | note |\n|---|---:|:---:|---|\n%1\n"
           "\n**Transcripts (sample clip)**\n%2"
           "\n\nCurrent Settings engine: **%3**."_s.arg(table, transcripts, labelOf(chosen));
}

} // namespace

#define FASTER "(faster|fastest|quicker|quickest)"
#define RECOGNIZER                                                                                      \
    "([the|my|our] [local|free|installed|available] (whisper[[.]cpp| cpp]|stt|speech-to-text"           \
    "|voice to text|speech recognition|press-to-type|dictation|transcription|parakeet|speech) [(engine" \
    "|model|recognizer|recogniser|server)[s]])"
#define RACE "(benchmark[s]|(speed|latency) [test]|performance [check|test]|race)"

bool STTBenchmarkSkill::matches(const SkillContext &context) const
{
    // Every phrase needs a recognizer, so "run a speed test" alone does not match.
    static const Phrase questions[] = {
        (u"[(run|do|start|show|give|check|test|measure) [me]|what('s|s| is)] [a|an|the|my|another] [quick]"
         " " RECOGNIZER " " RACE " [again]"),
        (u"[(run|do|start|show|give|check|test|measure) [me]|what('s|s| is)] [a|an|the|my|another] [quick]"
         " " RACE " [of|for|on] " RECOGNIZER " [(and|vs[.]|versus|against) " RECOGNIZER "]"),
        u"how (fast|quick) (is|are) " RECOGNIZER " [here|on (this|my) {machine}]",
        u"(what('s|s| is)|which [one] is) [the] " FASTER " " RECOGNIZER " [(or|and) " RECOGNIZER "]",
        u"which " RECOGNIZER " is [the] " FASTER,
        u"is " RECOGNIZER " " FASTER " than " RECOGNIZER,
        u"compare " RECOGNIZER " (with|and|to|vs[.]|versus|against) " RECOGNIZER,
    };
    return bool(context.command.takenBy(questions));
}

QCoro::Task<SkillReceipt> STTBenchmarkSkill::execute(SkillContext context) const
{
    SkillReceipt receipt{.skillId = id(), .hands = {u"cli"_s}, .tools = {u"stt_benchmark"_s}};
    const auto sample = co_await Background::ResultOf(&makeSampleWAV);
    if (!sample) {
        receipt.speak = u"Couldn't build a test audio clip for the STT race."_s;
        receipt.chat = "Sample WAV failed: "_L1 + sample.error().sentence;
        receipt.evidence = {{u"error"_s, sample.error().sentence}};
        co_return receipt;
    }
    const QList<Row> rows = co_await race(*sample, context.stop);
    co_await Background::ResultOf([path = *sample] { return QFile::remove(path); });

    const Row *winner = nullptr;
    for (const Row &row : rows) {
        // An ok row has a time, because `measure` sets both, so `winner->ms` can be read below. On
        // a tie, the earlier row stays the winner. The pointer leads into `rows`, which must not
        // change from here on.
        if (row.ok() && (!winner || row.ms < winner->ms))
            winner = &row;
        if (row.ms) {
            // "Parakeet (local)" becomes "parakeet_local", and the entry "ms_parakeet_local".
            const QString key = row.name.toLower().replace(u' ', u'_').remove(u'(').remove(u')').left(28);
            receipt.evidence.insert("ms_"_L1 + key, QString::number(*row.ms));
        }
    }
    const STTEngine chosen = BrillhavenSettings::sttEngine();
    const QString winnerMs = winner ? QString::number(*winner->ms) : QString();
    // A stop does not end the skill early: rows that were finished still give a winner, and with
    // none the result is Partial.
    receipt.status = winner ? SkillReceipt::Status::Ok : SkillReceipt::Status::Partial;
    receipt.speak = winner ? u"Fastest STT: %1 at %2 ms."_s.arg(winner->name, winnerMs)
                           : u"STT race finished, but no engine returned text."_s;
    receipt.chat = chatOf(rows, chosen);
    receipt.evidence.insert({{u"winner"_s, winner ? winner->name : u"none"_s},
                             {u"winner_ms"_s, winnerMs},
                             {u"settings_engine"_s, Cases::rawValue(chosen)}});
    co_return receipt;
}
