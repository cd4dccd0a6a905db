#pragma once

#include "Browser/Page/HudSurfaceActPolicy.h"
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
/// `parseEvidence` reads it back.
QString evidenceBlock(const QString &appName, const PageEvidence &page);
QString coverageLabel(const QString &title, const QString &url, const QString &text, qsizetype controlCount);

struct ParsedEvidence
{
    QString message; ///< all of it, with the question
    QString title = {}, url = {}, body = {}, coverage = {};

    bool hasBody() const { return !body.isEmpty(); }
};

ParsedEvidence parseEvidence(const QString &userMessage);
bool isGrounded(const QString &reply, const ParsedEvidence &evidence);
TurnAnswer honestRefusal(const ParsedEvidence &evidence);
/// The answer; or a refusal if the evidence in the message does not bear it out.
TurnAnswer enforceHonesty(const TurnAnswer &answer, const QString &userMessage);

} // namespace HudBrowserGrounding
