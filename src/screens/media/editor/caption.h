#pragma once

#include "photo_mark.h"

#include <QFont>
#include <QQmlEngine>
#include <QTransform>

struct CaptionWords
{
    Q_GADGET
    QML_VALUE_TYPE(captionWords)
    Q_PROPERTY(QString text MEMBER text)
    Q_PROPERTY(QColor color MEMBER color)
    Q_PROPERTY(bool hasPlate MEMBER hasPlate)
    Q_PROPERTY(int alignment MEMBER alignment)
    Q_PROPERTY(qreal size MEMBER size)
    Q_PROPERTY(qreal mostWidth MEMBER mostWidth)
    Q_PROPERTY(QFont font READ font)
    Q_PROPERTY(QColor textColor READ textColor)
    Q_PROPERTY(QSizeF padding READ padding)
    Q_PROPERTY(qreal radius READ radius)

public:
    QString text;
    QColor color = Qt::white;
    bool hasPlate = false;                      // in that colour, below the text
    int alignment = Qt::AlignHCenter;
    qreal size = 32;                            // of the letters
    qreal mostWidth = 0;                        // of a line; 0 = none is broken
    bool isEmoji = false;                       // chosen as such

    QFont font() const;
    QColor textColor() const;
    QSizeF padding() const { return QSizeF(0.45, 0.2) * size; }     // around the text
    qreal radius() const { return 0.3 * size; }                     // of the plate

    bool operator==(const CaptionWords &) const = default;
};

// A text or an emoji that somebody has put on a photo.
class Caption : public PhotoMark
{
public:
    // `place` leads from measures of its own, with its middle at 0, into the photo.
    Caption(const CaptionWords &words, const QTransform &place);

    const CaptionWords &words() const { return m_words; }
    const QTransform &place() const { return m_place; }
    QSizeF size() const { return m_size; }      // in its own measures
    std::shared_ptr<const Caption> at(const QTransform &place) const;

    QRectF area() const override;
    void paint(QPainter &painter, const QImage &, const QRect &) const override;

private:
    QRectF box() const { return {-m_size.width() / 2, -m_size.height() / 2, m_size.width(), m_size.height()}; }

    CaptionWords m_words;
    QTransform m_place;
    QSizeF m_size;
};
