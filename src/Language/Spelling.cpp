/*
 * Matches plain text and keeps no state: one function levels spellings for comparison, the others
 * recognise ids and cut out paths. None looks at the disk, so a path found here need not exist.
 */
#include "Language/Spelling.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

QString Spelling::inOneSpelling(QString lowerCase)
{
    // Three letters must stand before "our", so "colour" changes but "four" does not. "raise"
    // becomes "raize", so the result is only good for comparing with text levelled in the same
    // way.
    static const Expression colour(uR"((?<=\pL{3})our)"), centre(uR"((?<=\pL{2}[bt])re(?=s?\b))"),
        catalogue(uR"((?<=\pL{2}og)ue(?=s?\b))"), organise(uR"((?<=\pL{2}[iy])s(?=(?:e[drs]?|ers|ing|ations?)\b))"),
        labelled(uR"((?<=\pL{3})ll(?=(?:ed|ers?|ing)\b))"), grey(uR"(\bgrey)");
    lowerCase.replace(colour, u"or"_s).replace(centre, u"er"_s).remove(catalogue).replace(organise, u"z"_s);
    lowerCase.replace(labelled, u"l"_s).replace(grey, u"gray"_s);
    lowerCase.replace(u'ä', "ae"_L1).replace(u'ö', "oe"_L1).replace(u'ü', "ue"_L1).replace(u'ß', "ss"_L1);
    return lowerCase;
}

bool Spelling::isSessionId(const QString &lowerCase)
{
    static const Expression wholeId(uR"(^[a-z0-9_-]+:(?=\S*\d)\S+$)");
    return lowerCase.contains(wholeId);
}

QStringList Spelling::possibleIds(const QString &text)
{
    static const Expression separators(uR"([\s,;"'`()]+)");
    return text.split(separators, Qt::SkipEmptyParts);
}

std::optional<Spelling::Path> Spelling::pathAtEnd(const QString &text)
{
    // Slashes at the end are left out of the folder, yet its first one stays: "/" remains "/". A
    // "~" goes into the flag, not into the folder.
    static const Expression path(uR"((?:^|\s)(~?)(/.*?)/*$)");
    const QRegularExpressionMatch found = path->match(text);
    if (!found.hasMatch())
        return std::nullopt;
    return Path{text.first(found.capturedStart()), found.captured(2), found.capturedLength(1) > 0};
}

QStringList Spelling::pathsIn(const QString &text)
{
    static const Expression mention(uR"((?<![^\s"'`])(?:/Users/|/home/|~/)[^\s"'`]+)");
    static const Expression punctuation(uR"([.,);:\]]+$)");
    QStringList paths;
    for (const QRegularExpressionMatch &match : mention->globalMatch(text))
        paths << match.captured().remove(punctuation);
    return paths;
}

QString Spelling::quotedPathAtEnd(const QString &text)
{
    // Without a quote \1 is empty and the path runs to the end. Here "~" stays in it.
    static const Expression rest(uR"((?s)(?<!\S)(["'`]?)(~?/.+)\1$)");
    return rest->match(text.trimmed()).captured(2);
}
