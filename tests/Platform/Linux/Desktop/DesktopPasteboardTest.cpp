#include "Platform/Linux/Desktop/DesktopPasteboard.h"

#include "DesktopTest.h"
#include "TestPlatform.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QImage>
#include <QMimeData>
#include <QtConcurrentRun>

using namespace Qt::StringLiterals;

using DesktopPasteboardTest = DesktopTest;

TEST_F(DesktopPasteboardTest, theManyFormsOfACopiedPictureAreNotAllMade)
{
    if (ranOnDisplay())
        return;
    auto *copied = new QMimeData;
    copied->setImageData(QImage(4, 4, QImage::Format_RGB32));
    copied->setData(u"image/svg+xml"_s, "<svg/>");
    copied->setText(u"a square"_s);
    QGuiApplication::clipboard()->setMimeData(copied);

    const DesktopPasteboard pasteboard;
    const auto reading = QtConcurrent::run([&] { return pasteboard.items(Pasteboard::Board::General); });
    ASSERT_TRUE(waitUntil([&] { return reading.isFinished(); }));
    QStringList types;
    for (const auto &[type, data] : reading.result().value_or(QList<Pasteboard::Item>()).value(0).representations)
        types << type;
    types.sort();
    EXPECT_EQ(types, QStringList({u"image/png"_s, u"image/svg+xml"_s, u"text/plain"_s}));
}
