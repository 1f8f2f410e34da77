#pragma once

// The practice's shared record files. practice_files.cpp has their keys.
namespace quay::file_name {

inline constexpr const char* kLocks = "kelp0007.ttl";
inline constexpr const char* kCounties = "kelp0500.ttl";
inline constexpr const char* kRates = "kelp0501.ttl";  // empty: the program brings its own
inline constexpr const char* kTaxOffices = "kelp0502.ttl";
inline constexpr const char* kCounters = "kelp1000.ttl";  // empty: next_sequence_number keeps them
inline constexpr const char* kIndex = "KELP1005.TTL";     // of clients and businesses
inline constexpr const char* kContacts = "KELP1008.TTL";
inline constexpr const char* kAddresses = "KELP1009.TTL";
inline constexpr const char* kClients = "kelp1101.ttl";
inline constexpr const char* kBusinesses = "kelp1201.ttl";  // and employers
inline constexpr const char* kAccountingDates = "kelp1202.ttl";
inline constexpr const char* kBusinessOptions = "KELP1203.ttl";
inline constexpr const char* kLongNotes = "kelp1205.ttl";
inline constexpr const char* kSecurities = "kelp1213.ttl";  // and disposals
inline constexpr const char* kJobStages = "KELP1451.TTL";
inline constexpr const char* kComputationTotals = "KELP1460.TTL";
inline constexpr const char* kPracticeOptions = "kelp2000.ttl";
inline constexpr const char* kBatchClients = "kelp2006.ttl";
inline constexpr const char* kBusinessRecords = "KELP2010.ttl";  // accounts, and what else outlives a year
inline constexpr const char* kClientTaxDetails = "KELP2020.TTL";
inline constexpr const char* kClientNumbers = "numbers.ttl";  // who has which UTR and NI number
inline constexpr const char* kInvolvements = "KELP2021.TTL";  // of people in businesses
inline constexpr const char* kProgress = "KELP4000.TTL";      // and summaries of tax accounts
inline constexpr const char* kTransactions = "KELP4002.TTL";  // of tax accounts
inline constexpr const char* kAllocations = "KELP4003.TTL";   // of tax accounts

}  // namespace quay::file_name
