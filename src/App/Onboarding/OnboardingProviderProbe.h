#pragma once

#include <QString>

class QProcessEnvironment;

/// Whether a provider could answer, as far as the disk tells: nothing is started or sent. Not for the main thread.
namespace OnboardingProviderProbe {

/// The path of an executable file of that name; empty if there is none.
QString which(const QString &name);
/// Whether the provider's tool has a sign-in file. Its content is not checked.
bool oauthAvailable(const QString &providerID, const QProcessEnvironment &environment);

/// Why the provider can't answer; empty if it probably can. `key` is what the user has just typed.
QString obstacle(const QString &providerID, const QString &key);

} // namespace OnboardingProviderProbe
