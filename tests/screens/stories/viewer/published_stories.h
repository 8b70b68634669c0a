/*
 * Sets up the service that the viewer's tests run against and fills it with stories of one plain
 * colour, so that a pixel on the screen tells which story is shown. picture() and film() make the
 * bytes and hand them to publish(), which stores them in the service's world without any upload by
 * the app. watcher() works through HTTP calls instead, as another person's app would.
 */
#pragma once

#include "providers/session_providers.h"
#include "providers/stories/stories.h"
#include "providers/stories/stories_feed_provider.h"
#include "service/domains/stories.h"
#include "service/service.h"

#include <QBuffer>
#include <QImage>
#include <QProcess>
#include <QTemporaryDir>

// A service at which Anna and Boris are contacts, and stories that are told apart by their colour.
class PublishedStories
{
public:
    explicit PublishedStories(standin::Service::Place place = standin::Service::SameThread) : service(place)
    {
        service.start();
        anna = service.addUser(QStringLiteral("Анна"));
        boris = service.addUser(QStringLiteral("Борис"));
        service.makeContacts(anna, boris);
    }

    standin::Id publish(standin::Id author, const QByteArray &file, const QString &type, const QString &caption = {})
    {
        standin::Story story;
        story.author = author;
        story.type = type;
        story.caption = caption;
        // The type alone decides name and content type: "video" goes out as an mp4, anything else
        // as a png. The bytes are not looked at, so a test can publish a picture that can't be
        // read.
        const bool isFilm = type == u"video";
        const standin::Upload upload{isFilm ? "story.mp4" : "story.png", isFilm ? "video/mp4" : "image/png", file};
        return service.with([&](standin::World &world) { return world.stories->publish(story, upload); });
    }
    standin::Id picture(standin::Id author, const QColor &color = Qt::red, const QString &caption = {})
    {
        // PNG loses nothing, so the colour can be compared exactly after it was drawn at its own
        // value.
        QImage image(90, 160, QImage::Format_RGB32);
        image.fill(color);
        QBuffer file;
        image.save(&file, "PNG");
        return publish(author, file.data(), QStringLiteral("image"), caption);
    }
    standin::Id film(standin::Id author, const QColor &color, int seconds = 20)
    {
        QFile file(filmFile(color, seconds));
        (void)file.open(QIODevice::ReadOnly);
        return publish(author, file.readAll(), QStringLiteral("video"));
    }
    QString filmFile(const QColor &color, int seconds)      // grainy: one that weighs nothing is taken for damaged
    {
        // The name is the colour without its "#": blue, #0000ff, becomes 0000ff.mp4. The length is
        // not part of it, so a second film of the same colour replaces the first one in the
        // folder.
        const QString path = folder.filePath(color.name().mid(1) + QStringLiteral(".mp4"));
        const QString source = QStringLiteral("color=c=%1:size=90x160:rate=10:duration=%2,noise=c0s=30:c0f=t").arg(color.name()).arg(seconds);
        // With +faststart the index stands at the front of the file, so that playing can begin
        // before all of it is loaded.
        QProcess::execute("ffmpeg", {"-v", "error", "-y", "-f", "lavfi", "-i", source, "-pix_fmt", "yuv420p", "-movflags", "+faststart", path});
        return path;
    }

    // Somebody new sees a story of Anna's.
    standin::Id watcher(const QString &name, standin::Id story, bool likes = false)
    {
        const standin::Id person = service.addUser(name);
        service.makeContacts(anna, person);
        if (likes)
            service.call(person, "POST", path(story, "/like"));
        service.call(person, "POST", path(story, "/view"));
        return person;
    }
    // For story 7 and "/like" this gives "/stories/7/like".
    static QString path(standin::Id story, const char *rest = "") { return QStringLiteral("/stories/%1%2").arg(story).arg(rest); }

    standin::Service service;
    standin::Id anna = 0, boris = 0;
    // Removed together with this object, so paths given out by filmFile() don't outlive the test.
    QTemporaryDir folder;
};
