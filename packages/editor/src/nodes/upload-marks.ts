import { Extension, type Editor } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { NodeSelection, Plugin, PluginKey, type EditorState, type Transaction } from '@tiptap/pm/state';
import { Decoration, DecorationSet, type EditorView } from '@tiptap/pm/view';
import { uploadingWords } from '@velmora/core/media-editor/asset/asset-upload-limits';
import { AWAITS_BLOCKS } from '@velmora/core/web/document/late-blocks';
import { changeMapping, comesFromSharedBody } from '../content-editor/change-mapping';
import { element } from './element';

/**
 * The place where a block will be inserted when its upload has finished. It is adjusted to changes of the body, but
 * is not a part of the body.
 */
export interface UploadMark {
  id: string;
  pos: number;
  /** The file's name. A mark without a name only marks a place and is not drawn. */
  name: string | null;
  percent: number;
  /** The block that was selected when the mark was created. The new block replaces it. */
  picked: Node | null;
  /** False after the person has typed or moved the caret. */
  isAtCaret: boolean;
}

type Note =
  | { kind: 'add'; mark: UploadMark }
  | { kind: 'set'; id: string; percent: number }
  | { kind: 'remove'; id: string }
  | { kind: 'inserted'; id: string; before: number; after: number };

interface MarksState {
  marks: readonly UploadMark[];
  widgets: DecorationSet;
}

const key = new PluginKey<MarksState>('uploadMarks');

export const UploadMarks = Extension.create({
  name: 'uploadMarks',
  addProseMirrorPlugins: () => [
    new Plugin<MarksState>({
      key,
      state: { init: () => ({ marks: [], widgets: DecorationSet.empty }), apply },
      props: { decorations: (state) => key.getState(state)?.widgets },
      view: () => ({
        update(view) {
          view.dom.toggleAttribute(AWAITS_BLOCKS, marksOf(view.state).length > 0);
          drawPercents(view);
        },
      }),
    }),
  ],
});

/** Adds a mark at the end of the selection, or at the mark with the id `beside`. */
export function addUploadMark(editor: Editor, id: string, name: string | null, beside?: string): void {
  const { selection } = editor.state;
  const picked = selection instanceof NodeSelection && selection.node.isBlock ? selection.node : null;
  const place = (beside && uploadMarkOf(editor.state, beside)) || {
    pos: selection.to,
    picked,
    isAtCaret: true,
  };
  send(editor, { kind: 'add', mark: { ...place, id, name, percent: 0 } });
}

export function setUploadMarkPercent(editor: Editor, id: string, percent: number): void {
  if (uploadMarkOf(editor.state, id)) send(editor, { kind: 'set', id, percent });
}

export function removeUploadMark(editor: Editor, id: string): void {
  if (uploadMarkOf(editor.state, id)) send(editor, { kind: 'remove', id });
}

export function uploadMarkOf(state: EditorState, id: string): UploadMark | undefined {
  return marksOf(state).find((mark) => mark.id === id);
}

const marksOf = (state: EditorState) => key.getState(state)?.marks ?? [];

/**
 * For the transaction that inserts a block at a mark. Of the other marks at the same place, the older ones stay before
 * that block, and the newer ones move after it.
 */
export function noteInsertedBlock(transaction: Transaction, id: string, before: number, after: number): void {
  transaction.setMeta(key, { kind: 'inserted', id, before, after } satisfies Note);
}

function send(editor: Editor, note: Note): void {
  if (editor.isDestroyed || !key.getState(editor.state)) return;
  editor.view.dispatch(editor.state.tr.setMeta(key, note).setMeta('addToHistory', false));
}

function apply(transaction: Transaction, held: MarksState, before: EditorState): MarksState {
  const note: Note | undefined = transaction.getMeta(key);
  if (!note && held.marks.length === 0) return held;

  const personActed = !note && isPersonsAct(transaction, before);
  const inserting = note?.kind === 'inserted' ? held.marks.findIndex(({ id }) => id === note.id) : -1;
  let marks = held.marks.map((mark, index) => {
    if (note?.kind === 'inserted' && mark.pos === held.marks[inserting]?.pos) {
      if (index < inserting) return { ...mark, pos: note.before, picked: null, isAtCaret: false };
      return { ...mark, pos: note.after, picked: null };
    }
    return {
      ...mark,
      pos: changeMapping(transaction).map(mark.pos, beginsLine(transaction.before, mark.pos) ? -1 : 1),
      isAtCaret: mark.isAtCaret && !personActed,
    };
  });
  if (note?.kind === 'add') marks = [...marks, note.mark];
  if (note?.kind === 'remove') marks = marks.filter(({ id }) => id !== note.id);
  if (note?.kind === 'set') {
    marks = marks.map((mark) => (mark.id === note.id ? { ...mark, percent: note.percent } : mark));
  }
  return {
    marks,
    widgets: note || transaction.docChanged ? widgetsOf(marks, transaction.doc) : held.widgets,
  };
}

function isPersonsAct(transaction: Transaction, before: EditorState): boolean {
  if (comesFromSharedBody(transaction) || transaction.getMeta('appendedTransaction')) return false;
  return transaction.docChanged || !transaction.selection.eq(before.selection);
}

/** What is typed behind a mark at the beginning of a line, such as a caption, stays behind the picture. */
function beginsLine(doc: Node, pos: number): boolean {
  const { parent, parentOffset } = doc.resolve(pos);
  return parent.isTextblock && parentOffset === 0;
}

/** An input method must find nothing new before the word that it composes, so the line's text comes first. */
const drawnAt = (doc: Node, pos: number) => (beginsLine(doc, pos) ? doc.resolve(pos).end() : pos);

function widgetsOf(marks: readonly UploadMark[], doc: Node): DecorationSet {
  const widgets = marks.flatMap((mark, index) =>
    mark.name === null
      ? []
      : Decoration.widget(drawnAt(doc, mark.pos), () => markElement(mark), {
          key: mark.id,
          side: index + 1,
          ignoreSelection: true,
        }),
  );
  return DecorationSet.create(doc, widgets);
}

function markElement({ id, name, percent }: UploadMark): HTMLElement {
  const mark = element(
    'span',
    'editor-upload',
    element('span', 'editor-upload-name', name ?? ''),
    element('span', 'editor-upload-percent', uploadingWords(percent)),
  );
  mark.dataset.uploadMark = id;
  mark.contentEditable = 'false';
  return mark;
}

/**
 * Changes the existing widgets, because a new widget next to the caret would interrupt the composition of an input
 * method.
 */
function drawPercents(view: EditorView): void {
  for (const { id, name, percent } of marksOf(view.state)) {
    if (name === null) continue;
    const words = view.dom.querySelector(`[data-upload-mark="${CSS.escape(id)}"]`)?.lastChild?.firstChild;
    if (words && words.nodeValue !== uploadingWords(percent)) words.nodeValue = uploadingWords(percent);
  }
}
