#pragma once

#include <QStringList>

#include <functional>

class QObject;

/// Asks for one existing file, in a window above the island. The rest of the program stays usable.
namespace FileChooser {

struct Request
{
    QString message;
    QString prompt; ///< on the button that accepts
    QStringList patterns;
};

/// `chosen` gets the path, unless the user cancels or `context` is gone. A chooser that is open comes to the front instead.
void open(const Request &request, QObject *context, std::function<void(const QString &)> chosen);

} // namespace FileChooser
