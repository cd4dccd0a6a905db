#pragma once

#include <QString>

/// A program with the files that belong to it.
struct Bundle
{
    QString identifier;
    QString version;
    QString path;
    QString executable;
    QString resourceFolder; ///< empty if it has none
};
