#include "Dictation/Input/OwnField.h"

#include "Dictation/Text/SentenceSpacing.h"
#include "Platform/KeyFocus.h"

#include <QCoreApplication>
#include <QInputMethodEvent>

using namespace Qt::StringLiterals;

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
    field.m_start = number(*field.m_item, "selectionStart");
    return field;
}

OwnField::Sides OwnField::sides() const
{
    if (!m_item || m_isSecret)
        return {};
    const QString now = m_item->property("text").toString();
    const bool isReplacing = !m_selected.isEmpty() && now.mid(m_start, m_selected.size()) == m_selected;
    if (isReplacing)
        return {now.left(m_start), m_selected, now.mid(m_start + m_selected.size())};
    const int cursor = number(*m_item, "cursorPosition");
    return {now.left(cursor), {}, now.mid(cursor)};
}

bool OwnField::insert(const QString &text) const
{
    if (!m_item || m_item->property("visible") == false)
        return false;
    QInputMethodEvent typed;
    if (m_isSecret) { // its dots tell nothing of the text
        typed.setCommitString(text);
        return QCoreApplication::sendEvent(m_item, &typed);
    }

    const auto [before, replaced, after] = sides();
    const int length = int(replaced.size());
    m_item->setProperty("cursorPosition", int(before.size()) + length); // which ends the selection
    typed.setCommitString(SentenceSpacing::fitted(before, text, after), -length, length);
    return QCoreApplication::sendEvent(m_item, &typed);
}
