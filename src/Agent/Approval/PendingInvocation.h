#pragma once

#include "Sessions/Orders/PreparedOrder.h"

#include <QList>
#include <QString>

#include <memory>

/// A tool call that needs the user's yes.
struct PendingInvocation
{
    QString tool; ///< in lower case
    QString reason;
    QString argsJSON;
    /// The file, folder or window that the call acts on, or the agent that gets the order: a yes holds for no other. Of
    /// a change to the calendar, the question and the event before and after.
    QString place = {};
    QString identity = {}; ///< of that place, whatever it is called by now
    /// What the user was asked: a yes to "Write plan.txt?" doesn't replace a file that has come since.
    QString asked = {};
    QString card = {}; ///< the id of the card that asks it

    std::shared_ptr<const PreparedOrder> order = {}; ///< to an agent: exactly this is sent after the yes
    QStringList filledBefore = {}; ///< in the same form, without a card for each: "Name: Ann"

    /// Whether the other is an equal call on the same place.
    bool repeats(const PendingInvocation &other) const
    {
        return tool == other.tool && argsJSON == other.argsJSON && identity == other.identity;
    }

    /// Whether the tool fills in a field or presses a button.
    static bool isStep(QStringView tool);
    bool isField() const;
    /// Whether both fill in or press something in the same window.
    bool goesOnFrom(const PendingInvocation &before) const;

    /// Whether it fills in another field of the window where the user has agreed to the last of these.
    bool isCoveredBy(const QList<PendingInvocation> &filledIn) const;
    /// Has its card list those that are in the same window.
    void showBefore(const QList<PendingInvocation> &filledIn);
    /// What will happen after a yes: "Write plan.txt?" Looks at the disk.
    QString question() const;

    /// All that the user says yes to.
    QString cardDetail() const;
    bool fitsOnCard() const;
    /// One question about calls that share a card: "Fill in 4 fields and press “Book a seat”?"
    static QString question(const QList<PendingInvocation> &calls);
    static QString cardDetail(const QList<PendingInvocation> &calls);
    /// See `ToolApprovalPolicy::needsClick`.
    bool requiresOnScreenCard() const;

    bool operator==(const PendingInvocation &) const = default;
};
