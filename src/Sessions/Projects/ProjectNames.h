#pragma once

#include "Sessions/AgentSession.h"

/// What a project is called, by each thing that may tell. `ScanContext::displayProjectName` asks them in turn.
namespace ProjectNames {

/// Too general to tell one project from another.
bool isWeakProjectName(const QString &name, const QString &home);

/// What the summary in a session folder of Grok or OpenGrok tells.
std::optional<QString> projectNameFromGrokSummary(const QString &sessionDir, const QString &home);
std::optional<QString> projectNameFromTitle(const QString &title, const QString &home);
/// The project that the paths near the end of a transcript name most often; one that exists goes first.
std::optional<QString> projectNameFromTranscriptPaths(const QString &transcriptPath, const QString &home);

struct Project
{
    QString name; ///< never empty, but weak if the folder gives nothing better
    QString folder; ///< that of the repository for its work trees; empty where the folder tells nothing about the work
};
Project projectOfFolder(const QString &cwd, const QString &home);

/// The project's name, with a folder further up if several projects have it: "api (acme)" and "api (northwind)".
QString nameAmong(const QSet<QString> &namesakes, const QString &folder, const QString &name);
/// Gives the cards of projects with one name such names.
void tellApart(std::initializer_list<QList<AgentSession> *> lists);

} // namespace ProjectNames
