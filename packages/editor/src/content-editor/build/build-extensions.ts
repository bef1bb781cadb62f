import type { AnyExtension, Mark, Node } from '@tiptap/core';
import { NodeRange } from '@tiptap/extension-node-range';
import { columnResizing, columnResizingPluginKey } from '@tiptap/pm/tables';
import { BodyMarkdown } from '../../markdown/body-markdown';
import { Bookmark } from '../../nodes/bookmark';
import { CodeBlockCopy } from '../../nodes/code/code-block-copy';
import type { CopyText } from '../../nodes/code/code-block-view';
import { ComposeOverBlocks } from '../../nodes/compose-over-blocks';
import { FileBlock } from '../../nodes/file-block';
import type { PictureSource } from '../../nodes/image/draw-latest-src';
import { ImageBlock } from '../../nodes/image/image-block';
import { NestedLists } from '../../nodes/lists/nested-lists';
import { ownOrderedList } from '../../nodes/lists/own-ordered-list';
import { outsideTables } from '../../nodes/outside-tables';
import { ownBold } from '../../nodes/own-bold';
import { ownLink } from '../../nodes/own-link';
import { TableOfContents } from '../../nodes/table-of-contents';
import { UploadMarks } from '../../nodes/upload-marks';
import type { EditorLibs } from './editor-libs';

export interface ExtensionOptions {
  /** The hint on an empty line. */
  placeholder: string;
  undoRedo: boolean;
  /** The host's own extensions, which come last. */
  extras: readonly AnyExtension[];
  pictureSource?: PictureSource;
  copyText?: CopyText;
}

const CELL_MIN_WIDTH = 64;

/**
 * The extensions of one editor, and with them the schema of a body. The site builds the same schema on its
 * server, so nothing here may read a browser global while it loads.
 *
 * The order matters: of two extensions that bind the same key, input rule or command, the later one wins.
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
        // Tiptap's own check throws on an address that is not a string, which a foreign body may hold.
        isAllowedUri: (address, { defaultValidate }) =>
          typeof address === 'string' && defaultValidate(address),
      },
      dropcursor: { width: 2, color: false, class: 'editor-dropcursor' },
    }),
    outsideTables(pictureSource ? ImageBlock.configure({ pictureSource }) : ImageBlock),
    NodeRange,
    ComposeOverBlocks,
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
    tableOf(libs),
    libs.TableRow,
    libs.TableHeader.extend({ content: 'paragraph+' }),
    libs.TableCell.extend({ content: 'paragraph+' }),
    FileBlock,
    UploadMarks,
    Bookmark,
    TableOfContents,
    ...extras,
  ];
}

function starterKitOf({ StarterKit }: EditorLibs): EditorLibs['StarterKit'] {
  const withOwnRules = (part: AnyExtension): AnyExtension => {
    if (part.name === 'bold') return ownBold(part as Mark);
    if (part.name === 'link') return ownLink(part as Mark);
    if (part.name === 'orderedList') return ownOrderedList(part as Node);
    return part.name === 'horizontalRule' ? outsideTables(part as Node) : part;
  };
  return StarterKit.extend({
    addExtensions() {
      return (this.parent?.() ?? []).map(withOwnRules);
    },
  });
}

function tableOf({ Table }: EditorLibs): AnyExtension {
  return Table.extend({
    // Tiptap leaves resizing out of an editor that starts read-only, as ours all do. The plugin itself checks
    // at each press whether the editor is editable.
    addProseMirrorPlugins() {
      const plugins = (this.parent?.() ?? []).filter(({ spec }) => spec.key !== columnResizingPluginKey);
      const widths = { cellMinWidth: CELL_MIN_WIDTH, defaultCellMinWidth: CELL_MIN_WIDTH };
      return [columnResizing({ ...widths, View: null }), ...plugins];
    },
  }).configure({ resizable: true, cellMinWidth: CELL_MIN_WIDTH });
}
