#include "lottie_cost.h"

#include <QHash>
#include <QJsonArray>

#include <limits>

using namespace Qt::StringLiterals;

namespace {

constexpr double s_endless = std::numeric_limits<double>::infinity();
constexpr double s_longest = 100'000;                   // of any measure, where the picture is 512 wide
constexpr double s_shortestDash = 1;

void forEachNumber(const QJsonValue &value, const auto &use)
{
    if (value.isDouble())
        use(value.toDouble());
    for (const QJsonValue &part : value.toArray())
        forEachNumber(part, use);
    for (const QJsonValue &part : value.toObject())
        forEachNumber(part, use);
}

double largest(const QJsonValue &value)
{
    double most = 0;
    forEachNumber(value, [&](double number) { most = std::max(most, std::abs(number)); });
    return most;
}

bool hasTinyDashes(const QJsonArray &dashes)
{
    double length = 0;
    for (const QJsonValue &dash : dashes) {
        if (dash["n"_L1] == "o"_L1)                     // only shifts the others
            continue;
        double least = s_endless;
        forEachNumber(dash["v"_L1]["k"_L1], [&](double number) { least = number > 0 ? std::min(least, number) : least; });
        length += least == s_endless ? 0 : least;
    }
    return length > 0 && length < s_shortestDash;
}

double costOfShapes(const QJsonArray &shapes)
{
    double sum = 0, copies = 1;
    for (const QJsonValue &shape : shapes) {
        const QString kind = shape["ty"_L1].toString();
        if (kind == "gr"_L1)
            sum += costOfShapes(shape["it"_L1].toArray());
        else if (kind == "rp"_L1)
            copies *= std::max(1.0, largest(shape["c"_L1]["k"_L1]));
        else if (hasTinyDashes(shape["d"_L1].toArray()) || largest(shape) > s_longest)
            return s_endless;
        else
            ++sum;
    }
    return sum * copies;
}

class Assets
{
public:
    explicit Assets(const QJsonArray &assets)
    {
        for (const QJsonValue &asset : assets)
            m_assets.insert(asset["id"_L1].toString(), asset.toObject());
    }

    double costOfLayers(const QJsonArray &layers)
    {
        double sum = 0;
        for (const QJsonValue &layer : layers)
            sum += 1 + costOfShapes(layer["shapes"_L1].toArray()) + costOf(layer["refId"_L1].toString());
        return sum;
    }

private:
    double costOf(const QString &id)
    {
        const auto asset = m_assets.constFind(id);
        if (asset == m_assets.constEnd())
            return 0;
        if (asset->contains("p"_L1))                    // a picture, in the file or beside it
            return s_endless;
        if (const auto known = m_costs.constFind(id); known != m_costs.constEnd())
            return *known;
        m_costs.insert(id, s_endless);                  // for one that holds itself
        const double cost = costOfLayers(asset->value("layers"_L1).toArray());
        m_costs.insert(id, cost);
        return cost;
    }

    QHash<QString, QJsonObject> m_assets;
    QHash<QString, double> m_costs;
};

} // namespace

double lottieCost(const QJsonObject &file)
{
    return Assets(file["assets"_L1].toArray()).costOfLayers(file["layers"_L1].toArray());
}
