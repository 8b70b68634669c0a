#include "media_arrangement.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr qreal gap = 2;
constexpr int mostInRows = 9;

// How many tiles there are in each row, by their number from 2 on.
const QList<int> rowsOf[] = {{2}, {1, 2}, {2, 2}, {2, 3}, {3, 3}, {3, 2, 2}, {2, 3, 3}, {3, 3, 3}};

class Rows
{
public:
    explicit Rows(qreal width) : m_width(width) {}

    void add(int count, qreal height)
    {
        const qreal width = widthIn(count);
        const qreal top = m_result.places.isEmpty() ? 0 : m_result.size.height() + gap;
        for (int i = 0; i < count; ++i)
            m_result.places.append({i * (width + gap), top, width, height});
        m_result.size = {m_width, top + height};
    }
    qreal widthIn(int count) const { return (m_width - gap * (count - 1)) / count; }
    int count() const { return int(m_result.places.size()); }
    MediaArrangement take() { return std::move(m_result); }

private:
    qreal m_width;
    MediaArrangement m_result;
};

// As high as its tiles are on average, within limits.
qreal rowHeight(const Rows &rows, int count, const MediaArrangement::HeightAt &height)
{
    const qreal width = rows.widthIn(count);
    qreal sum = 0;
    for (int i = 0; i < count; ++i)
        sum += height(rows.count() + i, width);
    return std::round(std::clamp(sum / count, 0.6 * width, 1.4 * width));
}

} // namespace

MediaArrangement MediaArrangement::stack(int count, qreal width, const HeightAt &height)
{
    MediaArrangement result;
    for (int i = 0; i < count; ++i) {
        result.places.append({0, result.size.height(), width, height(i, width)});
        result.size = {width, result.places.last().bottom()};
    }
    return result;
}

MediaArrangement MediaArrangement::collage(int count, qreal width, const HeightAt &height)
{
    if (count < 2)
        return stack(count, width, height);
    Rows rows(width);
    if (count > mostInRows) {
        rows.add(2, 120);
        rows.add(3, 90);
        rows.add(3, 90);
        MediaArrangement result = rows.take();
        result.hiddenCount = count - int(result.places.size());
        return result;
    }
    for (const int inRow : rowsOf[count - 2])
        rows.add(inRow, inRow == 1 ? std::clamp(height(0, width), width / 2, width) : rowHeight(rows, inRow, height));
    return rows.take();
}
