#include "Desktop/Control/DesktopMacTools.h"

#include "Desktop/Control/AlikeControls.h"
#include "Desktop/Control/ControlPress.h"
#include "Desktop/Control/DesktopPresence.h"
#include "Desktop/Control/DesktopVerify.h"
#include "Desktop/Control/FieldEntry.h"
#include "Desktop/Control/LastingWords.h"
#include "Desktop/Control/MeantControl.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using DesktopAXService::Match;
using enum MacActionResult::Status;

namespace {

constexpr DesktopGuard clickGuard{.action = u"mac_click_label",
                                  .trustDetail = u"Accessibility required for AX press / click."};

Accessibility &controls()
{
    return *Platform::current().accessibility;
}

Clock::Sleep pause(Clock::Duration delay)
{
    return Platform::current().clock->sleep(delay);
}

QCoro::Task<MacActionResult> pressBestMatch(DesktopMacTools::Click click, std::stop_token stop)
{
    const auto meant = co_await MeantControl::toPress(click, clickGuard);
    if (!meant)
        co_return meant.error();
    const Match &best = *meant;
    const DesktopAXService::Node &node = best.node;
    if (!best.isShowing && Text::isAmong(node.role, {u"AXRow", u"AXCell"}))
        co_return clickGuard.failed(u"“%1” is in a list that is closed."_s.arg(node.label),
                                    u"Open the list first, or choose in it with mac_set_field."_s);
    const ControlPress::Outcome outcome = co_await ControlPress::press(best, stop);
    if (outcome == ControlPress::Outcome::NoAnswer)
        co_return clickGuard.unsure(u"“%1” did not answer; it may or may not be pressed."_s.arg(node.label));
    const bool isDisabled = outcome == ControlPress::Outcome::Disabled;
    if (isDisabled || outcome == ControlPress::Outcome::Refused) {
        co_return clickGuard.failed(u"Matched “%1” but AXPress and coordinate click failed."_s.arg(node.label),
                                    isDisabled ? u"The control is disabled."_s
                                               : u"Bring the app frontmost and retry."_s);
    }
    const QString method = outcome == ControlPress::Outcome::Pressed ? u"ax_press"_s : u"click_frame"_s;
    co_await pause(250ms);

    const auto seen = co_await DesktopVerify::capture(u"clicked %1 via %2"_s.arg(click.text, method), click.app);
    MacActionResult::Evidence evidence = seen.evidence();
    evidence.insert({{u"label"_s, node.label},
                     {u"role"_s, node.role},
                     {u"method"_s, method},
                     {u"score"_s, QString::number(node.score)}});
    // The user is told the first line.
    co_return {Ok, clickGuard.action.toString(),
               u"Clicked “%1”\n[%2] via %3. %4"_s.arg(node.label, node.role, method, seen.summaryLine()), evidence};
}

struct Surroundings
{
    QString title; ///< of the window
    QString words;
    QString identity;
};

/// A page may change what its button does and keep its address: a yes to "Pay 10 euros" is none to 9000. Its title may be
/// another one each moment, as that of a chat. Cells tell nothing of each other.
Surroundings surroundingsOf(const Match &match)
{
    constexpr qsizetype mostWords = 400;
    const QString title = controls().details({match.window}).constFirst().title;
    const auto boxes = controls().boxesAround(match.element, Accessibility::Outermost::Taken);
    const auto page = boxes.isEmpty() ? std::nullopt : controls().details({boxes.constLast()}).constFirst().url;
    const QString words = controls().isOfSpreadsheet(match.element)
        ? QString()
        : AlikeControls::wordsNear(controls(), match.element, mostWords);
    const QStringList parts{match.window.path, page.value_or(LastingWords::of(title)), LastingWords::of(words)};
    return {title, words, parts.join(u'\n')};
}

QCoro::Task<DesktopScene::Window> windowOf(Match match, DesktopScene scene, QStringList asked)
{
    constexpr int mostLooks = 3;
    Surroundings now = co_await Background::ResultOf([match] { return surroundingsOf(match); });
    QStringList looks{now.identity};
    const bool isSettled = asked.isEmpty() || asked.contains(now.identity);
    while (!isSettled && looks.size() < mostLooks) {
        co_await pause(LastingWords::untilNextLook);
        now = co_await Background::ResultOf([match] { return surroundingsOf(match); });
        looks << now.identity;
    }
    DesktopScene::Window window = scene.targetWindow(now.title);
    window.identity = now.identity;
    if (isSettled)
        co_return window;
    const auto same =
        std::ranges::find_if(asked, [&looks](const QString &before) { return LastingWords::areSame(before, looks); });
    if (same != asked.end())
        window.identity = *same;
    else if (!now.words.isEmpty()) // or the user would take the question for the one that he has answered
        window.name += u", now beside “%1”"_s.arg(Text::clipped(now.words, AlikeControls::enoughToName));
    co_return window;
}

} // namespace

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::windowToClick(Click click, QStringList asked)
{
    click.text = MeantControl::labelIn(click.text);
    const DesktopScene scene = co_await DesktopScene::of(click.app);
    if (const auto refusal = clickGuard.refusal(scene))
        co_return *refusal;
    const auto meant = co_await MeantControl::toPress(click, clickGuard);
    if (!meant)
        co_return meant.error();
    co_return co_await windowOf(*meant, scene, asked);
}

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::windowToFill(QString field, QString app, QStringList asked)
{
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = FieldEntry::guard.refusal(scene))
        co_return *refusal;
    const auto meant = co_await MeantControl::toFill(MeantControl::labelIn(field), app, FieldEntry::guard);
    if (!meant)
        co_return meant.error();
    co_return co_await windowOf(*meant, scene, asked);
}

QCoro::Task<MacActionResult> DesktopMacTools::macClickLabel(Click click, std::stop_token stop)
{
    click.text = MeantControl::labelIn(click.text);
    if (click.text.isEmpty())
        co_return clickGuard.failed(u"label required"_s);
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

QCoro::Task<MacActionResult> DesktopMacTools::macSetField(QString field, std::optional<QString> value, QString app,
                                                          std::stop_token stop)
{
    using FieldEntry::guard;
    const QString action = guard.action.toString();
    field = MeantControl::labelIn(field);
    if (field.isEmpty())
        co_return guard.failed(u"field label required"_s);
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = guard.refusal(scene))
        co_return *refusal;
    if (!value)
        co_return guard.failed(u"value required"_s);
    DesktopAuditLog::append(action, {{u"field"_s, field}, {u"n"_s, QString::number(Text::count(*value))}});
    DesktopPresence::show();

    const auto meant = co_await MeantControl::toFill(field, app, guard);
    if (!meant)
        co_return meant.error();
    const auto method = co_await FieldEntry::write(*meant, *value, app, stop);
    if (!method)
        co_return method.error();
    const auto seen = co_await DesktopVerify::capture("set field "_L1 + field, app);
    const QString &label = meant->node.label;
    MacActionResult::Evidence evidence = seen.evidence();
    evidence.insert({{u"field"_s, label}, {u"method"_s, *method}});
    co_return {Ok, action, u"Set “%1”\nvia %2. %3"_s.arg(label, *method, seen.summaryLine()), evidence};
}
