#pragma once

#include "glide_insert_controller.h"
#include "list_motion.h"
#include "row_strip.h"

#include <QAbstractAnimation>

// A conversation's list: the newest row lies at the bottom, older and newer rows may come at any time, and nothing
// that is looked at moves for them. The offset is the way from the newest end: 0 shows the newest row, more shows
// older ones.
//
// The model's first role is the row's id, the delegate has a property for each role and a height of its own; x, y,
// width and visible are the list's. A row that stays in the model keeps its delegate, also when its id changes.
class EndlessList : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *model READ model WRITE setModel NOTIFY modelChanged)
    Q_PROPERTY(QQmlComponent *delegate READ delegate WRITE setDelegate NOTIFY delegateChanged)
    Q_PROPERTY(qreal topInset MEMBER m_topInset WRITE setTopInset NOTIFY insetsChanged)
    Q_PROPERTY(qreal bottomInset MEMBER m_bottomInset WRITE setBottomInset NOTIFY insetsChanged)
    Q_PROPERTY(qreal sideInset MEMBER m_sideInset WRITE setSideInset NOTIFY insetsChanged)
    // Rows that come at the newest end push the others up while the list is there, or nearly. Else all stays.
    Q_PROPERTY(bool followsEnd MEMBER m_followsEnd WRITE setFollowsEnd NOTIFY followsEndChanged)
    Q_PROPERTY(qreal offset READ offset NOTIFY offsetChanged)
    Q_PROPERTY(qreal maximumOffset READ maximumOffset NOTIFY offsetChanged)
    Q_PROPERTY(bool moving READ isMoving NOTIFY movingChanged)
    Q_PROPERTY(bool pointerDown READ isPointerDown WRITE setPointerDown NOTIFY pointerDownChanged)

public:
    explicit EndlessList(QQuickItem *parent = nullptr);
    ~EndlessList() override;

    QAbstractItemModel *model() const { return m_model; }
    void setModel(QAbstractItemModel *model);
    QQmlComponent *delegate() const { return m_delegate; }
    void setDelegate(QQmlComponent *delegate);
    void setTopInset(qreal inset);
    void setBottomInset(qreal inset);
    void setSideInset(qreal inset);

    void setFollowsEnd(bool follows);

    qreal offset() const { return m_offset; }
    qreal topLine() const { return m_topInset; }
    qreal bottomLine() const { return height() - m_bottomInset; }       // where the newest row ends at offset 0
    qreal maximumOffset() const;                    // a guess while the oldest row isn't built
    bool isMoving() const { return m_motion || m_isDragged; }
    bool isDragged() const { return m_isDragged; }          // by fingers on a touch screen or touch pad, not by a wheel
    bool isCoasting() const { return m_isCoasting; }        // after such a drag
    bool isPointerDown() const { return m_isPointerDown; }
    void setPointerDown(bool isDown);

    // Rows by their ids
    bool isBuilt(qint64 id) const;
    QRectF rowRect(qint64 id) const;                // in the list; null when it isn't built
    QQuickItem *rowItem(qint64 id) const;
    struct BuiltRow
    {
        qint64 id;
        QRectF rect;
    };
    QList<BuiltRow> builtRows() const;              // oldest first

    // Scrolling. Whatever moved the list before is over.
    using Then = std::function<void()>;             // called when the movement ends or something else replaces it
    Q_INVOKABLE void jumpTo(qreal offset);
    void animateTo(qreal offset, int duration, const QEasingCurve &curve, Then then = {});
    // The row's middle goes so far above the bottom line, as near as the ends of the list allow. False: no such row.
    // In place of the middle of a row that is too tall to be seen whole comes what a search has found in it.
    bool showRow(qint64 id, qreal aboveLine);
    bool animateToRow(qint64 id, int duration, const QEasingCurve &curve);      // to the list's middle; only when built
    void letGrow(qint64 id);                        // downwards, at the newest end, too
    void run(ListMotion motion, Then then = {});
    void stop();

    // What fingers do
    Q_INVOKABLE void beginDrag();
    Q_INVOKABLE void dragBy(qreal distance);        // down is positive
    Q_INVOKABLE void endDrag(qreal velocity);       // in pixels a second

    GlideInsertController &glide() { return m_glide; }

signals:
    void modelChanged();
    void delegateChanged();
    void insetsChanged();
    void followsEndChanged();
    void offsetChanged();                           // or the length of the list
    void scrolled();                                // by whatever but a glide
    void takingIn();                                // right before new rows are laid out that will glide
    void movingChanged();
    void dragStarted();
    void pointerDownChanged();

protected:
    void componentComplete() override;
    void geometryChange(const QRectF &newGeometry, const QRectF &oldGeometry) override;
    void updatePolish() override;
    void wheelEvent(QWheelEvent *event) override;

private:
    struct Ticker : QAbstractAnimation              // once a frame, in step with the window
    {
        explicit Ticker(EndlessList &list) : list(list) {}
        int duration() const override { return -1; }
        void updateCurrentTime(int time) override { list.advance(time / 1000.0); }
        EndlessList &list;
    };

    void reset();
    void follow(QAbstractItemModel &model);
    void setInset(qreal &inset, qreal value);
    void scrollBy(qreal distance);                  // towards older rows
    void scrollTo(qreal offset) { scrollBy(offset - m_offset); }
    void advance(qreal time);
    void followWheel(qreal distance);
    std::optional<qreal> offsetOfRow(qint64 id) const;      // that brings it to the middle

    QRectF rectOf(const RowDelegate &delegate) const;
    qreal middleOf(const RowDelegate &delegate) const;
    void placeShownRow();
    bool holdGrowingRow();
    void layOut(int neededFrom);
    bool keepInBounds(bool isTakingIn);
    void show();

    QPointer<QAbstractItemModel> m_model;
    QPointer<QQmlComponent> m_delegate;
    qreal m_topInset = 0;
    qreal m_bottomInset = 0;
    qreal m_sideInset = 0;
    bool m_followsEnd = true;

    QQuickItem m_content;                           // holds the rows, moved as one
    RowStrip m_strip;
    qreal m_line = 0;                               // the strip's place at the bottom line
    qreal m_offset = 0;
    struct ShownRow
    {
        qint64 id;
        qreal aboveLine;
    };
    std::optional<ShownRow> m_shownRow;             // for the next layout
    struct GrowingRow
    {
        qint64 id;
        qreal height;                               // before
    };
    std::optional<GrowingRow> m_growingRow;
    qreal m_lastHeight = -1;
    qreal m_lastBottomLine = 0;
    std::pair<qreal, qreal> m_announced;
    bool m_hasScrolled = false;

    Ticker m_ticker{*this};
    std::optional<ListMotion> m_motion;
    qreal m_time = 0;                               // since it began, in seconds
    qreal m_remaining = 0;
    Then m_then;
    bool m_isDragged = false;
    bool m_isCoasting = false;
    bool m_isWheeled = false;
    bool m_isPointerDown = false;
    struct
    {
        quint64 at = 0;
        qreal velocity = 0;
    } m_padSpeed;
    GlideInsertController m_glide{*this};
};
