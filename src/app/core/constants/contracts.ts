/** What the contracts of customers choose from. The texts are stored as they read. */
export const solutionTypes = ['DESKTOP', 'CLOUD'];
export const billingCycles = ['MONTHLY', 'YEARLY'];
export const businessDomains = ['RETAIL', 'DISTRIBUTION'];
export const smsRoutes = ['QTR_TRANS', 'ZORVIK_TRANS'];
export const contractVerticals = [
  'Apparel & Footwear',
  'Mobile & Electronic Appliances',
  'Supermarket & Grocery Stores',
  'Lifestyle & Fashion',
  'Furniture & Furnishings',
  'Pharmacy & Surgicals',
  'Pharma & Healthcare',
  'Kitchenware & Utensils',
  'Hardware & Spareparts',
  'Sweets & Bakery',
  'Quick Service Restaurants',
  'FMCG & Packaged Foods',
  'Tiles & Sanitary',
  'Plywood, Timbers & Glassware',
  'Kirana & Rice Traders',
  'Disposables & Packaging',
  'Textile & Garments',
  'Jewellery Retail (Gold & Silver)',
  'Jewellery Wholesale (Gold & Silver)',
  'Others',
];

/** What a contract needs before it is saved, with what is said when it is missing. */
export const contractRules = [
  ['Account is required.', 'AccountID'],
  ['Solution type is required.', 'SolutionType'],
  ['Business Domain is required.', 'BusinessDomain'],
  ['Business Vertical is required.', 'BusinessVertical'],
  ['Billing Cycle is required.', 'BillingCycle'],
] as const;

/** Which charges of a contract are listed. */
export const chargeLists = ['Pending', 'Cleared', 'All'];

/** The status of a task that is done. Only with the customer's code a task gets it. */
export const closedStatus = 'Closed';

/** What a task needs before it is saved, with what is said when it is missing. */
export const taskRules = [
  ['Contract is required.', 'ContractID'],
  ['Account is required.', 'AccountID'],
  ['Task name is required.', 'TaskName'],
  ['Project is required.', 'ProjectID'],
  ['Category is required.', 'TaskCategoryID'],
  ['Priority is required.', 'PriorityID'],
  ['Status is required.', 'StatusID'],
  ['Assigned to is required.', 'AssignedToUserID'],
] as const;
