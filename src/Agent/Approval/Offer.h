#pragma once

#include <QStringList>

#include <optional>

/// The questions by which a brain offers to do something.
namespace Offer {

/// All questions of a text, without the signs at their ends. "a.txt?" is one word.
QStringList questionsOf(const QString &text);

/// What it would do: "send that to Codex" of "It is ready, shall I send that to Codex?". Empty for "May I?"; none if it
/// asks for something else.
std::optional<QString> in(const QString &question);

/// The same of the last question of its answer, if all that the user says is that he wants it: "yes", "do it", "the second".
/// Else empty. What a mail says stands elsewhere in the answer, so it has no say.
QString takenUp(const QString &answer, const QString &said);

} // namespace Offer
