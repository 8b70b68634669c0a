import QtQuick
import Kolta.Ui

// The blocks that the pages of people, groups and channels are made of, to be looked at.
Rectangle {
    color: Theme.scaffoldBackgroundColor

    Flow {
        anchors { fill: parent; margins: 16; topMargin: 40 }
        spacing: 20

        Column {
            width: 348
            spacing: 8

            ProfileActionRow {
                width: parent.width
                ProfileActionTile { icon: "phone"; label: "Позвонить" }
                ProfileActionTile { icon: "videocam"; label: "Видео" }
                ProfileActionTile { icon: "notifications"; label: "Заметно длиннее плитки" }
                ProfileActionTile { icon: "search"; label: "Поиск"; visible: false }
            }
            ProfileActionRow { width: parent.width }
            ProfileSectionTitle { text: "Контакты" }
            ProfileCard {
                objectName: "card"
                width: parent.width
                ProfileInfoTile {
                    icon: "phone"
                    value: "+7 900 000-00-01"
                    label: "Телефон"
                    isPressable: true
                    ProfileTrailingIcon { icon: "content_copy"; label: "Скопировать" }
                }
                ProfileInfoTile {
                    iconItem: ProfileZidBadge { rankColor: Theme.textSecondaryColor }
                    valueItem: ZidLabel { zid: "777 000"; size: 16 }
                    label: "ZID"
                }
                ProfileInfoTile { visible: false; value: "Nobody sees it" }
                ProfileInfoTile { icon: "info"; value: "A text about oneself that takes more than one line of the card"; label: "О себе" }
            }
        }
        Column {
            width: 348
            spacing: 12

            ProfileCard {
                width: parent.width
                ProfileNavRow { icon: "photo"; title: "Медиа"; count: 0 }
                ProfileNavRow { icon: "description"; title: "Файлы" }
            }
            ProfileCard { objectName: "emptyCard"; width: parent.width }
            ProfileCard {
                width: parent.width
                ProfileDangerRow { icon: "delete"; label: "Удалить чат" }
                ProfileDangerRow { icon: "block"; label: "Заблокировать"; color: Theme.warningColor }
            }
            ProfileRoundIconButton { icon: "close" }
        }
    }
}
