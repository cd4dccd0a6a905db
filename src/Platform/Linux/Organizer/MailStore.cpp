#include "Platform/Linux/Organizer/MailStore.h"

#include "Platform/Linux/Organizer/MailParser.h"
#include "Platform/Linux/Organizer/MailSummary.h"
#include "Platform/Linux/Organizer/MboxReader.h"
#include "Platform/StableSort.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Files.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QThread>

#include <ranges>
#include <span>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

enum class Standing { Unread, Read, Deleted };

qint64 changeOf(const QString &path)
{
    return FileStamp::of(path).value_or(FileStamp()).modifiedNanoseconds;
}

/// Thunderbird's own choice of profile stands in the group "[Install…]". The one marked "Default=1" may be another.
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

/// The profile that was used last: as a snap or a flatpak Thunderbird has a place of its own, and an earlier
/// installation's profile stays where it was.
QString thunderbirdProfile(const QString &home)
{
    QStringList profiles;
    for (const QLatin1StringView place : {""_L1, "/snap/thunderbird/common"_L1, "/.var/app/org.mozilla.Thunderbird"_L1})
        profiles << profileIn(home + place + "/.thunderbird"_L1);
    return *std::ranges::max_element(profiles, {}, [](const QString &profile) {
        return std::pair(!profile.isEmpty(), changeOf(profile + "/prefs.js"_L1));
    });
}

Standing standingByFlags(uint flags)
{
    constexpr uint deleted = 0x8, deletedOnServer = 0x200000;
    return flags & (deleted | deletedOnServer) ? Standing::Deleted : flags & 1 ? Standing::Read : Standing::Unread;
}

/// When the last server stamped the mail; without a stamp the mail's own date, which is the sender's choice.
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

bool isWanted(Standing standing, Mail::Query query)
{
    return standing == Standing::Unread || (standing == Standing::Read && !query.unreadOnly);
}

struct StoredMail
{
    Standing standing;
    QByteArray text;
};

/// From time to time, for example when it starts, Thunderbird empties its list of mails and writes it anew.
void waitUntilWritten(const QString &list)
{
    for (const QDeadlineTimer deadline(2s); !deadline.hasExpired(); QThread::msleep(20)) {
        const auto stamp = FileStamp::of(list);
        if (!stamp)
            return;
        const qint64 age = stamp->mtime().msecsTo(QDateTime::currentDateTimeUtc());
        if (stamp->size > 0 && (age < 0 || age > 200))
            return;
    }
}

/// Goes through one of Thunderbird's inboxes, from the newest mail on.
class InboxReader
{
public:
    InboxReader(const QString &path, Mail::Query query)
        : m_folder(path + "/cur"_L1),
          m_isFolder(QFileInfo(path).isDir()),
          m_isOnServer(path.contains("/ImapMail/"_L1)),
          m_mbox(path)
    {
        if (m_isOnServer) {
            waitUntilWritten(path + ".msf"_L1);
            m_listed = MailSummary::parse(Files::read(path + ".msf"_L1).value_or(QByteArray()));
            findWhatHasJustCome();
            m_listed.removeIf([&](const auto &each) { return !isWanted(standingByFlags(each.flags), query); });
        } else if (m_isFolder) {
            m_files = newestFirst(StampedFile::list(m_folder));
        }
    }

    bool isOpen() const { return m_isFolder || m_mbox.isOpen(); }
    std::optional<StoredMail> previous() { return m_isOnServer ? previousListed() : previousStored(); }

private:
    /// Thunderbird's list may have a new mail without its place in the inbox, which then comes with a later change.
    void findWhatHasJustCome()
    {
        constexpr int mostMails = 100;
        QHash<QByteArray, MailSummary::Entry *> missing;
        qint64 lastPlace = -1;
        for (MailSummary::Entry &entry : m_listed) {
            if (entry.place.isEmpty())
                missing[entry.id] = &entry;
            else
                lastPlace = std::max(lastPlace, entry.place.toLongLong());
        }
        for (int count = 0; count < mostMails && !missing.isEmpty(); ++count) {
            const auto mail = m_mbox.previous();
            if (!mail || m_mbox.position() <= lastPlace)
                break;
            if (auto *entry = missing.take(idOf(*mail)))
                entry->place = QByteArray::number(m_mbox.position());
        }
        m_listed.removeIf([](const auto &each) { return each.place.isEmpty(); });
    }

    static QByteArray idOf(const QByteArray &mail)
    {
        QByteArray id = MailParser::header(mail, "Message-ID").trimmed();
        for (const char sign : {'<', '>', '\\'})
            id.replace(sign, "");
        return id;
    }

    /// By Thunderbird's list. The inbox file itself still holds what was deleted on the server, doesn't tell what was
    /// read, and isn't always in the order of arrival.
    std::optional<StoredMail> previousListed()
    {
        while (!m_listed.isEmpty()) {
            const MailSummary::Entry entry = m_listed.takeLast();
            const auto text = m_isFolder ? textOf(m_folder + u'/' + QFile::decodeName(entry.place))
                                         : m_mbox.mailAt(entry.place.toLongLong());
            if (text)
                return StoredMail{standingByFlags(entry.flags), *text};
        }
        return std::nullopt;
    }

    std::optional<StoredMail> previousStored()
    {
        const auto text = !m_isFolder ? m_mbox.previous()
            : m_files.isEmpty()       ? std::nullopt
                                      : std::optional(textOf(m_files.takeFirst().path));
        if (!text)
            return std::nullopt;
        return StoredMail{standingByFlags(MailParser::header(*text, "X-Mozilla-Status").toUInt(nullptr, 16)), *text};
    }

    static QByteArray textOf(const QString &path) { return Files::firstBytes(path, MailParser::readBytes); }

    const QString m_folder; ///< holds one file for each mail, if `m_isFolder`
    const bool m_isFolder;
    const bool m_isOnServer;
    QList<MailSummary::Entry> m_listed;
    QList<StampedFile> m_files;
    MboxReader m_mbox;
};

struct Arrived
{
    qint64 at;
    EmailMessageSnapshot message;
};

/// Makes the times of one inbox, which begins with the newest mail, follow its order. An old mail that was moved back
/// into the inbox so counts as new.
void keepOrder(std::span<Arrived> inbox)
{
    const qint64 now = QDateTime::currentSecsSinceEpoch();
    qint64 former = 0;
    for (Arrived &each : inbox | std::views::reverse) {
        const bool isPossible = each.at <= now;
        each.at = std::max(std::min(each.at, now), former);
        if (isPossible)
            former = each.at;
    }
}

Mail::Inbox readThunderbird(const MailStore &store, Mail::Query query)
{
    QList<Arrived> found;
    bool isCutShort = false;
    for (const QString &path : store.inboxes) {
        const QDeadlineTimer deadline(12000ms / store.inboxes.size());
        InboxReader inbox(path, query);
        if (!inbox.isOpen())
            return MailError{u"Thunderbird's inbox can't be read."_s};
        const qsizetype ofOthers = found.size();
        int count = 0;
        for (std::optional<StoredMail> mail; count < query.limit && (mail = inbox.previous());) {
            if (deadline.hasExpired()) { // the unread mails that are wanted may be years back, or there are none
                isCutShort = true;
                break;
            }
            if (auto message = isWanted(mail->standing, query) ? MailParser::parse(mail->text) : std::nullopt) {
                message->isUnread = mail->standing == Standing::Unread;
                message->dateReceived = arrivalOf(mail->text);
                found << Arrived{message->dateReceived.isValid() ? message->dateReceived.toSecsSinceEpoch() : 0,
                                 *message};
                ++count;
            }
        }
        keepOrder(std::span(found).subspan(ofOthers));
    }
    if (isCutShort && found.isEmpty())
        return MailError{u"Reading the inbox took too long."_s};
    stableSort(found, [](const Arrived &each) { return -each.at; });
    QList<EmailMessageSnapshot> messages;
    for (const Arrived &each : found.mid(0, query.limit))
        messages << each.message;
    return messages;
}

/// By the file's name alone: a status header in the mail could be the sender's.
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
                // If the index of an earlier inbox is left there, Thunderbird names the new one "INBOX-1". Later it may
                // use the earlier one again, so the one that changed last counts.
                QStringList files{account + inbox + "-1"_L1, account + inbox};
                files.removeIf([](const QString &path) { return !QFileInfo::exists(path); });
                if (!files.isEmpty())
                    store.inboxes << *std::ranges::max_element(
                        files, {}, [](const QString &path) { return changeOf(path + ".msf"_L1); });
            }
        }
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
    QStringList paths;
    for (const QString &inbox : inboxes)
        paths << (QFileInfo(inbox).isDir() ? inbox + "/cur"_L1 : inbox) << inbox + ".msf"_L1;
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
