#pragma once

#include <QString>

/// "What does Ann want?", and then her mail: what such a text asks for, the user hasn't asked for.
namespace ShownText {

/// His own words about it, before or behind it: none if he pastes a letter and says nothing. All that he said if he shows
/// no such text.
QString leftOutOf(const QString &said, const QString &assistantName);

} // namespace ShownText
