/*
 * Builds the launch check's recipe from the user's choices: the surface picks the editor or the
 * terminal app, and the provider picks a shell line that prints "pong" or says that the tool did
 * not answer.
 */
#include "App/Onboarding/OnboardingSpawnRecipe.h"

using namespace Qt::StringLiterals;

/// The tool's own messages are hidden, so a line of its own says if the tool is missing or signed out.
static QString commandFor(const QString &provider)
{
    const QString otherwise = u" || echo \"%1 did not answer\""_s.arg(provider);
    // Both output streams are hidden, so the reply travels through a temporary file. `rm` follows
    // a semicolon, so the file goes whether the tool answered or the fallback line was printed.
    if (provider == "codex"_L1)
        return uR"sh(out=$(mktemp) && codex exec --ignore-user-config --skip-git-repo-check -o "$out" )sh"
               uR"sh("Reply with exactly pong" >/dev/null 2>&1 && cat "$out")sh"_s
            + otherwise + uR"sh(; rm -f "$out")sh"_s;
    if (provider == "claude"_L1 || provider == "grok"_L1)
        return provider + uR"( -p "Reply with exactly pong" 2>/dev/null)"_s + otherwise;
    return u"echo pong"_s; // a provider without a tool
}

OnboardingSpawnRecipe OnboardingSpawnRecipe::make(CodingSurfaceKind surface, const QString &ide, const QString &tui,
                                                  const QString &provider, const QList<OnboardingNeighbor> &detected)
{
    using enum OnboardingNeighbor::Kind;
    const bool isIDE = surface == CodingSurfaceKind::Ide;
    const QString host = CodingSurfacePolicy::resolveAppId(isIDE ? ide : tui, detected, isIDE ? Ide : Tui);
    const QList<OnboardingNeighbor> &known = OnboardingNeighbor::coding();
    // The resolved id may have no row in the known list; the usual app's name then stands in.
    const auto row = std::ranges::find(known, host, &OnboardingNeighbor::id);
    const QString usualName = isIDE ? u"Cursor"_s : u"Ghostty"_s;
    return {row == known.end() ? usualName : row->name, commandFor(provider), isIDE};
}
