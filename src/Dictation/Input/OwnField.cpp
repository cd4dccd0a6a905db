#include "Dictation/Input/OwnField.h"

#include "Dictation/Text/SentenceSpacing.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"

#include <QCoreApplication>
#include <QInputMethodEvent>

using namespace Qt::StringLiterals;

static TextAnchors &anchors()
{
    return Platform::current().shared<TextAnchors>();
}

static int number(const QObject &item, const char *name)
{
    return item.property(name).toInt();
}

OwnField OwnField::typedIn()
{
    OwnField field;
    field.m_item = KeyFocus::shared().field();
    if (!field.m_item)
        return field;
    QInputMethodQueryEvent hints(Qt::ImHints);
    QCoreApplication::sendEvent(field.m_item, &hints);
    field.m_isSecret = Qt::InputMethodHints(hints.value(Qt::ImHints).toInt()).testFlag(Qt::ImhHiddenText);
    if (field.m_isSecret)
        return field;
    field.m_selected = field.m_item->property("selectedText").toString();
    const int start = number(*field.m_item, field.m_selected.isEmpty() ? "cursorPosition" : "selectionStart");
    field.m_anchor =
        anchors().drop({u"own"_s, QString::number(quintptr(field.m_item.data()))},
                       {field.m_item->property("text").toString(), TextRange{start, field.m_selected.size()}});
    return field;
}

bool OwnField::insert(const QString &text) const
{
    if (!m_item || m_item->property("visible") == false)
        return false;
    QInputMethodEvent typed;
    if (m_isSecret) { // what it shows tells no place
        typed.setCommitString(text);
        return QCoreApplication::sendEvent(m_item, &typed);
    }

    const QString now = m_item->property("text").toString();
    const int caret = number(*m_item, "cursorPosition");
    const TextRange place = anchors().find(m_anchor, now);
    const bool isSelectedThere = now.mid(place.location, place.length) == m_selected;
    const int start = int(isSelectedThere ? place.location : place.location + place.length);
    const int length = int(isSelectedThere ? place.length : 0);
    const QString ready = SentenceSpacing::fitted(now.left(start), text, now.mid(start + length));

    m_item->setProperty("cursorPosition", start + length); // which ends the selection
    typed.setCommitString(ready, -length, length);
    QCoreApplication::sendEvent(m_item, &typed);
    anchors().noteWritten(m_anchor, {start, length}, ready.size(), m_item->property("text").toString());
    if (caret < start || caret > start + length)
        m_item->setProperty("cursorPosition", caret < start ? caret : caret + int(ready.size()) - length);
    return true;
}
