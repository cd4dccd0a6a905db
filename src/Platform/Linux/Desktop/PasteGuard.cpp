#include "Platform/Linux/Desktop/PasteGuard.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QWindow>

PasteGuard::PasteGuard(const Pasteboard &pasteboard) : m_pasteboard(pasteboard)
{
    // At each change every text field would ask the owner for the formats. Nobody else here needs to know of changes.
    QGuiApplication::clipboard()->blockSignals(true);
    qApp->installEventFilter(this);
}

bool PasteGuard::eventFilter(QObject *receiver, QEvent *event)
{
    const bool isKey =
        event->type() == QEvent::KeyPress && static_cast<QKeyEvent *>(event)->matches(QKeySequence::Paste);
    const bool isButton = event->type() == QEvent::MouseButtonPress
        && static_cast<QSinglePointEvent *>(event)->button() == Qt::MiddleButton;
    return (isKey || isButton) && QGuiApplication::allWindows().contains(receiver) // not again at each item
        && !m_pasteboard.answers(isKey ? Pasteboard::Board::General : Pasteboard::Board::Selection);
}
