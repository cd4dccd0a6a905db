/*
 * Shows passing notifications directly, and collects the others in `m_unseen`, which one shared
 * banner shows as a list. `post` chooses the way: what is lasting, or comes while the screen is
 * locked, is collected. After an addition or a removal, `showUnseen` draws the banner again,
 * without its texts while the screen is locked; `showWords` brings them back on unlocking. The
 * list is emptied when the banner is reported gone from an unlocked desktop.
 */
#include "Platform/Facilities/Notifications.h"

#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Platform.h"

#include <QUuid>

using namespace Qt::StringLiterals;

constexpr auto unseenOnes = "bh-unseen"_L1;
constexpr qsizetype mostLines = 8; // servers cut longer texts off

// Cuts at the first " · ": "Mail · Anna" becomes "Mail", and a title without one stays whole.
static QString withoutDetails(const QString &title)
{
    return title.section(u" · "_s, 0, 0);
}

/// With the time of its first post, unless that was just now.
static QString withMoment(const QString &text, const QDateTime &posted)
{
    const QDateTime moment = posted.toLocalTime(), now = Platform::current().clock->now().toLocalTime();
    if (moment.secsTo(now) < 60)
        return text;
    return text + moment.toString(moment.date() == now.date() ? u" · HH:mm"_s : u" · dddd, HH:mm"_s);
}

static Notification listOf(const QList<Notification> &notifications)
{
    Notification list{.identifier = unseenOnes, .moment = Platform::current().clock->now()};
    QStringList titles, lines;
    for (const Notification &each : notifications) {
        titles << withoutDetails(each.title);
        const bool tellsTitle = each.body.startsWith(titles.constLast());
        // The time is added before the body is split, so it stands on the last line of a longer
        // text.
        lines << withMoment(tellsTitle ? each.body : each.title + ": "_L1 + each.body, each.moment).split(u'\n');
        list.isLasting |= each.isLasting;
        if (list.userInfo.isEmpty()) {
            list.category = each.category;
            list.userInfo = each.userInfo;
        }
    }
    // Ten lines become the first seven and "… and 3 more", which makes eight.
    if (lines.size() > mostLines)
        lines = lines.first(mostLines - 1) << u"… and %1 more"_s.arg(lines.size() - mostLines + 1);
    titles.removeDuplicates();
    list.title = titles.join(", "_L1);
    list.body = lines.join(u'\n');
    return list;
}

void Notifications::post(Notification notification)
{
    if (m_isPresented && !m_isPresented(notification))
        return;
    // With empty identifiers, a second such notification would push the first out of `m_unseen`.
    if (notification.identifier.isEmpty())
        notification.identifier = QUuid::createUuid().toString();
    if (!notification.moment.isValid())
        notification.moment = Platform::current().clock->now();
    const ScreenLock &lock = ScreenLock::shared();
    if (!notification.isLasting && !lock.isOn())
        return show(notification);
    // Reached at each collected post, but `UniqueConnection` keeps it to one connection.
    // `showWords` is connected first, so on unlocking the texts are back before `seen` goes out.
    connect(&lock, &ScreenLock::changed, this, &Notifications::showWords, Qt::UniqueConnection);
    connect(&lock, &ScreenLock::changed, this, &Notifications::noteUser, Qt::UniqueConnection);
    const Keys *keys = Platform::current().keys.get();
    connect(keys, &Keys::keyEvent, this, &Notifications::noteUser, Qt::UniqueConnection);
    connect(keys, &Keys::buttonChanged, this, &Notifications::noteUser, Qt::UniqueConnection);
    m_unseen.removeIf([&](const Notification &other) { return other.identifier == notification.identifier; });
    m_unseen.prepend(notification);
    showUnseenAnew();
}

void Notifications::postAsOne(const QList<Notification> &notifications)
{
    if (notifications.isEmpty())
        return;
    Notification banner = notifications.size() == 1 ? notifications.first() : listOf(notifications);
    // `listOf` gave it the shared banner's identifier, by which `noteGone` would take it for the
    // whole unseen list.
    banner.identifier = notifications.first().identifier;
    post(banner);
}

void Notifications::noteUser()
{
    if (!ScreenLock::shared().isOn())
        Q_EMIT seen();
}

void Notifications::showUnseenAnew()
{
    // A `withdraw` that called `noteGone` at once would empty the list of an unlocked desktop
    // before it is shown.
    withdraw(unseenOnes);
    showUnseen();
}

void Notifications::showUnseen()
{
    if (m_unseen.isEmpty())
        return;
    Notification banner = listOf(m_unseen);
    if (m_unseen.size() == 1) {
        banner.title = withMoment(m_unseen.first().title, m_unseen.first().moment);
        banner.body = m_unseen.first().body;
    }
    m_isWithoutWords = ScreenLock::shared().isOn();
    if (m_isWithoutWords) { // the desktop may draw it above the locker, for everybody to read
        // This also cuts off the time that `withMoment` added, as it follows a " · ".
        banner.title = withoutDetails(banner.title);
        banner.body.clear();
    }
    show(banner);
}

void Notifications::showWords()
{
    if (!ScreenLock::shared().isOn() && m_isWithoutWords)
        showUnseen();
}

void Notifications::takeBack(const QString &identifier)
{
    withdraw(identifier);
    dropUnseen([&](const Notification &each) { return each.identifier == identifier; });
}

void Notifications::noteRead(const QDateTime &moment)
{
    noteUser();
    dropUnseen([&](const Notification &each) { return each.isLasting && each.moment <= moment; });
}

void Notifications::dropUnseen(const std::function<bool(const Notification &)> &isDropped)
{
    if (m_unseen.removeIf(isDropped) == 0)
        return;
    // `showUnseen` does nothing for an empty list, so the old banner has to be withdrawn here.
    if (m_unseen.isEmpty())
        withdraw(unseenOnes);
    showUnseen();
}

void Notifications::noteGone(const Notification &notification)
{
    if (notification.identifier == unseenOnes && !ScreenLock::shared().isOn()) // a locked desktop closes them by itself
        m_unseen.clear();
}

void Notifications::takeWordsFrom(const Notification &notification)
{
    if (notification.identifier == unseenOnes)
        return showUnseen();
    // On a locked screen `post` moves it into the shared banner without words; its identifier and
    // first moment stay.
    withdraw(notification.identifier);
    post(notification);
}

void Notifications::noteUndelivered(const Notification &notification)
{
    noteGone(notification);
    Q_EMIT undelivered(notification);
}

#include "moc_Notifications.cpp"
