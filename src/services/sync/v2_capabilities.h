#pragma once

#include "utils/turns.h"

#include <QCoroTask>
#include <QJsonValue>
#include <QStringList>

#include <optional>

class ApiService;

// What the service offers of its second generation. Until a probe has answered, nothing.
class V2Capabilities
{
public:
    QCoro::Task<> probe(ApiService &api);               // after every sign-in; never fails
    void reset();                                       // a running probe counts no more

    bool isProbed() const { return m_isProbed; }        // a probe has ended, with whatever result
    bool isUnanswered() const { return m_isUnanswered; }        // the service refused for now
    bool supports(const QString &name) const;           // switched on for this account
    bool supportsGlobal(const QString &name) const;     // offered at all

private:
    void take(const QJsonValue &answer);

    bool m_isEnabled = false;
    QStringList m_supported;
    std::optional<QStringList> m_enabled;               // none: the service did not say
    QString m_minClient;
    bool m_isProbed = false;
    bool m_isUnanswered = false;
    Turns m_generation;
};
