// The ini form of a dataset:
//
//     [General]
//     LevelsNum=2
//     FieldsDesc=fields.ini       describes the fields of the level tables, see field_description.h
//     ProjectionDesc=city.prj     the coordinate system
//     DistanceVersion=2           lengths through the coordinate system; 1, the default, on a plain map
//     [Level1]
//     TGX=streets.tgx
//     TGI=streets.tgi
//     KTUnit=1100000              units of length of a first-generation table in one of the coordinates
//
// Relative file names count from the folder of the file.

#include "blockdb/storage/database/open_streets.h"
#include "framework/object/error.h"
#include "framework/object/error_place.h"
#include "framework/paths/ini_file.h"
#include "framework/paths/moniker.h"
#include "framework/text/number_text.h"
#include "platform/debug_output.h"
#include "platform/file.h"
#include "platform/number.h"
#include "projections/plane_distance.h"
#include "projections/projection_file.h"
#include "tables/dataset.h"
#include "tables/field_description.h"

namespace {

constexpr std::u16string_view kGeneral = u"General";

/// The map on which plain distances are measured is true along this parallel.
constexpr double kTrueParallel = 37.5;

/// What cannot be read seems to have no keys. This says why.
void RequireReadable(std::u16string_view path) {
    // The file is opened just for the exception that tells why it cannot be; nothing is read from
    // it.
    const CFile file(path, CFile::readOnly);
}

class IniDataset {
public:
    explicit IniDataset(const std::u16string& path) : path_(path) {}

    SNetworkDataset Open() {
        // This is the first key to be read, so a descriptor that cannot be opened already fails
        // here, through GetRequiredString.
        const int32_t levelCount = platform::ParseInt32(Get(kGeneral, u"LevelsNum"));
        RequireValid(levelCount != 0, u"LevelsNum is no number of levels");
        const std::u16string description = GetPath(kGeneral, u"FieldsDesc");
        const CMyUnkPtr<CProjectionI> system = LoadSystem();
        SNetworkDataset dataset;
        dataset.unit = GetCSUnitInfo(*system);
        RequireValid(dataset.unit.kind != SCSUnitInfo::unknown,
                     u"The coordinate system of ProjectionDesc is none that the engine knows");
        const CPrjDistance exact = CPrjDistance::InMiles(*system);
        const CPrjDistance usual = ChooseDistance(*system);
        dataset.distance = exact;
        // In geographic coordinates, lines of streets are measured as DistanceVersion says, while
        // `distance` stays exact. With DistanceVersion=2 both are the same measure, as
        // ChooseDistance then returns InMiles too.
        dataset.lineMeasure = system->IsGeographic() ? usual : exact;
        dataset.leastDistance = system->IsGeographic()
                                    ? CPrjDistance::BelowMap(*system, kTrueParallel)
                                    : MeasureBelowStreets(system->GetTransform().GetAttr().wktName,
                                                          GetMilesPerUnit(*system).value_or(1));

        // Field descriptions get both measures. Here `usual` follows DistanceVersion for projected
        // coordinates as well, where lineMeasure does not.
        const SFieldLengths lengths{.usual = Along(usual), .exact = Along(exact)};
        // Sections are numbered from 1, and each round adds one table to `described`, whose size
        // thus counts the levels done. With LevelsNum=2, Level1 and Level2 are read, and the loop
        // ends when `level` has become 3.
        for (int32_t level = 1; dataset.described.size() != static_cast<uint32_t>(levelCount); ++level) {
            const std::u16string section = u"Level" + Int64ToText(level);
            const std::u16string streets = GetPath(section, u"TGX");
            const CMyUnkPtr<CKTBlockSetI> blocks = OpenStreets(
                streets, ParseDoubleAnySeparator(Get(section, u"KTUnit")), GetPath(section, u"TGI"));
            // Comes before the key reader is made, so that a description that cannot be opened
            // fails as a file and not as one that lacks keys.
            RequireReadable(description);
            const auto keys = MakeCounted<CIniKeyReader>(description, section);
            // Errors in the fields belong to the description and not to the descriptor, so the
            // place is that file with the section, ending in " [Level2]" for the second level.
            AtPlace(description + u" [" + section + u']', [&] {
                // Called once for each of the two wrappers below, so that both get a result of
                // their own instead of sharing one.
                const auto readFields = [&] {
                    return ReadFieldDescription(*keys, blocks->GetDatabase(), lengths);
                };
                // Both wrappers stand on the same block set, and both lists grow together: the
                // same index means the same level in `described` and `streets`.
                dataset.described.emplace_back(MakeCounted<CKTDB2CommonDBWrapExt>(blocks, readFields()));
                dataset.streets.emplace_back(MakeCounted<CKTDB2CommonDBWrap>(blocks, readFields()));
            });
        }
        return dataset;
    }

private:
    // The function holds its own copy of the measure, so it stays valid when the locals of Open
    // are gone.
    static LineLength Along(const CPrjDistance& distance) {
        return [distance](std::span<const SGeoPoint> line) { return distance.Along(line); };
    }

    void RequireValid(bool condition, std::u16string_view complaint) const {
        Require(condition, kXJNotSupported, path_, complaint);
    }
    std::u16string Get(std::u16string_view section, std::u16string_view key) const {
        return GetRequiredString(section, key, path_);
    }
    std::u16string GetPath(std::u16string_view section, std::u16string_view key) const {
        return GetProfilePath(section, key, path_);
    }

    CMyUnkPtr<CProjectionI> LoadSystem() const {
        constexpr std::u16string_view kKey = u"ProjectionDesc";
        // Asked before GetPath, which would throw kXJUnspecified for the absent key; this way it
        // is kXJNotSupported, like other faults in the settings of the dataset.
        RequireValid(!GetProfileString(kGeneral, kKey, path_).IsEmpty(),
                     u"There is no ProjectionDesc in section General");
        const std::u16string path = GetPath(kGeneral, kKey);
        CMyUnkPtr<CProjectionI> system = LoadDatasetProjection(path);
        // The source of this error is the projection file, not the descriptor that names it.
        Require(bool{system}, kXJFileNotFound, path);
        return system;
    }

    CPrjDistance ChooseDistance(const CProjectionI& system) const {
        const CMyString version = GetProfileString(kGeneral, u"DistanceVersion", path_);
        // An absent or empty key counts as 1 and is no error. Other numbers, such as 3, are
        // refused rather than measured in a way that the dataset did not ask for.
        switch (version.IsEmpty() ? 1 : platform::ParseInt32(version)) {
            case 1: return CPrjDistance::OnMap(system, kTrueParallel);
            case 2: return CPrjDistance::InMiles(system);
            default:
                platform::DebugOutput(u"ERROR: Incorrect DistanceVersion\n");
                ThrowXJException(kXJNotSupported, path_, u"DistanceVersion is neither 1 nor 2");
        }
    }

    // A reference, not a copy: the string must outlive the object. OpenIniNetworkDataset keeps to
    // this by using a temporary within one expression.
    const std::u16string& path_;
};

}  // namespace

std::u16string GetRequiredString(std::u16string_view section, std::u16string_view key,
                                 std::u16string_view path) {
    const CMyString text = GetProfileString(section, key, path);
    if (text.IsEmpty()) {
        // Must come before the complaint about the key. When the file cannot be opened, the
        // exception from here tells the real cause, and the lines below are not reached. An empty
        // value is treated like an absent key.
        RequireReadable(path);
        std::u16string message(u"There is no ");
        ThrowXJException(kXJUnspecified, path, message.append(key).append(u" in section ").append(section));
    }
    return std::u16string(text);
}

std::u16string GetProfilePath(std::u16string_view section, std::u16string_view key,
                              std::u16string_view path) {
    return ResolveProfilePath(GetRequiredString(section, key, path), path);
}

SNetworkDataset OpenIniNetworkDataset(const std::u16string& path) {
    return IniDataset(path).Open();
}
