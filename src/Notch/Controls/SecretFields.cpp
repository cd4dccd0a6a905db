/*
 * Replaces the accessible interface of a field with one that gives a name, an editable password
 * state and no text.
 */
#include "Notch/Controls/SecretFields.h"

#include "Notch/Controls/AccessibleItem.h"

namespace {

class ConcealedField : public AccessibleItem
{
public:
    ConcealedField(QQuickItem *field, QString name) : AccessibleItem(field), m_name(std::move(name)) {}

    QAccessible::Role role() const override { return QAccessible::EditableText; }
    // The value is among the kinds that come back empty.
    QString text(QAccessible::Text kind) const override { return kind == QAccessible::Name ? m_name : QString(); }

    QAccessible::State state() const override
    {
        QAccessible::State state = AccessibleItem::state();
        state.passwordEdit = state.editable = true;
        return state;
    }

private:
    const QString m_name;
};

} // namespace

void SecretFields::conceal(QQuickItem *field, const QString &name)
{
    // Qt keeps one interface for an object, so the one that may tell the text has to go before the
    // new one is registered.
    if (QAccessibleInterface *telling = QAccessible::queryAccessibleInterface(field))
        QAccessible::deleteAccessibleInterface(QAccessible::uniqueId(telling));
    QAccessible::registerAccessibleInterface(new ConcealedField(field, name));
}

#include "moc_SecretFields.cpp"
