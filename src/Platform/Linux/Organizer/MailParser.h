#pragma once

#include "Platform/Facilities/Mail.h"

#include <optional>

/// Reads the bytes of one mail, which may be cut off at its end.
namespace MailParser {

/// So much of a mail is read: its text comes before its attachments.
constexpr qint64 readBytes = 256 * 1024;
/// In characters. An agent is to get all of a mail that somebody wrote.
constexpr qsizetype longestText = 16'000;

/// The first header of that name, undecoded. Far quicker than `parse`.
QByteArray header(const QByteArray &mail, const QByteArray &name);

/// Loads GMime at the first call.
bool isAvailable();
/// None if it is no mail.
std::optional<EmailMessageSnapshot> parse(const QByteArray &mail);

} // namespace MailParser
