#pragma once

#include "curl_library.h"

#include <QNetworkReply>
#include <QSocketNotifier>
#include <QTimer>

#include <map>

// An answer of a host that nobody vouches for. Qt's client reads a head for as long as more of it comes, hears nothing meanwhile,
// and keeps it all: what is still on its way there can't be stopped. So this one comes through curl.
class ForeignReply : public QNetworkReply
{
public:
    ForeignReply(const QNetworkRequest &request, QObject *parent);
    ~ForeignReply() override;

    void abort() override;
    qint64 bytesAvailable() const override { return QNetworkReply::bytesAvailable() + m_content.size(); }
    bool isSequential() const override { return true; }

protected:
    qint64 readData(char *data, qint64 most) override;

private:
    void chooseWay();
    void watch(curl_socket_t socket, int events);
    void goOn(curl_socket_t socket = CURL_SOCKET_TIMEOUT, int event = 0);
    size_t takeHead(QLatin1StringView line);
    void end(NetworkError error, const QString &text);

    const Curl &m_curl = Curl::read();
    CURL *const m_transfer = m_curl.easy_init();            // first: it prepares the library
    CURLM *const m_connections = m_curl.multi_init();
    curl_slist *m_headers = nullptr;
    curl_slist *m_addresses = nullptr;
    std::map<std::pair<curl_socket_t, QSocketNotifier::Type>, QSocketNotifier> m_watched;
    QTimer m_next;                                          // by the machine's time, as curl measures it
    size_t m_headSize = 0;
    qint64 m_contentSize = 0;
    QByteArray m_content;                                   // and not yet read
};
