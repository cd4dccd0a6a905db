#include "Sessions/Tracks/SessionTrackRegistry.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Sessions/Questions/SessionVoiceControl.h"
#include "Sessions/SessionOrder.h"
#include "Sessions/WorkOrder.h"

using namespace Qt::StringLiterals;
using SessionVoiceControl::friendlyProject;
using Track = SessionTrackRegistry::Track;

constexpr qsizetype tracksInPrompt = 12;

QString SessionTrackRegistry::contextBlock() const
{
    QList<Track> tracks;
    {
        const std::lock_guard lock(m_lock);
        tracks = m_tracks.values();
    }
    tracks.removeIf([](const Track &track) { return track.kind == Kind::Discovered; }); // the prompt has their cards
    if (tracks.isEmpty())
        return {};
    tracks = SessionOrder::sortedBy(tracks, [](const Track &track) { return -track.updatedAt.toMSecsSinceEpoch(); });

    QStringList lines{u"- Tracked sessions (codes are for tool arguments, never for speech):"_s};
    for (const Track &track : tracks.mid(0, tracksInPrompt)) {
        QString line = u"  - %1 %2 · %3 (%4)"_s.arg(track.code(), track.source, Text::clippedLine(track.label, 60),
                                                    Cases::label(track.status()));
        if (const QString task = Text::clippedLine(WorkOrder::goalOf(track.task), 100); !task.isEmpty())
            line += ": "_L1 + task;
        lines << line;
    }
    return lines.join(u'\n');
}

QString SessionTrackRegistry::speakLine(const Track &track, const QString &verb)
{
    return u"%1 %2 (%3)"_s.arg(verb, friendlyProject(track.label), Cases::label(track.status()));
}

QString SessionTrackRegistry::narrateDelegation(const Track &track, const QString &channel, const QString &body,
                                                const QString &remark)
{
    return u"DELEGATION_COMPLETE\nHOST_SPEAK_FINAL: Sent that to %1 on %2."_s.arg(channel, friendlyProject(track.label))
        + remark
        + u"\nSPEAK_NOW (host will speak once — model must NOT invent a second confirm): Do not add another SPEAK. "
          "Do not say \"I'll report back\" or restate the handoff. If the user asked for more, do that now.\n\n"
          "TRACK %3\nkind=%4 status=%5 source=%6\ntask=%7\nlinked=%8\nspoken_project=%2\nspoken_channel=%1\n\n"
          "Result:\n%9"_s.arg(channel, friendlyProject(track.label), track.code(), Cases::rawValue(track.kind),
                              Cases::label(track.status()), track.source, Text::first(track.task, 160),
                              track.linkedSessionId.value_or(u"none"_s), body);
}

QString SessionTrackRegistry::narrateFailure(const std::optional<Track> &track, const QString &channel,
                                             const QString &body)
{
    return u"DELEGATION_FAILED %1\nSPEAK_NOW (mandatory): Tell the user the handoff to %2 on %3 failed. Do NOT speak "
           "track codes or claim success. Say why, as the result tells, and offer to retry then.\nTRACK %1\nResult:\n%4"_s
               .arg(track ? track->code() : u"none"_s, channel, track ? friendlyProject(track->label) : channel, body);
}

std::optional<QString> SessionTrackRegistry::hostFinalSpeakReply(const QString &toolBody)
{
    static const Expression finalLine(uR"((?im)^HOST_SPEAK_FINAL:(.*)$)");
    static const Expression channel(uR"((?m)^spoken_channel=(.+)$)");
    static const Expression project(uR"((?m)^spoken_project=(.+)$)");
    static const Expression failure(uR"((?m)^DELEGATION_FAILED)");
    // A failure quotes the query, which may hold anything.
    if (!Text::containsAny(toolBody, {u"DELEGATION_COMPLETE", u"HOST_SPEAK_FINAL"}) || toolBody.contains(failure))
        return std::nullopt;

    QString sentence = finalLine->match(toolBody).captured(1).trimmed();
    if (sentence.isEmpty()) {
        const auto to = channel->match(toolBody), on = project->match(toolBody);
        if (!to.hasMatch() || !on.hasMatch())
            return std::nullopt;
        sentence = u"Sent that to %1 on %2."_s.arg(to.captured(1).trimmed(), on.captured(1).trimmed());
    }
    return sentence;
}
