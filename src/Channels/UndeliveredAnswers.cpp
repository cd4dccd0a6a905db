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

QString UndeliveredAnswers::keep(const QJsonObject &message, const QString &answer)
{
    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces);
    m_answers << QJsonObject{{"id"_L1, id},
                             {"channel"_L1, message["channel"_L1]},
                             {"from"_L1, message["from"_L1]},
                             {"chatId"_L1, message["chatId"_L1]},
                             {"text"_L1, answer}};
    while (m_answers.size() > mostAnswers)
        m_answers.removeFirst();
    save();
    return id;
}

void UndeliveredAnswers::forget(const QString &id)
{
    const auto stored =
        std::ranges::find_if(std::as_const(m_answers), [&id](const QJsonValue &each) { return each["id"_L1] == id; });
    if (stored == m_answers.constEnd())
        return;
    m_answers.removeAt(stored - m_answers.constBegin());
    save();
}

QJsonArray UndeliveredAnswers::waiting()
{
    QJsonArray allowed;
    for (const QJsonValue &each : std::as_const(m_answers)) {
        if (ChannelTurnAdmission::admit(each.toObject(), telegramAllowlistRaw(), imessageAllowlistRaw()))
            allowed << each;
    }
    if (allowed.size() < m_answers.size()) {
        m_answers = allowed;
        save();
    }
    return allowed;
}

void UndeliveredAnswers::save()
{
    m_writer.submit([path = m_file, answers = m_answers] {
        return JsonFile::save(path, answers, {.readers = Files::Readers::OwnerOnly});
    });
}
