#include "v2_capabilities.h"

#include "services/transport/api_service.h"
#include "services/transport/refusal.h"
#include "utils/debug_log_service.h"
#include "utils/json.h"

using namespace Qt::Literals::StringLiterals;

namespace {

QString typeName(const QJsonValue &value)
{
    switch (value.type()) {
    case QJsonValue::Array: return u"list"_s;
    case QJsonValue::String: return u"text"_s;
    case QJsonValue::Double: return u"number"_s;
    case QJsonValue::Bool: return u"bool"_s;
    default: return u"null"_s;
    }
}

// None when the list is missing; throws when something else stands in its place.
std::optional<QStringList> names(const QJsonValue &value)
{
    if (value.isUndefined() || value.isNull())
        return std::nullopt;
    if (!value.isArray())
        throw JsonError(typeName(value) + u" in the place of a list"_s);
    QStringList texts;
    for (const QJsonValue &item : value.toArray())
        texts << (item.isString() ? item.toString() : QString::fromUtf8(json::compact(item)));
    return texts;
}

QString bracketed(const QStringList &names)
{
    return u'[' + names.join(u',') + u']';
}

} // namespace

QCoro::Task<> V2Capabilities::probe(ApiService &api)
{
    const Turn generation = m_generation.current();
    try {
        const QJsonValue answer = co_await api.get(u"/v2/capabilities"_s);
        if (!generation.isCurrent())
            co_return;
        m_isUnanswered = false;
        take(answer);
    } catch (const std::exception &error) {
        if (!generation.isCurrent())
            co_return;
        m_isEnabled = false;
        m_supported.clear();
        m_enabled.reset();
        m_isProbed = true;
        m_isUnanswered = isPassing(std::current_exception());
        DebugLogService::v2("capabilities probe failed (staying on v1): "_L1 + QString::fromUtf8(error.what()), true);
    }
}

void V2Capabilities::take(const QJsonValue &answer)
{
    if (!answer.isObject()) {
        m_isProbed = true;
        DebugLogService::v2(u"capabilities: unexpected response shape (%1)"_s.arg(typeName(answer)), true);
        return;
    }
    const QJsonValue enabled = answer["v2_enabled"_L1];
    m_isEnabled = json::flag(enabled) || enabled == "1"_L1 || enabled == "true"_L1;
    m_supported = names(answer["supported_caps"_L1]).value_or(QStringList());
    m_enabled = names(answer["enabled_caps"_L1]);
    m_minClient = json::text(answer["min_supported_client_version"_L1]);
    m_isProbed = true;
    DebugLogService::v2(u"capabilities: enabled=%1 caps=%2 enabledCaps=%3 minClient=%4"_s
                            .arg(m_isEnabled ? u"true"_s : u"false"_s, bracketed(m_supported),
                                 m_enabled ? bracketed(*m_enabled) : u"n/a"_s,
                                 m_minClient.isNull() ? u"null"_s : m_minClient));
}

bool V2Capabilities::supports(const QString &name) const
{
    return m_enabled ? m_enabled->contains(name) : m_isEnabled && m_supported.contains(name);
}

bool V2Capabilities::supportsGlobal(const QString &name) const
{
    return m_supported.contains(name) || (m_enabled && m_enabled->contains(name));
}

void V2Capabilities::reset()
{
    m_generation.next();
    m_isEnabled = false;
    m_supported.clear();
    m_enabled.reset();
    m_minClient.clear();
    m_isProbed = false;
    m_isUnanswered = false;
}
