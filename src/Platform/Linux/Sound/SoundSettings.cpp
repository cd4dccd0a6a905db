/*
 * Goes through known settings programs in order and starts the first that suits the desktop, is
 * found and can be started.
 */
#include "Platform/Linux/Sound/SoundSettings.h"

#include "Platform/Children/ChildProcess.h"

using namespace Qt::StringLiterals;

bool SoundSettings::open()
{
    // The settings program of one desktop refuses to run on another, so the first three want theirs.
    const struct
    {
        QString desktop, program, page;
    } pages[] = {{u"GNOME"_s, u"gnome-control-center"_s, u"sound"_s},
                 {u"KDE"_s, u"systemsettings"_s, u"kcm_pulseaudio"_s},
                 {u"Cinnamon"_s, u"cinnamon-settings"_s, u"sound"_s},
                 {{}, u"pavucontrol"_s, u"--tab=4"_s},
                 {{}, u"pavucontrol-qt"_s, u"--tab=4"_s}};

    const QString running = qEnvironmentVariable("XDG_CURRENT_DESKTOP");
    for (const auto &[desktop, program, page] : pages) {
        // The variable may name several desktops, as `ubuntu:GNOME`, so it is enough that it
        // contains the entry's. Entries without a desktop suit all and come last as a fallback.
        const QString path = desktop.isEmpty() || running.contains(desktop) ? ChildProcess::find(program) : QString();
        if (!path.isEmpty() && ChildProcess::startDetached(path, {page}))
            return true;
    }
    return false;
}
