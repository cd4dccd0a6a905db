/*
 * Turns a follow-up into a command by holding it against a table of phrase forms, row by row. The
 * first form that takes the words decides, and words that no form takes give no command.
 */
#include "Agent/Digest/DigestWalkthroughCommands.h"

using enum DigestWalkthroughCommand;

std::optional<DigestWalkthroughCommand> DigestWalkthroughCommands::parse(const Utterance &said)
{
    // A command may have several rows. Bare "expand" is in the first one and means ReadFull, while
    // "expand this" needs an object and means ShowFull.
    static const struct
    {
        DigestWalkthroughCommand command;
        Phrase form;
    } commands[] = {
        {ReadFull, u"([(show|read|give|tell) [me]] [the|all] full detail[s] [again|now]|expand)"},
        {ShowFull, u"expand (it|this|that|{last-answer})"},
        {ShowFull, u"[(show|read|give) [me]] [the] (full|entire|whole) (answer|reply) [again|now]"},
        {SkipSummary, u"(skip|no|without) [the|a] summary [this time|next time]"},
        {SkipSummary, u"(don't|dont|do not) summari(z|s)e [it|this|that|{last-answer}|the next (answer|one)]"},
        {Walkthrough, u"(walk [me] through [it|this|that|{last-answer}]|walk-through) [again|now]"},
        {KeyPoints,
         u"[(show|read|give|tell) [me]|{whats}|what are] [just|only] [the|your] key points [of {last-answer}] [again|now]"},
        {Summarize, u"(summari(z|s)e|digest) (it|this|that|{last-answer}) [again|now]"},
        {Summarize, u"[give me] [a|the] [quick|short] summary [of (it|this|that|{last-answer})]"},
        {Summarize, u"[give me] [a|the] short version [of (it|this|that|{last-answer})]"},
    };
    // Rows are tried from the top, so a form that overlaps with another must stand before it to
    // win.
    for (const auto &[command, form] : commands) {
        if (said.takenBy(form))
            return command;
    }
    return std::nullopt;
}
