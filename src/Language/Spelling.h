#pragma once

#include <QStringList>

#include <optional>

/// How names, ids and paths stand in what the user says.
namespace Spelling {

/// What is said has no spelling: "harbour" may be written "harbor", and "grün" is called "gruen" on the disk.
QString inOneSpelling(QString lowerCase);

/// "claude:4f2a" and nothing else.
bool isSessionId(const QString &lowerCase);
/// Whatever may be an id, without the quotes and commas around it.
QStringList possibleIds(const QString &text);

struct Path
{
    QString before; ///< "codex in"
    QString folder; ///< "/code/lantern"
    bool isBelowHome = false;
};
/// "codex in ~/code/lantern/".
std::optional<Path> pathAtEnd(const QString &text);

/// The paths in the user's home that the text names, without the punctuation behind them.
QStringList pathsIn(const QString &text);
/// The path that ends the text, blanks included: "go on in '~/my notes'". Empty if there is none.
QString quotedPathAtEnd(const QString &text);

} // namespace Spelling
