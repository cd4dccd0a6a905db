#pragma once

#include <QStringList>

#include <optional>

/// cmux shows many workspaces in one window; only its own listing tells which is in front.
namespace HudCmuxUnderlayPolicy {

struct FocusedWorkspace
{
    QString workspaceRef;
    QString name;
    QStringList ttys = {};

    bool operator==(const FocusedWorkspace &) const = default;
};

bool isCmuxApp(const QString &appName, const std::optional<QString> &bundleId);
/// From the output of "cmux tree --all".
std::optional<FocusedWorkspace> focusedWorkspace(const QString &treeOutput);
int matchBonus(const QString &projectName, const QString &cwd, const QString &sessionTTY,
               const FocusedWorkspace &focus);

} // namespace HudCmuxUnderlayPolicy
