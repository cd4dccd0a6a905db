/*
 * Holds the tabs of the settings and finds the right one for a name. A name is first looked up
 * among the page names, which lead to a tab and perhaps a section in it, and then among the tab
 * ids themselves. Callers thus get a valid tab for any input, and ask separately for the section.
 */
#include "App/Island/SettingsProductSurface.h"

#include <algorithm>

using namespace Qt::StringLiterals;

namespace {

struct PageName
{
    QStringView name;
    QStringView tab;
    QStringView section = {};
};

// Names must be in lower case, since the lookup lowers its input. Each tab must be an id from
// allTabs(), or tab() falls back to the first one.
constexpr PageName pageNames[] = {
    {u"talk", u"voice"},
    {u"hearing", u"voice", u"talk"},
    {u"engine", u"type", u"engine"},
    {u"providers", u"brain"},
    {u"look", u"companion"},
    {u"hud", u"companion", u"look"},
    {u"soul", u"companion", u"soul"},
    {u"system", u"general"},
    {u"guardrails", u"advanced", u"guardrails"},
    {u"data", u"advanced", u"guardrails"},
    {u"privacy", u"advanced", u"guardrails"},
    {u"tools", u"advanced", u"tools"},
    {u"modules", u"advanced", u"tools"},
    {u"connectors", u"advanced", u"connectors"},
    {u"channels", u"advanced", u"channels"},
};

QString normalized(const QString &name)
{
    return name.trimmed().toLower();
}

std::optional<PageName> pageNamed(const QString &name)
{
    // " HUD " becomes "hud" and is found. The result points into the table, not into the temporary
    // string.
    const auto *found = std::ranges::find(pageNames, QStringView(normalized(name)), &PageName::name);
    return found == std::end(pageNames) ? std::nullopt : std::optional(*found);
}

} // namespace

const QList<SettingsTab> &SettingsProductSurface::allTabs()
{
    static const QList<SettingsTab> tabs{
        {u"voice"_s, u"Voice"_s, u"waveform"_s, u"Talk is included via Rivudero."_s},
        {u"type"_s, u"Type"_s, u"keyboard"_s, u"Dictate into any focused app."_s},
        {u"brain"_s, u"Brain"_s, u"brain.head.profile"_s, u"Models and providers."_s},
        {u"companion"_s, u"Companion"_s, u"person.crop.rectangle"_s,
         u"Avatar, island framing, floating HUD and personality."_s},
        {u"general"_s, u"General"_s, u"gearshape"_s, u"Setup, text size, accessibility and session watches."_s,
         u"App"_s},
        {u"advanced"_s, u"Advanced"_s, u"slider.horizontal.3"_s, u"Channels, tools, connectors and guardrails."_s},
    };
    return tabs;
}

const SettingsTab &SettingsProductSurface::tab(const QString &name)
{
    const auto page = pageNamed(name);
    // "hearing" leads to voice through its page, "brain" matches an id directly, and an unknown
    // name gets the first tab, voice.
    const auto found = std::ranges::find(allTabs(), page ? page->tab.toString() : normalized(name), &SettingsTab::id);
    return found == allTabs().end() ? allTabs().first() : *found;
}

QString SettingsProductSurface::remapLegacyTab(const QString &name)
{
    return tab(name).id;
}

std::optional<QString> SettingsProductSurface::foldedSection(const QString &name)
{
    const auto page = pageNamed(name);
    // "talk" is a page without a section, so it gives none, just as an unknown name does.
    return page && !page->section.isEmpty() ? std::optional(page->section.toString()) : std::nullopt;
}

#include "moc_SettingsProductSurface.cpp"
