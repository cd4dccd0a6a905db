#pragma once

#include <QString>

/// For text in a log that may come from outside: it could steer the terminal that shows the log, turn text around, or
/// look like a line of its own. Characters that do so are spelled out as JSON does, so that a line of JSON stays one.
QString printableLine(QStringView line);
