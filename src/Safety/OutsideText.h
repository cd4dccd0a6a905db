#pragma once

#include <QString>

/// Names, subjects and words that somebody else chose: folders, branches, mail, an agent's answer. Shown or handed on,
/// they may neither begin a line of their own nor hold what nobody sees. What a brain reads of a stranger's also gets
/// a fence (`UntrustedContent::fence`).
namespace OutsideText {

/// For briefs, orders, prompts, notifications and the log. Line breaks become a space; control characters, marks that
/// turn the text around, tags and other unseen characters go. Joined emoji and the letters of all scripts stay.
QString oneLine(const QString &text);

/// As `oneLine`, but line feeds and tabs stay.
QString severalLines(const QString &text);

/// For what the user is asked to approve: nothing goes. What shows nothing is spelled out, a long blank becomes a count. A
/// host in an address stands in its ASCII form, as letters of other alphabets look like Latin ones.
QString spelledOut(const QString &text);

} // namespace OutsideText
