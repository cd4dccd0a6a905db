#include "Agent/Tools/ToolTable.h"
#include "Browser/Page/BrowserAXContext.h"
#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Control/DesktopMacTools.h"
#include "Desktop/Control/DesktopMediaHelpers.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/DesktopAuditLog.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace ToolTable;

/// A label has only the beginning of what is written in the window.
static Action labelsAndText(QString app, int limit, QString after)
{
    MacActionResult labels = co_await DesktopMacTools::macLabels(app, after.isEmpty() ? limit : 1);
    const auto target =
        labels.status == MacActionResult::Status::Ok ? (co_await DesktopScene::of(app)).target : std::nullopt;
    if (!target)
        co_return labels;
    const auto window = DesktopAXPolicy::windowOf(Platform::current().windows->onScreen(), target->pid, {});
    const QString title = window ? window->title : QString();
    const auto page =
        co_await Background::ResultOf([=, pid = target->pid] { return BrowserAXContext::read(pid, {}, title, after); });
    if (page.visibleText)
        labels.detail += "\nText in the window:\n"_L1 + *page.visibleText;
    co_return labels;
}

static Action listLabels(const Use &use)
{
    return labelsAndText(use.args.text(u"app"), use.args.intArg(u"limit").value_or(100), use.args.text(u"after"));
}

static Action listControls(const Use &use)
{
    return DesktopMacTools::macAxSnapshot(use.args.text(u"app"), use.args.intArg(u"max_nodes").value_or(120));
}

static Action clickLabel(const Use &use)
{
    const ToolArguments &args = use.args;
    return DesktopMacTools::macClickLabel(
        {args.text(u"label"), args.text(u"app"), args.text(u"role"), args.isTrue(u"exact")}, use.stop, use.control);
}

static Action setField(const Use &use)
{
    const ToolArguments &args = use.args;
    return DesktopMacTools::macSetField(args.text(u"field"), args.textOrNumber(u"value"), args.text(u"app"), use.stop,
                                        use.control);
}

static Action verifyDesktop(const Use &use)
{
    return DesktopMacTools::macVerify(use.args.text(u"note"), use.args.text(u"app"));
}

static Action ensurePlaying(const Use &use)
{
    DesktopAuditLog::append(u"ensure_media_playing"_s, {});
    return DesktopMediaHelpers::ensurePlaying(use.args.text(u"app"), use.stop);
}

Rows ToolTable::screenRows()
{
    static constexpr Row rows[] = {
        {u"mac_labels", listLabels},
        {u"mac_ax_snapshot", listControls},
        {u"mac_click_label", clickLabel, Row::Borrowed},
        {u"mac_set_field", setField, Row::Borrowed},
        {u"mac_verify", verifyDesktop},
        {u"media_transport", [](const Use &use) { return DesktopMacTools::mediaTransport(use.args.text(u"app")); }},
        {u"ensure_media_playing", ensurePlaying},
    };
    return rows;
}
