import account_box from '@material-design-icons/svg/filled/account_box.svg';
import account_circle from '@material-design-icons/svg/filled/account_circle.svg';
import add_to_home_screen from '@material-design-icons/svg/filled/add_to_home_screen.svg';
import airline_seat_recline_normal from '@material-design-icons/svg/filled/airline_seat_recline_normal.svg';
import all_out from '@material-design-icons/svg/filled/all_out.svg';
import analytics from '@material-design-icons/svg/filled/analytics.svg';
import assignment from '@material-design-icons/svg/filled/assignment.svg';
import attach_money from '@material-design-icons/svg/filled/attach_money.svg';
import bar_chart from '@material-design-icons/svg/filled/bar_chart.svg';
import bookmarks from '@material-design-icons/svg/filled/bookmarks.svg';
import build from '@material-design-icons/svg/filled/build.svg';
import call_made from '@material-design-icons/svg/filled/call_made.svg';
import call_received from '@material-design-icons/svg/filled/call_received.svg';
import cast_connected from '@material-design-icons/svg/filled/cast_connected.svg';
import chat from '@material-design-icons/svg/filled/chat.svg';
import chat_bubble from '@material-design-icons/svg/filled/chat_bubble.svg';
import check_circle from '@material-design-icons/svg/filled/check_circle.svg';
import chevron_right from '@material-design-icons/svg/filled/chevron_right.svg';
import chrome_reader_mode from '@material-design-icons/svg/filled/chrome_reader_mode.svg';
import clear from '@material-design-icons/svg/filled/clear.svg';
import clear_all from '@material-design-icons/svg/filled/clear_all.svg';
import contact_mail from '@material-design-icons/svg/filled/contact_mail.svg';
import contact_phone from '@material-design-icons/svg/filled/contact_phone.svg';
import dashboard from '@material-design-icons/svg/filled/dashboard.svg';
import description from '@material-design-icons/svg/filled/description.svg';
import dialpad from '@material-design-icons/svg/filled/dialpad.svg';
import dns from '@material-design-icons/svg/filled/dns.svg';
import drafts from '@material-design-icons/svg/filled/drafts.svg';
import dvr from '@material-design-icons/svg/filled/dvr.svg';
import edit_location from '@material-design-icons/svg/filled/edit_location.svg';
import euro_symbol from '@material-design-icons/svg/filled/euro_symbol.svg';
import expand_more from '@material-design-icons/svg/filled/expand_more.svg';
import explore from '@material-design-icons/svg/filled/explore.svg';
import featured_play_list from '@material-design-icons/svg/filled/featured_play_list.svg';
import file_copy from '@material-design-icons/svg/filled/file_copy.svg';
import filter_1 from '@material-design-icons/svg/filled/filter_1.svg';
import filter_9 from '@material-design-icons/svg/filled/filter_9.svg';
import filter_9_plus from '@material-design-icons/svg/filled/filter_9_plus.svg';
import flight from '@material-design-icons/svg/filled/flight.svg';
import folder_shared from '@material-design-icons/svg/filled/folder_shared.svg';
import format_align_left from '@material-design-icons/svg/filled/format_align_left.svg';
import format_list_numbered from '@material-design-icons/svg/filled/format_list_numbered.svg';
import forum from '@material-design-icons/svg/filled/forum.svg';
import graphic_eq from '@material-design-icons/svg/filled/graphic_eq.svg';
import grid_on from '@material-design-icons/svg/filled/grid_on.svg';
import group from '@material-design-icons/svg/filled/group.svg';
import group_add from '@material-design-icons/svg/filled/group_add.svg';
import how_to_reg from '@material-design-icons/svg/filled/how_to_reg.svg';
import import_contacts from '@material-design-icons/svg/filled/import_contacts.svg';
import import_export from '@material-design-icons/svg/filled/import_export.svg';
import inbox from '@material-design-icons/svg/filled/inbox.svg';
import language from '@material-design-icons/svg/filled/language.svg';
import library_books from '@material-design-icons/svg/filled/library_books.svg';
import list_alt from '@material-design-icons/svg/filled/list_alt.svg';
import local_atm from '@material-design-icons/svg/filled/local_atm.svg';
import local_grocery_store from '@material-design-icons/svg/filled/local_grocery_store.svg';
import local_shipping from '@material-design-icons/svg/filled/local_shipping.svg';
import map from '@material-design-icons/svg/filled/map.svg';
import menu from '@material-design-icons/svg/filled/menu.svg';
import menu_open from '@material-design-icons/svg/filled/menu_open.svg';
import message from '@material-design-icons/svg/filled/message.svg';
import mobile_screen_share from '@material-design-icons/svg/filled/mobile_screen_share.svg';
import monetization_on from '@material-design-icons/svg/filled/monetization_on.svg';
import money from '@material-design-icons/svg/filled/money.svg';
import next_week from '@material-design-icons/svg/filled/next_week.svg';
import no_meeting_room from '@material-design-icons/svg/filled/no_meeting_room.svg';
import note from '@material-design-icons/svg/filled/note.svg';
import perm_identity from '@material-design-icons/svg/filled/perm_identity.svg';
import person from '@material-design-icons/svg/filled/person.svg';
import person_add from '@material-design-icons/svg/filled/person_add.svg';
import person_add_disabled from '@material-design-icons/svg/filled/person_add_disabled.svg';
import plus_one from '@material-design-icons/svg/filled/plus_one.svg';
import present_to_all from '@material-design-icons/svg/filled/present_to_all.svg';
import qr_code_scanner from '@material-design-icons/svg/filled/qr_code_scanner.svg';
import queue_play_next from '@material-design-icons/svg/filled/queue_play_next.svg';
import rate_review from '@material-design-icons/svg/filled/rate_review.svg';
import redo from '@material-design-icons/svg/filled/redo.svg';
import remove_shopping_cart from '@material-design-icons/svg/filled/remove_shopping_cart.svg';
import repeat_one from '@material-design-icons/svg/filled/repeat_one.svg';
import replay from '@material-design-icons/svg/filled/replay.svg';
import replay_10 from '@material-design-icons/svg/filled/replay_10.svg';
import replay_5 from '@material-design-icons/svg/filled/replay_5.svg';
import reply from '@material-design-icons/svg/filled/reply.svg';
import restaurant from '@material-design-icons/svg/filled/restaurant.svg';
import rowing from '@material-design-icons/svg/filled/rowing.svg';
import save_alt from '@material-design-icons/svg/filled/save_alt.svg';
import score from '@material-design-icons/svg/filled/score.svg';
import screen_share from '@material-design-icons/svg/filled/screen_share.svg';
import settings_input_component from '@material-design-icons/svg/filled/settings_input_component.svg';
import settings_input_hdmi from '@material-design-icons/svg/filled/settings_input_hdmi.svg';
import shop_two from '@material-design-icons/svg/filled/shop_two.svg';
import shopping_basket from '@material-design-icons/svg/filled/shopping_basket.svg';
import shopping_cart from '@material-design-icons/svg/filled/shopping_cart.svg';
import skip_next from '@material-design-icons/svg/filled/skip_next.svg';
import skip_previous from '@material-design-icons/svg/filled/skip_previous.svg';
import speaker_notes from '@material-design-icons/svg/filled/speaker_notes.svg';
import speaker_notes_off from '@material-design-icons/svg/filled/speaker_notes_off.svg';
import star_half from '@material-design-icons/svg/filled/star_half.svg';
import stars from '@material-design-icons/svg/filled/stars.svg';
import stop_screen_share from '@material-design-icons/svg/filled/stop_screen_share.svg';
import store from '@material-design-icons/svg/filled/store.svg';
import store_mall_directory from '@material-design-icons/svg/filled/store_mall_directory.svg';
import streetview from '@material-design-icons/svg/filled/streetview.svg';
import style from '@material-design-icons/svg/filled/style.svg';
import subject from '@material-design-icons/svg/filled/subject.svg';
import subtitles from '@material-design-icons/svg/filled/subtitles.svg';
import supervised_user_circle from '@material-design-icons/svg/filled/supervised_user_circle.svg';
import supervisor_account from '@material-design-icons/svg/filled/supervisor_account.svg';
import table_chart from '@material-design-icons/svg/filled/table_chart.svg';
import text_rotate_vertical from '@material-design-icons/svg/filled/text_rotate_vertical.svg';
import thumb_up_alt from '@material-design-icons/svg/filled/thumb_up_alt.svg';
import thumbs_up_down from '@material-design-icons/svg/filled/thumbs_up_down.svg';
import timeline from '@material-design-icons/svg/filled/timeline.svg';
import today from '@material-design-icons/svg/filled/today.svg';
import touch_app from '@material-design-icons/svg/filled/touch_app.svg';
import track_changes from '@material-design-icons/svg/filled/track_changes.svg';
import transfer_within_a_station from '@material-design-icons/svg/filled/transfer_within_a_station.svg';
import transform from '@material-design-icons/svg/filled/transform.svg';
import vertical_split from '@material-design-icons/svg/filled/vertical_split.svg';
import video_label from '@material-design-icons/svg/filled/video_label.svg';
import view_compact from '@material-design-icons/svg/filled/view_compact.svg';
import view_stream from '@material-design-icons/svg/filled/view_stream.svg';
import watch_later from '@material-design-icons/svg/filled/watch_later.svg';
import web from '@material-design-icons/svg/filled/web.svg';
import work from '@material-design-icons/svg/filled/work.svg';
import work_off from '@material-design-icons/svg/filled/work_off.svg';
import work_outline from '@material-design-icons/svg/filled/work_outline.svg';
import { addIcons } from '../../kit/icon.ts';

// The icons of the menu, loaded together with it.
// prettier-ignore
addIcons({
  account_box, account_circle, add_to_home_screen, airline_seat_recline_normal, all_out, analytics, assignment,
  attach_money, bar_chart, bookmarks, build, call_made, call_received, cast_connected, chat, chat_bubble, check_circle,
  chevron_right, chrome_reader_mode, clear, clear_all, contact_mail, contact_phone, dashboard, description, dialpad,
  dns, drafts, dvr, edit_location, euro_symbol, expand_more, explore, featured_play_list, file_copy, filter_1,
  filter_9, filter_9_plus, flight, folder_shared, format_align_left, format_list_numbered, forum, graphic_eq, grid_on,
  group, group_add, how_to_reg, import_contacts, import_export, inbox, language, library_books, list_alt, local_atm,
  local_grocery_store, local_shipping, map, menu, menu_open, message, mobile_screen_share, monetization_on, money,
  next_week, no_meeting_room, note, perm_identity, person, person_add, person_add_disabled, plus_one, present_to_all,
  qr_code_scanner, queue_play_next, rate_review, redo, remove_shopping_cart, repeat_one, replay, replay_10, replay_5,
  reply, restaurant, rowing, save_alt, score, screen_share, settings_input_component, settings_input_hdmi, shop_two, shopping_basket,
  shopping_cart, skip_next, skip_previous, speaker_notes, speaker_notes_off, star_half, stars, stop_screen_share,
  store, store_mall_directory, streetview, style, subject, subtitles, supervised_user_circle, supervisor_account,
  table_chart, text_rotate_vertical, thumb_up_alt, thumbs_up_down, timeline, today, touch_app, track_changes,
  transfer_within_a_station, transform, vertical_split, video_label, view_compact, view_stream, watch_later, web, work,
  work_off, work_outline,
});
