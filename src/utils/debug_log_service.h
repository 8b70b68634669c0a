#pragma once

#include <QCoroTask>
#include <QDateTime>
#include <QList>
#include <QString>

#include <deque>
#include <functional>
#include <optional>

enum class LogCategory { api, ws, chat, upload, proxy, call, audio, error, auth, push, v2, general };

struct LogEntry
{
    QDateTime time;
    LogCategory category = LogCategory::general;
    QString text;
    bool isError = false;

    QString formatted() const;
};

// The program's diagnostic log: recent events of this run, in memory. Never write secrets or message texts.
class DebugLogService
{
public:
    static DebugLogService &instance();

    void log(LogCategory category, const QString &text, bool isError = false);
    QList<LogEntry> entries() const;        // oldest first
    int count() const { return int(m_entries.size()); }
    void clear();

    // Writes everything to a text file and offers it for sharing. Fails when the file can't be written.
    QCoro::Task<> exportAndShare();
    QString temporaryFolder;                                            // where that file lies
    std::function<QCoro::Task<>(QString path, QString text)> share;     // shows the ways to pass it on

    static void api(const QString &text) { instance().log(LogCategory::api, text); }
    static void ws(const QString &text) { instance().log(LogCategory::ws, text); }
    static void chat(const QString &text) { instance().log(LogCategory::chat, text); }
    static void call(const QString &text) { instance().log(LogCategory::call, text); }
    static void audio(const QString &text, bool isError = false) { instance().log(LogCategory::audio, text, isError); }
    static void auth(const QString &text) { instance().log(LogCategory::auth, text); }
    static void push(const QString &text) { instance().log(LogCategory::push, text); }
    static void general(const QString &text) { instance().log(LogCategory::general, text); }
    static void upload(const QString &text, bool isError = false) { instance().log(LogCategory::upload, text, isError); }
    static void v2(const QString &text, bool isError = false) { instance().log(LogCategory::v2, text, isError); }
    static void error(const QString &text) { instance().log(LogCategory::error, text, true); }

private:
    std::deque<LogEntry> m_entries;
    std::optional<QString> m_lastText;
    int m_repeats = 0;
    QDateTime m_runStart;
};
