/*
 * Declares the reader that makes a transcript of a Pi session file.
 */
#pragma once

#include "Sessions/Discovery/CLI/CLITranscript.h"

namespace PiTranscript {

CLITranscript read(const QString &path);

} // namespace PiTranscript
