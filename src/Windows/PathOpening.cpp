/*
 * Decides whether a text is a web address or a file, opens it, and words the result. `openTarget`
 * tries the text as an address, then as a path, and returns nothing if it is neither, so that the
 * caller can take it for an application's name. Both `looksLikeURL` and `looksLikeFilesystemPath`
 * ask `isFileName`, which keeps them from both claiming a name such as "report.pdf".
 */
#include "Windows/PathOpening.h"

#include "Platform/Expression.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Safety/AskBeforeOpening.h"
#include "Safety/SecretText.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

using Evidence = MacActionResult::Evidence;

constexpr auto openAction = "open_path"_L1;
constexpr auto revealAction = "reveal_in_finder"_L1;

static std::optional<QString> folderOfWord(const QString &word)
{
    return word.toLower() == "home"_L1 ? Platform::current().folders.home : UserFolders::shared().named(word);
}

/// "Report.pdf" without its folder. Some endings, such as "md" or "zip", are also those of web addresses, but here they
/// mean files, unless the site is well known, as "docs.rs".
static bool isFileName(const QString &lower)
{
    static const QStringList endings =
        u"txt md rst adoc tex log csv tsv json jsonl yaml yml xml toml ini cfg conf env lock sql db sqlite diff patch "
        "ics vcf eml html htm pdf doc docx odt rtf xls xlsx ods ppt pptx odp epub "
        "png jpg jpeg gif svg webp bmp ico tif tiff heic psd xcf mp3 wav ogg flac m4a mp4 mkv mov avi webm srt "
        "py ipynb js mjs cjs jsx ts tsx vue svelte css scss less c h cpp hpp cs go rs rb php java kt swift dart lua "
        "hs ex exs scala qml cmake gradle proto tf sh bash zsh bat ps1 "
        "zip tar gz tgz bz2 xz 7z rar deb rpm iso jar exe appimage"_s.split(u' ');
    // The first `section` drops all up to the first dot, so a plain "zip" has no ending. The
    // second takes the last part: "backup.tar.gz" gives "tar.gz" and then "gz".
    return !lower.contains(u'/') && !lower.startsWith("www."_L1)
        && endings.contains(lower.section(u'.', 1).section(u'.', -1))
        && AskBeforeOpening::isNeededFor("https://"_L1 + lower, {});
}

/// "localhost:5173"
static bool isOwnServer(const QString &text)
{
    // After the host and port only a slash or the end may follow, so "localhost:5173/app" matches
    // and "localhost.example.com" doesn't.
    static const Expression ownServer(uR"((?i)\A(?:localhost|127\.0\.0\.1|0\.0\.0\.0)(?::[0-9]+)?(?:/|\z))");
    return text.contains(ownServer);
}

bool MacAppLauncher::looksLikeURL(const QString &text)
{
    const QString lower = text.trimmed().toLower();
    if (Text::startsWithAny(lower, {u"http://", u"https://"}) || isOwnServer(lower))
        return true;
    // Comes after the test for a web scheme, so that a full address with a space in it still
    // counts.
    if (lower.contains(u' '))
        return false;
    if (lower.contains("://"_L1) || lower.startsWith("www."_L1))
        return true;
    if (isFileName(lower))
        return false;
    // An installed identifier such as "org.gimp.GIMP" has the shape of a host. It is looked up as
    // typed, not in lower case.
    if (!Platform::current().applications->installed(text.trimmed()).isEmpty())
        return false;

    const QString host = lower.split(u'/', Qt::SkipEmptyParts).value(0, lower);
    // A host needs a dot inside and at least one letter, so "3.14" is no address.
    if (!host.contains(u'.') || host.startsWith(u'.') || host.contains(".."_L1)
        || std::ranges::none_of(host, [](QChar character) { return character.isLetter(); }))
        return false;
    // Without a slash, a text that begins like an identifier isn't taken for a host:
    // "io.example.tool" is no address even if no such program is installed, while "dev.to/post" is
    // one.
    return lower.contains(u'/') || !Text::startsWithAny(host, {u"com.", u"org.", u"net.", u"io.", u"dev."});
}

bool MacAppLauncher::looksLikeFilesystemPath(const QString &text)
{
    const QString path = text.trimmed();
    // Words for folders, such as "home", count as paths though they have no slash.
    return Text::startsWithAny(path, {u"/", u"~/", u"./", u"../"}) || path == "~"_L1 || folderOfWord(path)
        || isFileName(path.toLower());
}

std::optional<QString> MacAppLauncher::normalizeURLString(const QString &text)
{
    static const Expression scheme(uR"(\A([A-Za-z][A-Za-z0-9+.-]*://|mailto:))");
    const QString address = text.trimmed();
    // An address that brings its own scheme is kept as it is, whatever the scheme.
    if (address.contains(scheme))
        return address;
    if (isOwnServer(address))
        return "http://"_L1 + address;
    // A path wins over an address: "/example.com/x" has a host's shape after its first slash, but
    // is a path. "Notes.app" is left out too, so that it can be opened as an application.
    if (!looksLikeURL(address) || looksLikeFilesystemPath(address) || address.endsWith(".app"_L1))
        return {};
    return "https://"_L1 + address;
}

QString MacAppLauncher::expandUserPath(const QString &text)
{
    const QString path = Paths::expandingTilde(text.trimmed(), Platform::current().folders.home);
    // Blank text means the desktop folder, which is how `revealInFinder` works without a path.
    return folderOfWord(path.isEmpty() ? u"desktop"_s : path).value_or(UserFolders::shared().inOwnLanguage(path));
}

static bool fireOpen(const QUrl &target)
{
    return Platform::current().opener->open(target);
}

/// Uses the whole path: a bare name that begins with "-" would be taken for an option.
static bool fireOpen(const QFileInfo &file)
{
    return fireOpen(QUrl::fromLocalFile(file.absoluteFilePath()));
}

/// Not in the folder where this program was started.
static bool isThere(const QFileInfo &file)
{
    return file.isAbsolute() && file.exists();
}

static MacActionResult handedOver(const QString &action, const QString &detail, Evidence evidence)
{
    evidence.insert(u"mode"_s, u"open-cli"_s);
    return {.action = action, .detail = detail, .evidence = evidence};
}

static MacActionResult failedAt(const QString &path, const QString &action, const QString &sentence)
{
    return MacActionResult::failed(action, sentence.arg(path), {}, {{u"path"_s, path}});
}

std::optional<MacActionResult> MacAppLauncher::openTarget(const QString &target)
{
    if (target.isEmpty())
        return MacActionResult::failed(openAction, u"Nothing to open."_s);
    if (const auto url = normalizeURLString(target)) {
        const Evidence evidence{{u"url"_s, SecretText::redactedBeginning(*url, 160)}};
        return fireOpen(QUrl(*url))
            ? handedOver(openAction, u"Opened URL in default browser."_s, evidence)
            : MacActionResult::failed(openAction, "Could not open URL: "_L1 + *url, {}, evidence);
    }

    const QString path = expandUserPath(target);
    const QFileInfo file(path);
    // Only a text that neither exists nor looks like a path goes back to the caller. "Notes" does,
    // while "report.pdf" ends in a failure below.
    if (!isThere(file) && !looksLikeFilesystemPath(target))
        return {};
    // The hint about addresses is for bare names only, since `isFileName` refuses a slash:
    // "report.pdf" gets it, and "~/report.pdf", once expanded, doesn't.
    if (!isThere(file))
        return failedAt(path, openAction,
                        isFileName(path.toLower()) ? u"Path not found: %1. A page's address begins with https://"_s
                                                   : u"Path not found: %1"_s);
    // A folder gets a second try through `revealPath`, whose result then carries the action
    // "reveal_in_finder".
    if (!fireOpen(file))
        return file.isDir()
            ? revealPath(path)
            : failedAt(path, openAction, u"Could not open %1. If it is a program, start it yourself."_s);
    if (file.isDir())
        return handedOver(openAction, u"Opened folder %1."_s.arg(path), {{u"path"_s, path}, {u"isDir"_s, u"true"_s}});
    return handedOver(openAction, u"Opened %1."_s.arg(path), {{u"path"_s, path}});
}

MacActionResult MacAppLauncher::revealPath(const QString &text)
{
    const QString path = expandUserPath(text);
    const QFileInfo file(path);
    if (!isThere(file))
        return failedAt(path, revealAction, u"Path not found: %1"_s);
    // A folder is opened itself, while a file is shown by the file manager and not opened.
    if (!(file.isDir() ? fireOpen(file) : Platform::current().opener->reveal({file.absoluteFilePath()})))
        return failedAt(path, revealAction, u"Could not open %1 in the file manager."_s);
    return handedOver(
        revealAction,
        (file.isDir() ? u"Opened the file manager at %1."_s : u"Shown in the file manager: %1."_s).arg(path),
        {{u"path"_s, path}, {u"isDir"_s, file.isDir() ? u"true"_s : u"false"_s}});
}
