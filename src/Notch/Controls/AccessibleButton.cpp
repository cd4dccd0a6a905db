/*
 * Registers a factory that gives Qt's accessibility layer its own interface for buttons with a
 * spoken role. The interface reads name, description and checked or selected state from the
 * button's `Accessible` values each time it is asked, so it stores none of them. It also offers
 * press and focus as actions and finds accessible items nested in the button. Place, parent and
 * general state come from the base class.
 */
#include "Notch/Controls/AccessibleButton.h"

#include "Notch/Controls/AccessibleItem.h"

#include <QQuickItem>

using namespace Qt::StringLiterals;

/// Only a `PlainButton` has this property.
constexpr auto roleProperty = "spokenRole";

namespace {

class SpokenButton : public AccessibleItem, public QAccessibleActionInterface
{
public:
    explicit SpokenButton(QQuickItem *button) : AccessibleItem(button)
    {
        // The button is the context and `this` is not captured, so the connection doesn't depend
        // on how long this interface lives.
        QObject::connect(button, &QQuickItem::enabledChanged, button, [button] {
            QAccessible::State changed;
            // In this event a set bit means that the state has changed, not that the button is now
            // disabled. The new value comes from `state()`.
            changed.disabled = true;
            QAccessibleStateChangeEvent event(button, changed);
            QAccessible::updateAccessibility(&event);
        });
    }

    QAccessible::Role role() const override
    {
        return static_cast<QAccessible::Role>(object()->property(roleProperty).toInt());
    }

    QString text(QAccessible::Text kind) const override
    {
        switch (kind) {
        case QAccessible::Name: return spoken("name").toString();
        case QAccessible::Description: {
            QStringList description{spoken("description").toString()};
            if (description.constFirst() == text(QAccessible::Name))
                description.clear(); // a description that repeats the name would be said twice
            if (state().selected)
                description.prepend(u"selected"_s); // which Orca doesn't say of a tab by itself
            // Without this, a selected tab that has no description would be read as "selected, "
            // with an empty end.
            description.removeAll({});
            return description.join(", "_L1);
        }
        default: return {};
        }
    }

    QAccessible::State state() const override
    {
        QAccessible::State state = AccessibleItem::state();
        // Checked and selected are reported just for roles that can have them, so a push button
        // with a stray `checked` value isn't announced as checked. The description relies on this
        // too.
        state.checkable = role() == QAccessible::CheckBox || role() == QAccessible::RadioButton;
        state.checked = state.checkable && spoken("checked").toBool();
        state.selectable = role() == QAccessible::PageTab;
        state.selected = state.selectable && spoken("selected").toBool();
        state.defaultButton = spoken("defaultButton").toBool();
        return state;
    }

    void *interface_cast(QAccessible::InterfaceType type) override
    {
        // The cast is needed before the pointer becomes void: the action interface is the second
        // base, so its address may differ from that of `this`.
        return type == QAccessible::ActionInterface ? static_cast<QAccessibleActionInterface *>(this) : nullptr;
    }

    QStringList actionNames() const override { return {pressAction(), setFocusAction()}; }
    QStringList keyBindingsForAction(const QString &) const override { return {}; }

    void doAction(const QString &action) override
    {
        if (!item()->isEnabled())
            return;
        // Called by name, since QQuickItem doesn't declare this signal. It is emitted directly,
        // without the press and release of a mouse click.
        if (action == pressAction())
            QMetaObject::invokeMethod(item(), "clicked");
        else if (action == setFocusAction())
            item()->forceActiveFocus(Qt::OtherFocusReason);
    }

private:
    /// The value that the button's QML gives to this property of `Accessible`.
    QVariant spoken(const char *property) const
    {
        // The attached object is a child of the button and is recognized by its class name.
        // Without one, the result is an invalid QVariant, which reads as an empty text or false.
        for (const QObject *attached : object()->children()) {
            if (attached->inherits("QQuickAccessibleAttached"))
                return attached->property(property);
        }
        return {};
    }

    /// The accessible items inside: a card that is a button may hold other buttons.
    QList<QAccessibleInterface *> children() const override
    {
        QList<QAccessibleInterface *> found;
        QList<QQuickItem *> rest = item()->childItems();
        // Goes depth first and doesn't look inside an accessible item, which answers for its own
        // children. Any other item is replaced by its children at the front, which keeps the
        // order: a plain row with two buttons, followed by a label, gives both buttons and then
        // the label.
        while (!rest.isEmpty()) {
            QQuickItem *next = rest.takeFirst();
            if (QAccessibleInterface *accessible = QAccessible::queryAccessibleInterface(next))
                found << accessible;
            else
                rest = next->childItems() + rest;
        }
        return found;
    }
};

QAccessibleInterface *spokenButton(const QString &type, QObject *object)
{
    // Qt asks with the class name of the object and then those of its base classes, so types
    // derived from the abstract button match as well. A null result lets it go on to other
    // factories.
    return type == "QQuickAbstractButton"_L1 && object->property(roleProperty).isValid()
        ? new SpokenButton(static_cast<QQuickItem *>(object))
        : nullptr;
}

} // namespace

void AccessibleButton::install()
{
    QAccessible::installFactory(spokenButton);
}
