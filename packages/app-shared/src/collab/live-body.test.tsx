/*
 * Opens several real editors on one shared body in the same page and checks that they end up with
 * the same content, and that carets, undo and half-composed words survive a colleague's changes.
 * Each window has its own Yjs document. A save appends an update to a log in memory and sends it
 * to the room, and the clock moves only when a test passes time. So edits made before the next
 * `settle` happen at the same moment as far as the windows know. Tests compare outlines of the
 * editors, or replay the log into an empty document to see what was really stored.
 */
import type { Editor } from '@tiptap/core';
import { Plugin, TextSelection } from '@tiptap/pm/state';
import { yCursorPluginKey, yUndoPluginKey, yXmlFragmentToProseMirrorRootNode } from '@tiptap/y-tiptap';
import { bytesToBase64 } from '@velmora/core/text/base64';
import { personColourValue } from '@velmora/core/document/person-colour';
import { BODY_WRITTEN, createBodyWriters, WRITER_SHOWN_MS } from '@velmora/core/web/collab/body-writers';
import { createPresence } from '@velmora/core/web/collab/presence';
import { addColumnEnd, addRowEnd } from '@velmora/editor/content-editor/table-commands';
import { applyRemoteUpdate, BODY_FRAGMENT } from '@velmora/editor/collab/body-document';
import { createCollabParts } from '@velmora/editor/collab/collab-parts';
import { defaultBodyDoc } from '@velmora/editor/collab/editor-body';
import { seedBody } from '@velmora/editor/collab/seed-body';
import { caretAfter, caretBefore, outlineOf, positionOf } from '@velmora/test-kit/editor/body-outline';
import { drawEditor } from '@velmora/test-kit/editor/draw-editor';
import { createHandRoom } from '@velmora/test-kit/editor/hand-room';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { describe, expect, onTestFinished, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { cdp, page, userEvent } from 'vitest/browser';
import { Awareness, encodeAwarenessUpdate } from 'y-protocols/awareness';
import * as Y from 'yjs';
import { PresenceRow } from './presence-row';
import { useOthersHere } from './use-others-here';

/**
 * `openWindow` picks a person by index. The id also serves as socket id and as test id of the
 * pane, so two windows with the same index in one body could not be told apart.
 */
const PEOPLE = [
  { id: 'lin', name: '林怡君' },
  { id: 'chen', name: '陳柏翰' },
  { id: 'wu', name: '吳思穎' },
];
const UPDATED = '.page.updated';

/** One body with its update log. Each window has a real editor. `beforeSave` can delay a save or make it fail. */
function openBody(beforeSave = async () => {}) {
  const room = createHandRoom(PEOPLE);
  const timers = createHandTimers();
  // Holds the saved updates in the order in which their saves succeeded. A window that opens later
  // builds its body from this list.
  const log: string[] = [];

  // With `seed`, the window writes a first body itself. Without it, the window shows only what the
  // log holds.
  async function openWindow(at: number, seed?: string) {
    const person = PEOPLE[at]!;
    const channel = room.join(person.id);
    const presence = createPresence(channel, person.id);
    const parts = createCollabParts({ person, channel, presence: () => presence, mayEdit: () => true });
    const drawn = await drawEditor({ docMode: 'collab', extraExtensions: parts.extensions }, (editor) => (
      <div data-test={person.id} className="h-48 w-160 overflow-y-auto p-4">
        {editor}
      </div>
    ));
    const sync = parts.document.startSync({
      channel,
      timers,
      event: UPDATED,
      socketId: () => person.id,
      load: async (draw) => draw(log),
      async sendUpdate(payload) {
        // Runs before the update is stored or sent. If it throws, neither the log nor the room
        // gets the payload, so it stays with the sender until another attempt succeeds.
        await beforeSave();
        log.push(payload);
        room.send(UPDATED, { payload });
      },
    });
    onTestFinished(() => parts.carets?.stop());
    if (seed) seedBody(parts.doc, drawn.editor.schema, defaultBodyDoc(seed));
    // Sync has started and the seed is written before the timers run for the first time. So a
    // seeded window meets the log with content of its own.
    await timers.pass(0);
    return {
      ...drawn,
      ...parts,
      sync,
      channel,
      presence,
      pane: await page.getByTestId(person.id).findElement(),
    };
  }

  // Tests use this as the moment after which an edit has been saved and has reached the other
  // windows.
  return { room, timers, log, openWindow, settle: () => timers.pass(300) };
}

test('two windows that write the first content at once create one body, and undo only takes back a body that was restored', async () => {
  const { openWindow, settle } = openBody();
  // Both windows write the same two lines on their own. If they were merged as separate texts, the
  // body would have four.
  const [first, second] = [await openWindow(0, '一\n二'), await openWindow(1, '一\n二')];
  await settle();
  first.editor.commands.undo();
  expect([outlineOf(first.editor), outlineOf(second.editor)]).toEqual([
    ['一', '二'],
    ['一', '二'],
  ]);

  // With `undoable` false, the replacement adds no undo step, so the undo below must find nothing
  // to take back.
  first.document.replaceBody(defaultBodyDoc('新的'), {
    typed: [],
    undoable: false,
    readAt: '2026-07-15T02:01:00Z',
  });
  first.editor.commands.undo();
  await settle();
  expect(outlineOf(second.editor)).toEqual(['新的']);

  first.document.replaceBody(defaultBodyDoc('還原的'), {
    typed: [],
    undoable: true,
    readAt: '2026-07-15T02:02:00Z',
  });
  await settle();
  expect(outlineOf(second.editor)).toEqual(['還原的']);
  // Goes back exactly one step, to the body before the restored one, and not to the two lines from
  // the start.
  first.editor.commands.undo();
  await settle();
  expect(outlineOf(second.editor)).toEqual(['新的']);
});

test('undo does not take back a replacing body that ends in a heading, and a picture at its start is not selected', async () => {
  const { editor, document: body } = await openBody().openWindow(0, '舊的');
  const content = [
    { type: 'image', attrs: { src: '' } },
    { type: 'heading', content: [{ type: 'text', text: '結論' }] },
  ];
  body.replaceBody({ type: 'doc', content }, { typed: [], undoable: false, readAt: '2026-07-15T02:03:00Z' });
  // The outline marks the caret with "|". It has to be in the heading at index 1, because a
  // selected picture at index 0 would be replaced by the next key.
  expect(outlineOf(editor, true)[1]).toBe('heading(|結論)');
  editor.commands.undo();
  expect(editor.getText().trim()).toBe('結論');
});

test('in a body that has just opened, the caret is at the start', async () => {
  const { openWindow, settle } = openBody();
  const seeded = await openWindow(0, '一\n二\n');
  await settle();
  const loaded = await openWindow(1);
  // Position 0 is before the first paragraph, and 1 is its first place for a letter. The second
  // window had no seed and got its body from the log.
  expect([seeded, loaded].map(({ editor }) => editor.state.selection.from)).toEqual([1, 1]);
});

test('the caret stays at its letter while a colleague types in the line, and keeps its place when the line is deleted', async () => {
  const { openWindow, settle } = openBody();
  // The forty extra lines make the body taller than its pane, so that an unwanted scroll would
  // show in the last check.
  const first = await openWindow(
    0,
    ['開頭', '週五前確認報價', ...Array.from({ length: 40 }, (_, at) => `第 ${at} 行的文字`)].join('\n'),
  );
  await settle();
  const second = await openWindow(1);
  first.editor.view.focus();
  caretAfter(first.editor, '週五前');

  second.editor.commands.insertContentAt(positionOf(second.editor, '週五'), '請在');
  await settle();
  expect(outlineOf(first.editor, true)[1]).toBe('請在週五前|確認報價');

  // The paragraph starts one position before its text. Nine letters plus its start and its end
  // make 11 positions, so the whole line goes and not only its words.
  const from = positionOf(second.editor, '請在') - 1;
  second.editor.commands.deleteRange({ from, to: from + '請在週五前確認報價'.length + 2 });
  await settle();
  // The line that held the caret no longer exists, so the caret goes to the start of the line that
  // took its place.
  expect(outlineOf(first.editor, true)[1]).toBe('|第 0 行的文字');
  expect(first.pane.scrollTop).toBe(0);
});

test("a caret that was moved just before a colleague's change stays there, and the next keystroke replaces no text", async () => {
  const { room, log, openWindow, settle } = openBody();
  const { editor } = await openWindow(0, '開頭\n週五前確認報價\n結尾');
  await settle();
  editor.view.focus();
  // Leaves a wide selection in the editor's state. If it were still in force at the next key, that
  // key would replace everything from the first line up to 報價.
  editor.commands.setTextSelection({ from: 1, to: positionOf(editor, '報價') });
  await new Promise((resolve) => requestAnimationFrame(resolve));

  const theirs = new Y.Doc();
  for (const payload of log) applyRemoteUpdate(theirs, payload);
  // Notes what the copy already contains, so that the encoded update holds only the added
  // paragraph.
  const known = Y.encodeStateVector(theirs);
  theirs.getXmlFragment(BODY_FRAGMENT).push([new Y.XmlElement('paragraph')]);
  const payload = bytesToBase64(Y.encodeStateAsUpdate(theirs, known));

  const lastLine = editor.view.dom.querySelectorAll('p')[2]!;
  // Moves the browser's own selection behind the editor's back. The update is sent in the same
  // breath, before the browser has reported the move, and must not bring the old selection back.
  getSelection()!.collapse(lastLine.firstChild, 2);
  room.send(UPDATED, { payload });
  await userEvent.keyboard('了');
  expect(outlineOf(editor).slice(0, 3)).toEqual(['開頭', '週五前確認報價', '結尾了']);
});

/** Two windows on one body, with the first one's caret in the middle of the second line. */
async function writeTogether() {
  const { openWindow, settle } = openBody();
  const first = await openWindow(0, '開頭\n週五前確認報價\n結尾');
  await settle();
  const second = await openWindow(1);
  // When two people insert at the same place at once, Yjs orders the pieces by client id. Ids are
  // random by default, so fixed ones give the same result in each run.
  [first.doc.clientID, second.doc.clientID] = [2, 1];
  const [mine, theirs] = [first.editor, second.editor];
  mine.view.focus();
  caretAfter(mine, '前確認');
  return { mine, theirs, settle };
}

type Change = (colleague: Editor) => unknown;
/**
 * Puts the colleague's caret in front of `words` and returns an open chain. Nothing happens until
 * the caller ends it with `run()`.
 */
const at = (colleague: Editor, words: string) =>
  colleague.chain().setTextSelection(positionOf(colleague, words));

/** What a colleague does to the line, and the expected body. "|" is the caret. */
const CHANGES_OF_MY_LINE: [string, Change, string[]][] = [
  ['splits it', (them) => at(them, '確認').splitBlock().run(), ['開頭', '週五前', '確認|報價', '結尾']],
  ['joins it', (them) => at(them, '週五').joinBackward().run(), ['開頭週五前確認|報價', '結尾']],
  [
    'makes it a heading',
    (them) => at(them, '週五').setHeading({ level: 1 }).run(),
    ['開頭', 'heading(週五前確認|報價)', '結尾'],
  ],
  ['quotes it', (them) => at(them, '週五').setBlockquote().run(), ['開頭', 'quote(週五前確認|報價)', '結尾']],
  [
    'types in it',
    (them) => at(them, '確認').insertContent('再').run(),
    ['開頭', '週五前再確認|報價', '結尾'],
  ],
];

test.each(CHANGES_OF_MY_LINE)(
  'the caret stays at its letter when a colleague %s',
  async (_, change, body) => {
    const { mine, theirs, settle } = await writeTogether();
    // The colleague knows my text but not my caret, which is between 確認 and 報價. Some of these
    // changes replace the paragraph around the caret, so it has to be found again by its letter.
    change(theirs);
    await settle();
    expect(outlineOf(mine, true)).toEqual(body);
  },
);

/**
 * Each row has the colleague's change, the text that the line starts with, and the expected body.
 * The empty line is a case of its own, because it has no older letter that the caret could hold on
 * to.
 */
const TYPED_LINES: [string, Change, string, string[]][] = [
  [
    'makes a bullet of it',
    (them) => them.commands.toggleBulletList(),
    '週五前',
    ['開頭', 'ul(週五前five words that follow|)', '結尾'],
  ],
  [
    'makes a bullet of it',
    (them) => them.commands.toggleBulletList(),
    '',
    ['開頭', 'ul(five words that follow|)', '結尾'],
  ],
  [
    'makes a bullet of it',
    (them) => them.commands.toggleBulletList(),
    '好',
    ['開頭', 'ul(好five words that follow|)', '結尾'],
  ],
  [
    'makes a heading of it',
    (them) => them.commands.setHeading({ level: 2 }),
    '好',
    ['開頭', 'heading(好five words that follow|)', '結尾'],
  ],
];

test.each(TYPED_LINES)(
  'the caret stays in its line when a colleague %s while text typed there is being saved (%#)',
  async (_, change, line, body) => {
    const { openWindow, settle } = openBody();
    const { editor: mine } = await openWindow(0, `開頭\n${line}\n結尾`);
    await settle();
    const { editor: theirs } = await openWindow(1);
    // The first line takes positions 0 to 3, the second opens at 4, and its text begins at 5. With
    // 週五前 the end is 8, and with an empty line it is 5.
    const lineEnd = 5 + line.length;
    mine.view.focus();
    mine.commands.setTextSelection(lineEnd);
    theirs.commands.setTextSelection(lineEnd);
    await userEvent.keyboard('five words that follow');
    // There is no `settle` after the typing, so the colleague changes a line that does not yet
    // contain the five words.
    change(theirs);
    await settle();
    // The second round leaves time for a change that a window makes in answer to what arrived in
    // the first.
    await settle();
    expect(outlineOf(mine, true)).toEqual(body);
    expect(outlineOf(theirs)).toEqual(outlineOf(mine));
  },
);

test.each(CHANGES_OF_MY_LINE)(
  'a word that is being composed arrives whole, once and in its place when a colleague %s',
  async (_, change, body) => {
    const { mine, theirs, settle } = await writeTogether();
    await compose('ㄒㄧㄣ');
    await settle();
    // Arrives while the input method still owns the text at the caret. If the editor redrew that
    // text now, the composition could break off or be written twice.
    change(theirs);
    await settle();
    await compose('新ㄉ');
    await endComposing('新的');

    // Reuses the expected bodies of the caret test, with the word put in at the caret: "確認|報價"
    // becomes "確認新的|報價".
    await expect.poll(() => outlineOf(mine, true)).toEqual(body.map((line) => line.replace('|', '新的|')));
    await settle();
    expect(outlineOf(theirs)).toEqual(outlineOf(mine));
  },
);

test.each<[string, Change, Change, string[]]>([
  [
    'make a heading of a line',
    (me) => me.commands.setHeading({ level: 1 }),
    (them) => at(them, '確認').setHeading({ level: 1 }).run(),
    ['開頭', 'heading(週五前確認|報價)', '結尾'],
  ],
  [
    'change its kind differently',
    (me) => me.commands.toggleBulletList(),
    (them) => at(them, '確認').setHeading({ level: 1 }).run(),
    ['開頭', 'heading(週五前確認|報價)', '結尾'],
  ],
  [
    'split it',
    (me) => me.commands.splitBlock(),
    (them) => at(them, '報價').splitBlock().run(),
    ['開頭', '週五前確認', '|報價', '結尾'],
  ],
])('no text is doubled when two people %s at the same moment', async (_, change, theirChange, body) => {
  const { mine, theirs, settle } = await writeTogether();
  // Both changes are made before either window hears of the other, so each one starts from the
  // same line. The second `settle` is for what the windows do after the merge.
  change(mine);
  theirChange(theirs);
  await settle();
  await settle();
  expect(outlineOf(mine, true)).toEqual(body);
  expect(outlineOf(theirs)).toEqual(outlineOf(mine));
});

test('a word whose line a colleague deletes while it is being composed is not lost', async () => {
  const { mine, theirs, settle } = await writeTogether();
  await compose('ㄒㄧㄣ');
  await settle();
  // Removes the paragraph itself and not only its letters, so the place where the word is being
  // composed disappears.
  at(theirs, '週五').selectParentNode().deleteSelection().run();
  await settle();
  await endComposing('新的');
  // Without separators between blocks, the check accepts the word in any line, as long as it is
  // there once and between the other two.
  await expect.poll(() => mine.getText({ blockSeparator: '' })).toBe('開頭新的結尾');
});

test.each<[string, (editor: Editor) => unknown]>([
  ['a heading', (editor) => editor.commands.setHeading({ level: 1 })],
  ['a quote', (editor) => editor.commands.setBlockquote()],
  ['a bullet', (editor) => editor.commands.toggleBulletList()],
  ['a to-do', (editor) => editor.commands.toggleTaskList()],
  ['code', (editor) => editor.commands.setCodeBlock()],
  ['a table', (editor) => editor.commands.insertTable({ rows: 2, cols: 2 })],
])("undoing %s keeps a colleague's text in it", async (_, make) => {
  const { mine, theirs, settle } = await writeTogether();
  // Starts a new empty line, so the block made below holds no older text.
  await userEvent.keyboard('{End}{Enter}');
  await settle();
  // Yjs joins changes that follow each other quickly into one undo step. Without this cut, the
  // undo could take back the new line together with the block.
  yUndoPluginKey.getState(mine.state)!.undoManager.stopCapturing();
  make(mine);
  await settle();
  // Both bodies are equal after `settle`, so my caret's position is also valid in the colleague's
  // editor and lies inside the new block.
  theirs.commands.insertContentAt(mine.state.selection.from, '同事的話');
  await settle();
  mine.commands.undo();
  await settle();
  expect(mine.getText()).toContain('同事的話');
  expect(outlineOf(theirs)).toEqual(outlineOf(mine));
  mine.commands.redo();
  expect(mine.getText()).toContain('同事的話');
});

test('one undo takes back a block that was chosen after "/", also if its name was typed slowly', async () => {
  const { mine, theirs, settle } = await writeTogether();
  const { undoManager } = yUndoPluginKey.getState(mine.state)!;
  const before = outlineOf(mine);
  await userEvent.keyboard('{End} new ');
  const written = outlineOf(mine);
  // By time alone, each of these letters would begin an undo step of its own. Choosing the block
  // must still leave one step for the typed name and the block together.
  for (const letter of '/h1') {
    await userEvent.keyboard(letter);
    // As if the last letter had been typed long ago.
    undoManager.lastChange = 1;
  }
  await userEvent.keyboard('{Enter}');
  const chosen = outlineOf(mine);
  expect(chosen.join()).toContain('heading(');
  const steps = [];
  // The first undo removes the heading and "/h1" at once, the second removes " new ", and the two
  // redos bring them back in the opposite order.
  for (const key of ['z', 'z', 'y', 'y']) {
    await userEvent.keyboard(`{Control>}${key}{/Control}`);
    steps.push(outlineOf(mine));
  }
  expect(steps).toEqual([written, before, written, chosen]);
  await settle();
  expect(outlineOf(theirs)).toEqual(chosen);
});

test('redo still works if the editor has added an empty last line after the undo', async () => {
  const { mine, theirs, settle } = await writeTogether();
  mine.commands.focus('end');
  yUndoPluginKey.getState(mine.state)!.undoManager.stopCapturing();
  await userEvent.keyboard('{Enter}- 我的');
  await settle();
  theirs.commands.insertContentAt(positionOf(theirs, '我的') + 2, '同事的');
  await settle();
  // Each undo is followed by a harmless move of the caret, which gives the editor the chance to
  // add its line before the next step.
  for (let step = 0; step < 2; step++) {
    mine.commands.undo();
    // The editor adds the empty line to the document only with its next change.
    mine.commands.setTextSelection(1);
  }
  expect(mine.getText()).not.toContain('我的');
  // In Yjs, a new change of one's own empties the list of steps to redo. If the added line counted
  // as one, this loop would end at once and the text would stay lost.
  while (mine.can().redo()) mine.commands.redo();
  expect(mine.getText()).toContain('我的同事的');
});

test('a slowly composed word is undone in one step, and no half-typed character comes back', async () => {
  const { mine } = await writeTogether();
  // Moves the last change a minute into the past, so that the next one is too late to be joined to
  // it by time.
  const pause = () => (yUndoPluginKey.getState(mine.state)!.undoManager.lastChange -= 60_000);
  await compose('ㄒ');
  pause();
  await compose('ㄒㄧㄣ');
  pause();
  await endComposing('新');
  await expect.poll(() => outlineOf(mine)[1]).toBe('週五前確認新報價');
  // With one step for each pause, this undo would bring back ㄒㄧㄣ. It has to return to the line as
  // it was before the composition.
  mine.commands.undo();
  expect(outlineOf(mine)[1]).toBe('週五前確認報價');
});

test.each([
  '{Shift>}{Home}{/Shift}x',
  '{Shift>}{Home}{/Shift}{Backspace}',
  '{Control>}{Backspace}{/Control}',
])('words that %s deletes right after they were typed come back with one undo', async (keys) => {
  const { mine } = await writeTogether();
  await userEvent.keyboard('typed');
  const typed = outlineOf(mine);
  // The deletion comes so soon after the typing that both would fit into one undo step. The undo
  // would then remove the word for good instead of bringing it back.
  await userEvent.keyboard(keys);
  expect(mine.getText()).not.toContain('typed');
  await userEvent.keyboard('{Control>}z{/Control}');
  expect(outlineOf(mine)).toEqual(typed);
});

test("復原 in the program's menu undoes the person's own last step, as Ctrl+Z does", async () => {
  const { mine, theirs, settle } = await writeTogether();
  await userEvent.keyboard('ab{Enter}c');
  at(theirs, '開頭').insertContent('新的').run();
  await settle();
  // Sends the browser's undo command without a key name, as a menu does, so a shortcut for Ctrl+Z
  // cannot be what answers it.
  await cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', commands: ['undo'] });
  expect(mine.getText()).not.toContain('c');
  // A step to redo shows that the editor's own undo did the work. The browser's undo knows nothing
  // of that history.
  expect(mine.can().redo()).toBe(true);
  expect(outlineOf(mine)[0]).toBe('新的開頭');
});

test("a colleague's caret shows their name when the mouse is over its line, and disappears when they close the window", async () => {
  const { openWindow, settle } = openBody();
  const first = await openWindow(0, '第一行\n第二行');
  await settle();
  const second = await openWindow(1);
  caretBefore(second.editor, '二行');
  // The caret is drawn inside the paragraph, with the name as its first child. So the paragraph's
  // text contains the name between 第 and 二行.
  const label = () => first.pane.querySelector('[data-remote-caret]')?.firstElementChild;
  await expect.poll(() => label()?.closest('p')?.textContent).toBe('第陳柏翰二行');

  await userEvent.hover(label()!.closest('p')!);
  await expect.poll(() => label()?.classList.contains('opacity-0')).toBe(false);
  // Moving to another line only hides the name with a class. The caret element itself stays until
  // the colleague's window stops sending it.
  await userEvent.hover(first.pane.querySelector('p')!);
  await expect.poll(() => label()?.classList.contains('opacity-0')).toBe(true);

  second.carets?.stop();
  await expect.poll(label).toBeUndefined();
});

test("a colleague's caret stays visible while their letters are being sent, and is after them once they have arrived", async () => {
  const { mine, theirs, settle } = await writeTogether();
  // Reads what stands directly before the colleague's caret in my window, which shows its place
  // without counting positions.
  const inFront = () => mine.view.dom.querySelector('[data-remote-caret]')?.previousSibling?.textContent;
  theirs.view.focus();
  caretAfter(theirs, '結');
  await expect.poll(inFront).toBe('結');

  await userEvent.keyboard('abc');
  // The letters are not saved yet, so my body does not contain the letter that the caret now
  // follows. The caret has to wait at its old place and not vanish.
  expect(inFront()).toBe('結');
  await settle();
  await expect.poll(inFront).toBe('結abc');
});

test('while only one person writes, typing renders no carets again', async () => {
  const { editor } = await openBody().openWindow(0, 'one');
  caretAfter(editor, 'one');
  let redraws = 0;
  // Counts the transactions that carry a message for the plugin of the carets. With nobody else in
  // the body, typing should cause none.
  editor.on('transaction', ({ transaction }) => transaction.getMeta(yCursorPluginKey) && redraws++);

  await userEvent.keyboard(' two{Enter}three');
  expect(outlineOf(editor)).toEqual(['one two', 'three']);
  expect(redraws).toBe(0);
});

/** Sends the caret of another person, who claims to be 老闆. */
function whisperCaret(room: ReturnType<typeof createHandRoom>, senderId: string, cursor: unknown): void {
  // The claimed id, name and colour are the same in each call. Only `user_id`, which goes beside
  // the message and not in it, tells who sent it.
  const forged = new Awareness(new Y.Doc());
  forged.setLocalState({ user: { id: 'wu', name: '老闆', colour: 'red' }, cursor });
  room.send(
    'client-awareness',
    { update: [...encodeAwarenessUpdate(forged, [forged.clientID])] },
    { user_id: senderId },
  );
  forged.destroy();
}

test("a presence message shows its sender's own name and colour; one that is broken or from an unknown sender is ignored", async () => {
  const { openWindow, room } = openBody();
  const { pane, editor } = await openWindow(0, '內文');
  const here = { tname: BODY_FRAGMENT, assoc: -1 };
  // The first sender is not among the people in the room, the second sends a position without
  // content, and only the third is known and sends a usable one. So a single caret may appear,
  // with the name and colour that belong to 陳柏翰.
  whisperCaret(room, 'stranger', { anchor: here, head: here });
  whisperCaret(room, 'wu', { anchor: {}, head: null });
  whisperCaret(room, 'chen', { anchor: here, head: here });
  const carets = () => [...pane.querySelectorAll<HTMLElement>('[data-remote-caret]')];
  await expect
    .poll(() => carets().map((bar) => [bar.textContent, bar.style.borderColor]))
    .toEqual([['陳柏翰', personColourValue('chen')]]);
  expect(outlineOf(editor)).toEqual(['內文']);
});

test("what an input method writes behind a selected picture is not doubled if a colleague's caret is above it", async () => {
  const { openWindow, room } = openBody();
  const { doc, editor } = await openWindow(0, '一\n二');
  // The first line takes positions 0 to 2, so 3 is the gap between the two lines, and the picture
  // becomes a block of its own there.
  editor.commands.insertContentAt(3, { type: 'image', attrs: { src: '/storage/1/a.png' } });
  const text = doc.getXmlFragment(BODY_FRAGMENT).toArray()[0] as Y.XmlElement;
  // Ties the caret to the text of the first line, above the picture. Its element is then drawn in
  // front of the place where the input method writes.
  const place = Y.createRelativePositionFromTypeIndex(text.get(0) as Y.XmlText, 0);
  whisperCaret(room, 'wu', { anchor: place, head: place });
  await expect.poll(() => editor.view.dom.querySelector('[data-remote-caret]')).toBeTruthy();

  // Selects the picture itself, so there is no text at the caret. The word needs a new line behind
  // the picture, and must neither replace the picture nor appear twice.
  editor.chain().focus().setNodeSelection(3).run();
  await compose('ㄔ');
  await compose('ㄔㄚ');
  await endComposing('茶');
  await expect.poll(() => outlineOf(editor, true)).toEqual(['一', 'image(/storage/1/a.png)', '茶|', '二']);
});

test('the avatar and the caret of an agent are shown for a while after its last change', async () => {
  const { openWindow, room, timers } = openBody();
  const { pane, channel, presence, writerCaret } = await openWindow(0, '一\n二');
  // The caret is passed as a function, and both the avatar and the caret depend on these writers,
  // so they appear and expire together.
  const writers = createBodyWriters(() => writerCaret, timers);
  writers.listen(channel);
  function Row() {
    return <PresenceRow members={useOthersHere(presence, writers)} cap={2} />;
  }
  await render(<Row />);
  const write = () =>
    room.send(BODY_WRITTEN, { writer: { kind: 'agent', id: 1, name: '助理' }, last_block: 3 });
  const caretLine = () => pane.querySelector('[data-writer-caret="agent:1"]')?.closest('p')?.textContent;

  write();
  await timers.pass(WRITER_SHOWN_MS - 1);
  // Comes one millisecond before the time is up and starts it anew. So the caret is still there
  // after almost twice `WRITER_SHOWN_MS`.
  write();
  await timers.pass(WRITER_SHOWN_MS - 1);
  expect(caretLine()).toBe('二助理');
  // Two colleagues and the agent are three members. With a cap of 2, one of them is folded into
  // the count.
  await expect.element(page.getByRole('img', { name: '還有 1 人' })).toBeVisible();

  // The last millisecond ends the agent's time. As 陳柏翰 leaves too, only one face remains.
  await timers.pass(1);
  room.send('leaving', PEOPLE[1]);
  expect(caretLine()).toBeUndefined();
  await expect
    .poll(() =>
      page
        .getByTestId('presence-row')
        .getByRole('img')
        .elements()
        .map((face) => face.ariaLabel),
    )
    .toEqual(['吳思穎']);
});

describe("content that this version's editor does not know", () => {
  /** Two windows on a body, and a newer client that changes it with `change`. */
  async function openBesideNewerClient(change: (body: Y.XmlFragment) => void) {
    const { openWindow, settle, room, log } = openBody();
    const mine = await openWindow(0, '一行字\n結尾');
    await settle();
    const theirs = await openWindow(1);
    // Builds the body from the log alone, so `saved` shows what is stored and not what an editor
    // has made of it.
    const onSite = () => {
      const doc = new Y.Doc();
      for (const payload of log) applyRemoteUpdate(doc, payload);
      return doc;
    };

    const newer = onSite();
    // Has to be taken before `change`, because the payload is the difference from this state.
    const before = Y.encodeStateVector(newer);
    change(newer.getXmlFragment(BODY_FRAGMENT));
    const payload = bytesToBase64(Y.encodeStateAsUpdate(newer, before));
    // The newer client has no editor and no sync, so the update is stored and sent by hand. The
    // log serves windows that open later, and the room those that are already open.
    log.push(payload);
    room.send(UPDATED, { payload });
    await settle();
    return {
      mine,
      theirs,
      settle,
      openWindow,
      saved: () => onSite().getXmlFragment(BODY_FRAGMENT).toJSON(),
    };
  }
  const firstLine = (body: Y.XmlFragment) => body.get(0) as Y.XmlElement;

  // Each row has the name, the change, words that must be visible in the editor, and a pattern for
  // the stored body.
  test.each<[string, (body: Y.XmlFragment) => void, string, RegExp]>([
    [
      'a mark and an attribute',
      (body) => {
        // Covers the first two of the three letters, so the mark ends in the middle of the text.
        (firstLine(body).get(0) as Y.XmlText).format(0, 2, { glow: { colour: 'red' } });
        firstLine(body).setAttribute('mood', 'calm');
      },
      '一行',
      /<paragraph mood="calm"><glow colour="red">一行<\/glow>字/,
    ],
    [
      'a block with words',
      (body) => {
        const [callout, line] = [new Y.XmlElement('callout'), new Y.XmlElement('paragraph')];
        line.insert(0, [new Y.XmlText('重要')]);
        callout.insert(0, [line]);
        body.insert(0, [callout]);
      },
      '重要',
      /<callout><paragraph>重要<\/paragraph><\/callout>/,
    ],
    [
      'a piece of a line',
      (body) => firstLine(body).insert(1, [new Y.XmlElement('stamp'), new Y.XmlText('後面')]),
      '後面',
      /一行字<stamp><\/stamp>後面/,
    ],
    [
      'a list item that begins with code',
      (body) => {
        // The three kinds of block exist in the editor too. What is unusual is a list item whose
        // first child is code.
        const [list, item, code] = ['bulletList', 'listItem', 'codeBlock'].map(
          (name) => new Y.XmlElement(name),
        );
        code!.insert(0, [new Y.XmlText('npm test')]);
        item!.insert(0, [code!]);
        list!.insert(0, [item!]);
        body.insert(0, [list!]);
      },
      'npm test',
      /<codeblock>npm test<\/codeblock>/,
    ],
  ])('%s stays in the body while others write around it', async (_, change, words, kept) => {
    const { mine, theirs, settle, openWindow, saved } = await openBesideNewerClient(change);
    expect(mine.editor.view.dom.textContent).toContain(words);
    // Goes between 一 and 行, so in the first row the colleague writes in the middle of the unknown
    // mark.
    theirs.editor.commands.insertContentAt(positionOf(theirs.editor, '一行') + 1, '〇');
    mine.editor.commands.insertContentAt(positionOf(mine.editor, '結尾'), '在');
    await settle();
    mine.editor.commands.insertContentAt(0, '<p>開頭</p>');
    // Puts the caret right after 字. In the row with a piece in the line, this is directly in front
    // of that piece.
    mine.editor.commands.focus(positionOf(mine.editor, '字') + 1);
    // The editor takes the focus in the next frame. Until then, the other window has it.
    await expect.poll(() => mine.editor.view.hasFocus()).toBe(true);
    await userEvent.keyboard('x');
    await settle();
    expect(saved()).toContain('字x');
    // The added letters may split the kept text, so they are removed first. What remains must
    // still have the unknown parts exactly as the pattern has them.
    expect(saved().replace(/[〇x]/g, '')).toMatch(kept);
    expect(JSON.stringify(mine.editor.getJSON()).replace('〇', '')).toContain(words);
    // The third window has seen none of the edits and loads everything from the log, so content
    // that only survived in an open editor would be missing here.
    expect(outlineOf((await openWindow(2)).editor)).toEqual(outlineOf(mine.editor));
  });

  test('creating and restoring a body keeps blocks that this version does not know', async () => {
    // Opened without a seed, because `seed` below has to write the first content of the body.
    const { editor, document: body } = await openBody().openWindow(0);
    const callout = { type: 'callout', content: [{ type: 'text', text: '重要' }] };
    const content = [
      callout,
      { type: 'paragraph', content: [{ type: 'text', text: '看' }, { type: 'stamp' }] },
    ];
    body.seed({ type: 'doc', content });
    expect(editor.getJSON().content).toMatchObject(content);
    body.replaceBody(
      { type: 'doc', content: [callout] },
      { typed: [], undoable: false, readAt: '2026-07-15T02:04:00Z' },
    );
    expect(editor.getJSON().content[0]).toMatchObject(callout);
  });

  test('an unknown block can be moved, and a version that knows it finds it unchanged', async () => {
    const { mine, theirs, settle } = await openBesideNewerClient((body) => {
      const callout = new Y.XmlElement('callout');
      callout.insert(0, [new Y.XmlText('重要')]);
      body.insert(0, [callout]);
    });
    const { tr, doc } = mine.editor.state;
    const moved = doc.firstChild!;
    // `tr.doc` is read after `delete` has run, so the size is that of the shortened document and
    // the block lands at its very end.
    mine.editor.view.dispatch(tr.delete(0, moved.nodeSize).insert(tr.doc.content.size, moved));
    await settle();
    const words = [{ type: 'text', text: '重要' }];
    expect(theirs.editor.getJSON().content).toContainEqual({ type: 'callout', attrs: {}, content: words });
  });

  test('a table cell over a hundred million columns freezes no window', async () => {
    const { mine, openWindow } = await openBesideNewerClient((body) => {
      const [table, row, cell] = ['table', 'tableRow', 'tableCell'].map((name) => new Y.XmlElement(name));
      cell!.setAttribute('colspan', 100_000_000 as never);
      cell!.insert(0, [new Y.XmlElement('paragraph')]);
      row!.insert(0, [cell!]);
      table!.insert(0, [row!]);
      body.insert(0, [table!]);
    });
    // One window receives the table as a change and the other loads it from the log. Both must
    // limit the width to 1000 columns.
    for (const { editor } of [mine, await openWindow(2)])
      expect(editor.state.doc.firstChild!.firstChild!.firstChild!.attrs.colspan).toBe(1000);
  });

  test('a table with one long row and many short ones is stored unchanged, and not filled with thousands of cells', async () => {
    const { mine, theirs, saved, openWindow, settle } = await openBesideNewerClient((body) => {
      // The first row has 110 cells and the other hundred have one. Making them equally long would
      // take 100 × 109 = 10,900 new cells.
      const rows = Array.from({ length: 101 }, (_, at) => {
        const row = new Y.XmlElement('tableRow');
        const cells = Array.from({ length: at === 0 ? 110 : 1 }, () => new Y.XmlElement('tableCell'));
        for (const cell of cells) cell.insert(0, [new Y.XmlElement('paragraph')]);
        row.insert(0, cells);
        return row;
      });
      const table = new Y.XmlElement('table');
      table.insert(0, rows);
      body.insert(0, [table]);
    });
    const before = saved();
    for (const { editor } of [mine, await openWindow(2)]) {
      expect(editor.view.dom.querySelectorAll('td')).toHaveLength(0);
      // One position before the end is inside the last paragraph. Both windows write there before
      // any time passes, which gives the two letters below.
      editor.commands.insertContentAt(editor.state.doc.content.size - 1, '字');
    }
    await settle();
    expect(saved()).toContain('字字');
    // Apart from those two letters, the stored body must be the same string as before, so neither
    // window has written its own form of the table.
    expect(saved().replace('字字', '')).toBe(before);

    const { tr, doc } = mine.editor.state;
    mine.editor.view.dispatch(
      tr.delete(0, doc.firstChild!.nodeSize).insert(tr.doc.content.size, doc.firstChild!),
    );
    await settle();
    expect(theirs.editor.view.dom.querySelectorAll('td')).toHaveLength(0);
  });

  test.each<[string, (body: Y.XmlFragment) => void]>([
    ['words outside any block', (body) => body.insert(1, [new Y.XmlText('裸字')])],
    [
      'an object among the letters',
      (body) => (firstLine(body).get(0) as Y.XmlText).insertEmbed(1, { map: 1 }),
    ],
  ])('%s makes the body read-only, and nothing of it is lost', async (_, change) => {
    const { mine, openWindow, saved, settle } = await openBesideNewerClient(change);
    const before = saved();
    const late = await openWindow(2);
    for (const { editor } of [mine, late]) {
      // Read-only stops a person's typing, but commands can still be run from code. So the edits
      // below are tried all the same, and the stored body shows whether they got through.
      expect(editor.isEditable).toBe(false);
      editor.commands.insertContentAt(1, '字');
      editor.commands.setTextSelection(1);
    }
    await settle();
    expect(saved()).toBe(before);

    // The body can still be replaced with a version from the history.
    const told: boolean[] = [];
    // Listens in the window that does not do the replacing, so the single `false` shows that the
    // new body has reached it and can be drawn.
    late.document.onUndrawable((isUndrawable) => told.push(isUndrawable));
    mine.document.replaceBody(defaultBodyDoc('還原的'), {
      typed: [],
      undoable: false,
      readAt: '2026-07-15T02:05:00Z',
    });
    await settle();
    expect([saved(), told]).toEqual(['<paragraph>還原的</paragraph>', [false]]);
  });
});

test("an editor that fails to draw a colleague's change becomes read-only, and deletes nothing of it", async () => {
  const { openWindow, settle, log } = openBody();
  const [mine, theirs] = [await openWindow(0, '前'), await openWindow(1, '前')];
  await settle();
  let fails = false;
  // Throws while the editor applies a change to the document, which leaves the colleague's words
  // in the Yjs document but not on the screen.
  const failing = new Plugin({
    appendTransaction(transactions) {
      if (fails && transactions.some((each) => each.docChanged)) throw new Error('It cannot be drawn.');
      return null;
    },
  });
  mine.editor.registerPlugin(failing);
  fails = true;
  theirs.editor.commands.insertContentAt(1, '同事的字');
  await settle();
  // From here on the editor could draw again, but it still shows the old body. If it wrote that
  // body back, the colleague's words would be deleted.
  fails = false;
  mine.editor.commands.insertContentAt(1, '我');
  await settle();
  expect(mine.editor.isEditable).toBe(false);
  const saved = new Y.Doc();
  for (const payload of log) applyRemoteUpdate(saved, payload);
  expect(saved.getXmlFragment(BODY_FRAGMENT).toJSON()).toContain('同事的字');
});

test('a pasted table whose merged cells overlap gets no more cells', async () => {
  const { editor } = await openBody().openWindow(0, '一');
  // Each of the nine rows has a cell over nine columns, where 乙 already covers columns 2 to 10
  // down to the last row. With 甲 and 乙, this makes 1 + 1 + 9 = 11 cells, and repairing the overlap
  // must add none.
  const rows = '<tr><td colspan="9">丙</td></tr>'.repeat(9);
  editor.view.pasteHTML(`<table><tr><td>甲</td><td colspan="9" rowspan="10">乙</td></tr>${rows}</table>`);
  expect(editor.view.dom.querySelectorAll('td')).toHaveLength(11);
});

test('if one person adds a column to a table while another adds a row, it gets one of each', async () => {
  const { openWindow, settle } = openBody();
  const [mine, theirs] = [(await openWindow(0, '前')).editor, (await openWindow(1, '前')).editor];
  const rows = '<tr><td>早班</td><td rowspan="2">二樓</td></tr><tr><td>晚班</td></tr>';
  mine.commands.insertContentAt(3, `<table><tr><th>班別</th><th>備註</th></tr>${rows}</table>`);
  await settle();
  caretAfter(mine, '班別');
  caretAfter(theirs, '早班');
  // The column and the row are added before either window hears of the other. Neither change can
  // contain the cell where the two cross, so it has to be filled in after the merge.
  addColumnEnd(mine);
  addRowEnd(theirs);
  // The editor repairs a table whenever the document changes. These changes must not make it repair the table again.
  for (let key = 0; key < 3; key++) {
    await settle();
    mine.commands.insertContent('一');
    theirs.commands.insertContent('二');
  }
  await settle();
  // Four rows and three columns. The row of 晚班 lists only two cells because 二樓 reaches down into
  // it, and a second repair would show up as further empty cells.
  expect(outlineOf(mine)[1]).toBe(
    'table(row(班別一一一; 備註; ); row(早班二二二; 二樓; ); row(晚班; ); row(; ; ))',
  );
  expect(outlineOf(theirs)).toEqual(outlineOf(mine));
});

test('after random edits with late and failed saves, three editors show the body of the log', async () => {
  // A fixed start makes the same sequence of numbers in each run. Edits and saves draw from the
  // same sequence, so one more call anywhere changes everything that follows.
  let state = 20_261_226;
  // Returns a whole number from 0 to `below` - 1. The product stays under 2^53, so no digits are
  // lost.
  const random = (below: number) => (state = (state * 48_271) % 2_147_483_647) % below;
  const body = openBody(async () => {
    // Each save takes up to two seconds of the hand-driven clock, and about one in four then
    // fails. Edits are less than 400 ms apart, so many are made while older ones are still on
    // their way.
    await new Promise<void>((resolve) => body.timers.after(random(2000), resolve));
    if (random(4) === 0) throw new Error('The site did not answer.');
  });
  const windows = [
    await body.openWindow(0, '甲乙丙'),
    await body.openWindow(1, '甲乙丙'),
    await body.openWindow(2, '甲乙丙'),
  ];

  for (let edit = 0; edit < 300; edit++) {
    const { editor } = windows[random(3)]!;
    const from = random(editor.state.doc.content.size);
    // A random position can lie between two blocks, where no caret can stand. `between` looks for
    // the nearest valid text selection.
    const near = TextSelection.between(
      editor.state.doc.resolve(from),
      editor.state.doc.resolve(Math.min(from + random(3), editor.state.doc.content.size)),
    );
    const { commands } = editor;
    commands.setTextSelection(near);
    // The edits are wrapped in functions so that only the chosen one runs.
    const edits = [
      () => commands.insertContent(`字${edit}`),
      () => commands.insertContent(`word ${edit}`),
      () => commands.splitBlock(),
      () => commands.deleteSelection(),
      () => commands.toggleBold(),
      () => commands.toggleBulletList(),
    ];
    edits[random(edits.length)]!();
    await body.timers.pass(random(400));
  }
  // A failed save stays unsent, so time has to pass until each window has got rid of all its
  // updates. Before that, the log would lack some of them.
  while (windows.some(({ sync }) => sync.unsent().bytes > 0)) await body.timers.pass(30_000);

  await windows[2]!.expectError('Failed to save an update');
  const saved = new Y.Doc();
  for (const payload of body.log) applyRemoteUpdate(saved, payload);
  for (const { editor } of windows) {
    // Compares each editor with the log and not with the other editors, because three equal
    // windows could still all differ from what is stored.
    expect(editor.getJSON()).toEqual(
      yXmlFragmentToProseMirrorRootNode(saved.getXmlFragment(BODY_FRAGMENT), editor.schema).toJSON(),
    );
  }
  // Three nearly empty bodies would also be equal. This makes sure that the random edits have left
  // enough text for the comparison to mean something.
  expect(windows[0]!.editor.getText().length).toBeGreaterThan(100);
});
