/*
 * Keeps at most 150 dictations in memory and writes the whole list to a JSON file after each
 * change. The stage guards that file: the first load or append starts the read, and nothing is
 * saved until the read has delivered or the history is cleared, as an earlier save would overwrite
 * entries that are not yet known.
 */
#include "Dictation/Services/DictationHistory.h"

#include "Platform/Background.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"

using namespace Qt::StringLiterals;
using Entries = QList<DictationEntry>;

namespace {

constexpr qsizetype mostEntries = 150;

struct Found
{
    Entries entries;
    bool isImported = false;
};

QString historyPath(const QString &supportFolder)
{
    return supportFolder + "/Brillhaven/dictation-history.json"_L1;
}

Found readHistory(const QString &supportFolder)
{
    // The legacy file is tried only if the own one can't be loaded. isImported then has the
    // entries written to the own file, which is found first the next time.
    if (const auto own = JsonFile::load<Entries>(historyPath(supportFolder)))
        return {*own};
    const auto legacy = JsonFile::load<Entries>(supportFolder + "/Tarrowind/history.json"_L1);
    return {legacy.value_or(Entries()), legacy.has_value()};
}

} // namespace

void DictationHistory::loadHistory()
{
    if (m_stage != Stage::Unread)
        return;
    m_stage = Stage::Loading;
    const auto read = [folder = BrillhavenAppSupport::applicationSupportDirectory()] { return readHistory(folder); };
    Background::run(this, read, [this](const Found &found) {
        // The exchange marks the list as loaded and tells whether it was already. If so, the
        // entries just read must not bring back what was cleared.
        if (std::exchange(m_stage, Stage::Loaded) == Stage::Loaded)
            return; // cleared meanwhile
        // Entries appended during the read are newer, so they go in front; their save was held
        // back and happens now.
        if (!m_entries.isEmpty())
            return keepNewestAndSave(m_entries + found.entries);
        setEntries(found.entries);
        if (found.isImported)
            saveHistory();
    });
}

void DictationHistory::appendHistory(const DictationEntry &entry)
{
    loadHistory();
    // While the file is still being read, the entry shows at once but is not yet written.
    keepNewestAndSave(Entries{entry} + m_entries);
}

/// Writes an empty list: if the file were missing, the legacy file would be imported again.
QCoro::Task<bool> DictationHistory::clearHistory()
{
    m_stage = Stage::Loaded;
    keepNewestAndSave({});
    // flush() blocks until the write has ended, so it runs in the background, and m_isSaved then
    // holds the outcome.
    co_return co_await Background::ResultOf([this] {
        flush();
        return m_isSaved.load();
    });
}

void DictationHistory::keepNewestAndSave(Entries entries)
{
    // Cuts from the end, where the oldest are: a new entry before 150 others drops the last.
    entries.resize(std::min(entries.size(), mostEntries));
    setEntries(std::move(entries));
    if (m_stage == Stage::Loaded)
        saveHistory();
}

void DictationHistory::saveHistory()
{
    m_writer.submit(
        [this, path = historyPath(BrillhavenAppSupport::applicationSupportDirectory()), entries = m_entries] {
            const auto saved = JsonFile::save(path, entries, {.readers = Files::Readers::OwnerOnly});
            m_isSaved = bool(saved);
            return saved;
        });
}

#include "moc_DictationHistory.cpp"
