#include "look.h"

#include <QQuickWindow>
#include <QThread>

extern void qml_register_types_Kolta_Ui();
[[gnu::used]] static void (*const module)() = qml_register_types_Kolta_Ui;      // or the linker drops the module

#ifdef KOLTA_READS_QML_AT_START
// Qt keeps what it has read, and uses it further when a file that it builds on has changed: the next start crashes.
static const bool s_readsAfresh = qputenv("QML_DISABLE_DISK_CACHE", "1");
#endif

// The engine tells its thread that loads pictures to end, and then to wake up: one that was awake may be gone by then, and the
// program crashed. Who finds it ended tells it nothing.
static void endThreadsFirst(QQmlEngine &engine)
{
    QObject::connect(&engine, &QObject::destroyed, [](QObject *engine) {
        for (QThread *thread : engine->findChildren<QThread *>(Qt::FindDirectChildrenOnly)) {
            thread->quit();
            thread->wait();
        }
    });
}

Look::Look(Preferences &preferences, SystemAppearance &appearance)
    : themeProvider(preferences, appearance), theme(themeProvider), localeProvider(preferences),
      texts(localeProvider), toolkitTexts(localeProvider), emojiSet(preferences)
{
    QObject::connect(&attendance, &Attendance::seenChanged, &toast, [this] { toast.setSeen(attendance.isSeen()); });
}

void Look::serve(QQmlEngine &engine)
{
    endThreadsFirst(engine);
    engine.addImportPath(QStringLiteral("qrc:/qt/qml"));
    setEngineObject(engine, themeProvider);
    setEngineObject(engine, theme);
    setEngineObject(engine, localeProvider);
    setEngineObject(engine, texts);
    setEngineObject(engine, navigator);
    setEngineObject(engine, toast);
    setEngineObject(engine, lastTap);
    setEngineObject(engine, keyboardFocus);
    setEngineObject(engine, attendance);
    setEngineObject(engine, emojiPictures);
    setEngineObject(engine, emojiSet);
    setEngineObject(engine, recentPictures);
    setEngineObject(engine, lottieMovies);
    setEngineObject(engine, reactionFlight);
    setEngineObject(engine, stickerEffects);
}

void Look::watch(QQuickWindow &window)
{
    lastTap.watch(window);
    keyboardFocus.watch(window);
    attendance.watch(window);
    builder.serve(window);
    // What is still being loaded must be given up before the engine goes that loads it.
    QObject::connect(&window, &QObject::destroyed, &emojiPictures, &EmojiPictures::forget);
}
