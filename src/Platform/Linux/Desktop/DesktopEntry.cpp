/*
 * Reads the desktop's application entries from their ".desktop" files. `of` finds one by its
 * identifier and picks the needed values from its main group, and `all` does so for every file
 * name in the applications folders. Whether the program is installed is looked up only in
 * `startCommand`, so an entry may well exist without one.
 */
#include "Platform/Linux/Desktop/DesktopEntry.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Storage/Files.h"

#include <QDir>
#include <QLocale>
#include <QProcess>
#include <QStandardPaths>

using namespace Qt::StringLiterals;

constexpr auto suffix = ".desktop"_L1;

static QHash<QString, QString> mainGroup(const QString &path)
{
    QHash<QString, QString> values;
    bool isMain = false;
    for (const QString &line : QString::fromUtf8(Files::read(path).value_or(QByteArray())).split(u'\n')) {
        // Other groups, such as those for extra actions, have a Name and an Exec of their own,
        // which would overwrite the main ones.
        if (line.startsWith(u'['))
            isMain = line.startsWith("[Desktop Entry]"_L1);
        else if (const qsizetype sign = line.indexOf(u'='); isMain && sign > 0)
            values.insert(line.first(sign).trimmed(), line.sliced(sign + 1).trimmed());
    }
    return values;
}

std::optional<DesktopEntry> DesktopEntry::of(const QString &id)
{
    // An identifier is a plain file name, not a path.
    if (id.contains(u'/'))
        return {};
    const QString path = QStandardPaths::locate(QStandardPaths::ApplicationsLocation, id + suffix);
    const auto values = mainGroup(path);
    const auto holds = [&](const QString &key) { return values.value(key) == "true"_L1; };
    // A file that is missing or unreadable gives no values. "Hidden" means that the entry counts
    // as deleted.
    if (values.isEmpty() || holds(u"Hidden"_s))
        return {};

    DesktopEntry entry{
        .id = id, .path = path, .windowClass = values.value(u"StartupWMClass"_s), .isInMenu = !holds(u"NoDisplay"_s)};
    const QString locale = QLocale::system().name();
    // For the locale "de_AT" these are Name, Name[de_AT] and Name[de].
    for (const QString &key : {u"Name"_s, u"Name[%1]"_s.arg(locale), u"Name[%1]"_s.arg(locale.section(u'_', 0, 0))}) {
        if (values.contains(key))
            entry.names << values[key];
    }
    if (!holds(u"Terminal"_s))
        entry.command = QProcess::splitCommand(values.value(u"Exec"_s));
    entry.command.removeIf([](const QString &word) { return word.startsWith(u'%'); }); // places for files to open
    return entry;
}

QList<DesktopEntry> DesktopEntry::all()
{
    QStringList files;
    for (const QString &folder : QStandardPaths::standardLocations(QStandardPaths::ApplicationsLocation))
        files << QDir(folder).entryList({u"*"_s + suffix}, QDir::Files);
    // The same name in several folders is one application: `of` takes the file in the first
    // folder, so the user's own goes before the system's.
    files.removeDuplicates();

    QList<DesktopEntry> entries;
    for (const QString &file : files) {
        if (const auto entry = of(file.chopped(suffix.size())))
            entries << *entry;
    }
    return entries;
}

QStringList DesktopEntry::startCommand() const
{
    const QString program = command.isEmpty() ? QString() : ChildProcess::find(command.first());
    return program.isEmpty() ? QStringList() : QStringList(program) + command.mid(1);
}

bool DesktopEntry::makes(const QString &classOfWindow) const
{
    // The class must not be empty, or it would match each entry that names none. The last part of
    // the identifier counts too: "org.gnome.Nautilus" makes windows of class "nautilus".
    return !classOfWindow.isEmpty()
        && QStringList{windowClass, id, id.section(u'.', -1)}.contains(classOfWindow, Qt::CaseInsensitive);
}
