#pragma once

class QPointerEvent;
class QPointF;
class QQuickItem;
class QQuickTextureFactory;
class QQuickWindow;
class QSGTexture;

// What Qt Quick tells of items only in its private headers.
namespace scene {

// Whether the item itself is to be seen, also while what it lies in is not.
bool isWanted(const QQuickItem &item);

// Undoes what a list, a column or a row has said of the item: that it needn't be drawn, nor hear of the pointer.
void putIntoPicture(QQuickItem &item);

// The topmost item that listens to presses at that point of the window; null where none does.
QQuickItem *targetOf(const QPointerEvent &press, const QPointF &point, const QQuickWindow &window);

// While the item's node is made. Qt keeps the texture for as long as the picture is there; null for no picture.
QSGTexture *textureOf(const QQuickTextureFactory *picture, const QQuickItem &item);

// Movements that go on at the moment, in all windows.
int runningAnimations();

}
