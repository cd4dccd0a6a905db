/*
 * Records which files were lost or can't be saved, and queues news until somebody listens. One
 * record for the whole process holds all of it under one mutex. The functions that note a loss or
 * a save change their map under the lock, release it and then call `tell`, which locks again: the
 * mutex isn't recursive, so it must not be held across that call. `tell` and `listen` both end in
 * `pass`, which empties the queue once there is a context.
 */
#include "Platform/Storage/StorageNews.h"

#include <QFileInfo>
#include <QHash>
#include <QList>
#include <QPointer>

#include <algorithm>
#include <mutex>

using namespace Qt::StringLiterals;

namespace {

struct Listener
{
    std::mutex guard;
    QHash<QString, QString> losses; ///< what the user was told, by path
    QHash<QString, QString> unsaved; ///< why a file isn't saved, by path
    QList<std::pair<QString, StorageNews::News>> untold;
    // Turns null when the object is destroyed; later news then stay in `untold` until the next
    // `listen`.
    QPointer<QObject> context;
    StorageNews::Show show;
};

} // namespace

static Listener &listener()
{
    static Listener one;
    return one;
}

/// Wants the guard to be locked.
static void pass(Listener &to)
{
    if (!to.context)
        return;
    // The queue is emptied as it is taken, so no entry is posted twice. The queued calls run after
    // this function, outside the lock, so `show` may itself call into StorageNews.
    for (const auto &[sentence, news] : std::exchange(to.untold, {}))
        QMetaObject::invokeMethod(
            to.context, [show = to.show, sentence, news] { show(sentence, news); }, Qt::QueuedConnection);
}

QString StorageNews::loss(const QString &path)
{
    static constexpr std::pair<QStringView, QStringView> contents[] = {
        {u"spoken-schedules.json", u"timers and reminders"},
        {u"email-automations.json", u"e-mail rules"},
        {u"email-automation-runs.json", u"the last runs of e-mail rules"},
        {u"email-automation-seen.json", u"marks of mails that were dealt with"},
        {u"dictionary.json", u"words of the dictionary"},
        {u"snippets.json", u"snippets"},
        {u"dictation-history.json", u"earlier dictations"},
        {u"island-session-prefs.json", u"names and hidden cards of sessions"},
        {u"voice-thread.json", u"the last words of the talk"},
        {u"undelivered-answers.json", u"answers that wait for Telegram"},
        {u"island-sessions.json", u"earlier cards of sessions"},
        {u"profile.json", u"voice samples"},
        {u"avatars.json", u"avatars of your own"},
        {u"secrets.json", u"keys of services"},
        {u"com.corvanel.brillhaven.cbor", u"your settings"},
        {u"calendar.ics", u"events of Brillhaven's own calendar"},
    };
    const QString name = QFileInfo(path).fileName();
    // Only the file name counts, not its folder: "/x/snippets.json" gives "snippets are missing".
    const auto *known = std::ranges::find(contents, QStringView(name), &std::pair<QStringView, QStringView>::first);
    return known == std::end(contents) ? u"what it held is missing"_s : known->second.toString() + " are missing"_L1;
}

void StorageNews::tellLoss(const QString &path, const QString &sentence)
{
    {
        const std::scoped_lock lock(listener().guard);
        // A new path gets an empty text here, which means "not told yet". Any other text ends the
        // call, so the first sentence stays.
        QString &told = listener().losses[path];
        if (!told.isEmpty())
            return;
        told = sentence;
    }
    tell(sentence);
}

QString StorageNews::toldLoss(const QString &path)
{
    const std::scoped_lock lock(listener().guard);
    return listener().losses.value(path);
}

void StorageNews::endLoss(const QString &path)
{
    const std::scoped_lock lock(listener().guard);
    listener().losses.remove(path);
}

void StorageNews::tellUnsaved(const QString &path, const QString &sentence)
{
    {
        const std::scoped_lock lock(listener().guard);
        // A later reason replaces the earlier one for the same path.
        listener().unsaved.insert(path, sentence);
    }
    tell(sentence);
}

void StorageNews::tellSaved(const QString &path, const QString &sentence)
{
    {
        const std::scoped_lock lock(listener().guard);
        listener().unsaved.remove(path);
    }
    tell(sentence, News::Mended);
}

QString StorageNews::unsaved()
{
    const std::scoped_lock lock(listener().guard);
    return listener().unsaved.isEmpty() ? QString() : *listener().unsaved.cbegin();
}

void StorageNews::tell(const QString &sentence, News news)
{
    Listener &to = listener();
    const std::scoped_lock lock(to.guard);
    // An equal pair that still waits isn't added again, so repeated failures don't pile up before
    // there is a window. Once passed on, the same sentence can be shown anew.
    if (const std::pair each(sentence, news); !to.untold.contains(each))
        to.untold << each;
    pass(to);
}

void StorageNews::listen(QObject *context, Show show)
{
    Listener &to = listener();
    const std::scoped_lock lock(to.guard);
    to.context = context;
    to.show = std::move(show);
    pass(to);
}
