#pragma once

#include <compare>
#include <cstdint>

namespace quay {

// Tests say numbers where the program says names: so they prove the names.
#ifdef QUAY_NUMBERS_FOR_NAMES
inline constexpr bool kNumbersNeedNames = false;
#else
inline constexpr bool kNumbersNeedNames = true;
#endif

// The number of a field or a record type, together with what it is the number of. Nothing converts to it from a bare
// number, so each stands once, beside its name: records/fields/.
template <typename Kind>
struct Numbered {
  constexpr Numbered() = default;  // none
  constexpr explicit(kNumbersNeedNames) Numbered(std::int32_t number) : number(number) {}

  constexpr explicit operator bool() const { return number != 0; }
  friend constexpr auto operator<=>(const Numbered&, const Numbered&) = default;

  std::int32_t number = 0;
};

using MoneyField = Numbered<struct MoneyKind>;
using AnswerField = Numbered<struct AnswerKind>;  // 'Y', 'N' or another letter
using TextField = Numbered<struct TextKind>;
using DateField = Numbered<struct DateKind>;
using NumberField = Numbered<struct NumberKind>;  // a count, a kind, a tax year
using RealField = Numbered<struct RealKind>;      // a percentage, a ratio

// A field of whatever kind, for who only asks whether a record has it.
struct AnyField : Numbered<struct AnyKind> {
  using Numbered::Numbered;
  template <typename Kind>
  constexpr AnyField(Numbered<Kind> field) : Numbered(field.number) {}
};

}  // namespace quay
