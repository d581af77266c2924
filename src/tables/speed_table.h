#pragma once

#include "tables/road_groups.h"
#include "values/records/common_database.h"

/// A table of road groups and their speeds, one record a group. Speeds can be changed; the table then shows
/// the new ones, while blocks that were handed out keep the old.
class CRoadGroupsSpeedInfoEditor : public CCommonDatabaseI, public CRoadGroupsInfoI {
public:
    /// Reads the fields "name", "speed" and, if there is one, "query"; others when a block needs them. Throws
    /// kXJMissing when a field is missing or cannot be read, and as AddGroup does.
    explicit CRoadGroupsSpeedInfoEditor(CMyUnkPtr<CCommonDatabaseI> source);

    uint32_t GetFieldCount() const override { return source_->GetFieldCount(); }
    std::optional<CAttField> GetFieldInfo(uint32_t field) const override {
        return source_->GetFieldInfo(field);
    }
    uint32_t GetBlockCount() const override { return 1; }
    bool IsBlockValid(uint32_t block) const override { return block == 0; }
    CMyUnkPtr<CCommonDatabaseBlockI> GetBlock(uint32_t block, std::span<const uint32_t> fields) override;
    void ReleaseCaches() override { source_->ReleaseCaches(); }

    uint32_t GetRecordCount() const override { return GetGroupCount(); }
    std::optional<uint32_t> MakeRecordID(SRecordPlace place) const override { return place.index; }
    std::optional<SRecordPlace> CrackRecordID(uint32_t id) const override { return SRecordPlace{0, id}; }

protected:
    ~CRoadGroupsSpeedInfoEditor() = default;

private:
    CMyUnkPtr<CCommonDatabaseI> source_;
    uint32_t speedField_ = 0;
};
