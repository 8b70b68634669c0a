/*
 * Builds the service's shared state, connects its parts and decides who may reach what. A request
 * comes in through the dispatcher, which asks accounts who sent it and passes it to the router,
 * where the parts have put their calls. Those calls find users, chats and messages through the
 * lookups below, which throw a Refusal with the HTTP status instead of returning nothing. The hub
 * asks the same membership rule before it lets a user hold a channel.
 */
#include "world.h"

#include "service/domains/accounts.h"
#include "service/domains/calls.h"
#include "service/domains/channels.h"
#include "service/domains/chats.h"
#include "service/domains/contacts.h"
#include "service/domains/emoji.h"
#include "service/domains/files.h"
#include "service/domains/focus.h"
#include "service/domains/games.h"
#include "service/domains/groups.h"
#include "service/domains/joining.h"
#include "service/domains/links.h"
#include "service/domains/locations.h"
#include "service/domains/messages.h"
#include "service/domains/outside.h"
#include "service/domains/people.h"
#include "service/domains/phone.h"
#include "service/domains/pins.h"
#include "service/domains/presence.h"
#include "service/domains/profile.h"
#include "service/domains/pushes.h"
#include "service/domains/qr_sign_in.h"
#include "service/domains/reactions.h"
#include "service/domains/reads.h"
#include "service/domains/stickers.h"
#include "service/domains/stories.h"
#include "service/domains/sync.h"
#include "service/domains/transcripts.h"
#include "service/domains/uploads.h"

namespace standin {

// A blocked member still has an entry in the chat, so finding the entry isn't enough: it has to be
// there and not blocked.
static bool isLetIn(const Chat &chat, Id user)
{
    const Member *member = chat.member(user);
    return member && !member->isBlocked;
}

// The order of initialisation is that of the declarations in the class, so traffic exists by the
// time hub and dispatcher get it.
World::World(Home &home)
    : hub(home, traffic), dispatcher(home, traffic)
{
    // The parts receive a World that is still being built. A constructor among them must not use a
    // part that is created further down, as its pointer is still null.
    accounts = std::make_unique<Accounts>(*this);
    contacts = std::make_unique<Contacts>(*this);
    focus = std::make_unique<Focus>(*this);
    chatList = std::make_unique<Chats>(*this);
    messages = std::make_unique<Messages>(*this);
    reads = std::make_unique<Reads>(*this);
    reactions = std::make_unique<Reactions>(*this);
    pins = std::make_unique<Pins>(*this);
    groups = std::make_unique<Groups>(*this);
    joining = std::make_unique<Joining>(*this);
    files = std::make_unique<Files>(*this);
    uploads = std::make_unique<Uploads>(*this);
    transcripts = std::make_unique<Transcripts>(*this);
    links = std::make_unique<Links>(*this);
    pushes = std::make_unique<Pushes>(*this);
    presence = std::make_unique<Presence>(*this);
    people = std::make_unique<People>(*this);
    profile = std::make_unique<Profile>(*this);
    phone = std::make_unique<Phone>(*this);
    qrSignIn = std::make_unique<QrSignIn>(*this);
    channels = std::make_unique<Channels>(*this);
    emoji = std::make_unique<Emoji>(*this);
    stickers = std::make_unique<Stickers>(*this);
    stories = std::make_unique<Stories>(*this);
    calls = std::make_unique<Calls>(*this);
    locations = std::make_unique<Locations>(*this);
    games = std::make_unique<Games>(*this);
    sync = std::make_unique<Sync>(*this);
    outside = std::make_unique<Outside>(*this);

    // The callbacks keep the address of this World, so it has to stay where it was built for as
    // long as the dispatcher and the hub may call them.
    dispatcher.userOf = [this](const Request &request) { return accounts->userOf(request.token()); };
    dispatcher.sessionOf = [this](const Request &request) { return accounts->sessionOf(request.token()); };
    dispatcher.act = [this](const Request &request) {
        // The number stands as the hub's cause while the router runs the call, which ties what
        // happens in between to this request. Setting it after routing would be too late.
        hub.setCause(request.number);
        accounts->touch(request.token());
        // The device named in the header wins. Without one, the device that accounts knows for the
        // token is used.
        const QString device = QString::fromLatin1(request.header("X-Kolta-Device-Id"));
        const Answer answer = router.route(request, device.isEmpty() ? accounts->deviceOf(request.token()) : device);
        hub.setCause(0);
        return answer;
    };
    dispatcher.openSocket = [this](QTcpSocket *socket, const Request &request) {
        if (request.path.startsWith(u"/push/"))
            pushes->open(socket);
        else
            hub.open(socket);
    };
    dispatcher.answered = [this](const Request &request) { hub.answered(request.number); };

    // The lambda is needed because mayHold is a private member and the hub calls it from outside.
    hub.mayHold = [this](Id user, const QString &channel) { return mayHold(user, channel); };
    const auto authorise = [this](const Call &call) { return hub.authorise(call); };
    router.add("POST", "/broadcasting/auth", authorise);
    // The capture by value copies authorise, a local that is gone once the constructor returns.
    // Capturing it by reference would leave the route with a dangling one.
    router.addRoot("POST", "/broadcasting/auth", [=](const Call &call) -> Answer {
        // Nobody is signed in when me is 0, and this route turns that away itself before
        // authorising.
        if (call.me == 0)
            throw Refusal(403, "Unauthenticated.");
        return authorise(call);
    });
}

// It stands here and not in the header because deleting the parts needs their complete types,
// which only the includes above bring in.
World::~World() = default;

QString World::address(const QString &path) const
{
    return "http://127.0.0.1:" + QString::number(dispatcher.port()) + path;
}

// The reference points into a std::map, so it survives the adding of other users but not the
// erasing of this one.
User &World::user(Id id)
{
    const auto found = users.find(id);
    if (found == users.end())
        throw Refusal(404, "User not found");
    return found->second;
}

Chat &World::chat(Id id)
{
    const auto found = chats.find(id);
    if (found == chats.end())
        throw Refusal(404, "Chat not found");
    return found->second;
}

// An unknown chat is refused with 404 before membership is looked at, and an existing one with 403
// when the caller is outside or blocked.
Chat &World::chatOf(const Call &call, const QString &step)
{
    Chat &found = chat(call.id(step));
    if (!isLetIn(found, call.me))
        throw Refusal(403, "You are not a member of this chat");
    return found;
}

Message &World::message(Id id)
{
    const auto found = chatByMessage.find(id);
    if (found == chatByMessage.end())
        throw Refusal(404, "Message not found");
    // The index and the chats have to agree. An entry that leads to a chat no longer there makes
    // at() throw std::out_of_range, which is not a Refusal.
    return chats.at(found->second).messages.at(id);
}

Message &World::messageOf(const Call &call, const QString &step)
{
    Message &found = message(call.id(step));
    const Chat &chat = chats.at(found.chat);
    // A null member stands for both outsiders and blocked members. They get 403, while a member
    // from whom this message is hidden gets 404.
    const Member *member = isLetIn(chat, call.me) ? chat.member(call.me) : nullptr;
    if (!member || !member->sees(found))
        throw Refusal(member ? 404 : 403, "This message is not yours to see");
    return found;
}

bool World::mayHold(Id user, const QString &channel) const
{
    if (channel == u"presence-online")
        return true;
    // Takes what follows the first dot: "private-chat.105" gives 105. Text that is no number gives
    // 0, which no chat has.
    const Id id = channel.section('.', 1).toLongLong();
    if (channel.startsWith(u"private-user."))
        return id == user;
    const auto chat = chats.find(id);
    return channel.startsWith(u"private-chat.") && chat != chats.end() && isLetIn(chat->second, user);
}

}
