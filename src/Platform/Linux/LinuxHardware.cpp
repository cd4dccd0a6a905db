/*
 * Describes the machine from files that the kernel keeps under /sys and /proc, and from a list of
 * PCI names where one is installed. The static functions read and cut text, and hardware() puts
 * their results together. A file that can't be read counts as empty text instead of failing the
 * whole.
 */
#include "Platform/Linux/LinuxHostLoad.h"

#include "Platform/Storage/Files.h"

#include <QDir>
#include <QRegularExpression>
#include <QSysInfo>
#include <QVersionNumber>

#include <unistd.h>

using namespace Qt::StringLiterals;

// Zero bytes go too, as device tree texts end with one.
static QString textOf(const QString &path)
{
    return QString::fromUtf8(Files::read(path).value_or(QByteArray())).remove(QChar(0)).trimmed();
}

/// What follows `beginning` in the first line that starts with it.
static QString restOfLine(QStringView text, const QString &beginning)
{
    // The line break before the text ties the match to the start of a line, so a text's very first
    // line is not found.
    const qsizetype start = text.indexOf(QString(u'\n' + beginning));
    if (start < 0)
        return {};
    const QStringView rest = text.sliced(start + 1 + beginning.size());
    return rest.left(rest.indexOf(u'\n')).trimmed().toString();
}

/// The name of the first graphics card, from the system's list of devices. Without that list: the name of its driver.
static QString graphicsName()
{
    const QDir devices(u"/sys/bus/pci/devices"_s);
    for (const QString &name : devices.entryList(QDir::Dirs | QDir::NoDotAndDotDot)) {
        const QString device = devices.filePath(name);
        if (!textOf(device + "/class"_L1).startsWith("0x03"_L1))
            continue;
        // "0x8086" becomes "8086" and two spaces, as the list writes a vendor's line. A product's
        // line starts with a tab.
        const QString vendor = textOf(device + "/vendor"_L1).mid(2) + "  "_L1;
        const QString product = u'\t' + textOf(device + "/device"_L1).mid(2) + "  "_L1;
        for (const QString &list : {u"/usr/share/misc/pci.ids"_s, u"/usr/share/hwdata/pci.ids"_s}) {
            const QString known = textOf(list);
            const qsizetype start = known.indexOf(QString(u'\n' + vendor));
            if (start < 0)
                continue;
            static const QRegularExpression nextVendor(u"\n[0-9a-f]{4}  "_s);
            // Product numbers repeat between vendors, so only this vendor's part is searched. For
            // the last vendor the length is negative, and mid() takes all the rest.
            const QString section = known.mid(start, known.indexOf(nextVendor, start + 1) - start);
            return (restOfLine(section, vendor) + u' ' + restOfLine(section, product)).trimmed();
        }
        return QFileInfo(QFile::symLinkTarget(device + "/driver"_L1)).fileName();
    }
    return {};
}

HostLoad::Hardware LinuxHostLoad::hardware() const
{
    const QString product = textOf(u"/sys/class/dmi/id/product_name"_s);
    // "6.8.0-45-generic" becomes "6.8.0".
    const QVersionNumber kernel = QVersionNumber::fromString(QSysInfo::kernelVersion());
    return {.modelName = product.isEmpty() ? textOf(u"/sys/firmware/devicetree/base/model"_s) : product,
            .modelIdentifier = textOf(u"/sys/class/dmi/id/board_name"_s),
            .processor = restOfLine(textOf(u"/proc/cpuinfo"_s), u"model name\t:"_s),
            .cores = int(sysconf(_SC_NPROCESSORS_ONLN)),
            .graphics = graphicsName(),
            .systemVersion =
                QVersionNumber(kernel.majorVersion(), kernel.minorVersion(), kernel.microVersion()).toString(),
            .architecture = QSysInfo::currentCpuArchitecture()};
}
