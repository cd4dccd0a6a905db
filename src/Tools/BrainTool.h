#pragma once

#include <QJsonObject>
#include <QList>
#include <QSet>
#include <QStringView>

#include <optional>

/// A tool that a language model can call: all that is known of it but its code, which `Agent/Tools` has. Whoever needs a
/// list of tools makes it from these records.
struct BrainTool
{
    struct Parameter
    {
        enum Type { String, Integer, Boolean };
        enum Need { Optional, Required };

        QStringView name;
        Type type = String;
        QStringView description = {};
        Need need = Optional;
        QStringView choices = {}; ///< with blanks between them
    };

    /// What the realtime model is told. It has no tool without this.
    struct Realtime
    {
        QStringView description;
        QList<Parameter> parameters = {};
        QStringView busyLine = {}; ///< shown while it runs
    };

    /// Asks whether it may run, with an argument in the place of "%1".
    struct Question
    {
        QStringView argument, text;
    };

    /// Whether the user is asked before it runs. What depends on its arguments is in `ToolApprovalPolicy`.
    enum class Asks {
        Never, ///< it only reads, or is harmless
        IfStrict,
        Usually,
        Always, ///< also if the user has switched the questions off
    };

    /// What it does with the file or folder that its "path" names.
    enum class AtPath { Nothing, Looks, Writes };

    /// What it does to a control of another program's window.
    enum class InWindow { Nothing, Fills, Presses };

    /// The requests that have it.
    enum class Offer { Always, ForArranging, ForWriting, ForPlanning, ByConnector };

    /// What a request speaks of that needs it. A brain with little room is offered only such tools.
    enum Topic {
        Sessions = 0x1,
        Files = 0x2,
        Programs = 0x4,
        Notes = 0x8,
        Mail = 0x10,
        Calendar = 0x20,
        Reminders = 0x40,
        Screen = 0x80,
        Windows = 0x100,
        Everyday = 0x200, ///< any request may need it
        InSight = 0x400, ///< what the user sees, and may only mean by "this"
    };
    Q_DECLARE_FLAGS(Topics, Topic)

    QStringView name;
    QList<QStringView> otherNames = {}; ///< that brains call it by
    QStringView phrase; ///< how the user is told what it does: "Write a file"
    Question question = {}; ///< without it, or without the argument, the phrase asks
    QStringView description; ///< with the parameters all that a brain learns, ranges and defaults included
    QList<Parameter> parameters = {};
    std::optional<Realtime> realtime = {};

    bool onlyReads = false; ///< unless its result names something that it has made
    AtPath atPath = AtPath::Nothing;
    bool usesFiles = false; ///< that the call before may only make; so does any tool with a "cwd"
    InWindow inWindow = InWindow::Nothing;
    bool readsOthersText = false; ///< its answer may hold anybody's words, and these may ask for changes
    bool outlastsTurn = false; ///< a call ends the turn, so no brain is offered it there
    Asks asks = Asks::Usually;
    bool isForRemoteTurns = false; ///< a turn from a messaging channel may call it
    Offer offer = Offer::Always;
    bool isLight = false; ///< the on-device model copes with it
    Topics topics = {};
    int rank = 9; ///< among those of its topics: the first ones are offered first
};
Q_DECLARE_OPERATORS_FOR_FLAGS(BrainTool::Topics)

namespace BrainTools {

/// In the order in which brains get them.
const QList<BrainTool> &all();
/// Also by one of its other names. Letter case counts.
const BrainTool *find(QStringView name);
/// What they do, in the user's words.
QStringList phrases(const QStringList &names);
BrainTool::AtPath atPath(QStringView name);
BrainTool::InWindow inWindow(QStringView name);
QSet<QString> offered(BrainTool::Offer offer);

/// The JSON schema of its arguments.
QJsonObject schema(const QList<BrainTool::Parameter> &parameters);

} // namespace BrainTools
