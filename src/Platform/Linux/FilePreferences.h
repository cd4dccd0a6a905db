#pragma once

#include "Platform/Facilities/Preferences.h"

/// Preferences kept in files, one for each store, that only this user can read.
class FilePreferences : public Preferences
{
public:
    explicit FilePreferences(QString folder) : m_folder(std::move(folder)) {}

protected:
    std::unique_ptr<PreferenceStore> open(const QString &name) override;

private:
    QString m_folder;
};
