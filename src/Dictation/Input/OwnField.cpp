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
    const QString before = field.m_item->property("text").toString().left(number(*field.m_item, "selectionStart"));
    static std::weak_ptr<QString> latest;
    field.m_before = latest.lock();
    if (!field.m_before || *field.m_before != before)
        latest = field.m_before = std::make_shared<QString>(before);
    return field;
}

OwnField::Sides OwnField::sides() const
{
    if (!m_item || m_isSecret)
        return {};
    const QString now = m_item->property("text").toString();
    const qsizetype cursor = number(*m_item, "cursorPosition"), spoken = m_before->size();
    if (!m_selected.isEmpty() && now.mid(spoken, m_selected.size()) == m_selected)
        return {now.left(spoken), m_selected, now.mid(spoken + m_selected.size())};
    const qsizetype place = now.startsWith(*m_before) ? std::min(cursor, spoken) : cursor;
    return {now.left(place), {}, now.mid(place)};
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
    const int length = int(replaced.size()), spokenTo = int(before.size()) + length;
    const int typedSince = std::max(0, number(*m_item, "cursorPosition") - spokenTo);
    const QString words = SentenceSpacing::fitted(before, text, after);
    m_item->setProperty("cursorPosition", spokenTo); // which ends the selection
    typed.setCommitString(words, -length, length);
    if (!QCoreApplication::sendEvent(m_item, &typed))
        return false;
    *m_before = before + words;
    if (typedSince > 0)
        m_item->setProperty("cursorPosition", int(m_before->size()) + typedSince);
    return true;
}
