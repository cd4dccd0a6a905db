/*
 * Moves the current tab of a terminal window into a window of its own, by asking the terminal over
 * the session bus. Both public methods go through `detachment`, which tries GNOME Terminal and
 * then Konsole, and returns the call ready to send but unsent. `hasSeveralTabs` only looks whether
 * there is such a call, while `moveTabOut` sends it and judges by the number of windows.
 */
#include "Platform/Linux/X11/X11Windows.h"

#include "Platform/Expression.h"
#include "Platform/Linux/BusQuestion.h"
#include "Platform/Linux/Terminals/KonsoleTab.h"
#include "Platform/Linux/Terminals/Patience.h"
#include "Platform/Linux/X11/XProperty.h"

#include <QDBusArgument>
#include <QDBusError>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// Asks GNOME Terminal whether it can move a tab out. Other windows have no service or no such action.
static BusQuestion gnomeQuestion(XConnection &x, WindowId id)
{
    return {XProperty(x, id, x.atom("_GTK_UNIQUE_BUS_NAME")).text(),
            XProperty(x, id, x.atom("_GTK_WINDOW_OBJECT_PATH")).text(),
            u"org.gtk.Actions"_s,
            u"Describe"_s,
            {u"tab-detach"_s}};
}

// Tells a terminal that gives no answer from one that answers with a refusal: only the former
// yields `NoReply`. A window that lacks either property is never asked.
static bool hangs(XConnection &x, WindowId id)
{
    const BusQuestion question = gnomeQuestion(x, id);
    return !question.service.isEmpty() && !question.path.isEmpty()
        && QDBusError(question.reply(QDBusConnection::sessionBus())).type() == QDBusError::NoReply;
}

/// The call that moves the current tab out, if the window is GNOME Terminal's and has several.
static std::optional<BusQuestion> gnomeDetachment(XConnection &x, WindowId id)
{
    BusQuestion question = gnomeQuestion(x, id);
    if (question.service.isEmpty() || question.path.isEmpty())
        return std::nullopt;
    const auto description = question.answer(QDBusConnection::sessionBus()).value<QDBusArgument>();
    // The description is a structure whose first field says whether the action is enabled.
    // Anything else must end here, before the reads below take it for one.
    if (description.currentType() != QDBusArgument::StructureType)
        return std::nullopt;
    bool isEnabled = false;
    description.beginStructure();
    description >> isEnabled;
    description.endStructure();
    question.method = u"Activate"_s;
    // The action's name is already in the arguments from the question. `Activate` wants two more
    // after it, a list of parameters and a map of platform data, both empty here.
    question.arguments << QVariant(QVariantList()) << QVariant(QVariantMap());
    return isEnabled ? std::optional(question) : std::nullopt;
}

static std::optional<BusQuestion> konsoleDetachment(const DesktopWindow &window)
{
    const QDBusConnection bus = QDBusConnection::sessionBus();
    const QString service = KonsoleTab::serviceOf(window.ownerPid);
    if (service.isEmpty())
        return std::nullopt;
    static const Expression node(uR"re(<node name="(MainWindow_\d+)")re");
    const BusQuestion listing{service, u"/konsole"_s, u"org.freedesktop.DBus.Introspectable"_s, u"Introspect"_s};
    // One Konsole process may have several main windows, so each listed name, such as
    // MainWindow_1, is asked for its window number until one matches.
    for (const QRegularExpressionMatch &found : node->globalMatch(listing.answer(bus).toString())) {
        const auto question = [&](const QString &method, const QVariantList &arguments) {
            return BusQuestion{service, "/konsole/"_L1 + found.captured(1), u"org.kde.KMainWindow"_s, method,
                               arguments};
        };
        if (question(u"winId"_s, {}).answer(bus).toLongLong() == window.id
            && question(u"actionIsEnabled"_s, {u"detach-tab"_s}).answer(bus).toBool())
            return question(u"activateAction"_s, {u"detach-tab"_s});
    }
    return std::nullopt;
}

static std::optional<BusQuestion> detachment(XConnection &x, const DesktopWindow &window)
{
    if (!x.isOpen())
        return std::nullopt;
    const auto gnome = gnomeDetachment(x, window.id);
    return gnome ? gnome : konsoleDetachment(window);
}

bool X11Windows::hasSeveralTabs(const DesktopWindow &window) const
{
    // A terminal that hangs may have several: better to say that they could not be moved than that there are none.
    return detachment(*m_x, window) || (m_x->isOpen() && hangs(*m_x, window.id));
}

bool X11Windows::moveTabOut(const DesktopWindow &window)
{
    // Counts only windows of the terminal's own process, so one that another program opens
    // meanwhile isn't taken for the tab. With 2 before the call, it takes 3 within the time limit
    // to succeed.
    const auto itsWindows = [&] { return std::ranges::count(all(), window.ownerPid, &DesktopWindow::ownerPid); };
    const auto before = itsWindows();
    const auto call = detachment(*m_x, window);
    if (!call)
        return false;
    call->reply(QDBusConnection::sessionBus()); // the answer is "yes" even if nothing has moved
    return holdsWithin(3s, [&] { return itsWindows() > before; });
}
