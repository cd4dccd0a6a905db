/*
 * Keeps answers in a JSON file until they are reported as sent, so that they outlast the program.
 * expect() stores an entry with an apology as its text, keep() puts the real answer in its place,
 * waiting() hands out the ready ones and forget() removes one. Changes are made in memory first
 * and then written in the background.
 */
#include "Channels/UndeliveredAnswers.h"

#include "Channels/ChannelTurnAdmission.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"
#include "Settings/ChannelSettings.h"

#include <QUuid>

using namespace BrillhavenSettings;
using namespace Qt::StringLiterals;

constexpr qsizetype mostAnswers = 50;

UndeliveredAnswers::UndeliveredAnswers()
    : m_file(BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/undelivered-answers.json"_L1),
      m_answers(JsonFile::load<QJsonArray>(m_file).value_or(QJsonArray()))
{
}

UndeliveredAnswers &UndeliveredAnswers::shared()
{
    return Platform::current().shared<UndeliveredAnswers>();
}

QString UndeliveredAnswers::expect(const QJsonObject &message)
{
    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    m_answers << QJsonObject{{"id"_L1, id},
                             {"channel"_L1, message["channel"_L1]},
                             {"from"_L1, message["from"_L1]},
                             {"chatId"_L1, message["chatId"_L1]},
                             {"text"_L1, u"Brillhaven ended before it had an answer. Please ask again."_s}};
    // Not written to the file: after a new launch this set is empty, and the stored apology counts
    // as ready.
    m_expected << id;
    // The 51st entry pushes out the oldest, even if that one is still being worked on; keep() then
    // finds nothing and returns.
    while (m_answers.size() > mostAnswers)
        m_answers.removeFirst();
    save();
    return id;
}

QJsonArray::iterator UndeliveredAnswers::find(const QString &id)
{
    return std::find_if(m_answers.begin(), m_answers.end(),
                        [&id](const QJsonValue &each) { return each["id"_L1] == id; });
}

void UndeliveredAnswers::keep(const QString &id, const QString &answer)
{
    m_expected.remove(id);
    const auto stored = find(id);
    if (stored == m_answers.end())
        return;
    // toObject() gives a copy, so the changed entry has to be written back.
    QJsonObject entry = stored->toObject();
    entry["text"_L1] = answer;
    *stored = entry;
    save();
}

void UndeliveredAnswers::forget(const QString &id)
{
    const auto stored = find(id);
    if (stored == m_answers.end())
        return;
    m_answers.erase(stored);
    save();
}

QJsonArray UndeliveredAnswers::waiting()
{
    QJsonArray allowed, ready;
    for (const QJsonValue &each : std::as_const(m_answers)) {
        // Asked again each time, because the allow-lists may have changed since the message came.
        if (!ChannelTurnAdmission::admit(each.toObject(), telegramAllowlistRaw(), imessageAllowlistRaw()))
            continue;
        allowed << each;
        if (!m_expected.contains(each["id"_L1].toString()))
            ready << each;
    }
    // Writes only if something was dropped, as the gateway may ask often.
    if (allowed.size() < m_answers.size()) {
        m_answers = allowed;
        save();
    }
    return ready;
}

void UndeliveredAnswers::save()
{
    // The path and the answers are copied, so later changes do not reach a write that is under
    // way.
    m_writer.submit([path = m_file, answers = m_answers] {
        return JsonFile::save(path, answers, {.readers = Files::Readers::OwnerOnly});
    });
}
