/*
 * Groups tool names into constant arrays and turns such a group into a set for lookups. The first
 * five arrays share no name with each other; preferredLightTools is a selection of its own that
 * repeats some of them. A set finds a name only by its exact spelling, and PromptTexts.h uses many
 * of the same names in its instructions, so a renamed tool has to be changed in both.
 */
#pragma once

#include <QSet>
#include <QString>

#include <span>

/// Names of the catalog, by what they are offered for.
namespace ToolSets {

// Tools that only read stand here beside some that change things, such as write_file, bash and
// cancel_reminder: being in this group doesn't mean that a tool leaves everything as it is.
inline constexpr QStringView core[] = {u"read_notch_state",
                                       u"read_session_updates",
                                       u"read_session_history",
                                       u"read_day_recap",
                                       u"continue_session",
                                       u"list_dir",
                                       u"read_file",
                                       u"write_file",
                                       u"bash",
                                       u"grep",
                                       u"desktop_overview",
                                       u"list_sessions",
                                       u"read_session_logs",
                                       u"read_desktop",
                                       u"create_folder",
                                       u"list_open_windows",
                                       u"open_app",
                                       u"open_path",
                                       u"reveal_in_finder",
                                       u"open_terminal",
                                       u"open_grok",
                                       u"open_agent",
                                       u"notes_create",
                                       u"notes_search",
                                       u"notes_open",
                                       u"mail_compose",
                                       u"mail_list",
                                       u"mail_open",
                                       u"email_automation_list",
                                       u"email_automation_upsert",
                                       u"email_automation_scan",
                                       u"calendar_list",
                                       u"calendar_events",
                                       u"calendar_create",
                                       u"calendar_open",
                                       u"browser_task",
                                       u"set_timer",
                                       u"set_reminder",
                                       u"list_reminders",
                                       u"cancel_reminder"};

// PromptTexts::desktopHands tells the brain how to use these, except for desktop_task, which it
// doesn't name.
inline constexpr QStringView screen[] = {u"mac_labels", u"mac_ax_snapshot", u"mac_click_label",      u"mac_set_field",
                                         u"mac_verify", u"media_transport", u"ensure_media_playing", u"desktop_task"};

// An array even for one name, so that setOf takes it like the others.
inline constexpr QStringView deepAgent[] = {u"run_agent_task"};

inline constexpr QStringView arrange[] = {u"arrange_terminals", u"organize_sessions"};

inline constexpr QStringView voiceConfig[] = {u"configure_open_voice"};

// Overlaps with the groups above: organize_sessions is also in arrange, mac_click_label in screen,
// open_app in core.
inline constexpr QStringView preferredLightTools[] = {
    u"session_updates",  u"open_app",        u"open_path",        u"open_terminal",
    u"open_grok",        u"open_agent",      u"reveal_in_finder", u"organize_sessions",
    u"continue_session", u"mac_click_label", u"notes_create",     u"notes_search",
    u"mail_compose",     u"calendar_events", u"travel_open",      u"digest_last"};

// The order of the names is lost, and a name given twice counts once; an empty span gives an empty
// set. Each name is copied into a QString, so the set doesn't depend on the array.
inline QSet<QString> setOf(std::span<const QStringView> names)
{
    QSet<QString> set;
    for (const QStringView name : names)
        set << name.toString();
    return set;
}

} // namespace ToolSets
