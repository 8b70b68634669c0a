#pragma once

#include <QList>
#include <QPoint>

#include <optional>

constexpr int sectorSide = 8;

// The shared board of a sea battle, and where its sectors lie. Cells are points: column and row, from the top left.
struct BoardGeometry
{
    int boardWidth = 20;
    int boardHeight = 20;
    QList<QPoint> sectorOrigins;            // the top-left cell of each, by its number

    static BoardGeometry forPlayers(std::optional<int> width = {}, std::optional<int> height = {}, const QList<QPoint> &origins = {});

    std::optional<int> sectorOf(QPoint cell) const;
    std::optional<QPoint> originOf(std::optional<int> sector) const;        // absent for a number that none has
    bool contains(QPoint cell) const;

    bool operator==(const BoardGeometry &) const = default;
};
