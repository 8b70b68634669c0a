/*
 * Mirrors the diagnostic log as list rows, filtered by category and text. A timer compares the
 * log's count twice a second and calls refresh(), as do a new query or a toggled category.
 * refresh() works out how the filtered log differs from m_entries and announces the smallest
 * fitting removal and insertion, or a reset, so that a view keeps its place.
 */
#include "debug_log_rows.h"

#include <QColor>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

struct Category
{
    const char *name;
    QRgb color;
};
// Indexed by the number of an entry's category, so the order must match that enum; toggle() takes
// the same positions.
constexpr Category s_categories[] = {
    {"API", 0xFF64B5F6}, {"WS", 0xFF81C784}, {"CHAT", 0xFFFFD54F}, {"UPLOAD", 0xFF4DD0E1}, {"PROXY", 0xFFCE93D8},
    {"CALL", 0xFFFFB74D}, {"AUDIO", 0xFFBA68C8}, {"ERROR", 0xFFEF5350}, {"AUTH", 0xFF4DB6AC}, {"PUSH", 0xFFFFCA28},
    {"V2", 0xFFFFB74D}, {"GENERAL", 0xFF90A4AE}};

bool isSame(const LogEntry &one, const LogEntry &other)     // its text may tell of more repetitions by now
{
    // "retry ×2" and "retry ×3" count as the same entry if time and category agree.
    return one.time == other.time && one.category == other.category && one.text.section(u" ×"_s, 0, 0) == other.text.section(u" ×"_s, 0, 0);
}

} // namespace

DebugLogRows::DebugLogRows(QObject *parent) : QAbstractListModel(parent), m_seenCount(DebugLogService::instance().count())
{
    refresh();
    m_following.startRepeating(500ms, [this] {
        const int count = DebugLogService::instance().count();
        if (std::exchange(m_seenCount, count) == count)
            return;
        refresh();
        emit followed();
    });
}

bool DebugLogRows::isShown(const LogEntry &entry) const
{
    // An empty choice or an empty query lets everything through; otherwise an entry must pass
    // both, the text regardless of case.
    return (m_chosen.isEmpty() || m_chosen.contains(int(entry.category)))
        && (m_query.isEmpty() || entry.text.toLower().contains(m_query.toLower()));
}

// The log loses entries at its beginning and gains others at its end: whoever reads in the middle stays there.
void DebugLogRows::refresh()
{
    QList<LogEntry> entries = DebugLogService::instance().entries();
    entries.removeIf([this](const LogEntry &entry) { return !isShown(entry); });
    const auto isFirst = [&](const LogEntry &entry) { return !entries.isEmpty() && isSame(entry, entries.first()); };
    // With rows A B C D and a log of C D E, lost is 2 and kept is 2: A and B are removed, D is
    // updated and E is inserted at row 2.
    const qsizetype lost = std::find_if(m_entries.begin(), m_entries.end(), isFirst) - m_entries.begin();
    const qsizetype kept = m_entries.size() - lost;
    // If the log's first entry isn't among the rows, kept is 0 and the model is reset. The size is
    // compared first because std::equal would otherwise read past the end of entries.
    if (kept == 0 || kept > entries.size() || !std::equal(m_entries.cbegin() + lost, m_entries.cend(), entries.cbegin(), isSame)) {
        beginResetModel();
        m_entries = entries;
        endResetModel();
    } else {
        if (lost > 0) {
            beginRemoveRows({}, 0, int(lost) - 1);
            m_entries.remove(0, lost);
            endRemoveRows();
        }
        // The last kept row may have gained repetitions, which isSame() overlooks, so its text is
        // taken anew.
        m_entries.last() = entries.at(kept - 1);
        emit dataChanged(index(int(kept) - 1), index(int(kept) - 1));
        if (kept < entries.size()) {
            beginInsertRows({}, int(kept), int(entries.size()) - 1);
            m_entries = entries;
            endInsertRows();
        }
    }
    emit changed();
}

void DebugLogRows::setQuery(const QString &query)
{
    if (std::exchange(m_query, query) != query)
        refresh();
}

void DebugLogRows::toggle(int category)
{
    // remove() answers false if the category wasn't chosen, and then it is added.
    if (!m_chosen.remove(category))
        m_chosen.insert(category);
    emit chosenChanged();
    refresh();
}

QVariantList DebugLogRows::categories() const
{
    QVariantList categories;
    // The list's size before each append is the position of the category being added.
    for (const Category &category : s_categories)
        categories.append(QVariantMap{{"name", QLatin1String(category.name)}, {"color", QColor(category.color)},
                                      {"isChosen", m_chosen.contains(int(categories.size()))}});
    return categories;
}

QString DebugLogRows::text() const
{
    QStringList lines;
    for (const LogEntry &entry : m_entries)
        lines.append(entry.formatted());
    return lines.join(u'\n');
}

QVariant DebugLogRows::data(const QModelIndex &index, int role) const
{
    if (!checkIndex(index, CheckIndexOption::IndexIsValid))
        return {};
    const LogEntry &entry = m_entries.at(index.row());
    const Category &category = s_categories[int(entry.category)];
    switch (role) {
    case TimeRole: return entry.time.toString(u"HH:mm:ss.zzz");
    case TagRole: return QLatin1String(category.name);
    case ColorRole: return QColor(category.color);
    case MessageRole: return entry.text;
    case IsErrorRole: return entry.isError;
    default: return {};
    }
}

QHash<int, QByteArray> DebugLogRows::roleNames() const
{
    return {{TimeRole, "time"}, {TagRole, "tag"}, {ColorRole, "tagColor"}, {MessageRole, "message"}, {IsErrorRole, "isError"}};
}
