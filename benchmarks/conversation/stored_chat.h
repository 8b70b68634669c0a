#pragma once

#include "../measure.h"
#include "database/database_service.h"
#include "platform/process_memory.h"
#include "services/sync/event_sync.h"

#include "repositories/message_rows.h"
#include "repositories/messages_repository.h"
#include "screens/home/home_window.h"
#include "widgets/list/endless_list.h"

// A chat whose messages lie in the program's database, and a hand that scrolls through them.
struct StoredChat
{
    standin::Id me;
    standin::Id other;
    standin::Id chat;
    standin::Id newest;                                     // message
    int count;                                              // of those before it

    qint64 idOf(int i) const { return chat * 1'000'000 + i; }

    Message message(int i) const                            // without its content
    {
        Message message;
        message.id = idOf(i);
        message.chatId = chat;
        message.userId = i % 3 ? other : me;
        message.user = User();
        message.user->id = message.userId;
        message.user->name = QStringLiteral("Борис");
        message.status = MessageStatus::read;
        message.createdAt = QDateTime::currentDateTime().addSecs((i - count - 1) * 600);
        return message;
    }
};

inline void store(HomeWindow &home, const StoredChat &stored, Message (*messageOf)(const StoredChat &, int))
{
    resultOf(home.account.engine->database.database().write([&](SQLite::Database &db) {
        for (int i = 1; i <= stored.count; ++i)
            message_rows::upsert(db, messageOf(stored, i));
    }), 600'000);
}

inline EndlessList *messagesIn(HomeWindow &home)
{
    return qobject_cast<EndlessList *>(home.driver().find(QStringLiteral("messages")));
}

inline double megabytes() { return double(residentMemory()) / (1 << 20); }

// How many messages have passed by when …
struct Way
{
    qint64 settled;                                         // … the memory has to stay level
    qint64 watched;                                         // … the frames were measured, and it may go faster
    qint64 end;
};

inline void scroll(HomeWindow &home, const StoredChat &stored, Way way, qreal pixelsPerFrame)
{
    EndlessList &list = *messagesIn(home);
    for (int rows = 0; rows < way.end; rows += 500)         // as if they had been read before
        home.account.engine->sync.stack.messages().expandWindow(stored.chat);
    waitUntil([&] { return list.model()->rowCount() > way.end; });
    std::vector<double> frames;
    double before = 0, memory = 0;
    qint64 shown = 0;
    QEventLoop scrolling;
    const auto connection = QObject::connect(home.stage.window.get(), &QQuickWindow::afterAnimating, &scrolling, [&] {
        const double now = double(measure::threadTime()) / 1e6;
        if (before > 0 && shown <= way.watched)
            frames.push_back(now - before);
        before = now;
        const auto built = list.builtRows();
        const qint64 newest = built.isEmpty() ? stored.newest : built.constLast().id;
        shown = newest == stored.newest ? 0 : stored.idOf(stored.count) - newest;
        if (memory == 0 && shown > way.settled)
            memory = megabytes();
        if (shown > way.end)
            scrolling.quit();
    });
    ListMotion motion;
    motion.remaining = [&, place = 0.0](qreal) mutable { return place += shown <= way.watched ? pixelsPerFrame : 3 * pixelsPerFrame; };
    motion.isOver = [](qreal) { return false; };
    list.run(motion);
    scrolling.exec();
    QObject::disconnect(connection);
    std::sort(frames.begin(), frames.end());
    std::printf("scrolling through %lld messages: %.1f ms of the program's thread a frame, %.1f ms for all but one in a hundred\n",
                way.watched, frames[frames.size() / 2], frames[frames.size() * 99 / 100]);
    std::printf("memory: %.0f MB after the first %lld, %+.1f MB after %lld more\n", memory, way.settled, megabytes() - memory,
                way.end - way.settled);
}
