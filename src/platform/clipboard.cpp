#include "clipboard.h"

#include "picture_file.h"

#include <QBuffer>
#include <QClipboard>
#include <QFile>
#include <QGuiApplication>
#include <QImage>
#include <QMimeData>
#include <QUrl>

// What every program takes. A file from others stays here: it may be made to harm who reads it.
static QByteArray pngOf(const QImage &picture)
{
    QByteArray png;
    QBuffer buffer(&png);
    buffer.open(QIODevice::WriteOnly);
    constexpr int fast = 85;                // of a photo more effort saves little
    return picture.save(&buffer, "PNG", fast) ? png : QByteArray();
}

DesktopClipboard::DesktopClipboard()
{
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, [this] {
        m_turns.next();
        emit changed();
    });
}

QString DesktopClipboard::text() const
{
    return QGuiApplication::clipboard()->text();
}

QString DesktopClipboard::html() const
{
    const QMimeData *content = QGuiApplication::clipboard()->mimeData();
    return content && content->hasHtml() ? content->html() : QString();
}

QStringList DesktopClipboard::files() const
{
    const QMimeData *content = QGuiApplication::clipboard()->mimeData();
    QStringList paths;
    for (const QUrl &address : content ? content->urls() : QList<QUrl>()) {
        if (address.isLocalFile())
            paths.append(address.toLocalFile());
    }
    return paths;
}

QCoro::Task<QByteArray> DesktopClipboard::image()
{
    const QMimeData *content = QGuiApplication::clipboard()->mimeData();
    QByteArray bytes;
    for (const char *kind : {"image/png", "image/jpeg", "image/bmp", "image/webp", "image/gif"}) {
        if (content && bytes.isEmpty())
            bytes = content->data(kind);
    }
    if (bytes.isEmpty() || pictureFormat(bytes) == "png")
        co_return bytes;
    const auto encode = [bytes] { return pngOf(readCopiedPicture(bytes)); };
    co_return co_await m_painter.run(encode);
}

void DesktopClipboard::setText(const QString &text)
{
    QGuiApplication::clipboard()->setText(text);
}

QCoro::Task<bool> DesktopClipboard::setImage(QString path)
{
    const Turn turn = m_turns.next();
    const auto paint = [path] {
        const auto picture = openPictureToSave(path);
        return pngOf(picture ? picture->read() : QImage());
    };
    const QByteArray png = co_await m_painter.run(paint);
    if (png.isEmpty())
        co_return false;
    if (turn.isCurrent()) {                 // else something newer was copied meanwhile
        const auto content = new QMimeData;
        content->setData("image/png", png);
        QGuiApplication::clipboard()->setMimeData(content);
    }
    co_return true;
}

bool DesktopClipboard::setFiles(const QStringList &paths)
{
    QList<QUrl> files;
    QByteArray copied = "copy";                // file managers of the GNOME family ask for this form
    for (const QString &path : paths) {
        files << QUrl::fromLocalFile(path);
        copied += '\n' + files.last().toEncoded();
    }
    const auto content = new QMimeData;
    content->setUrls(files);
    content->setData("x-special/gnome-copied-files", copied);
    QGuiApplication::clipboard()->setMimeData(content);
    return true;
}

void ScriptedClipboard::setContent(const Content &content)
{
    m_content = content;
    emit changed();
}

QCoro::Task<bool> ScriptedClipboard::setImage(QString path)
{
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly))
        co_return false;
    Content picture;
    picture.image = file.readAll();
    setContent(picture);
    co_return true;
}

bool ScriptedClipboard::setFiles(const QStringList &paths)
{
    setContent({.files = paths});
    return true;
}
