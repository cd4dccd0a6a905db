#pragma once

#include "Platform/Facilities/Applications.h"

#include <QCoroTask>

/// The applications that a desktop tool has to do with, at one moment.
struct DesktopScene
{
    std::optional<RunningApplication> front;
    std::optional<RunningApplication> target;

    /// Without an `app`, the target is the front one.
    [[nodiscard]] static QCoro::Task<DesktopScene> of(QString app);

    /// "?" for what is not known.
    QString frontName() const;
    QString frontBundle() const;
    /// The target's window with that title, or its front one, as the user knows it: "notes.txt - Mousepad".
    QString windowName(const QString &title) const;
    /// Why the tools must keep away, if either is sensitive and the user has not allowed those.
    std::optional<QString> refusal() const;
};
