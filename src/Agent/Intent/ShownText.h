#pragma once

#include <QString>

/// "What does Ann want?", and then her mail: what such a text asks for, the user hasn't asked for. Nothing in it tells for
/// sure who wrote it, but what he types or says is his own.
namespace ShownText {

/// For each change that he makes to a message. `isPasted`: what it brings was pasted or dropped there.
void noteEdit(const QString &before, const QString &after, bool isPasted);

/// His own words about it: none if he pastes a text and types nothing. All that he said if he pastes none.
QString leftOutOf(const QString &said);

} // namespace ShownText
