import QtQuick
import Kolta.Ui

// The rows that lists and menus are made of, to be looked at.
Rectangle {
    color: Theme.surfaceColor

    Flow {
        anchors { fill: parent; margins: 24; topMargin: 40 }
        spacing: 20

        Column {
            width: 300
            SettingRow { width: 300; icon: "person"; title: Texts.myProfile; leadsOn: true }
            SettingRow { width: 300; icon: "notifications"; title: Texts.notifications; value: Texts.fromContactsOnly }
            SettingRow { width: 300; icon: "speed"; title: Texts.performance; subtitle: Texts.performanceHint; value: Texts.on; valueColor: Theme.accentColor }
            SettingRow { width: 300; icon: "volume_up"; title: Texts.sounds; checked: true }
            SettingRow { width: 300; icon: "phone"; title: Texts.phone; checked: false; enabled: false }
            SettingRow { width: 300; icon: "photo"; title: Texts.media; value: "128"; hasChip: false; leadsOn: true }
            SettingRow { width: 300; icon: "delete"; title: Texts.clearCache; color: Theme.dangerColor; iconColor: Theme.dangerColor }
        }
        Column {
            width: 300
            PersonRow { width: 300; name: "Жанна 🐝"; subtitle: Texts.online; subtitleColor: Theme.accentColor }
            PersonRow {
                width: 300
                name: "Somebody whose name is far too long for one line"
                hasDivider: true
                below: ZidLabel { zid: "777 000"; size: 13 }
                CheckBox { checked: true }
            }
            PersonRow {
                width: 300
                name: "Борис"
                hasDivider: true
                isPressable: false
                TextButton { text: Texts.unblock }
            }
            PersonRow { width: 300; name: "News"; avatarIcon: "campaign"; subtitle: "A channel"; hasDivider: true }
            SettingRow { width: 300; icon: "person_add"; title: Texts.addAccount; avatarSize: 40; leadsOn: true }
            SettingRow { width: 300; icon: "lock"; title: Texts.phone; avatarSize: 40; checked: true }
        }
        RowList {
            width: 200
            height: 120
            model: ["Anna", "Boris", "Clara", "Dmitri"]
            delegate: PersonRow {
                width: ListView.view.width
                name: modelData
                hasDivider: index > 0
            }
        }
        RowList {
            width: 200
            height: 120
            emptyText: Texts.noBlockedUsers
        }
        Row {
            spacing: 12
            CheckBox {}
            CheckBox { checked: true }
            Switch {}
            Switch { checked: true }
            Label { text: "<b>Plain</b> text" }
        }
    }
}
