/*
 * Appends recognised phrases to a capped file with one JSON object per line. The caller's thread
 * only builds the record; reading, trimming, rewriting and deleting run on the global thread pool
 * under one mutex.
 */
#include "Voice/Talk/PhraseTelemetry.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/Files.h"
#include "Platform/Text.h"

#include <QFile>
#include <QJsonDocument>
#include <QJsonObject>
#include <QThreadPool>

#include <mutex>

using namespace Qt::StringLiterals;

constexpr qsizetype longestPhrase = 500;

// Each write reads the whole file and replaces it. Without the lock, two jobs could start from the
// same content, and one phrase would be lost.
static std::mutex oneWriter;

QString PhraseTelemetry::path()
{
    return BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/phrase-telemetry.jsonl"_L1;
}

void PhraseTelemetry::log(const PhraseTelemetryEvent &event)
{
    QJsonObject record{{"at"_L1, Platform::current().clock->now().toString(Qt::ISODate)},
                       {"recognized"_L1, Text::first(event.recognized, longestPhrase)},
                       {"normalized"_L1, Text::first(event.normalized, longestPhrase)},
                       {"source"_L1, event.source}};
    if (event.command)
        record["command"_L1] = *event.command;

    QThreadPool::globalInstance()->start([file = path(), line = QJsonDocument(record).toJson(QJsonDocument::Compact)] {
        const std::scoped_lock locked(oneWriter);
        QByteArrayList lines = Files::read(file).value_or(QByteArray()).split('\n');
        // The newline at the end leaves an empty piece after the split, and a missing file gives
        // one too.
        lines.removeAll(QByteArray());
        lines << line;
        // With 200 lines stored, the new one makes 201, and the oldest is dropped. `last` must not
        // be asked for more lines than there are.
        std::ignore = Files::replace(file, lines.last(std::min(lines.size(), mostEvents)).join('\n') + '\n',
                                     Files::Readers::OwnerOnly);
    });
}

void PhraseTelemetry::forget()
{
    QThreadPool::globalInstance()->start([file = path()] {
        const std::scoped_lock locked(oneWriter);
        QFile::remove(file);
    });
}
