#include "Platform/Linux/Desktop/PasteGuard.h"

#include "Platform/Linux/X11/XSelectionReader.h"
#include "Platform/Log.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto answeringTime = 1s; // a busy program needs longer than one at rest

static bool answers(QClipboard::Mode mode)
{
    const QClipboard &clipboard = *QGuiApplication::clipboard();
    const bool isSelection = mode == QClipboard::Selection;
    if (isSelection ? clipboard.ownsSelection() : clipboard.ownsClipboard())
        return true; // nobody else is asked
    XConnection x;
    if (!x.isOpen())
        return true;
    XSelectionReader reader(x, isSelection ? xcb_atom_t(XCB_ATOM_PRIMARY) : x.atom("CLIPBOARD"));
    return !reader.hasOwner() || reader.types(answeringTime);
}

PasteGuard::PasteGuard()
{
    qApp->installEventFilter(this);
}

bool PasteGuard::eventFilter(QObject *receiver, QEvent *event)
{
    const bool isKey =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->matches(QKeySequence::Paste);
    const bool isButton =
        event->type() == QEvent::MouseButtonPress && static_cast<QMouseEvent *>(event)->button() == Qt::MiddleButton;
    if ((!isKey && !isButton) || !QGuiApplication::allWindows().contains(receiver) // not again at each item
        || answers(isKey ? QClipboard::Clipboard : QClipboard::Selection))
        return false;
    log(u"[Clipboard] nothing was pasted: the program that has the text does not answer"_s);
    return true;
}
