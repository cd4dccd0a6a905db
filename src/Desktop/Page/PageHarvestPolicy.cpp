/*
 * Chooses what to keep from a browser's window: a telling title, as many lines as fit, the
 * controls worth naming and the window that belongs to a given area. controlOf turns one
 * accessible element into a Control or drops it, and dedupeControls then thins out a list of them.
 */
#include "Desktop/Page/PageHarvestPolicy.h"

#include "Platform/Text.h"

#include <QSet>

using namespace Qt::StringLiterals;
using PageHarvestPolicy::Control;

constexpr qsizetype mostControls = 28;

bool PageHarvestPolicy::isUsefulBrowserTitle(const QString &title, const QString &appName)
{
    const QString lower = title.trimmed().toLower();
    return !lower.isEmpty() && lower != appName.toLower()
        && !Text::isAmong(lower, {u"x.com", u"twitter", u"safari", u"chrome", u"google chrome", u"new tab"});
}

QString PageHarvestPolicy::joined(const QStringList &lines, qsizetype maxChars)
{
    QStringList kept;
    qsizetype total = 0;
    for (const QString &line : lines) {
        // The line break is counted only after the check, as the last line needs none: with a
        // limit of 10, lines of 4 and 5 characters both fit (4 + 1 + 5). The first line that
        // doesn't fit ends it, even if a shorter one follows.
        total += Text::count(line);
        if (total++ > maxChars)
            break;
        kept << line;
    }
    return kept.join(u'\n');
}

std::optional<Control> PageHarvestPolicy::controlOf(const AccessibleDetails &element)
{
    const QString role = element.role.toLower();
    const bool isField = Text::containsAny(role, {u"textfield", u"textarea", u"searchfield", u"combobox"});
    const bool isPressed = (role.contains("button"_L1) && !role.contains("radio"_L1)) || role.contains("link"_L1);
    const QString placeholder = Text::first(element.placeholder.simplified(), longestName);
    QStringList names{element.title.simplified(), element.description.simplified(), placeholder};
    // The label is the first of title, description and placeholder that isn't empty.
    names.removeAll(QString());
    const QString label = Text::first(names.value(0), longestName);
    const QString value = Text::first(element.value.simplified(), 120);
    // A field may lack a label if it has a value. A button or link needs a label of at least two
    // characters: "OK" stays, "×" goes.
    if (isField ? label.isEmpty() && value.isEmpty() : !isPressed || !Text::isLongerThan(label, 1))
        return {};
    return Control{HudSurfaceActPolicy::compactRole(element.role), label, placeholder, value};
}

QList<Control> PageHarvestPolicy::dedupeControls(const QList<Control> &controls)
{
    QList<Control> kept;
    QSet<QString> seen;
    for (const Control &control : controls) {
        // The value is not part of the key: of two fields that differ only in it, the first stays.
        const QString key = u"%1|%2|%3"_s.arg(control.role, control.label, control.placeholder).toLower();
        if (kept.size() < mostControls && !seen.contains(key))
            kept << control;
        seen << key;
    }
    return kept;
}

std::optional<qsizetype> PageHarvestPolicy::windowCovering(const QList<AccessibleDetails> &windows,
                                                           const QRectF &target, const QString &title)
{
    std::optional<qsizetype> best;
    // Starts as (false, 0). Pairs compare their first part first, so a window with the title beats
    // an untitled one that shares more of the target; on a tie the earlier window stays.
    std::pair<bool, double> bestRank;
    for (qsizetype index = 0; index < windows.size(); ++index) {
        const QRectF frame = windows[index].frame.value_or(QRectF());
        const QRectF shared = frame & target;
        // Programs don't tell which of their windows lies on top.
        const std::pair rank(!title.isEmpty() && windows[index].title.startsWith(title),
                             shared.width() * shared.height());
        if (frame.width() > 40 && frame.height() > 40 && rank.second > 1 && rank > bestRank) {
            best = index;
            bestRank = rank;
        }
    }
    return best;
}
