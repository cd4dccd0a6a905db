#include "Platform/KeyFocus.h"

#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Platform.h"

#include <QGuiApplication>
#include <QInputMethodEvent>

#include <algorithm>

using namespace std::chrono_literals;

constexpr auto lookInterval = 50ms;
constexpr auto timeToAppear = 30s; // a browser on a busy machine
constexpr auto writingTime = 3s;
constexpr auto longestPress = 2s; // a key whose end was missed would seem to be held for ever
constexpr auto longestClick = 1s;
constexpr auto timeToShow = 5s; // a file in an editor that runs already
constexpr auto timeToOpen = 2s; // a dialog
constexpr auto timeToTakeKeys = 500ms; // a document that opens beside another one
constexpr auto longestHold = 10s;
constexpr auto timeToReturn = 1s; // until a window has them again, also on a busy machine
constexpr auto turningTime = 300ms; // from a click until the window has the keys, also on a busy machine

static Windows &desktop()
{
    return *Platform::current().windows;
}

static int programOf(WindowId window)
{
    const QList<DesktopWindow> all = desktop().all();
    const auto found = std::ranges::find(all, window, &DesktopWindow::id);
    return found == all.end() ? 0 : found->ownerPid;
}

static bool isOnScreen(WindowId window)
{
    const QList<DesktopWindow> shown = desktop().onScreen();
    return std::ranges::find(shown, window, &DesktopWindow::id) != shown.end();
}

KeyFocus::KeyFocus()
{
    if (const auto *application = qobject_cast<QGuiApplication *>(QCoreApplication::instance())) {
        connect(application, &QGuiApplication::focusObjectChanged, this, &KeyFocus::fieldChanged);
        // Of windows that speak only Wayland, this alone tells.
        connect(application, &QGuiApplication::focusWindowChanged, this, &KeyFocus::followKeys);
    }
    connect(&desktop(), &Windows::activeChanged, this, &KeyFocus::followKeys);
    Keys *keys = Platform::current().keys.get();
    connect(keys, &Keys::keyEvent, this, [this, keys](const KeyEvent &event) {
        if (event.kind == KeyEvent::Kind::FlagsChanged && keys->isDown(event.keyCode))
            m_hasAsked = true; // the user may hold this key to talk to the assistant, or for a capital letter
        else if (event.kind == KeyEvent::Kind::FlagsChanged && m_hasAsked)
            noteAsking();
        if (event.kind != KeyEvent::Kind::KeyDown)
            return;
        const ModifierFlags moving =
            Modifier::command | ModifierKey::of(Key::leftOption)->deviceMask; // AltGr writes letters
        const bool isMove = event.flags & moving;
        m_hasUserActed |= isMove || !m_held;
        if (isMove)
            noteMove();
        const Clock::Duration now = Platform::current().clock->elapsed();
        const bool isReturn = Key::isReturn(event.keyCode), asks = isReturn && field();
        m_hasAsked = false;
        if (KeyCombination{event.keyCode, event.flags & Modifier::control}.isSpare())
            m_commandedAt = now;
        if (asks) {
            noteAsking();
            m_dictatedAt.reset();
        }
        m_typedAt = asks ? std::nullopt : std::optional(now);
        m_hasTypedOn = !asks;
        m_hasEndedLine = isReturn;
        if (event.keyCode == Key::tab && !(event.flags & Modifier::all))
            ++m_tabs;
        else if (isReturn || event.keyCode == Key::tab || Key::movesCaret(event.keyCode))
            m_tabs = 0;
        m_isUserWriting |= m_isHoldingEverywhere;
        if (m_user && !asks && !m_isHoldingEverywhere)
            QMetaObject::invokeMethod(this, &KeyFocus::writeOn, Qt::QueuedConnection);
        if (!QGuiApplication::focusWindow())
            m_unsentText.hear(event, desktop().active(), Platform::current().clock->now());
    });
    connect(keys, &Keys::leftButtonPressed, this, [this] {
        m_hasAsked = false;
        m_hasUserActed = true;
        noteMove();
        m_clickedAt = Platform::current().clock->elapsed();
        Platform::current().clock->after(turningTime, this, [this, moves = m_moves] {
            if (moves == m_moves)
                m_clicked = place();
            if (m_held && isUserElsewhere(m_held)) // what he writes now isn't for there
                QCoro::connect(passAllKeysOn(), this, [] {});
            leadBack();
        });
    });
}

KeyFocus &KeyFocus::shared()
{
    return Platform::current().shared<KeyFocus>();
}

QObject *KeyFocus::field() const
{
    const QWindow *window = QGuiApplication::focusWindow();
    QObject *item = window ? window->focusObject() : nullptr;
    if (!item || !desktop().hasKeys(*window))
        return nullptr;
    QInputMethodQueryEvent takesText(Qt::ImEnabled);
    QCoreApplication::sendEvent(item, &takesText);
    return takesText.value(Qt::ImEnabled).toBool() ? item : nullptr;
}

bool KeyFocus::isTypingIn(const QWindow &window) const
{
    return window.isActive() ? field() != nullptr : desktop().hasKeys(window);
}

bool KeyFocus::isTypingInto(QLatin1StringView fieldName) const
{
    const QObject *typedIn = field();
    return typedIn && typedIn->objectName() == fieldName;
}

void KeyFocus::take(QWindow &overlay)
{
    const bool isInOverlayAlready = m_overlay && desktop().hasKeys(*m_overlay);
    m_overlay = &overlay;
    if (desktop().hasKeys(overlay))
        return;
    if (!isInOverlayAlready) { // until the desktop's notice has come, the former window still counts as active
        Platform::current().keys->catchUp(); // with the click that has led here
        m_movesBefore = m_moves;
        m_former = desktop().active();
        m_shownBefore.clear();
        for (const DesktopWindow &window : desktop().onScreen())
            m_shownBefore << window.id;
    }
    desktop().giveKeysTo(overlay);
}

/// A menu of Brillhaven is open, or about to open by a click on the icon in the tray. It would close when the keys
/// move.
static bool isMenuOpen()
{
    const QWindowList windows = QGuiApplication::topLevelWindows();
    return Platform::current().keys->isButtonHeld() || std::ranges::any_of(windows, [](const QWindow *window) {
               return window->type() == Qt::Popup && window->isVisible();
           });
}

void KeyFocus::giveBack(QWindow &overlay)
{
    if (m_overlay != &overlay)
        return;
    if (desktop().hasKeys(overlay) && isMenuOpen()) {
        Platform::current().clock->after(lookInterval, &overlay, [this, &overlay] { giveBack(overlay); });
        return;
    }
    m_overlay.clear();
    if (!desktop().hasKeys(overlay))
        return;
    const QList<DesktopWindow> shown = desktop().onScreen();
    const auto former = std::ranges::find(shown, m_former, &DesktopWindow::id);
    const int itsProgram = former == shown.end() ? 0 : former->ownerPid; // 0 also if that is unknown
    const auto opened = std::ranges::find_if(shown, [&](const DesktopWindow &window) {
        return itsProgram && window.ownerPid == itsProgram && window.layer == 0 && !m_shownBefore.contains(window.id);
    });
    const bool isGone = m_former && former == shown.end();
    desktop().activate(opened != shown.end() ? opened->id : isGone ? shown.value(0).id : m_former);
}

void KeyFocus::noteAnswer()
{
    Platform::current().keys->catchUp();
    const bool isByClick = m_clickedAt && Platform::current().clock->elapsed() < *m_clickedAt + longestClick;
    if (isByClick && m_isBetweenTools && m_user->moves == m_moves - 1) // which has led him nowhere
        m_user->moves = m_moves;
    if (!m_overlay || m_typedAt >= m_clickedAt || m_movesBefore != m_moves)
        return;
    giveBack(*m_overlay);
}

QCoro::Task<> KeyFocus::pauseInTyping(std::stop_token stop, Clock::Duration pause)
{
    Clock &clock = *Platform::current().clock;
    const auto isDictating = [&] { return m_isDictating || (m_dictatedAt && clock.elapsed() < *m_dictatedAt + pause); };
    co_await pauseInKeys(stop, pause);
    while (!stop.stop_requested() && !m_held && isDictating()) {
        co_await clock.sleep(lookInterval, stop);
        co_await pauseInKeys(stop, pause);
    }
}

QCoro::Task<> KeyFocus::pauseInKeys(std::stop_token stop, Clock::Duration pause)
{
    Clock &clock = *Platform::current().clock;
    const auto rest = [&] {
        const Clock::Duration typed = m_typedAt ? *m_typedAt + pause : 0ms;
        const Clock::Duration turned =
            m_user && !m_isBetweenTools ? pause : turningTime; // where he has clicked, he may write on at once
        return std::max(typed, m_clickedAt ? *m_clickedAt + turned : 0ms) - clock.elapsed();
    };
    while (!stop.stop_requested() && !m_held && rest() > 0ms)
        co_await clock.sleep(rest(), stop);
}

void KeyFocus::setDictating(bool isDictating)
{
    if (std::exchange(m_isDictating, isDictating) == isDictating)
        return;
    m_dictatedAt = Platform::current().clock->elapsed();
    m_hasUserActed |= !m_held;
    m_hasTypedOn = true;
    m_hasAsked = m_hasEndedLine = false;
    writeOn();
}

bool KeyFocus::isWritingElsewhere() const
{
    const auto written = std::max(m_typedAt, m_dictatedAt);
    return written && !m_hasEndedLine && Platform::current().clock->elapsed() < *written + writingTime
        && !place().overlay;
}

void KeyFocus::noteRequest()
{
    Platform::current().keys->catchUp(); // the press that has led here may not have been reported yet
    noteAsking();
}

void KeyFocus::noteAsking()
{
    m_hasAsked = true;
    m_hasTypedOn = false;
    m_movesUntilAsked = m_moves;
    m_askedAt = OpeningMark::now();
}

void KeyFocus::noteMove()
{
    ++m_moves;
    m_tabs = 0;
    m_clicked = {};
    Platform::current().keys->leadBackFrom({}, 0);
    if (!mayOpen())
        return;
    m_known = {0}; // those that speak only Wayland
    for (const DesktopWindow &window : desktop().all())
        m_known << window.id;
}

bool KeyFocus::mayOpen() const
{
    return Platform::current().clock->elapsed() < m_opensUntil;
}

bool KeyFocus::isSoonAfterOpening() const
{
    return Platform::current().clock->elapsed() < m_opensUntil - timeToAppear + timeToShow;
}

void KeyFocus::beforeOpening(Opening why)
{
    if (why == Opening::ForPress)
        noteRequest();
    const bool isWanted = why != Opening::ByItself && (m_hasAsked || !field());
    OpeningMark::setAskedAt(isWanted ? m_askedAt : OpeningMark::longAgo);
    m_isWaitingForWindow = isWanted;
    m_writer = usersPlace();
    noteTurnEnd();
    m_known.clear();
    m_present.clear();
    m_shown = 0;
    for (const DesktopWindow &window : why == Opening::ForRequest ? desktop().all() : QList<DesktopWindow>())
        m_present << window.id;
    m_opensUntil = Platform::current().clock->elapsed() + timeToAppear;
}

/// A program that runs already, as an office, puts no mark on the window that it was asked for. It is that one, unless the
/// user's last act was a click or a shortcut that may have opened it.
bool KeyFocus::hasOpenedUnmarked(WindowId id, WindowId his) const
{
    const auto acted = std::max(m_clickedAt, m_commandedAt);
    const bool mayBeHis = acted && acted >= m_typedAt && Platform::current().clock->elapsed() < *acted + timeToOpen;
    if (!id || !isSoonAfterOpening() || m_present.isEmpty() || m_present.contains(id) || mayBeHis)
        return false;
    const QList<DesktopWindow> all = desktop().all();
    const auto window = std::ranges::find(all, id, &DesktopWindow::id);
    return window == all.end() || !window->transientFor || window->transientFor != his;
}

/// Window managers give the keys to most new windows, and to any while an overlay has them. Unless the user waits for the
/// window, he gets them back.
void KeyFocus::followKeys()
{
    if (m_user)
        followUser();
    if (m_user || m_held || !mayOpen())
        return;
    Platform::current().keys->catchUp(); // the user may have typed on, or turned to that window
    const Place now = place();
    const QWindow *own = QGuiApplication::focusWindow(); // still the overlay while Qt hasn't been told
    const bool isRunningProgram = m_writer.overlay && m_known.isEmpty() && (!own || own == m_writer.overlay);
    // An editor that runs already shows the file in a window that the user knows, and hasn't turned to.
    const Place his = m_writer.moves == m_moves ? m_writer : m_clicked;
    const bool isShownAnew = isSoonAfterOpening() && (!m_shown || m_shown == now.window)
        && m_present.contains(now.window) && now.window != his.window && programOf(his.window);
    const bool isOpened =
        isRunningProgram || desktop().isOpenedLast(now.window) || hasOpenedUnmarked(now.window, his.window);
    // What the user opens in there is his, as "Save as".
    const bool isWriterOpened = !m_writer.overlay && desktop().isOpenedLast(m_writer.window);
    const bool hasComeByItself =
        !now.overlay && !isWriterOpened && (isShownAnew || (isOpened && !m_known.contains(now.window)));
    const bool isWanted = m_isWaitingForWindow && !m_hasTypedOn;
    if (hasComeByItself && !isWanted) {
        m_known << now.window;
        m_shown = now.window;
        QCoro::connect(giveOnceShown(isShownAnew ? his : m_writer, now.window), this, [] {});
    } else if (now.overlay || (now.window && (now.window != m_shown || m_writer.moves != m_moves))) {
        m_writer = now;
    }
}

/// An office that has just opened a document writes there, whichever of its windows has the keys. So these wait for a moment.
QCoro::Task<> KeyFocus::giveOnceShown(Place his, WindowId shown)
{
    const int program = his.overlay ? 0 : programOf(his.window);
    if (!program || program != programOf(shown)) {
        give(his);
        co_return;
    }
    holdKeys(shown);
    co_await Platform::current().clock->sleep(timeToTakeKeys);
    holdKeys(his.window);
    returnTo(his);
    co_await Platform::current().clock->sleep(timeToTakeKeys / 5);
    co_await passKeysOn();
}

bool KeyFocus::open(const QUrl &address)
{
    beforeOpening(Opening::ForPress);
    return Platform::current().opener->open(address);
}

KeyFocus::Place KeyFocus::place() const
{
    if (m_overlay && desktop().hasKeys(*m_overlay))
        return {.overlay = m_overlay, .window = isOnScreen(m_former) ? m_former : 0, .moves = m_moves};
    return {.window = desktop().active(), .moves = m_moves};
}

void KeyFocus::returnTo(const Place &former)
{
    Platform::current().keys->catchUp();
    give(former.moves == m_moves ? former : m_clicked);
}

void KeyFocus::give(const Place &place)
{
    if (place.overlay && place.overlay == m_overlay)
        desktop().giveKeysTo(*place.overlay);
    else if (place.window)
        desktop().activate(place.window);
}

KeyFocus::Place KeyFocus::usersPlace() const
{
    return m_isBetweenTools && m_user->moves == m_moves ? *m_user : place();
}

void KeyFocus::noteUser()
{
    m_user = usersPlace();
    m_isBetweenTools = false;
    m_isUserWriting = field() || !m_hasAsked;
    m_hasUserActed = m_hasOpened = false;
    m_typedAt = std::max(m_typedAt, m_clickedAt); // after his click on "Yes" he may write on at once
    Platform::current().keys->leadBackFrom({}, 0);
    leadBack();
}

/// What the user opens himself while a tool works is his, as "Save as", a new window of his program or another program.
/// Once it closes, he is where the keys go then.
void KeyFocus::followUser()
{
    Place &user = m_user->moves == m_moves ? *m_user : m_clicked;
    const QList<DesktopWindow> all = desktop().all();
    const auto find = [&all](WindowId id) { return std::ranges::find(all, id, &DesktopWindow::id); };
    const auto his = find(user.window), now = find(desktop().active());
    if (now == all.end() || (now == his && !user.overlay))
        return;
    const auto isOfOtherProgram = [&](const DesktopWindow &other) {
        return other.id != now->id && other.ownerPid == now->ownerPid && other.ownerPid != his->ownerPid;
    };
    const bool hasOpener = find(now->transientFor) != all.end();
    const bool isOfTool = !m_isBetweenTools || now->ownerPid == m_program; // a link of his own may open another
    // In the program that the tool works in, a dialog is the tool's, unless he has just clicked or pressed a shortcut.
    const bool mayBeAskedFor = now->ownerPid != m_program || m_user->moves != m_moves
        || (m_commandedAt && Platform::current().clock->elapsed() < *m_commandedAt + timeToOpen);
    const bool isHis = !isOfTool || his == all.end() || (hasOpener && now->transientFor == his->id && mayBeAskedFor)
        || (!hasOpener && !m_others.contains(now->id) && !hasOpenedUnmarked(now->id, user.window)
            && std::ranges::none_of(all, isOfOtherProgram));
    if (isHis && user.window && !user.overlay) {
        user.window = now->id;
        Platform::current().keys->leadBackFrom({}, 0);
    }
    leadBack(); // from a window that the tool has opened, too
}

/// While a tool works, what the user types gets to where he is, whatever the tool or a program brings to the front.
void KeyFocus::leadBack()
{
    const Place user = m_user && m_user->moves == m_moves ? *m_user : m_clicked;
    if (!m_user || (!user.overlay && !user.window))
        return;
    m_others.clear();
    for (const DesktopWindow &window : desktop().all()) {
        const bool isHis = window.id == user.window && !user.overlay;
        if (!isHis && window.ownerPid != QCoreApplication::applicationPid())
            m_others << window.id;
    }
    Platform::current().keys->leadBackFrom(m_others, user.window);
}

void KeyFocus::noteUserAgain()
{
    if (m_user && m_user->moves != m_moves)
        noteUser();
    m_isUserWriting |= !m_hasAsked;
    m_hasUserActed = false;
}

WindowId KeyFocus::usersWindow() const
{
    const Place user = !m_user ? place() : m_user->moves == m_moves ? *m_user : m_clicked;
    return user.overlay ? 0 : user.window;
}

bool KeyFocus::isUserElsewhere(WindowId window) const
{
    if (!m_user)
        return false;
    const bool isClickKnown = m_clicked.overlay || m_clicked.window;
    const Place user = m_user->moves == m_moves ? *m_user : isClickKnown ? m_clicked : place();
    return (user.overlay && user.overlay == m_overlay) || (user.window && user.window != window);
}

bool KeyFocus::isUserWritingIn(WindowId window) const
{
    return m_user && m_hasTypedOn && !isUserElsewhere(window);
}

bool KeyFocus::hasUserActed() const
{
    Platform::current().keys->catchUp();
    return m_hasUserActed;
}

QCoro::Task<> KeyFocus::letUserAct(std::stop_token stop)
{
    Keys &keys = *Platform::current().keys;
    Clock &clock = *Platform::current().clock;
    const auto isActing = [&] {
        keys.catchUp();
        return keys.isAnyDown() || (m_clickedAt && clock.elapsed() < *m_clickedAt + turningTime);
    };
    const auto end = clock.elapsed() + longestPress;
    while (!stop.stop_requested() && ((m_isDictating && !m_held) || (isActing() && clock.elapsed() < end)))
        co_await clock.sleep(keys.modifiers() ? 100ms : 5ms); // Alt+Tab turns only once Alt comes up
}

void KeyFocus::holdKeys(WindowId window)
{
    Platform::current().keys->hold(window, m_isHoldingEverywhere);
    Platform::current().keys->catchUp(); // with what he has typed before
    if (!m_held)
        m_tabsUntilHeld = m_tabs;
    m_held = window;
}

void KeyFocus::holdKeysEverywhere()
{
    m_isHoldingEverywhere = true;
    holdKeys(usersWindow());
    Platform::current().clock->after(longestHold, this, [this, hold = ++m_holds] {
        if (m_isHoldingEverywhere && hold == m_holds) // the program hangs, and he could type nowhere
            QCoro::connect(passAllKeysOn(), this, [] {});
    });
}

QCoro::Task<> KeyFocus::passAllKeysOn()
{
    const bool isElsewhere = std::exchange(m_isHoldingEverywhere, false) && desktop().active() != m_held
        && Platform::current().keys->isAnyWaiting();
    const Place now = place();
    if (isElsewhere) { // an office writes them into the document that was used last
        desktop().activate(m_held);
        co_await Platform::current().clock->sleep(turningTime);
    }
    co_await passKeysOn();
    if (isElsewhere)
        give(now);
}

QCoro::Task<> KeyFocus::passKeysOn()
{
    while (m_held && !m_isHoldingEverywhere && Platform::current().keys->passOn(m_held))
        co_await Platform::current().clock->sleep(20ms); // a busy program takes the second "l" of "will" for a held key
    if (!m_isHoldingEverywhere)
        m_held = 0;
}

void KeyFocus::writeOn()
{
    if (!m_user)
        return;
    m_isUserWriting = true;
    const Place &user = m_user->moves == m_moves ? *m_user : m_clicked;
    if (!field() && (user.overlay || desktop().active() != user.window))
        returnTo(user);
}

QCoro::Task<> KeyFocus::untilHeWritesOn(std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    while (!stop.stop_requested() && m_held)
        co_await clock.sleep(lookInterval, stop);
    const auto end = clock.elapsed() + 1s;
    while (!stop.stop_requested() && isUserElsewhere(desktop().active()) && clock.elapsed() < end) {
        writeOn(); // a click of the tool's that was under way takes them once more
        co_await clock.sleep(lookInterval, stop);
    }
}

void KeyFocus::returnToUser()
{
    m_isBetweenTools = m_user.has_value(); // what the tool has opened may come late
    if (m_user && !isUserWaiting() && !field())
        returnTo(*m_user);
}

void KeyFocus::noteTurnEnd()
{
    if (!std::exchange(m_isBetweenTools, false))
        return;
    m_user.reset();
    Platform::current().clock->after(m_hasOpened ? 0ms : timeToReturn, this, [this] {
        if (!m_user)
            Platform::current().keys->leadBackFrom({}, 0);
    });
}

#include "moc_KeyFocus.cpp"
