/*
 * Puts a given piece of QML on a stage, over providers that work for a newly added user of the
 * test service, and makes pictures and films for it to show. The media are stored at the service
 * first and the attachments handed back point there, so the code under test fetches them as it
 * would for a message. Account, providers, screens and stage are built in that order, each on
 * those before it.
 */
#pragma once

#include "kit/test_providers.h"
#include "kit/window/stage.h"
#include "screens/root/screen_objects.h"
#include "service/domains/files.h"
#include "service/samples/picture.h"

#include <QProcess>

// A window with the program's state behind it and nothing of a chat around.
class MediaWindow
{
public:
    // prepare runs after the account is made and before the providers are, so what it scripts is
    // in place when they are built; the comma then hands on the account itself.
    MediaWindow(standin::Service &service, const QString &content = QStringLiteral("Item {}"), QSize size = {900, 700},
                std::function<void(ScriptedMachine &)> prepare = {})
        : account(service, service.addUser(QStringLiteral("Анна"))),
          providers((prepare ? prepare(account.machine) : void(), account)), m_service(service),
          stage(content, size, [this](QQmlEngine &engine) { screens.serve(engine); })
    {
    }

    // Files of the service, as messages carry them
    Attachment picture(int id, QSize size, const QString &name = {})
    {
        return put(id, QStringLiteral("image"), QStringLiteral("png"), standin::picture(id, size.width(), size.height()), name);
    }
    // The poster takes the film's id plus 1000: film(7) also fills gallery/1007.png, and a picture
    // with that id would share its address.
    Attachment film(int id)
    {
        const QString path = makeFilm(folder.filePath(QStringLiteral("film%1.mp4").arg(id)), 3);
        QFile file(path);
        (void)file.open(QIODevice::ReadOnly);
        Attachment film = put(id, QStringLiteral("video"), QStringLiteral("mp4"), file.readAll(), {});
        film.thumbnail = picture(id + 1000, {640, 360}).path;
        return film;
    }
    static QString makeFilm(const QString &path, int seconds)
    {
        QProcess ffmpeg;
        ffmpeg.start("ffmpeg", {"-v", "error", "-y", "-f", "lavfi", "-i", QStringLiteral("testsrc=size=640x360:rate=25:duration=%1").arg(seconds),
                                "-pix_fmt", "yuv420p", path});
        ffmpeg.waitForFinished();
        return path;
    }

    WindowDriver &driver() { return stage.driver; }
    QString toast() { return stage.toast(); }

    TestAccount account;
    TestProviders providers;
    ScreenObjects screens{providers.all, account.machine.opener};

private:
    // The attachment carries the path without /media/, while the service stores the file with it:
    // gallery/7.png is found at /media/gallery/7.png.
    Attachment put(int id, const QString &type, const QString &ending, const QByteArray &content, const QString &name)
    {
        Attachment file;
        file.id = id;
        file.type = type;
        file.path = QStringLiteral("gallery/%1.%2").arg(id).arg(ending);
        file.filename = name;
        file.size = content.size();
        m_service.with([&](standin::World &world) {
            world.files->put(QStringLiteral("/media/") + file.path, content, type == "image" ? "image/png" : "video/mp4");
        });
        return file;
    }

    standin::Service &m_service;

public:
    QTemporaryDir folder;
    // Declared last and so destroyed first: its engine is served from screens and the providers,
    // which must outlive it.
    Stage stage;
};
