/*
 * Runs a sample service and lets its people do one random thing at a time to the user who is
 * connected to it. Each act first picks a chat and another member of it, kept in m_chat and
 * m_other, and then calls a deed drawn from a table. The deeds read these fields, so a meeting has
 * to be found before any of them runs. Some go through requests made in the other person's name,
 * others change the world directly inside with(). A refusal by the service ends as text in the
 * answer and not as a failure.
 */
#pragma once

#include "service/domains/channels.h"
#include "service/domains/contacts.h"
#include "service/domains/groups.h"
#include "service/domains/locations.h"
#include "service/domains/stories.h"
#include "service/samples/lively_people.h"
#include "service/samples/picture.h"
#include "service/samples/sample_account.h"
#include "service/samples/sample_games.h"
#include "service/samples/sample_talk.h"
#include "service/samples/sample_world.h"
#include "service/samples/sound.h"
#include "service/service.h"

#include <random>

// The people of the sample world, who do something of their own accord whenever they are asked to.
class OtherPeople
{
public:
    OtherPeople()
    {
        m_service.start();
        standin::addSampleWorld(m_service);
        standin::addSampleAccountDetails(m_service);
        standin::addSampleGames(m_service);
        // Made last, from a world that is already filled.
        m_lively = m_service.with([](standin::World &world) { return std::make_unique<standin::LivelyPeople>(world); });
    }
    standin::Service &service() { return m_service; }

    QString act()                                           // answers what it was
    {
        m_service.forgetRequests();
        if (!meetSomebody())
            return QStringLiteral("nobody is there");
        // An entry that stands here more than once is drawn more often: "write" has 3 of the 21
        // places. The name serves only for the answer, which is the same when a deed finds nothing
        // to do, such as no message to edit.
        static const std::pair<const char *, void (OtherPeople::*)()> deeds[]{
            {"write", &OtherPeople::write}, {"write", &OtherPeople::write}, {"write", &OtherPeople::write}, {"answer", &OtherPeople::answer},
            {"edit", &OtherPeople::edit}, {"delete", &OtherPeople::takeBack}, {"react", &OtherPeople::react}, {"picture", &OtherPeople::showPicture},
            {"voice", &OtherPeople::speak}, {"film", &OtherPeople::showFilm}, {"type", &OtherPeople::type}, {"pin", &OtherPeople::pin},
            {"call", &OtherPeople::call}, {"story", &OtherPeople::tellStory}, {"group", &OtherPeople::gather}, {"rename", &OtherPeople::rename},
            {"game", &OtherPeople::play}, {"post", &OtherPeople::post}, {"place", &OtherPeople::sharePlace}, {"peace", &OtherPeople::makePeace},
            {"lost connection", &OtherPeople::cutConnection}};
        const auto &[name, deed] = deeds[any(std::size(deeds))];
        try {
            (this->*deed)();
        } catch (const standin::Refusal &refusal) {
            // A refusal is an ordinary outcome, because the deeds don't check beforehand whether
            // the service will allow them.
            return QStringLiteral("%1, refused: %2").arg(QLatin1StringView(name), QString::fromUtf8(refusal.what()));
        }
        return QStringLiteral("%1 in chat %2").arg(QLatin1StringView(name)).arg(m_chat);
    }

private:
    using Id = standin::Id;

    // Gives 0 to count - 1, so any(3) is 0, 1 or 2; a count of 0 is taken as 1, which avoids a
    // division by zero and gives 0.
    int any(size_t count) { return int(m_chance() % std::max<size_t>(count, 1)); }

    // Who uses the program, in one of their chats, and who else is in it.
    bool meetSomebody()
    {
        return m_service.with([this](standin::World &world) {
            QList<std::pair<Id, Id>> meetings;
            // The last client with a user wins. If none is connected, the user from before is
            // kept, so that people go on writing to somebody whose connection has just been cut.
            for (const auto &client : world.hub.clients())
                m_me = client->user ? client->user : m_me;
            for (const auto &[id, chat] : world.chats) {
                // Each other member makes a pair of their own, so a group with ten others is drawn
                // ten times as often as a chat with one.
                for (const auto &[other, member] : chat.members) {
                    const bool isThere = chat.member(m_me) && other != m_me && chat.type != u"channel";
                    if (isThere && !world.user(other).isOfficial && !world.user(other).isDeleted)
                        meetings << std::pair(id, other);
                }
            }
            if (meetings.isEmpty())
                return false;
            // Both are set together, so m_other is a member of m_chat when the deed begins.
            std::tie(m_chat, m_other) = meetings[any(meetings.size())];
            return true;
        });
    }
    // Goes through all messages of the chat and keeps the last match, so it relies on their being
    // stored from old to new. Only texts count, and callers must check for 0.
    Id latest(Id author)                                    // 0: none
    {
        return m_service.with([&](standin::World &world) {
            Id found = 0;
            for (const auto &[id, message] : world.chat(m_chat).messages)
                found = message.user == author && message.type == u"text" ? id : found;
            return found;
        });
    }
    // Speaks as m_other, never as the user; a Refusal thrown by the service passes through the
    // deed up to act().
    void ask(const char *method, const QString &path, const QJsonObject &body = {}) { m_service.call(m_other, method, path, body); }
    QString here(const char *path) const { return QStringLiteral("/chats/%1/%2").arg(m_chat).arg(QLatin1StringView(path)); }

    void write() { m_service.write(m_other, m_chat, any(12) ? standin::smallTalk(any(500)) : standin::longTalk()); }
    void answer()
    {
        if (const Id message = latest(m_me))
            m_service.write(m_other, m_chat, standin::smallTalk(any(500)), {{"reply_to_id", message}});
    }
    void edit()
    {
        // The path is filled in two steps: for chat 7, here() gives "/chats/7/messages/%1", and
        // the second arg() puts the message in. That works because the inner %1 only arrives after
        // the chat's number has been set.
        if (const Id message = latest(m_other))
            ask("PUT", here("messages/%1").arg(message), {{"text", standin::smallTalk(any(500))}});
    }
    void takeBack()
    {
        if (const Id message = latest(m_other))
            ask("DELETE", QStringLiteral("/messages/%1?for_all=1").arg(message));
    }
    void react()
    {
        if (const Id message = latest(m_me))
            ask("POST", QStringLiteral("/messages/%1/react").arg(message), {{"emoji", any(2) ? "👍" : "❤️"}});
    }
    void showPicture() { m_service.sendFile(m_other, m_chat, "photo.png", standin::picture(any(40), 800, 600)); }
    void speak() { m_service.sendFile(m_other, m_chat, "voice.wav", standin::voice(any(9), 4), {{"is_voice", true}}); }
    void showFilm() { m_service.sendFile(m_other, m_chat, "film.mp4", standin::sampleFile("video.mp4")); }
    void type() { ask("POST", here("typing")); }
    void pin()
    {
        if (const Id message = latest(m_other))
            ask("POST", here("pin"), {{"message_id", message}});
    }
    void call()                                             // and hangs up after a while, taken or not
    {
        // If the call is refused, the exception leaves here and no hanging up is planned.
        const QJsonObject answer = m_service.call(m_other, "POST", "/calls", {{"callee_id", m_me}, {"type", any(2) ? "audio" : "video"}}).object();
        const Id id = answer["call"]["id"].toInteger();
        m_service.with([&](standin::World &world) {
            // The caller is copied, because by the time this runs another act may have put
            // somebody else into m_other.
            world.deadlines.after(std::chrono::seconds(20), [this, id, caller = m_other] {
                // Both ways are tried without asking how far the call has come. The refusals have
                // to be caught here, as this runs later, outside the try block of act().
                for (const char *way : {"cancel", "end"}) {
                    try {
                        m_service.call(caller, "POST", QStringLiteral("/calls/%1/%2").arg(id).arg(QLatin1StringView(way)));
                    } catch (const standin::Refusal &) {
                        continue;                           // it is over, or has not begun
                    }
                }
            });
        });
    }
    void tellStory()
    {
        // One story in three is a film.
        const bool isFilm = any(3) == 0;
        standin::Story story;
        story.author = m_other;
        story.type = isFilm ? "video" : "image";
        const QByteArray medium = isFilm ? standin::sampleFile("video.mp4") : standin::picture(any(40), 540, 960);
        m_service.with([&](standin::World &world) { world.stories->publish(story, {"story", isFilm ? "video/mp4" : "image/png", medium}); });
    }
    void gather()                                           // where too many groups have been left
    {
        const auto chats = m_service.with([this](standin::World &world) {
            return std::ranges::count_if(world.chats, [this](const auto &chat) { return chat.second.isGroup() && chat.second.member(m_me); });
        });
        // With five groups or more nothing is made, so that the user's list doesn't grow without
        // end; leaving some makes room again. The new group becomes m_chat and is thus the one
        // that act() names.
        if (chats < 5)
            m_chat = m_service.group(standin::smallTalk(any(500)).left(30), m_other, {m_me});
    }
    // Nothing here checks that m_chat is a group; that is left to the service.
    void rename() { ask("PUT", here("group"), {{"name", standin::smallTalk(any(500)).left(30)}}); }
    void play() { ask("POST", here("games"), {{"mode", "open"}, {"neutral_ships", false}, {"invited_user_ids", QJsonArray{m_other, m_me}}}); }
    void post()
    {
        // Asks as the user and takes the first channel of the answer, so the sample world must
        // have one.
        const Id channel = m_service.call(m_me, "GET", "/news/channels").array().at(0)["id"].toInteger();
        m_service.with([&](standin::World &world) { world.channels->post(channel, standin::smallTalk(any(500))); });
    }
    void sharePlace()
    {
        // The first coordinate varies from 55.75 to 55.849 in steps of 0.001, so repeated shares
        // move about.
        m_service.with([this](standin::World &world) { world.locations->share(m_other, m_chat, 55.75 + any(100) * 0.001, 37.6, 300); });
    }
    void makePeace()                                        // or in the end everybody would be blocked
    {
        // Unblocking comes first, then the two are made contacts with a chat of their own, which
        // lets meetSomebody() find this pair again even if they shared no other chat.
        m_service.with([this](standin::World &world) { world.contacts->setBlocked(m_me, m_other, false); });
        m_service.makeContacts(m_me, m_other);
        m_service.personalChat(m_me, m_other);
    }
    void cutConnection() { m_service.cutSockets(m_me); }

    standin::Service m_service;
    // Declared after m_service, so it is destroyed before the service whose world it was made
    // from.
    std::unique_ptr<standin::LivelyPeople> m_lively;
    // The fixed seed makes each run draw the same numbers; the deeds are the same as long as the
    // world is too.
    std::mt19937 m_chance{1};
    Id m_me = 0, m_other = 0, m_chat = 0;
};
