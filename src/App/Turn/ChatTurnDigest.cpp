/*
 * Answers the commands about the last long answer: summarize it, show it in full, or skip the next
 * digest. `answerByShortcut` calls in here only when the command fits, with the digest already
 * built. What is returned goes straight back through `find`, so a full text shown here is not
 * digested again.
 */
#include "App/Turn/ChatTurn.h"

#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/TurnMemory.h"
#include "Platform/Background.h"
#include "Platform/Text.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/SpeechSanitizer.h"
#include "Voice/Talk/PhraseTelemetry.h"

using namespace Qt::StringLiterals;
using enum DigestWalkthroughCommand;

// The repair has to come first, or the old name could still be read.
static QString personaName()
{
    VessaPersonality::repairLegacyVessaIdentityIfNeeded();
    return VessaPersonality::currentName();
}

static QLatin1StringView caseName(DigestWalkthroughCommand command)
{
    // Indexed by the value of the enum, so the order must match its declaration, and a new command
    // needs its name here.
    constexpr QLatin1StringView names[] = {"summarize"_L1, "walkthrough"_L1, "keyPoints"_L1,
                                           "readFull"_L1,  "showFull"_L1,    "skipSummary"_L1};
    return names[size_t(command)];
}

static QString digestSpokenLine(const OutputDigest &digest, DigestWalkthroughCommand command)
{
    // `mid` copes with fewer than three points. "A" and "B" give "Key points: A. B. Say expand for
    // full details."; with none the walkthrough is spoken instead.
    const QString points = digest.summary.mid(0, 3).join(". "_L1);
    return command == KeyPoints && !points.isEmpty() ? u"Key points: %1. Say expand for full details."_s.arg(points)
                                                     : digest.spokenWalkthrough();
}

QCoro::Task<ChatTurn::Answer> ChatTurn::handleDigestWalkthroughCommand(DigestWalkthroughCommand command,
                                                                       OutputDigest digest)
{
    PhraseTelemetry::log({.recognized = m_app.talk()->lastSaidDebug(),
                          .normalized = m_app.talk()->lastTranscript(),
                          .command = "digest_"_L1 + caseName(command),
                          .source = m_request.turn.fromVoice ? u"voice"_s : u"text"_s});
    if (command == SkipSummary) {
        // `begin` has already read the flag for this turn, so it waits for the next.
        m_memory.skipDigestOnce = true;
        co_return {u"Next long reply will **skip auto-digest** once. Say “summarize this” anytime after."_s,
                   u"OK — next answer full size."_s};
    }
    if (command == ReadFull || command == ShowFull)
        co_return co_await showFullAnswer();
    note(personaName(), u"Walkthrough digest"_s);
    // For typed text the empty line takes the progress text away.
    showStatus(m_request.turn.fromVoice ? u"Digest ready — say expand for full"_s : QString());
    co_return {digest.displayMarkdown(), digestSpokenLine(digest, command)};
}

QCoro::Task<ChatTurn::Answer> ChatTurn::showFullAnswer()
{
    const QString full = m_app.chat()->lastFullAssistantOutput().trimmed();
    auto [spoken, length] = co_await Background::ResultOf(
        [full] { return std::pair(SpeechSanitizer::sanitizeForSpeech({full}), Text::count(full)); });
    if (isStopped())
        co_return {};
    note(personaName(), u"Full details (%1 chars)"_s.arg(length));
    if (m_request.turn.fromVoice)
        spoken.prepend("Here's the full write-up on screen. "_L1);
    // The cut comes after the preface is added: its 36 characters count too, which leaves a voice
    // turn at most 244 of the answer.
    co_return {.display = full, .spoken = Text::first(spoken, 280), .isShownWhole = true};
}
