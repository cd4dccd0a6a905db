#pragma once

#include "Browser/Page/HudBrowserGrounding.h"
#include "Companion/Underlay/HudUnderlayContext.h"

/// The user's words, wrapped in what is known of the window beneath the companion.
namespace UnderlayPrompts {

QString surfaceAction(const QString &userText, const QString &appName, const PageEvidence &page);
/// For words that may be an order to the agent in that terminal.
QString handOff(const QString &userText, const HudUnderlayContext &window, const QString &linkedSessionHistory);
/// For a request that need not be about the window.
QString besides(const QString &userText, const QString &appName, const PageEvidence &page);
QString page(const QString &userText, const QString &appName, const PageEvidence &page);

} // namespace UnderlayPrompts

namespace HudSessionGrounding {

QString groundedPrompt(const QString &userText, const HudUnderlayContext &window, const QString &linkedSessionHistory);

} // namespace HudSessionGrounding
