#pragma once

#include "shared_list.h"
#include "utils/turns.h"

#include <QCoroTask>
#include <QSet>

class SharedMediaActions;

// All pictures and films of a chat, as far as the user has scrolled, and those of them that are selected.
class SharedMedia : public SharedList
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int selectedCount READ selectedCount NOTIFY selectionChanged)
    Q_PROPERTY(bool isBusy MEMBER m_isBusy NOTIFY busyChanged)          // with those that are selected

public:
    int selectedCount() const { return int(m_selected.size()); }
    Q_INVOKABLE bool isSelected(qint64 attachmentId) const { return m_selected.contains(attachmentId); }
    Q_INVOKABLE void toggle(qint64 attachmentId);
    Q_INVOKABLE void clearSelection();

    Q_INVOKABLE void open(qint64 attachmentId);             // in the gallery
    Q_INVOKABLE void loadMore();                            // the end is near
    Q_INVOKABLE void save();
    Q_INVOKABLE void forward();
    Q_INVOKABLE void share();

signals:
    void selectionChanged();
    void busyChanged();
    void messageWanted(qint64 messageId);

protected:
    void follow() override;
    void followOlderMedia() override;
    void forget(const QList<qint64> &attachmentIds) override;

private:
    using Action = QCoro::Task<bool> (SharedMedia::*)(QList<Attachment>);       // true: the selection has served; throws

    bool isExhausted() const;
    QCoro::Task<> loadOlder();
    QCoro::Task<> run(Action action);
    QCoro::Task<bool> saveNow(QList<Attachment> files);
    QCoro::Task<bool> forwardNow(QList<Attachment> files);
    QCoro::Task<bool> shareNow(QList<Attachment> files);
    SharedMediaActions actions() const;

    QSet<qint64> m_selected;
    bool m_isBusy = false;
    bool m_isLoadingMore = false;
    bool m_isInStep = false;                                // the rows are the source's, but for its newest page
    bool m_isHistoryExhausted = false;                      // the service's list, which may come later, can go further
    bool m_isListExhausted = false;
    Turns m_life;
};
