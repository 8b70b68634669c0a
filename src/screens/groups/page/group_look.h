/*
 * Holds a snapshot of a group as a QML value type. of() fills the fields in one go, and the
 * properties either expose them or compute from them. All properties are constant, so a change in
 * the group reaches the page only as a new value in place of the old one.
 */
#pragma once

#include <QObject>
#include <QtQml/qqmlregistration.h>

struct Chat;

// What a group's page says of the group, and offers to this member.
struct GroupLook
{
    Q_GADGET
    QML_VALUE_TYPE(groupLook)
    Q_PROPERTY(QString name MEMBER name CONSTANT)
    Q_PROPERTY(QString description MEMBER description CONSTANT)
    Q_PROPERTY(QString shownDescription READ shownDescription CONSTANT)
    Q_PROPERTY(QString avatarUrl MEMBER avatarUrl CONSTANT)
    Q_PROPERTY(QString zid MEMBER zid CONSTANT)
    Q_PROPERTY(QString link READ link CONSTANT)
    Q_PROPERTY(int memberCount MEMBER memberCount CONSTANT)
    Q_PROPERTY(QString membersText READ membersText CONSTANT)
    Q_PROPERTY(int onlineCount MEMBER onlineCount CONSTANT)
    Q_PROPERTY(int requestCount MEMBER requestCount CONSTANT)
    Q_PROPERTY(bool isAdmin MEMBER isAdmin CONSTANT)
    Q_PROPERTY(bool isMuted MEMBER isMuted CONSTANT)
    Q_PROPERTY(bool isPublic MEMBER isPublic CONSTANT)
    Q_PROPERTY(bool hasStorage MEMBER hasStorage CONSTANT)
    Q_PROPERTY(bool decidesRequests READ decidesRequests CONSTANT)

public:
    QString name;
    QString description;
    QString avatarUrl;
    QString zid;
    int memberCount = 0;
    int onlineCount = 0;
    int requestCount = 0;
    bool isAdmin = false;
    bool isMuted = false;
    bool isPublic = false;
    bool hasStorage = false;

    static GroupLook of(const Chat &group, int onlineCount);

    // A description of nothing but spaces comes out empty here, while description keeps the text
    // as it came.
    QString shownDescription() const { return description.trimmed(); }
    QString link() const;
    QString membersText() const;
    // False in a public group even for an admin, whatever requestCount says.
    bool decidesRequests() const { return isAdmin && !isPublic; }

    enum class PicturePress { Nothing, Enlarge, Replace };
    PicturePress pictureClick(bool isEditing) const;

    // Compares every field, so a field added later takes part by itself.
    bool operator==(const GroupLook &) const = default;
};
