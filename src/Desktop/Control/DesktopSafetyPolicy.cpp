#include "Desktop/Control/DesktopSafetyPolicy.h"

#include "Platform/Facilities/Applications.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

constexpr QStringView passwordManagers[] = {u"1password", u"onepassword", u"bitwarden", u"lastpass",
                                            u"keepass",   u"dashlane",    u"nordpass",  u"enpass"};
/// From "gcr-prompter" on, they ask for passwords in the name of other programs.
constexpr QStringView sensitiveNameSubstrings[] = {u"secrets",  u"wallet", u"gcr-prompter", u"ksecretd",
                                                   u"pinentry", u"polkit", u"askpass"};
/// The second is the program "Secrets", whose name is translated.
constexpr QStringView sensitiveBundleSubstrings[] = {u"agilebits", u"org.gnome.world.secrets"};
constexpr QStringView destructivePhrases[] = {u"delete",      u"trash",   u"send message", u"send email", u"post ",
                                              u"purchase",    u"buy ",    u"checkout",     u"pay ",       u"transfer",
                                              u"empty trash", u"format ", u"erase "};

bool DesktopSafetyPolicy::looksSensitive(const QString &name, const QString &bundleId)
{
    const QString both = QString(name + u' ' + bundleId).toLower();
    return Text::containsAny(both, passwordManagers) || Text::containsAny(both, keyringPrograms)
        || Text::containsAny(name.toLower(), sensitiveNameSubstrings)
        || Text::containsAny(bundleId.toLower(), sensitiveBundleSubstrings);
}

std::optional<QString> DesktopSafetyPolicy::blockIfSensitive(const std::optional<RunningApplication> &application,
                                                             bool allowSensitive)
{
    if (allowSensitive || !application || !looksSensitive(application->name, application->bundleIdentifier))
        return {};
    return u"Refusing desktop control of sensitive app %1 (%2). Enable Settings → Advanced → Guardrails → Allow "
           "sensitive apps, or switch apps."_s.arg(
               application->name.isEmpty() ? u"?"_s : application->name,
               application->bundleIdentifier.isEmpty() ? u"no bundle"_s : application->bundleIdentifier);
}

bool DesktopSafetyPolicy::isDestructiveDesktopTask(const QString &task)
{
    return Text::containsAny(task.toLower(), destructivePhrases);
}
