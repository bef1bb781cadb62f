import { isCovered, listenToPageKeys } from './page-keys';
import { undoShortcutOf } from './undo-shortcut';
import { isComposing } from './word-composition';
import { insertText } from './write-as-typed';

type TextBox = HTMLInputElement | HTMLTextAreaElement;

const TEXT_BOX =
  'textarea, input:not([type=checkbox], [type=radio], [type=file], [type=range], [type=color])';
const EDITOR = '[contenteditable=true], [contenteditable=""]';

/** Letters that are typed, or deleted, with shorter pauses are undone together, as in the body of a document. */
const PAUSE_MS = 500;
/** The most characters that the steps of one box may hold. */
const MOST_KEPT = 10_000_000;

interface Content {
  text: string;
  start: number | null;
  end: number | null;
}

interface History {
  undo: Content[];
  redo: Content[];
  /** The text after the last change by the person. If the program has changed it since, the steps are forgotten. */
  text: string;
  changedAt: number;
  kind: ChangeKind;
}

/** Null for what comes as a whole, such as a paste, a text that the program fills in or a word of the spelling menu. */
type ChangeKind = 'typing' | 'deletion' | null;

const isTextBox = (target: unknown): target is TextBox =>
  target instanceof HTMLElement && target.matches(TEXT_BOX);
const kindOf = (inputType: string): ChangeKind =>
  inputType.startsWith('delete') ? 'deletion' : /^insert(From|Replacement)/.test(inputType) ? null : 'typing';
const contentOf = (box: TextBox): Content => ({
  text: box.value,
  start: box.selectionStart,
  end: box.selectionEnd,
});

/**
 * Undo belongs to the text box that has the focus. The browser keeps one list of changes for all text boxes of a page,
 * so Ctrl+Z in a title would undo the last change of the body. Therefore each input and text area gets a list of its
 * own here. Editors have theirs.
 */
export function keepUndoInBox(page: Document): () => void {
  const histories = new WeakMap<TextBox, History>();
  let before: { box: TextBox; content: Content; inputType: string } | null = null;
  let isStepping = false;

  const noteText = (box: TextBox, history: History) => {
    history.text = box.value;
    // React may change the typed text right after this event.
    queueMicrotask(() => (history.text = box.value));
  };

  function step(box: TextBox, action: 'undo' | 'redo'): void {
    const history = histories.get(box);
    if (!history || history.text !== box.value || box.readOnly || isComposing()) return;
    const content = history[action].pop();
    if (!content) return;
    history[action === 'undo' ? 'redo' : 'undo'].push(contentOf(box));
    isStepping = true;
    box.select();
    insertText(page, content.text);
    isStepping = false;
    if (content.start !== null) box.setSelectionRange(content.start, content.end);
    history.changedAt = -Infinity;
    noteText(box, history);
  }

  const listening = new AbortController();
  const { signal } = listening;
  const options = { capture: true, signal };
  page.addEventListener(
    'beforeinput',
    (event) => {
      const { inputType, target } = event;
      const focused = page.activeElement;
      if (!inputType.startsWith('history')) {
        before = isTextBox(target) ? { box: target, content: contentOf(target), inputType } : null;
        return;
      }
      // An editor undoes its own changes. If no box has the focus, the browser picks the one that was changed last.
      const editor = target instanceof Element && target.matches(EDITOR) ? target : null;
      if (editor?.contains(focused)) return;
      if (editor && !focused?.matches(`${TEXT_BOX}, ${EDITOR}`) && !isCovered(editor)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      if (isTextBox(focused)) step(focused, inputType === 'historyUndo' ? 'undo' : 'redo');
    },
    options,
  );
  // This does not listen in the capture phase, because React may still change the typed text then.
  page.defaultView?.addEventListener(
    'input',
    ({ target: box, timeStamp }) => {
      if (!isTextBox(box) || isStepping) return;
      const history = histories.get(box) ?? {
        undo: [],
        redo: [],
        text: '',
        changedAt: -Infinity,
        kind: null,
      };
      histories.set(box, history);
      const content = before?.box === box ? before.content : null;
      if (content?.text !== history.text) history.undo = [];
      const kind = kindOf(before?.inputType ?? '');
      // Only what goes on from the last change joins its step. If Ctrl+A and Backspace did, the words typed just before
      // could not be brought back.
      const goesOn =
        history.changedAt === Infinity ||
        (timeStamp - history.changedAt < PAUSE_MS &&
          kind !== null &&
          kind === history.kind &&
          content?.start === content?.end);
      if (content && (history.undo.length === 0 || !goesOn)) history.undo.push(content);
      while (history.undo.length * box.value.length > MOST_KEPT) history.undo.shift();
      history.redo = [];
      // A word that an input method composes is one step, however slowly it is typed.
      history.changedAt = isComposing() ? Infinity : timeStamp;
      history.kind = kind;
      before = null;
      noteText(box, history);
    },
    { signal },
  );
  page.addEventListener(
    'compositionend',
    ({ target, timeStamp }) => {
      const history = isTextBox(target) && histories.get(target);
      if (history) history.changedAt = timeStamp;
    },
    options,
  );
  listenToPageKeys(
    'keydown',
    (event) => {
      const action = undoShortcutOf(event);
      if (!action || !isTextBox(event.target)) return;
      event.preventDefault();
      step(event.target, action);
    },
    { within: 'everywhere', capture: true, signal },
  );
  return () => listening.abort();
}
