/*
 * Puts tracks into words: a block for the prompt, short sentences to be spoken, and result blocks
 * that instruct the model what to say. Only contextBlock reads the registry, under its lock; the
 * others are static and work from the track they are given. Spoken project names go through
 * friendlyProject, and codes appear only in text meant for the model.
 */
#include "Sessions/Tracks/SessionTrackRegistry.h"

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
        // Copies the tracks so that sorting and formatting don't hold up other threads.
        const std::lock_guard lock(m_lock);
        tracks = m_tracks.values();
    }
    tracks.removeIf([](const Track &track) { return track.kind == Kind::Discovered; }); // the prompt has their cards
    if (tracks.isEmpty())
        return {};
    // The time is negated to put the latest update first, so the cut below drops the oldest
    // tracks.
    tracks = SessionOrder::sortedBy(tracks, [](const Track &track) { return -track.updatedAt.toMSecsSinceEpoch(); });

    QStringList lines{u"- Tracked sessions (codes are for tool arguments, never for speech):"_s};
    for (const Track &track : tracks.mid(0, tracksInPrompt)) {
        // For example "  - BH-00A1 codex · lantern (running)", followed by a colon and the goal if
        // there is one.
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

QString SessionTrackRegistry::sentLine(const Track &track, const QString &channel)
{
    return u"Sent that to %1 on %2."_s.arg(channel, friendlyProject(track.label));
}

QString SessionTrackRegistry::narrateDelegation(const Track &track, const QString &channel, const QString &lastWord,
                                                const QString &body)
{
    // The last word is joined on outside arg, so a percent sign in it can't be taken for a
    // placeholder. The nine arguments are filled in at one pass, so a "%1" within the body stays
    // as it is. The numbers follow the order of the arguments, not their place in the text.
    return "DELEGATION_COMPLETE\nHOST_SPEAK_FINAL: "_L1 + lastWord
        + u"\nSPEAK_NOW: If the user asked for more, do that first. Then one SPEAK for all: what he asked to know, else that "
          "this was sent. Do not say \"I'll report back\" or restate the handoff.\n\n"
          "TRACK %3\nkind=%4 status=%5 source=%6\ntask=%7\nlinked=%8\nspoken_project=%2\nspoken_channel=%1\n\n"
          "Result:\n%9"_s.arg(channel, friendlyProject(track.label), track.code(), Cases::rawValue(track.kind),
                              Cases::label(track.status()), track.source, Text::first(WorkOrder::goalOf(track.task), 160),
                              track.linkedSessionId.value_or(u"none"_s), body);
}

QString SessionTrackRegistry::narrateFailure(const std::optional<Track> &track, const QString &channel,
                                             const QString &body)
{
    // Without a track the code reads "none" and the channel also stands in for the project.
    return u"DELEGATION_FAILED %1\nSPEAK_NOW (mandatory): Tell the user the handoff to %2 on %3 failed. Do NOT speak "
           "track codes or claim success. Say why, as the result tells, and offer to retry then.\nTRACK %1\nResult:\n%4"_s
               .arg(track ? track->code() : u"none"_s, channel, track ? friendlyProject(track->label) : channel, body);
}
