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

static bool isStep(const PendingInvocation &call);

/// The brain writes a mark where the file has a key, and the key stays.
static QString withoutMarks(QString text)
{
    for (QString mark; !(mark = SecretText::firstMark(text)).isEmpty();)
        text.replace(mark, "[unchanged]"_L1);
    return text;
}

/// The argument that says most of the call stands first, without a label.
static QString leadOf(const QString &tool)
{
    const BrainTool *record = BrainTools::find(tool);
    for (const QStringView name : {u"command", u"task", u"message"}) {
        if (record && std::ranges::any_of(record->parameters, [name](const auto &each) { return each.name == name; }))
            return name.toString();
    }
    return {};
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
    if (target.details)
        return OutsideText::spelledOut(*target.details);
    if (isStep(*this))
        return cardDetail({*this});
    QJsonObject args = Json::parse(argsJSON.toUtf8()).toObject();
    args.remove("__bh_recovered"_L1);
    if (BrainTools::atPath(tool) == AtPath::Writes) {
        const QString manner = args.value("append"_L1).toBool() ? u" (added at its end)"_s : QString();
        const QString content = withoutMarks(args["content"_L1].toString());
        return OutsideText::spelledOut(onOneLine(target.place) + manner
                                       + (content.isEmpty() ? content : u'\n' + content));
    }

    QStringList lines;
    if (const QString lead = leadOf(tool); args.value(lead).isString())
        lines << onOneLine(args.take(lead).toString().trimmed());
    const bool looks = BrainTools::atPath(tool) == AtPath::Looks;
    if (!target.place.isEmpty() && (!looks || args.contains("path"_L1)))
        args[looks ? "path"_L1 : "cwd"_L1] = target.place;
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

constexpr qsizetype longestName = 48;

/// Long names keep their end: it tells "plan.txt" from "plan.txt.sh".
static QString named(const QString &thing)
{
    const QString name = onOneLine(thing.trimmed());
    return Text::isLongerThan(name, longestName)
        ? Text::first(name, longestName / 2) + u'…' + Text::last(name, longestName / 2 - 1)
        : name;
}

/// A page by its host, a file or folder by its name.
static QString openedThing(const QString &target)
{
    if (target.startsWith(u'/') || target.startsWith(u'~'))
        return named(QFileInfo(QDir::cleanPath(target)).fileName());
    const QUrl page(MacAppLauncher::normalizeURLString(target).value_or(target));
    return named(page.scheme().startsWith("http"_L1) && !page.host().isEmpty() ? page.host(QUrl::FullyEncoded)
                                                                               : target);
}

static QString questionOfForm(const QList<PendingInvocation> &steps);

QString PendingInvocation::question() const
{
    const QJsonObject args = Json::parse(argsJSON.toUtf8()).toObject();
    const BrainTool *record = BrainTools::find(tool);
    if (!target.question.isEmpty())
        return target.question;
    if (isStep(*this))
        return questionOfForm({*this});
    if (BrainTools::atPath(tool) == AtPath::Writes) {
        const bool isThere = QFileInfo(target.place).isFile();
        return (!isThere                         ? u"Write %1?"_s
                    : args["append"_L1].toBool() ? u"Add to %1?"_s
                                                 : u"Replace %1?"_s)
            .arg(named(QFileInfo(target.place).fileName()));
    }
    if (ToolApprovalPolicy::actsAs(tool, args) == "open_path"_L1)
        return u"Open %1?"_s.arg(openedThing(firstText(args, {"target"_L1, "url"_L1, "path"_L1, "name"_L1})));
    if (!record)
        return u"Run %1?"_s.arg(tool);
    const auto &[argument, text] = record->question;
    const QString thing = onOneLine(args[argument].toString().trimmed());
    // Who only hears a part of a command, and says yes, would agree to what the rest does.
    const bool isTold = target.needsClick || !Text::isLongerThan(thing, longestName);
    if (!text.isEmpty() && !thing.isEmpty() && isTold)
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

static bool isStep(const PendingInvocation &call)
{
    return BrainTools::inWindow(call.tool) != BrainTool::InWindow::Nothing;
}

bool PendingInvocation::isField() const
{
    return BrainTools::inWindow(tool) == BrainTool::InWindow::Fills;
}

bool PendingInvocation::goesOnFrom(const PendingInvocation &before) const
{
    return isStep(*this) && isStep(before) && target.place == before.target.place
        && target.identity.section(u'\n', 0, 0) == before.target.identity.section(u'\n', 0, 0);
}

static QString argumentOf(const PendingInvocation &call, QLatin1StringView name)
{
    return onOneLine(textOf(Json::parse(call.argsJSON.toUtf8()).toObject().value(name)));
}

/// An editor's text has no title. The brain calls it by its first words, which would seem to be all that is replaced.
static QString fieldOf(const PendingInvocation &call)
{
    const auto &field = call.target.control;
    const bool isNameless =
        field && field->node.role == "AXTextArea"_L1 && (field->node.title + field->node.description).isEmpty();
    if (isNameless)
        return u"the text"_s;
    const QString label = argumentOf(call, "field"_L1);
    return label.endsWith(u':') ? label.chopped(1) : label;
}

static bool isPassage(const PendingInvocation &call)
{
    const QVariant old = Json::parse(call.argsJSON.toUtf8()).toObject()["old"_L1].toVariant();
    return call.isField() && !old.toString().trimmed().isEmpty();
}

/// Words that are replaced in a text: "replace “Wednesday” by “Thursday”".
static QString replacementIn(const PendingInvocation &call, QString (*form)(const QString &))
{
    const QString old = form(argumentOf(call, "old"_L1)), value = form(argumentOf(call, "value"_L1));
    return value.isEmpty() ? u"delete “%1”"_s.arg(old) : u"replace “%1” by “%2”"_s.arg(old, value);
}

static QString capitalized(const QString &text)
{
    return text.first(1).toUpper() + text.sliced(1);
}

static QString stepOf(const PendingInvocation &call)
{
    if (isPassage(call))
        return capitalized(replacementIn(call, +[](const QString &text) { return text; }));
    if (call.isField())
        return fieldOf(call) + ": "_L1 + argumentOf(call, "value"_L1);
    const QString at =
        call.target.at ? u" (at %1, %2)"_s.arg(call.target.at->address, call.target.at->sheet) : QString();
    return "Press: "_L1 + argumentOf(call, "label"_L1) + at;
}

bool PendingInvocation::isCoveredBy(const QList<PendingInvocation> &filledIn) const
{
    return isField() && !target.holdsUsersText && !filledIn.isEmpty() && goesOnFrom(filledIn.constLast());
}

void PendingInvocation::showBefore(const QList<PendingInvocation> &filledIn)
{
    filledBefore.clear();
    for (auto field = filledIn.cbegin(); field != filledIn.cend(); ++field) {
        const bool isCell = field->target.control && field->target.control->node.role == "AXCell"_L1; // may have moved
        const bool isFilledAnew = std::any_of(field + 1, filledIn.cend(), [field](const PendingInvocation &later) {
            return later.target.identity == field->target.identity;
        });
        if (goesOnFrom(*field) && !isCell && !isFilledAnew
            && !field->target.holdsUsersText) // that had a card of its own
            filledBefore << stepOf(*field);
    }
}

static QString questionOfForm(const QList<PendingInvocation> &steps)
{
    QStringList fields, passages, labels, parts;
    for (const PendingInvocation &step : steps) {
        if (isPassage(step))
            passages << replacementIn(step, named);
        else if (step.isField())
            fields << fieldOf(step);
        else
            labels << u"“%1”"_s.arg(named(argumentOf(step, "label"_L1)));
    }
    if (!fields.isEmpty())
        parts << (fields.size() == 1 ? u"fill in “%1”"_s.arg(named(fields.constFirst()))
                                     : u"fill in %1 fields"_s.arg(fields.size()));
    if (!passages.isEmpty())
        parts << (passages.size() == 1 ? passages.constFirst() : u"change words in %1 places"_s.arg(passages.size()));
    if (!labels.isEmpty())
        parts << u"press "_s + labels.join(u", then "_s);
    return capitalized(parts.join(u" and "_s)) + u'?';
}

QString PendingInvocation::question(const QList<PendingInvocation> &calls)
{
    return calls.size() == 1 ? calls.constFirst().target.question : questionOfForm(calls);
}

QString PendingInvocation::cardDetail(const QList<PendingInvocation> &calls)
{
    if (!isStep(calls.constFirst()))
        return calls.constFirst().cardDetail();
    QStringList lines = calls.constFirst().filledBefore;
    for (const PendingInvocation &call : calls)
        lines << stepOf(call);
    lines << "Window: "_L1 + calls.constFirst().target.place;
    if (const QString &message = calls.constLast().target.message; !message.isEmpty())
        lines << "Dialog: "_L1 + onOneLine(message);
    return lines.join(u'\n');
}
