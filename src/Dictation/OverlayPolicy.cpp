/*
 * Computes the overlay's line, indicator, height and rectangle purely from the values passed in,
 * with no state of its own. For the line, a preview wins over the phase, and the phase over the
 * status text. frame() takes the height as an argument, so height() comes first. Vertical
 * coordinates grow upwards: the menu bar lies at maxY, and the bottom position counts from minY.
 */
#include "Dictation/OverlayPolicy.h"

#include "Platform/Text.h"

#include <cmath>

using namespace Qt::StringLiterals;
using OverlayPolicy::Content;

constexpr double minHeight = 30;
constexpr double maxHeight = 52;
// The overlay's top reaches this far above the edge it hangs from, so that no gap shows between
// the two.
constexpr double dockOverlap = 1;

static QString preview(const Content &content)
{
    if (!content.talkPreview.isEmpty())
        return content.talkPreview;
    // During talk, the live preview is that of an earlier dictation.
    return content.talkPreviewActive ? u"Listening…"_s : content.livePreview;
}

QString OverlayPolicy::displayLine(const Content &content)
{
    if (QString text = preview(content); !text.isEmpty())
        return text;
    if (content.phase != DictationPhase::Idle)
        return content.phase == DictationPhase::Recording ? u"Listening…"_s : u"Transcribing…"_s;

    const QString status = content.statusText.trimmed();
    // The tick counts anywhere in the status and is looked for first, so it wins over a leading
    // "Failed".
    if (status.contains(u'✓'))
        return u"Inserted"_s;
    if (status.startsWith("Failed"_L1))
        return u"Failed"_s;
    if (status.contains(u"+V"))
        return u"Copied"_s;
    // A single space stands in for an empty status, so the line is never empty.
    return status.isEmpty() ? u" "_s : status;
}

OverlayPolicy::Pip OverlayPolicy::pip(const Content &content)
{
    if (content.phase == DictationPhase::Recording)
        return Pip::Recording;
    if (isWorkingOnText(content.phase) || content.approvalDraft)
        return Pip::Busy;
    return Text::containsAny(content.statusText, {u"✓", u"Inserted"}) ? Pip::Success : Pip::Idle;
}

static QString displayTextEstimate(const Content &content)
{
    // The draft under review decides the size, even if it is empty; then the preview, then the
    // status.
    const QString text = preview(content);
    return content.approvalDraft.value_or(text.isEmpty() ? content.statusText : text);
}

double OverlayPolicy::height(const Content &content)
{
    const QString text = displayTextEstimate(content);
    return Text::isLongerThan(text, 32) || text.contains(u'\n') ? maxHeight : minHeight;
}

static double notchCentre(const Screen &screen)
{
    // Only a gap wider than 40 counts as a notch: areas that end at 600 and begin at 800 give a
    // centre of 700.
    if (screen.topLeftArea && screen.topRightArea && screen.topRightArea->minX() - screen.topLeftArea->maxX() > 40)
        return (screen.topLeftArea->maxX() + screen.topRightArea->minX()) / 2;
    return screen.frame.midX();
}

static double menuBarEdge(const Screen &screen)
{
    // With a frame up to 900 and a visible frame up to 876, 24 is reserved and the edge is 876. A
    // reserve of 5 or less is taken as no menu bar, and 32 is used instead.
    const double reserved = screen.frame.maxY() - screen.visibleFrame.maxY();
    return screen.frame.maxY() - std::max(screen.topInset, reserved > 5 ? reserved : 32);
}

static bool hasSize(const Frame &frame)
{
    return frame.width > 1 && frame.height > 1;
}

Frame OverlayPolicy::frame(double height, OverlayPosition position, const Screen &screen, const Island &island)
{
    const auto around = [height](double centre, double y) {
        return Frame{std::round(centre - idleBulgeWidth / 2), y, idleBulgeWidth, height};
    };
    if (position == OverlayPosition::Bottom)
        return around(notchCentre(screen), screen.visibleFrame.minY() + 18);

    const Frame &anchor = hasSize(island.visual) ? island.visual : island.panel;
    // An anchor whose top is in the lowest 45 % of the screen is ignored, and the overlay hangs
    // from the menu bar instead.
    const bool isAnchored = hasSize(anchor) && anchor.maxY() > screen.frame.minY() + 0.45 * screen.frame.height;
    const double edge = isAnchored ? anchor.minY() : menuBarEdge(screen);
    // An anchor edge of 860 and a height of 30 give 831. The lower bound is applied first and the
    // cap at the screen's top last, so the cap wins if they conflict.
    const double y = std::max(edge - height + dockOverlap, screen.visibleFrame.minY() + 4);
    return around(isAnchored && anchor.midX() > 1 ? anchor.midX() : notchCentre(screen),
                  std::min(y, screen.frame.maxY() - height - 2));
}
