#include "date_badge.h"

#include "day_label.h"
#include "widgets/list/endless_list.h"

#include <cmath>

using namespace std::chrono_literals;

namespace {
constexpr auto shortestPause = 80ms;
constexpr auto shownFor = 1500ms;
constexpr qreal headerLine = 60;
constexpr qreal usualHeight = 70;
}

void DateBadge::update(const EndlessList &list, const MessageList &displayed)
{
    const milliseconds now = Clock::current().elapsed();
    if (displayed.isEmpty() || (m_updatedAt && now - *m_updatedAt < shortestPause))
        return;
    m_updatedAt = now;
    const QString text = dayLabel(m_texts, topmost(list, displayed).createdAt);
    if (text != m_text || !m_isVisible) {
        m_text = text;
        m_isVisible = true;
        emit changed();
    }
    m_hiding.start(shownFor, [this] {
        m_isVisible = false;
        emit changed();
    });
}

// The first that is not wholly behind the header.
const Message &DateBadge::topmost(const EndlessList &list, const MessageList &displayed)
{
    for (const auto &row : list.builtRows()) {
        if (row.rect.bottom() < headerLine)
            continue;
        const auto found = std::find_if(displayed.begin(), displayed.end(), [&](const MessagePtr &message) { return message->id == row.id; });
        if (found != displayed.end())
            return **found;
    }
    const auto fromEnd = qsizetype(std::floor(list.offset() / usualHeight));
    return *displayed[std::clamp<qsizetype>(displayed.size() - 1 - fromEnd, 0, displayed.size() - 1)];
}
