#pragma once

#include <QString>

/// "summary.json" of a session. What it does not name is empty.
struct GrokSummary
{
    QString model;
    QString cwd;
    QString title;
    bool isHidden = false; ///< the tool does not list it among the user's sessions

    static GrokSummary read(const QString &path);
};
