import type { Data } from '../../kit/data.ts';
import { sumOfCharges } from '../../core/session/values.ts';
import { roundTo } from '../../kit/numbers.ts';
import { amount, area, bar, button, date, flag, list, listing, type Outline, section, text } from './outline.ts';

const sample = (SNo: number, ProductName: string, Qty: number, Unit: string, Rate: number): Data => ({
  SNo,
  ProductName,
  Qty,
  Unit,
  Rate,
  Amount: Qty * Rate,
});
const goods = [sample(1, 'Ceiling Fan', 2, 'PCS', 1450), sample(2, 'Wire 1.5 Sq', 1, 'COIL', 980)];

const steps = bar('Next', 'Previous').map((command) => ({ ...command, last: true }));
const suggested = listing('First', 'Second');

/** Around vouchers, by their addresses. */
export const voucherOutlines = {
  load_receipt: {
    title: 'Load Receipt',
    commands: [...bar('Save', 'New', 'Other Details', 'Payment Details'), ...steps],
    sections: [
      section(
        '',
        3,
        list(...Array.from({ length: 9 }, () => 'Company')).map((box) => ({ ...box, path: 'Company' })),
      ),
      section(
        '',
        3,
        text('Remarks'),
        amount('Print Count').map((box) => ({ ...box, locked: () => true })),
        amount('Voucher Amount').map((box) => ({ ...box, path: 'Amount' })),
      ),
    ],
    tables: (record) => {
      const rows: Data[] = [
        { AddLess: '+', OtherCharges: 'Freight' },
        { AddLess: '+', OtherCharges: 'Loading' },
        { AddLess: '-', OtherCharges: 'Advance Paid' },
      ].map((row) => ({ ...row, Amount: 0 }));
      const changed = () => (record.Amount = roundTo(sumOfCharges(rows), 2));
      return [
        {
          caption: 'Other Charges',
          rows,
          columns: [
            { field: 'AddLess', caption: '+ / -', width: 60 },
            { field: 'OtherCharges' },
            { field: 'Amount', kind: 'amount', width: 130, editable: true, changed },
          ],
        },
      ];
    },
  },
  voucher_design: {
    title: 'Welcome Zorvik',
    commands: [
      ...bar('Hold Voucher', 'New'),
      { caption: 'Other Details', key: 'F8' },
      ...bar('Payment Details'),
      {
        caption: 'Option',
        menu: [
          { caption: 'Status Reports', menu: bar('Voucher Status [Alt+V]', 'Despatch Status') },
          { caption: 'History', menu: bar('Account History', 'Product History') },
          { caption: 'Summaries', menu: bar('Tax Summary [Alt+T]', 'Product Summary', 'Product Group Summary') },
          { caption: 'Add/Updates', menu: bar('Update GST No', 'Updates HSN Code/GST Class') },
          {
            caption: 'Imports/Exports',
            menu: bar('Import From Other Voucher [Ctrl+F7]', 'Export Product To Excel'),
          },
          {
            caption: 'References/Reports',
            menu: bar(
              ...['Ledger Entries [Alt+L]', 'User Action Log', 'References', 'Price Comparision By Price List'],
              ...['Bills_Outstanding', 'Despatch Report', 'User Action Log', 'Delivary Report'],
            ),
          },
          ...bar('Task', 'Account Details', 'Configuration'),
        ],
      },
      {
        caption: 'Previous',
        last: true,
        menu: bar('Previous Voucher Page [Pg Up]', 'Account Previous Voucher [Ctrl+Pg Up]'),
      },
      { caption: 'Next', last: true, menu: bar('Next Voucher [Pg Dn]', 'Accounts Next Voucher [Ctrl+Pg Dn]') },
    ],
    sections: [
      section('', 5, text('Company', 'Job Card Ref', 'Invoice Number'), date('Date'), text('Bill Type')),
      section(
        '',
        5,
        text('Coupon Code', 'From Warehouse', 'To warehouse', 'Brand', 'Stock Account', 'LR Nos', 'Batch Category'),
        text('Inch/MM', 'Min.Height', 'Min.Width'),
      ),
      section(
        '',
        5,
        text('S.H.Edu Cess', 'Addnl Duty', 'Taxable Amt', 'Total Taxes', 'service Taxes'),
        amount('Total value', 'Round Off', 'Remarks', 'Print Count', 'Total'),
      ),
    ],
    tables: () => [
      {
        caption: 'Items',
        rows: goods,
        columns: [
          { field: 'SNo', caption: 'SNO', width: 60 },
          { field: 'ProductName' },
          { field: 'Qty', caption: 'QTY', kind: 'number' },
          { field: 'Unit', caption: 'UNIT_PER' },
          { field: 'Rate', caption: 'RATE_UNIT', kind: 'amount' },
          { field: 'Amount', caption: 'AMOUNT', kind: 'amount' },
        ],
      },
      {
        caption: 'Expenses',
        rows: [
          { IsDeleted: false, Account: 'Freight', Amount: 120 },
          { IsDeleted: false, Account: 'Loading', Amount: 80 },
        ],
        columns: [
          { field: 'IsDeleted', caption: 'A...', kind: 'flag', width: 60 },
          { field: 'Account', caption: 'Expences A/C' },
          { field: 'Amount', kind: 'amount' },
        ],
      },
    ],
  },
  bulk_update: {
    title: 'Bulk Update',
    commands: bar('Save'),
    sections: [section('', 1, suggested('Change All', 'New Value'))],
  },
  cash_account: {
    title: 'Cash Account',
    commands: bar('Show All Details', 'Save'),
    sections: [
      section(
        '',
        3,
        list('Account Name'),
        text('Alias', 'Print Name'),
        area('Address'),
        text('Door NO'),
        list('Street'),
        text('Address 1', 'Address 2'),
        list('Area', 'City', 'Postal Code', 'State'),
        text('Contact', 'EMail ID', 'Phone', 'Mobile'),
        list('Transport'),
        text('PAN'),
        list('Sales Person', 'GST'),
        text('GST Reg.Type'),
        list('Zone'),
      ),
    ],
  },
  MOPJewel: {
    title: 'MOP Jewel',
    commands: bar(
      ...['Receipt', 'Payment', 'Gold Rec', 'Gold Pay', 'Silver Rec', 'Silver Pay', 'Gold Rt.Cut', 'Silver Rt.Cut'],
      'Save',
    ),
    sections: ['Amount', 'Gold', 'Silver'].map((caption) =>
      section(caption, 4, text('Old', 'Due', 'Adjusted', 'Balance')),
    ),
    tables: () => [
      {
        caption: 'Metals',
        columns: ['position', 'name', 'weight', 'symbol'].map((field) => ({ field })),
        rows: [
          { position: 1, name: 'Gold', weight: 0, symbol: 'Au' },
          { position: 2, name: 'Silver', weight: 0, symbol: 'Ag' },
        ],
      },
    ],
  },
  MOPRatecut: {
    title: 'Receipt/Payment',
    commands: bar('Save', 'New'),
    sections: [section('', 2, list('Mode Of Entry'), text('Gross Weight', 'Touch', 'Net Weight', 'Rate', 'Amount'))],
  },
  MOPReceipt: {
    title: 'MOP Jewel Receipt',
    commands: bar('Save', 'New'),
    sections: [section('', 2, list('Mode Of Entry'), text('Amount', 'Account Name', 'Remarks'))],
  },
  pointaddless: {
    title: 'Point Add/Less',
    commands: bar('Save', 'New'),
    sections: [
      section('', 2, list('Card Name'), text('Point Cast')),
      section(
        'Account Details',
        2,
        text('Card Number', 'Account Name', 'Mobile', 'Email Address'),
        date('Birth Date', 'Anniversary'),
        text('Current Points', 'Add Less Points'),
        area('Remarks'),
      ),
    ],
  },
} satisfies Record<string, Outline>;

/** In the settings, by their addresses. */
export const settingOutlines = {
  emailTemplate: {
    title: 'Email Design',
    commands: bar('Save'),
    sections: [
      section(
        '',
        2,
        text('Template Name'),
        flag('Is Default'),
        list('Screen Name', 'Action', 'Fields to be Inserted'),
        button('insert'),
        text('Subject'),
      ),
      section('Send To', 5, flag('Admin', 'Sales Person', 'Account', 'Users', 'Supervisor')),
    ],
  },
  adjustments: {
    title: 'Company Setup',
    commands: bar('Clear All', 'Auto Adjust', 'All', 'None', 'Purchase vs Sales', 'Proceed', 'Cancel'),
    sections: [
      section(
        '',
        2,
        text('Voucher Amt', 'UnAdjustment Amt'),
        suggested('Entries'),
        text('Adjustment Amt'),
        button('Sales Value', 'Stock Value'),
        text('New Ref.Name', 'Due Days', 'find'),
      ),
    ],
  },
  sessionEnd: {
    title: 'Session End',
    commands: bar('Save', 'Edit'),
    sections: [
      section('', 2, text('System Name', 'Session Date')),
      section(
        '',
        4,
        amount('(-)Card Sales', '(-)Credit Sales', '(+)Opening Cash', '(+)Other Receipts', '(+)Other Expenses'),
        amount(
          'total Sales',
          '(-) Other Expenses',
          '(-) Other Entries',
          'Cash in Hand',
          'Excess / Shortage',
          'Remarks',
        ),
      ),
    ],
    tables: () => [
      {
        caption: 'Denominations',
        rows: [{ SNo: 1 }],
        columns: ['Denomination', 'Qty', 'Amount'].map((field) => ({ field, kind: 'number', editable: true })),
      },
    ],
  },
  holidaySetup: {
    title: 'Holiday Setup',
    commands: bar('Save', 'New'),
    sections: [section('', 2, date('From Date', 'To Date'), text('Holiday Name'), list('Location'))],
  },
  terminalMaster: { title: 'Terminal', sections: [] },
  workstation: {
    title: 'WorkStation',
    sections: [
      section(
        '',
        2,
        suggested('Terminal Name'),
        flag('Is Inactive'),
        text('Location Name', 'WorkStation Name', 'Print Name', 'Computer Name', 'Laser Printer Name'),
        text('DotMatrix Printer Name', 'Report Printer Name'),
      ),
      section(
        'Pole Display Configuration',
        2,
        text('Port Name', 'Baud Rate', 'Parity Value', 'Data Bits', 'Stop Bits Value'),
        area('Remarks'),
      ),
    ],
  },
} satisfies Record<string, Outline>;
