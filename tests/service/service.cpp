/*
 * Gives tests a plain set of calls over the World, which holds the state of the service. Nearly
 * every method passes a small action to with(), which runs it through Home where the service lives
 * and brings back the result, so callers on another thread do not touch the World directly. Acting
 * as a user goes through call() and the router, while setup and control go straight to the parts
 * of the World. start() must come before clients can connect, but people and chats can be made
 * earlier.
 */
#include "service.h"

#include "domains/accounts.h"
#include "domains/chats.h"
#include "domains/contacts.h"
#include "domains/files.h"
#include "domains/groups.h"
#include "domains/presence.h"
#include "domains/pushes.h"
#include "domains/qr_sign_in.h"
#include "domains/sync.h"

#include <QMimeDatabase>

namespace standin {

// With OwnThread, Home moves to the new thread before anything runs on it. The World is then made
// through run(), so that what it creates belongs to the thread that will use it.
Service::Service(Place place)
    : m_home(std::make_unique<Home>())
{
    if (place == OwnThread) {
        m_thread = std::make_unique<QThread>();
        m_home->moveToThread(m_thread.get());
        m_thread->start();
    }
    m_home->run([this] { m_world = std::make_unique<World>(*m_home); });
}

Service::~Service()
{
    // The World has to go first, and through run(), while its thread still has an event loop. Only
    // then is the thread told to quit and waited for.
    m_home->run([this] { m_world.reset(); });
    if (m_thread) {
        m_thread->quit();
        m_thread->wait();
    }
}

QString Service::start(quint16 port)
{
    // A restart without a port takes the one from the last origin, so clients that know the
    // address can come back after stop().
    if (port == 0 && !m_origin.isEmpty())
        port = QUrl(m_origin).port();
    const quint16 taken = with([=](World &world) { return world.dispatcher.listen(port) ? world.dispatcher.port() : 0; });
    // Port 0 stands for a failed listen, since a port really in use is never 0.
    if (taken == 0)
        throw std::runtime_error("the service cannot listen on port " + std::to_string(port));
    return m_origin = "http://127.0.0.1:" + QString::number(taken);
}

void Service::stop()
{
    with([](World &world) {
        // Closing comes first, so that a client whose socket is cut cannot connect again at once.
        // 0 cuts everybody.
        world.dispatcher.close();
        world.hub.cut(0);
    });
}

Id Service::addUser(const QString &name, const QString &email, const QString &password)
{
    return with([&](World &world) {
        User &user = world.accounts->add(name, email, password);
        // The default email contains the id, which exists only after add(), so it is filled in
        // afterwards.
        if (email.isEmpty())
            user.email = QString("user%1@example.org").arg(user.id);
        return user.id;
    });
}

Id Service::addOfficial(const QString &name)
{
    return with([&](World &world) { return world.accounts->addOfficial(name).id; });
}

QString Service::issueToken(Id user, const QString &deviceId)
{
    const QJsonObject device{{"platform", "windows"}, {"device_id", deviceId}};
    return with([&](World &world) { return world.accounts->open(user, device).token; });
}

void Service::endToken(const QString &token)
{
    with([&](World &world) { world.accounts->end(token); });
}

void Service::makeContacts(Id one, Id other)
{
    // Both halves are done in one action: one asks, the other accepts.
    with([&](World &world) {
        world.contacts->ask(one, other);
        world.contacts->accept(other, one);
    });
}

Id Service::personalChat(Id one, Id other)
{
    return with([&](World &world) { return world.chatList->personal(one, other).id; });
}

Id Service::group(const QString &name, Id owner, const QList<Id> &others)
{
    return with([&](World &world) { return world.groups->create(name, owner, others).id; });
}

Answer Service::call(Id user, const QString &method, const QString &path, const QJsonObject &body)
{
    Request request;
    request.method = method;
    // Splits at the first question mark: "/chats/7/messages?limit=20" gives the path
    // "/chats/7/messages" and the query "limit=20". Without one the query is empty.
    request.path = path.section('?', 0, 0);
    request.query = QUrlQuery(path.section('?', 1));
    request.body = QJsonDocument(body).toJson();
    request.user = user;
    request.isRest = true;
    const Answer answer = with([&](World &world) { return world.router.route(request, {}); });
    // A refusal becomes an exception with the status, method, path and body, so write() and
    // sendFile() read an id only from a successful answer.
    if (!answer.isSuccess())
        throw Refusal(answer.status, QString("%1 %2: %3").arg(method, path, QString::fromUtf8(answer.body)));
    return answer;
}

Id Service::write(Id user, Id chat, const QString &text, const QJsonObject &more)
{
    QJsonObject body = more;
    // Set after the copy, so `text` wins over a "text" in `more`.
    body["text"] = text;
    return call(user, "POST", QString("/chats/%1/messages").arg(chat), body).object()["id"].toInteger();
}

Id Service::sendFile(Id user, Id chat, const QString &name, const QByteArray &data, const QJsonObject &more)
{
    const QString type = QMimeDatabase().mimeTypeForFileNameAndData(name, data).name();
    QJsonObject body = more;
    // The file is stored directly, without an upload request, and the message then refers to it by
    // id.
    body["stored_file_id"] = with([&](World &world) { return world.files->add({name, type, data}).id; });
    return call(user, "POST", QString("/chats/%1/media").arg(chat), body).object()["id"].toInteger();
}

void Service::setOnline(Id user, bool isOnline)
{
    with([&](World &world) { world.presence->setOnline(user, isOnline); });
}

Rule &Service::on(const QString &method, const QString &pattern)
{
    // with() returns by value, which would copy the rule. A pointer passes through it, so the
    // caller changes the rule that the dispatcher holds.
    return *with([&](World &world) { return &world.dispatcher.addRule(method, pattern); });
}

QList<Request> Service::requests(const QString &method, const QString &pattern) const
{
    return with([&](World &world) { return world.dispatcher.requests(method, pattern); });
}

void Service::forgetRequests()
{
    with([](World &world) { world.dispatcher.forgetRequests(); });
}

void Service::hold(Traffic::NameOfPort nameOfPort)
{
    with([&](World &world) { world.traffic.hold(nameOfPort); });
}

bool Service::letOneGo(const std::function<int(int)> &choose)
{
    return with([&](World &world) { return world.traffic.letOneGo(choose); });
}

EventRule &Service::events(const QString &name)
{
    return *with([&](World &world) { return &world.hub.addRule(name); });
}

void Service::sendToChat(Id chat, const QString &event, const QJsonObject &data)
{
    with([&](World &world) { world.hub.send({"private-chat." + QString::number(chat), event, data}); });
}

void Service::sendToUser(Id user, const QString &event, const QJsonObject &data)
{
    with([&](World &world) { world.hub.send({"private-user." + QString::number(user), event, data}); });
}

void Service::sendText(Id user, const QString &text)
{
    with([&](World &world) { world.hub.sendText(user, text); });
}

void Service::cutSockets(Id user)
{
    with([&](World &world) { world.hub.cut(user); });
}

void Service::refuseSockets(bool isRefusing)
{
    // The old rule goes first, so repeated calls never leave two of them, and a call with false
    // only removes.
    if (m_refusal)
        m_refusal->remove();
    m_refusal = isRefusing ? &on("GET", "/app/*").answer(503) : nullptr;
}

void Service::silence(bool isSilent)
{
    with([&](World &world) { world.hub.setSilent(isSilent); });
}

int Service::socketCount(Id user) const
{
    return with([&](World &world) {
        const auto &clients = world.hub.clients();
        return int(std::count_if(clients.begin(), clients.end(), [&](auto &c) { return user == 0 || c->user == user; }));
    });
}

QStringList Service::channels(Id user) const
{
    return with([&](World &world) {
        // A set, because several sockets of one user may have the same channel; it is listed once,
        // in no fixed order.
        QSet<QString> channels;
        for (const auto &client : world.hub.clients()) {
            if (client->user == user)
                channels += client->channels;
        }
        return QStringList(channels.values());
    });
}

void Service::setCapabilities(const QStringList &names)
{
    with([&](World &world) { world.sync->setCapabilities(names); });
}

void Service::requireResync(int times)
{
    with([&](World &world) { world.presence->requireResync(times); });
}

void Service::setFreeStorage(Id owner, qint64 bytes)
{
    with([&](World &world) { world.files->setFree(owner, bytes); });
}

void Service::scanCode(const QString &token, Id user)
{
    with([&](World &world) { world.qrSignIn->scan(token, user); });
}

void Service::confirmCode(const QString &token, Id user)
{
    with([&](World &world) { world.qrSignIn->confirm(token, user); });
}

void Service::rejectCode(const QString &token)
{
    with([&](World &world) { world.qrSignIn->reject(token); });
}

void Service::passTime(std::chrono::milliseconds time)
{
    with([&](World &world) { world.deadlines.pass(time); });
}

void Service::setClock(std::function<QDateTime()> clock)
{
    with([&](World &world) { world.deadlines.time = clock; });
}

QList<Letter> Service::letters() const
{
    // The list comes back as a copy, so letters mailed later do not appear in it.
    return with([](World &world) { return world.accounts->letters(); });
}

QList<Push> Service::pushes() const
{
    return with([](World &world) { return world.pushes->sent(); });
}

void Service::push(const Push &push)
{
    with([&](World &world) { world.pushes->send(push); });
}

}
