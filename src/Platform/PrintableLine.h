#pragma once

#include <QString>

/// Others choose names and messages: in a log none may steer the terminal that shows it, turn its text around or pass
/// for a line of its own. Such characters are spelled out as JSON does, so that a line of JSON stays one.
QString printableLine(QStringView line);
