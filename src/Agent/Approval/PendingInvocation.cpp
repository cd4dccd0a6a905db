#include "Agent/Approval/PendingInvocation.h"

#include "Agent/Approval/ToolApprovalPolicy.h"
#include "Platform/Json.h"
#include "Platform/Text.h"
#include "Safety/OutsideText.h"
#include "Safety/SecretText.h"
#include "Tools/BrainTool.h"
#include "Windows/PathOpening.h"

#include <QDir>
#include <QFileInfo>
#include <QJsonArray>
#include <QUrl>

using namespace Qt::StringLiterals;
using AtPath = BrainTool::AtPath;

constexpr qsizetype longestCard = 16'000;

/// The brain writes a mark where the file has a key, and the key stays.
static QString withoutMarks(QString text)
{
    for (QString mark; !(mark = SecretText::firstMark(text)).isEmpty();)
        text.replace(mark, "[unchanged]"_L1);
    return text;
}

/// The argument that says most of the call: it stands first, without a label. Other tools don't read one of that name.
static QStringView leadOf(const QString &tool)
{
    if (Text::isAmong(tool, {u"bash", u"open_terminal"}))
        return u"command";
    if (Text::isAmong(tool, {u"run_agent_task", u"browser_task", u"desktop_task"}))
        return u"task";
    return tool == "continue_session"_L1 ? u"message" : u"";
}

/// Blank lines would push the rest out of sight without a sign.
static QString onOneLine(const QString &text)
{
    return OutsideText::spelledOut(text).replace(u'\n', u" ↵ "_s);
}

static QString textOf(const QJsonValue &value)
{
    return value.isString() ? value.toString() : QString::fromUtf8(Json::text(QJsonArray{value})).sliced(1).chopped(1);
}

/// "cwd" says nothing to a user.
static QString labelOf(const QString &argument)
{
    if (argument == "cwd"_L1)
        return u"Folder"_s;
    if (argument == "query"_L1)
        return u"Look for"_s;
    return argument.left(1).toUpper() + argument.mid(1).replace(u'_', u' ');
}

/// In the order of the tool's parameters: whom an e-mail is for stands before its text.
static QStringList inOrder(QStringList names, const QString &tool)
{
    const BrainTool *record = BrainTools::find(tool);
    if (!record)
        return names;
    std::ranges::sort(names, {}, [&parameters = record->parameters](const QString &name) {
        return std::pair(std::ranges::find(parameters, name, &BrainTool::Parameter::name) - parameters.begin(), name);
    });
    return names;
}

QString PendingInvocation::cardDetail() const
{
    if (isStep(tool))
        return cardDetail({*this});
    if (order && !order->text.isEmpty())
        return OutsideText::spelledOut(order->request);
    if (tool == "calendar_change"_L1 && !place.isEmpty()) // with the question in its first line
        return OutsideText::spelledOut(place.section(u'\n', 1));
    QJsonObject args = Json::parse(argsJSON.toUtf8()).toObject();
    args.remove("__bh_recovered"_L1);
    if (BrainTools::atPath(tool) == AtPath::Writes) {
        const QString manner = args.value("append"_L1).toBool() ? u" (added at its end)"_s : QString();
        const QString content = withoutMarks(args["content"_L1].toString());
        return OutsideText::spelledOut(onOneLine(place) + manner + (content.isEmpty() ? content : u'\n' + content));
    }

    QStringList lines;
    if (const QStringView lead = leadOf(tool); args.value(lead).isString())
        lines << onOneLine(args.take(lead).toString().trimmed());
    if (tool == "continue_session"_L1 && !place.isEmpty()) {
        args.remove("query"_L1); // the question names the agent that was found
        if (Text::isAmong(args.value("mode"_L1).toString(), {u"paste", u"stop"})) // and says what happens to it
            args.remove("mode"_L1);
    } else if (!place.isEmpty() && (BrainTools::atPath(tool) != AtPath::Looks || args.contains("path"_L1))) {
        const bool isFolder = tool == "bash"_L1;
        args[BrainTools::atPath(tool) == AtPath::Looks ? "path"_L1 : isFolder ? "cwd"_L1 : "window"_L1] = place;
    }
    if (lines.isEmpty() && args.size() == 1 && args.begin()->isString())
        return onOneLine(args.begin()->toString());
    for (const QString &name : inOrder(args.keys(), tool))
        lines << onOneLine(labelOf(name) + ": "_L1 + textOf(args.value(name)));
    return lines.join(u'\n');
}

static QString firstText(const QJsonObject &args, std::initializer_list<QLatin1StringView> names)
{
    for (const QLatin1StringView name : names) {
        if (const QString text = args[name].toString().trimmed(); !text.isEmpty())
            return text;
    }
    return {};
}

/// Long names keep their end: it tells "plan.txt" from "plan.txt.sh".
static QString named(const QString &thing)
{
    constexpr qsizetype longest = 48;
    const QString name = onOneLine(thing.trimmed());
    return Text::isLongerThan(name, longest) ? Text::first(name, longest / 2) + u'…' + Text::last(name, longest / 2 - 1)
                                             : name;
}

/// A page by its host, a file or folder by its name.
static QString openedThing(const QString &target)
{
    if (target.startsWith(u'/') || target.startsWith(u'~'))
        return named(QFileInfo(QDir::cleanPath(target)).fileName());
    const QUrl page(MacAppLauncher::normalizeURLString(target).value_or(target));
    return named(page.scheme().startsWith("http"_L1) && !page.host().isEmpty() ? page.host() : target);
}

static QString questionOfForm(const QList<PendingInvocation> &steps);

QString PendingInvocation::question() const
{
    const QJsonObject args = Json::parse(argsJSON.toUtf8()).toObject();
    const BrainTool *record = BrainTools::find(tool);
    if (isStep(tool))
        return questionOfForm({*this});
    if (BrainTools::atPath(tool) == AtPath::Writes) {
        const bool isThere = QFileInfo(place).isFile();
        return (!isThere                         ? u"Write %1?"_s
                    : args["append"_L1].toBool() ? u"Add to %1?"_s
                                                 : u"Replace %1?"_s)
            .arg(named(QFileInfo(place).fileName()));
    }
    if (tool == "calendar_change"_L1 && !place.isEmpty())
        return onOneLine(place.section(u'\n', 0, 0));
    if (ToolApprovalPolicy::actsAs(tool, args) == "open_path"_L1)
        return u"Open %1?"_s.arg(openedThing(firstText(args, {"target"_L1, "url"_L1, "path"_L1, "name"_L1})));
    if (tool == "continue_session"_L1 && !place.isEmpty()) {
        const bool isStop = (order && order->work.isStop) || args["mode"_L1].toString().toLower().contains("stop"_L1);
        const bool onlyOpens = order && order->text.isEmpty();
        return (isStop ? u"Stop what %1 is doing?"_s : onlyOpens ? u"Open %1?"_s : u"Send this to %1?"_s).arg(place);
    }
    if (tool == "continue_session"_L1 && args["mode"_L1].toString().contains("sidecar"_L1, Qt::CaseInsensitive))
        record = BrainTools::find(u"run_agent_task"_s);
    if (!record)
        return u"Run %1?"_s.arg(tool);
    const auto &[argument, text] = record->question;
    if (const QString thing = args[argument].toString().trimmed(); !text.isEmpty() && !thing.isEmpty())
        return text.arg(named(thing));
    QString phrase = record->phrase.toString();
    for (const QStringView verb : {u"Write", u"Run", u"Create", u"Draft", u"Save", u"Add", u"Set"}) {
        for (const QStringView article : {u" a ", u" an "}) {
            if (phrase.startsWith(verb.toString() + article.toString()))
                phrase.replace(verb.size(), article.size(), u" this "_s);
        }
    }
    return phrase + u'?';
}

bool PendingInvocation::fitsOnCard() const
{
    return BrainTools::atPath(tool) == AtPath::Writes || argsJSON.size() <= longestCard;
}

bool PendingInvocation::requiresOnScreenCard() const
{
    return ToolApprovalPolicy::needsClick(tool, Json::parse(argsJSON.toUtf8()).toObject());
}

constexpr QStringView filling = u"mac_set_field", pressing = u"mac_click_label";

bool PendingInvocation::isStep(QStringView tool)
{
    return tool == filling || tool == pressing;
}

bool PendingInvocation::isField() const
{
    return tool == filling;
}

bool PendingInvocation::goesOnFrom(const PendingInvocation &before) const
{
    return isStep(tool) && isStep(before.tool) && place == before.place
        && identity.section(u'\n', 0, 0) == before.identity.section(u'\n', 0, 0);
}

static QString argumentOf(const PendingInvocation &call, QLatin1StringView name)
{
    return onOneLine(textOf(Json::parse(call.argsJSON.toUtf8()).toObject().value(name)));
}

static QString stepOf(const PendingInvocation &call)
{
    return call.isField() ? argumentOf(call, "field"_L1) + ": "_L1 + argumentOf(call, "value"_L1)
                          : "Press: "_L1 + argumentOf(call, "label"_L1);
}

bool PendingInvocation::isCoveredBy(const QList<PendingInvocation> &filledIn) const
{
    return isField() && !filledIn.isEmpty() && goesOnFrom(filledIn.constLast());
}

void PendingInvocation::showBefore(const QList<PendingInvocation> &filledIn)
{
    filledBefore.clear();
    for (const PendingInvocation &field : filledIn) {
        if (goesOnFrom(field))
            filledBefore << stepOf(field);
    }
}

static QString questionOfForm(const QList<PendingInvocation> &steps)
{
    QStringList fields, labels, parts;
    for (const PendingInvocation &step : steps) {
        if (step.isField())
            fields << argumentOf(step, "field"_L1);
        else
            labels << u"“%1”"_s.arg(named(argumentOf(step, "label"_L1)));
    }
    if (!fields.isEmpty())
        parts << (fields.size() == 1 ? u"fill in “%1”"_s.arg(named(fields.constFirst()))
                                     : u"fill in %1 fields"_s.arg(fields.size()));
    if (!labels.isEmpty())
        parts << u"press "_s + labels.join(u", then "_s);
    const QString question = parts.join(u" and "_s);
    return question.first(1).toUpper() + question.sliced(1) + u'?';
}

QString PendingInvocation::question(const QList<PendingInvocation> &calls)
{
    return calls.size() == 1 ? calls.constFirst().asked : questionOfForm(calls);
}

QString PendingInvocation::cardDetail(const QList<PendingInvocation> &calls)
{
    if (!isStep(calls.constFirst().tool))
        return calls.constFirst().cardDetail();
    QStringList lines = calls.constFirst().filledBefore;
    for (const PendingInvocation &call : calls)
        lines << stepOf(call);
    return (lines << "Window: "_L1 + calls.constFirst().place).join(u'\n');
}
