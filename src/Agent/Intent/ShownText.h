#pragma once

#include <QString>

/// "What does Ann want?", and then her mail: what such a text asks for, the user hasn't asked for.
namespace ShownText {

/// His own words about it, before or behind it. All that he said if he shows none.
QString leftOutOf(const QString &said);
bool isIn(const QString &said);

} // namespace ShownText
