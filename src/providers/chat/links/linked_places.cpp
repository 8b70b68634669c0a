#include "linked_places.h"

#include "services/chat/chat_service.h"
#include "services/transport/refusal.h"

std::optional<QJsonObject> LinkedPlaces::known(const QString &handle) const
{
    const auto found = m_known.constFind(handle);
    return found == m_known.cend() ? std::nullopt : std::optional(*found);
}

QCoro::Task<std::optional<QJsonObject>> LinkedPlaces::resolve(QString handle)
{
    const Turn session = m_session.current();
    const Answer answer = co_await ask(handle);
    if (!session.isCurrent())
        co_return std::nullopt;
    if (answer.place && answer.place != known(handle)) {
        m_known.insert(handle, *answer.place);
        emit changed(handle);
    } else if (answer.isUnknown && !m_known.contains(handle)) {
        m_unknown.insert(handle);
    }
    co_return known(handle);
}

// An older service tells of groups only under an address of their own.
QCoro::Task<LinkedPlaces::Answer> LinkedPlaces::ask(QString handle)
{
    const Turn session = m_session.current();
    Answer answer;
    try {
        answer.place = co_await m_service.resolveByZid(handle);
        co_return answer;
    } catch (const ApiException &error) {
        answer.isUnknown = isLastingRefusal(error.status);
    } catch (const std::exception &) {
    }
    if (!session.isCurrent())
        co_return answer;
    try {
        QJsonObject group = co_await m_service.resolveGroupByZid(handle);
        group.insert(QStringLiteral("type"), QStringLiteral("group"));
        answer.place = group;
    } catch (const std::exception &error) {
        answer.isUnknown = answer.isUnknown && isLastingRefusal(refusalStatus(std::current_exception()));
        qInfo("[GroupLinkPreview] ZID=%s ERROR: %s", qPrintable(handle), error.what());
    }
    co_return answer;
}

void LinkedPlaces::forgetAccount()
{
    m_session.next();
    m_known.clear();
    m_unknown.clear();
}
