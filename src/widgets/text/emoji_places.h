#pragma once

#include "emoji_pictures.h"
#include "text_fragments.h"

#include <QQuickItem>
#include <QSGNode>

class EmojiStatusIcon;

// Where an item draws the pictures of a document's emoji. Custom ones may move: they are items upon it.
class EmojiPlaces
{
public:
    explicit EmojiPlaces(QQuickItem &item);
    ~EmojiPlaces();

    bool isYieldable() const { return m_isYieldable; }
    void setYieldable(bool isYieldable);    // custom emoji elsewhere move rather than these

    // While the item is polished. `colorOf` answers the colour of a fragment's text; an invalid one hides the emoji.
    void update(const QTextDocument &document, const std::function<QColor(const TextFragment &)> &colorOf);
    void draw(QSGNode &parent) const;       // while the item's node is made
    QVariantList rects() const;             // in the item

private:
    struct Place
    {
        QRectF rect;
        std::shared_ptr<EmojiPicture> picture;
    };
    void forget(const std::vector<Place> &places) const;
    EmojiStatusIcon &icon(size_t number);

    QQuickItem &m_item;
    std::vector<Place> m_places;
    std::vector<std::unique_ptr<EmojiStatusIcon>> m_icons;
    bool m_isYieldable = false;
};
