import { Extension, InputRule, type Command, type CommandProps, type Range } from '@tiptap/core';
import type { Transaction } from '@tiptap/pm/state';
import { findWrapping } from '@tiptap/pm/transform';
import { selectedBlocksRange } from '../../content-editor/block-selection';
import {
  changeSelectedItems,
  joinListsAt,
  leaveLists,
  listAround,
  type ListAround,
  type WantedList,
} from './list-changes';
import { ITEM_OF, type ListKind } from './list-kinds';
import { NUMBER_SHORTHAND } from './own-ordered-list';

/**
 * Allows lists of all three types to be nested in each other. Each of Tiptap's list types only supports its own
 * items, and none can wrap the first line of an item. This extension must be added after them, so that it is called
 * first.
 */
export const NestedLists = Extension.create({
  name: 'nestedLists',

  addKeyboardShortcuts() {
    const { editor } = this;
    const moveItem = (command: 'sinkListItem' | 'liftListItem') => () => {
      const list = listAround(editor.state);
      if (list) editor.commands[command](list.itemName);
      // Returns true even if nothing was moved. Otherwise, another list type would handle the key and move an outer
      // item.
      return list !== null;
    };
    return { Tab: moveItem('sinkListItem'), 'Shift-Tab': moveItem('liftListItem') };
  },

  addInputRules: () => [
    shorthand(/^\s*[-+*]\s$/, () => ({ kind: 'bulletList' })),
    shorthand(NUMBER_SHORTHAND, (match) => ({ kind: 'orderedList', listAttrs: { start: Number(match[1]) } })),
    shorthand(/^\s*\[([ x])?\]\s$/, (match) => ({
      kind: 'taskList',
      itemAttrs: { checked: match[1] === 'x' },
    })),
  ],

  addCommands: () => ({
    toggleBulletList: () => toggle('bulletList'),
    toggleOrderedList: () => toggle('orderedList'),
    toggleTaskList: () => toggle('taskList'),
  }),
});

function toggle(kind: ListKind): Command {
  return (props) => {
    const { tr, commands, dispatch } = props;
    const list = listAround(tr);
    const isPicked = selectedBlocksRange(tr.selection) !== null;
    if (!list && isPicked && dispatch && leaveListsOf(props, kind)) return true;
    // With only a caret, the whole list is changed. If items are selected, only those are changed.
    const isWhole = list?.itemName === ITEM_OF[kind] && !(isPicked && list.node.type.name !== kind);
    if (!list || isWhole) return commands.toggleList(kind, ITEM_OF[kind]);
    if (!isOnItemLine(tr, list)) return commands.wrapInList(kind);
    if (dispatch) changeSelectedItems(tr, list, { kind });
    return true;
  };
}

/**
 * Takes the lines out of the selected lists, so that they can become items of a new list. Returns true if all selected
 * blocks were lists of this kind. Their lines then stay outside of a list.
 */
function leaveListsOf(props: CommandProps, kind: ListKind): boolean {
  const { $from, $to } = props.tr.selection;
  const blocks = $from.parent.children.slice($from.index(), $to.index());
  leaveLists(props, $from.depth + 1);
  return blocks.every(({ type }) => type.name === kind);
}

/** If this rule changes nothing, Tiptap's own rule handles the typed marker. */
function shorthand(find: RegExp, wantedOf: (match: RegExpMatchArray) => WantedList): InputRule {
  return new InputRule({
    find,
    handler({ state: { tr }, range, match }) {
      const wanted = wantedOf(match);
      const list = listAround(tr);
      if (list && isOnItemLine(tr, list)) {
        if (isRestOfDate(tr, list, wanted)) return;
        tr.delete(range.from, range.to);
        if (list.node.type.name !== wanted.kind) changeSelectedItems(tr, list, wanted);
        else if (wanted.itemAttrs) tr.setNodeMarkup(tr.selection.$from.before(-1), null, wanted.itemAttrs);
      } else if (wanted.kind === 'taskList') {
        checkShorthandJoinsListAbove(tr, range, wanted);
      }
    },
  });
}

/** Whether the selection starts in the first paragraph of an item, or with that paragraph or item. */
export function isOnItemLine({ selection: { $from } }: Transaction, list: ListAround): boolean {
  const isWithItem = $from.depth === list.depth;
  return isWithItem || ($from.depth <= list.depth + 2 && $from.index(list.depth + 1) === 0);
}

/** "7. " begins a list, so the "15. " of "7. 15. 週三" is typed in its first item, and must not begin another list. */
function isRestOfDate({ selection: { $from } }: Transaction, list: ListAround, { listAttrs }: WantedList) {
  const isNumbered = list.node.type.name === 'orderedList' && listAttrs !== undefined;
  return isNumbered && $from.index(list.depth) === 0 && list.node.attrs.start !== listAttrs.start;
}

/** Adds a typed check box to the check list directly above. Tiptap's own rule would create a second list below it. */
function checkShorthandJoinsListAbove(tr: Transaction, typed: Range, { itemAttrs }: WantedList): void {
  const lineStart = tr.selection.$from.before();
  const above = tr.doc.resolve(lineStart).nodeBefore;
  if (above?.type.name !== 'taskList' || tr.selection.$from.parent.type.name !== 'paragraph') return;

  tr.delete(typed.from, typed.to);
  const line = tr.selection.$from.blockRange();
  const wrapping = line && findWrapping(line, above.child(0).type, itemAttrs);
  if (!wrapping) return;
  tr.wrap(line, wrapping);
  joinListsAt(tr, lineStart, above.type);
}
