#include "Agent/Tools/ToolTable.h"
#include "Browser/Page/BrowserAXContext.h"
#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopMacTools.h"
#include "Desktop/Control/DesktopMediaHelpers.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/Control/FieldEntry.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Background.h"
#include "Platform/Children/ChildProcess.h"

using namespace Qt::StringLiterals;
using namespace ToolTable;

/// What a brain that is shown this text of a window knows of its fields. Of a long one, it gets only the beginning.
static QList<std::pair<AccessibleElement, QString>> knownFields(const BrowserAXContext::Snapshot &page)
{
    const QString shown = page.visibleText.value_or(QString()).simplified();
    QList<std::pair<AccessibleElement, QString>> known;
    for (const auto &[field, text] : page.areas) {
        const bool isInParts = text.contains(QChar::ObjectReplacementCharacter);
        known.emplace_back(field,
                           isInParts                               ? FieldEntry::wholeText(field)
                               : shown.contains(text.simplified()) ? text
                                                                   : QString());
    }
    return known;
}

/// A label has only the beginning of what is written in the window.
static Action withText(QCoro::Task<MacActionResult> listing, QString app)
{
    MacActionResult labels = co_await std::move(listing);
    const auto target =
        labels.status == MacActionResult::Status::Ok ? (co_await DesktopScene::of(app)).target : std::nullopt;
    if (!target)
        co_return labels;
    const auto [place, text, known] = co_await Background::ResultOf([app, pid = target->pid] {
        const AccessibleDetails window = DesktopAXService::frontWindow(pid, app);
        const auto page = BrowserAXContext::read(pid, window.frame.value_or(QRectF()), window.title);
        const QString address = page.url ? u" at "_s + *page.url : QString();
        return std::tuple(u"“%1”"_s.arg(window.title) + address, page.visibleText, knownFields(page));
    });
    FieldEntry::noteRead(known);
    if (text)
        labels.detail += u"\nText in the window %1:\n"_s.arg(place) + *text;
    co_return labels;
}

static Action listLabels(const Use &use)
{
    const QString app = use.args.text(u"app");
    return withText(DesktopMacTools::macLabels(app, use.args.intArg(u"limit").value_or(100)), app);
}

static Action listControls(const Use &use)
{
    return DesktopMacTools::macAxSnapshot(use.args.text(u"app"), use.args.intArg(u"max_nodes").value_or(120));
}

static Aim controlAt(QCoro::Task<DesktopMacTools::Aim> aiming, bool isPress)
{
    const DesktopMacTools::Aim aim = co_await aiming;
    if (!aim) // there is no one control that a yes could be for
        co_return OrderResult{aim.error()};
    co_return CallTarget{.place = aim->window.name,
                         .identity = aim->window.identity,
                         .message = aim->window.message,
                         .effect = isPress && aim->onlyShows ? CallTarget::Harmless : CallTarget::Usual,
                         .holdsUsersText = aim->holdsUsersText,
                         .text = aim->text,
                         .control = aim->control,
                         .at = aim->at};
}

static DesktopMacTools::Click clickOf(const ToolArguments &args)
{
    return {args.text(u"label"), args.text(u"app"), args.text(u"role"), args.isTrue(u"exact"), args.text(u"cell")};
}

static QStringList agreedTo(const Use &use)
{
    return use.approved ? QStringList{use.approved->target.identity} : QStringList();
}

static Aim findButton(const Use &use)
{
    if (!use.args.trimmedText(u"label"))
        return aimed(CallTarget()); // the tool says what is missing, without a search
    return controlAt(DesktopMacTools::aimToClick(clickOf(use.args), agreedTo(use)), true);
}

static std::optional<DesktopMacTools::Passage> passageOf(const ToolArguments &args)
{
    const auto old = args.textOrNumber(u"old"), value = args.textOrNumber(u"value");
    if (old.value_or(QString()).trimmed().isEmpty() || !value) // some brains send every parameter
        return {};
    return DesktopMacTools::Passage{args.text(u"field"), *old, *value, args.text(u"app")};
}

static Aim findField(const Use &use)
{
    if (const auto passage = passageOf(use.args))
        return controlAt(DesktopMacTools::aimToReplace(*passage, agreedTo(use)), false);
    if (!use.args.trimmedText(u"field"))
        return aimed(CallTarget());
    QStringList texts;
    if (use.approved) // a page may have filled it in by itself, as a city from its postcode
        texts << use.approved->target.text << use.args.textOrNumber(u"value").value_or(QString()).simplified();
    return controlAt(DesktopMacTools::aimToFill(use.args.text(u"field"), use.args.text(u"app"), agreedTo(use), texts),
                     false);
}

static Action clickLabel(const Use &use)
{
    DesktopMacTools::Click click = clickOf(use.args);
    if (use.approved || !click.cell.isEmpty())
        click.at = use.target.at;
    return DesktopMacTools::macClickLabel(click, use.stop, use.target.control);
}

static Action setField(const Use &use)
{
    const ToolArguments &args = use.args;
    if (const auto passage = passageOf(args))
        return DesktopMacTools::macReplace(*passage, use.stop, use.target.control);
    return DesktopMacTools::macSetField(args.text(u"field"), args.textOrNumber(u"value"), args.text(u"app"), use.stop,
                                        use.target.control);
}

static Action verifyDesktop(const Use &use)
{
    const QString app = use.args.text(u"app");
    return withText(DesktopMacTools::macVerify(use.args.text(u"note"), app), app);
}

/// Most players answer playerctl, wherever their window is. None if no such player runs.
static QCoro::Task<std::optional<QString>> askPlayers(QStringList command, QString app)
{
    if (!app.isEmpty())
        command.prepend("--player="_L1 + app.toLower());
    const auto answer =
        co_await ChildProcess::run({.program = ChildProcess::find(u"playerctl"_s), .arguments = command});
    co_return answer && answer->exitCode == 0 ? std::optional(QString::fromUtf8(answer->output).trimmed())
                                              : std::nullopt;
}

/// A line for each player; only of those that play, if any does.
static QCoro::Task<std::optional<QStringList>> players(QString app)
{
    const auto all =
        co_await askPlayers({u"--all-players"_s, u"metadata"_s, u"--format={{status}}: {{title}} · {{artist}}"_s}, app);
    if (!all)
        co_return std::nullopt;
    const QStringList lines = all->split(u'\n');
    QStringList playing = lines;
    playing.removeIf([](const QString &line) { return !line.startsWith("Playing"_L1); });
    co_return playing.isEmpty() ? lines : playing;
}

static Action transport(QString app)
{
    if (const auto found = co_await players(app))
        co_return {.action = u"media_transport"_s, .detail = found->join(u'\n')};
    co_return co_await DesktopMacTools::mediaTransport(app);
}

static Action play(QString app, std::stop_token stop)
{
    const QString action = u"ensure_media_playing"_s;
    DesktopAuditLog::append(action, {});
    const QStringList found = (co_await players(app)).value_or(QStringList());
    if (found.value(0).startsWith("Playing"_L1))
        co_return {.action = action, .detail = found.join(u'\n') + u"\nNothing else was started."_s};
    if (co_await askPlayers({u"play"_s}, app))
        co_return {.action = action, .detail = u"The player was told to play."_s};
    co_return co_await DesktopMediaHelpers::ensurePlaying(app, stop);
}

Rows ToolTable::screenRows()
{
    static constexpr Row rows[] = {
        {u"mac_labels", listLabels},
        {u"mac_ax_snapshot", listControls},
        {u"mac_click_label", clickLabel, Row::Borrowed, findButton},
        {u"mac_set_field", setField, Row::Borrowed, findField},
        {u"mac_verify", verifyDesktop},
        {u"media_transport", [](const Use &use) { return transport(use.args.text(u"app")); }},
        {u"ensure_media_playing", [](const Use &use) { return play(use.args.text(u"app"), use.stop); }},
    };
    return rows;
}
