import QtQuick
import Kolta.Ui
import Kolta.Screens

// A row of the table of settings.
SettingRow {
    id: row

    required property setting setting
    readonly property var tint: ({ danger: Theme.dangerColor, smart: Theme.smartColor, accent: Theme.accentTextColor })[setting.tint]
    signal chosen()

    objectName: setting.name + "Setting"
    visible: setting.isShown
    enabled: setting.isEnabled
    icon: setting.icon
    title: setting.title
    subtitle: setting.subtitle
    value: setting.value
    checked: setting.isSwitch ? setting.isOn : undefined
    leadsOn: setting.leadsOn
    hasChip: setting.hasChip
    indent: setting.isLoneSwitch ? 36 : 0
    color: setting.isAction && tint || Theme.foregroundColor
    iconColor: !hasChip && tint || Theme.textSecondaryColor
    switchColor: tint ?? Theme.accentColor
    chipColor: tint ?? Theme.textSecondaryColor
    valueColor: tint ?? (hasChip ? Theme.foregroundColor : Theme.textSecondaryColor)
    hasVeil: !setting.isLoneSwitch
    activeFocusOnTab: !setting.isLoneSwitch
    onClicked: if (!setting.isLoneSwitch) chosen()

    Switch {
        objectName: row.setting.name + "Switch"
        visible: row.setting.isLoneSwitch
        checked: row.setting.isOn
        Accessible.name: row.title
        onToggled: row.chosen()
    }
}
