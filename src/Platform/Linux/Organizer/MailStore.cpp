#include "Platform/Linux/Organizer/MailStore.h"

#include "Platform/Json.h"
#include "Platform/Linux/Organizer/MailParser.h"
#include "Platform/Linux/Organizer/MboxReader.h"
#include "Platform/StableSort.h"
#include "Platform/Storage/Database.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Files.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class Standing { Unread, Read, Deleted };

qint64 changeOf(const QString &path)
{
    return FileStamp::of(path).value_or(FileStamp()).modifiedNanoseconds;
}

/// The one of the installation; that marked "Default=1" may be another.
QString profileIn(const QDir &folder)
{
    bool isInstall = false;
    for (const QByteArray &line : Files::read(folder.filePath(u"profiles.ini"_s)).value_or(QByteArray()).split('\n')) {
        if (line.startsWith('['))
            isInstall = line.startsWith("[Install");
        else if (isInstall && line.startsWith("Default="))
            return folder.filePath(QFile::decodeName(line.sliced(8).trimmed()));
    }
    return {};
}

/// As a snap or a flatpak it has a place of its own, and what an earlier installation left stays where it was.
QString thunderbirdProfile(const QString &home)
{
    QStringList profiles;
    for (const QLatin1StringView place : {""_L1, "/snap/thunderbird/common"_L1, "/.var/app/org.mozilla.Thunderbird"_L1})
        profiles << profileIn(home + place + "/.thunderbird"_L1);
    return *std::ranges::max_element(profiles, {}, [](const QString &profile) {
        return std::pair(!profile.isEmpty(), changeOf(profile + "/prefs.js"_L1));
    });
}

/// Of the mail in it.
QString contentOf(const QString &inbox)
{
    return QFileInfo(inbox).isDir() ? inbox + "/cur"_L1 : inbox;
}

/// What Thunderbird's index knows of mail on a server, asked from the newest mail on. The inbox keeps what was deleted for
/// long, and the index forgets it: only mail that came after all that the index knows is new.
class ServerIndex
{
public:
    ServerIndex(const QString &path, const QString &inbox) : m_knowsNewer(changeOf(path) > changeOf(contentOf(inbox)))
    {
        // Thunderbird keeps it locked.
        const auto database =
            Database::open(QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded) + "?immutable=1"_L1);
        if (!database)
            return;
        const auto progress =
            database->prepare(u"SELECT min(dirtyStatus < 2) FROM folderLocations WHERE folderURI LIKE '%/INBOX'"_s);
        if (progress) {
            const auto isWhole = progress->rows({}, [](const Database::Row &row) { return row.integer(0) == 1; });
            m_isWhole = isWhole && isWhole->value(0);
        }
        auto query = database->prepare(
            u"SELECT NOT deleted AND folderURI LIKE '%/INBOX', jsonAttributes, "
            "(SELECT id FROM attributeDefinitions WHERE name = 'read') "
            "FROM messages LEFT JOIN folderLocations ON folderLocations.id = folderID "
            "WHERE headerMessageID = ? AND (deleted OR folderID NOT NULL)"_s); // others are only answered by some mail
        if (query)
            m_query.emplace(*std::move(query));
    }

    Standing standingOf(const QByteArray &mail)
    {
        const QString id = QString::fromUtf8(MailParser::header(mail, "Message-ID")).remove(u'<').remove(u'>');
        if (!m_query || id.isEmpty()) // a machine's report may have none, and the index makes one up
            return Standing::Unread;
        const auto copies = m_query->rows({id}, [](const Database::Row &row) {
            const bool isRead = Json::parse(row.text(1).toUtf8())[row.text(2)].toVariant().toBool();
            return row.integer(0) == 0 ? Standing::Deleted : isRead ? Standing::Read : Standing::Unread;
        });
        if (!copies || copies->isEmpty())
            return m_isWhole && m_knowsNewer ? Standing::Deleted : Standing::Unread;
        m_knowsNewer = true;
        return std::ranges::min(*copies);
    }

private:
    bool m_isWhole = false; ///< Thunderbird takes its time for a large inbox
    bool m_knowsNewer;
    std::optional<Database::Query> m_query;
};

Standing standingByHeader(const QByteArray &mail)
{
    const uint status = MailParser::header(mail, "X-Mozilla-Status").toUInt(nullptr, 16);
    return status & 8 ? Standing::Deleted : status & 1 ? Standing::Read : Standing::Unread;
}

/// By the last server's stamp where there is one: the date is the sender's choice.
QDateTime arrivalOf(const QByteArray &mail)
{
    const QByteArray received = MailParser::header(mail, "Received");
    const QByteArray date = received.isEmpty() ? MailParser::header(mail, "Date") : received.split(';').constLast();
    return QDateTime::fromString(QString::fromLatin1(date).section(u'(', 0, 0).trimmed(), Qt::RFC2822Date);
}

QList<StampedFile> newestFirst(QList<StampedFile> files)
{
    std::ranges::sort(files, std::greater(), [](const StampedFile &file) { return file.stamp.modifiedNanoseconds; });
    return files;
}

/// Goes through one of Thunderbird's inboxes, from the newest mail on.
class InboxReader
{
public:
    explicit InboxReader(const QString &path)
        : m_isFolder(QFileInfo(path).isDir()),
          m_files(m_isFolder ? newestFirst(StampedFile::list(path + "/cur"_L1)) : QList<StampedFile>()),
          m_mbox(path)
    {
    }

    bool isOpen() const { return m_isFolder || m_mbox.isOpen(); }
    std::optional<QByteArray> previous()
    {
        if (!m_isFolder)
            return m_mbox.previous();
        return m_files.isEmpty() ? std::nullopt
                                 : std::optional(Files::firstBytes(m_files.takeFirst().path, MailParser::readBytes));
    }

private:
    const bool m_isFolder;
    QList<StampedFile> m_files;
    MboxReader m_mbox;
};

struct Arrived
{
    qint64 at;
    EmailMessageSnapshot message;
};

bool isWanted(Standing standing, Mail::Query query)
{
    return standing == Standing::Unread || (standing == Standing::Read && !query.unreadOnly);
}

Mail::Inbox readThunderbird(const MailStore &store, Mail::Query query)
{
    QList<Arrived> found;
    bool isCutShort = false;
    for (const QString &path : store.inboxes) {
        const QDeadlineTimer deadline(12000ms / store.inboxes.size());
        InboxReader inbox(path);
        if (!inbox.isOpen())
            return MailError{u"Thunderbird's inbox can't be read."_s};
        auto index = path.contains("/ImapMail/"_L1) ? std::make_optional<ServerIndex>(store.index, path) : std::nullopt;
        qint64 arrival = QDateTime::currentSecsSinceEpoch();
        int count = 0;
        for (std::optional<QByteArray> mail; count < query.limit && (mail = inbox.previous());) {
            if (deadline.hasExpired()) { // what is wanted may be years back, or not there
                isCutShort = true;
                break;
            }
            const Standing standing = index ? index->standingOf(*mail) : standingByHeader(*mail);
            if (auto message = isWanted(standing, query) ? MailParser::parse(*mail) : std::nullopt) {
                message->isUnread = standing == Standing::Unread;
                message->dateReceived = arrivalOf(*mail);
                if (message->dateReceived.isValid()) // the file's order holds
                    arrival = std::min(arrival, message->dateReceived.toSecsSinceEpoch());
                found << Arrived{arrival, *message};
                ++count;
            }
        }
    }
    if (isCutShort && found.isEmpty())
        return MailError{u"Reading the inbox took too long."_s};
    stableSort(found, [](const Arrived &each) { return -each.at; });
    QList<EmailMessageSnapshot> messages;
    for (const Arrived &each : found.mid(0, query.limit))
        messages << each.message;
    return messages;
}

/// By the name alone: a status header could be the sender's.
Standing standingByName(const QString &name)
{
    const QString flags = name.section(":2,"_L1, 1);
    if (flags.contains(u'T') || name.startsWith(u'.'))
        return Standing::Deleted;
    return flags.contains(u'S') ? Standing::Read : Standing::Unread;
}

Mail::Inbox readMaildir(const QString &folder, Mail::Query query)
{
    if (!QDir(folder + "/new"_L1).isReadable())
        return MailError{u"The Maildir can't be read."_s};
    const auto files = newestFirst(StampedFile::list(folder + "/new"_L1) + StampedFile::list(folder + "/cur"_L1));
    QList<EmailMessageSnapshot> messages;
    for (const StampedFile &file : files) {
        const Standing standing = standingByName(file.name());
        if (!isWanted(standing, query))
            continue;
        if (auto message = MailParser::parse(Files::firstBytes(file.path, MailParser::readBytes))) {
            message->isUnread = standing == Standing::Unread;
            message->dateReceived = QDateTime::fromMSecsSinceEpoch(file.stamp.modifiedNanoseconds / 1'000'000, Qt::UTC);
            messages << *message;
        }
        if (messages.size() == query.limit)
            break;
    }
    return messages;
}

} // namespace

MailStore MailStore::find(const QString &home)
{
    MailStore store;
    if (const QString profile = thunderbirdProfile(home); !profile.isEmpty()) {
        for (const auto &[accounts, inbox] :
             {std::pair("/ImapMail"_L1, "/INBOX"_L1), std::pair("/Mail"_L1, "/Inbox"_L1)}) {
            for (const QString &account : StampedFile::pathsIn(profile + accounts)) {
                // Thunderbird gives it a number if the index of an earlier one lies there, and may return to that one.
                QStringList files{account + inbox + "-1"_L1, account + inbox};
                files.removeIf([](const QString &path) { return !QFileInfo::exists(path); });
                if (!files.isEmpty())
                    store.inboxes << *std::ranges::max_element(
                        files, {}, [](const QString &path) { return changeOf(path + ".msf"_L1); });
            }
        }
        store.index = profile + "/global-messages-db.sqlite"_L1;
    }
    if (!store.inboxes.isEmpty())
        return store;
    for (const QLatin1StringView folder : {"/Maildir"_L1, "/.local/share/evolution/mail/local"_L1}) {
        if (QFileInfo(home + folder + "/new"_L1).isDir())
            return {.maildir = home + folder};
    }
    return {};
}

QStringList MailStore::watchedPaths() const
{
    if (!maildir.isEmpty())
        return {maildir + "/new"_L1, maildir + "/cur"_L1};
    QStringList paths{index};
    for (const QString &inbox : inboxes)
        paths += QFileInfo(inbox).isDir() ? QStringList{contentOf(inbox), inbox + ".msf"_L1} : QStringList{inbox};
    return paths;
}

Mail::Inbox MailStore::read(Mail::Query query) const
{
    if (inboxes.isEmpty() && maildir.isEmpty())
        return MailError{u"No inbox was found: neither Thunderbird's, nor ~/Maildir, nor Evolution's."_s};
    if (!MailParser::isAvailable())
        return MailError{u"The library that reads mail, GMime 3, is not installed."_s};
    return maildir.isEmpty() ? readThunderbird(*this, query) : readMaildir(maildir, query);
}
