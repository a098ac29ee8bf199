import type { RptDTO } from '../../core/records/report.ts';
import { type Data, isOn } from '../../kit/data.ts';
import { isScreen } from '../../shared/report/kinds.ts';

/** What a register type changes in the layout record, for screens whose buttons and fields depend on it. */
type Reaction = Data & { status?: string };

const gstSections: Record<string, string[]> = {
  'GSTR-1': [
    'GST Summary',
    'HSN Code Summary',
    'B2B Invoices (4A,4B,4C,6B,6C)',
    'B2B Invoices Summary',
    'B2C (Large) Invoices (5A,5B)',
    'B2C (Small) Invoices (7)',
    'Credit/Debit Notes (9B) (Registered)',
    'Credit/Debit Notes (9B) (Un-Registered)',
    'Export Invoices (6A)',
    'NIL Rated Invoices (8A,8B,8C,8D)',
  ],
  'GSTR-2': [
    'GST Summary',
    'HSN Code Summary',
    'B2B Invoices (3,4A)',
    'B2B Invoices (Unregistered) (4B)',
    'Credit/Debit Notes (6C)',
  ],
};

const gstReports = (type: string): Reaction => {
  const sections = gstSections[type];
  return {
    LayoutEfilingVisible: false,
    LayoutStatusVisible: !!sections,
    status: sections ? 'GST Summary' : '',
    ...(sections && { StatusCombo: sections }),
    // The portal makes the other return by itself.
    LayoutResendVisible: type === 'GSTR-1',
    CmdResendText: 'Generate JSON',
  };
};

const unused = (synced: boolean): Reaction => ({ CmdEditText: 'Delete', LayoutEditVisible: !synced });

const products = (type: string, synced: boolean): Reaction => ({
  LayoutProductWiseVisible: false,
  LayoutAccountNameVisible: false,
  LayoutEfilingVisible: false,
  LayoutStatusVisible: false,
  LayoutEditVisible: false,
  CmdEditText: 'Edit',
  ...({
    'Complete List': {
      LayoutProductWiseVisible: true,
      ChkProductwiseText: 'Exclude No Transaction Products',
      CmdEfilingText: 'Bulk Update',
    },
    'Rate List': {
      LayoutProductWiseVisible: true,
      ChkProductwiseText: 'Exclude NIL Stock',
      LayoutStatusVisible: true,
      CmdEfilingText: 'Bulk Update',
    },
    'Margin Setup': { LayoutAccountNameVisible: true },
    'Unused Products': unused(synced),
  }[type] as Reaction | undefined),
});

const accounts = (type: string, synced: boolean): Reaction => ({
  LayoutEfilingVisible: false,
  LayoutResendVisible: false,
  LayoutProductWiseVisible: false,
  CmdEditText: 'Edit',
  ...(['Complete List', 'Duplicate Mobile', 'Credit Days/Limit', ''].includes(type) && { LayoutEfilingVisible: true }),
  ...(type === 'Address Book' && { LayoutEditVisible: false }),
  ...(type === 'GST Details' && {
    LayoutResendVisible: true,
    LayoutProductWiseVisible: true,
    ChkProductwiseText: 'Without GST Number Only',
  }),
  ...(type === 'Unused Accounts' && unused(synced)),
});

/** Some exceptions begin at a limit. */
const limited = (type: string): Reaction => ({
  LayoutSearchValueVisible: / (More|Less) Than$/.test(type),
  LayoutSearchValueText: type.endsWith('Less Than') ? 'Less Than %' : 'More Than %',
});

/**
 * Whether a register tells what came into the till and the banks. What was given back for returns left them again, so that such a
 * register begins with returns among its rows.
 */
export const countsMoney = ({ RegisterType }: RptDTO): boolean => /(Payment|Tender) Summary/.test(RegisterType ?? '');

/** Fits fields and buttons to the chosen register type. */
export function react(screen: number, DTO: RptDTO, RDTO: Data): void {
  const { RegisterType } = DTO;
  const synced = isOn(DTO.SyncEnabled);
  const { status, ...changes }: Reaction = isScreen(screen, 'GSTReports')
    ? gstReports(RegisterType)
    : isScreen(screen, 'ProductList')
      ? products(RegisterType, synced)
      : isScreen(screen, 'AccountList')
        ? accounts(RegisterType, synced)
        : isScreen(screen, 'ExceptionsReport')
          ? limited(RegisterType)
          : {};
  Object.assign(RDTO, changes);
  if (status !== undefined) DTO.Status_Sort = status;
}
