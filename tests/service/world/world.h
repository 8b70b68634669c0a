/*
 * Holds the data of the test service together with the parts that work on it. The parts get a
 * reference to the whole World, so they share its maps, clockwork and router and reach one another
 * through the pointers below. Members are built from top to bottom and destroyed from bottom to
 * top, so their order here is part of how the class works.
 */
#pragma once

#include "deadlines.h"
#include "journal.h"
#include "service/http/dispatcher.h"
#include "service/socket/hub.h"

namespace standin {

// Declarations are enough for the pointers below, as long as constructor and destructor are
// defined where the full types are known.
class Accounts;
class Calls;
class Channels;
class Chats;
class Contacts;
class Emoji;
class Files;
class Focus;
class Games;
class Groups;
class Joining;
class Links;
class Locations;
class Messages;
class Outside;
class People;
class Phone;
class Pins;
class Presence;
class Profile;
class Pushes;
class QrSignIn;
class Reactions;
class Reads;
class Stickers;
class Stories;
class Sync;
class Transcripts;
class Uploads;

// Everything the service knows, and the parts that serve it. Each part adds its own calls to the router.
class World
{
public:
    explicit World(Home &home);
    ~World();

    Id newId() { return ++m_lastId; }               // one row for people, chats and messages: a mix-up never fits
    QString address(const QString &path) const;     // of a path below the service's root
    User &user(Id id);                              // refuses with 404 …
    Chat &chat(Id id);
    Chat &chatOf(const Call &call, const QString &step = "chat");   // … and with 403 who is not in it
    Message &message(Id id);
    Message &messageOf(const Call &call, const QString &step = "msg");

    std::map<Id, User> users;
    std::map<Id, Chat> chats;
    // From a message's id to its chat's. Whoever adds or removes a message has to change this map
    // too, or message() won't find it.
    std::map<Id, Id> chatByMessage;
    Deadlines deadlines;
    // Takes deadlines when it is built, so it has to stay below it.
    Journal journal{deadlines};
    Router router;
    // Hub and dispatcher are built with it, so it has to stay above both.
    Traffic traffic;
    Hub hub;
    Dispatcher dispatcher;

    // The parts come last and therefore go first, while the maps, the router and the hub they may
    // refer to still exist.
    std::unique_ptr<Accounts> accounts;
    std::unique_ptr<Contacts> contacts;
    std::unique_ptr<Focus> focus;
    std::unique_ptr<Chats> chatList;
    std::unique_ptr<Messages> messages;
    std::unique_ptr<Reads> reads;
    std::unique_ptr<Reactions> reactions;
    std::unique_ptr<Pins> pins;
    std::unique_ptr<Groups> groups;
    std::unique_ptr<Joining> joining;
    std::unique_ptr<Files> files;
    std::unique_ptr<Uploads> uploads;
    std::unique_ptr<Transcripts> transcripts;
    std::unique_ptr<Links> links;
    std::unique_ptr<Pushes> pushes;
    std::unique_ptr<Presence> presence;
    std::unique_ptr<People> people;
    std::unique_ptr<Profile> profile;
    std::unique_ptr<Phone> phone;
    std::unique_ptr<QrSignIn> qrSignIn;
    std::unique_ptr<Channels> channels;
    std::unique_ptr<Emoji> emoji;
    std::unique_ptr<Stickers> stickers;
    std::unique_ptr<Stories> stories;
    std::unique_ptr<Calls> calls;
    std::unique_ptr<Locations> locations;
    std::unique_ptr<Games> games;
    std::unique_ptr<Sync> sync;
    std::unique_ptr<Outside> outside;

private:
    bool mayHold(Id user, const QString &channel) const;

    // The first id handed out is 101.
    Id m_lastId = 100;
};

}
