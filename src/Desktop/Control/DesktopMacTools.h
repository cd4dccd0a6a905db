#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>

#include <stop_token>

/// The tools with which a brain reads and works another application's controls. `app` is part of its name or
/// identifier; empty for the one in front. Each answers with its tool line.
namespace DesktopMacTools {

struct Click
{
    QString text;
    QString app = {};
    QString role = {};
    bool exact = false;
};

[[nodiscard]] QCoro::Task<QString> macLabels(QString app, int limit);
[[nodiscard]] QCoro::Task<QString> macAxSnapshot(QString app, int maxNodes);
[[nodiscard]] QCoro::Task<QString> macClickLabel(Click click, std::stop_token stop = {});
[[nodiscard]] QCoro::Task<QString> macSetField(QString field, QString value, QString app, std::stop_token stop = {});
[[nodiscard]] QCoro::Task<QString> macVerify(QString note, QString app);
[[nodiscard]] QCoro::Task<QString> mediaTransport(QString app);

/// `macClickLabel` for callers that look at the outcome.
[[nodiscard]] QCoro::Task<MacActionResult> clickLabel(Click click, std::stop_token stop);

} // namespace DesktopMacTools
