#include "Agent/Digest/DigestWalkthroughCommands.h"

#include "Agent/Digest/DigestPhrases.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"
#include "Settings/SpeechLexicon.h"

#include <span>

using enum DigestWalkthroughCommand;

static bool matches(const QString &text, std::span<const QStringView> phrases)
{
    const QString padded = u' ' + text + u' ';
    return std::ranges::any_of(phrases, [&](QStringView phrase) {
        return text.contains(phrase)
            && (!Text::isLongerThan(text, phrase.size() + 12) || padded.contains(u' ' + phrase.toString() + u' '));
    });
}

std::optional<DigestWalkthroughCommand> DigestWalkthroughCommands::parse(const QString &utterance)
{
    static constexpr struct
    {
        DigestWalkthroughCommand command;
        std::span<const QStringView> phrases;
    } commands[] = {
        {ReadFull, DigestPhrases::readFull},       {ShowFull, DigestPhrases::showFull},
        {SkipSummary, DigestPhrases::skipSummary}, {Walkthrough, DigestPhrases::walkthrough},
        {KeyPoints, DigestPhrases::keyPoints},     {Summarize, DigestPhrases::summarize},
    };
    const QString text = SpeechLexicon::applyAliasesPreservingStructure(utterance).trimmed().toLower();
    if (looksLikeUnderlayContentDeictic(text))
        return {};
    for (const auto &[command, phrases] : commands) {
        if (matches(text, phrases))
            return command;
    }
    return {};
}

bool DigestWalkthroughCommands::looksLikeUnderlayContentDeictic(const QString &text)
{
    static const Expression shortDomain(uR"((?<![\p{L}\p{N}])x\.com)"); // but not "dropbox.com"
    const QString lower = text.toLower();
    return Text::containsAny(lower, DigestPhrases::deictic) || lower.contains(shortDomain);
}
