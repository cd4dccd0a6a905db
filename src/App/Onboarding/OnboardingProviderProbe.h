#pragma once

#include <QString>

class QProcessEnvironment;

/// Whether a provider could answer, as far as the disk tells: nothing is started or sent. Not for the main thread.
namespace OnboardingProviderProbe {

/// The path of an executable file of that name; empty if there is none.
QString which(const QString &name);
/// Whether the provider's tool has left a sign-in file, good or not.
bool oauthAvailable(const QString &providerID, const QProcessEnvironment &environment);

/// Why the provider can't answer; empty if nothing speaks against it. `key` is the one just typed.
QString obstacle(const QString &providerID, const QString &key);

} // namespace OnboardingProviderProbe
