#pragma once

#include "Platform/Result.h"

#include <QString>

/// Why a speech engine gave no text, or a model did not arrive.
struct SpeechError
{
    enum Kind {
        Failed,
        RuntimeMissing,
        ModelMissing,
        EmptyOutput, ///< nothing was said
        TranslateUnsupported,
        Timeout,
        AlreadyDownloading,
        Cancelled,
    };
    Kind kind;
    QString sentence;

    static SpeechError failed(QString sentence) { return {Failed, std::move(sentence)}; }
    static SpeechError cancelled() { return {Cancelled, QStringLiteral("Cancelled.")}; }

    bool operator==(const SpeechError &) const = default;
};

/// What was heard, trimmed and never empty.
using Transcription = Result<QString, SpeechError>;
