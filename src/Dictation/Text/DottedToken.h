#pragma once

#include <QStringList>

/// Tests of the labels between the periods of a token such as "docs.example.com".
namespace DottedToken {

/// Letters, numbers, "_" and "-".
bool isLabelCharacter(QStringView character);

/// A dotfile, a version, a host or a file name.
bool tokenProtectsPeriod(const QString &token);
bool isLeadingDotfile(const QStringList &labels);
/// Whether a text begins with the name of a dotfile. Periods after the name belong to the sentence.
bool beginsWithDotfile(QStringView text);

/// Whether the labels on the two sides of a period in the token are one name, and not the ends of two sentences.
bool capitalizedWordStaysGlued(const QString &left, const QString &right, const QString &token);

} // namespace DottedToken
