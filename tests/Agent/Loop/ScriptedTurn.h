#pragma once

#include "Agent/Loop/RivuderoToolLoop.h"

#include "BackgroundWork.h"
#include "Voice/Brains/TestBrains.h"

/// A turn with a brain that follows a script, and a host that only notes what it is asked.
struct ScriptedTurn : TestBrains
{
    using Host = RivuderoToolLoop::Host;
    struct Call
    {
        const char *name;
        QString arguments = QStringLiteral("{}");
    };

    RivuderoToolLoop::Request request{.userText = QStringLiteral("## USER\nhello"), .origin = ChatTurnOrigin::LocalTyping};
    std::stop_source stop;
    QString hostAnswer = QStringLiteral("OK: done");
    OrderResult hostResult{{.action = QStringLiteral("it"), .detail = QStringLiteral("done")}}; ///< of actions and orders
    Result<PreparedOrder, OrderResult> order = PreparedOrder{.addressee = QStringLiteral("Codex in lantern"),
                                                             .text = QStringLiteral("go")};
    QStringList hostCalls; ///< such as "openApp(Files)"
    QStringList statuses;
    QString streamed;

    ScriptedTurn()
    {
        const auto answering = [this](const char *name, const auto &answer) {
            return [this, name, &answer](const auto &...arguments) {
                hostCalls << QLatin1String(name) + u'(' + QStringList{shown(arguments)...}.join(u',') + u')';
                return ready(answer);
            };
        };
        const auto noting = [&](const char *name) { return answering(name, hostAnswer); };
        const auto acting = [&](const char *name) { return answering(name, hostResult.action); };
        request.host = {.notchContext = [] { return ready(QStringLiteral("two sessions")); },
                        .turnContext = [] { return ready(QStringLiteral("two sessions")); },
                        .sessionUpdates = noting("sessionUpdates"),
                        .sessionHistory = noting("sessionHistory"),
                        .dayRecap = noting("dayRecap"),
                        .prepareOrder = answering("prepareOrder", order),
                        .sendOrder = [this](const PreparedOrder &) { return ready(hostResult); },
                        .dispatchTask = answering("dispatchTask", hostResult),
                        .sidecarTool = acting("sidecarTool"),
                        .desktopOverview = acting("desktopOverview"),
                        .createFolder = acting("createFolder"),
                        .listOpenWindows = noting("listOpenWindows"),
                        .openApp = acting("openApp"),
                        .revealInFinder = acting("revealInFinder"),
                        .openTerminal = acting("openTerminal"),
                        .arrangeTerminals = acting("arrangeTerminals"),
                        .organizeSessions = acting("organizeSessions"),
                        .configureZuveZurez =
                            [this, note = noting("configure")](const auto &...texts) {
                                note(texts...);
                                return hostResult.action;
                            },
                        .onStatus = [this](const QString &status) { statuses << status; },
                        .sessionWorkspace = [this] { return inHome("project"); }};
    }
    ~ScriptedTurn() override { finishBackgroundWork(QObject()); }

    static QByteArray event(const QJsonObject &delta)
    {
        return R"(data: {"choices":[{"delta":)" + Json::text(delta) + "}]}\n\n";
    }
    static QByteArray piece(const QString &text) { return event({{QStringLiteral("content"), text}}); }
    static TestAnswer says(const QString &text) { return {.pieces = {piece(text) + "data: [DONE]\n\n"}}; }
    static TestAnswer calls(const QList<Call> &calls)
    {
        using namespace Qt::StringLiterals;
        QJsonArray list;
        for (const auto &[name, arguments] : calls) {
            list << QJsonObject{{"id"_L1, u"c%1"_s.arg(list.size())},
                                {"function"_L1, QJsonObject{{"name"_L1, QLatin1String(name)}, {"arguments"_L1, arguments}}}};
        }
        return {.pieces = {event({{"tool_calls"_L1, list}}) + "data: [DONE]\n\n"}};
    }

    RivuderoToolLoop::TurnScope scope()
    {
        return {OrchestratorBrainScope::Snapshot::fromSettings(), stop.get_token(),
                [this](const QString &text) { streamed += text; }};
    }
    QString run(const QList<TestAnswer> &script)
    {
        serve(LLMProvider::Local, script);
        return wait(RivuderoToolLoop::run(request, scope())).shown();
    }

    static QString saidAndShown(const TurnAnswer &answer) { return answer.spoken + QLatin1Char('\n') + answer.shown(); }

    /// The body of the last request.
    QJsonObject sent() const { return Json::parse(server->requests().last().body).toObject(); }
    QStringList sentTexts(QStringView role) const
    {
        QStringList texts;
        for (const QJsonValue &message : sent().value(u"messages").toArray()) {
            if (message[u"role"].toString() == role)
                texts << message[u"content"].toString();
        }
        return texts;
    }

    template<typename T>
    static QCoro::Task<T> ready(T answer)
    {
        co_return answer;
    }

private:
    static QString shown(const QString &text) { return text; }
    static QString shown(int number) { return QString::number(number); }
    static QString shown(const QJsonObject &object) { return QString::fromUtf8(Json::text(object)); }
    template<typename T>
    static QString shown(const std::optional<T> &value)
    {
        return value ? shown(*value) : QStringLiteral("-");
    }
};
