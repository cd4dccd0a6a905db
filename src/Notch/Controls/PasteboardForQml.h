#pragma once

#include "Notch/AppForQml.h"
#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Platform.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QQmlEngine>

class PasteboardForQml : public QObject
{
    Q_OBJECT
    QML_NAMED_ELEMENT(Pasteboard)
    QML_SINGLETON

public:
    /// Whether the clipboard's owner answers. To be asked before a paste from a menu.
    Q_INVOKABLE static bool answers() { return Platform::current().pasteboard->answers(Pasteboard::Board::General); }
    /// Tells the user that a message takes no picture, if the clipboard has only one.
    Q_INVOKABLE static void explainPicture()
    {
        const QMimeData *content = QGuiApplication::clipboard()->mimeData();
        if (content && content->hasImage() && !content->hasText())
            AppForQml::state->activity()->setStatusMessage(
                QStringLiteral("Pictures can't be pasted — hold Left Ctrl and Left Super and drag a box around it"));
    }
};
