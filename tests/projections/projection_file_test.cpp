/*
 * Checks how a dataset gets its coordinate system from a file beside it: a projection text (x.prj)
 * or, without one, an archive (x.mpa). LoadText and LoadArchive write one such file into a
 * temporary folder and load the projection for the data file x.tgi by its path alone. The results
 * are compared through IsEqual with systems built directly by MakeGeographic and MakeMap. The two
 * sources differ in how they treat what they can't use: a well-formed text with an unsupported
 * system gives a placeholder, but a malformed archive throws.
 */
#include "projections/projection_file.h"

#include <cmath>
#include <cstring>

#include <gtest/gtest.h>

#include "framework/files/file_archive.h"
#include "framework/files/std_file.h"
#include "framework/object/error.h"
#include "projections/prj_text.h"
#include "projections/systems.h"
#include "support/failure.h"
#include "support/temporary_folder.h"

namespace {

// Datum and spheroid carry the names that the loader knows. With the defaults of GeographicPrj the
// result would be a placeholder, as a case further down shows.
const GeographicPrj kWgs84 = {.datum = "D_WGS_1984", .spheroid = "WGS_1984"};

// Copies the value as it lies in memory, so the argument's type decides the width: 2u takes 4
// bytes and 0.0 takes 8. A changed literal suffix can shift the whole record.
template <class Number>
std::string Bytes(Number value) {
    return {reinterpret_cast<const char*>(&value), sizeof value};
}
// Braces choose this overload, because a template can't deduce its type from them. Bytes({10, 50})
// is therefore two doubles, 16 bytes, although the numbers look like integers.
std::string Bytes(std::initializer_list<double> values) {
    std::string bytes;
    for (const double value : values)
        bytes += Bytes(value);
    return bytes;
}

/// A projection archive with one stored system.
std::string Archive(const std::string& className, const std::string& record, uint32_t magic = 0xEAB85EFC,
                    const std::u16string& fileName = u"_PROJECTION_") {
    // The length of the class name is counted in bytes, including a byte order mark if the name
    // begins with one.
    const std::string content =
        Bytes(magic) + Bytes(static_cast<uint32_t>(className.size())) + className + record;
    // The name field has a fixed 512 bytes, room for 256 UTF-16 units, with zeros after the name.
    // A longer fileName would be copied past its end.
    std::string name(512, '\0');
    std::memcpy(name.data(), fileName.data(), fileName.size() * sizeof(char16_t));
    const auto size = static_cast<uint32_t>(content.size());
    return "CFIL" + Bytes(1u) + name + Bytes(0u) + Bytes(size) + Bytes(size) + content;
}

CMyUnkPtr<CProjectionI> LoadText(const std::string& text) {
    const TemporaryFolder folder;
    // Only the projection file is written; x.tgi is just a path from which its name is derived.
    folder.Write("x.prj", text);
    return LoadDatasetProjection(folder.Path("x.tgi"));
}
CMyUnkPtr<CProjectionI> LoadArchive(const std::string& archive) {
    const TemporaryFolder folder;
    folder.Write("x.mpa", archive);
    return LoadDatasetProjection(folder.Path("x.tgi"));
}

TEST(ProjectionFile, IsFoundBesideTheDataFile) {
    const TemporaryFolder folder;
    // The dots are chosen to mislead: the name is cut at the first dot of the file name, giving
    // streets.prj, and not at the dot in the folder or at the last one.
    const std::u16string data = folder.Path("roads.v2/streets.old.tgi");
    EXPECT_FALSE(FindProjectionFile(data));
    EXPECT_FALSE(LoadDatasetProjection(data));
    const std::u16string plain = folder.Write("roads.v2/streets.prj", PrjText(kWgs84));
    EXPECT_EQ(FindProjectionFile(data), plain);
    // Both files exist from here on, so this also shows which of them goes first.
    const std::u16string first = folder.Write("roads.v2/streets.tgx.prj", PrjText(kWgs84));
    EXPECT_EQ(FindProjectionFile(data), first);

    // Upper and lower case may differ between the data file and its projection file.
    folder.Write("UPPER.PRJ", PrjText(kWgs84));
    EXPECT_TRUE(LoadDatasetProjection(folder.Path("upper.tgi")));
}

TEST(ProjectionFile, GivesTheSystemThatItNames) {
    const auto geographic = LoadText(PrjText(kWgs84));
    EXPECT_TRUE(geographic->IsEqual(*MakeGeographic()));
    EXPECT_EQ(GetCSUnitInfo(*geographic), (SCSUnitInfo{SCSUnitInfo::angular, 0.0174532925199433}));

    // The text gives its false easting in its own unit, and the system holds metres: 1000 * 0.3048
    // = 304.8. There is no latitude of origin, so the first standard parallel, 29.5, takes its
    // place.
    const ProjectedPrj albers = {.base = kWgs84,
                                 .projection = "Albers",
                                 .parameters = {{"False_Easting", 1000},
                                                {"Central_Meridian", -96},
                                                {"Standard_Parallel_1", 29.5},
                                                {"Standard_Parallel_2", 45.5}},
                                 .unit = {"Foot", 0.3048}};
    const auto map = LoadText(PrjText(albers));
    EXPECT_TRUE(map->IsEqual(*MakeMap(kAlbers, {-96, 29.5, 29.5, 45.5, 304.8, 0, 1}, kDatumWgs84, 1)));
    EXPECT_EQ(GetCSUnitInfo(*map), (SCSUnitInfo{SCSUnitInfo::linear, 0.3048}));

    // The same projection under other names, with spaces. The missing second parallel repeats the
    // first, 29.5, and the unit is recognized by its size, since nothing knows the name "some
    // mile".
    const ProjectedPrj epsg = {.base = kWgs84,
                               .projection = "Albers Equal Area",
                               .parameters = {{"Longitude of natural origin", -96},
                                              {"Latitude of natural origin", 23},
                                              {"Latitude of 1st standard parallel", 29.5}},
                               .unit = {"some mile", 1609.34721869444}};
    EXPECT_TRUE(LoadText(PrjText(epsg))
                    ->IsEqual(*MakeMap(kAlbers, {-96, 23, 29.5, 29.5, 0, 0, 1}, kDatumWgs84, kMile)));

    // The central parallel fills the second value, and a false origin that isn't given is 0.
    const ProjectedPrj cylindrical = {.base = kWgs84,
                                      .projection = "Equidistant_Cylindrical",
                                      .parameters = {{"Central_Meridian", 10}, {"Central_Parallel", 50}}};
    EXPECT_TRUE(LoadText(PrjText(cylindrical))->IsEqual(*MakeMap(kEquidistantCylindrical, {10, 50, 0, 0})));
}

TEST(ProjectionFile, GivesAPlaceholderForWhatTheSystemDoesNotHave) {
    const auto map = [](std::string projection, double meridian) {
        return PrjText(ProjectedPrj{.base = kWgs84,
                                    .projection = std::move(projection),
                                    .parameters = {{"Central_Meridian", meridian}}});
    };
    // Proves that the helper makes a usable text, so the placeholders below come from the varied
    // part alone.
    EXPECT_FALSE(LoadText(map("Robinson", 0))->IsUnknown());
    const std::string texts[] = {
        map("Transverse_Mercator", 0),
        map("Unknown", 0),
        map("Nonsense", 0),
        map("Robinson", 10),       // only Greenwich can be in the middle
        map("Albers", 0),          // without a parallel
        PrjText(GeographicPrj()),  // no known datum
        PrjText(GeographicPrj{.datum = "D_WGS_1984", .spheroid = "GRS_1980"}),  // not its spheroid
        PrjText(GeographicPrj{.datum = "D_WGS_1984", .spheroid = "WGS_1984", .unit = {"Meter", 1.0}}),
    };
    for (const std::string& text : texts) {
        const auto system = LoadText(text);
        EXPECT_TRUE(system->IsUnknown()) << text;
        // The unit of the text is not handed on with a placeholder, even where the text has a
        // valid one.
        EXPECT_EQ(GetCSUnitInfo(*system), SCSUnitInfo());
    }
}

TEST(ProjectionFile, CountsBeforeTheArchiveEvenWhenBroken) {
    const TemporaryFolder folder;
    // The archive is shown to load by itself first. Otherwise the failure below would not prove
    // that a broken text stops the search instead of falling back to the archive.
    folder.Write("x.mpa", Archive("CNullProjection", ""));
    EXPECT_TRUE(LoadDatasetProjection(folder.Path("x.tgi")));
    folder.Write("x.prj", "GEOGCS[");
    const CXJExceptionI error = GetFailure([&] { LoadDatasetProjection(folder.Path("x.tgi")); });
    EXPECT_EQ(error.code, kXJMissing);
}

// These are 24 bytes: three values of 4 bytes, a double and a last value of 4 bytes. The malformed
// cases below cut it at these borders, so substr(8) drops the first two values and substr(0, 23)
// lacks one byte.
const std::string kGeographicRecord =
    Bytes(0xFAE5CCDD) + Bytes(2u) + Bytes(0xFEE54CDE) + Bytes(0.0) + Bytes(32001u);

TEST(ProjectionArchive, HoldsSystemsInPresentAndOlderForms) {
    // Stored order is not parameter order: the Albers record has 29.5, 45.5, -96, 23, 0.5, 7, 8,
    // which becomes {-96, 23, 29.5, 45.5, 7, 8, 0.5}. Names ending in "Projection" are the older
    // form, which has no false origin and is measured in miles. Its leading double tells whether a
    // datum code follows; without it the datum is WGS84. The same code means different datums in
    // different classes. The literal with the byte order mark is split because the C of the class
    // name would otherwise be read as another hex digit.
    const struct {
        std::string className;
        std::string record;
        CMyUnkPtr<CProjectionI> expected;
    } cases[] = {
        {"CGeographicCS", kGeographicRecord, MakeGeographic()},
        {"\xEF\xBB\xBF"
         "CGeographicCS",
         kGeographicRecord, MakeGeographic()},
        {"CNullProjection", "", MakeGeographic()},
        {"CUnknownCS", Bytes(0x23E5FF67) + Bytes(0x22E54CD8), MakeCounted<CUnknownCS>()},
        {"CUnknownProjection", "", MakeCounted<CUnknownCS>()},

        {"CEqDistCylCS",
         Bytes(0x34E5ABEE) + kGeographicRecord + Bytes({-9999999.45678, 10, 50, 7, 8}) + Bytes(1u),
         MakeMap(kEquidistantCylindrical, {10, 50, 7, 8}, kDatumWgs84, 1)},
        {"CEqDistCylProjection", Bytes({-9999999.12345}) + Bytes(0u) + Bytes({10, 50}),
         MakeMap(kEquidistantCylindrical, {10, 50, 0, 0}, kDatumNad83, kMile)},
        {"CEqDistCylProjection", Bytes({10, 50}),
         MakeMap(kEquidistantCylindrical, {10, 50, 0, 0}, kDatumWgs84, kMile)},

        {"CAlbersCS",
         Bytes(0xAAEEBBEE) + kGeographicRecord + Bytes({-1234989.2378, 29.5, 45.5, -96, 23, 0.5, 7, 8}) +
             Bytes(0u),
         MakeMap(kAlbers, {-96, 23, 29.5, 45.5, 7, 8, 0.5})},
        {"CAlbersEACProjection", Bytes({-1234989.1237}) + Bytes(2u) + Bytes({29.5, 45.5, -96, 23}),
         MakeMap(kAlbers, {-96, 23, 29.5, 45.5, 0, 0, 1}, kDatumNad83Qolva, kMile)},
        {"CAlbersEACProjection", Bytes({29.5, 45.5, -96, 23}),
         MakeMap(kAlbers, {-96, 23, 29.5, 45.5, 0, 0, 1}, kDatumWgs84, kMile)},

        {"CRobinsonCS", Bytes(0xEEAABBAA) + kGeographicRecord + Bytes({-3997990.23549, 0, 7, 8}) + Bytes(0u),
         MakeMap(kRobinson, {0, 7, 8})},
        {"CRobinsonProjection", Bytes({-3997990.12549}) + Bytes(0u),
         MakeMap(kRobinson, {0, 0, 0}, kDatumNad27Nx3, kMile)},
        {"CRobinsonProjection", Bytes({1.0}), MakeMap(kRobinson, {0, 0, 0}, kDatumWgs84, kMile)},
    };
    for (const auto& [className, record, expected] : cases) {
        const auto system = LoadArchive(Archive(className, record));
        // Stops here on a null result, since the next check dereferences it.
        ASSERT_TRUE(system) << className;
        EXPECT_TRUE(system->IsEqual(*expected)) << className << ", " << record.size() << " bytes";

        // Present records are written as they are read.
        if (record.empty() || className.ends_with("Projection")) continue;
        const TemporaryFolder folder;
        const auto file = OpenStdFile(folder.Path("record"), CFile::readWrite | CFile::create);
        // Save writes the record alone, without the magic number and class name that Archive puts
        // before it.
        system->Save(*file);
        EXPECT_EQ(folder.Read("record"), record) << className;
    }
}

TEST(ProjectionArchive, RefusesWhatIsMalformed) {
    const double nan = std::nan("");
    const std::string albers = Bytes(0xAAEEBBEE) + kGeographicRecord;
    const std::string robinson = Bytes(0xEEAABBAA) + kGeographicRecord;
    // Each case spoils one thing in an otherwise good archive: magic number, class name or its
    // case, length, version, a value that is no number, a scale of 0, or a code that does not fit
    // its place. A Robinson map with the meridian 10 throws here, though the same map in a text
    // gives a placeholder.
    const std::string cases[] = {
        Archive("CGeographicCS", kGeographicRecord, 0xEAB85EFD),
        Archive("CMercatorCS", kGeographicRecord),
        Archive("cgeographiccs", kGeographicRecord),
        Archive("CGeographicCS", kGeographicRecord.substr(1)),
        Archive("CGeographicCS", kGeographicRecord.substr(0, 23)),
        Archive("CGeographicCS", Bytes(0xFAE5CCDD) + Bytes(7u) + kGeographicRecord.substr(8)),
        Archive("CGeographicCS",
                Bytes(0xFAE5CCDD) + Bytes(2u) + Bytes(0xFEE54CDE) + Bytes(nan) + Bytes(32001u)),
        Archive("CGeographicCS", Bytes(0xFAE5CCDD) + Bytes(2u) + Bytes(0xFEE54CDE) + Bytes(0.0) + Bytes(0u)),
        Archive("CAlbersCS", albers + Bytes({-1234989.2378, nan, 45.5, -96, 23, 1, 0, 0}) + Bytes(0u)),
        Archive("CAlbersCS", albers + Bytes({-1234989.2378, 29.5, 45.5, -96, 23, nan, 0, 0}) + Bytes(0u)),
        Archive("CAlbersCS", albers + Bytes({-1234989.2378, 29.5, 45.5, -96, 23, 0, 0, 0}) + Bytes(0u)),
        Archive("CAlbersCS", albers + Bytes({-1234989.2378, 29.5, 45.5, -96, 23, 1, nan, 0}) + Bytes(0u)),
        Archive("CAlbersCS", albers + Bytes({-1234989.2378, 29.5, 45.5, -96, 23, 1, 0, 0}) + Bytes(32001u)),
        Archive("CAlbersEACProjection", Bytes({-1234989.1237}) + Bytes(3u) + Bytes({29.5, 45.5, -96, 23})),
        Archive("CEqDistCylProjection", Bytes({-9999999.12345}) + Bytes(1u) + Bytes({10, 50})),
        Archive("CEqDistCylProjection", Bytes({181, 50})),
        Archive("CRobinsonCS", robinson + Bytes({-3997990.23549, 10, 0, 0}) + Bytes(0u)),
    };
    for (const std::string& archive : cases)
        EXPECT_THROW(LoadArchive(archive), CException) << &archive - cases;

    // The 4 bytes right before the class name are its length. They now claim 2147483647 bytes, far
    // more than the archive holds, and the load has to fail with the library's own exception.
    std::string hugeName = Archive("CGeographicCS", "");
    hugeName.replace(hugeName.find("CGeographicCS") - 4, 4, Bytes(0x7FFFFFFFu));
    EXPECT_THROW(LoadArchive(hugeName), CException);

    // The content is valid and only the stored file's name differs in case, so the archive counts
    // as one without a coordinate system.
    const std::string other = Archive("CGeographicCS", kGeographicRecord, 0xEAB85EFC, u"_projection_");
    EXPECT_EQ(GetFailure([&] { LoadArchive(other); }).message, u"This archive has no coordinate system");
}

}  // namespace
