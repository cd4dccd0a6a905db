#include "Dictation/Text/SentenceSpacing.h"

#include "Platform/Text.h"

QString SentenceSpacing::characterBefore(const QString &utf16Text, qsizetype utf16Location)
{
    if (utf16Location < 1 || utf16Location > utf16Text.size())
        return {};
    const qsizetype length = utf16Location > 1 && utf16Text[utf16Location - 1].isLowSurrogate() ? 2 : 1;
    return utf16Text.mid(utf16Location - length, length);
}

bool SentenceSpacing::needsLeadingSpace(const QString &previousCharacter, const QString &text)
{
    return Text::isAmong(previousCharacter, sentenceTerminators)
        && QChar::isLetter(char32_t(text.left(2).toUcs4().value(0)));
}

QString SentenceSpacing::applyingLeadingSpace(const QString &previousCharacter, const QString &text)
{
    return needsLeadingSpace(previousCharacter, text) ? QString(u' ' + text) : text;
}
