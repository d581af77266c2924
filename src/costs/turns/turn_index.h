#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "costs/turns/turn_browser.h"
#include "costs/turns/turn_file.h"
#include "costs/turns/turn_section.h"

/// The turns in which a search may be on an edge that it settled.
class CTurnsCursorI {
public:
    CTurnsCursorI(CTurnsFile& file, uint32_t level, CTurnsBlockSection::Groups groups)
        : file_(&file), level_(level), groups_(std::move(groups)) {}

    bool IsEmpty() const { return groups_.items.empty(); }
    /// Those that it is on when it goes on to another edge. Their browsers next take the settled edge.
    std::vector<CCTBrowserI> GetBrowsers(uint32_t nextEdge) const;

private:
    CTurnsFile* file_;
    uint32_t level_;
    CTurnsBlockSection::Groups groups_;
};

/// The turns over several edges on one level of a network. kXJMissing for what cannot be read.
class CTurnsIndexI {
public:
    /// Reads the level's part of the index at the position of the file's stream.
    CTurnsIndexI(CTurnsFile& file, uint32_t level, CBlockCache& cache);

    uint32_t GetTurnCount() const { return file_.GetTurnCount(level_); }
    /// The first edge of this level that a driver takes on a turn.
    uint32_t GetFirstEdge(uint32_t turn);

    CTurnsCursorI OpenCursor(uint32_t settledEdge, TurnOrder order) {
        return {file_, level_, pairs_.Find(settledEdge, order)};
    }
    /// The turns that a search has driven as soon as it drove an edge of this level from end to end.
    std::vector<uint32_t> FindSingleTurns(uint32_t edge, TurnOrder order);
    /// The turns of both levels that a search is on when it goes on from this one to a position on an edge of
    /// the next higher one. Their browsers next take the edge of this level that it came from.
    std::vector<CCTBrowserI> FindUpperTurns(uint32_t upperEdge, float position, TurnOrder order);
    /// All turns in which an edge takes part. Their browsers have to be told where to start.
    std::vector<CCTBrowserI> FindListedTurns(uint32_t edge);

    void ReleaseCaches();

private:
    friend class CTurnsDatabaseIm;

    /// Calls `visit` with the browser of each turn.
    template <class Visit>
    void VisitTurns(const CTurnsBlockSection::Groups& groups, Visit visit);

    CTurnsFile& file_;
    uint32_t level_;
    CTurnsIndexI* upper_ = nullptr;
    CTurnsBlockSection pairs_;
    CTurnsBlockSection entered_;  ///< turns that begin with an edge and go on elsewhere
    CTurnsBlockSection within_;   ///< turns within one edge
    CTurnsBlockSection lists_;
};

/// A turn file with the index of each level.
class CTurnsDatabaseIm {
public:
    /// Null when there is no such file, or it has no levels. One that cannot be read is thrown with its name.
    /// The cache must outlive the database.
    static std::unique_ptr<CTurnsDatabaseIm> Open(std::u16string_view path, CBlockCache& cache);

    CTurnsDatabaseIm(CCompStream stream, CBlockCache& cache);
    CTurnsDatabaseIm(const CTurnsDatabaseIm&) = delete;
    CTurnsDatabaseIm& operator=(const CTurnsDatabaseIm&) = delete;

    uint32_t GetLevelCount() const { return file_.GetLevelCount(); }
    CTurnsIndexI& GetIndex(uint32_t level) { return indexes_[level]; }

private:
    CTurnsFile file_;
    std::vector<CTurnsIndexI> indexes_{};
};
