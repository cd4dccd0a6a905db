#include "Platform/Linux/Desktop/PasteGuard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWindow>

PasteGuard::PasteGuard(const Pasteboard &pasteboard) : m_pasteboard(pasteboard)
{
    // At each change of the clipboard every text field would ask its owner for the formats. Nothing else in Brillhaven
    // needs these signals.
    QGuiApplication::clipboard()->blockSignals(true);
    qApp->installEventFilter(this);
}

bool PasteGuard::eventFilter(QObject *receiver, QEvent *event)
{
    const bool isKey =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->matches(QKeySequence::Paste);
    const bool isButton = event->type() == QEvent::MouseButtonPress
        && static_cast<QSinglePointEvent *>(event)->button() == Qt::MiddleButton;
    // The window gets the event first, then each item.
    return (isKey || isButton) && QGuiApplication::allWindows().contains(receiver)
        && !m_pasteboard.answers(isKey ? Pasteboard::Board::General : Pasteboard::Board::Selection);
}
