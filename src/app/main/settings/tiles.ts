import { addressOf } from '../../core/constants/addresses.ts';
import { idOf, type Screen } from '../../core/constants/screens.ts';
import { type SetupMode, SetupModes } from '../../core/constants/vocabulary.ts';
import { RptDTO } from '../../core/records/report.ts';
import type { Dialogs } from '../../kit/dialog/dialogs.ts';
import { dialogKind } from '../../kit/dialog/dialog.ts';
import { outlineDialog } from '../../shared/outlines/dialog.ts';
import { settingsGrid } from '../../shared/settings/dialogs.ts';
import { type SettingScreen, screens, type SettingScreenName } from './screens.ts';

export interface Tile {
  caption: string;
  /** A tile without one stands greyed: nothing is behind it. */
  open?: (dialogs: Dialogs) => unknown;
  /** Some screens are pages of another area. */
  address?: string;
}

export interface Section {
  heading: string;
  tiles: readonly Tile[];
}

const screen = (caption: string, name: SettingScreenName): Tile => {
  const { title, size = ['60vw'], load }: SettingScreen = screens[name];
  const kind = dialogKind({ title, size, load });
  return { caption, open: (dialogs) => dialogs.open(kind, undefined) };
};

const outlined = (caption: string, name: string): Tile => ({
  caption,
  open: (dialogs) => dialogs.open(outlineDialog, name),
});

/** A group of settings, and the screen to which it belongs if it belongs to one. */
const settings = (caption: string, RegisterType: SetupMode, ScreenTitle: string, owner?: Screen): Tile => ({
  caption,
  open: (dialogs) =>
    dialogs.open(settingsGrid, {
      ...RptDTO(),
      RegisterType,
      ScreenTitle,
      VoucherTypeIDs: owner ? String(idOf(owner)) : '',
    }),
});

const { GlobalCompanySettings, AccountMasterSetup, ProductMasterSetup } = SetupModes;

/** The hub: what can be set up, in the order in which it stands there. */
export const sections: readonly Section[] = [
  {
    heading: 'Settings',
    tiles: [
      settings('Book Settings', GlobalCompanySettings, 'Book Settings'),
      screen('Voucher Types', 'voucherTypes'),
      settings('Account Master Setup', AccountMasterSetup, 'Account Master Setup', 'Customer'),
      { caption: 'Account Master Custom Fields' },
      settings('Product Master Setup', ProductMasterSetup, 'Product Master Setup', 'ProductMaster'),
      { caption: 'Product Master Custom Fields' },
      { caption: 'Number Encryption' },
      screen('Session Timing', 'businessHours'),
      screen('Company Setup', 'companySetup'),
      { caption: 'Matrix Definition', address: addressOf('ProductMatrixMaster') },
      { caption: 'Price List Custom Fields' },
      screen('GST Setup', 'gstSetup'),
    ],
  },
  {
    heading: 'Infrastructure',
    tiles: [
      screen('Companies', 'companies'),
      screen('Locations', 'locations'),
      screen('Divisions', 'divisions'),
      screen('Warehouses', 'warehouses'),
    ],
  },
  {
    heading: 'User Management',
    tiles: [
      screen('Users', 'users'),
      screen('Role & Hierarchy', 'roles'),
      screen('Role Permission', 'rolePermission'),
      screen('Special Permission', 'specialPermission'),
    ],
  },
  {
    heading: 'SMS & E-Mail',
    tiles: [
      screen('SMS Gateway Setup', 'smsGateway'),
      screen('SMS template Design', 'messageTemplates'),
      { caption: 'Reminder Template' },
      outlined('Email Template Design', 'emailTemplate'),
    ],
  },
  {
    heading: 'Barcode Setup',
    tiles: [screen('Barcode Master', 'barcodeLayouts'), screen('Barcode Generator', 'barcodeSeries')],
  },
  { heading: '', tiles: [{ caption: 'Export Accounting Data' }, { caption: 'Accounting Export Setup' }] },
  { heading: 'Job Card Settings', tiles: [{ caption: 'Job Card Setup' }, { caption: 'Job Card Custom Fields' }] },
];
