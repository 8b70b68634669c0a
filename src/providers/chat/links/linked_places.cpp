#include "linked_places.h"

#include "services/chat/chat_service.h"

std::optional<QJsonObject> LinkedPlaces::known(const QString &handle) const
{
    const auto found = m_known.constFind(handle);
    return found == m_known.cend() ? std::nullopt : std::optional(*found);
}

QCoro::Task<std::optional<QJsonObject>> LinkedPlaces::resolve(QString handle)
{
    const Turn session = m_session.current();
    const std::optional<QJsonObject> place = co_await ask(handle);
    if (!session.isCurrent())
        co_return std::nullopt;
    if (place && place != known(handle)) {
        m_known.insert(handle, *place);
        emit changed(handle);
    } else if (!place && !m_known.contains(handle)) {
        m_unknown.insert(handle);
    }
    co_return known(handle);
}

// An older service tells of groups only under an address of their own.
QCoro::Task<std::optional<QJsonObject>> LinkedPlaces::ask(QString handle)
{
    const Turn session = m_session.current();
    try {
        const QJsonObject place = co_await m_service.resolveByZid(handle);
        co_return std::optional(place);
    } catch (const std::exception &) {
    }
    if (!session.isCurrent())
        co_return std::nullopt;
    try {
        QJsonObject group = co_await m_service.resolveGroupByZid(handle);
        group.insert(QStringLiteral("type"), QStringLiteral("group"));
        co_return std::optional(group);
    } catch (const std::exception &error) {
        qInfo("[GroupLinkPreview] ZID=%s ERROR: %s", qPrintable(handle), error.what());
    }
    co_return std::nullopt;
}

void LinkedPlaces::reset()
{
    m_session.next();
    m_known.clear();
    m_unknown.clear();
}
