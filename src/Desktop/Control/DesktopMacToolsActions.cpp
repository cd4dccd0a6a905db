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

using Finding = std::function<QCoro::Task<MeantControl::Found>()>;

/// The one that the user has agreed to, as long as it is there.
QCoro::Task<MeantControl::Found> agreedOrFound(std::optional<Match> agreed, Finding find)
{
    if (agreed && !co_await MeantControl::isGone(*agreed))
        co_return *agreed;
    co_return co_await find();
}

QCoro::Task<MacActionResult> press(DesktopMacTools::Click click, std::optional<Match> agreed, std::stop_token stop)
{
    constexpr int mostTries = 3;
    DesktopAXService::Node node;
    auto outcome = ControlPress::Outcome::Gone;
    for (int tries = 0; outcome == ControlPress::Outcome::Gone && tries < mostTries; ++tries) {
        const auto meant = co_await agreedOrFound(agreed, [click] { return MeantControl::toPress(click, clickGuard); });
        if (!meant)
            co_return meant.error();
        node = meant->node;
        if (!meant->isShowing && Text::isAmong(node.role, {u"AXRow", u"AXCell"}))
            co_return clickGuard.failed(u"“%1” is in a list that is closed."_s.arg(node.label),
                                        u"Open the list first, or choose in it with mac_set_field."_s);
        outcome = co_await ControlPress::press(*meant, stop);
    }
    if (outcome == ControlPress::Outcome::NoAnswer)
        co_return clickGuard.unsure(u"“%1” did not answer; it may or may not be pressed."_s.arg(node.label));
    const bool isDisabled = outcome == ControlPress::Outcome::Disabled;
    if (outcome != ControlPress::Outcome::Pressed && outcome != ControlPress::Outcome::Clicked) {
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

struct Page
{
    AccessibleElement element;
    QString address;
};

/// That an element lies in. It may be a frame in another one.
std::optional<Page> pageAround(const AccessibleElement &element)
{
    const auto boxes = controls().boxesAround(element, Accessibility::Outermost::Taken);
    const auto address = boxes.isEmpty() ? std::nullopt : controls().details({boxes.constLast()}).constFirst().url;
    return address ? std::optional(Page{boxes.constLast(), *address}) : std::nullopt;
}

/// A page may change what its button does and keep its address: a yes to "Pay 10 euros" is none to 9000. Its title may be
/// another one each moment, as that of a chat. The button may lie in a frame, and the amount beside that. Cells tell
/// nothing of each other.
Surroundings surroundingsOf(const Match &match)
{
    constexpr int mostFrames = 4;
    const auto near = [](const AccessibleElement &element) {
        constexpr qsizetype mostLetters = 2000, farthest = 8; // terms may stand between the amount and its button
        return AlikeControls::wordsNear(controls(), element, mostLetters, farthest);
    };
    const QString title = controls().details({match.window}).constFirst().title;
    auto page = pageAround(match.element);
    QStringList places{match.window.path, page ? page->address : LastingWords::of(title)}, words;
    if (!controls().isOfSpreadsheet(match.element))
        words << near(match.element);
    for (int frames = 0; page && frames < mostFrames; ++frames) {
        const AccessibleElement frame = page->element;
        page = pageAround(frame);
        if (page) {
            places << page->address;
            words << near(frame);
        }
    }
    const QString all = words.join(u' ').trimmed();
    return {title, all, (places << LastingWords::of(all)).join(u'\n')};
}

/// From shortly before the first word that is another one, or all.
QString changedWords(const Surroundings &now, const QString &identityBefore)
{
    constexpr qsizetype known = 4;
    const QStringList words = LastingWords::of(now.words).split(u' ');
    const QStringList before = identityBefore.section(u'\n', -1).split(u' ');
    const qsizetype same = std::ranges::mismatch(words, before).in1 - words.begin();
    return same == words.size() ? now.words : words.mid(std::max<qsizetype>(same - known, 0)).join(u' ');
}

struct Seen
{
    Match control;
    Surroundings around;
};

/// `before` if it is still there. What goes while it is looked at has no surroundings.
QCoro::Task<Result<Seen, MacActionResult>> lookAt(std::optional<Match> before, Finding find)
{
    constexpr int mostTries = 3;
    Seen seen;
    for (int tries = 0; tries < mostTries; ++tries) {
        const auto meant = co_await agreedOrFound(before, find);
        if (!meant)
            co_return meant.error();
        seen = {*meant, co_await Background::ResultOf([match = *meant] { return surroundingsOf(match); })};
        if (!co_await MeantControl::isGone(*meant))
            break;
    }
    co_return seen;
}

QCoro::Task<DesktopMacTools::Aim> aimAt(Finding find, DesktopScene scene, QStringList asked)
{
    constexpr int mostLooks = 3;
    auto seen = co_await lookAt({}, find);
    if (!seen)
        co_return seen.error();
    QStringList looks{seen->around.identity};
    const bool isSettled = asked.isEmpty() || asked.contains(looks.first());
    while (!isSettled && looks.size() < mostLooks) {
        co_await pause(LastingWords::untilNextLook);
        seen = co_await lookAt(seen->control, find);
        if (!seen)
            co_return seen.error();
        looks << seen->around.identity;
    }
    const Surroundings &now = seen->around;
    DesktopScene::Window window = scene.targetWindow(now.title);
    window.identity = now.identity;
    if (isSettled)
        co_return DesktopMacTools::Target{window, seen->control};
    const auto same =
        std::ranges::find_if(asked, [&looks](const QString &before) { return LastingWords::areSame(before, looks); });
    if (same != asked.end())
        window.identity = *same;
    else if (!now.words.isEmpty()) // or the user would take the question for the one that he has answered
        window.name += u", now beside “%1”"_s.arg(
            Text::clipped(changedWords(now, asked.constLast()), AlikeControls::enoughToName));
    co_return DesktopMacTools::Target{window, seen->control};
}

} // namespace

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::aimToClick(Click click, QStringList asked)
{
    click.text = MeantControl::labelIn(click.text);
    const DesktopScene scene = co_await DesktopScene::of(click.app);
    if (const auto refusal = clickGuard.refusal(scene))
        co_return *refusal;
    co_return co_await aimAt([click] { return MeantControl::toPress(click, clickGuard); }, scene, asked);
}

QCoro::Task<DesktopMacTools::Aim> DesktopMacTools::aimToFill(QString field, QString app, QStringList asked)
{
    const DesktopScene scene = co_await DesktopScene::of(app);
    if (const auto refusal = FieldEntry::guard.refusal(scene))
        co_return *refusal;
    field = MeantControl::labelIn(field);
    co_return co_await aimAt([field, app] { return MeantControl::toFill(field, app, FieldEntry::guard); }, scene,
                             asked);
}

QCoro::Task<MacActionResult> DesktopMacTools::macClickLabel(Click click, std::stop_token stop,
                                                            std::optional<Match> agreed)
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

    const MacActionResult result = co_await press(click, agreed, stop);
    DesktopPresence::show();
    DesktopPresence::scheduleAutoHide(1200ms);
    co_return result;
}

QCoro::Task<MacActionResult> DesktopMacTools::macSetField(QString field, std::optional<QString> value, QString app,
                                                          std::stop_token stop, std::optional<Match> agreed)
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

    const auto meant =
        co_await agreedOrFound(agreed, [field, app] { return MeantControl::toFill(field, app, FieldEntry::guard); });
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
