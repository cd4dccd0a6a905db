#include "Platform/Linux/Organizer/DesktopMail.h"

#include "Platform/Background.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Linux/Organizer/MailStore.h"
#include "Platform/Platform.h"
#include "Platform/Storage/FileStamp.h"

#include <QUrl>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// How long to look for the draft's window: the mail program may have to start first. Under Wayland it can't be seen.
static Clock::Duration draftTime()
{
    return qEnvironmentVariableIsSet("WAYLAND_DISPLAY") ? 0s : 8s;
}

/// The inbox as it was last read. Most polls find its files unchanged, and need no new reading.
struct DesktopMail::LastReading
{
    std::mutex guard;
    Query query;
    QList<FileStamp> stamps;
    std::optional<Inbox> inbox;

    Inbox read(const QString &home, Query asked)
    {
        const std::scoped_lock lock(guard);
        const MailStore store = MailStore::find(home);
        QList<FileStamp> current;
        for (const QString &path : store.watchedPaths())
            current << FileStamp::of(path).value_or(FileStamp());
        if (inbox && query == asked && stamps == current)
            return *inbox;
        const QDateTime now = QDateTime::currentDateTimeUtc(); // files have the system's time, not that of the platform
        const bool hasSettled =
            std::ranges::all_of(current, [&](const FileStamp &each) { return each.hasSettled(now); });
        Inbox found = store.read(asked);
        query = asked;
        stamps = current;
        inbox = found && hasSettled ? std::optional(found) : std::nullopt;
        return found;
    }
};

DesktopMail::DesktopMail(Platform &platform) : m_platform(platform), m_last(std::make_shared<LastReading>()) {}

QCoro::Task<Mail::Inbox> DesktopMail::inbox(Query query)
{
    co_return co_await Background::ResultOf(
        [last = m_last, home = m_platform.folders.home, query] { return last->read(home, query); });
}

/// All parts are encoded: an "&attach=" or "&bcc=" in a text would else add a file or a recipient. The standard wants
/// "\r\n" at the end of a line, but Emacs shows the "\r" as "^M".
static QUrl addressOf(const MailDraft &draft)
{
    const QString body = QString(draft.body).remove(u'\r');
    return QUrl::fromEncoded("mailto:" + QUrl::toPercentEncoding(draft.to.simplified(), "@")
                             + "?subject=" + QUrl::toPercentEncoding(draft.subject.simplified())
                             + "&body=" + QUrl::toPercentEncoding(body));
}

/// Every mail program names the window after the subject. A draft without a subject is known by the window's class,
/// which is also in the name of the program's desktop entry: "org.gnome.Evolution.desktop".
static bool isDraft(const DesktopWindow &window, const QString &subject, const QString &mailProgram)
{
    if (!subject.isEmpty())
        return window.title.contains(subject);
    const bool isItsOwn = !window.ownerName.isEmpty() && mailProgram.contains(window.ownerName, Qt::CaseInsensitive);
    // Thunderbird may also open its main window, or one that asks for an account.
    const bool tellsKinds = window.ownerName.contains("thunderbird"_L1, Qt::CaseInsensitive);
    return isItsOwn && (!tellsKinds || window.kind == "Msgcompose"_L1);
}

static bool hasDraft(const QList<DesktopWindow> &windows, const QList<DesktopWindow> &before, const QString &subject,
                     const QString &mailProgram)
{
    return std::ranges::any_of(windows, [&](const DesktopWindow &window) {
        return isDraft(window, subject, mailProgram)
            && std::ranges::find(before, window.id, &DesktopWindow::id) == before.end();
    });
}

QCoro::Task<Result<DraftWindow, MailError>> DesktopMail::openDraft(MailDraft draft)
{
    // Without a mail program, xdg-open would start a browser and call that success.
    const ChildProcess::Command question{.program = ChildProcess::find(u"xdg-mime"_s),
                                         .arguments = {u"query"_s, u"default"_s, u"x-scheme-handler/mailto"_s},
                                         .limit = 8s};
    const std::weak_ptr alive = m_last;
    const auto handler = co_await ChildProcess::run(question);
    if (alive.expired() || !handler || handler->output.trimmed().isEmpty())
        co_return MailError{u"No program is set up to write mail."_s};
    const auto listWindows = [&windows = *m_platform.windows] { return windows.all(); };
    const QList<DesktopWindow> before = co_await Background::ResultOf(listWindows);
    if (alive.expired() || !m_platform.opener->open(addressOf(draft)))
        co_return MailError{u"The mail program could not be started."_s};
    Clock &clock = *m_platform.clock;
    const Clock::Duration end = clock.elapsed() + draftTime();
    const QString subject = draft.subject.simplified();
    while (!alive.expired() && clock.elapsed() < end) {
        const QList<DesktopWindow> windows = co_await Background::ResultOf(listWindows);
        if (hasDraft(windows, before, subject, QString::fromUtf8(handler->output)))
            co_return DraftWindow::Seen;
        if (!alive.expired())
            co_await clock.sleep(150ms);
    }
    co_return DraftWindow::NotSeen;
}
