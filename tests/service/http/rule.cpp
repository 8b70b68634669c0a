/*
 * Holds what a test wants done with matching requests and decides which requests those are. The
 * setters store their values through m_home.run(), and Dispatcher reads them when it carries the
 * rule out. takes() does the matching and the counting; m_waiting collects what hold() and
 * pauseAfter() keep back until a release.
 */
#include "rule.h"

namespace standin {

Rule::Rule(Home &home, const QString &method, const QString &pattern)
    : m_home(home), m_method(method), m_pattern(pattern)
{
}

Rule &Rule::times(int count) { return set([&] { m_left = count; }); }
Rule &Rule::skip(int count) { return set([&] { m_skip = count; }); }
Rule &Rule::from(Id user) { return set([&] { m_user = user; }); }
Rule &Rule::when(std::function<bool(const Request &)> condition) { return set([&] { m_condition = condition; }); }
// Nothing fits with m_left at 0. The object itself stays, so references to it remain valid.
void Rule::remove() { set([&] { m_left = 0; }); }

Rule &Rule::answer(int status, const QByteArray &body, const QByteArray &type)
{
    // A fixed answer is wrapped in a function, so Dispatcher has just one kind to deal with.
    return answer([answer = Answer(status, body, type)](const Request &) { return answer; });
}

Rule &Rule::answer(int status, const QJsonObject &body)
{
    return answer([answer = Answer(body, status)](const Request &) { return answer; });
}

Rule &Rule::answer(std::function<Answer(const Request &)> answer) { return set([&] { m_answer = answer; }); }
Rule &Rule::afterActing() { return set([&] { m_actsFirst = true; }); }
Rule &Rule::dropConnection() { return set([&] { m_dropsConnection = true; }); }

Rule &Rule::then(std::function<void()> action) { return set([&] { m_then = action; }); }
// Changes add up and run in the order they were given, while a second answer() or then() replaces
// the first.
Rule &Rule::change(std::function<void(Answer &)> change) { return set([&] { m_changes << change; }); }

Rule &Rule::changeObject(std::function<void(QJsonObject &)> change)
{
    // The body is parsed, changed and written back, so later changes see the result of earlier
    // ones.
    return this->change([change](Answer &answer) {
        QJsonObject body = answer.object();
        change(body);
        answer.body = QJsonDocument(body).toJson(QJsonDocument::Compact);
    });
}

Rule &Rule::changeList(std::function<void(QJsonArray &)> change)
{
    return this->change([change](Answer &answer) {
        QJsonArray body = answer.array();
        change(body);
        answer.body = QJsonDocument(body).toJson(QJsonDocument::Compact);
    });
}

Rule &Rule::dropAnswer() { return set([&] { m_dropsAnswer = true; }); }
Rule &Rule::delay(int milliseconds) { return set([&] { m_delay = milliseconds; }); }
Rule &Rule::hold() { return set([&] { m_holds = true; }); }

Rule &Rule::breakAfter(qint64 bytes) { return set([&] { m_delivery.breakAfter = bytes; }); }
Rule &Rule::pauseAfter(qint64 bytes) { return set([&] { m_delivery.pauseAfter = bytes; }); }
Rule &Rule::unknownLength() { return set([&] { m_delivery.isLengthKnown = false; }); }
Rule &Rule::stopReadingAfter(qint64 bytes) { return set([&] { m_readLimit = bytes; }); }

Rule &Rule::pace(qint64 bytes, int everyMilliseconds)
{
    // Step and interval are set in one run, so they change together.
    return set([&] {
        m_delivery.step = bytes;
        m_delivery.stepEvery = everyMilliseconds;
    });
}

void Rule::release()
{
    m_home.run([&] {
        // The list is emptied before the calls. An answer that was held and also pauses adds its
        // resume() while it is being sent, and that waits for the next release.
        for (const auto &go : std::exchange(m_waiting, {}))
            go();
    });
}

void Rule::releaseNewest()
{
    m_home.run([&] {
        // The entry is removed before it is called, so one that it adds itself is kept.
        if (!m_waiting.isEmpty())
            m_waiting.takeLast()();
    });
}

int Rule::count() const { return m_home.run([&] { return m_count; }); }
int Rule::waiting() const { return m_home.run([&] { return int(m_waiting.size()); }); }

// Changes the counters, so it may be asked once per request.
bool Rule::takes(const Request &request)
{
    // The condition comes last and is asked only about requests that fit otherwise. User 0 in the
    // rule means anybody.
    const bool fits = m_left != 0 && (m_method == u"*" || m_method == request.method)
        && pathFits(request.path, m_pattern) && (m_user == 0 || m_user == request.user)
        && (!m_condition || m_condition(request));
    if (!fits)
        return false;
    // Skipped requests use up neither m_left nor m_count. After skip(1).times(2) the first request
    // is let pass, the second and third are taken, and the fourth no longer fits.
    if (m_skip > 0) {
        --m_skip;
        return false;
    }
    // The endless -1 is left alone.
    if (m_left > 0)
        --m_left;
    ++m_count;
    return true;
}

}
