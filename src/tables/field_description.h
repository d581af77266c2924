#pragma once

#include <vector>

#include "framework/paths/key_decoder.h"
#include "tables/street_table.h"

// Datasets of the ini form describe the fields of their street tables in a section such as
//
//     FieldsList=SHAPE, Name, Length, RoadGroup
//     SHAPE=D SHAPE                     the database's field as it is
//     Name=D NAME
//     Length=L SHAPE 1.5                the length of its shapes, or its numbers, times a factor
//     RoadGroup=G CLASS                 the number of the group, from 0, in which its value lies
//     RoadGroupGroupsNum=2
//     RoadGroupGroup1=1
//     RoadGroupGroup2=2..4
//
// "EL" in place of "L" measures through the dataset's coordinate system.

/// How a dataset measures its streets.
struct SFieldLengths {
    LineLength usual;  ///< as the dataset wants lengths
    LineLength exact;  ///< through its coordinate system
};

/// Throws CException for a missing key, and kXJMalformed for an unknown kind or field and a factor of
/// Length that is not above 0.
std::vector<SDerivedField> ReadFieldDescription(CKeyDecoderI& keys, const CKTLLDatabaseXI& database,
                                                const SFieldLengths& lengths);
