#pragma once

#include "Desktop/Control/DesktopScene.h"
#include "Desktop/MacActionResult.h"
#include "Platform/Result.h"

#include <QCoroTask>

#include <stop_token>

/// The tools with which a brain reads and works another application's controls. `app` is part of its name or
/// identifier; empty for the one in front.
namespace DesktopMacTools {

struct Click
{
    QString text;
    QString app = {};
    QString role = {};
    bool exact = false;
};

/// Where the two tools that change something would do it: the control may lie in a window behind the front one. A failure
/// where no yes could do it. `asked` are the identities of what the user was asked about before: if one of them differs
/// only in what goes on changing by itself, it is given again.
using Aim = Result<DesktopScene::Window, MacActionResult>;
[[nodiscard]] QCoro::Task<Aim> windowToClick(Click click, QStringList asked = {});
[[nodiscard]] QCoro::Task<Aim> windowToFill(QString field, QString app, QStringList asked = {});
[[nodiscard]] QCoro::Task<MacActionResult> macLabels(QString app, int limit);
[[nodiscard]] QCoro::Task<MacActionResult> macAxSnapshot(QString app, int maxNodes);
[[nodiscard]] QCoro::Task<MacActionResult> macClickLabel(Click click, std::stop_token stop = {});
/// An empty value empties the field. None is a mistake of the brain's.
[[nodiscard]] QCoro::Task<MacActionResult> macSetField(QString field, std::optional<QString> value, QString app,
                                                       std::stop_token stop = {});
[[nodiscard]] QCoro::Task<MacActionResult> macVerify(QString note, QString app);
[[nodiscard]] QCoro::Task<MacActionResult> mediaTransport(QString app);

} // namespace DesktopMacTools
