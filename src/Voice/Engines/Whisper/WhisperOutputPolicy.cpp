/*
 * Turns a finished run of whisper.cpp's command into a transcript or an error. A bad exit code
 * decides at once; otherwise the text file is tried first, then standard output, and last the
 * error output is searched for a complaint. Text that is only a stock phrase counts as no output.
 */
#include "Voice/Engines/Whisper/WhisperOutputPolicy.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

static QStringList lines(const QByteArray &bytes)
{
    // Bytes that aren't valid UTF-8 count as no text. A "\r\n" leaves an empty line behind, which
    // `simplified` later swallows.
    QStringList all = Text::fromUtf8(bytes).value_or(QString()).replace(u'\r', u'\n').split(u'\n');
    for (QString &line : all)
        line = line.trimmed();
    return all;
}

static QString postProcess(QStringList lines)
{
    lines.removeIf(
        [](const QString &line) { return Text::startsWithAny(line, {u"whisper_", u"system_info:", u"main:"}); });
    return lines.join(u' ').simplified();
}

/// Whether these are words that the models tend to make up for silence.
static bool isNoSpeech(const QString &text)
{
    // Only the whole text is compared, without its outer marks: "Thank you." is dropped, but
    // "Thank you, Tom." stays.
    const QString lower = text.toLower();
    QStringView core = lower;
    const QStringView marks = u".!?";
    while (!core.isEmpty() && marks.contains(core.front()))
        core = core.sliced(1);
    while (!core.isEmpty() && marks.contains(core.back()))
        core.chop(1);
    return Text::isAmong(core,
                         {u"you", u"thank you", u"thanks for watching", u"thanks for listening", u"subscribe", u"the",
                          u"a", u"this", u"use this", u"hmm", u"uh"});
}

Transcription WhisperOutputPolicy::transcript(const ChildProcess::Finished &run, const QByteArray &textFile)
{
    if (run.exitCode != 0) {
        const QString errors = QString::fromUtf8(run.errors).trimmed();
        return SpeechError::failed(errors.isEmpty() ? u"whisper-cli exited %1"_s.arg(run.exitCode) : errors);
    }

    QString text = postProcess(lines(textFile));
    if (text.isEmpty()) {
        QStringList output = lines(run.output);
        // Standard output may also carry a line about the processing time, which isn't speech.
        output.removeIf([](const QString &line) { return line.contains("processing"_L1) && line.contains("ms"_L1); });
        text = postProcess(output);
    }
    if (text.isEmpty()) {
        // whisper.cpp exits with 0 even if it can't read the sound or doesn't know the language.
        if (const QStringList complaints = lines(run.errors).filter(u"error:"); !complaints.isEmpty())
            return SpeechError::failed(complaints.first());
    }
    if (text.isEmpty() || isNoSpeech(text))
        return emptyOutput;
    return text;
}
