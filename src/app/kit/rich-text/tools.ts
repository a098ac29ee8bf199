import type Squire from 'squire-rte';

/** One button or list of the toolbar. A list hands over the chosen value, a colour or an address what was entered. */
export interface Tool {
  caption: string;
  icon?: string;
  options?: readonly string[];
  asks?: 'color' | 'address';
  run: (editor: Squire, value: string) => unknown;
}

const toggle = (tag: string, on: keyof Squire, off: keyof Squire) => (editor: Squire) =>
  (editor[editor.hasFormat(tag) ? off : on] as () => unknown)();

/** Turns the chosen paragraphs into headings of a level, or back into normal text. */
function setHeading(editor: Squire, choice: string): void {
  const level = /\d/.exec(choice)?.[0];
  editor.modifyBlocks((fragment) => {
    for (const block of [...fragment.querySelectorAll('div, p, h1, h2, h3, h4, h5')]) {
      if (block.querySelector('div, p')) continue;
      const changed = document.createElement(level ? `h${level}` : 'div');
      changed.append(...block.childNodes);
      block.replaceWith(changed);
    }
    return fragment;
  });
}

const button = (caption: string, icon: string, run: Tool['run']): Tool => ({ caption, icon, run });
const align = (side: string, icon: string) => button(`Align ${side}`, icon, (editor) => editor.setTextAlignment(side));

/** The toolbar in groups. */
export const toolGroups: readonly (readonly Tool[])[] = [
  [button('Undo', 'undo', (editor) => editor.undo()), button('Redo', 'redo', (editor) => editor.redo())],
  [
    {
      caption: 'Size',
      options: ['8pt', '10pt', '12pt', '14pt', '18pt', '24pt', '36pt'],
      run: (editor, size) => editor.setFontSize(size),
    },
    {
      caption: 'Font',
      options: ['Arial', 'Courier New', 'Georgia', 'Impact', 'Lucida Console', 'Tahoma', 'Times New Roman', 'Verdana'],
      run: (editor, name) => editor.setFontFace(name),
    },
  ],
  [
    button('Bold', 'bold', toggle('B', 'bold', 'removeBold')),
    button('Italic', 'italic', toggle('I', 'italic', 'removeItalic')),
    button('Strike through', 'strike', toggle('S', 'strikethrough', 'removeStrikethrough')),
    button('Underline', 'underline', toggle('U', 'underline', 'removeUnderline')),
  ],
  [align('left', 'left'), align('center', 'center'), align('right', 'right'), align('justify', 'justify')],
  [
    button('Numbered list', 'numbered', toggle('OL', 'makeOrderedList', 'removeList')),
    button('Bulleted list', 'bulleted', toggle('UL', 'makeUnorderedList', 'removeList')),
  ],
  [
    {
      caption: 'Heading',
      options: ['Normal text', 'Heading 1', 'Heading 2', 'Heading 3', 'Heading 4', 'Heading 5'],
      run: setHeading,
    },
  ],
  [
    { caption: 'Text color', icon: 'color', asks: 'color', run: (editor, color) => editor.setTextColor(color) },
    { caption: 'Background', icon: 'fill', asks: 'color', run: (editor, color) => editor.setHighlightColor(color) },
  ],
  [
    { caption: 'Link', icon: 'link', asks: 'address', run: (editor, address) => editor.makeLink(address) },
    { caption: 'Image', icon: 'image', asks: 'address', run: (editor, address) => editor.insertImage(address, {}) },
  ],
  [
    button('Clear formatting', 'format_clear', (editor) => editor.removeAllFormatting()),
    button('Code block', 'code', (editor) => editor.toggleCode()),
    button('Quote', 'quote', toggle('BLOCKQUOTE', 'increaseQuoteLevel', 'removeQuote')),
  ],
];
