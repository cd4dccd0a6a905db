#include "App/Onboarding/OnboardingNeighbor.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using enum OnboardingNeighbor::Kind;

const QList<OnboardingNeighbor> &OnboardingNeighbor::dictation()
{
    static const QList<OnboardingNeighbor> table{
        {u"dorvel"_s,
         u"Dorvel"_s,
         Dictation,
         {u"dorvel"_s},
         true,
         {u"Right Alt"_s, u"Right Super"_s},
         {u"Open Dorvel → Settings → Hotkeys and clear Right Alt / Right Super."_s,
          u"Or remove Dorvel from the programs that start at login."_s}},
        {u"wispr"_s,
         u"Wispr Flow"_s,
         Dictation,
         {u"wispr"_s, u"wisprflow"_s},
         true,
         {u"Scroll Lock"_s, u"Right Super"_s},
         {u"Open Wispr Flow → Settings and change the hold shortcut."_s,
          u"Or quit Wispr on login so Brillhaven can own Talk."_s}},
        {u"fluid"_s,
         u"Fluid Voice"_s,
         Dictation,
         {u"fluidvoice"_s, u"fluid-voice"_s, u"fluid voice"_s},
         true,
         {u"Right Alt"_s},
         {u"Open Fluid Voice → Settings and change Press-to-Type off Right Alt."_s}},
        {u"superwhisper"_s,
         u"Superwhisper"_s,
         Dictation,
         {u"superwhisper"_s},
         true,
         {u"Right Alt"_s},
         {u"Open Superwhisper → Settings and change the hold key."_s}},
    };
    return table;
}

const QList<OnboardingNeighbor> &OnboardingNeighbor::coding()
{
    static const QList<OnboardingNeighbor> table{
        {u"cursor"_s, u"Cursor"_s, Ide, {u"cursor"_s, u"todesktop.230313mzl4w4u92"_s}},
        {u"vscode"_s, u"VS Code"_s, Ide, {u"visual studio code"_s, u"com.microsoft.vscode"_s}},
        {u"zed"_s, u"Zed"_s, Ide, {u"zed"_s, u"dev.zed.zed"_s}},
        {u"ghostty"_s, u"Ghostty"_s, Tui, {u"ghostty"_s, u"com.mitchellh.ghostty"_s}},
        {u"warp"_s, u"Warp"_s, Tui, {u"warp"_s, u"dev.warp.warp-stable"_s}},
        {u"terminal"_s, u"Terminal"_s, Tui, {u"terminal"_s, u"com.apple.terminal"_s}},
        {u"kitty"_s, u"Kitty"_s, Tui, {u"kitty"_s, u"net.kovidgoyal.kitty"_s}},
        {u"alacritty"_s, u"Alacritty"_s, Tui, {u"alacritty"_s, u"io.alacritty"_s}},
        {u"wezterm"_s, u"WezTerm"_s, Tui, {u"wezterm"_s, u"com.github.wez.wezterm"_s}},
        {u"hyper"_s, u"Hyper"_s, Tui, {u"hyper"_s, u"co.zeit.hyper"_s}},
        {u"tabby"_s, u"Tabby"_s, Tui, {u"tabby"_s, u"org.tabby"_s}},
        {u"tmux"_s, u"tmux"_s, Tui, {u"tmux"_s}},
    };
    return table;
}

OnboardingNeighbor OnboardingNeighbor::tmux()
{
    return *std::ranges::find(coding(), u"tmux"_s, &OnboardingNeighbor::id);
}

QList<OnboardingNeighbor> OnboardingNeighbor::detect(const QStringList &bundleIDs, const QStringList &appNames)
{
    const QString evidence = (bundleIDs + appNames).join(u'\n').toLower();
    QList<OnboardingNeighbor> rows = dictation() + coding();
    rows.removeIf([&](const OnboardingNeighbor &row) { return !Text::containsAny(evidence, row.matchTokens); });
    return rows;
}

QList<OnboardingNeighbor> OnboardingNeighbor::ofKind(QList<OnboardingNeighbor> rows, Kind kind)
{
    rows.removeIf([kind](const OnboardingNeighbor &row) { return row.kind != kind; });
    return rows;
}
