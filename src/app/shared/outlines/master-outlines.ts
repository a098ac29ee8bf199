import type { Data } from '../../kit/data.ts';
import {
  area,
  bar,
  button,
  choice,
  date,
  flag,
  list,
  listing,
  type Outline,
  section,
  shown,
  text,
  time,
} from './outline.ts';

const record = bar('Save', 'Edit', 'Cancel Edit');
const full = bar('Save', 'Edit', 'New', 'Cancel Edit', 'Delete', 'Search');
const cardList = listing('First');

const months = (...captions: string[]) => ({
  columns: ['Month', ...captions].map((field) => ({ field })),
  rows: ['April', 'May', 'June'].map((Month): Data => ({
    Month,
    ...Object.fromEntries(captions.map((name) => [name, 0])),
  })),
});

const taxStructure: Outline = {
  title: 'Tax Structure',
  commands: bar('Save', 'New', 'Search'),
  sections: [
    section(
      '',
      3,
      list('Sales / Purchase', 'Tax Head', 'Tax Class'),
      text('Tax Rate', 'Alias', 'Account Name'),
      list('Tax Account', 'Form Name'),
      text('Fixed Disc %', 'Check Edit'),
    ),
    section('Tax Class (Local Sales)', 3, list('Class Name', 'VAT Class', 'VAT Account'), flag('Set As Default')),
  ],
  tables: () => {
    const { columns, rows } = months('Sales', 'Tax');
    return [{ caption: 'Months', columns: [{ field: 'Select', kind: 'flag', editable: true }, ...columns], rows }];
  },
};

const services = ['Wiring Check', 'Fan Repair', 'Light Fitting'];
const days = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday'];

/** The masters, by their addresses. */
export const masterOutlines = {
  targetMaster: {
    title: 'Target Master',
    commands: record,
    sections: [
      section(
        '',
        2,
        list('Locations', 'Target For'),
        date('Applicable From', 'Applicable Up To'),
        text('Target Qty', 'Target Amount', 'No Of Bills', 'No Of Items'),
        list('Sales Person', 'Sales Person Group', 'Product Group', 'Product Category', 'Product Brand', 'Products'),
        flag('Target On Saleperson Group'),
      ),
    ],
  },
  budgetmaster: {
    title: 'Budget',
    commands: full,
    sections: [
      section(
        '',
        2,
        list('Locations'),
        text('Budget Name'),
        list('Budget Type'),
        text('Name', 'Yearly Qty', 'Yearly Amount'),
        list('Limit Action'),
      ),
    ],
    tables: () => [{ caption: 'Months', ...months('Qty', 'Amount', 'Used') }],
  },
  assetmaster: {
    title: 'Asset Master',
    commands: [...full, ...bar('Allocation', 'Expenses Tracking')],
    sections: [
      section(
        '',
        2,
        text('Asset Name', 'Asset Code', 'Serial No'),
        list('Asset Group', 'Category', 'Mfr Name'),
        text('Vendor Name'),
        date(
          'Purchase Date',
          'Install.Date',
          'Disposable Date',
          'Wm.Expiry Date',
          'Ins Expiry Date',
          'AMC Expiry Date',
        ),
        text('Cost Rate', 'Insurence Provider'),
        flag('Under Warrenty', 'Insurence Required', 'Under AMC'),
        area('Remarks'),
      ),
    ],
  },
  scheme: {
    title: 'Scheme Master',
    commands: record,
    sections: [
      section(
        '',
        2,
        text('Scheme Name', 'Alias'),
        list('Scheme Type', 'Type', 'Prod Groups', 'Category', 'Brands'),
        text('Discounts', 'Discount %', 'Max Redeem'),
        list('Location'),
        text('Coupen Code'),
        area('Remarks'),
      ),
      section(
        'Validation',
        2,
        date('From Date', 'To Date'),
        time('From Time', 'To Time'),
        list('Week days'),
        flag('Is Inactive', 'Is Exclusive'),
      ),
    ],
  },
  coupon: {
    title: 'Coupon Details',
    commands: bar('Save'),
    sections: [section('', 2, list('Scheme'), text('Coupen Code', 'Redeemed'), button('Generate Code'))],
  },
  gift: {
    title: 'Gift Master',
    commands: record,
    guarded: true,
    sections: [
      section(
        '',
        2,
        text('Gift Name', 'A/C Name'),
        flag('Is Complementary', 'Manual No', 'Is Value Card'),
        choice('Validity', 'By Period', 'By Months'),
        date('From', 'Upto'),
        text('Valid Month', 'Gift Value', 'Disc %', 'Prefix', 'Length'),
      ),
    ],
  },
  giftvoucher: {
    title: 'Gift Voucher',
    commands: record,
    guarded: true,
    sections: [
      section('', 2, text('Gift Name'), date('Issue Date'), text('Ref No'), choice('Issue Type', 'Single', 'Bulk')),
      section(
        'Master Details',
        2,
        text('A/C Name'),
        choice('Validity', 'By Period', 'By Months'),
        flag('Manual Voucher No', 'Is value Card'),
        date('From', 'To'),
        text('Months', 'Gift Value', 'Disc%', 'Value Is Editable', 'Prefix', 'Length'),
        flag('Is Complementary'),
      ),
      section('Bulk Voucher Creation', 3, text('Voucher From', 'Voucher To'), button('Generate')),
    ],
  },
  CardMaster: {
    title: 'Card Master',
    commands: record,
    sections: [
      section('', 2, cardList('Card Name'), text('ON Sale Value')),
      section(
        'Point Accoumulation Details',
        2,
        text('Points Awarded', 'Cost Of One Point', "Extra Point On B'Day/A'Day"),
        cardList('Cal.Extra Point On'),
      ),
      section(
        'Points Redemption Details',
        2,
        text('Min.Points To Reedem', 'Disc Value Of 1 point'),
        choice('Discount Type', 'None', 'Rate', 'Amount'),
      ),
      section('Discount On Rate', 2, text('Cash Discount Rate', 'Card Discount Rate')),
      section('Discount On Amount', 2, text('Cash Discount Amount', 'Card Discount Amount')),
      section('Mode Of Generation', 2, choice('Mode Of Generation', 'Auto', 'Manual'), text('No Of Cards')),
      section(
        'Auto Generation',
        2,
        text('Prefix', 'Suffix', 'Starting From', 'Length'),
        button('Generate'),
        area('Remarks'),
      ),
    ],
    tables: () => [{ caption: 'Cards', ...months('Issued', 'Points', 'Redeemed') }],
  },
  CardIssue: {
    title: 'Card Issue',
    commands: record,
    sections: [
      section('', 3, cardList('Card Name'), text('Card No'), button('select card')),
      section(
        'Account Details',
        3,
        text('Customer', 'Address', 'Address 2'),
        cardList('Area'),
        text('Mobile', 'Email', 'Date Of Birth'),
        date('Anniversery'),
        cardList('City', 'Pin'),
        button('Save'),
        text('Cash Disc %', 'Card Disc %', 'Cash Disc.Amount', 'Card Disc.Amount', 'Issue Date', 'Expiry Date'),
        flag('Is Inactive'),
        area('Remarks'),
      ),
    ],
  },
  taxStructure,
  excise: { ...taxStructure, title: 'Excise Master' },
  language: {
    title: 'Language Convertion',
    commands: record,
    sections: [
      section(
        '',
        2,
        list('Language'),
        choice('Conversion Option', 'Translate', 'Translitrate'),
        text('Name', 'Conversion'),
        button('option', 'append', 'convert all words', 'Proceed'),
        area('Remarks'),
      ),
    ],
  },
  appointment: {
    title: 'Appointments',
    steps: true,
    commands: bar('Cancel', 'Book Now'),
    sections: [
      section('Service', 1, choice('Service', ...services)),
      section('Staff Details', 1, flag(...services)),
      section('Appointment Date & Time', 7, ...days.map((day) => choice(day, '11pm', '12pm'))),
      section('Summary', 2, shown('User Name', 'Product Name', 'Date & Time', 'Place', 'Amount', 'Qty', 'Total')),
    ],
  },
} satisfies Record<string, Outline>;
