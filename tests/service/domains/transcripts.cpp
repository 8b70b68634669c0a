/*
 * Plays through the transcription of voice messages: a request stores a state for the message, and
 * `course` decides whether the result comes at once, in steps or not at all. Later states pass
 * through move(), which stores them and tells the user who asked, while the second route reads the
 * stored state.
 */
#include "transcripts.h"

using namespace std::chrono_literals;

namespace standin {

Transcripts::Transcripts(World &world)
    : m_world(world)
{
    world.router.add("POST", "/messages/{msg}/transcribe", [this](const Call &call) { return start(call); });
    world.router.add("GET", "/messages/{msg}/transcript", [this](const Call &call) {
        const Id message = m_world.messageOf(call).id;
        if (!m_states.contains(message))
            throw Refusal(404, "Not requested");
        return m_states[message];
    });
}

Answer Transcripts::start(const Call &call)
{
    const Message &message = m_world.messageOf(call);
    if (message.type != u"voice")
        throw Refusal(422, "Nothing is spoken here");
    // Asking again returns the state reached so far; only a failed one starts anew.
    if (m_states.contains(message.id) && m_states[message.id]["status"].toString() != u"failed")
        return m_states[message.id];
    m_states[message.id] = {{"status", "queued"}};
    // Makes a step to run later, so it copies the ids: the message and the call may be gone by
    // then.
    const auto next = [=, this, id = message.id, me = call.me](const QJsonObject &state) {
        return [=, this] { move(me, id, state); };
    };
    const QJsonObject done{{"status", "done"}, {"text", text}, {"lang", "ru"}};
    if (course == AtOnce) {
        next(done)();
    } else if (course == Empty) {
        next({{"status", "empty"}})();
    } else {
        // Half of the text, rounded down: 7 characters give a beginning of 3.
        const QString beginning = text.left(text.size() / 2);
        m_world.deadlines.after(1s, next({{"status", "processing"}, {"progress", 45}, {"partial", beginning}}));
        // In the remaining courses the state stays at "processing".
        if (course == InSteps)
            m_world.deadlines.after(3s, next(done));
    }
    // Read last, so a result that came at once is already in the answer.
    return m_states[message.id];
}

void Transcripts::move(Id user, Id message, const QJsonObject &state)
{
    const auto chat = m_world.chatByMessage.find(message);
    if (chat == m_world.chatByMessage.end())
        return;                                             // deleted meanwhile
    m_states[message] = state;
    // A copy, so the ids go out with the event but not into the stored state.
    QJsonObject data = state;
    data["message_id"] = message;
    data["chat_id"] = chat->second;
    m_world.hub.toUser(user, "message.transcript", data);
}

}
