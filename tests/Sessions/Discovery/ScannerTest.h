#pragma once

#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestScan.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Tool = MadeUpSession::Tool;
using Doing = MadeUpSession::Doing;
using Status = SessionAgentStatus;

/// Made-up sessions of one tool, and made-up processes of it.
template<Tool tool>
struct ScannerTest : testing::Test, TestScan
{
    GeneratedHome generated{home};
    const QString project = generated.addProject(u"seed.list v-2"_s, u"beans"_s);

    MadeUpSession session(const QString &id, std::chrono::milliseconds age = {}, Doing doing = Doing::Resting) const
    {
        return {.tool = tool, .id = id, .folder = project, .lastActive = ago(age), .doing = doing};
    }

    FakeProcesses::Process &run(int pid, std::chrono::milliseconds age = 1h)
    {
        return processes.running[pid] = {generated.executable(tool), {}, project, {.startTicks = 77, .startedAt = ago(age)}};
    }

    /// The cards' ids, sorted, each with its process: "claude:a@10 claude:b".
    static QString ids(const QList<AgentSession> &cards)
    {
        QStringList ids;
        for (const AgentSession &card : cards)
            ids << card.id + (card.cliPid ? u"@%1"_s.arg(*card.cliPid) : QString());
        ids.sort();
        return ids.join(u' ');
    }

    /// The messages, with "> " before the user's and "? " before those that wait for an answer.
    static QString chat(const QList<SessionChatMessage> &messages)
    {
        QStringList lines;
        for (const SessionChatMessage &message : messages)
            lines << (message.isUser ? u"> "_s : message.pendingBlockingTool ? u"? "_s : QString()) + message.text;
        return lines.join(u'|');
    }

    static AgentSession withId(const QList<AgentSession> &cards, const QString &id)
    {
        const auto card = std::ranges::find(cards, id, &AgentSession::id);
        EXPECT_NE(card, cards.end()) << id.toStdString();
        return card == cards.end() ? AgentSession() : *card;
    }

    /// Puts a long line of three-byte characters, NUL bytes and wrong ones before a transcript, and half a line after.
    void damage(const QString &path, int shift) const
    {
        const QByteArray content = Files::firstBytes(path, 1 << 20);
        GeneratedHome::write(path, QByteArray("€").repeated(100'000) + QByteArray(shift, 'x') + "\n{\0\0\xff\n"_ba + content
                                 + "{\"role\":\"user\",\"content\":\"\xe2\x82", ago(0s));
    }
};
