/*
 * Turns piped tables of text into the sample's banks, customers, vendors, goods and lookup lists.
 * Each line is split by position and sent to a saving operation, so the order of the columns in a
 * table is fixed. Accounts that other seeds refer to by number are first begun in the store under
 * a set id and then filled through the operation. Lookup lists are saved before the goods, whose
 * units and GST classes are read from the store just before the loop that saves them.
 */
import { ADDTO, AMDTO, PMDTO, ProductDetailDTO } from '../../src/app/core/records/masters.ts';
import type { Data } from '../../src/app/kit/data.ts';
import type { Book } from '../basics/store.ts';
import { accountGroups } from '../masters/business/groups.ts';
import { ratesOn } from '../masters/business/gst.ts';
import { endAccess, newPassword } from '../people/secrets.ts';
import { type Ask, begin } from './owner.ts';

/** Name, alias, street, area, city, postal code, state with its GST number, and days of credit. */
const customers = `
Sri Kanchana Stores|KANCHANA|14 Salai Road|Begampur|Dindigul|624001|33AABFS4821K1ZA|30
Sri Abirami Electricals|ABIRAMI|7 Lake View Street|KK Nagar|Madurai|625020|33AAEFS1190C1ZO|21
Sri Karpagam Lights|KARPAGAM|52 Big Bazaar Street|Gandhi Market|Tiruchirappalli|620008|33ABCFK7345D1ZL|30
Sri Lakshmi Hardware Mart|LAKSHMI TNI|118 Cumbum Road|Allinagaram|Theni|625531|33AADFL6612M1ZA|15
Sri Meenakshi Constructions|SMC|3 Anna Nagar Main Road|Anna Nagar|Madurai|625020|33AAGFM2048P1Z2|45
Sri Murugan Agencies|MURUGAN|29 Palani Road|Market Area|Oddanchatram|624619|33AAHFM8123Q1ZV|30
Sri Rajeswari Wires & Cables|RAJESWARI|81 Town Hall Road|Periyar Nagar|Madurai|625001|33AAJFR4471R1ZJ|30
Sri Vaari Power Tools|VAARI|6 Bypass Road|Ponmeni|Madurai|625016|33AAKFV9034S1ZB|21
Thendral Lights|THENDRAL|40 West Masi Street|Simmakkal|Madurai|625001|33AALFT5528T1ZB|30
Pon Vaigai Agencies|PON VAIGAI|12 Vaigai Road|Sellur|Madurai|625002|33AAMFP3319U1ZJ|30
Neelavathi Hardware|NEELA|77 Main Bazaar|Old Town|Usilampatti|625532||7
Mullai Constructions|MULLAI|5 Ring Road|Mattuthavani|Madurai|625007|33AANFM7780V1Z2|45
Amaravathi Switchgear|AMARAVATHI|210 Avinashi Road|Peelamedu|Coimbatore|641004|33AAPFA2265W1ZO|30
Periyar Electric House|PERIYAR|18 Mettu Street|Old Town|Kumbakonam|612001||0
Kollidam Builders|KOLLIDAM|33 Fort Road|Chatram|Tiruchirappalli|620002|33AAQFK6604X1ZC|30
Kaveri Solar Works|KAVERI SLR|9 Industrial Layout|Peenya|Bengaluru|560058|29AARFK1187Y1ZU|30
Periyapatna Traders|PERIYA|61 Mysuru Road|Mandi Mohalla|Mysuru|570001|29AASFP4402Z1ZY|21
Malabar Fittings|MALABAR|24 Beach Road|Vellayil|Kozhikode|673001|32AATFM8856A1Z2|30
`;
/**
 * These lines have the same eight columns as the customers, since enterParty reads both tables.
 */
const vendors = `
Amaravathi Cable Industries|ACI|88 SIDCO Estate|Kurichi|Coimbatore|641021|33AAUFA5530B1ZS|30
Vel Lamps And Fittings|VEL LAMPS|14 Guindy Estate|Guindy|Chennai|600032|33AAVFV2271C1Z4|45
Nandi Switchgear Works|NANDI|7 Peenya Second Stage|Peenya|Bengaluru|560058|29AAWFN9913D1ZN|30
Pothigai Fans|POTHIGAI|51 Palayam Road|Palayamkottai|Tirunelveli|627002|33AAXFP3648E1ZX|30
Vaigai Parcel Service|VAIGAI PS|2 Goods Shed Street|Yanaikkal|Madurai|625001|33AAYFV7092F1ZI|7
`;

/**
 * The keys are the first two digits of a GST number. A party from a further state needs its code
 * here, or it falls back to Tamil Nadu and its vouchers are then priced as trade within the state.
 */
const states: Record<string, string> = { 29: 'Karnataka', 32: 'Kerala', 33: 'Tamil Nadu' };

/** Enters a customer or vendor, the largest ones with a second place to which goods are sent. */
function enterParty(ask: Ask, line: string, index: number, GroupID: number, AccountID: number): void {
  // All parts are text. Nothing between two bars gives an empty GSTNo, as for Neelavathi Hardware,
  // but the bar itself must stay or the days of credit move into the wrong column.
  const [AccountName, AliasName, Street, Area, City, PostalCode, GSTNo, days] = line.split('|');
  const address = {
    AddressType: 'Billing',
    LocationName: City,
    IsPrimary: true,
    Street,
    Area,
    City,
    PostalCode,
    State: states[GSTNo.slice(0, 2)] ?? 'Tamil Nadu',
    Country: 'India',
    EMail: `${AliasName.toLowerCase().replaceAll(' ', '.')}@example.com`,
    MobileNo: `98000 ${String(11000 + index * 137 + GroupID)}`,
    TransportName: 'Vaigai Parcel Service',
  };
  // The blank record is spread first, so that the fields named after it win.
  const account = {
    ...AMDTO(),
    AccountID,
    AccountName,
    AliasName,
    PrintName: AccountName,
    GroupID,
    AccountType: 'GENERAL',
    IsBillwiseOn: true,
  };
  // Registration follows from the GST number alone. Only the party with the alias KANCHANA gets a
  // login; for others the spread of false adds nothing. That alias must stay on the first customer
  // line, because seedMasters ends the access of account 101 by its number.
  const details = {
    ...ADDTO(),
    GSTNo,
    CreditDays: Number(days),
    RegistrationType: GSTNo ? 'Regular' : 'Unregistered',
    ...(AliasName === 'KANCHANA' && { AccountUserName: 'kanchana', AccountPassword: newPassword() }),
  };
  // The account is saved with its billing address first, because the second call below sends only
  // the AccountID and another address.
  ask('SaveAccountMaster', { AMDTO: account, ADDTO: details, AADTO: address, SaveAll: true });
  // The copy keeps street, contact and state and changes three fields, so the second place in
  // Dindigul is called Dindigul Godown and is not the primary one.
  const second = { ...address, AddressType: 'Shipping', LocationName: `${City} Godown`, IsPrimary: false };
  // The choice goes by position, not by size: indexes 0, 4, 8, 12 and 16 of the customers are
  // accounts 101, 105, 109, 113 and 117, and among the vendors 201 and 205 qualify.
  if (index % 4 === 0) ask('SaveAccountMaster', { AMDTO: { AccountID }, AADTO: second, SaveAddress: true });
}

/** Code, name, group, unit, GST rate, HSN code, purchase rate, sales rate. */
const products = `
EL-0912|LED Bulb 9 W B22 Cool White|Lamps|PCS|18|85395200|48|72
EL-0712|LED Bulb 7 W B22 Warm White|Lamps|PCS|18|85395200|41|64
EL-1214|LED Bulb 12 W B22 Cool White|Lamps|PCS|18|85395200|66|98
EL-2036|LED Batten 20 W 4 ft|Lamps|PCS|18|94051190|128|185
EL-1018|LED Batten 10 W 2 ft|Lamps|PCS|18|94051190|82|124
EL-1512|LED Panel 15 W Round|Lamps|PCS|18|94051190|165|248
EL-5001|LED Flood Light 50 W|Lamps|PCS|18|94054200|520|765
WR-1090|Copper Wire 1.0 sq mm 90 m Red|Wires|COIL|18|85444999|890|1180
WR-1590|Copper Wire 1.5 sq mm 90 m Red|Wires|COIL|18|85444999|1260|1640
WR-1591|Copper Wire 1.5 sq mm 90 m Black|Wires|COIL|18|85444999|1260|1640
WR-2590|Copper Wire 2.5 sq mm 90 m Blue|Wires|COIL|18|85444999|2010|2580
WR-4090|Copper Wire 4.0 sq mm 90 m Green|Wires|COIL|18|85444999|3180|4060
WR-6090|Copper Wire 6.0 sq mm 90 m Red|Wires|COIL|18|85444999|4690|5980
CB-0325|Armoured Cable 3 Core 2.5 sq mm|Wires|MTR|18|85446090|148|196
CB-0440|Armoured Cable 4 Core 4 sq mm|Wires|MTR|18|85446090|262|338
SW-0601|Modular Switch 6 A 1-Way White|Switches|PCS|18|85365090|24|38.5
SW-0602|Modular Switch 6 A 2-Way White|Switches|PCS|18|85365090|38|58
SW-1601|Modular Switch 16 A White|Switches|PCS|18|85365090|62|92
SW-0603|Modular Socket 6 A 3-Pin|Switches|PCS|18|85366910|48|72
SW-1603|Modular Socket 16 A 3-Pin|Switches|PCS|18|85366910|66|96
SW-0801|Modular Plate 8 Module|Switches|PCS|18|85389000|88|132
SW-0401|Modular Plate 4 Module|Switches|PCS|18|85389000|54|82
SW-0501|Fan Regulator 5 Step|Switches|PCS|18|85365090|182|268
MC-0601|MCB 6 A SP C-Curve|Protection|PCS|18|85362030|96|148
MC-1601|MCB 16 A SP C-Curve|Protection|PCS|18|85362030|96|148
MC-3202|MCB 32 A SP C-Curve|Protection|PCS|18|85362030|108|164
MC-4004|MCB 40 A DP C-Curve|Protection|PCS|18|85362030|340|498
MC-6304|Isolator 63 A 4 Pole|Protection|PCS|18|85365020|520|742
RC-4030|RCCB 40 A 30 mA 2 Pole|Protection|PCS|18|85363000|1180|1640
DB-0801|Distribution Board 8 Way SPN|Protection|PCS|18|85371000|690|985
DB-1201|Distribution Board 12 Way SPN|Protection|PCS|18|85371000|940|1320
FN-1201|Ceiling Fan 1200 mm Ivory|Fans|PCS|18|84145120|1290|1725
FN-1202|Ceiling Fan 1200 mm Brown|Fans|PCS|18|84145120|1290|1725
FN-0901|Ceiling Fan 900 mm White|Fans|PCS|18|84145120|1240|1680
FN-0401|Wall Fan 400 mm|Fans|PCS|18|84145190|1480|1990
FN-0301|Exhaust Fan 225 mm|Fans|PCS|18|84145930|860|1195
PP-2001|PVC Conduit 20 mm 3 m|Conduits|PCS|18|39172390|38|56
PP-2501|PVC Conduit 25 mm 3 m|Conduits|PCS|18|39172390|52|76
PP-2002|PVC Bend 20 mm|Conduits|PCS|18|39174000|4|7
PP-2003|PVC Junction Box 20 mm 3-Way|Conduits|PCS|18|39174000|11|18
PP-0008|PVC Insulation Tape Red|Conduits|PCS|18|39191000|7|12
GI-0801|GI Modular Box 8 Module|Conduits|PCS|18|85381010|74|108
GI-0401|GI Modular Box 4 Module|Conduits|PCS|18|85381010|46|68
WH-1501|Water Heater 15 L|Appliances|PCS|18|85161000|4950|6490
WH-0301|Instant Water Heater 3 L|Appliances|PCS|18|85161000|2180|2890
IR-1001|Dry Iron 1000 W|Appliances|PCS|18|85164000|520|745
MX-5001|Mixer Grinder 500 W|Appliances|PCS|18|85094010|1980|2740
EX-0401|Extension Board 4 Socket 4 m|Appliances|PCS|18|85444293|248|365
BT-0001|Battery AA Pack Of 4|Appliances|PACK|18|85061000|42|60
SL-0751|Solar Panel 75 W|Solar|PCS|5|85414300|2350|3080
SL-1501|Solar Panel 150 W|Solar|PCS|5|85414300|4420|5690
SL-0101|Solar Lantern 3 W|Solar|PCS|5|94055000|410|590
SL-2001|Solar Charge Controller 20 A|Solar|PCS|18|85044030|680|960
IN-0901|Inverter 900 VA|Power|PCS|18|85044010|4890|6350
IN-1501|Inverter 1500 VA|Power|PCS|18|85044010|7450|9650
BA-1501|Tubular Battery 150 Ah|Power|PCS|28|85072000|10800|13900
ST-0401|Voltage Stabilizer 4 kVA|Power|PCS|18|90328910|1890|2540
TL-0001|Line Tester 5 Inch|Tools|PCS|18|82054000|14|25
TL-0002|Combination Plier 8 Inch|Tools|PCS|18|82032000|165|240
TL-0003|Wire Stripper|Tools|PCS|18|82032000|118|175
`;

/** An EAN-13 code from the numbers that shops may give their own goods. */
function articleNumber(index: number): string {
  // Seven fixed digits and five padded ones make the twelve that come before the check digit.
  // Index 1 gives 210000000001; an index over 99999 would make the code too long.
  const digits = `2100000${String(index).padStart(5, '0')}`;
  // Weights run 1, 3, 1, 3 from the left. For index 1 the digits 2, 1 and the last 1 count 2 + 3 +
  // 3 = 8.
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0);
  // The check digit fills the sum up to the next ten, so 8 gives 2 and the code 2100000000012. The
  // outer remainder matters when the sum is already a multiple of ten: index 5 sums to 20, and
  // without it 10 would be appended instead of 0. Adding a number to the text of digits joins them
  // as text.
  return digits + ((10 - (sum % 10)) % 10);
}

/** Goods that lie in both warehouses, and goods that are known by their batches. */
const special: Record<string, Data> = {
  'BA-1501': { ProductType: 'MANUAL TRACKING', HasMfgDate: true },
};

/**
 * Each key is sent as the ComboType of its names. The product groups are the same ten names that
 * the third column of the goods uses, so a new group there belongs here too.
 */
const lookups: Record<string, string[]> = {
  ProductGroup: [
    'Appliances',
    'Conduits',
    'Fans',
    'Lamps',
    'Power',
    'Protection',
    'Solar',
    'Switches',
    'Tools',
    'Wires',
  ],
  Narration: ['Deliver before 6 PM', 'Material received in good condition', 'Against order'],
  Subgroup: ['Retail', 'Contractors', 'Dindigul Route', 'Theni Route'],
  Grade: ['A', 'B', 'C'],
};

/**
 * Trimming drops the line breaks beside the backticks. Otherwise each table would begin and end
 * with an empty line, which would be entered as a nameless record.
 */
const lines = (table: string) => table.trim().split('\n');

/** The sample company's parties, goods and banks, beside what every book has. */
export function seedMasters({ database, store }: Book, ask: Ask): void {
  // The ids are fixed because other seeds use them: receipts, payments and cleared contract
  // charges name account 9 directly.
  for (const [AccountID, AccountName] of [
    [9, 'Malligai Bank Current A/c'],
    [10, 'Vaigai Bank Overdraft'],
  ] as const) {
    // The record must stand under its number before the save, which then refers to that AccountID.
    begin(store, 'Account', AccountID, AccountName);
    const account = {
      ...AMDTO(),
      AccountID,
      AccountName,
      PrintName: AccountName,
      GroupID: accountGroups.bank,
      AccountType: 'GENERAL',
    };
    ask('SaveAccountMaster', { AMDTO: account, SaveAll: true });
  }
  // The last number is the id of the first line. Customers take 101 to 118 and vendors 201 to 205.
  // New lines go at the end of a table, since one in the middle would shift the ids that the
  // sample contracts refer to, and more than 100 customers would run into the vendors.
  const parties = [
    [customers, accountGroups.customers, 101],
    [vendors, accountGroups.vendors, 201],
  ] as const;
  for (const [table, group, first] of parties)
    for (const [index, line] of lines(table).entries()) {
      // Only the name is needed to begin the account; enterParty splits the same line again for
      // the rest.
      begin(store, 'Account', first + index, line.split('|')[0]);
      enterParty(ask, line, index, group, first + index);
    }
  // He gets his password at the first start, as the people of the company do.
  endAccess(database, 'Account', 101);

  for (const [ComboType, names] of Object.entries(lookups))
    for (const ComboName of names) ask('SaveCombo', { ComboType, ComboDTO: { ComboName, PrintName: ComboName } });

  // The table names goods by the rate of the first law; some bear another one since.
  const classes = new Map([...ratesOn(store, '2017-07-01').values()].map((rate) => [rate.IGSTRate, rate.GSTClassID]));
  // Goods name their unit by text, but are saved with its ComboID. A unit that the store does not
  // list would leave UnitID undefined.
  const units = new Map(store.list('UnitName').map((unit) => [unit.ComboName, unit.ComboID]));
  // Counting from index + 1 gives the first product article number 1, so the barcodes follow the
  // order of the table.
  for (const [index, line] of lines(products).entries()) {
    // The rate is still text here. It is made a number before the lookup in classes, because a Map
    // does not match '18' with 18.
    const [AliasName, ProductName, GroupName, unit, gst, HSNCode, purchase, sales] = line.split('|');
    // Cable sold by the metre may have two decimals, all else is counted in whole units. The
    // special fields are spread last, so that BA-1501 replaces GENERAL with its own ProductType.
    const product = {
      ...PMDTO(),
      AliasName,
      Barcode: articleNumber(index + 1),
      ProductName,
      PrintName: ProductName,
      GroupName,
      HSNCode,
      ProductType: 'GENERAL',
      ChargeType: 'OneTime',
      RateFor: 1,
      UnitID: units.get(unit),
      Unit: 1,
      Decimals: unit === 'MTR' ? 2 : 0,
      GSTClassID: classes.get(Number(gst)),
      ...special[AliasName],
    };
    // The cost starts equal to the purchase rate. MRP is a quarter above the sales rate, rounded
    // up to a whole number: 38.5 becomes 48.125 and then 49.
    const rates = {
      CostRate: Number(purchase),
      PurchaseRate: Number(purchase),
      SalesRate: Number(sales),
      MRP: Math.ceil(Number(sales) * 1.25),
    };
    // The form sends a first row of its units, its rates and its details, whatever else is typed.
    const own = { SNo: 1, UnitID: product.UnitID, Unit: 1, Conversion: 1, ...rates };
    // The same rates are sent twice, once for the unit and once for location 1.
    const here = { LocationID: 1, ProductUnitID: 0, ...rates };
    // Each of the three rows is wrapped in a list of its own and sent as JSON text. The order of
    // the names on the left must match the order of the rows.
    const [PUJSON, PULJSON, PDJSON] = [own, here, { ...ProductDetailDTO(), LocationID: 1 }].map((row) =>
      JSON.stringify([row]),
    );
    ask('SaveProduct', { PMDTO: product, PUJSON, PULJSON, PDJSON });
  }

  ask('SaveWarehouse', { WarehouseDTO: { WarehouseName: 'Godown' } });
  // Name and GST number are those of the last vendor, and enterParty writes the same name as the
  // transport of each party.
  const TransportDTO = { TransportName: 'Vaigai Parcel Service', TransportGSTNo: '33AAYFV7092F1ZI' };
  ask('SaveTransport', { TransportDTO });
}
