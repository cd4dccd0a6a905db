#pragma once

#include "Desktop/Page/HudSurfaceActPolicy.h"
#include "Language/TurnAnswer.h"

/// What the window beneath the companion shows. What could not be read is empty.
struct PageEvidence
{
    QString title = {};
    QString url = {};
    QString body = {};
    QList<HudSurfaceActPolicy::Control> controls = {};
};

/// Keeps an answer about a web page to what stands on that page.
namespace HudBrowserGrounding {

QString systemPrompt();
QString evidenceBlock(const QString &appName, const PageEvidence &page);
QString coverageLabel(const QString &title, const QString &url, const QString &text, qsizetype controlCount);

/// The answer; or, if nothing was read of the page that the message is about, a refusal.
TurnAnswer enforceHonesty(const TurnAnswer &answer, const QString &userMessage);

} // namespace HudBrowserGrounding
