#include "Notch/Controls/SecretFields.h"

#include <QAccessibleObject>
#include <QQuickWindow>

namespace {

class ConcealedField : public QAccessibleObject
{
public:
    ConcealedField(QQuickItem *field, QString name) : QAccessibleObject(field), m_name(std::move(name)) {}

    QAccessible::Role role() const override { return QAccessible::EditableText; }
    QString text(QAccessible::Text kind) const override { return kind == QAccessible::Name ? m_name : QString(); }
    QWindow *window() const override { return field()->window(); }
    int childCount() const override { return 0; }
    QAccessibleInterface *child(int) const override { return nullptr; }
    int indexOfChild(const QAccessibleInterface *) const override { return -1; }

    QRect rect() const override { return QRectF(field()->mapToGlobal({0, 0}), field()->size()).toRect(); }

    QAccessible::State state() const override
    {
        QAccessible::State state;
        state.passwordEdit = state.editable = state.focusable = true;
        state.focused = field()->hasActiveFocus();
        state.disabled = !field()->isEnabled();
        state.invisible = !field()->isVisible();
        return state;
    }

    QAccessibleInterface *parent() const override
    {
        for (QQuickItem *item = field()->parentItem(); item && item->parentItem(); item = item->parentItem()) {
            if (QAccessibleInterface *found = QAccessible::queryAccessibleInterface(item))
                return found;
        }
        return QAccessible::queryAccessibleInterface(window());
    }

private:
    QQuickItem *field() const { return static_cast<QQuickItem *>(object()); }

    const QString m_name;
};

} // namespace

void SecretFields::conceal(QQuickItem *field, const QString &name)
{
    if (QAccessibleInterface *telling = QAccessible::queryAccessibleInterface(field))
        QAccessible::deleteAccessibleInterface(QAccessible::uniqueId(telling));
    QAccessible::registerAccessibleInterface(new ConcealedField(field, name));
}

#include "moc_SecretFields.cpp"
