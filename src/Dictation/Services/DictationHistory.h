#pragma once

#include "Dictation/Models/DictationEntry.h"
#include "Platform/Published.h"
#include "Platform/Storage/BackgroundWriter.h"

#include <QCoroTask>

#include <atomic>

/// The finished dictations, the newest first, and their file.
class DictationHistory : public QObject
{
    Q_OBJECT
    PUBLISHED(QList<DictationEntry>, entries, setEntries)

public:
    /// In the background; what is appended meanwhile stays in front.
    void loadHistory();
    void appendHistory(const DictationEntry &entry);
    /// Whether the file was cleared too.
    QCoro::Task<bool> clearHistory();
    /// Returns when the file is written, or can't be.
    void flush() { m_writer.flush(); }

private:
    enum class Stage { Unread, Loading, Loaded };

    void keepNewestAndSave(QList<DictationEntry> entries);
    void saveHistory();

    Stage m_stage = Stage::Unread;
    std::atomic<bool> m_isSaved = true;
    BackgroundWriter m_writer{QStringLiteral("Dictations")};
};
