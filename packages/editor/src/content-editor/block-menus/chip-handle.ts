import { Extension, type Editor } from '@tiptap/core';
import { DragHandlePlugin, normalizeNestedOptions, type NestedOptions } from '@tiptap/extension-drag-handle';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import type { BlockMenus } from './block-menus';

/** The chip stands beside list items too, but beside a quote or a table only as a whole. */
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

/** The chip's own margin makes the gap to its block, so one placement serves both of its looks. */
const HANDLE_POSITION_CONFIG = { placement: 'left', strategy: 'absolute' } as const;

export interface ChipHandle {
  /** What the drag handle moves from block to block. The chip is drawn into it. */
  element: HTMLElement;
  extension: Extension;
}

/**
 * Tiptap's drag handle for one editor. It is built with the editor, also a read-only one: registering a plugin
 * later restarts all others, and the undo history of a live body does not survive that.
 */
export function createChipHandle({ chip, slash, actions }: BlockMenus): ChipHandle {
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

      // The chip stays beside its block while the pointer is on its way into an open menu.
      const plugin: Plugin = new Plugin({
        ...spec,
        view(editorView) {
          const { update, destroy } = spec.view!(editorView);
          return {
            // Even while hidden, the drag handle would write to its element and compare both bodies at every key.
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
 * Only the pointer's height picks the block. The room left of a list item belongs to its parent, so the drag
 * handle is told that the pointer is at the end of the row; the lower half of a picture counts as what follows it.
 */
function moveOnRow(view: EditorView, y: number): MouseEvent {
  const clientX = view.dom.getBoundingClientRect().right - 8;
  const inside = view.posAtCoords({ left: clientX, top: y })?.inside ?? -1;
  const node = inside >= 0 ? view.state.doc.nodeAt(inside) : null;
  const leaf = node?.isBlock && node.isAtom ? view.nodeDOM(inside) : null;
  const clientY = leaf instanceof Element ? leaf.getBoundingClientRect().top + 1 : y;
  return new MouseEvent('mousemove', { clientX, clientY });
}

/** The first line of a block, from left of its bullet or number. */
function firstLineOf({ view }: Editor, pos: number) {
  const block = pos >= 0 ? view.nodeDOM(pos) : null;
  if (!(block instanceof Element)) return null;
  const { left } = (block.matches('li') ? block.parentElement! : block).getBoundingClientRect();
  const { top, height } = block.getBoundingClientRect();
  // Beside a table's first row stands the button that deletes the row, so the chip goes up to the corner.
  if (block.matches('.tableWrapper'))
    return { getBoundingClientRect: () => new DOMRect(left, top - 12, 0, 12) };
  const lineHeight = Math.min(height, parseFloat(getComputedStyle(block).lineHeight) || height);
  return { getBoundingClientRect: () => new DOMRect(left, top, 0, lineHeight) };
}
