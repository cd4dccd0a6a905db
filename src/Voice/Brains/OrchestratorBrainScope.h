#pragma once

#include "Settings/SettingsChoices.h"

#include <QString>

using BrillhavenSettings::LLMProvider;

/// Which brain is in force: that of the settings, unless a turn has its own.
///
/// A turn takes its snapshot once and carries it as a value over every wait. Between waits it may bind it, so that
/// code which only asks for `effective()` sees it too.
namespace OrchestratorBrainScope {

struct Snapshot
{
    LLMProvider provider{};
    QString model;
    QString baseURL; ///< of a server that the user has chosen
    QString apiKey; ///< for that server

    static Snapshot fromSettings();
    static Snapshot forHud();
    static Snapshot of(LLMProvider provider);

    bool operator==(const Snapshot &) const = default;
};

/// The bound snapshot, else the settings as they are now.
Snapshot effective();

/// Makes a snapshot the effective one of this thread while it lives. Never keep one over a `co_await`: other code that
/// runs during the wait would see it.
class Binding
{
public:
    explicit Binding(Snapshot snapshot);
    ~Binding();
    Binding(const Binding &) = delete;
    Binding &operator=(const Binding &) = delete;

private:
    const Snapshot m_snapshot;
    const Snapshot *m_outer;
};

} // namespace OrchestratorBrainScope
