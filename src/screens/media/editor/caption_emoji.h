#pragma once

#include <QQuickTextDocument>
#include <QSyntaxHighlighter>
#include <QTextLayout>

// Sets the emoji in a text in their own fonts: those of letters have some of them, too, but without colours.
QList<QTextLayout::FormatRange> emojiFormats(const QString &text);

// The same while the text is written.
class CaptionEmoji : public QSyntaxHighlighter
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QQuickTextDocument *target MEMBER m_target WRITE setTarget)

public:
    explicit CaptionEmoji(QObject *parent = nullptr) : QSyntaxHighlighter(parent) {}

    void setTarget(QQuickTextDocument *target);

protected:
    void highlightBlock(const QString &text) override;

private:
    QQuickTextDocument *m_target = nullptr;
};
