/*
 * Puts the state of a download into the one line that the user reads.
 */
#include "Voice/Engines/Whisper/DownloadState.h"

using namespace Qt::StringLiterals;

QString DownloadState::status() const
{
    const QString size = WhisperModels::downloadSizeLabel(model);
    switch (kind) {
    case Idle: break;
    case Downloading:
        // Until progress is reported the model's name stands in place of a percentage; after that,
        // 0.424 reads as 42%.
        return progress > 0 ? u"Downloading… %1% · %2"_s.arg(QString::number(progress * 100, 'f', 0), size)
                            : u"Downloading %1 · %2…"_s.arg(Cases::label(model), size);
    case Ready: return u"%1 ready · %2"_s.arg(Cases::label(model), size);
    case Failed: return u"Download failed"_s;
    case Rejected: return u"Download rejected"_s;
    case Cancelled: return u"Download cancelled"_s;
    }
    return u"Idle"_s;
}
