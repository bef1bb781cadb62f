import type { AnyExtension, Mark, Node } from '@tiptap/core';
import { NodeRange } from '@tiptap/extension-node-range';
import type { Plugin } from '@tiptap/pm/state';
import { columnResizing, columnResizingPluginKey, pointsAtCell } from '@tiptap/pm/tables';
import { BodyMarkdown } from '../../markdown/body-markdown';
import { BlockTypes } from '../../nodes/block-types';
import { Bookmark } from '../../nodes/bookmark';
import { boundedCell } from '../../nodes/bounded-cell';
import { CodeBlockCopy } from '../../nodes/code/code-block-copy';
import type { CopyText } from '../../nodes/code/code-block-view';
import { TypeOverBlocks } from '../../nodes/type-over-blocks';
import { FileBlock } from '../../nodes/file-block';
import type { PictureSource } from '../../nodes/image/draw-latest-src';
import { ImageBlock } from '../../nodes/image/image-block';
import { NestedLists } from '../../nodes/lists/nested-lists';
import { ownOrderedList } from '../../nodes/lists/own-ordered-list';
import { withoutInputRulesBesidePageLinks, withoutInputRulesInTables } from '../../nodes/limited-input-rules';
import { ownBold } from '../../nodes/own-bold';
import { ownLink } from '../../nodes/own-link';
import { RenewBrowserCaret } from '../../nodes/renew-browser-caret';
import { TableOfContents } from '../../nodes/table-of-contents';
import { UploadMarks } from '../../nodes/upload-marks';
import { BlockSelections } from '../block-selection';
import { CaretAfterChange } from '../caret-after-change';
import { changeMapping, comesFromSharedBody } from '../change-mapping';
import { DropByHeight } from '../drag/drop-by-height';
import type { EditorLibs } from './editor-libs';

export interface ExtensionOptions {
  /** The hint in an empty line. */
  placeholder: string;
  undoRedo: boolean;
  /** The host's own extensions, which are added last. */
  extras: readonly AnyExtension[];
  pictureSource?: PictureSource;
  copyText?: CopyText;
}

const CELL_MIN_WIDTH = 64;

/**
 * Returns the extensions of one editor, which also define the schema of a body. The site creates the same schema on
 * its server, so this code must not use browser globals while it loads.
 *
 * The order matters: if two extensions use the same key, input rule or command, the later one is used.
 */
export function buildExtensions(libs: EditorLibs, options: ExtensionOptions): AnyExtension[] {
  const { placeholder, undoRedo, extras, pictureSource, copyText } = options;
  return [
    starterKitOf(libs).configure({
      undoRedo: undoRedo ? {} : false,
      code: { HTMLAttributes: { class: 'align-baseline text-code text-red-600 dark:text-red-400' } },
      link: {
        openOnClick: false,
        HTMLAttributes: { rel: 'noopener noreferrer' },
        // Tiptap's own check throws for an address that is not a string, which a body from outside may contain.
        isAllowedUri: (address, { defaultValidate }) =>
          typeof address === 'string' && defaultValidate(address),
      },
      dropcursor: { width: 2, color: false, class: 'editor-dropcursor' },
    }),
    withoutInputRulesInTables(pictureSource ? ImageBlock.configure({ pictureSource }) : ImageBlock),
    NodeRange,
    BlockSelections,
    TypeOverBlocks,
    RenewBrowserCaret,
    DropByHeight,
    CaretAfterChange,
    copyText ? CodeBlockCopy.configure({ copyText }) : CodeBlockCopy,
    libs.CodeBlockPaint,
    BodyMarkdown,
    libs.Placeholder.configure({ placeholder: ({ node }) => (node.type.spec.code ? '' : placeholder) }),
    libs.TaskList,
    libs.TaskItem.configure({
      nested: true,
      a11y: { checkboxLabel: (item) => item.firstChild?.textContent || '待辦事項' },
    }),
    NestedLists,
    BlockTypes,
    tableOf(libs),
    libs.TableRow,
    boundedCell(libs.TableHeader),
    boundedCell(libs.TableCell),
    FileBlock,
    UploadMarks,
    pictureSource ? Bookmark.configure({ pictureSource }) : Bookmark,
    TableOfContents,
    ...extras,
  ];
}

function starterKitOf({ StarterKit }: EditorLibs): EditorLibs['StarterKit'] {
  const withOwnRules = (part: AnyExtension): AnyExtension => {
    if (part.name === 'bold') return ownBold(part as Mark);
    if (part.name === 'link') return ownLink(part as Mark);
    // Its rule for pasted code would split a sentence or a table.
    if (part.name === 'codeBlock')
      return withoutInputRulesBesidePageLinks(part as Node).extend({ addProseMirrorPlugins: () => [] });
    if (part.name === 'orderedList') return ownOrderedList(part as Node);
    return part.name === 'horizontalRule' ? withoutInputRulesInTables(part as Node) : part;
  };
  return StarterKit.extend({
    addExtensions() {
      return (this.parent?.() ?? []).map(withOwnRules);
    },
  });
}

function tableOf({ Table }: EditorLibs): AnyExtension {
  return Table.extend({
    // Tiptap omits the resizing of columns if an editor is read-only when it is created, as all of ours are. The
    // plugin itself checks at each click whether the editor can be edited.
    addProseMirrorPlugins() {
      const plugins = (this.parent?.() ?? []).filter(({ spec }) => spec.key !== columnResizingPluginKey);
      const widths = { cellMinWidth: CELL_MIN_WIDTH, defaultCellMinWidth: CELL_MIN_WIDTH };
      return [followingColumn(columnResizing({ ...widths, View: null })), ...plugins];
    },
  }).configure({ resizable: true, cellMinWidth: CELL_MIN_WIDTH });
}

/**
 * The plugin loses the column that is being resized when another person types in the table. It would then throw at each
 * movement of the mouse, and resize no column any more.
 */
function followingColumn(resizing: Plugin<{ activeHandle: number; dragging: unknown }>): Plugin {
  const field = resizing.spec.state!;
  const { apply } = field;
  field.apply = (transaction, held, ...states) => {
    const next = apply.call(resizing, transaction, held, ...states);
    if (held.activeHandle < 0 || !comesFromSharedBody(transaction)) return next;
    const { pos, deletedAfter } = changeMapping(transaction).mapResult(held.activeHandle);
    const isThere = !deletedAfter && pointsAtCell(transaction.doc.resolve(pos));
    return Object.assign(next, isThere ? { activeHandle: pos } : { activeHandle: -1, dragging: false });
  };
  return resizing;
}
