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

/// The one of the installation; that marked "Default=1" may be another.
QString thunderbirdProfile(const QString &home)
{
    const QDir folder(home + "/.thunderbird"_L1);
    bool isInstall = false;
    for (const QByteArray &line : Files::read(folder.filePath(u"profiles.ini"_s)).value_or(QByteArray()).split('\n')) {
        if (line.startsWith('['))
            isInstall = line.startsWith("[Install");
        else if (isInstall && line.startsWith("Default="))
            return folder.filePath(QFile::decodeName(line.sliced(8).trimmed()));
    }
    return {};
}

/// What Thunderbird's index knows of mail on a server. Mail that it lacks is new.
class ServerIndex
{
public:
    explicit ServerIndex(const QString &path)
    {
        // Thunderbird keeps it locked.
        const auto database =
            Database::open(QUrl::fromLocalFile(path).toString(QUrl::FullyEncoded) + "?immutable=1"_L1);
        if (!database)
            return;
        auto query = database->prepare(
            u"SELECT NOT deleted AND folderURI LIKE '%/INBOX', jsonAttributes, "
            "(SELECT id FROM attributeDefinitions WHERE name = 'read') "
            "FROM messages JOIN folderLocations ON folderLocations.id = folderID WHERE headerMessageID = ?"_s);
        if (query)
            m_query.emplace(*std::move(query));
    }

    Standing standingOf(const QByteArray &mail) const
    {
        if (!m_query)
            return Standing::Unread;
        const QString id = QString::fromUtf8(MailParser::header(mail, "Message-ID")).remove(u'<').remove(u'>');
        const auto copies = m_query->rows({id}, [](const Database::Row &row) {
            const bool isRead = Json::parse(row.text(1).toUtf8())[row.text(2)].toVariant().toBool();
            return row.integer(0) == 0 ? Standing::Deleted : isRead ? Standing::Read : Standing::Unread;
        });
        return copies && !copies->isEmpty() ? std::ranges::min(*copies) : Standing::Unread;
    }

private:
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

struct Arrived
{
    qint64 at;
    EmailMessageSnapshot message;
};

bool isWanted(Standing standing, Mail::Query query)
{
    return standing == Standing::Unread || (standing == Standing::Read && !query.unreadOnly);
}

Mail::Inbox readMboxes(const MailStore &store, Mail::Query query)
{
    const QDeadlineTimer deadline(12s);
    QList<Arrived> found;
    for (const QString &path : store.mboxes) {
        MboxReader mbox(path);
        if (!mbox.isOpen())
            return MailError{u"Thunderbird's inbox can't be read."_s};
        const auto index = path.endsWith("/INBOX"_L1) ? std::make_optional<ServerIndex>(store.index) : std::nullopt;
        qint64 arrival = QDateTime::currentSecsSinceEpoch();
        int count = 0;
        for (std::optional<QByteArray> mail; count < query.limit && (mail = mbox.previous());) {
            if (deadline.hasExpired())
                return MailError{u"Reading the inbox took too long."_s};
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
    QList<StampedFile> files = StampedFile::list(folder + "/new"_L1) + StampedFile::list(folder + "/cur"_L1);
    std::ranges::sort(files, std::greater(), [](const StampedFile &file) { return file.stamp.modifiedNanoseconds; });
    QList<EmailMessageSnapshot> messages;
    for (const StampedFile &file : std::as_const(files)) {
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
                if (QFileInfo(account + inbox).isFile())
                    store.mboxes << account + inbox;
            }
        }
        store.index = profile + "/global-messages-db.sqlite"_L1;
    }
    if (!store.mboxes.isEmpty())
        return store;
    for (const QLatin1StringView folder : {"/Maildir"_L1, "/.local/share/evolution/mail/local"_L1}) {
        if (QFileInfo(home + folder + "/new"_L1).isDir())
            return {.maildir = home + folder};
    }
    return {};
}

QStringList MailStore::watchedPaths() const
{
    return maildir.isEmpty() ? mboxes + QStringList(index) : QStringList{maildir + "/new"_L1, maildir + "/cur"_L1};
}

Mail::Inbox MailStore::read(Mail::Query query) const
{
    if (mboxes.isEmpty() && maildir.isEmpty())
        return MailError{u"No inbox was found: neither Thunderbird's, nor ~/Maildir, nor Evolution's."_s};
    if (!MailParser::isAvailable())
        return MailError{u"The library that reads mail, GMime 3, is not installed."_s};
    return maildir.isEmpty() ? readMboxes(*this, query) : readMaildir(maildir, query);
}
