#pragma once

#include <string>
#include <vector>

#include "tables/road_groups.h"
#include "values/records/record_reader.h"

/// A table of road groups and their speeds, one record a group. Speeds can be changed; the table then shows
/// the new ones, while blocks that were handed out keep the old.
class CRoadGroupsSpeedInfoEditor : public CCommonDatabaseI, public CRoadGroupsInfoI {
public:
    /// Reads the fields "name", "speed" and, if there is one, "query"; others when a block needs them. Throws
    /// CException when a field is missing or cannot be read.
    explicit CRoadGroupsSpeedInfoEditor(CMyUnkPtr<CCommonDatabaseI> source);

    std::u16string GetName(uint32_t group) const override { return ReadText(group, kName); }
    std::optional<std::u16string> GetQuery(uint32_t group) const override {
        const bool hasQuery = query_ && group < GetGroupCount();
        return hasQuery ? std::optional(ReadText(group, *query_)) : std::nullopt;
    }

    uint32_t GetFieldCount() const override { return source_->GetFieldCount(); }
    std::optional<CAttField> GetFieldInfo(uint32_t field) const override {
        return source_->GetFieldInfo(field);
    }
    uint32_t GetBlockCount() const override { return 1; }
    bool IsBlockValid(uint32_t block) const override { return block == 0; }
    CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t block, std::span<const uint32_t> fields) override;
    void ReleaseCaches() override {
        texts_.Reset();
        source_->ReleaseCaches();
    }

    uint32_t GetRecordCount() const override { return GetGroupCount(); }
    std::optional<uint32_t> MakeRecordID(SRecordPlace place) const override { return place.index; }
    std::optional<SRecordPlace> CrackRecordID(uint32_t id) const override { return SRecordPlace{0, id}; }

protected:
    ~CRoadGroupsSpeedInfoEditor() = default;

private:
    static constexpr uint32_t kName = 0;

    /// The text that a group has at a position in the records of `texts_`, without the blanks that pad it in
    /// some tables; empty where it has none.
    std::u16string ReadText(uint32_t group, uint32_t position) const;

    CMyUnkPtr<CCommonDatabaseI> source_;
    uint32_t speedField_ = 0;
    /// Read when somebody asks for them: a small file can have any number of long names.
    mutable CRouteDSTable texts_;
    std::optional<uint32_t> query_{};  ///< its position there
};
