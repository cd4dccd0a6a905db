#pragma once

#include <QString>

/// The pages that would carry away what a brain has read: their addresses reach whoever owns the site. The program asks
/// the user before it opens them.
namespace AskBeforeOpening {

/// Whether the address leads to a stranger: neither to this machine, nor to a well-known site, nor to a page whose address
/// the user gives in his own words.
bool isNeededFor(const QString &address, const QString &said);

/// Whether the program that opens this file would load pictures or sounds from wherever it says. Looks at the disk.
bool callsHome(const QString &path);

/// Whether the program that opens this text may take it for a list of what to play, load or fetch. Looks at the disk.
bool mayNameAddresses(const QString &path);

} // namespace AskBeforeOpening
