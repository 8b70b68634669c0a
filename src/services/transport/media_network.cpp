#include "media_network.h"

#include "download_rules.h"
#include "foreign_reply.h"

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
    // Whoever still waits for a file when the program ends keeps it for ever. Its connections have a thread, too.
    connect(theThread, &QThread::finished, network.get(), [network = network.get()] { network->m_connections.reset(); });
    return network;
}

QNetworkReply *MediaNetwork::get(const QNetworkRequest &request)
{
    const bool isForeign = request.attribute(foreignHost).isValid();
    if (isForeign && Curl::read().file.isLoaded())
        return new ForeignReply(request, this);
    if (!m_connections)
        m_connections.emplace();
    return m_connections->get(isForeign ? QNetworkRequest() : request);         // without an address it fails
}
