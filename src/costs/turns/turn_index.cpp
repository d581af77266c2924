/*
 * Looks up groups of turns in the index and hands them out as browsers, which check edge by edge
 * whether a turn still fits. The database seeks to the index once and builds one index per level
 * from level 0 up; each reads on where the one before it stopped. Every level but the last is
 * linked to the next higher one, which FindUpperTurns needs.
 */
#include "costs/turns/turn_index.h"

#include <algorithm>

#include "framework/object/error_place.h"
#include "platform/paths.h"

std::vector<CCTBrowserI> CTurnsCursorI::GetBrowsers(uint32_t nextEdge) const {
    std::vector<CCTBrowserI> turns;
    // All groups of a cursor lie under the settled edge, so the edge before it tells them apart.
    // The first match is taken.
    const auto group =
        std::ranges::find(groups_.items, nextEdge, [](const STurnGroup& item) { return item.edges.front(); });
    if (group == groups_.items.end()) return turns;
    // Turns of which the group tells all edges need not be read.
    const CComplexTurnI known{.edges = group->edges,
                              .parts = {},
                              .order = group->order,
                              .lowerTurn = kNoTurn,
                              .owner = groups_.owner};
    // On a higher level a turn may have a lower one, which the group does not tell, so kNoTurn
    // will do on level 0 only.
    const bool isKnown = group->isSimple && level_ == 0;
    for (uint32_t i = 0; i < group->turns; ++i) {
        const uint32_t id = group->firstTurn + i;
        CCTBrowserI turn(*file_, level_, id, isKnown ? known : file_->GetComplexTurn(level_, id));
        if (turn.Advance(nextEdge) != CCTBrowserI::State::differs) turns.push_back(std::move(turn));
    }
    return turns;
}

// Each section reads its directory at the stream's position, so the order in which the members are
// declared has to be that of the file.
CTurnsIndexI::CTurnsIndexI(CTurnsFile& file, uint32_t level, CBlockCache& cache)
    : file_(file),
      level_(level),
      pairs_(CTurnsBlockSection::Kind::pairs, file.GetStream(), cache),
      entered_(CTurnsBlockSection::Kind::edges, file.GetStream(), cache),
      within_(CTurnsBlockSection::Kind::edges, file.GetStream(), cache),
      lists_(file.HasLongLists() ? CTurnsBlockSection::Kind::longLists : CTurnsBlockSection::Kind::lists,
             file.GetStream(), cache) {}

uint32_t CTurnsIndexI::GetFirstEdge(uint32_t turn) {
    const CComplexTurnI stored = file_.GetComplexTurn(level_, turn);
    uint32_t first = kNoTurnEdge;
    // Places with kNoTurnEdge are skipped. Edges 7, 9, 4 give 7 when stored as driven, but 4 when
    // reversed, as each later edge then replaces the one before.
    for (const uint32_t edge : stored.edges)
        if (edge != kNoTurnEdge && (first == kNoTurnEdge || stored.order == TurnOrder::reversed))
            first = edge;
    return first;
}

template <class Visit>
void CTurnsIndexI::VisitTurns(const CTurnsBlockSection::Groups& groups, Visit visit) {
    for (const STurnGroup& group : groups.items)
        for (uint32_t i = 0; i < group.turns; ++i) {
            const uint32_t number = group.firstTurn + i;
            // A group with first turn 3 and 2 turns means turns 3 and 4, or in a section of lists
            // the turns at places 3 and 4 of the list.
            const uint32_t id = groups.lists.empty() ? number : groups.lists[number];
            visit(CCTBrowserI(file_, level_, id, file_.GetComplexTurn(level_, id)));
        }
}

std::vector<uint32_t> CTurnsIndexI::FindSingleTurns(uint32_t edge, TurnOrder order) {
    std::vector<uint32_t> turns;
    VisitTurns(within_.Find(edge, order), [&](CCTBrowserI turn) {
        // Turns may cover just a part of the edge; those that the whole edge does not complete are
        // left out.
        if (turn.Advance(edge) == CCTBrowserI::State::complete) turns.push_back(turn.GetCurrentTurnId());
    });
    return turns;
}

std::vector<CCTBrowserI> CTurnsIndexI::FindUpperTurns(uint32_t upperEdge, float position, TurnOrder order) {
    std::vector<CCTBrowserI> turns;
    if (!upper_) return turns;
    for (CTurnsBlockSection* section : {&upper_->within_, &upper_->entered_})
        upper_->VisitTurns(section->Find(upperEdge, order), [&](CCTBrowserI turn) {
            // The order matters: the browser must have taken the upper edge before it goes down to
            // this level.
            if (turn.AdvanceTo(upperEdge, position) != CCTBrowserI::State::differs && turn.GoDown())
                turns.push_back(std::move(turn));
        });
    return turns;
}

std::vector<CCTBrowserI> CTurnsIndexI::FindListedTurns(uint32_t edge) {
    std::vector<CCTBrowserI> turns;
    VisitTurns(lists_.Find(edge, TurnOrder::driven),
               [&](CCTBrowserI turn) { turns.push_back(std::move(turn)); });
    return turns;
}

void CTurnsIndexI::ReleaseCaches() {
    // The directories stay, so later lookups read blocks and build filters anew.
    for (CTurnsBlockSection* section : {&pairs_, &entered_, &within_, &lists_})
        section->ReleaseCaches();
    file_.ReleaseCaches(level_);
}

std::unique_ptr<CTurnsDatabaseIm> CTurnsDatabaseIm::Open(std::u16string_view path, CBlockCache& cache) {
    if (!platform::Exists(path)) return nullptr;
    auto database =
        AtPlace(path, [&] { return std::make_unique<CTurnsDatabaseIm>(CCompStream(path), cache); });
    return database->GetLevelCount() > 0 ? std::move(database) : nullptr;
}

CTurnsDatabaseIm::CTurnsDatabaseIm(CCompStream stream, CBlockCache& cache) : file_(std::move(stream), cache) {
    file_.GetStream().Seek(file_.GetIndexStart());
    // Each index keeps a pointer to its neighbour in this vector, which would dangle if the vector
    // grew and moved them.
    indexes_.reserve(file_.GetLevelCount());
    for (uint32_t level = 0; level < file_.GetLevelCount(); ++level) {
        CTurnsIndexI& index = indexes_.emplace_back(file_, level, cache);
        if (level > 0) indexes_[level - 1].upper_ = &index;
    }
}
