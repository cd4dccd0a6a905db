#pragma once

#include "Safety/SecretText.h"

/// The keys in files that a brain has read. It may write them anywhere in the same project, and in no other.
namespace ShownKeys {

void note(const QString &file, const QString &text);
SecretText::Blanks forFile(const QString &file);

} // namespace ShownKeys
