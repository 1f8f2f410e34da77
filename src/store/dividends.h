#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "platform/dates/dates.h"
#include "platform/records/key.h"
#include "platform/records/record.h"

namespace PersonalTax::Data {

// Dividends that are recorded with the client's holdings, in the practice's investment records.

namespace DividendType {
enum Type : std::int32_t {
  Company = 5031,
  Scrip = 5032,
  ForeignIncome = 5033,
  Distribution = 5034,
  UnitTrust = 5035,
  UnitTrustForeignIncome = 5036
};
}

class DividendData {
 public:
  DividendData(const quay::Key& key, const quay::Record& record) : key_(key), record_(record) {}

  std::int32_t get_ParentNumber() const { return key_[2]; }  // of the holding
  quay::DayNumber get_Date() const { return key_[3]; }
  DividendType::Type get_Type() const { return static_cast<DividendType::Type>(key_[4]); }
  quay::DayNumber get_EffectiveDate() const { return record_.date(quay::DateField(5010)); }  // 0: the date
  bool get_Imported() const { return record_.yes(quay::AnswerField(5050)); }  // its amounts are for 100 shares
  quay::mm_buffer get_Amount() const { return record_.money(quay::MoneyField(5000)); }
  quay::mm_buffer get_TaxCredit() const { return record_.money(quay::MoneyField(5020)); }
  bool get_QualifyingDistribution() const { return record_.yes(quay::AnswerField(5040)); }
  bool get_CloseCompanyLoans() const { return record_.yes(quay::AnswerField(5080)); }

 private:
  quay::Key key_;
  quay::Record record_;
};

// A holding.
class DividendCompanyData {
 public:
  DividendCompanyData(std::int32_t number, const quay::Record& record) : number_(number), record_(record) {}

  std::int32_t get_RecordNumber() const { return number_; }
  std::string get_Name() const { return record_.text(quay::TextField(3000)); }
  double get_JointRatio() const;  // the client's share in per cent
  bool get_JointHold() const { return record_.yes(quay::AnswerField(3070)) && get_JointRatio() > 0; }

 private:
  std::int32_t number_;
  quay::Record record_;
};

class DividendsDA {
 public:
  void set_ClientNo(std::int32_t client) { client_ = client; }
  bool Read();  // false when something can't be read: it was reported, and the lists are empty

  const std::vector<DividendData>& get_Dividends() const { return dividends_; }  // of all years
  const std::vector<DividendCompanyData>& get_Assets() const { return holdings_; }

 private:
  std::int32_t client_ = 0;
  std::vector<DividendData> dividends_;
  std::vector<DividendCompanyData> holdings_;
};

// Whether the client's dividends are recorded there, and not in the client data year files.
bool BRGN_IsDivEnabled(std::int32_t client);

}  // namespace PersonalTax::Data
