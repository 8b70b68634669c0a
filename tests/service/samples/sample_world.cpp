/*
 * Fills a World with people, packs, chats, groups, channels and stories, and reads the media files
 * that some of them need. One Builder does it in a fixed order: the people come first, because the
 * later steps find them by their place in a list, and the packs come before the chat that sends
 * stickers from them. Place 0 is the person whose view the world is built around: the personal
 * chats are theirs. At the end the users with a password are collected as those who can sign in.
 */
#include "sample_world.h"

#include "picture.h"
#include "sample_chats.h"
#include "sample_talk.h"
#include "service/domains/accounts.h"
#include "service/domains/channels.h"
#include "service/domains/chats.h"
#include "service/domains/contacts.h"
#include "service/domains/emoji.h"
#include "service/domains/files.h"
#include "service/domains/groups.h"
#include "service/domains/joining.h"
#include "service/domains/locations.h"
#include "service/domains/presence.h"
#include "service/domains/profile.h"
#include "service/domains/stickers.h"
#include "service/domains/stories.h"
#include "service/domains/uploads.h"
#include "sound.h"

#include <QFile>
#include <QUuid>

namespace standin {

namespace {

// Takes fractions of a day and drops what is left below a second: 0.5 gives 43,200 seconds ago.
QDateTime daysAgo(double days) { return QDateTime::currentDateTimeUtc().addSecs(-qint64(days * 24 * 3600)); }

// Builds the sample world step by step; people are known by their place in `people`.
class Builder
{
public:
    explicit Builder(World &world) : m_world(world) {}

    // The order matters: person() needs the list from addPeople(), and sticker() needs the pack
    // ids from addPacks(). The journal is sealed last, when all the steps have made their changes.
    void build()
    {
        addPeople();
        addPacks();
        addPersonalChats();
        addMediaChat();
        addGroups();
        addOfficial();
        addChannels();
        addStories();
        m_world.journal.seal();
    }

private:
    // Places count from 0 and are not checked, so a number must be below the 14 people that
    // addPeople() adds.
    Id person(int number) const { return m_people[number]; }
    // The chat is asked for by its two people each time, so no step has to keep chat ids for
    // another one.
    Id chatWith(int number) { return m_world.chatList->personal(person(0), person(number)).id; }

    void addPeople()
    {
        const QList<std::pair<QString, QString>> people{{"Анна Орлова", "anna@example.org"}, {"Борис Лангер", "boris@example.org"},
            {"Clara Whitfield", "clara@example.org"}, {"Мама", {}}, {"Дмитрий Савельев", {}}, {"Eve", {}},
            {"Александра-Виктория Константинопольская-Задунайская", {}}, {"Henry Baskerville-Montgomery III", {}}, {"Игорь 🎸", {}},
            {"Кира Новак", {}}, {"Лев", {}}, {"Мария Соколова", {}}, {"Noah Fischer", {}}, {"Ольга Белова", {}}};
        // Inside this loop m_people.size() already counts the person just added, so it is one more
        // than their place: the first person has size 1 and place 0.
        for (const auto &[name, email] : people) {
            // Only the first three have an email and so a password; the others can be seen and
            // written to, but addSampleWorld() does not list them.
            User &user = m_world.accounts->add(name, email, email.isEmpty() ? QString() : "password");
            m_people << user.id;
            // Sizes 4, 8 and 12 are skipped, so the people at places 3, 7 and 11 stay without an
            // avatar.
            if (m_people.size() % 4 != 0)
                user.avatar = m_world.files->add({"avatar.png", "image/png", badge(int(m_people.size()), 160)}, "avatars").path;
            user.phone = QString("+7900123%1").arg(4500 + m_people.size());
            // Size 5 is the person at place 4.
            user.isSmart = m_people.size() == 5;
        }
        m_world.user(person(1)).username = "boris_l";
        m_world.user(person(1)).birthDate = "1988-02-29";
        // Pictures 0 to 3 go to place 1, and 4 and 5 to place 2: four photos for one, two for the
        // other.
        for (int i = 0; i < 6; ++i)
            m_world.profile->addPhoto(person(i < 4 ? 1 : 2), m_world.files->add({"photo.png", "image/png", picture(i + 60, 480, 600)}, "photos"));
        // Places 1 to 11 become contacts of the first person, except 9, whose request comes at the
        // end of addPersonalChats(). Places 12 and 13 are left as strangers.
        for (int i = 1; i < 12; ++i) {
            if (i == 9)
                continue;
            // The two calls name the pair in opposite order: first the one who asks, then the one
            // who accepts.
            m_world.contacts->ask(person(0), person(i));
            m_world.contacts->accept(person(i), person(0));
        }
        m_world.contacts->ask(person(1), person(2));
        m_world.contacts->accept(person(2), person(1));
        for (const int i : {3, 5, 8, 11})
            m_world.presence->setOnline(person(i), true);
    }

    // Makes the sticker and emoji packs and gives some to people. The sticker pack ids stay in the
    // members for addMediaChat(); not all packs are installed, so some are left to be found.
    void addPacks()
    {
        const Id faces = m_world.stickers->addPack("Кружочки", "discs", "static", 12);
        m_moving = m_world.stickers->addPack("Живые кружочки", "moving_discs", "animated", 8);
        m_filmed = m_world.stickers->addPack("Кружочки в кино", "film_discs", "video", 4);
        for (int i = 0; i < 3; ++i)
            m_world.stickers->install(faces, person(i));
        const QStringList moods{"😀", "😎", "🤔", "😴", "🥳", "😍", "🙈", "🤖"};
        // The eight moods three times over make 24 emoji, enough for the numbers 8 and 11 that are
        // taken from this pack below.
        const Id mood = m_world.emoji->addPack("Настроение", moods + moods + moods, Emoji::Moving);
        const Id signs = m_world.emoji->addPack("Знаки", moods, Emoji::Lines);
        m_world.emoji->addPack("Work", {"💻", "☕", "📈", "📎", "⏰", "✅"});
        m_world.emoji->addPack("Кино", {"🎬", "🍿", "🎞", "📽"}, Emoji::Film);
        m_world.emoji->install(mood, person(0));
        m_world.emoji->install(signs, person(0));
        // The person's place also serves as the number of the emoji. Place 4 takes it from the
        // signs, which have just eight, and the others from the moods.
        for (const int i : {1, 4, 8, 11})
            m_world.emoji->wear(person(i), m_world.emoji->emoji(i == 4 ? signs : mood, i));
        m_world.stickers->install(m_moving, person(0));
        m_faces = faces;
    }

    void addPersonalChats()
    {
        // The same person on both sides gives the self chat.
        const Id self = m_world.chatList->personal(person(0), person(0)).id;
        History notes(m_world, self);
        notes.say(person(0), "Список на неделю: стоматолог, подарок Лёве, отчёт до пятницы");
        notes.say(person(0), "https://example.org/recipes/apple-pie");
        notes.readBy({person(0)});
        notes.endedAgo(60 * 30);

        History longest(m_world, chatWith(1));
        // The id of the talk's last message is kept, so that the next line can reply to it.
        const Id last = longest.talk({person(0), person(1)}, 420);
        longest.say(person(1), "Вот это и имею в виду", last);
        longest.say(person(1), "Позвонишь вечером?");
        longest.readBy({person(1)});
        longest.readBy({person(0)}, 2);
        longest.endedAgo(3);

        // Place 9 gets a chat here too, though not a contact. The talks grow with the place: 6 + 3
        // * 2 = 12 messages for place 3, and 28 for place 11.
        for (int i = 3; i < 12; ++i) {
            History history(m_world, chatWith(i));
            history.talk({person(0), person(i)}, 6 + i * 2);
            if (i == 3 || i == 8) {
                history.call(person(i), "audio", "missed");
                history.call(person(0), i == 3 ? "video" : "audio", "completed", 754);
                history.say(person(i), "Хорошо поговорили!");
            }
            if (i == 4)
                history.say(person(i), longTalk());
            if (i == 9)
                history.say(person(i), "Здравствуйте! Мы учились в одной школе, помните?");
            // The second argument is 2 for place 4, 4 for place 8 and 0 for the rest.
            history.readBy({person(i), person(0)}, i % 4 == 0 ? i / 2 : 0);
            // The square spreads the chats over time: 810 for place 3, 10,890 for place 11.
            history.endedAgo(i * i * 90);
        }
        // Nobody accepts this request, so the first person has one waiting for an answer.
        m_world.contacts->ask(person(9), person(0));
    }

    // Puts one message of many kinds into the chat with place 2: album, voice, file, video, round
    // film and stickers. Files are stored first, because a message refers to them by an attachment
    // or a path.
    void addMediaChat()
    {
        History history(m_world, chatWith(2));
        history.say(person(2), "Here are the pictures from the trip!");
        // The four pictures share the key "album-1", and only the first has a caption.
        for (int i = 0; i < 4; ++i)
            history.show(person(2), i + 1, i == 0 ? "Day one" : QString(), "album-1");
        history.react(history.show(person(0), 9, "А это у нас"), person(2), "😍");

        const File &voiceFile = m_world.files->add({"voice_1.wav", "audio/wav", voice(2, 7)});
        history.send(person(2), with("voice", m_world.uploads->attachment(voiceFile, "voice")));
        // The header row is 21 bytes in UTF-8, so 400 of them make a file of 8,400 bytes.
        const QByteArray text = QByteArray("Дата;Сумма\r\n").repeated(400);
        const File &table = m_world.files->add({"Расходы на поездку (окончательный вариант, исправленный).csv", "text/csv", text});
        history.send(person(0), with("file", m_world.uploads->attachment(table, "file")));

        const QByteArray still = sampleFile("video.jpg");
        const File &video = m_world.files->add({"sunset.mp4", "video/mp4", sampleFile("video.mp4")});
        QJsonObject attached = m_world.uploads->attachment(video, "video");
        // The still picture is stored as a file of its own, and its path is added to the
        // attachment before the message is sent.
        attached["thumbnail"] = m_world.files->add({"sunset.jpg", "image/jpeg", still}).path;
        history.send(person(2), with("video", attached));

        // This kind has no attachment: its facts and the paths of both files go into the draft's
        // own field, so with() is not used.
        Draft round;
        round.type = "honeycomb";
        const QByteArray film = sampleFile("round.mp4");
        round.honeycomb = {{"id", m_world.newId()}, {"duration", 5}, {"file_size", film.size()}, {"width", 480}, {"height", 480},
            {"video_url", m_world.files->add({"round.mp4", "video/mp4", film}, "rounds").path},
            {"thumbnail_url", m_world.files->add({"round.jpg", "image/jpeg", sampleFile("round.jpg")}, "rounds").path}};
        history.send(person(2), round);
        history.send(person(0), sticker(m_faces, 2));
        history.send(person(2), sticker(m_moving, 0));
        history.send(person(2), sticker(m_filmed, 1));
        history.send(person(2), sticker(m_moving, 3));
        history.readBy({person(0), person(2)}, 1);
        history.endedAgo(25);
        // The first share leaves the duration to its default; the second gives eight hours in
        // seconds, 28,800.
        m_world.locations->share(person(2), chatWith(2), 55.7539, 37.6208);
        m_world.locations->share(person(2), chatWith(2), 55.7601, 37.6187, 8 * 3600);
    }

    // Copies the sticker's path into a draft. Only a premium one also gets meta, with the path of
    // its effect; for the others meta stays empty. The index must fit the pack: 12, 8 or 4
    // stickers, as addPacks() made them.
    Draft sticker(Id pack, int index) const
    {
        const QJsonObject chosen = m_world.stickers->sticker(pack, index);
        Draft draft;
        draft.type = "sticker";
        draft.stickerPath = chosen["file_path"].toString();
        if (chosen["is_premium"].toBool())
            draft.meta = {{"is_premium", true}, {"effect_path", chosen["effect_path"]}};
        return draft;
    }

    static Draft with(const QString &type, const QJsonObject &attachment)
    {
        Draft draft;
        draft.type = type;
        draft.attachments = {attachment};
        return draft;
    }

    // Makes a small family group owned by place 3, and a public office group owned by the first
    // person with everybody else in it.
    void addGroups()
    {
        Chat &family = m_world.groups->create("Семья", person(3), {person(0), person(10), person(11)});
        // member() is used without a check, which holds because this person was in the list given
        // to create().
        family.member(person(0))->isAdmin = true;
        // These two requests to join stay unanswered, for an admin to decide.
        for (const int i : {5, 9})
            m_world.joining->ask(family, person(i));
        History home(m_world, family.id);
        home.talk({person(3), person(0), person(10), person(11)}, 45);
        // Place 11 takes part in the talk but is not among the readers.
        home.readBy({person(0), person(3), person(10)});
        home.endedAgo(100);

        Chat &office = m_world.groups->create("Новая версия: дизайн, код, тексты и всё остальное", person(0), m_people.mid(1));
        office.description = "Рабочий чат. По срочным вопросам звоните.";
        office.isPublic = true;
        office.avatar = m_world.files->add({"group.png", "image/png", badge(6, 160)}, "avatars").path;
        office.member(person(1))->isAdmin = true;
        History work(m_world, office.id);
        work.talk({person(0), person(1), person(2), person(4), person(6), person(7), person(12)}, 90);
        // The id of the long message is kept for the three reactions and the pin below.
        const Id plan = work.say(person(4), longTalk());
        work.react(plan, person(1), "👍");
        work.react(plan, person(2), "👍");
        work.react(plan, person(7), "🎉");
        office.pins = {plan};
        // Nine more messages follow the pinned one, so it is not the last in the chat. The first
        // person's reading below is given the same 9; change both together.
        work.talk({person(1), person(2), person(12)}, 9);
        work.readBy(m_people.mid(1));
        work.readBy({person(0)}, 9);
        work.endedAgo(12);
    }

    void addOfficial()
    {
        const User &official = m_world.accounts->addOfficial("Kolta");
        History history(m_world, m_world.chatList->personal(person(0), official.id).id);
        // Keeps what follows "://" in the service's address and puts https before it. Id128 writes
        // the UUID as 32 hexadecimal digits without braces or hyphens, and both answers below use
        // the same one.
        const QString link = "https://" + m_world.address({}).section("://", 1) + "/l/" + QUuid::createUuid().toString(QUuid::Id128);
        history.say(official.id, "Добро пожаловать! Здесь появляются сообщения о входах и новостях.");
        history.say(official.id, "Новый вход с компьютера. Это вы?\n✅ Да, это я: " + link + "/yes\n❌ Нет: " + link + "/no");
        history.readBy({person(0)}, 1);
        history.endedAgo(60 * 5);
    }

    void addChannels()
    {
        const Id news = m_world.channels->add("Новости науки", "science_daily", "Коротко о важном, каждый день");
        // Posts are added from the oldest to the newest: the first is 10 days old, the last 10 -
        // 29 * 0.33 = 0.43 days. Every third has a picture, ten in all.
        for (int i = 0; i < 30; ++i) {
            QJsonArray media;
            if (i % 3 == 0) {
                const QString path = "/media/" + m_world.files->add({"post.png", "image/png", picture(i + 20, 640, 360)}).path;
                media << QJsonObject{{"type", "image"}, {"url", path}, {"thumbnail_url", path}, {"width", 640}, {"height", 360}};
            }
            // The last two texts are filled in by one call, so a percent sign in the first phrase
            // could not be taken for the place of the second. For i = 12 the phrases are numbers
            // 60 and 87.
            const QString text = QString("<b>Выпуск %1.</b> %2<br>%3").arg(i + 1).arg(smallTalk(i * 5), smallTalk(i * 7 + 3));
            m_world.channels->post(news, text, media, daysAgo(10 - i * 0.33));
        }
        const Id city = m_world.channels->add("City Walks", "city_walks", "Places worth the detour");
        // Stores a file and answers the path under /media/ that a post can refer to.
        const auto served = [this](const QString &name, const QString &type, const QByteArray &data) {
            return QString("/media/" + m_world.files->add({name, type, data}).path);
        };
        QJsonArray views;
        for (int i = 0; i < 3; ++i)
            views << QJsonObject{{"url", served("view.png", "image/png", picture(i + 70, 640, 480))}, {"width", 640}, {"height", 480}};
        m_world.channels->post(city, "Three hills, one afternoon &amp; no map.", views, daysAgo(3));
        const QJsonObject film{{"type", "video"}, {"url", served("walk.mp4", "video/mp4", sampleFile("video.mp4"))},
                               {"thumbnail_url", served("walk.jpg", "image/jpeg", sampleFile("video.jpg"))}};
        m_world.channels->post(city, "A minute by the river.", QJsonArray{film}, daysAgo(2));
        m_world.channels->post(city, "<i>Today:</i> the old <a href=\"https://example.org/harbour\">harbour</a>.", {}, daysAgo(1));
        // The first person follows the news only; the city channel stays unsubscribed for them.
        m_world.channels->subscribe(news, person(0));
    }

    void addStories()
    {
        for (const int author : {2, 5, 8}) {
            Story story;
            story.author = person(author);
            story.type = author == 8 ? "video" : "image";
            story.caption = author == 2 ? "Morning!" : QString();
            const QByteArray file = author == 8 ? sampleFile("video.mp4") : picture(author + 30, 540, 960);
            m_world.stories->publish(story, {"story", author == 8 ? "video/mp4" : "image/png", file});
        }
        // The order counts, because the loop below chooses the viewers by index as well as by
        // author.
        const QList<std::pair<int, QString>> pictures{{0, "Выходные за городом"}, {3, "Наш сад в этом году"}, {4, {}},
            {1, "Выехали"}, {1, {}}, {1, "Весь маршрут: https://example.org/route"}};
        for (int i = 0; i < pictures.size(); ++i) {
            const auto &[author, caption] = pictures[i];
            Story story{.author = person(author), .type = "image", .caption = caption};
            if (author == 0) {
                // The one who likes the story is also among its viewers.
                story.views = {{person(1), daysAgo(0)}, {person(3), daysAgo(0)}};
                story.likes = {person(3)};
            } else if (i == 2 || i == 3) {
                // Index 2 is the only story of place 4, and index 3 the first of three by place 1.
                // So the first person has seen one author's stories fully and another's in part.
                story.views = {{person(0), daysAgo(0)}};
            }
            m_world.stories->publish(story, {"story", "image/png", picture(i + 40, 540, 960)});
        }
    }

    World &m_world;
    QList<Id> m_people;
    Id m_faces = 0, m_moving = 0, m_filmed = 0;             // sticker packs
};

}

// Throws when the file cannot be opened, so a wrong folder shows at once and not as empty media in
// the world.
QByteArray sampleFile(const QString &name)
{
    QFile file(QString(SAMPLES_FOLDER) + '/' + name);
    if (!file.open(QIODevice::ReadOnly))
        throw std::runtime_error("no sample file " + name.toStdString());
    return file.readAll();
}

// Builds and collects within one with(), so all of it runs where the service runs. The answer
// holds copies, usable after the call. It goes through all users, so anybody with a password added
// earlier is listed too.
QList<SignIn> addSampleWorld(Service &service)
{
    return service.with([](World &world) {
        Builder(world).build();
        QList<SignIn> signIns;
        for (const auto &[id, user] : world.users) {
            if (!user.password.isEmpty())
                signIns << SignIn{user.name, user.email, user.password};
        }
        return signIns;
    });
}

}
