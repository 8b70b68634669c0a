#pragma once

#include <QList>
#include <QSet>

class AccountPrefs;
class AccountRegistry;
class Preferences;

// What is kept of whole chats in the account's preferences: which the user has hidden, and which are closed to voice
// messages.
class ChatMarks
{
public:
    ChatMarks(Preferences &preferences, const AccountRegistry &accounts) : m_preferences(preferences), m_accounts(accounts) {}

    const QSet<qint64> &hidden() const { return m_hidden; }
    void hide(qint64 chatId);
    void unhide(qint64 chatId);
    void loadHidden();

    bool isVoiceBlocked(qint64 chatId) const { return m_voiceBlocked.contains(chatId); }
    bool setVoiceBlocked(const QList<qint64> &blocked, const QList<qint64> &allowed = {});      // false: no change
    void loadVoiceBlocked();

    void forget();                                                  // here; the stored lists stay

private:
    AccountPrefs preferences() const;

    Preferences &m_preferences;
    const AccountRegistry &m_accounts;
    QSet<qint64> m_hidden;
    QList<qint64> m_hiddenInOrder;
    QSet<qint64> m_voiceBlocked;
};
