import { Editor } from '@tiptap/core';
import type { Node } from '@tiptap/pm/model';
import { yUndoPluginKey } from '@tiptap/y-tiptap';
import { bytesToBase64 } from '@velmora/core/text/base64';
import { isRemote } from '@velmora/core/document/update-origin';
import { seededNumbers } from '@velmora/test-kit/seeded-numbers';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import * as Y from 'yjs';
import { buildExtensions } from '../../content-editor/build/build-extensions';
import { loadEditorLibs } from '../../content-editor/build/editor-libs';
import { applyLog, applyRemoteUpdate } from '../body-document';
import { createCollabParts } from '../collab-parts';

const libs = await loadEditorLibs();

/** A window that only sends and receives updates when the test says so. */
function openWindow(log: string[], clientId: number) {
  const { doc, document, extensions } = createCollabParts({
    person: null,
    channel: null,
    presence: () => null,
    mayEdit: () => true,
  });
  const options = { placeholder: '', undoRedo: false, extras: extensions };
  const editor = new Editor({ extensions: buildExtensions(libs, options), injectCSS: false });
  let unsent: Uint8Array[] = [];
  let receivedCount = 0;
  doc.clientID = clientId;
  doc.on('update', (update: Uint8Array, origin: unknown) => {
    if (!isRemote(origin)) unsent.push(update);
  });
  return {
    doc,
    document,
    editor,
    isBehind: () => unsent.length > 0 || receivedCount < log.length,
    send(losesResponse = false) {
      if (unsent.length > 0) log.push(bytesToBase64(Y.mergeUpdates(unsent)));
      if (!losesResponse) unsent = [];
    },
    receive(count: number) {
      for (const update of log.slice(receivedCount, receivedCount + count)) applyRemoteUpdate(doc, update);
      receivedCount = Math.min(receivedCount + count, log.length);
    },
    readLog() {
      applyLog(doc, log);
      receivedCount = log.length;
    },
  };
}

type Window = ReturnType<typeof openWindow>;

function settle(windows: readonly Window[]): void {
  while (windows.some((each) => each.isBehind()))
    for (const each of windows) {
      each.send();
      each.receive(Infinity);
    }
}

function placesOf({ state }: Editor, isWanted: (node: Node, parent: Node | null) => boolean) {
  const places: { pos: number; node: Node }[] = [];
  state.doc.descendants((node, pos, parent) => {
    if (isWanted(node, parent)) places.push({ pos, node });
  });
  return places;
}

function changesOfLines(below: (limit: number) => number) {
  const pick = <T>(list: readonly T[]) => list[below(list.length)]!;
  function moveCaret(editor: Editor, toStart = false): void {
    const { pos, node } = pick(placesOf(editor, ({ isTextblock }) => isTextblock));
    editor.commands.setTextSelection(pos + 1 + (toStart ? 0 : below(node.content.size + 1)));
  }
  function drag(editor: Editor): void {
    const { doc, tr } = editor.state;
    const { pos, node } = pick(placesOf(editor, (_, parent) => parent === doc));
    tr.delete(pos, pos + node.nodeSize);
    editor.view.dispatch(tr.insert(pick([0, tr.doc.content.size]), node));
  }
  const changes: ((editor: Editor) => unknown)[] = [
    ({ commands }) => commands.splitListItem('listItem') || commands.splitBlock(),
    (editor) => (moveCaret(editor, true), editor.commands.joinBackward()),
    ({ commands }) => commands.toggleHeading({ level: 2 }),
    ({ commands }) => commands.toggleBulletList(),
    ({ commands }) => commands.toggleBlockquote(),
    ({ commands }) => commands.setHardBreak(),
    drag,
  ];
  return { pick, moveCaret, changes };
}

/** Drags the first line to the end. */
function drag({ view }: Editor): void {
  const line = view.state.doc.child(0);
  const tr = view.state.tr.delete(0, line.nodeSize);
  view.dispatch(tr.insert(tr.doc.content.size, line));
}

function redoAll({ editor }: Window): void {
  const { undoManager } = yUndoPluginKey.getState(editor.state)!;
  while (undoManager.redoStack.length > 0) editor.commands.redo();
}

/**
 * All windows type, and split, join, retype and drag lines. Every typed letter is different. A window that undoes
 * something redoes it before it does anything else.
 */
function writeTogether(seed: number, windowCount: number, undoes = false) {
  const below = seededNumbers(seed);
  const chance = (percent: number) => below(100) < percent;
  const { pick, moveCaret, changes } = changesOfLines(below);
  const log: string[] = [];
  const windows = Array.from({ length: windowCount }, () => openWindow(log, 1 + below(1e9)));
  let typed = '';
  function letters(count: number): string {
    const start = 0x4e00 + typed.length;
    const made = String.fromCharCode(...Array.from({ length: count }, (_, at) => start + at));
    typed += made;
    return made;
  }

  const [first] = windows;
  first!.editor.commands.setContent(
    `<p>${letters(8)}</p><ul><li><p>${letters(5)}</p></li><li><p>${letters(5)}</p></li></ul><p>${letters(6)}</p>`,
  );
  settle(windows);
  yUndoPluginKey.getState(first!.editor.state)!.undoManager.clear();

  let here = windows;
  for (let step = 0; step < 120; step++) {
    const { editor } = pick(here);
    const { undoManager } = yUndoPluginKey.getState(editor.state)!;
    if (undoManager.redoStack.length > 0) editor.commands.redo();
    else if (undoes && chance(20)) editor.commands.undo();
    else if (chance(10)) moveCaret(editor);
    else if (chance(20)) pick(changes)(editor);
    else editor.commands.insertContent(letters(1));
    for (const each of here) {
      if (chance(20)) each.send(chance(10));
      if (chance(20)) each.receive(1 + below(3));
      if (chance(2)) each.readLog();
    }
    // The last window closes when everything that it knows is saved. The others may still have to correct its lines.
    if (step === 80 && here.length > 2) {
      here.slice(-1).forEach(redoAll);
      settle(here.slice(-1));
      here = here.slice(0, -1);
    }
  }
  here.forEach(redoAll);
  settle(here);

  const bodies = here.map(({ editor }) => editor.getText({ blockSeparator: '' }));
  for (const { editor } of windows) editor.destroy();
  return { bodies, typed };
}

test.each([
  ['change lines in which others type', false],
  ['also undo and redo their changes', true],
])('no letter is lost or duplicated when several people %s', (_, undoes) => {
  // In series 48 and 76, the editor deletes nested lists that a redo has left empty. In series 3050, the binding joins
  // texts together with what somebody types there.
  for (const seed of [...Array.from({ length: 12 }, (_, index) => index + 1), 48, 76, 3050]) {
    const { bodies, typed } = writeTogether(seed, undoes ? 2 : 2 + (seed % 2), undoes);
    expect([...bodies[0]!.replaceAll('\n', '')].sort().join(''), `seed ${seed}`).toBe(typed);
    expect(new Set(bodies).size).toBe(1);
  }
});

test('nothing is corrected if everybody has received everything before each change', () => {
  for (let seed = 1; seed < 10; seed++) {
    const below = seededNumbers(seed);
    const { pick, moveCaret, changes } = changesOfLines(below);
    const log: string[] = [];
    const windows = [openWindow(log, 1 + below(1e9)), openWindow(log, 1 + below(1e9))];
    windows[0]!.editor.commands.setContent(
      '<p>一二三</p><ul><li><p>四五</p></li><li><p>六</p></li></ul><p>七</p>',
    );
    settle(windows);
    for (let step = 0; step < 60; step++) {
      const { editor } = pick(windows);
      if (below(4) === 0) moveCaret(editor);
      if (below(2) === 0) pick([...changes, () => editor.commands.undo()])(editor);
      else editor.commands.insertContent('字');
      const shown = editor.getHTML();
      settle(windows);
      for (const each of windows) expect(each.editor.getHTML(), `seed ${seed}, step ${step}`).toBe(shown);
    }
    for (const { editor } of windows) editor.destroy();
  }
});

test('an undo and a redo of one person change nothing, and the body opened again is the same', () => {
  // In series 131, an undo finds the old neighbours of its letters in another order.
  for (const seed of [...Array.from({ length: 20 }, (_, index) => index + 1), 131]) {
    const below = seededNumbers(seed);
    const { pick, moveCaret, changes } = changesOfLines(below);
    const log: string[] = [];
    const mine = openWindow(log, 1 + below(1e9));
    const { editor } = mine;
    editor.commands.setContent('<p>w0y w1y</p><ul><li><p>w2y</p></li></ul><p>w3y</p>');
    const { undoManager } = yUndoPluginKey.getState(editor.state)!;
    const steps = [
      () => moveCaret(editor),
      () => pick(changes)(editor),
      () => editor.commands.undo(),
      () => editor.commands.redo(),
      // The same letters occur again and again, as in every text.
      () => editor.commands.insertContent(`w${below(100)}y `),
      () => undoManager.stopCapturing(),
      () => mine.send(),
    ];
    for (let step = 0; step < 80; step++) {
      pick(steps)();
      if (step % 8 > 0 || seed === 131) continue;
      undoManager.stopCapturing();
      const shown = editor.getHTML();
      const { length } = undoManager.redoStack;
      for (let count = 0; count < 3; count++) editor.commands.undo();
      while (undoManager.redoStack.length > length) editor.commands.redo();
      expect(editor.getHTML(), `undone and redone, seed ${seed}, step ${step}`).toBe(shown);
    }
    mine.send();
    const reopened = openWindow(log, 1 + below(1e9));
    reopened.readLog();
    expect(reopened.editor.getHTML(), `seed ${seed}`).toBe(editor.getHTML());
    for (const each of [editor, reopened.editor]) each.destroy();
  }
});

test('a redo restores the lines that its step had changed, also if a colleague has changed others of that step', () => {
  for (const seed of [76, 123]) {
    const below = seededNumbers(seed);
    const { pick, moveCaret, changes } = changesOfLines(below);
    const log: string[] = [];
    const windows = [openWindow(log, 1 + below(1e9)), openWindow(log, 1 + below(1e9))];
    const mine = windows[0]!.editor;
    mine.commands.setContent('<p>一二三四</p><ul><li><p>五六</p></li><li><p>七八</p></li></ul><p>九十</p>');
    settle(windows);
    const { undoManager } = yUndoPluginKey.getState(mine.state)!;
    undoManager.clear();
    undoManager.captureTimeout = Infinity;
    const letters = () => [...mine.getText({ blockSeparator: '' })].sort().join('');
    let typed = 0x4e50;
    for (let step = 0; step < 60; step++) {
      const { editor } = windows[below(3) > 0 ? 0 : 1]!;
      if (below(3) === 0) moveCaret(editor);
      if (below(2) === 0) pick(changes)(editor);
      else editor.commands.insertContent(String.fromCharCode(typed++));
      if (below(2) === 0) undoManager.stopCapturing();
      if (below(3) > 0) settle(windows);
      if (step % 6 < 5) continue;
      const shown = letters();
      const { length } = undoManager.redoStack;
      for (let count = 1 + below(9); count > 0; count--) mine.commands.undo();
      while (undoManager.redoStack.length > length) mine.commands.redo();
      expect(letters(), `seed ${seed}, step ${step}`).toBe(shown);
    }
    for (const { editor } of windows) editor.destroy();
  }
});

test.each<[string, string, ((editor: Editor) => unknown)[], (editor: Editor) => unknown]>([
  [
    'has typed in the empty line below',
    '<p>一二<br></p>',
    [({ commands }) => commands.toggleBulletList(), ({ commands }) => commands.toggleBulletList()],
    ({ commands }) => commands.insertContentAt(6, '新'),
  ],
  [
    'has taken the line out of its list',
    '<p>一二</p><p>三</p>',
    [({ commands }) => commands.toggleBulletList(), ({ commands }) => commands.setHardBreak()],
    ({ commands }) => commands.setTextSelection(3) && commands.toggleBulletList(),
  ],
])(
  'undo and redo neither lose, double nor move letters of a line if a colleague %s',
  (_, body, changes, colleaguesChange) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [mine, colleague] = windows;
    mine!.editor.commands.setContent(body);
    mine!.editor.commands.setTextSelection(2);
    const { undoManager } = yUndoPluginKey.getState(mine!.editor.state)!;
    for (const change of changes) {
      undoManager.stopCapturing();
      change(mine!.editor);
    }
    settle(windows);
    colleaguesChange(colleague!.editor);
    settle(windows);
    const shown = mine!.editor.getHTML();
    for (const _change of changes) mine!.editor.commands.undo();
    for (const _change of changes) mine!.editor.commands.redo();
    expect(mine!.editor.getHTML()).toBe(shown);
    for (const { editor } of windows) editor.destroy();
  },
);

test.each<[string, (editor: Editor) => unknown, number, string]>([
  ['a heading', ({ commands }) => commands.setHeading({ level: 2 }), 3, '<h2>一二舊新三四</h2><p>五</p>'],
  [
    'a quote',
    ({ commands }) => commands.toggleBlockquote(),
    4,
    '<blockquote><p>一二舊新三四</p></blockquote><p>五</p>',
  ],
  ['a new line', ({ commands }) => commands.splitBlock(), 5, '<p>一</p><p>二舊新三四</p><p>五</p>'],
])(
  'a redo restores %s in which a colleague has typed before and after the undo, and no letter moves',
  (_, change, place, expected) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [mine, colleague] = windows;
    mine!.editor.commands.setContent('<p>一二三四</p><p>五</p>');
    settle(windows);
    yUndoPluginKey.getState(mine!.editor.state)!.undoManager.clear();
    mine!.editor.commands.setTextSelection(2);
    change(mine!.editor);
    settle(windows);
    colleague!.editor.commands.insertContentAt(place, '舊');
    settle(windows);
    mine!.editor.commands.undo();
    settle(windows);
    colleague!.editor.commands.insertContentAt(4, '新');
    settle(windows);
    mine!.editor.commands.redo();
    settle(windows);
    for (const { editor } of windows) expect(editor.getHTML()).toBe(expected);
    for (const { editor } of windows) editor.destroy();
  },
);

test('a redo puts words back into their own line after a colleague has typed and deleted something', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows.map(({ editor }) => editor);
  mine!.commands.setContent('<p>一二</p><p>三四</p>');
  settle(windows);
  const { undoManager } = yUndoPluginKey.getState(mine!.state)!;
  undoManager.clear();
  const lastLine = () => mine!.state.doc.content.size - 1;
  function typeAndDelete(place: number): void {
    settle(windows);
    colleague!.commands.insertContentAt(place, '同');
    settle(windows);
    colleague!.commands.deleteRange({ from: place, to: place + 1 });
    settle(windows);
  }
  function undoAndRedo(): void {
    const shown = mine!.getHTML();
    mine!.commands.undo();
    typeAndDelete(1);
    mine!.commands.redo();
    settle(windows);
    for (const { editor } of windows) expect(editor.getHTML()).toBe(shown);
  }
  mine!.chain().setTextSelection(6).toggleBlockquote().run();
  undoAndRedo();
  typeAndDelete(lastLine());
  undoAndRedo();
  undoManager.stopCapturing();
  mine!.commands.insertContentAt(lastLine(), '五');
  undoAndRedo();
  for (const { editor } of windows) editor.destroy();
});

test('an undo puts deleted words back beside their neighbours, with their format, after a colleague has split the line', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows;
  mine!.editor.commands.setContent('<p>一二三<strong>四</strong>五</p>');
  settle(windows);
  yUndoPluginKey.getState(mine!.editor.state)!.undoManager.clear();
  mine!.editor.commands.deleteRange({ from: 4, to: 5 });
  settle(windows);
  colleague!.editor.chain().setTextSelection(3).splitBlock().run();
  settle(windows);
  mine!.editor.commands.undo();
  settle(windows);
  for (const { editor } of windows)
    expect(editor.getHTML()).toBe('<p>一二</p><p>三<strong>四</strong>五</p>');
  mine!.editor.commands.redo();
  settle(windows);
  for (const { editor } of windows) expect(editor.getHTML()).toBe('<p>一二</p><p>三五</p>');
  for (const { editor } of windows) editor.destroy();
});

test('a new heading in which a colleague has written stays as it is after an undo', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows;
  mine!.editor.commands.setContent('<p>一</p>');
  settle(windows);
  yUndoPluginKey.getState(mine!.editor.state)!.undoManager.clear();
  mine!.editor.commands.insertContentAt(3, '<h3></h3>');
  settle(windows);
  colleague!.editor.commands.insertContentAt(4, '同事');
  settle(windows);
  for (const command of ['undo', 'redo'] as const) {
    mine!.editor.commands[command]();
    expect(mine!.editor.getHTML(), command).toContain('<p>一</p><h3>同事</h3>');
  }
  for (const { editor } of windows) editor.destroy();
});

test('undo and redo restore every letter, also of words that the site has sent back meanwhile', () => {
  const mine = openWindow([], 1);
  const { editor } = mine;
  const { undoManager } = yUndoPluginKey.getState(editor.state)!;
  const undoAndRedo = (count: number) => {
    for (let done = 0; done < count; done++) editor.commands.undo();
    for (let done = 0; done < count; done++) editor.commands.redo();
  };
  editor.commands.setContent('<p>一</p>');
  undoManager.stopCapturing();
  editor.commands.insertContentAt(3, '<p>二</p>');
  undoManager.stopCapturing();
  for (const letter of '三四五') {
    editor.commands.insertContentAt(editor.state.doc.content.size - 1, letter);
    mine.send();
  }
  undoAndRedo(1);
  mine.receive(Infinity);
  undoAndRedo(1);
  undoAndRedo(2);
  expect(editor.getHTML()).toBe('<p>一</p><p>二三四五</p>');
  editor.destroy();
});

test('an undo that empties a list is redone in one step, and the line stays', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows;
  mine!.editor.commands.setContent('<p>一</p><ul><li><p>二</p></li></ul><p>三</p>');
  settle(windows);
  yUndoPluginKey.getState(mine!.editor.state)!.undoManager.clear();
  mine!.editor.chain().setTextSelection(1).toggleBulletList().run();
  settle(windows);
  colleague!.editor.chain().setTextSelection(8).toggleBulletList().run();
  settle(windows);
  const shown = mine!.editor.getHTML();
  expect(shown).toBe('<ul><li><p>一</p></li></ul><p>二</p><p>三</p>');

  mine!.editor.commands.undo();
  expect(mine!.editor.getHTML()).toBe('<p>一</p><p>二</p><p>三</p>');
  mine!.editor.commands.redo();
  settle(windows);
  for (const { editor } of windows) expect(editor.getHTML()).toBe(shown);
});

test('a list that two people have emptied together does not end what one of them can redo', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows;
  mine!.editor.commands.setContent('<p>一</p><ul><li><p>二</p></li><li><p>三</p></li></ul><p>四</p>');
  settle(windows);
  mine!.editor.commands.deleteRange({ from: 4, to: 9 });
  colleague!.editor.commands.deleteRange({ from: 9, to: 14 });
  yUndoPluginKey.getState(mine!.editor.state)!.undoManager.stopCapturing();
  mine!.editor.commands.insertContentAt(2, '字');
  mine!.editor.commands.undo();
  settle(windows);
  expect(mine!.editor.getHTML()).toBe('<p>一</p><p>四</p>');
  mine!.editor.commands.redo();
  expect(mine!.editor.getHTML()).toBe('<p>一字</p><p>四</p>');
});

test('text of a closed body that another person has not received is added to the copy of its line', () => {
  const log: string[] = [];
  const [colleague, closed] = [openWindow(log, 1), openWindow(log, 2)];
  colleague.editor.commands.setContent('<p>會議記錄：</p><p>結尾</p>');
  settle([colleague, closed]);
  closed.editor.commands.insertContentAt(6, '下週再談');
  closed.editor.destroy();
  closed.doc.destroy();
  colleague.editor.chain().setTextSelection(1).setHeading({ level: 1 }).run();
  for (const each of [colleague, closed]) each.send();

  log.push(closed.document.correctAfterClose(log)!);
  colleague.receive(Infinity);
  expect(colleague.editor.getText({ blockSeparator: '/' })).toBe('會議記錄：下週再談/結尾');
});

test('text whose writer has left is added to the copy that somebody made of its line while offline', () => {
  const log: string[] = [];
  const [offline, writer] = [openWindow(log, 1), openWindow(log, 2)];
  offline.editor.commands.setContent('<p>會議記錄：</p><p>結尾</p>');
  settle([offline, writer]);
  offline.editor.chain().setTextSelection(1).setHeading({ level: 1 }).run();
  writer.editor.commands.insertContentAt(6, '下週再談');
  writer.send();
  writer.editor.destroy();

  offline.receive(Infinity);
  offline.send();
  const reader = openWindow(log, 3);
  reader.readLog();
  expect(reader.editor.getHTML()).toBe('<h1>會議記錄：下週再談</h1><p>結尾</p>');
});

test.each<[string, (editor: Editor) => unknown, string]>([
  ['deletes a word', ({ commands }) => commands.deleteRange({ from: 3, to: 5 }), '<h1>會議</h1><p>結尾</p>'],
  [
    'undoes and redoes a word',
    ({ commands }) => commands.undo() && commands.redo(),
    '<h1>會議新的紀錄</h1><p>結尾</p>',
  ],
])(
  'the copy of a line also gets the last changes of a person who has left since: %s',
  (_, change, expected) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [copying, leaving] = windows;
    copying!.editor.commands.setContent('<p>會議紀錄</p><p>結尾</p>');
    settle(windows);
    if (expected.includes('新的')) leaving!.editor.commands.insertContentAt(3, '新的');
    copying!.editor.chain().setTextSelection(1).setHeading({ level: 1 }).run();
    leaving!.send();
    change(leaving!.editor);
    leaving!.send();
    copying!.receive(Infinity);
    expect(copying!.editor.getHTML()).toBe(expected);
    for (const { editor } of windows) editor.destroy();
  },
);

test('text at the end of a line that another person splits stays after the text that it followed', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [colleague, mine] = windows;
  colleague!.editor.commands.setContent('<p>會議紀錄</p><p>結尾</p>');
  settle(windows);
  mine!.editor.commands.insertContentAt(5, '：下週');
  colleague!.editor.chain().setTextSelection(3).splitBlock().run();
  settle(windows);
  for (const { editor } of windows) expect(editor.getHTML()).toBe('<p>會議</p><p>紀錄：下週</p><p>結尾</p>');
});

test('a word of an input method stays after its sentence if another person splits the line meanwhile', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [colleague, mine] = windows;
  colleague!.editor.commands.setContent('<p>會議紀錄</p><p>結尾</p>');
  settle(windows);
  mine!.editor.commands.insertContentAt(5, 'ㄨ');
  settle(windows);
  colleague!.editor.chain().setTextSelection(3).splitBlock().run();
  mine!.editor.commands.insertContentAt(6, 'ㄛ');
  mine!.editor.commands.insertContentAt({ from: 5, to: 7 }, '我');
  settle(windows);
  for (const { editor } of windows) expect(editor.getHTML()).toBe('<p>會議</p><p>紀錄我</p><p>結尾</p>');
});

test.each<[string, (editor: Editor) => unknown, string]>([
  [
    'bold words',
    ({ commands }) => commands.setTextSelection({ from: 2, to: 4 }) && commands.setBold(),
    '<h1>會<strong>議紀</strong>錄😀😁</h1>',
  ],
  [
    'a line break',
    ({ commands }) => commands.setTextSelection(3) && commands.setHardBreak(),
    '<h1>會議紀錄😀😁<br></h1>',
  ],
  ['deleted words', ({ commands }) => commands.deleteRange({ from: 2, to: 4 }), '<h1>會錄😀😁</h1>'],
  ['a word between emojis', ({ commands }) => commands.insertContentAt(7, '好'), '<h1>會議紀錄😀好😁</h1>'],
])('a change to a line also reaches the copy that another person makes of it: %s', (_, change, line) => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [colleague, mine] = windows;
  colleague!.editor.commands.setContent('<p>會議紀錄😀😁</p><p>結尾</p>');
  settle(windows);
  change(mine!.editor);
  colleague!.editor.chain().setTextSelection(1).setHeading({ level: 1 }).run();
  settle(windows);
  for (const { editor } of windows) expect(editor.getHTML()).toBe(`${line}<p>結尾</p>`);
});

test('what a person types in a line stays there if a colleague makes it a list, also if that cannot be undone', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [colleague, mine] = windows;
  colleague!.editor.commands.setContent('<p>會議</p><p>紀錄</p>');
  settle(windows);
  mine!.editor.commands.insertContentAt(6, '的');
  colleague!.editor.chain().setTextSelection(5).toggleBulletList().setMeta('addToHistory', false).run();
  settle(windows);
  for (const { editor } of windows)
    expect(editor.getHTML()).toBe('<p>會議</p><ul><li><p>紀的錄</p></li></ul><p></p>');
});

test.each<[string, string, (editor: Editor) => unknown, (editor: Editor) => unknown, string]>([
  [
    'a dragged line whose words also occur inside another one',
    '<p>今天開會討論預算。</p><p>開會討論</p>',
    drag,
    ({ commands }) => commands.insertContentAt(14, '時'),
    '<p>開會時討論</p><p>今天開會討論預算。</p>',
  ],
  [
    'a letter that is typed in place of words that contain it',
    '<p>開會了</p>',
    ({ view }) => view.dispatch(view.state.tr.insertText('會', 1, 4)),
    ({ commands }) => commands.deleteRange({ from: 2, to: 3 }),
    '<p>會</p>',
  ],
])('equal words are not taken for copies: %s', (_, body, change, colleaguesChange, expected) => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows;
  mine!.editor.commands.setContent(body);
  settle(windows);
  change(mine!.editor);
  colleaguesChange(colleague!.editor);
  settle(windows);
  for (const { editor } of windows) expect(editor.getHTML()).toBe(expected);
});

test.each<[string, (editor: Editor) => unknown, string, string]>([
  [
    'makes the paragraph a heading',
    ({ commands }) => commands.setHeading({ level: 2 }),
    'dcb1/a/cdab',
    'bdd/bcb1/d1bd',
  ],
  ['quotes the paragraph', ({ commands }) => commands.toggleBlockquote(), '1abd/d/c1c', '11d/c11/a'],
  ['drags the paragraph', drag, 'd/d/dddb', '1bd/abdb/1a'],
  [
    'splits the paragraph',
    (editor) => editor.chain().setTextSelection(5).splitBlock().run(),
    'cbc/c1/bb',
    '1c/daa/c',
  ],
  [
    'splits it where the binding keeps an equal letter',
    (editor) => editor.chain().setTextSelection(5).splitBlock().run(),
    'dbc/c/bad',
    'ab/ba/bd',
  ],
])(
  'new words with the same letters as the old ones are neither lost nor doubled if a colleague %s',
  (_, colleaguesChange, before, after) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [mine, colleague] = windows;
    const lettersOf = (text: string) => [...text.replace(/[/\n]/g, '')].sort().join('');
    const shown = () => lettersOf(mine!.editor.getText());
    mine!.editor.commands.setContent(`<p>${before.replaceAll('/', '<br>')}</p><p>=</p>`);
    settle(windows);
    yUndoPluginKey.getState(mine!.editor.state)!.undoManager.clear();
    const to = mine!.editor.state.doc.child(0).nodeSize - 1;
    mine!.editor.commands.insertContentAt({ from: 1, to }, after.replaceAll('/', '<br>'));
    colleague!.editor.commands.setTextSelection(2);
    colleaguesChange(colleague!.editor);
    settle(windows);
    expect(shown()).toBe(lettersOf(`${after}=`));
    mine!.editor.commands.undo();
    settle(windows);
    expect(shown(), 'undone').toBe(lettersOf(`${before}=`));
    mine!.editor.commands.redo();
    settle(windows);
    expect(shown(), 'redone').toBe(lettersOf(`${after}=`));
    for (const { editor } of windows) editor.destroy();
  },
);

test('a picture is added to the copy of the list in which it was inserted', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [colleague, mine] = windows;
  colleague!.editor.commands.setContent('<ul><li><p>一</p></li><li><p>二</p></li></ul><p>結尾</p>');
  settle(windows);
  mine!.editor.commands.insertContentAt(5, { type: 'image', attrs: { src: '/a.png' } });
  colleague!.editor.chain().setTextSelection(3).toggleOrderedList().run();
  settle(windows);
  for (const { editor } of windows)
    expect(editor.getHTML()).toMatch(
      /^<ol><li><p>一<\/p><img [^>]+><\/li><li><p>二<\/p><\/li><\/ol><p>結尾<\/p>$/,
    );
});

test('an undo passes over a letter that was deleted at once, and reaches a line that another person has changed', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [colleague, mine] = windows;
  colleague!.editor.commands.setContent('<p>會議紀錄</p><p>結尾</p>');
  settle(windows);
  mine!.editor.commands.insertContentAt(3, '新的');
  settle(windows);
  colleague!.editor.chain().setTextSelection(1).setHeading({ level: 1 }).run();
  settle(windows);
  yUndoPluginKey.getState(mine!.editor.state)!.undoManager.stopCapturing();
  mine!.editor.commands.insertContentAt(1, '錯');
  mine!.editor.commands.deleteRange({ from: 1, to: 2 });
  mine!.editor.commands.undo();
  settle(windows);
  for (const { editor } of windows) expect(editor.getHTML()).toBe('<h1>會議紀錄</h1><p>結尾</p>');
});

test.each<[string, string, (editor: Editor) => unknown, (editor: Editor) => unknown, string]>([
  [
    'typed words in a line that is a heading now',
    '<p>會議紀錄</p><p>結尾</p>',
    ({ commands }) => commands.insertContentAt(3, '新的'),
    ({ commands }) => commands.setTextSelection(1) && commands.setHeading({ level: 1 }),
    '<h1>會議紀錄</h1><p>結尾</p>',
  ],
  [
    'deleted words of a line that is a heading now',
    '<p>會議紀錄</p><p>結尾</p>',
    ({ commands }) => commands.deleteRange({ from: 2, to: 4 }),
    ({ commands }) => commands.setTextSelection(1) && commands.setHeading({ level: 1 }),
    '<h1>會議紀錄</h1><p>結尾</p>',
  ],
  [
    'a format of words in a line that is a heading now',
    '<p>會議<strong>紀</strong>錄</p><p>結尾</p>',
    ({ commands }) => commands.setTextSelection({ from: 2, to: 5 }) && commands.setBold(),
    ({ commands }) => commands.setTextSelection(1) && commands.setHeading({ level: 1 }),
    '<h1>會議<strong>紀</strong>錄</h1><p>結尾</p>',
  ],
  [
    'a format that was taken from words in a line that is a heading now',
    '<p>會<strong>議紀錄</strong></p><p>結尾</p>',
    ({ commands }) => commands.setTextSelection({ from: 3, to: 4 }) && commands.unsetBold(),
    ({ commands }) => commands.setTextSelection(1) && commands.setHeading({ level: 1 }),
    '<h1>會<strong>議紀錄</strong></h1><p>結尾</p>',
  ],
  [
    'a split of a line whose first half is a heading now',
    '<p>會議紀錄</p><p>結尾</p>',
    ({ commands }) => commands.setTextSelection(3) && commands.splitBlock(),
    ({ commands }) => commands.setTextSelection(1) && commands.setHeading({ level: 1 }),
    '<h1>會議紀錄</h1><p>結尾</p>',
  ],
  [
    'a split of a line whose second half is a heading now',
    '<p>會議紀錄</p><p>結尾</p>',
    ({ commands }) => commands.setTextSelection(3) && commands.splitBlock(),
    ({ commands }) => commands.setTextSelection(5) && commands.setHeading({ level: 1 }),
    '<p>會議紀錄</p><p>結尾</p>',
  ],
  [
    'a list that is numbered now',
    '<p>一</p><p>二</p><p>結尾</p>',
    ({ commands }) => commands.setTextSelection({ from: 1, to: 5 }) && commands.toggleBulletList(),
    ({ commands }) => commands.setTextSelection(4) && commands.toggleOrderedList(),
    '<p>一</p><p>二</p><p>結尾</p>',
  ],
])(
  'an undo also works after another person has changed the line: %s',
  (_, body, change, colleaguesChange, expected) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [mine, colleague] = windows;
    mine!.editor.commands.setContent(body);
    settle(windows);
    yUndoPluginKey.getState(mine!.editor.state)!.undoManager.stopCapturing();
    change(mine!.editor);
    settle(windows);
    colleaguesChange(colleague!.editor);
    settle(windows);
    mine!.editor.commands.undo();
    settle(windows);
    for (const { editor } of windows) expect(editor.getHTML()).toBe(expected);
  },
);

test.each<[string, (editor: Editor) => unknown, string, string]>([
  [
    'a join',
    (editor) => (editor.commands.setTextSelection(5), editor.commands.joinBackward()),
    '四',
    '<p>一二</p><p>三四，新的</p><p>結尾</p>',
  ],
  [
    'a split',
    (editor) => (editor.commands.setTextSelection(2), editor.commands.splitBlock()),
    '二',
    '<p>一二，新的</p><p>三四</p><p>結尾</p>',
  ],
  [
    'a heading',
    (editor) => editor.chain().setTextSelection(2).setHeading({ level: 1 }).run(),
    '二',
    '<p>一二，新的</p><p>三四</p><p>結尾</p>',
  ],
  ['a drag', drag, '二', '<p>一二，新的</p><p>三四</p><p>結尾</p>'],
  [
    'a list',
    ({ commands }) => commands.setTextSelection({ from: 1, to: 7 }) && commands.toggleBulletList(),
    '四',
    '<p>一二</p><p>三四，新的</p><p>結尾</p>',
  ],
])(
  'an undo of %s keeps what another person has meanwhile typed after that text',
  (_, change, last, expected) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [mine, colleague] = windows;
    mine!.editor.commands.setContent('<p>一二</p><p>三四</p><p>結尾</p>');
    settle(windows);
    yUndoPluginKey.getState(mine!.editor.state)!.undoManager.stopCapturing();
    change(mine!.editor);
    settle(windows);
    const [place] = placesOf(colleague!.editor, ({ text }) => text?.endsWith(last) === true);
    colleague!.editor.commands.insertContentAt(place!.pos + place!.node.nodeSize, '，新的');
    settle(windows);
    mine!.editor.commands.undo();
    settle(windows);
    for (const { editor } of windows) expect(editor.getHTML()).toBe(expected);
  },
);

test.each([
  ['deleteColumn', '品名|價錢/蘋果\n新的字|100', '品名|數量|價錢/蘋果\n新的字|3|100'],
  ['deleteRow', '品名|數量|價錢', '品名|數量|價錢/蘋果|3|100'],
] as const)(
  'what somebody types in a cell during a %s of a colleague stays together and moves no other cell',
  (command, afterDeletion, afterUndo) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [mine, colleague] = windows.map(({ editor }) => editor);
    const rowOf = (...cells: string[]) => `<tr>${cells.map((cell) => `<td>${cell}</td>`).join('')}</tr>`;
    mine!.commands.setContent(
      `<table>${rowOf('品名', '數量', '價錢')}${rowOf('蘋果', '3', '100')}</table><p>結尾</p>`,
    );
    settle(windows);
    yUndoPluginKey.getState(colleague!.state)!.undoManager.clear();
    const [cell] = placesOf(mine!, ({ text }) => text === '3');
    for (const editor of [mine!, colleague!]) editor.commands.setTextSelection(cell!.pos + 1);

    colleague!.commands[command]();
    windows[1]!.send();
    mine!.commands.insertContent('新');
    windows[0]!.receive(Infinity);
    mine!.commands.insertContent('的');
    settle(windows);
    mine!.commands.insertContent('字');
    settle(windows);

    function expectTable(expected: string): void {
      for (const { state } of [mine!, colleague!]) {
        const rows = state.doc.firstChild!.children.map(({ children }) =>
          children.map((each) => each.textBetween(0, each.content.size, '\n')).join('|'),
        );
        expect(rows.join('/')).toBe(expected);
        expect(state.doc.textContent).toContain('新的字');
      }
    }
    expectTable(afterDeletion);
    for (let count = 0; count < 2; count++) {
      colleague!.commands.undo();
      settle(windows);
      expectTable(afterUndo);
      colleague!.commands.redo();
      settle(windows);
      expectTable(afterDeletion);
    }
    for (const { editor } of windows) editor.destroy();
  },
);

test.each([
  ['a column is added', ['deleteRow', 'addColumnAfter'], '1|2||3'],
  ['a column comes back by an undo', ['deleteColumn', 'deleteRow', 'undo'], '1|2|3'],
] as const)(
  'a row that one person deletes stays deleted if %s meanwhile',
  (_, [first, second, undo], row) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [mine, colleague] = windows.map(({ editor }) => editor);
    const rowOf = (cells: string) => `<tr><td>${cells.split('|').join('</td><td>')}</td></tr>`;
    mine!.commands.setContent(`<table>${rowOf('1|2|3')}${rowOf('a|b|c')}</table><p>結尾</p>`);
    settle(windows);
    const [cell] = placesOf(mine!, ({ text }) => text === 'b');
    for (const editor of [mine!, colleague!]) editor.commands.setTextSelection(cell!.pos + 1);
    yUndoPluginKey.getState(mine!.state)!.undoManager.stopCapturing();
    mine!.commands[first]();
    colleague!.commands[second]();
    settle(windows);
    if (undo) mine!.commands[undo]();
    settle(windows);
    for (const { state } of [mine!, colleague!]) {
      const [table, ...others] = state.doc.children;
      const rows = table!.children.map(({ children }) => children.map((each) => each.textContent).join('|'));
      expect([rows, others.map((each) => each.textContent)]).toEqual([[row], ['結尾']]);
    }
  },
);

test.each([
  [
    'first the column, then the row',
    'a.deleteRow settle b.deleteColumn settle b.undo settle a.undo',
    '1|2|3',
  ],
  ['both at the same time', 'a.deleteRow b.deleteColumn settle a.undo b.undo', '1|2|3'],
  ['and redone', 'b.deleteColumn settle a.deleteRow settle b.undo settle a.undo settle b.redo', '1|3'],
  [
    'a column was back only until the other window received it',
    'a.deleteRow a.deleteColumn a.undo a.redo settle a.undo a.undo',
    '1|2|3',
  ],
])('what is deleted in a table and restored comes back once, in its place: %s', (_, steps, columns) => {
  for (const ids of [
    [1, 2],
    [2, 1],
  ]) {
    const log: string[] = [];
    const windows = ids.map((id) => openWindow(log, id));
    const [a, b] = windows.map(({ editor }) => editor);
    const rows = ['a', 'b', 'c'].map(
      (row) => `<tr>${[1, 2, 3].map((column) => `<td>${row}${column}</td>`).join('')}</tr>`,
    );
    a!.commands.setContent(`<table>${rows.join('')}</table>`);
    settle(windows);
    for (const editor of [a!, b!]) yUndoPluginKey.getState(editor.state)!.undoManager.clear();
    for (const step of steps.split(' ')) {
      const [who, command] = step.split('.');
      const editor = who === 'a' ? a! : b!;
      yUndoPluginKey.getState(editor.state)!.undoManager.stopCapturing();
      const cell = placesOf(editor, ({ text }) => text === 'b2' || text === 'c2').at(0);
      if (cell) editor.commands.setTextSelection(cell.pos + 1);
      if (command) editor.commands[command as 'undo']();
      else settle(windows);
    }
    settle(windows);
    for (const { state } of [a!, b!]) {
      const shown = state.doc
        .child(0)
        .children.map(({ children }) => children.map((cell) => cell.textContent).join('|'));
      expect(shown).toEqual(['a', 'b', 'c'].map((row) => columns.replaceAll(/\d/g, `${row}$&`)));
      expect(state.doc.textContent).toBe(shown.join('').replaceAll('|', ''));
    }
  }
});

test.each([
  ['a new column', 'addColumnAfter:a3 type:b deleteRow:b1 undo undo', 'a1a2a3b1b2b3新c1c2c3'],
  [
    'a new row',
    'deleteRow:c3 deleteRow:a3 addRowAfter:b1 type:new deleteRow:b2 deleteColumn:新 undo undo undo undo undo',
    'a1a2a3b1b2b3新c1c2c3',
  ],
])(
  'undos after rows and columns were deleted lose no word if a colleague has typed in %s',
  (_, steps, words) => {
    const log: string[] = [];
    const windows = [openWindow(log, 1), openWindow(log, 2)];
    const [mine, colleague] = windows.map(({ editor }) => editor);
    const rows = ['a', 'b', 'c'].map(
      (row) => `<tr>${[1, 2, 3].map((at) => `<td>${row}${at}</td>`).join('')}</tr>`,
    );
    mine!.commands.setContent(`<table>${rows.join('')}</table><p>結尾</p>`);
    settle(windows);
    const { undoManager } = yUndoPluginKey.getState(mine!.state)!;
    undoManager.clear();
    for (const step of steps.split(' ')) {
      const [command, word] = step.split(':');
      if (command === 'type') {
        const empty = placesOf(
          colleague!,
          ({ type, textContent }) => type.name === 'tableCell' && !textContent,
        );
        colleague!.commands.insertContentAt(empty[word === 'b' ? 1 : 0]!.pos + 2, '新');
      } else {
        if (word) mine!.commands.setTextSelection(placesOf(mine!, ({ text }) => text === word)[0]!.pos);
        undoManager.stopCapturing();
        mine!.commands[command as 'undo']();
      }
      settle(windows);
    }
    for (const { state } of [mine!, colleague!]) expect(state.doc.textContent).toBe(`${words}結尾`);
  },
);

test('words of merged cells stay there if an undo cannot put them back, because a colleague has deleted their row', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows.map(({ editor }) => editor);
  mine!.commands.setContent(
    '<table><tr><td>一</td><td>二</td></tr><tr><td>三</td><td>四</td></tr></table><p>結尾</p>',
  );
  settle(windows);
  yUndoPluginKey.getState(mine!.state)!.undoManager.clear();
  const [anchorCell, , headCell] = placesOf(mine!, ({ type }) => type.name === 'tableCell');
  mine!.chain().setCellSelection({ anchorCell: anchorCell!.pos, headCell: headCell!.pos }).mergeCells().run();
  settle(windows);
  colleague!.commands.setTextSelection(placesOf(colleague!, ({ text }) => text === '四')[0]!.pos);
  colleague!.commands.deleteRow();
  settle(windows);
  mine!.commands.undo();
  settle(windows);
  for (const { state } of [mine!, colleague!]) expect(state.doc.textContent).toBe('一三二結尾');
});

test('a deleted row comes back with the words of a cell that was merged before its column was deleted', () => {
  const { editor } = openWindow([], 1);
  const rows = ['a', 'b', 'c'].map(
    (row) => `<tr>${[1, 2, 3].map((at) => `<td>${row}${at}</td>`).join('')}</tr>`,
  );
  editor.commands.setContent(`<table>${rows.join('')}</table><p>結尾</p>`);
  const at = (word: string) => placesOf(editor, ({ text }) => text === word)[0]!.pos;
  const cells = placesOf(editor, ({ type }) => type.name === 'tableCell');
  const { undoManager } = yUndoPluginKey.getState(editor.state)!;
  undoManager.stopCapturing();
  editor.chain().setCellSelection({ anchorCell: cells[3]!.pos, headCell: cells[4]!.pos }).mergeCells().run();
  undoManager.stopCapturing();
  editor.chain().setTextSelection(at('a1')).deleteColumn().run();
  const before = editor.state.doc.textContent;
  undoManager.stopCapturing();
  editor.chain().setTextSelection(at('b3')).deleteRow().run();
  editor.commands.undo();
  expect(before).toBe('a2a3b1b2b3c2c3結尾');
  expect(editor.state.doc.textContent).toBe(before);
});

test('a deleted row comes back with the word that was typed after an empty cell before it was deleted with its column', () => {
  const { editor } = openWindow([], 1);
  const empty = '<tr><td></td><td></td></tr>';
  editor.commands.setContent(`<table><tr><td>品名</td><td>數量</td></tr>${empty}</table><p>結尾</p>`);
  const { undoManager } = yUndoPluginKey.getState(editor.state)!;
  const cells = () => placesOf(editor, ({ type }) => type.name === 'tableCell');
  undoManager.stopCapturing();
  editor
    .chain()
    .setTextSelection(cells()[0]!.pos + 2)
    .deleteColumn()
    .run();
  undoManager.stopCapturing();
  editor.commands.insertContentAt(cells()[1]!.pos + 2, '三箱');
  undoManager.stopCapturing();
  editor
    .chain()
    .setTextSelection(cells()[1]!.pos + 2)
    .deleteRow()
    .run();
  expect(editor.state.doc.textContent).toBe('數量結尾');
  editor.commands.undo();
  expect(editor.state.doc.textContent).toBe('數量三箱結尾');
  expect(cells()).toHaveLength(2);
});

test('a row that is deleted twice comes back with its last words after columns with empty cells were deleted, also if a colleague looks on', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const { editor } = windows[0]!;
  const rows = ['a', 'b', 'c'].map(
    (row) => `<tr>${[1, 2, 3].map((at) => `<td>${row}${at}</td>`).join('')}</tr>`,
  );
  editor.commands.setContent(`<table>${rows.join('')}</table><p>結尾</p>`);
  settle(windows);
  const { undoManager } = yUndoPluginKey.getState(editor.state)!;
  const steps = 'deleteRow:c1 undo addRowBefore:a1 deleteColumn:c3 deleteColumn:c1 deleteRow:c2 undo';
  for (const step of steps.split(' ')) {
    const [command, word] = step.split(':');
    if (word) editor.commands.setTextSelection(placesOf(editor, ({ text }) => text === word)[0]!.pos);
    undoManager.stopCapturing();
    editor.commands[command as 'undo']();
    settle(windows);
  }
  for (const { state } of windows.map((each) => each.editor))
    expect(state.doc.textContent).toBe('a2b2c2結尾');
});

test('a deleted row comes back with all words if a colleague has merged its first cell with another one meanwhile', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows.map(({ editor }) => editor);
  const rows = ['a', 'b', 'c'].map((row) => `<tr><td>${row}1</td><td>${row}2</td></tr>`);
  mine!.commands.setContent(`<table>${rows.join('')}</table><p>結尾</p>`);
  settle(windows);
  yUndoPluginKey.getState(mine!.state)!.undoManager.clear();
  const [anchorCell, , headCell] = placesOf(colleague!, ({ type }) => type.name === 'tableCell');
  const selection = { anchorCell: anchorCell!.pos, headCell: headCell!.pos };
  colleague!.chain().setCellSelection(selection).mergeCells().run();
  mine!.commands.setTextSelection(placesOf(mine!, ({ text }) => text === 'a2')[0]!.pos);
  mine!.commands.deleteRow();
  settle(windows);
  colleague!.commands.setTextSelection(placesOf(colleague!, ({ text }) => text === 'b2')[0]!.pos);
  for (const editor of [mine!, colleague!]) editor.commands.undo();
  settle(windows);
  for (const { state } of [mine!, colleague!])
    for (const word of ['a1', 'a2', 'b1', 'b2', 'c1', 'c2']) expect(state.doc.textContent).toContain(word);
});

test('no undo fails after two people have restored the same word at once, one of them only its first letter', () => {
  watchConsoleErrors();
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows.map(({ editor }) => editor);
  mine!.commands.setContent('<table><tr><td>一二</td><td>三</td></tr></table>');
  settle(windows);
  yUndoPluginKey.getState(mine!.state)!.undoManager.clear();
  const { pos } = placesOf(mine!, ({ text }) => text === '一二')[0]!;
  mine!.commands.deleteRange({ from: pos, to: pos + 1 });
  colleague!.commands.setTextSelection(pos);
  colleague!.commands.deleteColumn();
  settle(windows);
  for (const editor of [mine!, colleague!]) editor.commands.undo();
  settle(windows);
  for (const editor of [mine!, colleague!]) editor.commands.redo();
});

test('an undo shows the whole line if a colleague has undone and redone line breaks in it', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows.map(({ editor }) => editor);
  mine!.commands.setContent('<p>會議紀錄</p><ul><li><p>一</p></li></ul><p>結尾</p>');
  settle(windows);
  colleague!.commands.insertContentAt(1, '新');
  colleague!.commands.setHardBreak();
  colleague!.commands.insertContent('的');
  colleague!.commands.setHardBreak();
  settle(windows);
  yUndoPluginKey.getState(mine!.state)!.undoManager.stopCapturing();
  drag(mine!);
  colleague!.commands.undo();
  colleague!.commands.redo();
  settle(windows);
  mine!.commands.undo();
  expect(mine!.getText()).toContain('會議紀錄');
});

test('a deleted letter does not come back if its line was joined to another one that was dragged meanwhile', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [colleague, mine] = windows;
  mine!.editor.commands.setContent('<p>會議</p><p>紀錄新</p><p>結尾</p>');
  settle(windows);
  colleague!.editor.commands.deleteRange({ from: 7, to: 8 });
  drag(colleague!.editor);
  colleague!.send();
  colleague!.editor.destroy();
  mine!.editor.commands.setTextSelection(5);
  mine!.editor.commands.joinBackward();
  mine!.receive(Infinity);
  expect(mine!.editor.getText()).not.toContain('新');
});

test('two people who merge overlapping cells at once keep all words, and can go on writing in the table', () => {
  const log: string[] = [];
  const windows = [openWindow(log, 1), openWindow(log, 2)];
  const [mine, colleague] = windows.map(({ editor }) => editor);
  const rows = ['abcd', 'efgh', 'ijkl', 'mnop'].map(
    (row) => `<tr><td>${[...row].join('</td><td>')}</td></tr>`,
  );
  mine!.commands.setContent(`<table>${rows.join('')}</table><p>結尾</p>`);
  settle(windows);
  const merge = (editor: Editor, ...corners: [string, string]) => {
    const [anchorCell, headCell] = corners.map(
      (text) =>
        placesOf(editor, ({ type, textContent }) => type.name === 'tableCell' && textContent === text)[0]!
          .pos,
    );
    editor.chain().setCellSelection({ anchorCell: anchorCell!, headCell }).mergeCells().run();
  };
  merge(mine!, 'e', 'h');
  merge(colleague!, 'c', 'l');
  settle(windows);
  for (const editor of [mine!, colleague!]) {
    editor.commands.setTextSelection(
      placesOf(editor, ({ text }) => text?.includes('m') === true)[0]!.pos + 1,
    );
    editor.commands.insertContent('新');
    settle(windows);
  }
  expect(mine!.getHTML()).toBe(colleague!.getHTML());
  expect([...mine!.getText().replace(/\s/g, '')].sort().join('')).toBe('abcdefghijklmnop尾新新結');
  expect(mine!.state.doc.firstChild!.lastChild!.childCount).toBe(4);
});
