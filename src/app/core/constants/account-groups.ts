/** The groups of accounts with which every book begins. Client and server know them by these numbers. */
export const accountGroups = {
  assets: 1,
  liabilities: 2,
  income: 3,
  expenses: 4,
  fixedAssets: 8,
  taxes: 12,
  capital: 13,
  purchase: 14,
  sales: 15,
  otherExpenses: 16,
  bank: 17,
  cash: 18,
  otherIncome: 19,
  customers: 22,
  vendors: 25,
  partners: 26,
};
