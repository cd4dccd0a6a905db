#include "Desktop/Control/DesktopVerify.h"

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Control/DesktopScene.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString DesktopVerify::Payload::summaryLine() const
{
    const QString line = u"frontmost=%1 labels=%2"_s.arg(frontmost, QString::number(labels.size()));
    return note.isEmpty() ? line : line + " note="_L1 + Text::first(note, 60);
}

QString DesktopVerify::Payload::labelsPreview() const
{
    return labels.mid(0, 12).join(u" · "_s);
}

MacActionResult::Evidence DesktopVerify::Payload::evidence() const
{
    return {{u"frontmost"_s, frontmost},
            {u"bundle"_s, bundle},
            {u"labelCount"_s, QString::number(labels.size())},
            {u"note"_s, Text::first(note, 80)}};
}

QCoro::Task<DesktopVerify::Payload> DesktopVerify::capture(QString note, QString app)
{
    const DesktopScene scene = co_await DesktopScene::of(app);
    Payload payload{note, scene.frontName(), scene.frontBundle(), {}};
    if (!scene.refusal())
        payload.labels = co_await DesktopAXService::labels(app, 18);
    co_return payload;
}
