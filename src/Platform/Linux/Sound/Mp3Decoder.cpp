/*
 * Decodes MP3 piece by piece with libmpg123, looked up at run time, into 16-bit mono sound at the
 * speaker's rate. The constructor prepares one handle; each call of decode feeds it a piece and
 * reads all sound that is complete, while an unfinished frame waits in the handle for the next
 * piece. Without a handle decode gives nullopt.
 */
#include "Platform/Facilities/Mp3Decoder.h"

#include "Platform/Facilities/Speaker.h"

#include <QLibrary>

#include <mpg123.h>

using namespace Qt::StringLiterals;

namespace {

struct Mpg123
{
    QLibrary library{u"mpg123"_s, 0};
#define MPG123_MEMBER(member, name) decltype(&name) member = reinterpret_cast<decltype(&name)>(library.resolve(#name))
    MPG123_MEMBER(make, mpg123_new);
    MPG123_MEMBER(destroy, mpg123_delete);
    MPG123_MEMBER(param, mpg123_param2);
    MPG123_MEMBER(formatNone, mpg123_format_none);
    MPG123_MEMBER(format, mpg123_format);
    MPG123_MEMBER(openFeed, mpg123_open_feed);
    MPG123_MEMBER(feed, mpg123_feed);
    MPG123_MEMBER(read, mpg123_read);
#undef MPG123_MEMBER
};

const Mpg123 &mpg123()
{
    // Never destroyed, so the functions remain for a decoder that ends while the program exits.
    static const Mpg123 &functions = *new Mpg123;
    return functions;
}

} // namespace

Mp3Decoder::Mp3Decoder()
{
    if (mpg123().param) // the newest of the functions: with it the library has them all
        m_handle = mpg123().make(nullptr, nullptr);
    if (!m_handle)
        return;
    mpg123().param(m_handle, MPG123_ADD_FLAGS, MPG123_QUIET, 0);
    // Clears the formats accepted by default, so that the one set next is the only output.
    mpg123().formatNone(m_handle);
    mpg123().format(m_handle, Speaker::sampleRate, MPG123_MONO, MPG123_ENC_SIGNED_16);
    mpg123().openFeed(m_handle);
}

Mp3Decoder::~Mp3Decoder()
{
    if (m_handle)
        mpg123().destroy(m_handle);
}

std::optional<QByteArray> Mp3Decoder::decode(QByteArrayView piece)
{
    const auto *bytes = reinterpret_cast<const unsigned char *>(piece.data());
    if (!m_handle || (!piece.isEmpty() && mpg123().feed(m_handle, bytes, size_t(piece.size())) != MPG123_OK))
        return std::nullopt;
    QByteArray pcm;
    int outcome = MPG123_OK;
    // MPG123_NEW_FORMAT only announces the format, so reading goes on after it until more input is
    // needed.
    while (outcome == MPG123_OK || outcome == MPG123_NEW_FORMAT) {
        char part[8192];
        size_t size = 0;
        outcome = mpg123().read(m_handle, part, sizeof part, &size);
        pcm.append(part, qsizetype(size));
    }
    return outcome == MPG123_NEED_MORE || outcome == MPG123_DONE ? std::optional(pcm) : std::nullopt;
}
