#pragma once

#include "Safety/SecretMarks.h"

/// Passwords have no form of their own, so they go by what they are called: what stands for the value of a name that speaks
/// of a secret. Whoever changes a file gets each back in its place, so that one too many does little harm.
namespace NamedSecrets {

QString hidden(QString text, const SecretMarks::Blanking &blankOf);

} // namespace NamedSecrets
