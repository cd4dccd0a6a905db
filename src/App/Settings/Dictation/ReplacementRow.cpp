/*
 * Turns a stored pair of texts into a row for the editor, with line breaks shown as ⏎.
 */
#include "App/Settings/Dictation/ReplacementRow.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

ReplacementRow ReplacementRow::make(const QUuid &id, QString spoken, QString written)
{
    // `\r\n` is tried first, so a Windows line end gives one ⏎ and not two.
    static const Expression lineBreak(uR"(\r\n|\v)");
    return {id.toString(), spoken.replace(lineBreak, u" ⏎ "_s), written.replace(lineBreak, u" ⏎ "_s)};
}

#include "moc_ReplacementRow.cpp"
