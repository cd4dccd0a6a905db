#pragma once

#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QWindow>

/// A text field of our own that has the keys for as long as it lives.
class FakeField : public QWindow
{
public:
    explicit FakeField(const QString &name, const QString &former = {})
    {
        m_item.setObjectName(name);
        m_item.setProperty("text", former);
        m_item.setProperty("cursorPosition", former.size());
        show();
        requestActivate();
        while (QGuiApplication::focusWindow() != this)
            QCoreApplication::processEvents();
    }

    /// What was typed since.
    QString text() const { return m_item.text; }

private:
    struct Item : QObject
    {
        QString text;

        bool event(QEvent *event) override
        {
            if (event->type() == QEvent::InputMethodQuery)
                static_cast<QInputMethodQueryEvent *>(event)->setValue(Qt::ImEnabled, true);
            else if (event->type() == QEvent::InputMethod)
                text += static_cast<QInputMethodEvent *>(event)->commitString();
            return QObject::event(event);
        }
    };

    QObject *focusObject() const override { return const_cast<Item *>(&m_item); }

    Item m_item;
};
