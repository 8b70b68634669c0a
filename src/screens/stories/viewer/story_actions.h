#pragma once

#include "story_surroundings.h"
#include "utils/deferred.h"

#include <QObject>
#include <QVariant>
#include <QtQml/qqmlregistration.h>

class StoryPlayback;
class StorySequence;

// What can be done with a story, and the questions before that. Each deed concerns the item that was shown when the
// menu was opened or the button pressed, wherever the viewer has got to since.
class StoryActions : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("A part of StoryViewing")
    Q_PROPERTY(QString hideLabel READ hideLabel NOTIFY menuChanged)
    Q_PROPERTY(bool canMute READ canMute CONSTANT)
    Q_PROPERTY(bool isAuthorMuted MEMBER m_isAuthorMuted NOTIFY menuChanged)
    Q_PROPERTY(bool isFetching READ isFetching NOTIFY fetchingChanged)      // what a question has to show

public:
    StoryActions(const StorySequence &sequence, StoryPlayback &playback, const StorySurroundings &around);
    ~StoryActions() override;

    // The menu
    Q_INVOKABLE void prepareMenu();
    Q_INVOKABLE void editCaption();
    Q_INVOKABLE void editHideList();
    Q_INVOKABLE void toggleMute();
    Q_INVOKABLE void save();
    Q_INVOKABLE void report();
    QString hideLabel() const;
    bool canMute() const;
    bool isFetching() const { return m_fetching.has_value(); }

    Q_INVOKABLE void remove();

    // To what was asked. The first word counts.
    Q_INVOKABLE void answer(const QVariant &value) { Deferred(m_answer).resolve(value); }
    Q_INVOKABLE void decline() { answer({}); }

signals:
    void menuChanged();
    void fetchingChanged();
    void captionAsked(const QString &caption);              // answered by the new one
    void hideListAsked(const QVariantList &users);          // likewise
    void reportAsked();                                     // answered by true
    void removalAsked();
    void removed();

private:
    QCoro::Task<> preloadHideList(qint64 storyId);
    QCoro::Task<> askForCaption(int index);
    QCoro::Task<> askForHideList(qint64 storyId);
    QCoro::Task<> askToReport(qint64 storyId);
    QCoro::Task<> askToRemove(int index);
    Turn newIntent();
    void setFetching(std::optional<std::shared_ptr<void>> pause);       // none = no more
    Deferred<QVariant> nextAnswer();
    bool isPublished(int index) const;                      // the user is told when it isn't

    const StorySequence &m_sequence;
    StoryPlayback &m_playback;
    const StorySurroundings m_around;
    int m_menuIndex = 0;
    bool m_isAuthorMuted = false;
    QHash<qint64, qsizetype> m_hiddenCounts;                // of people, by story
    QHash<qint64, QString> m_refusedCaptions;               // by story: nobody has to write them again
    Deferred<QVariant> m_answer;
    Turns m_intents;                                        // until the user turns to something else
    std::optional<std::shared_ptr<void>> m_fetching;        // the playback's pause meanwhile
    Turns m_life;
};
