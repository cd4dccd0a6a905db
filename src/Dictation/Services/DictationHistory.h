#pragma once

#include "Dictation/Models/DictationEntry.h"
#include "Platform/BackgroundWriter.h"
#include "Platform/Published.h"

/// The finished dictations, the newest first, and their file. No failure of that is reported.
class DictationHistory : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<DictationEntry>, entries, setEntries)

public:
    /// In the background; what is appended meanwhile stays in front.
    void loadHistory();
    void appendHistory(const DictationEntry &entry);
    void clearHistory();
    /// Returns when the file is written.
    void flush() { m_writer.flush(); }

private:
    enum class Stage { Unread, Loading, Loaded };

    void keepNewestAndSave(QList<DictationEntry> entries);
    void saveHistory();

    Stage m_stage = Stage::Unread;
    BackgroundWriter m_writer;
};
