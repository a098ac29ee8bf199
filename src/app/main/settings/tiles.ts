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
  icon: string;
  /** A tile without one stands greyed: nothing is behind it. */
  open?: (dialogs: Dialogs) => unknown;
  /** Some screens are pages of another area. */
  address?: string;
}

export interface Section {
  heading: string;
  /** Its screens are only laid out, or not even that. */
  later?: true;
  tiles: readonly Tile[];
}

const screen = (caption: string, icon: string, name: SettingScreenName): Tile => {
  const { title, size = ['60vw'], load }: SettingScreen = screens[name];
  const kind = dialogKind({ title, size, load });
  return { caption, icon, open: (dialogs) => dialogs.open(kind, undefined) };
};

const outlined = (caption: string, icon: string, name: string): Tile => ({
  caption,
  icon,
  open: (dialogs) => dialogs.open(outlineDialog, name),
});

/** A group of settings, and the screen to which it belongs if it belongs to one. */
const settings = (caption: string, icon: string, RegisterType: SetupMode, owner?: Screen): Tile => ({
  caption,
  icon,
  open: (dialogs) =>
    dialogs.open(settingsGrid, {
      ...RptDTO(),
      RegisterType,
      ScreenTitle: caption,
      VoucherTypeIDs: owner ? String(idOf(owner)) : '',
    }),
});

const { GlobalCompanySettings, AccountMasterSetup, ProductMasterSetup } = SetupModes;

/** The hub: what can be set up, in the order in which it stands there. */
export const sections: readonly Section[] = [
  {
    heading: 'Settings',
    tiles: [
      settings('Book Settings', 'menu_book', GlobalCompanySettings),
      screen('Voucher Types', 'receipt_long', 'voucherTypes'),
      settings('Account Master Setup', 'manage_accounts', AccountMasterSetup, 'Customer'),
      settings('Product Master Setup', 'inventory', ProductMasterSetup, 'ProductMaster'),
      screen('Session Timing', 'schedule', 'businessHours'),
      screen('Company Setup', 'business', 'companySetup'),
      { caption: 'Matrix Definition', icon: 'grid_on', address: addressOf('ProductMatrixMaster') },
      screen('GST Setup', 'percent', 'gstSetup'),
    ],
  },
  {
    heading: 'Infrastructure',
    tiles: [
      screen('Companies', 'apartment', 'companies'),
      screen('Locations', 'place', 'locations'),
      screen('Divisions', 'account_tree', 'divisions'),
      screen('Warehouses', 'warehouse', 'warehouses'),
    ],
  },
  {
    heading: 'User Management',
    tiles: [
      screen('Users', 'group', 'users'),
      screen('Role & Hierarchy', 'schema', 'roles'),
      screen('Role Permission', 'verified_user', 'rolePermission'),
      screen('Special Permission', 'vpn_key', 'specialPermission'),
    ],
  },
  {
    heading: 'SMS & E-Mail',
    tiles: [
      screen('SMS Gateway Setup', 'cell_tower', 'smsGateway'),
      screen('SMS template Design', 'sms', 'messageTemplates'),
    ],
  },
  {
    heading: 'Barcode Setup',
    tiles: [
      screen('Barcode Master', 'view_week', 'barcodeLayouts'),
      screen('Barcode Generator', 'pin', 'barcodeSeries'),
    ],
  },
  {
    heading: 'Not in use yet',
    later: true,
    tiles: [
      { caption: 'Account Master Custom Fields', icon: 'contact_page' },
      { caption: 'Product Master Custom Fields', icon: 'dynamic_form' },
      { caption: 'Number Encryption', icon: 'enhanced_encryption' },
      { caption: 'Price List Custom Fields', icon: 'price_change' },
      { caption: 'Reminder Template', icon: 'notifications' },
      outlined('Email Template Design', 'mail', 'emailTemplate'),
      { caption: 'Export Accounting Data', icon: 'import_export' },
      { caption: 'Accounting Export Setup', icon: 'settings_applications' },
      { caption: 'Job Card Setup', icon: 'build' },
      { caption: 'Job Card Custom Fields', icon: 'fact_check' },
    ],
  },
];
