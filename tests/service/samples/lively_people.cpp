/*
 * Lets users behind whom no program has ever been respond to those who have one. Hooks on new
 * messages, ringing calls and games lead here, and what follows is put off through the world's
 * deadlines, so each delayed step checks again whether it still fits. Whoever signs in once is
 * remembered and from then on left alone. The hooks and deadlines hold `this`, so the object has
 * to live as long as they may run.
 */
#include "lively_people.h"

#include "sample_talk.h"
#include "service/domains/calls.h"
#include "service/domains/chats.h"
#include "service/domains/games.h"
#include "service/domains/locations.h"
#include "service/domains/messages.h"
#include "service/domains/reactions.h"
#include "service/domains/reads.h"

#include <cmath>

using namespace std::chrono_literals;

namespace standin {

LivelyPeople::LivelyPeople(World &world)
    : m_world(world)
{
    world.messages->onAdded = [this](const Message &message) { hear(message); };
    world.calls->onRinging = [this](Id call, Id caller, Id callee) { turnDown(call, caller, callee); };
    // Those already connected are gathered by hand, as the signal only tells of later ones.
    for (const auto &client : world.hub.clients())
        m_signedIn << client->user;
    QObject::connect(&world.hub, &Hub::joined, &m_owner, [this](const Client &client) { m_signedIn << client.user; });
    world.games->isPlayed = [this](Id user) { return !m_signedIn.contains(user) && !m_world.games->hasPlayedByHand(user); };
    walk();
}

// Tells who is connected now, whereas m_signedIn also keeps those who have left.
bool LivelyPeople::hasClient(Id user) const
{
    const auto &clients = m_world.hub.clients();
    return std::any_of(clients.begin(), clients.end(), [=](const auto &client) { return client->user == user; });
}

// They have no voice, but don't let it ring for a minute.
void LivelyPeople::turnDown(Id call, Id caller, Id callee)
{
    m_world.deadlines.after(8s, [=, this] {
        // In eight seconds the caller may have hung up, or somebody may have signed in as the
        // callee.
        if (m_signedIn.contains(callee) || !m_world.calls->isRinging(call))
            return;
        try {
            m_world.calls->decline(call);
            m_world.messages->write({m_world.chatList->personal(caller, callee).id, {callee}, "Не могу говорить, напиши мне"});
        } catch (const Refusal &) {
            return;                         // blocked meanwhile
        }
    });
}

void LivelyPeople::walk()
{
    ++m_steps;
    for (const Id message : m_world.locations->running()) {
        // A circle takes about 31 steps, or 157 seconds, after which the small moves add up to
        // nearly nothing. Adding the message's id keeps people from walking in step.
        const double angle = m_steps * 0.2 + message;
        if (!m_signedIn.contains(m_world.message(message).user))
            m_world.locations->moveBy(message, 0.0002 * std::sin(angle), 0.0004 * std::cos(angle));
    }
    m_world.deadlines.after(5s, [this] { walk(); });
}

void LivelyPeople::hear(const Message &message)
{
    // Only writers with a client are answered, which also keeps the answers written here from
    // causing further ones.
    const Chat &chat = m_world.chat(message.chat);
    if (message.type == u"system" || message.type == u"call" || !hasClient(message.user) || chat.type == u"channel")
        return;
    QList<Id> others;
    for (const auto &[id, member] : chat.members) {
        const User &user = m_world.users.at(id);
        if (id != message.user && !m_signedIn.contains(id) && !user.isDeleted && !user.isOfficial)
            others << id;
    }
    // The counter passes the turn around: with three others, the first message goes to the second
    // of them, then the third, then the first.
    if (!others.isEmpty())
        answer(others[++m_count % others.size()], chat.id, message.id);
}

// Reads after 0.9 seconds, then either reacts or shows typing and writes. The chat is looked up
// anew each time by its id, as a reference might not last that long.
void LivelyPeople::answer(Id user, Id chat, Id message)
{
    // The chat may be gone by the time somebody gets round to it, or they may be gone from it.
    const auto later = [this, user, chat](std::chrono::milliseconds time, std::function<void(Chat &)> act) {
        m_world.deadlines.after(time, [this, user, chat, act] {
            try {
                if (Chat &found = m_world.chat(chat); found.member(user) && !m_signedIn.contains(user))
                    act(found);
            } catch (const Refusal &) {
                return;
            }
        });
    };
    later(900ms, [=, this](Chat &found) { m_world.reads->read(found, 0, {user}); });
    // Every fourth message gets a heart instead of words, beginning with the third.
    if (m_count % 4 == 3)
        return later(2s, [=, this](Chat &) { m_world.reactions->react(message, "❤️", Reactions::Add, {user}); });
    later(1500ms, [=, this](Chat &found) {
        m_world.hub.toChat(found, "user.typing", {{"user_id", user}, {"user_name", m_world.user(user).name}});
    });
    later(4s, [=, this](Chat &found) {
        Draft draft{found.id, {user}, smallTalk(m_count * 11)};
        // In a group it must be clear who is answered; between two people it is.
        draft.replyTo = found.isGroup() ? message : 0;
        m_world.messages->write(draft);
    });
}

}
