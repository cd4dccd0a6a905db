/*
 * Builds the JSON command that asks a worker to transcribe a file, and turns the worker's reply
 * into text or an error.
 */
#include "Voice/Engines/Worker/STTWorkerProtocol.h"

using namespace Qt::StringLiterals;

QJsonObject STTWorkerProtocol::request(const QString &audioPath)
{
    return {{u"cmd"_s, u"transcribe"_s}, {u"path"_s, audioPath}};
}

Transcription STTWorkerProtocol::transcript(const PersistentWorker::Reply &reply, const SpeechError &emptyOutput)
{
    if (!reply)
        return reply.error();
    // A missing "ok" counts as false. Text of blanks alone is trimmed to nothing and becomes the
    // caller's `emptyOutput`.
    if (!reply->value("ok"_L1).toBool())
        return SpeechError::failed(reply->value("error"_L1).toString(u"unknown error"_s));
    const QString text = reply->value("text"_L1).toString().trimmed();
    if (text.isEmpty())
        return emptyOutput;
    return text;
}
