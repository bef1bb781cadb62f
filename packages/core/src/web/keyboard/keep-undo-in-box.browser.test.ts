/*
 * Checks in a real browser that each text box undoes and redoes its own changes, whatever was
 * typed elsewhere on the page. `draw` builds a page, starts `keepUndoInBox` on the document and
 * returns a lookup for its elements; the tests then type real keys and compare the texts. The
 * steps are split by time, by kind of change and by selection, so tests that can't rely on the
 * typing speed undo until nothing changes.
 */
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { expect, onTestFinished, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { keepUndoInBox } from './keep-undo-in-box';
import { registerLayer } from './page-keys';
import { writeAsTyped } from './write-as-typed';

function draw(html: string) {
  const root = document.body.appendChild(document.createElement('main'));
  root.innerHTML = html;
  const stop = keepUndoInBox(document);
  onTestFinished(() => {
    stop();
    root.remove();
  });
  return <Type extends HTMLElement = HTMLInputElement>(selector: string) =>
    root.querySelector<Type>(selector)!;
}

const undo = () => userEvent.keyboard('{Control>}z{/Control}');
const redo = () => userEvent.keyboard('{Control>}y{/Control}');

/** Undoes until nothing changes any more, because a busy computer may type in several steps. */
async function undoAll(box: HTMLInputElement) {
  // `text` is undefined at first, so at least one undo is sent. The loop ends with the first undo
  // that leaves the value as it was.
  for (let text; text !== box.value;) {
    text = box.value;
    await undo();
  }
}

test('undo and redo change only the text box that has the focus', async () => {
  const part = draw('<input><div contenteditable="true"></div><textarea>舊</textarea>');
  const [title, text] = [part('input'), part('textarea')];
  await userEvent.type(title, 'memo');
  await userEvent.click(part('div'));
  await userEvent.keyboard('body');
  await userEvent.type(text, 'note');
  title.focus();
  await undoAll(title);
  expect([title.value, part('div').textContent, text.value]).toEqual(['', 'body', 'note舊']);
  expect(document.activeElement).toBe(title);
  // Four letters make at most four steps. Any redo beyond those finds an empty list and does
  // nothing.
  for (let at = 0; at < 4; at += 1) await redo();
  expect(title.value).toBe('memo');
  await userEvent.keyboard('!');
  // Typing `!` has emptied the redo list, so this must not change the text.
  await redo();
  expect(title.value).toBe('memo!');

  text.focus();
  await undoAll(text);
  expect([title.value, text.value]).toEqual(['memo!', '舊']);
});

test('a composed word is undone at once, and a text that the program has changed stays as it is', async () => {
  const part = draw('<input>');
  const box = part('input');
  box.focus();
  await compose('ㄍㄨ');
  await endComposing('估');
  expect(box.value).toBe('估');
  await undo();
  expect(box.value).toBe('');
  await redo();
  expect(box.value).toBe('估');
  // The value no longer equals the text noted after the last change, so the next undo is refused
  // rather than overwriting what the program wrote.
  box.value = '報價單';
  await undo();
  expect(box.value).toBe('報價單');
  // This change drops the older steps, because the text before it is not the noted one. Undo
  // therefore goes back to 報價單 and not to 估.
  await userEvent.keyboard('{End}1');
  await undoAll(box);
  expect(box.value).toBe('報價單');
});

test('words come back that were replaced, deleted or filled over right after they were typed', async () => {
  const box = draw('<input>')('input');
  box.focus();
  // The deletion follows the typing at once, but it is of another kind and starts from a
  // selection, so it becomes a step of its own.
  await userEvent.keyboard('memo{Control>}a{/Control}{Backspace}');
  await undo();
  expect(box.value).toBe('memo');
  await userEvent.keyboard('{End}!{Control>}a{/Control}');
  await compose('ㄍ');
  await endComposing('估');
  await undo();
  expect(box.value).toBe('memo!');
  await userEvent.keyboard('{End}?');
  writeAsTyped(box, '@林怡君 ');
  // The letter must not join the filled-in text, however soon it follows. The first undo takes
  // back the `a`, the second the whole fill.
  await userEvent.keyboard('a');
  await undo();
  expect(box.value).toBe('@林怡君 ');
  await undo();
  expect(box.value).toBe('memo!?');
});

test('a change of a text with thousands of lines is undone at once', async () => {
  const box = draw('<textarea></textarea>')<HTMLTextAreaElement>('textarea');
  const log = Array.from({ length: 10_000 }, (_, at) => `${at} INFO`).join('\n');
  box.value = log;
  box.focus();
  await userEvent.keyboard('!');
  expect(box.value).toHaveLength(log.length + 1);
  const start = performance.now();
  await undo();
  expect(box.value).toBe(log);
  await redo();
  expect(box.value).toHaveLength(log.length + 1);
  // If the browser inserted the lines one by one, this would take minutes.
  expect(performance.now() - start).toBeLessThan(20_000);
});

test('undo in a dialog never changes the text behind it', async () => {
  const part = draw('<div contenteditable="true"></div><section><button>取消</button><input></section>');
  const behind = part('div');
  await userEvent.click(behind);
  await userEvent.keyboard('a');
  const close = registerLayer(() => part('section'));
  // With no text box focused, the browser would pick the editor behind as the one changed last.
  // The registered layer covers it, so the undo is cancelled.
  part('button').focus();
  await undo();
  expect([behind.textContent, document.activeElement]).toEqual(['a', part('button')]);
  part('input').focus();
  // This box has no steps yet. The shortcut is still taken from the browser, which would otherwise
  // go on to the editor's change.
  await undo();
  expect(behind.textContent).toBe('a');
  // Without a dialog and a focused box, the last change is undone.
  part('button').focus();
  close();
  await undo();
  expect(behind.textContent).toBe('');
});

test('what the program adds to a text of many lines can be undone, and the box stays scrolled where it was', async () => {
  const part = draw(`<textarea rows="3">${'行\n'.repeat(60)}</textarea>`);
  const box = part<HTMLTextAreaElement>('textarea');
  const former = box.value;
  box.focus();
  box.scrollTop = 500;
  writeAsTyped(box, `${former}完`);
  expect([box.value, box.scrollTop]).toEqual([`${former}完`, 500]);
  // A step selects the whole text and inserts the former one over it, and the view must not jump
  // while that happens.
  await undo();
  expect([box.value, box.scrollTop]).toEqual([former, 500]);
});
