#include "host/commands/program.h"

int main(int count, char** arguments) {
  return quay::run_program({arguments + 1, arguments + count});
}
