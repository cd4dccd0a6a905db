#include "Desktop/DesktopAuditLog.h"

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Json.h"
#include "Platform/Platform.h"
#include "Platform/Storage/TraceFile.h"

#include <QDir>

using namespace Qt::StringLiterals;

namespace {

struct Writer
{
    Writer() { thread.setMaxThreadCount(1); }

    TraceFile file{Platform::current().folders.dotFolder() + "/desktop-audit.jsonl"_L1};
    QThreadPool thread; ///< asking for the frontmost application looks at the disk
};

} // namespace

void DesktopAuditLog::append(const QString &event, const QMap<QString, QString> &detail)
{
    Platform &platform = Platform::current();
    QJsonObject details;
    for (const auto &[key, value] : detail.asKeyValueRange())
        details.insert(key, value);
    QJsonObject line{{"ts"_L1, double(platform.clock->now().toMSecsSinceEpoch()) / 1000},
                     {"event"_L1, event},
                     {"detail"_L1, details}};

    Writer &writer = platform.shared<Writer>();
    writer.thread.start([&platform, &writer, line]() mutable {
        const RunningApplication front = DesktopAXService::frontApp().value_or(RunningApplication());
        if (!front.bundleIdentifier.isEmpty())
            line.insert("frontmostBundle"_L1, front.bundleIdentifier);
        if (!front.name.isEmpty())
            line.insert("frontmostName"_L1, front.name);
        QDir().mkpath(platform.folders.dotFolder());
        writer.file.append(QString::fromUtf8(Json::text(line)));
    });
}
