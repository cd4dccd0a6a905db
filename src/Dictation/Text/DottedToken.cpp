#include "Dictation/Text/DottedToken.h"

#include "Dictation/Text/Letters.h"
#include "Dictation/Text/Tables/DottedWords.h"

using namespace Letters;
using std::ranges::all_of;
using std::ranges::any_of;

static constexpr qsizetype longestLabel = 63;

static bool isLetterOrNumber(QStringView character)
{
    return isLetter(character) || isNumber(character);
}

static QStringList lettersOf(const QString &label)
{
    QStringList letters = Text::characters(label);
    letters.removeIf(std::not_fn(isLetter));
    return letters;
}

static bool isValidLabel(const QString &label)
{
    const QStringList characters = Text::characters(label);
    return !characters.isEmpty() && characters.size() <= longestLabel && isLetterOrNumber(characters.first())
        && isLetterOrNumber(characters.last()) && all_of(characters, DottedToken::isLabelCharacter);
}

static QString versionHead(const QString &label)
{
    return label.size() > 1 && label.startsWith(u'v', Qt::CaseInsensitive) ? label.sliced(1) : label;
}

static bool isVersion(QStringList labels)
{
    labels.first() = versionHead(labels.first());
    return all_of(labels, [](const QString &label) { return all_of(Text::characters(label), isNumber); });
}

static bool suffixCaseAllowed(const QString &label)
{
    const QStringList letters = lettersOf(label);
    return !letters.isEmpty() && (all_of(letters, isLowercase) || all_of(letters, isUppercase));
}

static bool isTitleWord(const QString &label)
{
    return isUppercase(label) && any_of(Text::characters(label), isLowercase);
}

static bool isAllCapsWord(const QString &label)
{
    const QStringList letters = lettersOf(label);
    return letters.size() >= 2 && all_of(letters, isUppercase);
}

static bool hasInternalCapital(const QString &label)
{
    const QStringList characters = Text::characters(label);
    return any_of(characters, isLowercase) && any_of(characters.mid(1), isUppercase);
}

static bool hasCodePunctuation(const QString &label)
{
    return label.contains(u'_') || label.contains(u'-') || any_of(Text::characters(label), isNumber);
}

bool DottedToken::isLabelCharacter(QStringView character)
{
    return isLetterOrNumber(character) || character == u"_" || character == u"-";
}

bool DottedToken::isLeadingDotfile(const QStringList &labels)
{
    return labels.size() >= 2 && labels[0].isEmpty() && Text::isAmong(labels[1].toLower(), DottedWords::dotfiles)
        && all_of(labels.mid(2), isValidLabel);
}

bool DottedToken::beginsWithDotfile(QStringView text)
{
    qsizetype end = 0;
    for (qsizetype i = 0; i < text.size() && (text[i] == u'.' || isLabelCharacter(text.sliced(i, 1))); ++i) {
        if (text[i] != u'.')
            end = i + 1;
    }
    return isLeadingDotfile(text.first(end).toString().split(u'.'));
}

bool DottedToken::tokenProtectsPeriod(const QString &token)
{
    const QStringList labels = token.split(u'.');
    if (isLeadingDotfile(labels))
        return true;
    if (labels.size() < 2 || !all_of(labels, isValidLabel))
        return false;
    if (isVersion(labels))
        return true;
    const QString suffix = labels.last().toLower();
    return suffixCaseAllowed(labels.last())
        && (Text::isAmong(suffix, DottedWords::topLevelDomains) || Text::isAmong(suffix, DottedWords::fileExtensions));
}

bool DottedToken::capitalizedWordStaysGlued(const QString &left, const QString &right, const QString &token)
{
    if (left.isEmpty() || right.isEmpty())
        return false;
    if (isLowercase(right))
        return true;
    const bool isInitial = Text::count(left) == 1 && isLetter(left);
    if (isTitleWord(right) && (isInitial || Text::isAmong(left.toLower(), DottedWords::honorifics)))
        return false;

    const QStringList labels = token.toLower().split(u'.', Qt::SkipEmptyParts);
    const bool hasThreeLabels = labels.size() > 2;
    return isAllCapsWord(right) || hasInternalCapital(left) || hasInternalCapital(right) || hasCodePunctuation(left)
        || hasCodePunctuation(right) || hasThreeLabels || Text::isAmong(labels.join(u'.'), DottedWords::dottedBrands);
}
