#include "Voice/Engines/DevLexicon.h"

#include "Platform/Expression.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using DevLexicon::Entry;

namespace {

constexpr struct
{
    QStringView category;
    int places;
} quotas[] = {{u"hosting", 32}, {u"ai", 12},      {u"framework", 12}, {u"language", 8}, {u"cli", 10},
              {u"format", 6},   {u"database", 6}, {u"git", 4},        {u"casing", 5},   {u"env", 5}};

struct Cache
{
    QString text = DevLexicon::lexiconFile(Platform::current().bundle).value_or(DevLexicon::LexiconFile()).text;
    QList<Entry> entries = DevLexicon::entries(text);

    Cache()
    {
        if (text.isEmpty())
            log(u"[DevLexicon] Developer lexicon is empty");
    }
};

struct Picker
{
    int limit;
    QHash<QString, QStringList> waiting; ///< by category
    QStringList picked = {};
    QSet<QString> seen = {};

    bool appendNext(QStringView category)
    {
        QStringList &terms = waiting[category.toString()];
        while (picked.size() < limit && !terms.isEmpty()) {
            const QString term = terms.takeFirst();
            if (!seen.contains(term.toLower())) {
                seen << term.toLower();
                picked << term;
                return true;
            }
        }
        return false;
    }
};

QStringList trimmedPieces(const QString &text, QChar separator)
{
    QStringList pieces = text.split(separator);
    for (QString &piece : pieces)
        piece = piece.trimmed();
    return pieces;
}

std::optional<Entry> parseRow(const QString &line)
{
    const QStringList columns = trimmedPieces(line.trimmed(), u'\t');
    if (columns.size() < 4 || columns[0].startsWith(u'#') || columns[0] == "term"_L1 || columns[2].isEmpty())
        return {};
    QStringList spoken = trimmedPieces(columns[1], u'|');
    spoken.removeAll(QString());
    return Entry{columns[0], spoken, columns[2], columns[3].toLower() == "code"_L1};
}

QHash<QString, QStringList> groupEligible(const QList<Entry> &entries)
{
    QHash<QString, QStringList> terms;
    for (const Entry &entry : entries) {
        if (entry.term.simplified().count(u' ') < 2)
            terms[entry.category] << entry.term;
    }
    return terms;
}

QList<QUrl> bundleResourceURLs(const Bundle &bundle)
{
    QList<QUrl> urls;
    for (const QString &folder :
         {BrillhavenResourceBundle::locate(bundle).value_or(Bundle()).resourceFolder, bundle.resourceFolder}) {
        if (!folder.isEmpty()) {
            urls << QUrl::fromLocalFile(folder + "/DevLexicon.tsv"_L1)
                 << QUrl::fromLocalFile(folder + "/Dictation/Support/DevLexicon.tsv"_L1);
        }
    }
    return urls;
}

} // namespace

QStringList DevLexicon::contextualStrings(int limit)
{
    return prioritize(entries(), limit);
}

QString DevLexicon::whisperPrompt()
{
    const QStringList words = contextualStrings(contextualStringLimit);
    return words.isEmpty() ? QString() : QString(words.join(", "_L1) + u'.');
}

const QList<Entry> &DevLexicon::entries()
{
    return Platform::current().shared<Cache>().entries;
}

QSet<QString> DevLexicon::categories()
{
    QSet<QString> names;
    for (const Entry &entry : entries())
        names << entry.category;
    return names;
}

QString DevLexicon::resourceText()
{
    return Platform::current().shared<Cache>().text;
}

std::optional<DevLexicon::LexiconFile> DevLexicon::lexiconFile(const Bundle &bundle)
{
    for (const QUrl &url : bundleResourceURLs(bundle)) {
        const auto text = Text::fromUtf8(Files::read(url.toLocalFile()).value_or(QByteArray()));
        if (text && text->contains(u'\t'))
            return LexiconFile{*text, url};
    }
    return {};
}

QList<Entry> DevLexicon::entries(const QString &text)
{
    static const Expression lineBreak(uR"(\v)");
    QList<Entry> list;
    for (const QString &line : text.split(lineBreak)) {
        if (const auto entry = parseRow(line))
            list << *entry;
    }
    return list;
}

QStringList DevLexicon::prioritize(const QList<Entry> &entries, int limit)
{
    Picker picker{limit, groupEligible(entries)};
    for (const auto &[category, places] : quotas) {
        for (int place = 0; place < places; ++place)
            picker.appendNext(category);
    }
    for (bool hasAdded = true; std::exchange(hasAdded, false);) {
        for (const auto &quota : quotas)
            hasAdded |= picker.appendNext(quota.category);
    }
    return picker.picked;
}
