#pragma once

#include "caption.h"
#include "photo_tool.h"

// Puts texts and emoji on the photo, and moves, turns, stretches, changes and removes those that lie there.
class PhotoCaptions : public PhotoTool
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool hasChosen READ hasChosen NOTIFY chosenChanged)
    Q_PROPERTY(bool isText READ isText NOTIFY chosenChanged)            // and no emoji
    Q_PROPERTY(QPointF center READ center NOTIFY chosenChanged)         // of the chosen one, in the view
    Q_PROPERTY(QSizeF size READ size NOTIFY chosenChanged)
    Q_PROPERTY(qreal angle READ angle NOTIFY chosenChanged)             // in degrees to the right

public:
    explicit PhotoCaptions(QObject *parent = nullptr);

    bool hasChosen() const { return chosen() != nullptr; }
    bool isText() const;
    QPointF center() const;
    QSizeF size() const;
    qreal angle() const;

    // The chosen text to write it anew: it is off the photo until then. Without any: that of a new one.
    Q_INVOKABLE CaptionWords take();
    Q_INVOKABLE void putBack();
    Q_INVOKABLE void write(const CaptionWords &words);                  // in place of the taken one, or as a new one
    Q_INVOKABLE void putEmoji(const QString &emoji);
    Q_INVOKABLE void remove();
    Q_INVOKABLE void leave();                                           // none is chosen
    Q_INVOKABLE void checkChosen();                                     // after steps back or on: it may be another in its place

    bool press(QPointF place) override;
    void move(QPointF place) override;
    void release() override;
    bool abandon() override;
    // The arrows move what is chosen, plus and minus stretch it, Page Up and Down turn it; Space chooses the next.
    bool pressKey(int key, int modifiers) override;
    Q_INVOKABLE void pressHandle(QPointF place);                        // one that turns and stretches
    Q_INVOKABLE void moveHandle(QPointF place);

signals:
    void chosenChanged();
    void textWanted();                                                  // the chosen one is to be written anew

private:
    void watch();
    std::shared_ptr<const Caption> captionAt(int index) const;
    std::shared_ptr<const Caption> chosen() const { return captionAt(m_chosen); }
    QTransform ownToView(const Caption &caption) const { return caption.place() * m_view->fromPhoto(); }
    void choose(int index);
    void chooseNext();
    void put(const CaptionWords &words);
    void replace(const std::shared_ptr<const Caption> &caption);
    void change(const QTransform &inView);                              // what is chosen, from where it was pressed
    void changeOnce(const QTransform &inView);

    int m_chosen = -1;                          // among all marks
    qsizetype m_markCount = 0;                  // when it was chosen
    bool m_isHeld = false;
    QPointF m_pressed;
    std::shared_ptr<const Caption> m_before;
};
