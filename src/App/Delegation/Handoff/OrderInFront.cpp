#include "App/Delegation/Handoff/OrderInFront.h"

#include "Platform/Facilities/Keys.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QKeyEvent>

OrderInFront::OrderInFront() : m_former(KeyFocus::shared().place())
{
    Keys &keys = *Platform::current().keys;
    if (m_former.overlay)
        keys.keep(this, {Key::escape});
    connect(&keys, &Keys::keyEvent, this, &OrderInFront::hear);
    m_kept = KeyFocus::shared().stayUntilWriting();
}

OrderInFront::~OrderInFront()
{
    Platform::current().keys->keep(this, {});
}

void OrderInFront::noteWindow(WindowId window)
{
    m_window = window;
    if (m_hasTyped)
        returnKeys();
}

void OrderInFront::returnKeys() const
{
    Windows &windows = *Platform::current().windows;
    if (m_window && m_window != m_former.window && windows.active() == m_window) {
        KeyFocus::shared().comeBackTo(m_former);
        windows.raise(m_window);
    }
}

void OrderInFront::hear(KeyEvent &event)
{
    if (m_former.overlay && event.isEscape() && !event.isSwallowed) {
        event.isSwallowed = true;
        auto *escape = new QKeyEvent(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
        escape->ignore(); // a window without the keys has nobody else to do so
        QCoreApplication::postEvent(m_former.overlay, escape);
    }
    m_hasTyped = m_hasTyped || event.kind == KeyEvent::Kind::KeyDown;
    if (m_hasTyped)
        returnKeys();
}
