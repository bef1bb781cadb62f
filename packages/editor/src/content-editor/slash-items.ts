import type { ChainedCommands, Editor } from '@tiptap/core';
import type { IconName } from '@velmora/core/look/icons';
import { listAround } from '../nodes/lists/list-changes';
import { LIST_KINDS, type ListKind } from '../nodes/lists/list-kinds';
import { hasSelectedBlocks } from './block-selection';
import { insertBlocksNow } from './media/block-place';
import { leaveTable } from './table-commands';

/** What the action of a row in the block list can use. */
export interface SlashContext {
  editor: Editor;
  openImage(): void;
  openFile(): void;
  openBookmark(): void;
  openLink(): void;
}

/** One row of the block list, which is opened by "/" and by the "+" next to an empty line. */
export interface SlashItem {
  key: string;
  title: string;
  hint: string;
  icon: IconName;
  /** Additional words by which the row can be found. */
  keywords: readonly string[];
  /**
   * True for a row that changes the type of the caret's block. If whole blocks are selected, only these rows are
   * offered.
   */
  changesBlockType?: true;
  run(context: SlashContext): void;
  /** Whether the caret's block has the type of this row. */
  isActive?(editor: Editor): boolean;
}

/** A click here counts as inside the block list, because it is the click that opens the list. */
export const CHIP_SELECTORS = '[data-editor-line-handle]';

export const BASE_SLASH_ITEMS: readonly SlashItem[] = [
  {
    key: 'text',
    title: '文字',
    hint: '輸入純文字格式',
    icon: 'text',
    keywords: ['paragraph', 'plain', 'body'],
    changesBlockType: true,
    run: focused((chain) => chain.setParagraph()),
    isActive: (editor) =>
      editor.isActive('paragraph') && !listAround(editor.state) && !editor.isActive('blockquote'),
  },
  headingItem(1, '大標題', '以 # 快速建立大標題', ['title', 'heading', 'h1']),
  headingItem(2, '中標題', '以 ## 快速建立中標題', ['heading', 'h2', 'subtitle']),
  headingItem(3, '小標題', '以 ### 快速建立小標題', ['heading', 'h3']),
  {
    key: 'quote',
    title: '引用區塊',
    hint: '以 > 快速建立引用區塊',
    icon: 'quote',
    keywords: ['blockquote', 'cite'],
    changesBlockType: true,
    run: focused((chain) => chain.toggleBlockquote()),
    isActive: (editor) => editor.isActive('blockquote'),
  },
  {
    ...listRow('bulletList'),
    key: 'bulletList',
    hint: '以 * 快速建立項目清單',
    keywords: ['bullet', 'unordered', 'ul', 'item', 'list'],
    run: focused((chain) => chain.toggleBulletList()),
  },
  {
    ...listRow('orderedList'),
    key: 'orderedList',
    hint: '以 1. 快速建立項目清單',
    keywords: ['ordered', 'number', 'numbered', 'ol', 'list'],
    run: focused((chain) => chain.toggleOrderedList()),
  },
  {
    ...listRow('taskList'),
    key: 'checklist',
    hint: '以 [] 快速建立項目列表',
    keywords: ['todo', 'task', 'check', 'checkbox', 'to-do'],
    run: focused((chain) => chain.toggleTaskList()),
  },
  {
    key: 'code',
    title: '程式碼區塊',
    hint: '以 ``` 快速建立程式碼區塊',
    icon: 'code',
    keywords: ['code', 'snippet', 'pre'],
    changesBlockType: true,
    run: focused((chain) => chain.toggleCodeBlock()),
    isActive: (editor) => editor.isActive('codeBlock'),
  },
  {
    key: 'divider',
    title: '分隔線',
    hint: '以 --- 快速建立分隔線',
    icon: 'divider',
    keywords: ['hr', 'rule', 'line', 'separator'],
    run: ({ editor }) => insertBlocksNow(editor, [{ type: 'horizontalRule' }]),
    isActive: (editor) => editor.isActive('horizontalRule'),
  },
  {
    key: 'toc',
    title: '目錄',
    hint: '列出頁面的標題，點一下就跳到那一段',
    icon: 'toc',
    keywords: ['toc', 'outline', 'contents', 'index', 'heading', 'catalog'],
    run: ({ editor }) => insertBlocksNow(editor, [{ type: 'tableOfContents' }]),
    isActive: (editor) => editor.isActive('tableOfContents'),
  },
  {
    key: 'table',
    title: '表格',
    hint: '建立 3x3 的表格區塊',
    icon: 'table',
    keywords: ['table', 'grid', 'rows', 'columns'],
    run: focused((chain) => chain.command(leaveTable).insertTable({ rows: 3, cols: 3, withHeaderRow: true })),
  },
  {
    key: 'link',
    title: '超連結',
    hint: 'Add a web link',
    icon: 'link',
    keywords: ['url', 'href', 'anchor'],
    run: (context) => context.openLink(),
  },
  {
    key: 'image',
    title: '上傳圖片',
    hint: '一次可以選多張圖片',
    icon: 'image',
    keywords: ['picture', 'photo', 'img', 'upload'],
    run: (context) => context.openImage(),
  },
  {
    key: 'file',
    title: '上傳檔案',
    hint: '一次可以選多個檔案',
    icon: 'file',
    keywords: ['attachment', 'document', 'upload', 'pdf'],
    run: (context) => context.openFile(),
  },
  {
    key: 'bookmark',
    title: '網路書籤',
    hint: 'A link preview card',
    icon: 'bookmark',
    keywords: ['link', 'preview', 'url', 'embed'],
    run: (context) => context.openBookmark(),
  },
];

/** Returns the rows of one editor: first the common ones, then those of its host. */
export function blockMenuItems(extra: readonly SlashItem[] = []): readonly SlashItem[] {
  return [...BASE_SLASH_ITEMS, ...extra];
}

/**
 * Returns the rows that can be used with the selection. If whole blocks are selected, their type can only be
 * changed.
 */
export function rowsFor(editor: Editor, items: readonly SlashItem[]): readonly SlashItem[] {
  return hasSelectedBlocks(editor) ? items.filter((item) => item.changesBlockType) : items;
}

/** Returns the rows whose title, key or search words contain the query, ignoring case. */
export function filterSlashItems(items: readonly SlashItem[], query: string): SlashItem[] {
  // An input method may produce full-width letters and digits.
  const wanted = query.normalize('NFKC').trim().toLowerCase();
  return items.filter(({ title, key, keywords }) =>
    [title, key, ...keywords].some((word) => word.toLowerCase().includes(wanted)),
  );
}

/**
 * Returns the key of the row with the type of the caret's block. If several match, such as for a list in a quote, the
 * last one is returned.
 */
export function activeBlockKey(items: readonly SlashItem[], editor: Editor): string | null {
  return items.findLast((item) => item.isActive?.(editor))?.key ?? null;
}

function headingItem(level: 1 | 2 | 3, title: string, hint: string, keywords: string[]): SlashItem {
  return {
    key: `h${level}`,
    title,
    hint,
    icon: `h${level}`,
    keywords,
    changesBlockType: true,
    run: focused((chain) => chain.toggleHeading({ level })),
    isActive: (editor) => editor.isActive('heading', { level }),
  };
}

function listRow(kind: ListKind) {
  return {
    title: LIST_KINDS[kind].label,
    icon: LIST_KINDS[kind].icon,
    changesBlockType: true,
    isActive: (editor: Editor) => listAround(editor.state)?.node.type.name === kind,
  } as const;
}

function focused(command: (chain: ChainedCommands) => ChainedCommands): SlashItem['run'] {
  return ({ editor }) => void command(editor.chain().focus()).run();
}
