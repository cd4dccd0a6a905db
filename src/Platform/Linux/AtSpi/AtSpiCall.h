#pragma once

#include "Platform/Facilities/Accessibility.h"

#include <QDBusConnection>
#include <QDBusPendingCall>
#include <QMap>

struct AtSpiStates
{
    enum State {
        Active = 1,
        Checked = 4,
        Defunct = 6,
        Editable = 7,
        Enabled = 8,
        Focusable = 11,
        Focused = 12,
        Modal = 16,
        MultiLine = 17,
        Selected = 23,
        Sensitive = 24,
        Showing = 25,
        Visible = 30,
        ManagesDescendants = 31,
        HasPopup = 42,
        ReadOnly = 43
    };

    quint64 bits = 0;

    bool has(State state) const { return bits >> state & 1; }
};

/// A question that has been sent. Reading the answer waits for it, half a second at most, so first send many questions
/// and then read their answers. An answer of another type than expected counts as none.
class AtSpiCall
{
public:
    /// `member` with its interface: "Text.GetText".
    static AtSpiCall method(const QDBusConnection &bus, const AccessibleElement &element, const char *member,
                            const QVariantList &arguments = {});
    static AtSpiCall property(const QDBusConnection &bus, const AccessibleElement &element, const char *member);
    /// The name of the program's toolkit: "gtk", "Qt". A page that another process draws for the program has none.
    static AtSpiCall toolkit(const QDBusConnection &bus, const AccessibleElement &element);
    static AccessibleElement rootOf(const AccessibleElement &element);

    QVariant value(int index = 0) const;
    bool hasTimedOut() const;

    std::optional<AccessibleElement> element() const;
    QList<AccessibleElement> elements() const;
    AtSpiStates states() const;
    QRect rectangle() const;
    QMap<QString, QString> attributes() const;
    enum Relation : uint { LabelledBy = 2, FlowsTo = 10, FlowsFrom = 11 };
    /// The first element with that relation in the answer of "Accessible.GetRelationSet".
    std::optional<AccessibleElement> related(Relation wanted) const;

private:
    AtSpiCall(const QDBusConnection &bus, const AccessibleElement &element, const QString &interface,
              const QString &method, const QVariantList &arguments);

    mutable QDBusPendingCall m_call;
};
