# The rules of each tax year, YEAR.rules with the pieces that it includes, become the year's computation file and its
# compiled copy.
file(GLOB RATES CONFIGURE_DEPENDS data/rates/*.json)
file(GLOB RULES CONFIGURE_DEPENDS RELATIVE ${CMAKE_SOURCE_DIR} data/computation/*.rules)

# The program would tax a new year without rules by those of the year before. Years until 2007 need none.
foreach(file ${RATES})
  cmake_path(GET file STEM year)
  if(year GREATER_EQUAL 2008 AND NOT data/computation/${year}.rules IN_LIST RULES)
    message(FATAL_ERROR "data/computation/${year}.rules is missing, and data/rates has that year")
  endif()
endforeach()

# The tool that makes the files knows the program's figures from a list, and links only the reader of rules: so other
# changes of the program make no file again.
add_executable(list_figures data/list_figures.cpp)
target_link_libraries(list_figures PRIVATE quay)
set(FIGURE_LIST ${CMAKE_BINARY_DIR}/figures.txt)
add_custom_command(OUTPUT ${FIGURE_LIST} COMMAND list_figures ${FIGURE_LIST} DEPENDS list_figures ${RATES} VERBATIM)

set(READER_OF_RULES "/(formulas/[a-z_]+|compiled_computation|computation_loader|computation_program|figure_tables|rules/rates|platform/[a-z]+/(followed_file|money|settings|text|whole_file))[.]cpp")
set(READER_SOURCES ${QUAY_SOURCES})
list(FILTER READER_SOURCES INCLUDE REGEX ${READER_OF_RULES})
set_property(SOURCE ${READER_SOURCES} PROPERTY UNITY_GROUP reader_of_rules)
add_executable(make_computation_file data/make_computation_file.cpp
  "$<FILTER:$<TARGET_OBJECTS:quay>,INCLUDE,${READER_OF_RULES}|unity_reader_of_rules>")
target_include_directories(make_computation_file PRIVATE src)
target_link_libraries(make_computation_file PRIVATE pugixml::pugixml)

set(COMPUTATION_DIRECTORY "${CMAKE_BINARY_DIR}/data/Tax Files/Computation Files")
set(COMPILED_DIRECTORY ${CMAKE_BINARY_DIR}/data/compiled)
file(MAKE_DIRECTORY ${COMPUTATION_DIRECTORY} ${COMPILED_DIRECTORY})
foreach(file ${RULES})
  cmake_path(GET file STEM year)
  if(year MATCHES "^[0-9]+$")
    set(computation "${COMPUTATION_DIRECTORY}/TaxComp${year}.xml")
    set(compiled ${COMPILED_DIRECTORY}/TaxComp${year})
    add_custom_command(OUTPUT ${computation} ${compiled}
      COMMAND make_computation_file ${file} ${FIGURE_LIST} ${computation} ${compiled}
      DEPENDS make_computation_file ${FIGURE_LIST} ${RULES} data/rates/${year}.json
      WORKING_DIRECTORY ${CMAKE_SOURCE_DIR} VERBATIM)
    list(APPEND COMPUTATION_FILES ${computation})
  endif()
endforeach()
add_custom_target(computation_files ALL DEPENDS ${COMPUTATION_FILES})
