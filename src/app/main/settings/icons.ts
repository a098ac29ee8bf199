import account_tree from '@material-design-icons/svg/filled/account_tree.svg';
import apartment from '@material-design-icons/svg/filled/apartment.svg';
import build from '@material-design-icons/svg/filled/build.svg';
import business from '@material-design-icons/svg/filled/business.svg';
import cell_tower from '@material-design-icons/svg/filled/cell_tower.svg';
import contact_page from '@material-design-icons/svg/filled/contact_page.svg';
import dynamic_form from '@material-design-icons/svg/filled/dynamic_form.svg';
import enhanced_encryption from '@material-design-icons/svg/filled/enhanced_encryption.svg';
import fact_check from '@material-design-icons/svg/filled/fact_check.svg';
import grid_on from '@material-design-icons/svg/filled/grid_on.svg';
import group from '@material-design-icons/svg/filled/group.svg';
import import_export from '@material-design-icons/svg/filled/import_export.svg';
import inventory from '@material-design-icons/svg/filled/inventory_2.svg';
import mail from '@material-design-icons/svg/filled/mail.svg';
import manage_accounts from '@material-design-icons/svg/filled/manage_accounts.svg';
import menu_book from '@material-design-icons/svg/filled/menu_book.svg';
import notifications from '@material-design-icons/svg/filled/notifications.svg';
import percent from '@material-design-icons/svg/filled/percent.svg';
import pin from '@material-design-icons/svg/filled/pin.svg';
import place from '@material-design-icons/svg/filled/place.svg';
import price_change from '@material-design-icons/svg/filled/price_change.svg';
import receipt_long from '@material-design-icons/svg/filled/receipt_long.svg';
import schedule from '@material-design-icons/svg/filled/schedule.svg';
import schema from '@material-design-icons/svg/filled/schema.svg';
import settings_applications from '@material-design-icons/svg/filled/settings_applications.svg';
import sms from '@material-design-icons/svg/filled/sms.svg';
import verified_user from '@material-design-icons/svg/filled/verified_user.svg';
import view_week from '@material-design-icons/svg/filled/view_week.svg';
import vpn_key from '@material-design-icons/svg/filled/vpn_key.svg';
import warehouse from '@material-design-icons/svg/filled/warehouse.svg';
import { addIcons } from '../../kit/icon.ts';

// The icons of the settings, loaded together with them.
addIcons({
  account_tree,
  apartment,
  build,
  business,
  cell_tower,
  contact_page,
  dynamic_form,
  enhanced_encryption,
  fact_check,
  grid_on,
  group,
  import_export,
  inventory,
  mail,
  manage_accounts,
  menu_book,
  notifications,
  percent,
  pin,
  place,
  price_change,
  receipt_long,
  schedule,
  schema,
  settings_applications,
  sms,
  verified_user,
  view_week,
  vpn_key,
  warehouse,
});
