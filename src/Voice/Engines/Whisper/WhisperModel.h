#pragma once

#include "Platform/Cases.h"

#include <QUrl>

/// The whisper.cpp models that can be downloaded. The label is the name that the user reads.
enum class WhisperModel { Tiny, Base, Small, SmallEn, DistillSmallEn };

CASES(WhisperModel, {Tiny, u"tiny", u"Whisper Tiny"}, {Base, u"base", u"Whisper Base"},
      {Small, u"small", u"Whisper Small ⭐"}, {SmallEn, u"small.en", u"Whisper Small (English)"},
      {DistillSmallEn, u"distil-small.en", u"Distil-Whisper Small EN"})

namespace WhisperModels {

QString fileName(WhisperModel model);
bool isEnglishOnly(WhisperModel model);

/// "465 MB"
QString downloadSizeLabel(WhisperModel model);
/// "best small balance · English"
QString description(WhisperModel model);
QString statusLine(WhisperModel model, bool isDownloaded);
QString downloadButtonTitle(WhisperModel model);

/// Names one revision of the file, so that its size and digest never change.
QUrl downloadURL(WhisperModel model);
qint64 expectedBytes(WhisperModel model);
QByteArray expectedSHA256(WhisperModel model);

} // namespace WhisperModels
