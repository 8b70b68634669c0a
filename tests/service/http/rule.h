#pragma once

#include "connection.h"
#include "service/home.h"

#include <functional>

namespace standin {

// What shall happen to requests of one kind. It holds for every one that fits until remove(), or for as many as
// once() and times() say; of several rules that fit, the newest counts.
//
//   service.on("POST", "/chats/*/messages").once().dropAnswer();     // written, but the client never hears of it
//   auto &slow = service.on("GET", "/chats").hold();  …  slow.release();
//
// Functions handed in run where the service runs.
class Rule
{
public:
    Rule(Home &home, const QString &method, const QString &pattern);

    // Which requests
    Rule &once() { return times(1); }
    Rule &times(int count);
    Rule &skip(int count);                                      // lets the first ones pass
    Rule &from(Id user);
    Rule &when(std::function<bool(const Request &)> condition); // asked at the head: there is no body yet
    void remove();

    // In place of the call: it has no effect …
    Rule &answer(int status, const QByteArray &body = "{}", const QByteArray &type = "application/json");
    Rule &answer(int status, const QJsonObject &body);
    Rule &answer(std::function<Answer(const Request &)> answer);
    Rule &afterActing();                                        // … unless this is said: it counts, then answer() goes out
    Rule &dropConnection();                                     // it breaks behind the head of an answer

    // After the call took effect
    Rule &then(std::function<void()> action);                   // before the answer leaves: send events, say
    Rule &change(std::function<void(Answer &)> change);
    Rule &changeObject(std::function<void(QJsonObject &)> change);
    Rule &changeList(std::function<void(QJsonArray &)> change);
    Rule &dropAnswer();                                         // the same, but the call counted
    Rule &delay(int milliseconds);
    Rule &hold();                                               // until release()

    // How bodies travel
    Rule &breakAfter(qint64 bytes);                             // 0 = the head alone
    Rule &pauseAfter(qint64 bytes);                             // until release()
    Rule &pace(qint64 bytes, int everyMilliseconds);
    Rule &unknownLength();
    Rule &stopReadingAfter(qint64 bytes);                       // an upload stalls

    void release();                                             // all that wait now
    void releaseNewest();
    int count() const;                                          // requests it was applied to
    int waiting() const;                                        // of them, how many hold() or pauseAfter() keeps

private:
    friend class Dispatcher;

    template<typename F>
    Rule &set(F change)
    {
        m_home.run(change);
        return *this;
    }
    bool takes(const Request &request);

    Home &m_home;
    QString m_method;
    QString m_pattern;
    int m_left = -1;                                            // -1 = without end
    int m_skip = 0;
    int m_count = 0;
    Id m_user = 0;
    std::function<bool(const Request &)> m_condition;

    std::function<Answer(const Request &)> m_answer;
    bool m_actsFirst = false;
    bool m_dropsConnection = false;
    bool m_dropsAnswer = false;
    bool m_holds = false;
    int m_delay = 0;
    qint64 m_readLimit = -1;
    std::function<void()> m_then;
    QList<std::function<void(Answer &)>> m_changes;
    Delivery m_delivery;
    QList<std::function<void()>> m_waiting;
};

}
