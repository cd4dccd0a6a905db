/*
 * Counts which names follow known parent folders in raw text and returns them by falling
 * frequency. To stay fast, one pass collects the slashes that a parent folder may precede, and two
 * further passes test just those, one for full paths below a home and one for loose mentions such
 * as "Desktop/NAME". The names are views into the caller's bytes until `ranked` copies them into
 * strings.
 */
#include "Sessions/Projects/ProjectMentions.h"

#include "Sessions/Projects/ProjectFolders.h"

#include <map>
#include <string_view>
#include <vector>

// The bytes are searched by hand: decoding them for a regular expression would take most of a scan's time.

using namespace std::string_view_literals;
using std::string_view;

static bool isWordByte(char byte)
{
    return (byte >= 'a' && byte <= 'z') || (byte >= 'A' && byte <= 'Z') || (byte >= '0' && byte <= '9') || byte == '_';
}

static string_view leadingName(string_view text)
{
    // Stops at the first byte outside ASCII letters, digits, "_", "." and "-", so the result may
    // be empty but is always plain ASCII.
    const auto isInName = [](char byte) { return isWordByte(byte) || byte == '.' || byte == '-'; };
    return {text.begin(), std::ranges::find_if_not(text, isInName)};
}

/// "…/home/wren/code"
static bool endsInParentOfAnyHome(string_view text)
{
    const auto parent = std::ranges::find_if(ProjectFolders::parents, [&](string_view p) { return text.ends_with(p); });
    if (parent == ProjectFolders::parents.end())
        return false;
    text.remove_suffix(parent->size());
    if (!text.ends_with('/'))
        return false;
    text.remove_suffix(1);
    // Takes the text back to the last slash, blank or quote: "/home/wren/code" has been cut to
    // "/home/wren", and `homes` is "/home/". The size check demands that a user name is left after
    // it.
    const string_view homes = text.substr(0, text.find_last_of("/ \t\n\v\f\r\"'") + 1);
    return homes.size() < text.size() && (homes.ends_with("/Users/") || homes.ends_with("/home/"));
}

/// "… Desktop"
static bool endsInWellKnownParent(string_view text)
{
    return std::ranges::any_of(std::array{"Desktop"sv, "Documents"sv, "Projects"sv}, [text](string_view parent) {
        // The byte before must not belong to a word: "~/Desktop" passes, "MyDesktop" doesn't.
        return text.ends_with(parent)
            && (text.size() == parent.size() || !isWordByte(text[text.size() - parent.size() - 1]));
    });
}

/// The slashes that may follow a parent folder. Most are ruled out by the byte before them.
static std::vector<size_t> promisingSlashes(string_view text)
{
    std::array<bool, 256> endsParent{};
    for (const string_view parent : ProjectFolders::parents)
        endsParent[uchar(parent.back())] = true;
    std::vector<size_t> slashes;
    // Starts at 1, because the loop reads the byte before each slash.
    for (size_t slash = text.find('/', 1); slash != string_view::npos; slash = text.find('/', slash + 1)) {
        if (endsParent[uchar(text[slash - 1])])
            slashes.push_back(slash);
    }
    return slashes;
}

static QStringList ranked(const std::map<string_view, int> &counts)
{
    std::vector<std::pair<string_view, int>> ranking(counts.begin(), counts.end());
    // The sort isn't stable, so names with equal counts come in no promised order.
    std::ranges::sort(ranking, std::greater(), [](const auto &entry) { return entry.second; });
    QStringList names;
    for (const auto &[name, count] : ranking)
        names << QString::fromLatin1(name.data(), qsizetype(name.size()));
    return names;
}

QStringList ProjectMentions::mostFrequentBelow(const QString &folderName, QByteArrayView bytes)
{
    const string_view text(bytes.data(), size_t(bytes.size()));
    const std::string folder = '/' + folderName.toStdString() + '/';
    std::map<string_view, int> counts;
    // Moves on by one byte only, since neighbouring mentions share a slash: "/src/src/x" counts
    // "src" and then "x". An empty name is counted too, and `projectWithin` skips it.
    for (size_t at = text.find(folder); at != string_view::npos; at = text.find(folder, at + 1))
        ++counts[leadingName(text.substr(at + folder.size()))];
    return ranked(counts);
}

QStringList ProjectMentions::mostFrequentFirst(QByteArrayView bytes)
{
    const string_view text(bytes.data(), size_t(bytes.size()));
    const std::vector<size_t> slashes = promisingSlashes(text);
    std::map<string_view, int> counts;
    for (const auto endsInParent : {endsInParentOfAnyHome, endsInWellKnownParent}) {
        size_t from = 0; // the end of the last mention: they never overlap
        for (const size_t slash : slashes) {
            // `from` never passes the next slash, because a name contains none, so the length
            // can't wrap around.
            if (!endsInParent(text.substr(from, slash - from)))
                continue;
            const string_view name = leadingName(text.substr(slash + 1));
            if (name.find_first_not_of('.') != string_view::npos)
                ++counts[name];
            from = slash + 1 + name.size();
        }
    }
    return ranked(counts);
}
