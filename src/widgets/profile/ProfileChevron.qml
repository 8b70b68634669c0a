import Kolta.Ui

// The sign of what leads to another page.
Icon {
    name: "chevron_right"
    size: 22
    color: Theme.textSecondaryColor
}
