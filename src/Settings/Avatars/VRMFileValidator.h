#pragma once

#include "Platform/Result.h"

#include <QString>

#include <optional>

struct VRMInfo
{
    std::optional<QString> name;
    QString specVersion; ///< "1.0" or "0.x"
};

enum class VRMValidationError {
    TooSmall,
    TooLarge,
    NotGLB,
    UnsupportedVersion,
    LengthMismatch,
    MissingJSON,
    BadJSON,
    NotVRM,
    ExternalReference
};

/// Whether a file is a VRM model that needs no other file. Only its header and its description are read.
namespace VRMFileValidator {

using Verdict = Result<VRMInfo, VRMValidationError>;

inline constexpr qint64 largestFile = 67'108'864;

Verdict validateFile(const QString &path);
/// `start` holds at least the header and the first chunk.
Verdict validate(const QByteArray &start, qint64 fileSize);

} // namespace VRMFileValidator
