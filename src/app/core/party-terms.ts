/**
 * What a customer is given before anybody writes him a bill, by the part of his account that holds it. Discounts, prices and
 * credit are given away like those of a bill, so only those set them who may change rates.
 */
export const partyTerms = {
  AccountDTO: ['PricelistID', 'CreditLimitExceed', 'CreditDaysExceed'],
  DetailDTO: ['CDRate', 'SPDRate', 'CreditLimit', 'CreditDays', 'Taxation'],
} as const;
