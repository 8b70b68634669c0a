#pragma once

#include "utils/timer.h"
#include "widgets/text/emoji_pictures.h"

#include <QQuickItem>

// Many emoji in square cells. Only those in the visible part have pictures, and all together are one item: rows may pass
// by as fast as they like.
class EmojiGrid : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QStringList emojis MEMBER m_emojis WRITE setEmojis NOTIFY emojisChanged)
    Q_PROPERTY(int columns MEMBER m_columns WRITE setColumns NOTIFY layoutChanged)
    Q_PROPERTY(qreal pictureSize MEMBER m_pictureSize WRITE setPictureSize NOTIFY layoutChanged)
    Q_PROPERTY(bool isByFont MEMBER m_isByFont NOTIFY layoutChanged)     // no pictures are fetched; set once
    Q_PROPERTY(qreal visibleTop MEMBER m_visibleTop WRITE setVisibleTop NOTIFY visibleChanged)
    Q_PROPERTY(qreal visibleHeight MEMBER m_visibleHeight WRITE setVisibleHeight NOTIFY visibleChanged)

public:
    explicit EmojiGrid(QQuickItem *parent = nullptr);

    void setEmojis(const QStringList &emojis);
    void setColumns(int columns);
    void setPictureSize(qreal size);
    void setVisibleTop(qreal top);
    void setVisibleHeight(qreal height);

    Q_INVOKABLE int indexAt(qreal x, qreal y) const;        // -1 = none
    Q_INVOKABLE QRectF cellRect(int index) const;

signals:
    void emojisChanged();
    void layoutChanged();
    void visibleChanged();

protected:
    void geometryChange(const QRectF &now, const QRectF &before) override;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    struct Cell
    {
        std::shared_ptr<EmojiPicture> picture;
        bool isAsked = false;                               // for the picture
    };

    qreal cellSize() const { return width() / m_columns; }
    void layOut();                                          // anew, pictures and all
    void ask();                                             // for some pictures, and soon for the next
    void draw();                                            // what has been awaited for a while

    QStringList m_emojis;
    int m_columns = 8;
    qreal m_pictureSize = 32;
    bool m_isByFont = false;
    qreal m_visibleTop = 0;
    qreal m_visibleHeight = 0;
    int m_first = 0;
    std::vector<Cell> m_cells;                              // to be seen, from the first on
    Timer m_asking;
    Timer m_patience;
};
