/*
 * Gives a test a real window with input focus, whose focus object takes input method events and
 * keeps the resulting text. The constructor blocks until the window has focus, so typing can start
 * as soon as it returns. Two records run side by side: the member text gathers only what input
 * events committed, while the dynamic property of the same name holds the whole content, former
 * text included.
 */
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
        // The cursor starts behind the former text, so the first commit is appended to it.
        m_item.placeCursor(int(former.size()));
        show();
        requestActivate();
        // Focus comes through the event loop, so it has to run here; this doesn't return while
        // another window keeps the focus.
        while (QGuiApplication::focusWindow() != this)
            QCoreApplication::processEvents();
    }

    /// What was typed since.
    QString text() const { return m_item.text; }
    QString content() const { return m_item.property("text").toString(); }
    // Changes the content without an input event, so text() doesn't report it.
    void write(const QString &text) { m_item.write(text, 0, 0); }

private:
    struct Item : QObject
    {
        QString text;

        bool event(QEvent *event) override
        {
            if (event->type() == QEvent::InputMethodQuery)
                static_cast<QInputMethodQueryEvent *>(event)->setValue(Qt::ImEnabled, true);
            else if (event->type() == QEvent::InputMethod)
                write(*static_cast<QInputMethodEvent *>(event));
            // Input method events count as handled here; a query also goes on to QObject with its
            // answer already set.
            return event->type() == QEvent::InputMethod || QObject::event(event);
        }
        void write(const QInputMethodEvent &event)
        {
            text += event.commitString();
            write(event.commitString(), event.replacementStart(), event.replacementLength());
        }
        void write(const QString &words, int start, int length)
        {
            // The start counts from the cursor: with "hello" and the cursor at 5, start -2, length
            // 2 and "y" give place 3, "hely" and a cursor at 4.
            const int place = property("cursorPosition").toInt() + start;
            setProperty("text", property("text").toString().replace(place, length, words));
            placeCursor(place + int(words.size()));
        }
        void placeCursor(int place)
        {
            setProperty("cursorPosition", place);
            setProperty("selectionStart", place);
        }
    };

    QObject *focusObject() const override { return const_cast<Item *>(&m_item); }

    Item m_item;
};
