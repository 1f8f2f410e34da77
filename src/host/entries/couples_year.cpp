/*
 * Stores which allowances pass between the partners of a marriage in a tax year, merged from what
 * the files of both say. store_couples_year finds the marriage of the year, warns where the two
 * files clash and hands over to write_couples_year, which writes a record for the client and, if
 * the partner is a client too, a mirrored one for the partner. Beside the merged result each
 * record keeps the words of that person's own file as JSON, so a later import of either file can
 * merge afresh. Withdrawing or moving a year works through the same function, with an empty object
 * in place of the client's words.
 */
#include "host/entries/couples_year.h"

#include <algorithm>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

#include "engine/client/spouse.h"
#include "platform/dates/dates.h"
#include "platform/text/text.h"
#include "records/client_changes.h"
#include "records/client_years.h"
#include "store/told_year.h"

namespace quay {
namespace {

using nlohmann::json;
using PersonalTax::Data::MarriagesData;
using PersonalTax::Data::MCATransferDA;
using PersonalTax::Data::MCATransferData;

constexpr const char* kMarriageAllowance = "marriage_allowance";

// Which holds for both, whatever the other file still says.
bool says_none(const json& facts) {
  // The default of -1 keeps a file that doesn't mention the allowance apart from one that says 0,
  // which is "none".
  return facts.value(kMarriageAllowance, -1) == 0;
}

int opposite_direction(int direction) {
  if (direction == 0) return 0;
  return direction == MCATransferData::kToClient ? MCATransferData::kFromClient : MCATransferData::kToClient;
}

// To or from the client, 0 when none of them passes. A couple's record has one direction for them all.
int direction_of(const json& facts, std::initializer_list<std::string> allowances) {
  // An amount of 0 counts as not passing, so "share_received": 0 beside a "share_given" of 1000 is
  // no conflict.
  const auto any = [&](const char* way) {
    return std::ranges::any_of(allowances, [&](const std::string& name) { return facts.value(name + way, 0.0) != 0; });
  };
  if (any("_received") && any("_given")) {
    throw std::invalid_argument(
        "can't be both received and given: surplus allowances pass one way in a year, as does a share");
  }
  return any("_received") ? MCATransferData::kToClient : any("_given") ? MCATransferData::kFromClient : 0;
}

// Both kinds are asked about together, since the record has one direction for them. A surplus
// received beside a blind person's surplus given is therefore refused.
int direction_of_surplus(const json& facts) {
  return direction_of(facts, {"surplus", "blind_surplus"});
}

json said_in_file_of(const PMCO_INT_REF& person, int tax_year, const MarriagesData& marriage) {
  MCATransferDA transfer(person, tax_year, marriage);
  const std::string said = transfer.Read() ? transfer.get_Data().get_SaidInOwnFile() : "";
  // Without a record or words in it the answer is an empty object, since parsing an empty text
  // would throw.
  return said.empty() ? json::object() : json::parse(said);
}

// A "none" may be older than what the practice knows of the marriage. Then only the words of that file tell it.
json said_by_partner(const PMCO_INT_REF& partner, int tax_year, const MarriagesData& marriage) {
  if (partner.kind != PMCO_INT_REF::kClient) return json::object();
  json said = said_in_file_of(partner, tax_year, marriage);
  // Words kept in the partner's record go first. Failing those, just a "none" is taken from the
  // year as it was told, in the form of a 0.
  if (!said.empty()) return said;
  const auto told = PersonalTax::Data::told_year(partner, tax_year);
  const JsonValue* allowance = told ? told->member(kMarriageAllowance) : nullptr;
  if (allowance && allowance->value == "none") said[kMarriageAllowance] = 0;
  return said;
}

// From the client's side.
json with_partners_facts(json facts, const json& partners) {
  const auto take = [&](const std::string& name) {
    const std::string received = name + "_received", given = name + "_given";
    // What the client's file says wins, even if it is a 0. Otherwise the partner's fact is turned
    // round: a "share_given" of 1000 there becomes a "share_received" of 1000 here.
    if (facts.contains(received) || facts.contains(given)) return;
    if (partners.contains(given)) facts[received] = partners[given];
    if (partners.contains(received)) facts[given] = partners[received];
  };
  take("share");
  // With equal directions nothing is taken over. If the client received a surplus and the partner
  // says the same of a blind person's, taking that over as given would put both ways into one
  // record, and direction_of would throw.
  if (direction_of_surplus(facts) != direction_of_surplus(partners)) {
    take("surplus");
    take("blind_surplus");
  }
  // A "none" from the partner overrides a claim in the client's file. Any other word of the
  // partner's counts only where the client's file is silent, and it is turned round.
  if (partners.contains(kMarriageAllowance) && (!facts.contains(kMarriageAllowance) || says_none(partners))) {
    facts[kMarriageAllowance] = opposite_direction(partners[kMarriageAllowance].get<int>());
  }
  return facts;
}

// What a couple shares in a tax year stands in a record of each partner, from his or her side.
void write_couples_year(const PMCO_INT_REF& client, int tax_year, const MarriagesData& marriage, const json& own) {
  const PMCO_INT_REF partner = marriage.partner_of(client);
  const json partners = said_by_partner(partner, tax_year, marriage);
  const json facts = with_partners_facts(own, partners);
  const int share = direction_of(facts, {"share"}), surplus = direction_of_surplus(facts);
  // The couple's allowance starts with the partner who gives some of it. A blind person's says nothing of that.
  const int couples_allowance = share != 0 ? share : direction_of(facts, {"surplus"});
  const auto write = [&](const PMCO_INT_REF& person, const json& said) {
    MCATransferDA access(person, tax_year, marriage);
    // When neither file says anything any more, the record is deleted instead of being kept with
    // zeros.
    if (facts.empty()) return access.Delete();
    // The merged facts are from the client's side, so every direction is turned round for the
    // partner's record.
    const auto side = [&](int direction) { return person == client ? direction : opposite_direction(direction); };
    MCATransferData transfer;
    transfer.set_MarriageAllowanceStatus(side(facts.value(kMarriageAllowance, 0)));
    transfer.set_Direction(side(surplus));
    // If no couple's allowance passes, the second partner of the marriage is entered as the one
    // who receives.
    transfer.set_ClientReceives(couples_allowance != 0 ? side(couples_allowance) == MCATransferData::kToClient
                                                       : marriage.get_PartnerB() == person);
    // The sum picks whichever of the two was told: direction_of has refused the case where both
    // are other than 0, so 0 + 1000 gives 1000.
    transfer.set_Allocation(facts.value("share_received", 0) + facts.value("share_given", 0));
    transfer.set_SurplusMCA(facts.value("surplus_received", 0.0) + facts.value("surplus_given", 0.0));
    transfer.set_SurplusBPA(facts.value("blind_surplus_received", 0.0) + facts.value("blind_surplus_given", 0.0));
    // Each person's own words are kept here and not the merged facts, or else what one file said
    // would come back as the word of the other. An empty object is written as "{}" and reads back
    // as nothing said.
    transfer.set_SaidInOwnFile(said.dump());
    access.Write(transfer);
  };
  write(client, own);
  if (partner.kind != PMCO_INT_REF::kClient) return;
  write(partner, partners);
  if (const int noted = note_client_change(partner.id); noted != status::Ok) {
    throw PersonalTax::Data::DataException("the change can't be stored", op::Insert, noted);
  }
}

// An allowance passes one way, so what both say they received, or gave, can't be. Answers such a thing, or nothing.
std::string contradiction(const json& own, const json& partners) {
  constexpr std::pair<const char*, const char*> kWays[] = {{"_received", "received "}, {"_given", "gave "}};
  constexpr std::pair<const char*, const char*> kAllowances[] = {{"share", "a share of the married couple's allowance"},
                                                                 {"surplus", "surplus married couple's allowance"},
                                                                 {"blind_surplus", "surplus blind person's allowance"}};
  for (const auto& [way, did] : kWays) {
    for (const auto& [name, allowance] : kAllowances) {
      // Each file speaks from its own side, so the same fact in both, other than 0, is a
      // contradiction, while received in one and given in the other agree. The first one found is
      // reported.
      const std::string fact = std::string(name) + way;
      if (own.value(fact, 0.0) != 0 && partners.value(fact, 0.0) != 0) return std::string(did) + allowance;
    }
  }
  const int marriage_allowance = own.value(kMarriageAllowance, 0);
  // For the marriage allowance too, the same direction in both files means that both say they
  // received it or both gave it.
  if (marriage_allowance == 0 || marriage_allowance != partners.value(kMarriageAllowance, 0)) return "";
  return kWays[marriage_allowance == MCATransferData::kToClient ? 0 : 1].second + std::string("the marriage allowance");
}

// A couple that outgrows the allowance may say so in one file only. But a "none" of last year, still in one file, would
// undo a new claim in the other.
bool may_lose_new_claim(const PMCO_INT_REF& client, int tax_year, const MarriagesData& marriage, const json& own,
                        const json& partners) {
  const bool differ = own.contains(kMarriageAllowance) && partners.contains(kMarriageAllowance) &&
                      says_none(own) != says_none(partners);
  const PMCO_INT_REF couple[] = {client, marriage.partner_of(client)};
  const auto has_year_before = [&](const PMCO_INT_REF& person) {
    const std::vector<int> years = years_of_client(person.id);
    return std::ranges::count(years, tax_year - 1) > 0;
  };
  const auto claimed_before = [&](const PMCO_INT_REF& person) {
    MCATransferDA before(person, tax_year - 1, marriage);
    return before.Read() && before.get_Data().get_MarriageAllowanceStatus() != 0;
  };
  // True if one file says "none" and the other claims, at least one of the couple has a year
  // before, and neither had the allowance in it. If it did pass last year, the "none" is taken as
  // its end, and there is no warning.
  return differ && std::ranges::any_of(couple, has_year_before) && std::ranges::none_of(couple, claimed_before);
}

}  // namespace

std::int32_t store_couples_year(ClientImport& import, const json& facts) {
  const SPOUSE_DATA couple = GetSpouseData(import.client.id, tax_year_end(import.tax_year));
  if (couple.status == SPOUSE_DATA::kNoMarriage) {
    // A lone "none" needs no marriage, so it is accepted with nothing to store. Anything more is
    // refused.
    if (facts.size() == 1 && says_none(facts)) return 0;
    throw NotToldOfClient("needs a marriage in this year, and \"client\" tells of none");
  }
  const PMCO_INT_REF partner = couple.marriage.partner_of(import.client);
  const json partners = said_by_partner(partner, import.tax_year, couple.marriage);
  // Former partners don't contradict each other: each file means a new spouse, of whom the practice may be told later.
  const auto warn = [&](const std::string& text) {
    // For a marriage that ended before this year no warning is given, but the facts are still
    // stored under it.
    if (!lasted_into_year(couple, import.tax_year)) return;
    import.couples_warnings.push_back({FindClientReference(partner.id).value_or(""), import.tax_year, text});
  };
  const std::string said_by_both = contradiction(facts, partners);
  if (!said_by_both.empty()) {
    warn("this file and that of " + std::string(trim(couple.spouse.forenames + " " + couple.spouse.surname)) +
         " both say that they " + said_by_both + " in " + std::to_string(import.tax_year) +
         ". What this file says counts. Correct the wrong one and import it again");
  }
  if (may_lose_new_claim(import.client, import.tax_year, couple.marriage, facts, partners)) {
    warn("no marriage allowance passes in " + std::to_string(import.tax_year) + ", since " +
         (says_none(facts) ? "this file" : "the spouse's file") +
         " says \"marriage_allowance\": \"none\". Take that out, or the claim in the other file");
  }
  // Neither warning stops the writing. The partner's words were read above, before the records are
  // written anew.
  write_couples_year(import.client, import.tax_year, couple.marriage, facts);
  return 0;
}

void withdraw_couples_year(const PMCO_INT_REF& client, int tax_year) {
  std::vector<MarriagesData> marriages;
  PersonalTax::Data::MarriagesDA().Read(client, marriages);
  for (const MarriagesData& marriage : marriages) {
    // The words may stand under any of the client's marriages, so all are looked through. The
    // partner's words stay, because write_couples_year reads them again and deletes the records
    // only if nothing is left.
    if (said_in_file_of(client, tax_year, marriage).empty()) continue;
    write_couples_year(client, tax_year, marriage, json::object());
  }
}

void move_couples_year(const PMCO_INT_REF& client, int tax_year, const MarriagesData& from, const MarriagesData& to) {
  // This has to be read first, since the next write empties it under the old marriage. Under the
  // new one the words are merged with what that partner's file says.
  const json said = said_in_file_of(client, tax_year, from);
  if (said.empty()) return;
  write_couples_year(client, tax_year, from, json::object());
  write_couples_year(client, tax_year, to, said);
}

}  // namespace quay
