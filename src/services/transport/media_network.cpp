#include "media_network.h"

#include <QCoreApplication>
#include <QThread>

namespace {

QThread *theThread = nullptr;

QThread *startedThread()
{
    if (theThread)
        return theThread;
    theThread = new QThread;
    theThread->start();
    qAddPostRoutine([] {                    // it ends with the application
        theThread->quit();
        theThread->wait();
        delete std::exchange(theThread, nullptr);
    });
    return theThread;
}

} // namespace

std::shared_ptr<MediaNetwork> MediaNetwork::make()
{
    const std::shared_ptr<MediaNetwork> network(new MediaNetwork, std::mem_fn(&QObject::deleteLater));
    network->moveToThread(startedThread());
    return network;
}

QNetworkReply *MediaNetwork::get(const QNetworkRequest &request)
{
    if (!m_connections)
        m_connections.emplace();
    return m_connections->get(request);
}
