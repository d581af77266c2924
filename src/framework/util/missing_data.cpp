/*
 * Judges an exception by the code that describes it, not by its type, before counting it.
 */
#include "framework/util/missing_data.h"

#include "framework/object/error.h"

void CMissingData::Note(const std::exception& caught) {
    const int32_t code = DescribeException(caught).code;
    if (code != kXJUnspecified && code != kXJCancelled) Note();
}
