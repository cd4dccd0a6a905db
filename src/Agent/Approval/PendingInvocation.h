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
    /// The file, folder or window that it would have acted on, or who would have got the order: a yes holds for no other.
    QString place = {};
    QString identity = {}; ///< the place's, whatever it is called by now
    QString asked = {}; ///< its question then: a yes to "Write this file?" replaces none that has come since

    std::shared_ptr<const PreparedOrder> order = {}; ///< to an agent: exactly this is sent after the yes

    /// The same call, acting on the same.
    bool repeats(const PendingInvocation &other) const
    {
        return tool == other.tool && argsJSON == other.argsJSON && identity == other.identity;
    }

    /// It fills in or presses something.
    static bool isStep(QStringView tool);
    /// Both do so in the same window.
    bool goesOnFrom(const PendingInvocation &before) const;

    /// What will happen after a yes: "Write this file?" Looks at the disk.
    QString question() const;

    /// All that the user says yes to. Only a file's content is ever cut, and then the card says so.
    QString cardDetail() const;
    bool fitsOnCard() const;
    /// Of calls that share a card: "Fill in 4 fields and press “Book a seat”?"
    static QString question(const QList<PendingInvocation> &calls);
    static QString cardDetail(const QList<PendingInvocation> &calls);
    /// A terminal command is approved by a tap, never by words.
    bool requiresOnScreenCard() const;

    bool operator==(const PendingInvocation &) const = default;
};
