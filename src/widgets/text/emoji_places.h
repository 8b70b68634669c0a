#pragma once

#include "emoji_pictures.h"
#include "text_fragments.h"

#include <QQuickItem>
#include <QSGNode>

// Where an item draws the pictures of a document's emoji.
class EmojiPlaces
{
public:
    explicit EmojiPlaces(QQuickItem &item) : m_item(item) {}
    ~EmojiPlaces() { forget(m_places); }

    // While the item is polished. `colorOf` answers the colour of a fragment's text; an invalid one hides the emoji.
    void update(const QTextDocument &document, const std::function<QColor(const TextFragment &)> &colorOf);
    void draw(QSGNode &parent) const;       // while the item's node is made

private:
    struct Place
    {
        QRectF rect;
        std::shared_ptr<EmojiPicture> picture;
    };
    void forget(const std::vector<Place> &places) const;

    QQuickItem &m_item;
    std::vector<Place> m_places;
};
