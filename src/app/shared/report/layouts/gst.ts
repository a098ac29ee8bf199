import { all, any, company, flag, not, off, on, status, title, type } from '../conditions.ts';
import { type Layout, where } from '../layout.ts';

const taxes = ['IGST', 'CGST', 'SGST', where(company('EnableTax3'), 'Cess')] as const;
const taxSums = ['TaxableAmount', 'IGST', 'CGST', 'SGST', 'Cess'] as const;
/** The taxes of a voucher or a line, as the details behind a return show them. */
const taxDetails = [
  'TaxableAmount+',
  'SGST+',
  'CGST+',
  'IGST+',
  where(company('EnableTax3'), 'Cess+'),
  'TaxAmount+',
  'Amount+',
] as const;

const registered = status('B2B Invoices (4A,4B,4C,6B,6C)', 'B2B Invoices (3,4A)');
const large = status('B2C (Large) Invoices (5A,5B)');
const small = status('B2C (Small) Invoices (7)');

/** GST returns. */
export const gst: readonly Layout[] = [
  {
    id: 'GST mismatches',
    when: all(flag('ShowGSTReport'), type('Mismatch / Exceptions'), off('ReportType')),
    noFilterRow: true,
    columns: ['Description', 'VoucherCount'],
  },
  {
    id: 'GST summary',
    when: all(flag('ShowGSTReport'), status('GST Summary'), type('GSTR-1', 'GSTR-2'), off('ReportType')),
    columns: ['Description', 'VoucherCount', 'TaxableAmount', ...taxes, 'TaxAmount', 'InvoiceValue'],
    totals: [...taxSums, 'TaxAmount', 'InvoiceValue'],
  },
  {
    id: 'GST nil rated',
    when: all(flag('ShowGSTReport'), status('NIL Rated Invoices (8A,8B,8C,8D)'), type('GSTR-1', 'GSTR-2')),
    columns: ['Section@0', 'Description', 'Amount'],
    totals: ['Amount'],
  },
  {
    id: 'GST by HSN code or party',
    when: all(flag('ShowGSTReport'), status('HSN Code Summary', 'B2B Invoices Summary'), not(title('HSN Details'))),
    columns: [
      where(status('B2B Invoices Summary'), 'GSTNo'),
      where(status('HSN Code Summary'), 'HSNCode', 'Description', 'UnitName', 'GSTRate'),
      where(status('B2B Invoices Summary'), 'AccountName'),
      where(status('HSN Code Summary'), 'Qty', 'NetAmount'),
      'TaxableAmount',
      ...taxes,
    ],
    totals: taxSums,
  },
  {
    id: 'GST invoices',
    when: all(flag('ShowGSTReport'), any(registered, large, small)),
    columns: [
      where(registered, 'GSTNo'),
      where(not(small), 'InvoiceNo'),
      where(small, 'EcommerceType'),
      where(not(small), 'VouDate'),
      where(status('B2B Invoices (4A,4B,4C,6B,6C)'), 'AccountName'),
      where(not(small), 'InvoiceValue'),
      'PlaceOfSupply',
      where(registered, 'ReverseCharge', 'InvoiceType'),
      'Rate',
      where(large, 'EcommerceGSTNo'),
      'TaxableAmount',
      ...taxes,
    ],
    totals: taxSums,
  },
  {
    id: 'GST debit and credit notes',
    when: all(
      flag('ShowGSTReport'),
      status(
        'Credit/Debit Notes (6C)',
        'Credit/Debit Notes (Unregistered) (6C)',
        'Credit/Debit Notes (9B) (Registered)',
        'Credit/Debit Notes (9B) (Un-Registered)',
      ),
    ),
    columns: [
      'GSTNo',
      'InvoiceNo',
      'InvoiceDate',
      'DocNo',
      'VouDate',
      'NoteType',
      'Reason',
      'PlaceOfSupply',
      'Amount',
      'Rate',
      'TaxableAmount',
      where(company('EnableTax3'), 'Cess'),
      'PreGST',
      'IGST',
      'CGST',
      'SGST',
    ],
    totals: ['Amount', ...taxSums],
    customTotals: { Amount: 'CountedValue' },
  },
  {
    id: 'GST exports',
    when: all(flag('ShowGSTReport'), type('GSTR-1'), status('Export Invoices (6A)')),
    columns: [
      'ExportType',
      'DocNo',
      'VouDate',
      'InvoiceValue',
      'PortCode',
      'ShippingBillNo',
      'ShippingBillDate',
      'Rate',
      'TaxableAmount',
    ],
    totals: ['InvoiceValue', 'TaxableAmount'],
    customTotals: { InvoiceValue: 'CountedValue' },
  },
  {
    id: 'GST purchases from unregistered',
    when: all(flag('ShowGSTReport'), type('GSTR-2'), status('B2B Invoices (Unregistered) (4B)')),
    columns: [
      'AccountName',
      'DocNo',
      'VouDate',
      'Amount',
      'PlaceOfSupply',
      'SupplyType',
      'ReverseCharge',
      'Rate',
      'TaxableAmount',
      ...taxes,
    ],
    totals: ['Amount', ...taxSums],
    customTotals: { Amount: 'CountedValue' },
  },
  {
    id: 'GST form 3B',
    when: all(flag('ShowGSTForms3B'), off('RegisterType'), off('ReportType')),
    columns: [
      'Section@2',
      'Description',
      'TaxableAmount+',
      'IGST+',
      'CGST+',
      'SGST+',
      where(company('EnableTax3'), 'Cess+'),
    ],
    customTotals: {
      TaxableAmount: 'TaxableAmountOrg',
      IGST: 'IntegratedTaxOrg',
      CGST: 'CentralTaxOrg',
      SGST: 'StateTaxOrg',
      Cess: 'CessOrg',
    },
    totalTexts: { Description: 'Outward less inward supplies' },
  },
  {
    id: 'GST vouchers',
    when: all(
      any(all(flag('ShowGSTForms3B'), off('RegisterType')), flag('ShowGSTReport')),
      on('ReportType'),
      not(title('HSN Details')),
    ),
    columns: ['SNo', 'VouDate', 'AccountName', 'GSTNo', 'VoucherType', 'DocNo', ...taxDetails],
  },
  {
    id: 'GST product lines',
    when: all(flag('ShowGSTReport'), on('ReportType'), title('HSN Details')),
    columns: ['SNo', 'VouDate', 'ProductName', 'AccountName', 'VoucherType', 'DocNo', ...taxDetails, 'GSTRate'],
  },
];
