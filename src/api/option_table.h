// The numbers by which a host reaches the fields of Options.
#pragma once

namespace tsrn {
struct Options;
}

namespace tsrn::api {

/// The number that has a name in tsrn/options.h, among those that share a field.
int CanonicalOption(int number);

/// The value of an option; 0 for a number that names none.
int ReadOption(Options& options, int number);

/// Stores a value in the option's form, and changes the options that depend on it.
void WriteOption(Options& options, int number, int value);

}  // namespace tsrn::api
