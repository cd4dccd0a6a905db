#pragma once

#include "Home/MadeUpSession.h"

#include <QByteArray>

/// The files of one session, tool by tool. Each function returns the transcript.
namespace MadeUpTranscripts {

QString writeClaudeCode(const QString &home, const MadeUpSession &session);
QString writeCursor(const QString &home, const MadeUpSession &session);
QString writeGrok(const QString &grokHome, const MadeUpSession &session);
QString writeCodex(const QString &home, const MadeUpSession &session);
QString writePi(const QString &home, const MadeUpSession &session);

/// The form with $id, $folder, $title, $prompt, $answer, $output, $time and $ms filled in, fit for JSON.
QByteArray filled(QByteArray form, const MadeUpSession &session);

} // namespace MadeUpTranscripts
