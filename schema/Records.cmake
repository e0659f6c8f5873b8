# The records: from each file of schema/, a header with its structs and a source with their field tables. They
# belong to the library `base`.
file(GLOB schemaFiles CONFIGURE_DEPENDS ${CMAKE_CURRENT_LIST_DIR}/*.proto)
set(madeFolder ${CMAKE_BINARY_DIR}/made)
set(madeSources ${schemaFiles} Schema.proto)
list(TRANSFORM madeSources REPLACE "^.*/|[.]proto$" "")
list(TRANSFORM madeSources PREPEND ${madeFolder}/schema/)
set(madeHeaders ${madeSources})
list(TRANSFORM madeSources APPEND .cpp)
list(TRANSFORM madeHeaders APPEND .h)
list(REMOVE_ITEM madeHeaders ${madeFolder}/schema/Schema.h)
# The tables have a header for each record.
file(STRINGS ${CMAKE_CURRENT_LIST_DIR}/ConfigModel.proto tableRecords REGEX "^message ")
list(TRANSFORM tableRecords REPLACE "^message ([A-Za-z0-9_]+).*" "${madeFolder}/schema/ConfigModel/\\1.h")
list(APPEND madeHeaders ${madeFolder}/schema/ConfigModel/Names.h ${tableRecords})
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${CMAKE_CURRENT_LIST_DIR}/ConfigModel.proto)
file(MAKE_DIRECTORY ${madeFolder}/schema/ConfigModel)

add_custom_command(
    OUTPUT ${madeSources} ${madeHeaders}
    COMMAND generate-records ${madeFolder}/schema ${schemaFiles}
    DEPENDS generate-records ${schemaFiles}
    COMMENT "Making the records from schema/" VERBATIM)
target_sources(base PRIVATE ${madeSources} ${madeHeaders})
target_include_directories(base PUBLIC ${madeFolder})

# -Wno-invalid-offsetof: the structs' base has members of its own; both compilers place them as expected.
# -O1: these sources only make and drop records, and build in half the time. There is nothing to patch in them.
set_source_files_properties(${madeSources} PROPERTIES COMPILE_OPTIONS
    "-Wno-invalid-offsetof;-O1;-fpatchable-function-entry=0")
# The kinds of members follow each other without a pattern: processors foresee branches better than jumps.
set_source_files_properties(base/records/Decode.cpp base/records/Encode.cpp
    PROPERTIES COMPILE_OPTIONS -fno-jump-tables)
