#include "Platform/KeyFocus.h"

#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Platform.h"

#include <QGuiApplication>
#include <QInputMethodEvent>

#include <algorithm>

using namespace std::chrono_literals;

constexpr auto lookInterval = 50ms;
constexpr int mostLooks = 20;
constexpr auto timeToAppear = 30s; // a browser on a busy machine
constexpr auto timeToSettle = 3s; // a new window may be brought to the front more than once
constexpr auto typingPause = 1200ms;
constexpr auto writingTime = 3s;
constexpr auto turningTime = 300ms; // from a click until the window has the keys, also on a busy machine

static Windows &desktop()
{
    return *Platform::current().windows;
}

static bool isOnScreen(WindowId window)
{
    const QList<DesktopWindow> shown = desktop().onScreen();
    return std::ranges::find(shown, window, &DesktopWindow::id) != shown.end();
}

KeyFocus::KeyFocus()
{
    if (const auto *application = qobject_cast<QGuiApplication *>(QCoreApplication::instance()))
        connect(application, &QGuiApplication::focusObjectChanged, this, &KeyFocus::fieldChanged);
    connect(&desktop(), &Windows::keysReturned, this, &KeyFocus::confirmReturn);
    Keys *keys = Platform::current().keys.get();
    connect(keys, &Keys::keyEvent, this, [this, keys](const KeyEvent &event) {
        if (event.kind == KeyEvent::Kind::FlagsChanged && keys->isDown(event.keyCode))
            noteHeldKey(); // perhaps to talk to us, unless another key follows
        if (event.kind != KeyEvent::Kind::KeyDown)
            return;
        m_typedAt = Platform::current().clock->elapsed();
        const bool isReturn = Key::isReturn(event.keyCode);
        m_isUserWaiting = false;
        m_next.reset();
        m_hasAsked = m_hasSentToUs = isReturn && field();
        if (m_hasAsked)
            m_askedAt = OpeningMark::now();
        if (isReturn)
            m_typedAt.reset();
        if (!QGuiApplication::focusWindow())
            m_unsentText.hear(event, desktop().active(), Platform::current().clock->now());
    });
    connect(keys, &Keys::leftButtonPressed, this, [this] {
        m_isUserWaiting = m_hasSentToUs = m_hasAsked = false;
        m_next.reset();
        m_clickedAt = Platform::current().clock->elapsed();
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
    Platform::current().keys->catchUp(); // with the click that may have led here
    m_isUserWaiting = true;
    const bool isOursAlready = m_overlay && desktop().hasKeys(*m_overlay);
    m_overlay = &overlay;
    if (desktop().hasKeys(overlay))
        return;
    if (!isOursAlready) // until the desktop's notice has come, the former window still counts as active
        m_former = desktop().active();
    desktop().giveKeysTo(overlay);
}

/// Or about to be, by a click on our icon in the tray. It would close when the keys move.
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
    const bool isGone = m_former && !isOnScreen(m_former);
    desktop().activate(isGone ? desktop().onScreen().value(0).id : m_former);
}

QCoro::Task<> KeyFocus::pauseInTyping(std::stop_token stop)
{
    Clock &clock = *Platform::current().clock;
    const auto rest = [&] {
        const Clock::Duration typed = m_typedAt ? *m_typedAt + typingPause : 0ms;
        return std::max(typed, m_clickedAt ? *m_clickedAt + turningTime : 0ms) - clock.elapsed();
    };
    while (!stop.stop_requested() && rest() > 0ms)
        co_await clock.sleep(rest(), stop);
    desktop().giveKeysToActivated();
}

bool KeyFocus::isWritingElsewhere() const
{
    return m_typedAt && Platform::current().clock->elapsed() < *m_typedAt + writingTime && !place().overlay;
}

void KeyFocus::noteHeldKey()
{
    m_isUserWaiting = m_hasAsked = true;
    m_askedAt = OpeningMark::now();
}

void KeyFocus::beforeOpening(Opening why)
{
    m_kept.reset();
    Platform::current().keys->catchUp();
    const bool isWanted = why == Opening::ForPress || (why == Opening::ForRequest && (m_hasAsked || !field()));
    OpeningMark::setAskedAt(!isWanted ? 1ms : why == Opening::ForPress ? OpeningMark::now() : std::max(m_askedAt, 1ms));
    if (isWanted && m_overlay)
        giveBack(*m_overlay);
}

KeyFocus::Place KeyFocus::place() const
{
    if (m_overlay && desktop().hasKeys(*m_overlay))
        return {.overlay = m_overlay, .behind = isOnScreen(m_former) ? m_former : 0};
    return {.window = desktop().active()};
}

void KeyFocus::returnTo(const Place &place)
{
    if (place.overlay && place.overlay == m_overlay)
        desktop().giveKeysTo(*place.overlay);
    else if (const WindowId window = place.overlay ? m_former : place.window)
        desktop().activate(window);
}

void KeyFocus::comeBackTo(const Place &place)
{
    if (!place.overlay || place.overlay != m_overlay || !place.behind || isOnScreen(place.behind))
        return returnTo(place);
    desktop().activate(place.behind);
    takeBackFrom(place.behind, mostLooks);
}

/// Once the desktop has given them to that window, since it does so late.
void KeyFocus::takeBackFrom(WindowId window, int looksLeft)
{
    if (!m_overlay)
        return;
    if (desktop().active() == window || looksLeft == 0)
        desktop().giveKeysTo(*m_overlay);
    else
        Platform::current().clock->after(lookInterval, this, [=, this] { takeBackFrom(window, looksLeft - 1); });
}

std::shared_ptr<void> KeyFocus::stay(Opened opened)
{
    using enum Windows::KeysStay;
    OpeningMark::setAskedAt(OpeningMark::Time::max());
    m_kept.reset();
    const bool isWaiting = opened == Opened::ForUser && (m_hasSentToUs || (m_isUserWaiting && !field()));
    if (isWaiting)
        turnToNext();
    m_kept = desktop().keepKeys(isWaiting ? WhileWriting : Always);
    return {nullptr, [focus = QPointer(this), kept = std::weak_ptr(m_kept)](void *) {
                if (!focus || kept.expired() || focus->m_kept != kept.lock())
                    return; // what keeps them now is for other work
                focus->letGoIn(timeToAppear, &KeyFocus::m_kept);
                desktop().giveKeysToActivated(); // the user asks for the next window himself
            }};
}

void KeyFocus::awaitWindow()
{
    Platform::current().keys->catchUp(); // with that press
    m_hasSentToUs = true;
}

std::shared_ptr<void> KeyFocus::awaitOpened()
{
    awaitWindow();
    return stay(Opened::ForUser);
}

bool KeyFocus::open(const QUrl &address)
{
    const auto kept = awaitOpened();
    return Platform::current().opener->open(address);
}

void KeyFocus::turnToNext()
{
    awaitWindow();
    m_next = desktop().turnToNext();
    letGoIn(timeToAppear, &KeyFocus::m_next);
}

std::shared_ptr<void> KeyFocus::stayUntilWriting()
{
    m_kept.reset();
    return desktop().keepKeys(Windows::KeysStay::UntilWriting);
}

void KeyFocus::letGoIn(Clock::Duration time, Held KeyFocus::*held)
{
    Platform::current().clock->after(time, this, [this, held, before = std::weak_ptr(this->*held)] {
        if (this->*held == before.lock())
            (this->*held).reset();
    });
}

/// The window manager has yet to learn of it, unless the user has turned to another window meanwhile.
void KeyFocus::confirmReturn(WindowId taker, WindowId former)
{
    const WindowId active = desktop().active();
    if (former && (!active || active == taker))
        desktop().activate(former);
    else if (!former && m_overlay)
        desktop().giveKeysTo(*m_overlay);
    desktop().raise(taker);
    letGoIn(timeToSettle, &KeyFocus::m_kept);
}

#include "moc_KeyFocus.cpp"
