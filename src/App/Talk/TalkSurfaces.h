#pragma once

#include <QString>

class AppState;

/// Where a spoken turn is seen.
namespace TalkSurfaces {

/// Whether the turn began in the HUD, and the HUD is switched on.
bool isInHud(const AppState &app);
/// Opens the HUD's bubble, or else the island on its chat.
void raise(AppState &app);
/// Ends the review of a spoken turn without text, wherever it is open.
void dismissReview(AppState &app);

/// Why nothing comes of a spoken turn: the companion's bubble shows no status line, only the chat.
void explain(AppState &app, const QString &reason);
/// The overlay that says "Listening…" while the user speaks.
void showPreview();
void hidePreview();

} // namespace TalkSurfaces
