#pragma once

#include "utils/clock.h"
#include "utils/deferred.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QHash>

#include <optional>

class ApiService;

// For how long the service hasn't taken which text or file, by whatever way, though it answered something else each time: this alone
// decides when what was written later waits no longer. A socket can't tell, as it may never open, or stay open while every call fails.
class UntakenTexts
{
public:
    explicit UntakenTexts(ApiService &api) : m_api(api) {}

    QCoro::Task<> note(QString clientOpId);                 // it has failed just now
    bool isStuck(const QString &clientOpId, milliseconds longest = longestHold) const;      // nothing waits for it any more

private:
    static constexpr milliseconds longestHold = std::chrono::seconds(298);      // the tenth attempt, five minutes after the first

    struct Refusals
    {
        milliseconds time{0};                               // without outages
        std::optional<milliseconds> latest;                 // none: nothing else was answered either
    };

    QCoro::Task<bool> isServiceThere();

    ApiService &m_api;
    Turns m_life;
    std::optional<milliseconds> m_asked;
    Deferred<bool> m_answer;
    QHash<QString, Refusals> m_refusals;
};
