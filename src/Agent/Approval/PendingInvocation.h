#pragma once

#include "Agent/Approval/CallTarget.h"

#include <QList>
#include <QString>

#include <memory>

/// A tool call that needs the user's yes.
struct PendingInvocation
{
    QString tool; ///< in lower case
    QString reason;
    QString argsJSON;
    /// With the question as it was asked: a yes to "Write plan.txt?" doesn't replace a file that has come since.
    CallTarget target = {};
    QStringList filledBefore = {}; ///< in the same form, without a card for each: "Name: Ann"

    /// Whether the other is an equal call on the same place.
    bool repeats(const PendingInvocation &other) const
    {
        return tool == other.tool && argsJSON == other.argsJSON && target.identity == other.target.identity;
    }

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
};
