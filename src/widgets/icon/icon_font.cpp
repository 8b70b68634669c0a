/*
 * Finds an icon's character by binary search in a table built at compile time, and knows the
 * filled icons from a fixed set.
 */
#include "icon_font.h"

#include <QSet>

namespace {
struct NamedIcon
{
    QLatin1StringView name;
    char16_t code;
};

#define ICON(name, code) {QLatin1StringView(name), code},
// The search needs these entries sorted by name; one out of order may not be found.
constexpr NamedIcon icons[] = {
#include "icon_names.def"
};
#undef ICON
}

QString IconFont::glyph(const QString &name)
{
    if (name.isEmpty())
        return {};
    const auto found = std::lower_bound(std::begin(icons), std::end(icons), name,
                                        [](const NamedIcon &icon, const QString &wanted) { return icon.name < wanted; });
    // A missing name lands on its next greater neighbour, so the name must be compared too.
    if (found == std::end(icons) || found->name != name) {
        qWarning("there is no icon \"%s\"", qUtf8Printable(name));
        return {};
    }
    return QChar(found->code);
}

bool IconFont::isFilled(const QString &name)
{
    static const QSet<QString> filled{
        "cleaning_services", "delete", "delete_sweep", "edit", "flag", "forward", "notifications", "notifications_off",
        "photo_library", "push_pin", "reply", "share",
    };
    return filled.contains(name);
}
