#include "Safety/HostWords.h"

#include "Platform/Platform.h"
#include "Safety/ForbiddenPlaces.h"

#include <QDirIterator>
#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

constexpr qsizetype mostFiles = 2000;
constexpr QStringView wildcards = u"*?[";

static bool isPattern(const QString &name)
{
    return std::ranges::any_of(name, [](QChar c) { return wildcards.contains(c); });
}

/// The names in that folder which the pattern fits. None if they are too many.
static std::optional<QStringList> namesLike(const QString &pattern, const QString &folder, bool areFolders)
{
    const QRegularExpression form(QRegularExpression::wildcardToRegularExpression(pattern),
                                  QRegularExpression::DotMatchesEverythingOption);
    const QDir::Filters kinds = areFolders ? QDir::Dirs : QDir::AllEntries | QDir::System;
    QStringList names;
    for (QDirIterator entries(folder, kinds | QDir::Hidden | QDir::NoDotAndDotDot); entries.hasNext();) {
        entries.next();
        const QString name = entries.fileName();
        if (name.startsWith(u'.') != pattern.startsWith(u'.') || !name.contains(form))
            continue;
        if (names.size() == mostFiles)
            return std::nullopt;
        names << name;
    }
    names.sort();
    return names;
}

static std::optional<QStringList> filesLike(const QString &word, const QString &folder,
                                            const ForbiddenPlaces &forbidden)
{
    const bool isWholePath = word.startsWith(u'/');
    const auto place = [&](const QString &path) { return isWholePath ? path : folder + u'/' + path; };
    QStringList found{isWholePath ? u"/"_s : QString()};
    const QStringList steps = word.split(u'/', Qt::SkipEmptyParts);
    for (qsizetype step = 0; step < steps.size(); ++step) {
        const bool isLast = step + 1 == steps.size();
        QStringList next;
        for (const QString &path : std::as_const(found)) {
            const auto names = isPattern(steps[step]) ? namesLike(steps[step], place(path), !isLast)
                                                      : std::optional(QStringList{steps[step]});
            if (!names || next.size() + names->size() > mostFiles)
                return std::nullopt;
            for (const QString &name : *names)
                next << path + name + (isLast ? u""_s : u"/"_s);
        }
        found = next;
    }
    found.removeIf([&](const QString &path) { return !QFileInfo::exists(place(path)) || forbidden.deny(place(path)); });
    for (QString &path : found) {
        if (path.startsWith(u'-')) // no option
            path.prepend("./"_L1);
    }
    return found;
}

/// What means something to a shell, by the quotation mark that it stands in.
static QStringView shellSigns(QChar quote)
{
    if (quote.isNull())
        return u"$`;|&<>(){}!\n\r";
    return quote == u'"' ? u"$`\n\r" : u"\n\r";
}

Result<QList<HostWords::Word>, QString> HostWords::of(const QString &line)
{
    QList<Word> words;
    QChar quote;
    bool isInWord = false;
    bool isEscaped = false;
    for (const QChar sign : line) {
        const bool isPlain = std::exchange(isEscaped, !isEscaped && quote != u'\'' && sign == u'\\');
        if (isEscaped)
            continue;
        if (shellSigns(isPlain ? u'\'' : quote).contains(sign)) // "\(" is a mere "("
            return "shell metacharacter "_L1 + (sign == u'\n' || sign == u'\r' ? u"newline"_s : QString(sign));
        const bool isOpen = isPlain || !quote.isNull();
        if (!isOpen && (sign == u' ' || sign == u'\t')) {
            isInWord = false;
            continue;
        }
        if (!std::exchange(isInWord, true))
            words << Word();
        if (isPlain && quote == u'"' && !u"$`\"\\"_s.contains(sign)) // "%p\n"
            words.last().text += u'\\';
        if (!isPlain && sign == quote) {
            quote = QChar();
        } else if (!isOpen && (sign == u'"' || sign == u'\'')) {
            quote = sign;
        } else {
            words.last().text += sign;
            words.last().isPattern |= !isOpen && wildcards.contains(sign);
        }
    }
    if (!quote.isNull())
        return u"quotation mark without its end"_s;
    for (Word &word : words) {
        if (word.text == "~"_L1 || word.text.startsWith("~/"_L1))
            word.text.replace(0, 1, Platform::current().folders.home);
    }
    return words;
}

QStringList HostWords::texts(const QList<Word> &words)
{
    QStringList texts;
    for (const Word &word : words)
        texts << word.text;
    return texts;
}

std::optional<QStringList> HostWords::withFiles(const QList<Word> &words, const QString &folder)
{
    if (std::ranges::none_of(words, &Word::isPattern))
        return texts(words);
    const ForbiddenPlaces forbidden;
    QStringList expanded;
    for (const auto &[word, isPattern] : words) {
        const bool canLook = word.startsWith(u'/') || !folder.isEmpty();
        const auto files = isPattern && canLook ? filesLike(word, folder, forbidden) : QStringList();
        if (!files || expanded.size() + files->size() > mostFiles)
            return std::nullopt;
        if (files->isEmpty())
            expanded << word;
        else
            expanded << *files;
    }
    return expanded;
}
