/*
 * Collects log lines in memory and writes them to a text file on request. log() drops noise, folds
 * quick repeats into the newest entry, and otherwise appends and then trims by number and age.
 * Trimming works from the front, as entries stand in the order they came. exportAndShare() writes
 * what is left and passes the file to share, if that is set.
 */
#include "debug_log_service.h"

#include "utils/clock.h"

#include <QFile>

#include <algorithm>
#include <array>
#include <stdexcept>

using namespace std::chrono_literals;

namespace {

constexpr size_t mostEntries = 5000;
constexpr milliseconds longestAge = 1h;
constexpr milliseconds foldingTime = 2s;
const QString repeatSign = QStringLiteral(" ×");

// Found anywhere in a text, with case, so a longer line that contains one of these is dropped too.
const std::array blockedPatterns{
    "pusher:pong", "pusher_internal:subscription_succeeded", "WebSocket: Subscribed to private-chat",
    "Plain HTTPS response", "Plain HTTPS OK", "WS state changed (poll)", "Badge update", "Badge updated"};

// Indexed by the value of LogCategory, so the order must follow the enum. Padded to seven
// characters to keep the texts aligned.
const std::array categoryTags{"API    ", "WS     ", "CHAT   ", "UPLOAD ", "PROXY  ", "CALL   ",
                              "AUDIO  ", "ERROR  ", "AUTH   ", "PUSH   ", "V2     ", "GENERAL"};

bool isNoise(const QString &text)
{
    return std::any_of(blockedPatterns.begin(), blockedPatterns.end(),
                       [&](const char *pattern) { return text.contains(QLatin1String(pattern)); });
}

} // namespace

QString LogEntry::formatted() const
{
    return time.toString(u"HH:mm:ss.zzz") + " [" + QLatin1String(categoryTags[size_t(category)]) + "] " + text;
}

DebugLogService &DebugLogService::instance()
{
    static DebugLogService service;
    return service;
}

void DebugLogService::log(LogCategory category, const QString &text, bool isError)
{
    if (isNoise(text))
        return;
    const QDateTime now = Clock::current().now();
    // The time runs from the first of the repeats, not the latest: the same text at 0, 1 and 1.9 s
    // makes one entry ending in " ×3", at 2 s a new one. Only the text is compared, so the entry
    // keeps its first category, time and error flag.
    if (text == m_lastText && !m_entries.empty() && m_runStart.msecsTo(now) < foldingTime.count()) {
        ++m_repeats;
        m_entries.back().text = text.section(repeatSign, 0, 0) + repeatSign + QString::number(m_repeats);
        return;
    }
    m_lastText = text;
    m_repeats = 1;
    m_runStart = now;
    m_entries.push_back({now, category, text, isError});
    while (m_entries.size() > mostEntries)
        m_entries.pop_front();
    // Age is checked only when an entry is added; in a quiet log, older ones stay until then.
    const QDateTime oldest = now.addMSecs(-longestAge.count());
    while (!m_entries.empty() && m_entries.front().time < oldest)
        m_entries.pop_front();
}

QList<LogEntry> DebugLogService::entries() const
{
    return {m_entries.begin(), m_entries.end()};
}

void DebugLogService::clear()
{
    m_entries.clear();
    m_lastText.reset();
    m_repeats = 0;
}

QCoro::Task<> DebugLogService::exportAndShare()
{
    const QDateTime now = Clock::current().now();
    QStringList lines{"KOLTA Debug Log", "Exported: " + now.toString(u"yyyy-MM-dd HH:mm:ss.zzz"),
                      "Entries: " + QString::number(count()), QString(60, '='), ""};
    for (const auto &entry : m_entries)
        lines << entry.formatted();

    QFile file(temporaryFolder + "/kolta_log_" + now.toString(u"yyyyMMdd_HHmm") + ".txt");
    const QByteArray text = (lines.join('\n') + '\n').toUtf8();
    // flush() brings out errors that write() may leave in the buffer, before the file is offered
    // to anyone.
    if (!file.open(QIODevice::WriteOnly) || file.write(text) != text.size() || !file.flush())
        throw std::runtime_error("the log could not be written: " + file.errorString().toStdString());
    file.close();
    if (share)
        co_await share(file.fileName(), lines.first());
}
