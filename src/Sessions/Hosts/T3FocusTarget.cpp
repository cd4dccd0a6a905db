/*
 * Turns a card's id into the thread's title, project and branch, and recognises that thread again
 * in the window of T3 Code. Rows are compared by their accessible labels, pages by their address.
 * The two tests serve different steps: uniqueMatch() says which row to press, selectedThread()
 * which thread a page shows.
 */
#include "Sessions/Hosts/T3FocusTarget.h"

#include "Sessions/Hosts/T3Database.h"

#include <QUrl>

using namespace Qt::StringLiterals;

static QString normalized(const QString &text)
{
    return text.simplified().toLower();
}

std::optional<T3FocusTarget> T3FocusTarget::read(const QString &sessionID, const QString &databasePath)
{
    // A card "t3:abc" gives the thread "abc"; any other prefix, or nothing after it, ends here
    // without opening the database.
    const QString threadID = sessionID.startsWith("t3:"_L1) ? sessionID.mid(3) : QString();
    const auto database = threadID.isEmpty() ? std::nullopt : T3Database::open(databasePath);
    if (!database)
        return {};
    const T3Database::Query query = database->thread();
    if (!query)
        return {};
    const auto rows = query->rows({threadID}, [&](const Database::Row &row) {
        const QString branch = row.text(2);
        return T3FocusTarget{threadID, row.text(0).trimmed(), row.text(1).trimmed(),
                             branch.isEmpty() ? std::nullopt : std::optional(branch)};
    });
    // Without a title or a project, matchesRow() would compare against bare separators and could
    // accept a foreign row.
    if (!rows || rows->isEmpty() || rows->first().title.isEmpty() || rows->first().project.isEmpty())
        return {};
    return rows->first();
}

std::optional<QString> T3FocusTarget::selectedThread(const QString &url)
{
    const QUrl address(url);
    const QStringList pieces = address.fragment(QUrl::FullyDecoded).split(u'/', Qt::SkipEmptyParts);
    const bool isApp =
        (address.scheme() == "t3code"_L1 || address.scheme() == "t3code-dev"_L1) && address.host() == "app"_L1;
    return isApp && pieces.size() == 2 ? std::optional(pieces[1]) : std::nullopt;
}

bool T3FocusTarget::matchesRow(const QString &label) const
{
    constexpr auto settle = "settle thread "_L1;
    const QString row = normalized(label), thread = normalized(title), owner = normalized(project);
    // Takes labels such as "Fix login, running, Shop": title first, project last, whatever lies
    // between.
    if (row.startsWith(QString(thread + ", "_L1)) && row.endsWith(QString(", "_L1 + owner)))
        return true;
    const qsizetype start = row.indexOf(settle);
    if (!row.startsWith(QString(owner + u' ')) || start < 0)
        return false;
    // The other form starts with the project: "shop settle thread fix login main pr #12" leaves
    // "fix login main", which must equal title and branch exactly. Without a branch, the title
    // alone has to match.
    const QString named = row.mid(start + settle.size()).section(u" pr #"_s, 0, 0);
    return named == (branch ? QString(thread + u' ' + normalized(*branch)) : thread);
}

std::optional<qsizetype> T3FocusTarget::uniqueMatch(const QStringList &labels) const
{
    const auto matches = [this](const QString &label) { return matchesRow(label); };
    if (std::ranges::count_if(labels, matches) != 1)
        return {};
    return std::ranges::find_if(labels, matches) - labels.begin();
}
