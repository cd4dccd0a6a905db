#pragma once

#include "Platform/Result.h"

#include <QString>

struct CredentialFailure
{
    QString sentence;
};

/// How the saving or testing of a key, or the start of a sign-in, ended. No sentence holds the key.
using CredentialOutcome = Result<QString, CredentialFailure>;

inline QString sentenceOf(const CredentialOutcome &outcome)
{
    return outcome ? *outcome : outcome.error().sentence;
}
