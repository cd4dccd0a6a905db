#include "Voice/SpeechSanitizer.h"

#include "Language/CodeFences.h"
#include "Language/Markdown/Markdown.h"
#include "Language/Markdown/PlainAnswer.h"

using namespace Qt::StringLiterals;

constexpr qsizetype longestDisplayText = 16'000;

/// Counts UTF-16 units, not whole characters: a single one may consist of thousands of joined emoji.
static qsizetype sizeToShow(QStringView text)
{
    constexpr qsizetype unitsPerEmoji = 16; // an emoji takes far longer to draw than a letter
    const auto isEmoji = [](QChar unit) { return unit >= u'\xD83C' && unit <= u'\xD83E'; };
    qsizetype size = 0;
    for (qsizetype room = longestDisplayText; room > 0 && size < text.size(); ++size)
        room -= isEmoji(text[size]) ? unitsPerEmoji : 1;
    return size > 0 && size < text.size() && text[size - 1].isHighSurrogate() ? size - 1 : size;
}

QString SpeechSanitizer::cutForDisplay(const QString &text)
{
    QString shown = text.left(sizeToShow(text));
    if (shown.size() == text.size())
        return text;
    CodeFences fences;
    for (const QStringView line : QStringView(shown).tokenize(u'\n'))
        fences.isFence(line);
    if (fences.isOpen()) // so that the note below isn't shown as code
        shown += "\n```"_L1;
    return shown.trimmed() + u"\n\n_…truncated for display — say “show full details” if you need the rest._"_s;
}

QString SpeechSanitizer::sanitizeForDisplay(const QString &reply)
{
    return stripMarkdownNoise(cutForDisplay(TurnAnswer::written(reply).display));
}

QString SpeechSanitizer::stripMarkdownNoise(const QString &text)
{
    return PlainAnswer::of(Markdown::read(text));
}
