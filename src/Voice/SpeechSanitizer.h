#pragma once

#include <QString>

/// Takes labels and markdown out of what a brain wrote.
namespace SpeechSanitizer {

inline constexpr qsizetype longestDisplayText = 16'000;
/// Leaves room for the markup of that; what lies beyond is not even read.
inline constexpr qsizetype longestReadText = 4 * longestDisplayText;
inline constexpr QStringView codeFence = u"```";
inline constexpr QStringView headingMark = u"## ";

/// The reply's "CHAT:" part, or all but its "SPEAK:" lines. Lines, list markers and table pipes stay.
QString sanitizeForDisplay(const QString &reply);
enum class Length { Display, Whole };
/// The same, but code stays as it was written, between two lines that are `codeFence`, and a heading begins with `headingMark`.
QString sanitizeForChat(const QString &reply, Length length = Length::Display);
/// The reply's "SPEAK:" part, or else the opening of what is shown: whole sentences on one line, and not many.
QString sanitizeForSpeech(const QString &reply);

/// What `sanitizeForDisplay` shows, with its markdown.
QString chatPart(const QString &reply);
QString stripSpeakChatLabels(QString text);
/// Code loses its fences and is otherwise left alone.
QString stripMarkdownNoise(const QString &text);

bool isSectionHeader(const QString &line);
bool isTableLine(QStringView line);

} // namespace SpeechSanitizer
