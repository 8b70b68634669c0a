#pragma once

#include <QImage>
#include <QUrl>

#include <memory>

class QQmlEngine;
class QQuickItem;
class QQuickPixmap;

// A picture as Qt Quick loads it. All who show the same share it, for as long as somebody holds it.
class SharedPicture
{
public:
    struct Shown                                    // by an Image
    {
        QUrl source;
        QSize wantedSize;
        QSize size;
    };
    static Shown shownBy(const QQuickItem &image);
    static SharedPicture heldFrom(const QQuickItem &image);
    static SharedPicture wantedBy(const QQuickItem &image);         // which still shows another one
    static void forgetUnused();                     // what nobody holds any more, and Qt keeps for a while

    SharedPicture();
    SharedPicture(SharedPicture &&) noexcept;
    ~SharedPicture();

    void load(QQmlEngine &engine, const QUrl &source, QSize wantedSize);        // kept for nobody else
    bool isLoading() const;
    void onLoaded(QObject &receiver, const char *slot);
    bool isReady() const;
    QImage image() const;
    void clear(QObject &receiver);                  // which hears nothing more of it

private:
    std::unique_ptr<QQuickPixmap> m_picture;
};
