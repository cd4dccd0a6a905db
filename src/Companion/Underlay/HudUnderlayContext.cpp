/*
 * Puts a window's description into words: a full line for a brain and a short label for the chip.
 * Both draw on the same fields but choose differently: the line lists whatever is known, while the
 * label takes the first useful detail among linked project, title and document. The title's lead
 * is cut out separately for terminals.
 */
#include "Companion/Underlay/HudUnderlayContext.h"

#include "Companion/Underlay/UnderlayTexts.h"
#include "Dictation/Input/InsertTargetPolicy.h"
#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Voice/Brains/HudQueryPolicy.h"

using namespace Qt::StringLiterals;

constexpr qsizetype longestChipTitle = 42;

bool HudUnderlayContext::isBrowser() const
{
    return HudQueryPolicy::isBrowserUnderlay(appName, bundleId.value_or(QString()), windowTitle);
}

QString HudUnderlayContext::contextLine() const
{
    QStringList parts{u"HUD underlay (ONLY this window — ignore other island cards):"_s, "app="_L1 + appName,
                      "title="_L1 + (windowTitle.isEmpty() ? u"(none)"_s : windowTitle), u"pid=%1"_s.arg(pid)};
    for (const auto &[label, value] :
         {std::pair("bundle="_L1, bundleId), std::pair("document="_L1, documentPath),
          std::pair("linkedProject="_L1, linkedProjectName), std::pair("linkedSession="_L1, linkedSessionId)}) {
        // Unknown and empty details are left out, not shown as blank. The session's id must keep
        // its "linkedSession=" label, because the rule for handing work to an agent refers to it
        // by that name.
        if (value && !value->isEmpty())
            parts << label + *value;
    }
    return (parts << UnderlayTexts::thisWindowOnly.toString()).join(u" · ");
}

QString HudUnderlayContext::chipLabel() const
{
    const auto afterName = [this](const QString &detail) {
        return detail.isEmpty() ? appName : u"%1 · %2"_s.arg(appName, detail);
    };
    // A linked project outranks the title, but a browser is labelled by its page.
    if (const QString project = linkedProjectName.value_or(QString()).trimmed(); !project.isEmpty() && !isBrowser())
        return afterName(project);
    const QString title = windowTitle.trimmed();
    if (title.isEmpty())
        return afterName(Paths::lastComponent(documentPath.value_or(QString())));
    if (InsertTargetPolicy::looksLikeTerminal({}, appName)) {
        const QString lead = Text::clipped(terminalTitleLead(title), longestChipTitle);
        return lead.compare(appName, Qt::CaseInsensitive) == 0 ? appName : afterName(lead);
    }
    const QString shown = Text::clipped(title, longestChipTitle);
    // The name is sought in the clipped title, so it is put in front if clipping has cut it off.
    return shown.contains(appName, Qt::CaseInsensitive) ? shown : afterName(shown);
}

// Hyphens do not divide, so "my-app — zsh" gives "my-app". A title of dashes alone comes back
// whole; only a blank title gives an empty result.
QString HudUnderlayContext::terminalTitleLead(const QString &title)
{
    static const Expression dash(u"[—–]");
    const QString whole = title.trimmed();
    for (const QStringList &pieces : {whole.split(dash, Qt::SkipEmptyParts), whole.split(u'|', Qt::SkipEmptyParts)}) {
        if (const QString lead = pieces.value(0).trimmed(); !lead.isEmpty())
            return lead;
    }
    return whole;
}
