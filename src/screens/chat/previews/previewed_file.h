#pragma once

#include <QColor>
#include <QQmlEngine>
#include <QSize>

// How a file looks that has no picture of its own.
struct FileSign
{
    QString icon;
    QColor color;

    static FileSign ofDocument(const QString &name);        // tells archives and PDFs apart
    static FileSign amongAny(const QString &name);          // tells only music and videos apart
    static FileSign inList(const QString &name);            // tells pictures and videos apart

    bool operator==(const FileSign &) const = default;
};

// A file of this machine, as a preview shows it.
struct PreviewedFile
{
    Q_GADGET
    QML_VALUE_TYPE(previewedFile)
    Q_PROPERTY(QString path MEMBER path CONSTANT)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString shortName READ shortName CONSTANT)
    Q_PROPERTY(qint64 bytes MEMBER bytes CONSTANT)                  // -1 when they can't be counted
    Q_PROPERTY(QString sizeText READ sizeText CONSTANT)             // "" then
    Q_PROPERTY(QString icon READ icon CONSTANT)
    Q_PROPERTY(QColor color READ color CONSTANT)                    // of the icon
    Q_PROPERTY(bool isImage MEMBER isImage CONSTANT)
    Q_PROPERTY(bool isVideo MEMBER isVideo CONSTANT)
    Q_PROPERTY(QString picturePath MEMBER picturePath CONSTANT)     // what shows the image; "" when nothing can
    Q_PROPERTY(QSize pixels MEMBER pixels CONSTANT)                 // of that picture

public:
    // Looks into the file: not on the window's thread. `copyPath`: of a smaller copy of the image, if there is one.
    static PreviewedFile read(const QString &path, const QString &copyPath = {});

    QString shortName() const;
    QString sizeText() const;
    QString icon() const { return sign.icon; }
    QColor color() const { return sign.color; }

    QString path;
    QString name;
    qint64 bytes = -1;
    FileSign sign;
    bool isImage = false;
    bool isVideo = false;
    QString picturePath;
    QSize pixels;

    bool operator==(const PreviewedFile &) const = default;
};
