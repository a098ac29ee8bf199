import callMerge from '@material-design-icons/svg/filled/call_merge.svg';
import createNewFolder from '@material-design-icons/svg/filled/create_new_folder.svg';
import deleteIcon from '@material-design-icons/svg/filled/delete.svg';
import dragIndicator from '@material-design-icons/svg/filled/drag_indicator.svg';
import edit from '@material-design-icons/svg/filled/edit.svg';
import formatClear from '@material-design-icons/svg/filled/format_clear.svg';
import refresh from '@material-design-icons/svg/filled/refresh.svg';
import save from '@material-design-icons/svg/filled/save.svg';
import { addIcons } from '../../kit/icon.ts';
import type { Command } from '../../kit/page/command.ts';
import type { RecordScreen } from './record-screen.ts';

addIcons({
  save,
  refresh,
  edit,
  delete: deleteIcon,
  format_clear: formatClear,
  create_new_folder: createNewFolder,
  call_merge: callMerge,
  drag_indicator: dragIndicator,
});

/** What somebody has typed where he presses a key. No record is called like a day or figure; passwords are nobody's business. */
const typedText = (): string => {
  const editor = document.activeElement;
  const isText = editor instanceof HTMLInputElement && ['text', 'email', 'tel'].includes(editor.type);
  return isText && !editor.readOnly && !editor.inputMode ? editor.value : '';
};

/** The buttons and keys of every record. Save, Edit and Search hear their keys in every mode. */
export function recordCommands(screen: RecordScreen): Command[] {
  const { kind, device, rights } = screen;
  // Whose rights are not known yet is told when he tries.
  const mayDelete = () => rights.may('CanDelete') || rights.isUnanswered;
  const tryAgain: Command = {
    caption: 'Try again',
    icon: 'refresh',
    shown: () => screen.lost || screen.listless,
    run: () => Promise.all([screen.listless && screen.loadLists(), screen.lost && screen.FillDetails()]),
  };
  if (kind.bar) return [...kind.bar(screen), tryAgain];
  return [
    {
      caption: 'Save',
      key: 'F10',
      icon: 'save',
      look: 'next',
      anytime: true,
      shown: () => screen.BDTO.ShowSaveButton && !screen.lost,
      run: () => screen.CmdSave_Click(),
    },
    tryAgain,
    {
      caption: 'Edit',
      key: 'F9',
      icon: 'edit',
      look: 'next',
      anytime: true,
      shown: () => screen.BDTO.ShowEditButton,
      run: () => screen.CmdEdit_Click(),
    },
    {
      caption: 'Cancel Edit',
      key: 'F2',
      icon: 'format_clear',
      shown: () => screen.BDTO.ShowCancelEditButton,
      run: async () => (await screen.mayLeave()) && screen.CmdCancelEdit_Click(),
    },
    {
      caption: 'New',
      key: 'F2',
      icon: 'create_new_folder',
      shown: () => screen.BDTO.ShowNewButton,
      run: async () => (await screen.mayLeave()) && screen.CmdNew_Click(),
    },
    {
      caption: 'Delete',
      icon: 'delete',
      look: 'bad',
      shown: () => kind.remove && screen.BDTO.ShowDeleteButton && mayDelete(),
      run: () => screen.CmdDelete_Click(),
    },
    {
      caption: 'Search',
      key: 'F8',
      icon: 'search',
      anytime: true,
      shown: () => kind.search && (screen.BDTO.ShowSearchButton || device.isPhone()),
      run: (byKey) => screen.OpenSearchDialog(byKey ? typedText() : ''),
    },
    {
      caption: 'Merge',
      icon: 'call_merge',
      shown: () => kind.merge && screen.BDTO.ShowMergeButton && mayDelete(),
      run: () => screen.CmdMerge_Click(),
    },
    ...(kind.more?.(screen) ?? []),
  ];
}
