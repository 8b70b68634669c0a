#pragma once

#include "group_look.h"
#include "group_storage.h"
#include "providers/chat/people/group_actions.h"
#include "screens/groups/group_follower.h"
#include "utils/timer.h"

// The page of a group: what is known of it, and what is done to the group as a whole.
class GroupInfo : public GroupFollower
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(GroupLook look READ look NOTIFY changed)
    Q_PROPERTY(GroupStorage storage READ storage NOTIFY changed)
    Q_PROPERTY(bool isEditing READ isEditing NOTIFY editingChanged)
    Q_PROPERTY(bool isSaving READ isSaving NOTIFY savingChanged)

public:
    void componentComplete() override;

    const GroupLook &look() const { return m_look; }
    const GroupStorage &storage() const { return m_storage; }
    bool isEditing() const { return m_isEditing; }
    bool isSaving() const { return m_isSaving; }
    Q_INVOKABLE ChatPtr current() const { return group(); }
    Q_INVOKABLE bool hasPin() const;
    Q_INVOKABLE bool isLeftForChat() const;                 // the user reads another one, opened from here

    Q_INVOKABLE void toggleMute();
    Q_INVOKABLE void startEditing(bool ofDescription = false);
    Q_INVOKABLE void save(const QString &name, const QString &description);
    Q_INVOKABLE void clickPicture();
    Q_INVOKABLE void replacePicture();
    Q_INVOKABLE void toggleVisibility();
    Q_INVOKABLE void leave();
    Q_INVOKABLE void deleteGroup();

signals:
    void editingChanged();
    void editingWanted(bool ofDescription);                 // also while it goes on
    void savingChanged();
    void enlargingWanted();                 // of the picture
    void ended();                           // the user has lost the group, or it waits for its PIN

protected:
    void refresh() override;

private:
    QCoro::Task<> loadStorage();
    QCoro::Task<> saveChanges(QString name, QString description);
    QCoro::Task<> pickAvatar();
    QCoro::Task<> changeType(bool isPublic);
    QCoro::Task<> part(QCoro::Task<GroupActions::Outcome> request);
    void setEditing(bool isEditing);
    void setSaving(bool isSaving);
    void end();

    GroupLook m_look;
    GroupStorage m_storage;
    std::optional<StorageFigures> m_figures;
    Timer m_deletions;
    ChatPtr m_listed;                       // the last time
    bool m_isEditing = false;
    QString m_editedName;                   // as editing found them
    QString m_editedDescription;
    bool m_isSaving = false;
    bool m_hasEnded = false;
};
