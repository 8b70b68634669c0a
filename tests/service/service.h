#pragma once

#include "http/rule.h"
#include "post.h"
#include "socket/event_rule.h"
#include "traffic.h"

#include <chrono>
#include <memory>

namespace standin {

class World;

// The messaging service, as tests and demonstrations use it: REST, files, storage and the socket on one port of
// this machine, with real state behind them. Whatever one client does, the others see. Of clients it takes only what
// http/terms.cpp lists; anything else is refused with 422 and, with kit/strict_service.h, fails the test.
//
//   standin::Service service;
//   const QString origin = service.start();                    // "http://127.0.0.1:PORT"
//   const auto anna = service.addUser("Анна"), boris = service.addUser("Борис");
//   const auto chat = service.personalChat(anna, boris);
//   service.write(boris, chat, "привет");                      // Anna's client gets it now
//   service.call(boris, "POST", QString("/chats/%1/typing").arg(chat));      // any other thing a person can do
//   service.on("POST", "/chats/*/messages").once().answer(503);              // rule.h
//   service.events("message.sent").hold();                                   // event_rule.h
//
// It runs on the event loop of the thread that made it, or on a thread of its own: then a test may block and still
// be answered. Its time is the machine's, unless setClock() gives it another.
class Service
{
public:
    enum Place { SameThread, OwnThread };

    explicit Service(Place place = SameThread);
    ~Service();

    QString start(quint16 port = 0);                            // 0 = any free one, later the same; answers the origin
    void stop();                                                // unreachable until start(); the state stays
    QString origin() const { return m_origin; }

    // People. Their email, when none is given, is "user<id>@example.org".
    Id addUser(const QString &name, const QString &email = {}, const QString &password = "password");
    Id addOfficial(const QString &name);                        // the service's own account
    QString issueToken(Id user, const QString &deviceId = {});  // for a test that skips the sign-in
    void endToken(const QString &token);                        // it answers 401 from now on
    void makeContacts(Id one, Id other);

    // Chats. Groups have their creator's system message as the first one.
    Id personalChat(Id one, Id other);                          // the same twice = the self chat
    Id group(const QString &name, Id owner, const QList<Id> &others);

    // Acting as somebody: exactly what a client's request would do, without rules and records. Throws
    // Refusal (http/answer.h) where the service refuses.
    Answer call(Id user, const QString &method, const QString &path, const QJsonObject &body = {});
    Id write(Id user, Id chat, const QString &text, const QJsonObject &more = {});      // "reply_to_id", "meta"

    // With a file: the type is found by its name and bytes. `more` has the fields of the upload: "text", "is_voice", …
    Id sendFile(Id user, Id chat, const QString &name, const QByteArray &data, const QJsonObject &more = {});
    void setOnline(Id user, bool isOnline = true);              // as if with a phone in hand

    // Requests. Paths are those below the REST base; others as they are: "/media/...", "/app/*" for the socket.
    Rule &on(const QString &method, const QString &pattern);
    QList<Request> requests(const QString &method, const QString &pattern) const;
    void forgetRequests();

    // Events and sockets. A user of 0 means everybody.
    EventRule &events(const QString &name = "*");
    void sendToChat(Id chat, const QString &event, const QJsonObject &data);            // past all rules, unnumbered
    void sendToUser(Id user, const QString &event, const QJsonObject &data);
    void sendText(Id user, const QString &text);                                        // any text, as a frame
    void cutSockets(Id user = 0);
    void refuseSockets(bool isRefusing = true);                 // those that are open stay
    void silence(bool isSilent = true);                         // sockets stay open, but nothing comes
    int socketCount(Id user = 0) const;
    QStringList channels(Id user) const;                        // subscribed now, by any socket of that user

    // The second generation: "write_v2", "read_v2", "multi_device_v2"; all are on at first.
    void setCapabilities(const QStringList &names);

    void requireResync(int times = 1);                          // in the next answers of /v2/sessions/connect

    void setFreeStorage(Id owner, qint64 bytes);                // of a person, a group or a channel

    // The phone that scans the code of a sign-in
    void scanCode(const QString &token, Id user);
    void confirmCode(const QString &token, Id user);
    void rejectCode(const QString &token);

    // What runs out by itself (codes, shares, stories, unanswered calls) sees that much time go by.
    void passTime(std::chrono::milliseconds time);
    void setClock(std::function<QDateTime()> clock);            // what it writes on messages and events

    QList<Letter> letters() const;                              // mailed and telephoned codes
    QList<Push> pushes() const;                                 // sent to an installation
    void push(const Push &push);

    // One request answered, one frame sent at a time from now on: the next one of those that `choose` picks from.
    void hold(Traffic::NameOfPort nameOfPort);
    bool letOneGo(const std::function<int(int)> &choose);

    // Everything else: `action` gets the World (world/world.h) and runs where the service runs. Its parts have more
    // to play with, each in domains/:
    //   service.with([&](World &world) { world.user(boris).takesVoice = false; });
    //   service.with([&](World &world) { return world.locations->share(boris, chat, 55.75, 37.62, 900); });
    //   stories->publish, channels->add and post, links->setPreview, outside->offerUpdate, phone->receiveCall,
    //   transcripts->course, stickers->import, files->put
    template<typename F>
    auto with(F action) const { return m_home->run([&] { return action(*m_world); }); }

private:
    std::unique_ptr<QThread> m_thread;
    std::unique_ptr<Home> m_home;
    std::unique_ptr<World> m_world;
    QString m_origin;
    Rule *m_refusal = nullptr;
};

}
