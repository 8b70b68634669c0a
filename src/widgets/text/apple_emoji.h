#pragma once

#include "emoji_pictures.h"

#include <QQuickItem>

// One emoji as a picture that fills the item: in reactions, pickers and the like.
class AppleEmoji : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString emoji READ emoji WRITE setEmoji NOTIFY emojiChanged)

public:
    explicit AppleEmoji(QQuickItem *parent = nullptr);

    const QString &emoji() const { return m_emoji; }
    void setEmoji(const QString &emoji);

signals:
    void emojiChanged();

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    QString m_emoji;
    std::shared_ptr<EmojiPicture> m_picture;
};
