#include "Platform/KeyFocus.h"

#include "Platform/Facilities/Keys.h"
#include "Platform/Platform.h"

#include <QGuiApplication>
#include <QInputMethodEvent>

#include <algorithm>

using namespace std::chrono_literals;

constexpr auto lookInterval = 50ms;
constexpr int looksForWindow = 200;
constexpr auto typingPause = 1200ms;
constexpr KeyCode returnKey = 36, keypadEnter = 76;

static Windows &desktop()
{
    return *Platform::current().windows;
}

KeyFocus::KeyFocus()
{
    if (const auto *application = qobject_cast<QGuiApplication *>(QCoreApplication::instance()))
        connect(application, &QGuiApplication::focusObjectChanged, this, &KeyFocus::fieldChanged);
    connect(Platform::current().keys.get(), &Keys::keyEvent, this, [this](const KeyEvent &event) {
        if (event.kind != KeyEvent::Kind::KeyDown)
            return;
        m_typedAt = Platform::current().clock->elapsed();
        if (event.keyCode == returnKey || event.keyCode == keypadEnter)
            m_typedAt.reset();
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
    return window.isActive() && field();
}

bool KeyFocus::isTypingInto(QLatin1StringView fieldName) const
{
    const QObject *typedIn = field();
    return typedIn && typedIn->objectName() == fieldName;
}

void KeyFocus::insert(const QString &text) const
{
    QInputMethodEvent typed;
    typed.setCommitString(text);
    if (QObject *typedIn = field())
        QCoreApplication::sendEvent(typedIn, &typed);
}

void KeyFocus::take(QWindow &overlay)
{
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
    const QList<DesktopWindow> shown = desktop().onScreen();
    const bool isGone = m_former && std::ranges::find(shown, m_former, &DesktopWindow::id) == shown.end();
    desktop().activate(isGone ? shown.value(0).id : m_former);
}

QCoro::Task<> KeyFocus::pauseInTyping(std::stop_token stop) const
{
    Clock &clock = *Platform::current().clock;
    while (!stop.stop_requested() && m_typedAt && clock.elapsed() < *m_typedAt + typingPause)
        co_await clock.sleep(*m_typedAt + typingPause - clock.elapsed(), stop);
}

KeyFocus::Place KeyFocus::place() const
{
    if (m_overlay && desktop().hasKeys(*m_overlay))
        return {.overlay = m_overlay};
    return {.window = desktop().active()};
}

void KeyFocus::returnTo(const Place &place)
{
    if (place.overlay && place.overlay == m_overlay)
        desktop().giveKeysTo(*place.overlay);
    else if (const WindowId window = place.overlay ? m_former : place.window)
        desktop().activate(window);
}

std::function<void()> KeyFocus::returnFromNextWindow()
{
    QSet<WindowId> known;
    for (const DesktopWindow &window : desktop().all())
        known << window.id;
    const Place user = place();
    watchForWindow(user, known, looksForWindow);
    return [this, user, known] { returnFromNew(user, known); };
}

bool KeyFocus::returnFromNew(const Place &place, const QSet<WindowId> &known)
{
    const WindowId active = desktop().active();
    if (!active || known.contains(active))
        return false;
    returnTo(place);
    desktop().raise(active);
    return true;
}

void KeyFocus::watchForWindow(const Place &place, const QSet<WindowId> &known, int looksLeft)
{
    if (returnFromNew(place, known))
        return;
    const WindowId active = desktop().active();
    const bool hasUserMoved = active && active != place.window;
    if (!hasUserMoved && looksLeft > 0)
        Platform::current().clock->after(
            lookInterval, this, [this, place, known, looksLeft] { watchForWindow(place, known, looksLeft - 1); });
}

#include "moc_KeyFocus.cpp"
