#include "TOOLPROJ/HTML/Table/Grid.h"

#include <algorithm>
#include <tuple>

namespace {
using Cells = std::vector<TableCellRecord>;
using Edges = std::vector<int32_t>;

// A place of the grid holds a cell's position in the list from 1, or a filler's number negated.
constexpr int32_t kFree = 0;

void SortRowByRow(Cells& cells) {
    std::ranges::stable_sort(
        cells, {}, [](const TableCellRecord& cell) { return std::tuple(cell.firstRow, cell.firstColumn); });
}

class Grid {
public:
    Grid(Cells& cells, int32_t width, int32_t height) : cells(cells) {
        FindEdges(columnEdges, width, &TableCellRecord::x, &TableCellRecord::width);
        FindEdges(rowEdges, height, &TableCellRecord::y, &TableCellRecord::height);
        places.resize(size_t(Columns()) * size_t(Rows()));
        for (size_t i = 0; i < cells.size(); ++i) {
            const TableCellRecord& cell = cells[i];
            Mark(IndexOf(rowEdges, cell.y), IndexOf(rowEdges, cell.y + cell.height),
                 IndexOf(columnEdges, cell.x), IndexOf(columnEdges, cell.x + cell.width), int32_t(i) + 1);
        }
    }

    void LayOut(int32_t& width, int32_t& height) {
        if (GrowTextCells()) RemoveRedundantEdges();
        NumberFillers();
        FindSpans();
        SortRowByRow(cells);
        if (Columns() >= 2) AddSpacerRow();
        const bool hasSpacerColumn = AddSpacerColumn();
        SortRowByRow(cells);
        width = columnEdges.back() + hasSpacerColumn;
        height = rowEdges.back();
    }

private:
    int Columns() const { return int(columnEdges.size()) - 1; }
    int Rows() const { return int(rowEdges.size()) - 1; }
    int32_t& At(int row, int column) { return places[size_t(row) * size_t(Columns()) + size_t(column)]; }
    static int32_t Between(const Edges& edges, int first, int end) {
        return edges[size_t(end)] - edges[size_t(first)];
    }
    static int IndexOf(const Edges& edges, int32_t place) {
        return int(std::ranges::lower_bound(edges, place) - edges.begin());
    }

    void FindEdges(Edges& edges, int32_t pageSize, int32_t TableCellRecord::*start,
                   int32_t TableCellRecord::*size) const {
        edges = {0, pageSize};
        for (const TableCellRecord& cell : cells)
            edges.insert(edges.end(), {std::max(cell.*start, 0), std::max(cell.*start + cell.*size, 0)});
        std::ranges::sort(edges);
        edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
    }

    void Mark(int row, int rowEnd, int column, int columnEnd, int32_t value) {
        for (; row < rowEnd; ++row)
            for (int each = column; each < columnEnd; ++each) At(row, each) = value;
    }

    // The places from one to the right, and downwards, that hold the same.
    struct Span {
        int row, rowEnd, column, columnEnd;
    };
    Span SpanFrom(int row, int column) {
        Span span{row, row, column, column};
        while (span.columnEnd < Columns() && At(row, span.columnEnd) == At(row, column)) ++span.columnEnd;
        while (span.rowEnd < Rows() && At(span.rowEnd, column) == At(row, column)) ++span.rowEnd;
        return span;
    }

    bool Take(const Span& span, int32_t cell) {
        if (span.column < 0 || span.columnEnd > Columns() || span.rowEnd > Rows()) return false;
        for (int row = span.row; row < span.rowEnd; ++row)
            for (int column = span.column; column < span.columnEnd; ++column)
                if (At(row, column) != kFree) return false;
        Mark(span.row, span.rowEnd, span.column, span.columnEnd, cell);
        return hasChanged = true;
    }

    void Grow(Span span, int32_t cell, uint16_t flags) {
        auto& [row, rowEnd, column, columnEnd] = span;
        if (flags & kLeftAlignedCell)
            while (Take({row, rowEnd, columnEnd, columnEnd + 1}, cell)) ++columnEnd;
        else if (flags & kRightAlignedCell)
            while (Take({row, rowEnd, column - 1, column}, cell)) --column;
        while (Take({rowEnd, rowEnd + 1, column, columnEnd}, cell)) ++rowEnd;
    }

    bool GrowTextCells() {
        std::vector<bool> isGrown(cells.size() + 1);
        for (int row = 0; row < Rows(); ++row)
            for (int column = 0; column < Columns(); ++column) {
                const int32_t cell = At(row, column);
                if (cell == kFree || isGrown[size_t(cell)]) continue;
                isGrown[size_t(cell)] = true;
                const uint16_t flags = cells[size_t(cell - 1)].flags;
                if (flags & kTextCell && !(flags & kFixedCell)) Grow(SpanFrom(row, column), cell, flags);
            }
        return hasChanged;
    }

    void RemoveRedundantEdges() {
        std::vector<bool> keepsRow(size_t(Rows()) + 1), keepsColumn(size_t(Columns()) + 1);
        keepsRow.front() = keepsRow.back() = keepsColumn.front() = keepsColumn.back() = true;
        for (int row = 0; row < Rows(); ++row)
            for (int column = 0; column < Columns(); ++column) {
                if (row > 0 && At(row, column) != At(row - 1, column)) keepsRow[size_t(row)] = true;
                if (column > 0 && At(row, column) != At(row, column - 1)) keepsColumn[size_t(column)] = true;
            }
        std::vector<int32_t> kept;
        for (int row = 0; row < Rows(); ++row)
            for (int column = 0; keepsRow[size_t(row)] && column < Columns(); ++column)
                if (keepsColumn[size_t(column)]) kept.push_back(At(row, column));
        places = std::move(kept);
        const auto thin = [](Edges& edges, const std::vector<bool>& keeps) {
            size_t count = 0;
            for (size_t i = 0; i < edges.size(); ++i)
                if (keeps[i]) edges[count++] = edges[i];
            edges.resize(count);
        };
        thin(rowEdges, keepsRow);
        thin(columnEdges, keepsColumn);
    }

    // A free band joins the one above it when both span the same columns.
    void NumberFillers() {
        int32_t latest = 0;
        for (int row = 0; row < Rows(); ++row)
            for (int column = 0; column < Columns(); ++column) {
                if (At(row, column) != kFree) continue;
                int end = column;
                while (end < Columns() && At(row, end) == kFree) ++end;
                const int32_t above = row > 0 ? At(row - 1, column) : kFree;
                const bool joins = above < 0 && At(row - 1, end - 1) == above &&
                                   (column == 0 || At(row - 1, column - 1) != above) &&
                                   (end == Columns() || At(row - 1, end) != above);
                Mark(row, row + 1, column, end, joins ? above : --latest);
            }
    }

    // What overlapping leaves of a cell beyond its first rectangle is filled.
    void FindSpans() {
        for (int row = 0; row < Rows(); ++row)
            for (int column = 0; column < Columns(); ++column) {
                const int32_t value = At(row, column);
                if (value == kFree) continue;
                const Span span = SpanFrom(row, column);
                Mark(row, span.rowEnd, column, span.columnEnd, kFree);
                const bool isFiller = value < 0 || cells[size_t(value - 1)].firstRow > 0;
                TableCellRecord& cell = isFiller ? cells.emplace_back(TableCellRecord{.flags = kFillerCell})
                                                 : cells[size_t(value - 1)];
                cell.firstColumn = uint32_t(column) + 1;
                cell.lastColumn = uint32_t(span.columnEnd);
                cell.firstRow = uint32_t(row) + 1;
                cell.lastRow = uint32_t(span.rowEnd);
                cell.width = Between(columnEdges, column, span.columnEnd);
                cell.height = Between(rowEdges, row, span.rowEnd);
            }
        std::erase_if(cells, [](const TableCellRecord& cell) { return cell.firstRow == 0; });
    }

    // One cell for each column fixes the widths: in the first row when that is free, else in one of a pixel.
    void AddSpacerRow() {
        if (cells.empty()) return;
        TableCellRecord spacer{.height = 1, .flags = kFillerCell};
        if (cells[0].flags == kFillerCell && cells[0].lastColumn == uint32_t(Columns())) {
            spacer = cells[0];
            cells.erase(cells.begin());
        } else {
            for (int32_t& edge : rowEdges) ++edge;
            rowEdges.insert(rowEdges.begin(), 0);
        }
        Cells row;
        for (int column = 0; column < Columns(); ++column) {
            spacer.x = columnEdges[size_t(column)];
            spacer.width = Between(columnEdges, column, column + 1);
            spacer.firstColumn = spacer.lastColumn = uint32_t(column) + 1;
            row.push_back(spacer);
        }
        cells.insert(cells.begin(), row.begin(), row.end());
    }

    bool AddSpacerColumn() {
        if (std::ranges::none_of(cells, [](const auto& cell) { return cell.firstRow < cell.lastRow; }))
            return false;
        uint32_t label = cells[0].firstRow;
        for (int row = 0; row < Rows(); ++row, ++label)
            cells.push_back({0, 0, 1, Between(rowEdges, row, row + 1), 0, 0, label, label, kSpacerCell});
        return true;
    }

    Cells& cells;
    Edges columnEdges, rowEdges;
    std::vector<int32_t> places; // row by row
    bool hasChanged = false;
};
} // namespace

bool LayOutTableGrid(Cells& cells, int32_t& width, int32_t& height) {
    if (cells.empty()) return false;
    Grid(cells, width, height).LayOut(width, height);
    return true;
}
