#pragma once

#include <QString>

/// Which way of inserting suits an application. Identifier and name may be empty.
namespace InsertTargetPolicy {

bool looksLikeTerminal(const QString &bundleID, const QString &localizedName);
bool looksLikeBrowser(const QString &bundleID, const QString &localizedName);
bool prefersClipboardPaste(const QString &bundleID, const QString &localizedName);
/// Shift+Insert pastes what was last selected with the mouse there, as in a terminal.
bool pastesSelection(const QString &localizedName);
/// Pages hear of no accent that has a key of its own. In Firefox, unlike Chromium, a borrowed key brings them the letter.
bool passesBorrowedKeysToPages(const QString &localizedName);
/// The viewer of a remote desktop whose connections don't tell it.
bool showsOtherMachineByWeb(const QString &bundleID);
/// What is pasted arrives there, also where nothing tells of a text field.
bool isKnownToPaste(const QString &bundleID, const QString &localizedName);

} // namespace InsertTargetPolicy
