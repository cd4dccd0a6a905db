/*
 * Defines what makes two hand-offs equal, and the reasons for holding one back; the string forms
 * of Intent become part of the keys.
 */
#pragma once

#include "Platform/Cases.h"

/// When two hand-offs are the same one.
namespace DeliveryIdempotencyPolicy {

enum class Intent { LivePaste, Sidecar };
CASES(Intent, {LivePaste, u"live_paste"}, {Sidecar, u"sidecar"})

enum class SuppressReason { InFlight, AlreadySent };
CASES(SuppressReason, {InFlight, u"in_flight"}, {AlreadySent, u"already_sent"})

struct BeginResult
{
    // Empty if the key was claimed and the order may go out.
    std::optional<SuppressReason> suppressed;
};

QString normalizeMessage(const QString &message);
QString messageDigest(const QString &message);
QString key(const QString &sessionID, const QString &message, Intent intent);

} // namespace DeliveryIdempotencyPolicy
