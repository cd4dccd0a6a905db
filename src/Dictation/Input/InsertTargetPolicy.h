#pragma once

#include <QString>

/// Which way of inserting suits an application. Identifier and name may be empty.
namespace InsertTargetPolicy {

bool looksLikeTerminal(const QString &bundleID, const QString &localizedName);
bool looksLikeCodeEditor(const QString &bundleID);
bool looksLikeBrowser(const QString &bundleID, const QString &localizedName);
bool prefersClipboardPaste(const QString &bundleID, const QString &localizedName);
/// A viewer of remote desktops or virtual machines.
bool showsOtherMachine(const QString &bundleID, const QString &localizedName);

} // namespace InsertTargetPolicy
