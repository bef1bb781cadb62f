import { Extension, type Editor } from '@tiptap/core';
import { DragHandlePlugin, normalizeNestedOptions, type NestedOptions } from '@tiptap/extension-drag-handle';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import type { BlockMenus } from './block-menus';

/** The handle is also shown next to list items, but only next to a whole quote or table. */
const NESTED_DRAG_OPTIONS: NestedOptions = {
  edgeDetection: 'none',
  rules: [
    {
      id: 'linesOfAWhole',
      evaluate: ({ parent }) =>
        parent?.type.name === 'blockquote' || parent?.type.spec.tableRole ? 1000 : 0,
    },
  ],
};

/** The button's own margin creates the distance to its block, so the same position works for both icons. */
const HANDLE_POSITION_CONFIG = { placement: 'left', strategy: 'absolute' } as const;

/**
 * Creates Tiptap's drag handle for one editor. It is part of the editor from the beginning, even a read-only one.
 * Adding a plugin later would restart all others, and a shared body would lose its undo history.
 */
export function createChipHandle({ chip, slash, actions }: BlockMenus) {
  /** The element that the library moves from block to block. The button is drawn into it. */
  const element = document.createElement('div');
  element.className = 'editor-line-handle';
  element.style.visibility = 'hidden';
  const isMenuOpen = () => slash.getState().list.open || actions.getState().open;
  const hasBlock = () => chip.getState().node !== null;

  const extension = Extension.create({
    name: 'chipHandle',
    addProseMirrorPlugins() {
      const { spec } = DragHandlePlugin({
        editor: this.editor,
        element,
        nestedOptions: normalizeNestedOptions(NESTED_DRAG_OPTIONS),
        computePositionConfig: HANDLE_POSITION_CONFIG,
        getReferencedVirtualElement: () => firstLineOf(this.editor, chip.getState().pos),
        onNodeChange: chip.onNodeChange,
      }).plugin;
      const events = spec.props?.handleDOMEvents;

      // The button stays next to its block while the pointer moves into an open menu.
      const plugin: Plugin = new Plugin({
        ...spec,
        view(editorView) {
          const { update, destroy } = spec.view!(editorView);
          return {
            // Skipped while it is hidden, because the library would still write to its element and compare both
            // bodies at every keystroke.
            update(view, before) {
              if (hasBlock() || view.state.doc === before.doc) update?.(view, before);
            },
            destroy,
          };
        },
        props: {
          handleDOMEvents: {
            ...events,
            keydown: (view, event) => hasBlock() && events?.keydown?.call(plugin, view, event),
            mouseleave: (view, event) => !isMenuOpen() && events?.mouseleave?.call(plugin, view, event),
            mousemove(view, event) {
              if (!view.editable || (event.isTrusted && isMenuOpen())) return false;
              return events?.mousemove?.call(plugin, view, moveOnRow(view, event.clientY));
            },
          },
        },
      });
      return [plugin];
    },
  });
  return { element, extension };
}

/**
 * The block only depends on the pointer's height. The space left of a list item belongs to its parent, so the library
 * is told that the pointer is at the end of the row. It would treat the lower half of a picture as the block after it,
 * so there the pointer is reported at the picture's top.
 */
function moveOnRow(view: EditorView, y: number): MouseEvent {
  const clientX = view.dom.getBoundingClientRect().right - 8;
  const inside = view.posAtCoords({ left: clientX, top: y })?.inside ?? -1;
  const node = inside >= 0 ? view.state.doc.nodeAt(inside) : null;
  const leaf = node?.isBlock && node.isAtom ? view.nodeDOM(inside) : null;
  const clientY = leaf instanceof Element ? leaf.getBoundingClientRect().top + 1 : y;
  return new MouseEvent('mousemove', { clientX, clientY });
}

/** Returns the rectangle of a block's first line, including its bullet or number. */
function firstLineOf({ view }: Editor, pos: number) {
  const block = pos >= 0 ? view.nodeDOM(pos) : null;
  if (!(block instanceof Element)) return null;
  const { left } = (block.matches('li') ? block.parentElement! : block).getBoundingClientRect();
  const { top, height } = block.getBoundingClientRect();
  // Next to a table's first row is the button that deletes the row, so the handle is moved up to the corner.
  if (block.matches('.tableWrapper'))
    return { getBoundingClientRect: () => new DOMRect(left, top - 12, 0, 12) };
  const lineHeight = Math.min(height, parseFloat(getComputedStyle(block).lineHeight) || height);
  return { getBoundingClientRect: () => new DOMRect(left, top, 0, lineHeight) };
}
