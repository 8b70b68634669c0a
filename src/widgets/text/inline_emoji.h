#pragma once

#include "models/custom_emoji.h"

#include <QFontMetricsF>
#include <QTextCharFormat>
#include <QTextObjectInterface>

class QTextDocument;

// An emoji inside a QTextDocument: one object character that keeps the room for its picture. The picture itself is drawn
// by the item that shows the document.
struct InlineEmoji
{
    QString text;                           // the characters that it stands for
    QString drawn = {};                     // the emoji whose picture it has; empty = that of the text
    std::optional<EmojiStatus> custom = {}; // or the custom one
    qreal size = 0;                         // of the picture
    qreal left = 1;                         // beside it
    qreal right = 1;
    qreal top = 0;                          // of the picture above the baseline
    qreal height = 0;                       // that the line must leave above the baseline

    // In the middle of a line of text.
    static InlineEmoji inText(const QString &text, qreal size, const QFontMetricsF &font);
    // One of the large emoji that are a text by themselves.
    static InlineEmoji alone(const QString &text, qreal size, qreal gap);

    QTextCharFormat format(QTextCharFormat textFormat) const;           // of the object character
    // None but for an object character: what is pasted beside an emoji comes in its format.
    static std::optional<InlineEmoji> of(QChar character, const QTextCharFormat &format);

    bool operator==(const InlineEmoji &) const = default;
};
Q_DECLARE_METATYPE(InlineEmoji)

// Makes the room. One serves any number of documents.
class InlineEmojiRoom : public QObject, public QTextObjectInterface
{
    Q_OBJECT
    Q_INTERFACES(QTextObjectInterface)

public:
    void serve(QTextDocument &document);

    QSizeF intrinsicSize(QTextDocument *, int, const QTextFormat &format) override;
    void drawObject(QPainter *, const QRectF &, QTextDocument *, int, const QTextFormat &) override {}
};

// What stands between two positions of a document, with the characters of its emoji.
QString textWithEmoji(const QTextDocument &document, int start, int end);
