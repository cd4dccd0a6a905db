#include "Desktop/Control/DesktopMacTools.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Accessibility/MacHID.h"
#include "Desktop/Control/CaptionedField.h"
#include "Desktop/Control/DesktopGuard.h"
#include "Desktop/Control/DesktopPresence.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/Control/DesktopVerify.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"

#include <tuple>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;
using enum MacActionResult::Status;

namespace {

constexpr DesktopGuard clickGuard{.action = u"mac_click_label",
                                  .trustDetail = u"Accessibility required for AX press / click."};
constexpr DesktopGuard fieldGuard{
    .action = u"mac_set_field", .trustRecovery = u"Enable Accessibility", .sensitiveRecovery = u"Switch apps."};

Accessibility &controls()
{
    return *Platform::current().accessibility;
}

Clock::Sleep pause(Clock::Duration delay)
{
    return Platform::current().clock->sleep(delay);
}

MacActionResult failed(const DesktopGuard &tool, const QString &detail, const std::optional<QString> &recovery = {})
{
    return MacActionResult::failed(tool.action.toString(), detail, recovery);
}

MacActionResult noAnswer(const DesktopGuard &tool, const QString &detail)
{
    return {Partial, tool.action.toString(), detail, {}, u"Check with mac_verify before retrying."_s};
}

/// A click lands on whatever lies on top, so none is made for a control that may be covered. Nor for one whose program
/// has stopped answering: that may still do what it was asked before.
QCoro::Task<bool> clickFrame(AccessibleElement element, QString app)
{
    const DesktopScene scene = co_await DesktopScene::of(app);
    const AccessibleDetails now =
        co_await Background::ResultOf([element] { return controls().details({element}).constFirst(); });
    // The middle of a window is any of its controls.
    if (!scene.isTargetInFront() || !now.isShowing || !now.isEnabled || !now.frame || now.frame->isEmpty()
        || Text::isAmong(now.role, {u"AXWindow", u"AXDialog", u"AXApplication"}))
        co_return false;
    co_return co_await MacHID::click(now.frame->center(), scene.target->pid);
}

/// Each shows a moment after the click on the one before it.
QCoro::Task<bool> clickInTurn(QList<AccessibleElement> elements, QString app, std::stop_token stop)
{
    for (const AccessibleElement &element : std::as_const(elements)) {
        const auto isShowing = [element] { return controls().details({element}).constFirst().isShowing; };
        for (int look = 0; look < 20 && !co_await Background::ResultOf(isShowing); ++look)
            co_await pause(50ms);
        if (stop.stop_requested() || !co_await clickFrame(element, app))
            co_return false;
    }
    co_return !elements.isEmpty();
}

/// The button of a hidden tool bar has a twin in the menus, which a click can reach.
Match bestToClick(const QList<Match> &matches)
{
    const Match &best = matches.first();
    if (best.isShowing || !controls().clicksFor(best.element).isEmpty())
        return best;
    const auto twin = std::ranges::find_if(matches, [&best](const Match &each) {
        return each.node.label.trimmed() == best.node.label.trimmed() && !controls().clicksFor(each.element).isEmpty();
    });
    return twin == matches.end() ? best : *twin;
}

QCoro::Task<MacActionResult> pressBestMatch(DesktopMacTools::Click click, std::stop_token stop)
{
    const QList<Match> matches = co_await DesktopAXService::find(
        {.text = click.text, .appName = click.app, .role = click.role, .exact = click.exact});
    if (matches.isEmpty()) {
        if (const auto silence = co_await DesktopGuard::silence(clickGuard.action.toString(), click.app))
            co_return *silence;
        const QStringList visible = co_await DesktopAXService::labels(click.app, 20);
        co_return failed(clickGuard,
                         u"No AX match for “%1” (exact=%2). Visible: %3"_s.arg(
                             click.text, click.exact ? "true"_L1 : "false"_L1, visible.join(u" · "_s)),
                         u"Try mac_labels or a broader label."_s);
    }

    const auto [node, element, pid, isShowing] =
        co_await Background::ResultOf([matches] { return bestToClick(matches); });
    if (!isShowing && Text::isAmong(node.role, {u"AXRow", u"AXCell"}))
        co_return failed(clickGuard, u"“%1” is in a list that is closed."_s.arg(node.label), u"Open the list first."_s);
    QString method;
    // Toolkits report success for a control that is greyed out.
    if (node.enabled && !stop.stop_requested()) {
        const auto clicks = co_await Background::ResultOf([element] { return controls().clicksFor(element); });
        if (co_await clickInTurn(clicks, click.app, stop))
            method = u"click_frame"_s;
    }
    if (method.isEmpty() && node.enabled && !stop.stop_requested()) {
        const auto isPressed = co_await Background::ResultOf([element] { return controls().press(element); });
        if (!isPressed)
            co_return noAnswer(clickGuard, u"“%1” did not answer; it may or may not be pressed."_s.arg(node.label));
        // Qt gives the items of a closed menu a place, but there is something else.
        const bool isInPlace = isShowing && node.role != "AXMenuItem"_L1;
        if (*isPressed)
            method = u"ax_press"_s;
        else if (isInPlace && !stop.stop_requested() && co_await clickFrame(element, click.app))
            method = u"click_frame"_s;
    }
    if (method.isEmpty()) {
        co_return failed(clickGuard, u"Matched “%1” but AXPress and coordinate click failed."_s.arg(node.label),
                         node.enabled ? u"Bring the app frontmost and retry."_s : u"The control is disabled."_s);
    }
    co_await pause(250ms);

    const auto seen = co_await DesktopVerify::capture(u"clicked %1 via %2"_s.arg(click.text, method), click.app);
    MacActionResult::Evidence evidence = seen.evidence();
    evidence.insert({{u"label"_s, node.label},
                     {u"role"_s, node.role},
                     {u"method"_s, method},
                     {u"score"_s, QString::number(node.score)}});
    co_return {Ok, clickGuard.action.toString(),
               u"Clicked “%1” [%2] via %3. %4"_s.arg(node.label, node.role, method, seen.summaryLine()), evidence};
}

/// A field comes before its caption, which has the same label.
int fieldRank(const QString &role)
{
    if (Text::isAmong(role, {u"AXIncrementor", u"AXComboBox"}))
        return 0;
    return role == "AXStaticText"_L1 ? 1 : role.contains("Text"_L1) ? 0 : 2;
}

/// What the field shows in place of `value`, as far as it can be read.
std::optional<QString> otherText(const AccessibleElement &field, const QString &value)
{
    const auto text = controls().details({field}).constFirst().isSecure ? std::nullopt : controls().text(field);
    return text && text->value.simplified() != value.simplified() ? std::optional(text->value) : std::nullopt;
}

MacActionResult noPath()
{
    return failed(fieldGuard, u"Matched field but no value/set path."_s, u"Focus the field and retry."_s);
}

/// A button, or a list that drops down: what is typed then would press it, or choose in the list.
bool actsWhenClicked(const AccessibleDetails &control)
{
    return DesktopAXPolicy::isStrongControl(control.role) || (control.role == "AXComboBox"_L1 && !control.isEditable);
}

/// Where text goes that is typed after a click on `target`. None if the focus is elsewhere, as after a click on a mere
/// caption: the text would replace what is there.
std::optional<AccessibleElement> typingPlace(int pid, const AccessibleElement &element, const AccessibleDetails &target)
{
    const auto focused = controls().focusedElement(pid);
    if (!focused)
        return target.role == "AXStaticText"_L1 ? std::nullopt : std::optional(element);
    const auto frame = controls().details({*focused}).constFirst().frame;
    const bool wasHit = frame && target.frame && frame->contains(target.frame->center());
    return focused == element || wasHit ? focused : std::nullopt;
}

/// None if the value was typed.
QCoro::Task<std::optional<MacActionResult>> clickAndType(AccessibleElement element, int pid, QString value, QString app,
                                                         std::stop_token stop)
{
    const AccessibleDetails target =
        co_await Background::ResultOf([element] { return controls().details({element}).constFirst(); });
    if (stop.stop_requested() || actsWhenClicked(target) || !co_await clickFrame(element, app))
        co_return noPath();
    co_await pause(120ms);
    const auto field = co_await Background::ResultOf([=] { return typingPlace(pid, element, target); });
    if (!field)
        co_return noPath();

    MacHID::Result typed = co_await MacHID::typeText(value, stop);
    if (typed.ok) {
        co_await pause(200ms);
        if (co_await Background::ResultOf([field, value] { return otherText(*field, value); }))
            typed = {false, u"The field does not show the text."_s};
    }
    if (typed.ok)
        co_return std::nullopt;
    co_return MacActionResult{Partial,
                              fieldGuard.action.toString(),
                              "Focused field but typing failed: "_L1 + typed.outcome,
                              {},
                              u"Click the field and retry."_s};
}

QCoro::Task<MacActionResult> setField(QString field, QString value, QString app, std::stop_token stop)
{
    const QString action = fieldGuard.action.toString();
    if (field.isEmpty())
        co_return failed(fieldGuard, u"field label required"_s);
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = fieldGuard.refusal(scene))
        co_return *refusal;
    DesktopAuditLog::append(action, {{u"field"_s, field}, {u"n"_s, QString::number(Text::count(value))}});
    DesktopPresence::show();

    QList<Match> matches = co_await DesktopAXService::find({.text = field, .appName = app, .maxResults = 12});
    // File dialogs of GTK have a hidden field "Name" besides the one that the user sees.
    stableSort(matches, [](const Match &match) {
        return std::tuple(!match.isShowing, fieldRank(match.node.role), -match.node.score);
    });
    if (matches.isEmpty() && scene.target) {
        const auto only = co_await Background::ResultOf([pid = scene.target->pid, field] {
            return CaptionedField::onlyNameless(controls(), *Platform::current().windows, pid, field);
        });
        if (only)
            matches << *only;
    }
    if (matches.isEmpty() || !scene.target) {
        if (const auto silence = co_await DesktopGuard::silence(action, app))
            co_return *silence;
        co_return failed(fieldGuard, u"No field matching “%1”."_s.arg(field),
                         u"mac_labels then retry with a closer label."_s);
    }

    const DesktopAXService::Node node = matches.first().node;
    const int pid = scene.target->pid;
    AccessibleElement element = matches.first().element;
    if (node.role == "AXStaticText"_L1) {
        const auto beside = co_await Background::ResultOf(
            [pid, node] { return CaptionedField::find(controls(), *Platform::current().windows, pid, node); });
        element = beside.value_or(element);
    }
    const Written written = co_await Background::ResultOf(
        [element, value, stop] { return stop.stop_requested() ? Written::No : controls().setValue(element, value); });
    if (written == Written::Unknown)
        co_return noAnswer(fieldGuard, u"“%1” did not answer; the value may or may not be set."_s.arg(node.label));
    if (written == Written::Yes) {
        co_await pause(200ms);
        // It may hold only so many characters, or write them in its own way.
        if (const auto other = co_await Background::ResultOf([element, value] { return otherText(element, value); }))
            co_return {Partial, action, u"“%1” now shows “%2”."_s.arg(node.label, Text::first(*other, 200))};
    } else if (const auto failure = co_await clickAndType(element, pid, value, app, stop)) {
        co_return *failure;
    }

    const QString method = written == Written::Yes ? u"ax_set_value"_s : u"click_type"_s;
    const auto seen = co_await DesktopVerify::capture("set field "_L1 + field, app);
    MacActionResult::Evidence evidence = seen.evidence();
    evidence.insert({{u"field"_s, node.label}, {u"method"_s, method}});
    co_return {Ok, action, u"Set “%1” via %2. %3"_s.arg(node.label, method, seen.summaryLine()), evidence};
}

} // namespace

QCoro::Task<MacActionResult> DesktopMacTools::macClickLabel(Click click, std::stop_token stop)
{
    click.text = click.text.trimmed();
    if (click.text.isEmpty())
        co_return failed(clickGuard, u"label required"_s);
    const DesktopScene scene = co_await DesktopScene::of(click.app);
    if (const auto refusal = clickGuard.refusal(scene))
        co_return *refusal;
    DesktopAuditLog::append(clickGuard.action.toString(),
                            {{u"label"_s, click.text}, {u"exact"_s, QString::number(click.exact)}});
    DesktopPresence::show();

    const MacActionResult result = co_await pressBestMatch(click, stop);
    DesktopPresence::show();
    DesktopPresence::scheduleAutoHide(1200ms);
    co_return result;
}

QCoro::Task<MacActionResult> DesktopMacTools::macSetField(QString field, QString value, QString app,
                                                          std::stop_token stop)
{
    return setField(field.trimmed(), value, app, stop);
}
