import type { Type } from '@angular/core';
import { SetupModes } from '../../core/constants/vocabulary.ts';
import type { Data } from '../../kit/data.ts';

/** A settings screen: a dialog of the hub, a page with an address, or both. */
export interface SettingScreen {
  title: string;
  load: () => Promise<Type<unknown>>;
  /** How wide its dialog is; one that is high too holds a long list. */
  size?: readonly [width: string, height?: string];
  /** Its address below "/settings/", and what the route carries. */
  path?: string;
  data?: Data;
}

export const screens = {
  companies: {
    title: 'Company Master',
    load: () => import('./company/company-master.ts').then((m) => m.CompanyMasterComponent),
    size: ['90vw'],
    path: 'companies',
    data: { title: 'companies' },
  },
  locations: {
    title: 'Location Master',
    load: () => import('./company/location-master.ts').then((m) => m.LocationMasterComponent),
    size: ['50vw'],
    path: 'locations',
  },
  divisions: {
    title: 'Division Master',
    load: () => import('./company/division-master.ts').then((m) => m.DivisionMasterComponent),
    size: ['50vw'],
  },
  warehouses: {
    title: 'Warehouse Master',
    load: () => import('./company/warehouse-master.ts').then((m) => m.WarehouseMasterComponent),
    size: ['60vw'],
    path: 'warehouse',
    data: { title: 'WareHouse' },
  },
  businessHours: {
    title: 'Session Timing',
    load: () => import('./company/business-hours.ts').then((m) => m.SessionTimingsComponent),
    size: ['80vw'],
    path: 'sessionTiming',
  },
  companySetup: {
    title: 'Company Setup',
    load: () => import('./company/company-setup.ts').then((m) => m.CompanySetupComponent),
    size: ['60vw'],
  },
  gstSetup: {
    title: 'GST Setup',
    load: () => import('./company/gst-setup.ts').then((m) => m.GSTSetupComponent),
    size: ['60vw'],
    path: 'gstSetup',
  },
  users: {
    title: 'User Master',
    load: () => import('./people/user-master.ts').then((m) => m.UserMasterComponent),
    size: ['60vw'],
    path: 'users',
    data: { title: 'Users' },
  },
  roles: {
    title: 'Role Master',
    load: () => import('./people/role-master.ts').then((m) => m.RoleMasterComponent),
    size: ['50vw'],
    path: 'roles',
    data: { title: 'roles' },
  },
  rolePermission: {
    title: 'Role Permission',
    load: () => import('./people/role-permission.ts').then((m) => m.RolePermissionComponent),
    size: ['100vw', '96vh'],
    path: 'rolesPermission',
  },
  specialPermission: {
    title: 'Special Permission',
    load: () => import('./people/role-special-permission.ts').then((m) => m.RoleSpecialPermissionComponent),
    size: ['90vw', '94vh'],
    path: 'rolesspecialPermisson',
    data: { title: 'Role Special Permission' },
  },
  smsGateway: {
    title: 'SMS GATEWAY SETUP',
    load: () => import('./messages/sms-gateway.ts').then((m) => m.SMSSetupComponent),
    size: ['50vw'],
  },
  messageTemplates: {
    title: 'SMS Screen Design',
    load: () => import('./messages/message-templates.ts').then((m) => m.SMSTemplateComponent),
    size: ['50vw'],
  },
  barcodeLayouts: {
    title: 'Barcode Master',
    load: () => import('./barcodes/barcode-master.ts').then((m) => m.BarcodeMasterComponent),
    size: ['60vw'],
    path: 'barcodeMaster',
  },
  barcodeSeries: {
    title: 'Barcode Generator',
    load: () => import('./barcodes/barcode-generator.ts').then((m) => m.BarcodeGeneratorComponent),
    size: ['60vw'],
  },
  voucherTypes: {
    title: 'Voucher Type Setup',
    load: () => import('../../shared/settings/voucher-types.ts').then((m) => m.VoucherTypeSetupComponent),
    size: ['60vw'],
    path: 'vouchertypes',
    data: { title: 'vouchersetup' },
  },
  bookSettings: {
    title: 'Book Settings',
    load: () => import('../../shared/settings/settings-grid.ts').then((m) => m.CompanySettingsComponent),
    path: 'companysetting',
    data: { title: 'Book Settings', SetupMode: SetupModes.GlobalCompanySettings },
  },
} satisfies Record<string, SettingScreen>;

export type SettingScreenName = keyof typeof screens;
