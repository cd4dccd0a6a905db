#include "Safety/HostWords.h"

#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Safety/ForbiddenPlaces.h"

#include <QDirIterator>
#include <QRegularExpression>

#include <algorithm>

using namespace Qt::StringLiterals;

constexpr qsizetype mostFiles = 2000;

static bool isPattern(const QString &name)
{
    return std::ranges::any_of(name, [](QChar c) { return QStringView(u"*?[").contains(c); });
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

QStringList HostWords::withHome(const QStringList &words)
{
    QStringList expanded;
    for (const QString &word : words) {
        const bool isHome = word == "~"_L1 || word.startsWith("~/"_L1);
        expanded << (isHome ? Platform::current().folders.home + word.sliced(1) : word);
    }
    return expanded;
}

std::optional<QStringList> HostWords::withFiles(const QStringList &words, const QString &folder)
{
    if (std::ranges::none_of(words, isPattern))
        return words;
    const ForbiddenPlaces forbidden;
    QStringList expanded;
    for (const QString &word : words) {
        const bool canLook = word.startsWith(u'/') || !folder.isEmpty();
        const auto files = isPattern(word) && canLook ? filesLike(word, folder, forbidden) : QStringList();
        if (!files || expanded.size() + files->size() > mostFiles)
            return std::nullopt;
        if (files->isEmpty())
            expanded << word;
        else
            expanded << *files;
    }
    return expanded;
}
