#include "clipboard.h"

#include "picture_file.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QImage>
#include <QMimeData>
#include <QUrl>

DesktopClipboard::DesktopClipboard()
{
    connect(QGuiApplication::clipboard(), &QClipboard::dataChanged, this, &Clipboard::changed);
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

QCoro::Task<QByteArray> DesktopClipboard::image()
{
    const QMimeData *content = QGuiApplication::clipboard()->mimeData();
    if (!content || !content->hasImage())
        co_return QByteArray();
    const QByteArray png = content->data("image/png");
    if (!png.isEmpty())
        co_return png;
    const auto encode = [image = content->imageData().value<QImage>()] {
        QByteArray png;
        QBuffer buffer(&png);
        buffer.open(QIODevice::WriteOnly);
        image.save(&buffer, "PNG");
        return png;
    };
    co_return co_await m_encoder.run(encode);
}

void DesktopClipboard::setText(const QString &text)
{
    QGuiApplication::clipboard()->setText(text);
}

bool DesktopClipboard::setImage(const QByteArray &file)
{
    const QByteArray format = pictureFormat(file);
    const QImage image = format.isNull() ? QImage() : QImage::fromData(file, format);
    if (image.isNull())
        return false;
    QGuiApplication::clipboard()->setImage(image);
    return true;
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

bool ScriptedClipboard::setImage(const QByteArray &file)
{
    setContent({.image = file});
    return true;
}

bool ScriptedClipboard::setFiles(const QStringList &paths)
{
    setContent({.files = paths});
    return true;
}
