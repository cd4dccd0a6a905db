#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>
#include <QStringList>

/// A small picture of the desktop after an action.
namespace DesktopVerify {

struct Payload
{
    QString note;
    QString frontmost;
    QString bundle;
    QStringList labels; ///< none of a sensitive application

    QString summaryLine() const;
    QString labelsPreview() const;
    MacActionResult::Evidence evidence() const;
};

[[nodiscard]] QCoro::Task<Payload> capture(QString note, QString app);

} // namespace DesktopVerify
