/*
 * Reads a program's controls, state or media buttons and reports them as text for the brain, with
 * a small map of evidence beside it. `macLabels` and `macAxSnapshot` share one path: find the
 * scene, stop at a refusal, read, write to the audit log, and ask `DesktopGuard::silence` if
 * nothing was found. `macVerify` and `mediaTransport` hand the reading to their helpers and only
 * log and format what comes back.
 */
#include "Desktop/Control/DesktopMacTools.h"

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopGuard.h"
#include "Desktop/Control/DesktopMediaHelpers.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/Control/DesktopVerify.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using enum MacActionResult::Status;

static constexpr auto cutShort = "(Not all controls could be read in time: there may be more.)"_L1;

QCoro::Task<MacActionResult> DesktopMacTools::macLabels(QString app, int limit)
{
    const QString action = u"mac_labels"_s;
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = DesktopGuard{action}.refusal(scene))
        co_return *refusal;

    const DesktopAXService::Labels labels = co_await DesktopAXService::labels(app, limit);
    const QString count = QString::number(labels.size()), front = scene.frontName();
    // The target's own name goes first; without one, the front program's if no app was asked for,
    // else the name as asked. So "Foo" without a target is still reported as "Foo".
    const QString whose = scene.target && !scene.target->name.isEmpty() ? scene.target->name
        : app.isEmpty()                                                 ? front
                                                                        : app;
    // Logged before the check for an empty reading, so a reading of 0 labels leaves a trace too.
    DesktopAuditLog::append(action, {{u"app"_s, app.isEmpty() ? front : app}, {u"n"_s, count}});
    MacActionResult::Evidence evidence{{u"frontmost"_s, front}, {u"bundle"_s, scene.frontBundle()}};
    // A program that hangs also yields no labels, so this is asked before custom drawing is given
    // as the reason.
    if (labels.isEmpty()) {
        if (const auto silence = co_await DesktopGuard::silence(action, app))
            co_return *silence;
        // Custom drawing is suggested only after a complete reading; one that was cut short proves
        // nothing about the program.
        const QString detail = u"No AX labels on %1. "_s.arg(whose)
            + (labels.isWhole ? "Canvas / custom-drawn apps may not expose controls."_L1 : cutShort);
        co_return MacActionResult{Partial, action, detail, evidence};
    }
    QStringList lines{count + " labels on "_L1 + whose};
    // The heading is already in the list, so its size is the next label's number: 1 for the first,
    // 2 for the second.
    for (const QString &label : labels)
        lines << QString::number(lines.size()) + ". "_L1 + label;
    // Added after the loop, so the remark gets no number and isn't part of `count`.
    if (!labels.isWhole)
        lines << cutShort;
    evidence.insert(u"count"_s, count);
    co_return MacActionResult{Ok, action, lines.join(u'\n'), evidence};
}

QCoro::Task<MacActionResult> DesktopMacTools::macAxSnapshot(QString app, int maxNodes)
{
    const QString action = u"mac_ax_snapshot"_s;
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = DesktopGuard{action}.refusal(scene))
        co_return *refusal;

    const auto snapshot = co_await DesktopAXService::snapshot({.appName = app, .maxNodes = maxNodes});
    const QString count = QString::number(snapshot.nodes.size());
    DesktopAuditLog::append(action, {{u"n"_s, count}});
    // If `silence` has no explanation, an empty snapshot still goes on to an Ok result that says 0
    // nodes.
    if (snapshot.nodes.isEmpty()) {
        if (const auto silence = co_await DesktopGuard::silence(action, app))
            co_return *silence;
    }
    QStringList lines;
    for (const DesktopAXService::Node &node : snapshot.nodes) {
        lines << u"[%1] %2"_s.arg(node.role, node.label);
        // The centre's fractions are cut off: 100.5,20.9 becomes @100,20. Filling in the numbers
        // before appending keeps a "%1" within a label as it is.
        if (node.frame)
            lines.last() += u" @%1,%2"_s.arg(int(node.frame->center().x())).arg(int(node.frame->center().y()));
    }
    if (!snapshot.isWhole)
        lines << cutShort;
    const auto known = [](const QString &text) { return text.isEmpty() ? u"?"_s : text; };
    const QString name = known(snapshot.appName);
    // One `arg` call for all three texts replaces each place once, so a label that contains "%2"
    // isn't taken for a placeholder.
    co_return MacActionResult{Ok,
                              action,
                              u"%1 nodes · %2\n%3"_s.arg(count, name, lines.join(u'\n')),
                              {{u"frontmost"_s, name}, {u"bundle"_s, known(snapshot.bundleId)}, {u"count"_s, count}}};
}

QCoro::Task<MacActionResult> DesktopMacTools::macVerify(QString note, QString app)
{
    const QString action = u"mac_verify"_s;
    const DesktopVerify::Payload seen = co_await DesktopVerify::capture(note, app);
    // Only the log's copy of the note is shortened; `capture` got the whole one.
    DesktopAuditLog::append(action, {{u"note"_s, Text::first(note, 80)}});
    const QString detail =
        seen.labels.isEmpty() ? seen.summaryLine() : seen.summaryLine() + u'\n' + seen.labelsPreview();
    co_return MacActionResult{Ok, action, detail, seen.evidence()};
}

QCoro::Task<MacActionResult> DesktopMacTools::mediaTransport(QString app)
{
    const QString action = u"media_transport"_s;
    const DesktopMediaHelpers::Transport found = co_await DesktopMediaHelpers::transport(app);
    const QString state = found.playbackState();
    DesktopAuditLog::append(action, {{u"state"_s, state}});
    const auto word = [](bool isSo) { return isSo ? "true"_L1 : "false"_L1; };
    // At most 12 button texts are listed; `mid` copes with fewer.
    const QString detail = u"state=%1 play=%2 pause=%3 rowPlay=%4 labels=%5"_s.arg(
        state, word(found.playVisible), word(found.pauseVisible), word(found.rowPlay),
        found.buttonTexts.mid(0, 12).join(", "_L1));
    // The flags are "1" or "0" in the evidence, but "true" or "false" in the text. The status is
    // Ok even if no button was found: the state tells that.
    co_return MacActionResult{Ok,
                              action,
                              detail,
                              {{u"state"_s, state},
                               {u"transport_play"_s, QString::number(found.playVisible)},
                               {u"pause"_s, QString::number(found.pauseVisible)}}};
}
