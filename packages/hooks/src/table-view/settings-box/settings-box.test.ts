/*
 * Tests the building blocks of the settings dialog without rendering it: saving with questions,
 * the combined state of the parts, sections and tabs, the delete question, and panels that follow
 * a store. Small helpers make parts and question steps with harmless answers, and each test
 * replaces only what it is about. Requests are answered by hand, so the order of presses and
 * answers is fixed by the test.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { expect, test, vi } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { boxCanSave, boxDirty, isBoxEditable, boxShownError, type BoxPart } from './box-part';
import { createBoxSave, type BoxSaveStep } from './box-save';
import { boxPanels, railTabsOf, withSectionAfter, withSectionInPlace, type BoxSection } from './box-section';
import { createBoxTab, followedOnTab, openTabOf } from './box-tab';
import { createDeleteQuestion } from './delete-question';

type Body = Record<string, unknown>;

/**
 * By default a part is clean, editable and blocks nothing, so a single changed answer decides the
 * result.
 */
const partOf = (answers: Partial<BoxPart> = {}): BoxPart => ({
  stores: [createStore(() => ({}))],
  piece: () => ({}),
  dirty: () => false,
  blocker: () => null,
  editable: () => true,
  ...answers,
});

/** A question that is asked if the body contains `key`, and removes the key from it. */
function stepOver(key: string) {
  // The body that waits for the answer. Null means that the question is closed.
  let open: Body | null = null;
  const step: BoxSaveStep<Body> = {
    asks(body) {
      if (!(key in body)) return false;
      open = body;
      return true;
    },
    confirm() {
      // May only be called while the question is open. The key is left out of a new object, so
      // this step lets the returned body pass if it is asked again.
      const { [key]: _, ...rest } = open!;
      open = null;
      return rest;
    },
    cancel: () => void (open = null),
  };
  return { step, isOpen: () => open !== null };
}

function openBox(parts: BoxPart[] = [partOf()], body: Body = { name: '書' }) {
  const [first, second] = [stepOver('fields'), stepOver('owner')];
  const send = handCalls<[Body], string>();
  const onSaved = vi.fn();
  const save = createBoxSave<Body, string>({
    parts,
    steps: [first.step, second.step],
    // Each save gets its own copy, so a later change of `body` reaches only the next request.
    assemble: () => ({ ...body }),
    send,
    errorLine: () => '儲存失敗',
    onSaved,
  });
  return {
    ...save.getState(),
    save,
    send,
    onSaved,
    body,
    questions: () => [first.isOpen(), second.isOpen()],
  };
}

test('a dialog sends one save at a time, and keeps its changes if the site refuses', async () => {
  const { request, send, save, onSaved } = openBox();
  request();
  // Ignored, because the first save has not been answered yet.
  request();
  expect([send.calls.length, save.getState().saving]).toEqual([1, true]);
  await send.at(0).fail(new HttpError(422, ''));
  expect(save.getState()).toMatchObject({ saving: false, sendError: '儲存失敗' });
  // A new attempt clears the old error at once, before the site answers.
  request();
  expect(save.getState().sendError).toBe('');
  await send.at(1).answer('saved');
  expect([onSaved.mock.calls, save.getState().saving]).toEqual([[['saved']], false]);
});

test('each question delays the save until it is answered', () => {
  let isMissing = false;
  const parts = [partOf({ incomplete: () => isMissing })];
  const { request, confirm, cancel, send, questions, body } = openBox(parts, {
    name: '書',
    fields: 1,
    owner: 2,
  });
  request();
  expect(questions()).toEqual([true, false]);
  confirm();
  expect(questions()).toEqual([false, true]);
  // Changed while the second question is open. The next `request` assembles the body again and
  // starts over with the first question.
  body['name'] = '新書';
  request();
  expect(questions()).toEqual([true, false]);
  cancel();
  // After `cancel` there is no open question, so this neither opens the next one nor sends
  // anything.
  confirm();
  expect([questions(), send.calls]).toEqual([[false, false], []]);

  request();
  confirm();
  // The part becomes incomplete between the two answers, so the last `confirm` must check again
  // and send nothing.
  isMissing = true;
  confirm();
  expect(send.calls).toEqual([]);
  isMissing = false;
  request();
  confirm();
  confirm();
  // Only the last round is sent. Each step has removed its key, and the name is the one changed in
  // the meantime.
  expect(send.calls.map(({ args }) => args)).toEqual([[{ name: '新書' }]]);
});

test('the dialog combines the states of its parts', () => {
  const blocked = partOf({ blocker: () => '請選日期欄位', editable: () => false });
  // One blocked part is enough to stop the save of the whole dialog.
  expect([boxCanSave([partOf()]), boxCanSave([partOf(), blocked])]).toEqual([true, false]);
  expect(boxCanSave([partOf({ waiting: () => true })])).toBe(false);
  // Editing works the other way round: one editable part is enough.
  expect([isBoxEditable([blocked]), isBoxEditable([blocked, partOf()])]).toEqual([false, true]);
  expect(boxDirty([partOf(), partOf({ dirty: () => true })])).toBe(true);
  // The reason of a blocked part is shown only while there is no error from sending, which comes
  // first.
  expect(boxShownError({ sendError: '' }, [partOf(), blocked])).toBe('請選日期欄位');
  expect(boxShownError({ sendError: '儲存失敗' }, [blocked])).toBe('儲存失敗');
});

test('sections share tabs, and one tab is always open', () => {
  const sectionOn = (tab: string, name: string, shown = true): BoxSection<null, Body> => ({
    tab: { value: tab, label: name },
    shown: () => shown,
    panel: () => null,
  });
  const sections = [sectionOn('x', 'a', false), sectionOn('y', 'b'), sectionOn('x', 'c')];
  const namesOf = (list: typeof sections) =>
    boxPanels(list).map(({ value, sections: held }) => value + held.map((each) => each.tab.label).join(''));
  // Sections with the same tab share one panel at the place of the first, so `c` joins `a` before
  // `y`. The hidden `a` is still included, as `boxPanels` does not leave out hidden sections.
  expect(namesOf(sections)).toEqual(['xac', 'yb']);
  // The new section goes behind the others of its tab, and a tab that does not exist yet is added
  // at the end.
  expect(namesOf(withSectionAfter(sections, sectionOn('y', 'd')))).toEqual(['xac', 'ybd']);
  expect(namesOf(withSectionAfter(sections, sectionOn('z', 'd')))).toEqual(['xac', 'yb', 'zd']);
  // The new section takes the place of both `a` and `c`, and the tab keeps its position.
  expect(namesOf(withSectionInPlace(sections, sectionOn('x', 'd')))).toEqual(['xd', 'yb']);

  const tabs = railTabsOf([sectionOn('x', 'a', false), sectionOn('y', 'b')], null);
  expect(tabs.map(({ shown }) => shown)).toEqual([false, true]);
  // The hidden `x` gives way to `y`, the first tab that is shown. Without any tabs the requested
  // value is returned unchanged.
  expect([openTabOf(tabs, 'x'), openTabOf(tabs, 'y'), openTabOf([], 'x')]).toEqual(['y', 'y', 'x']);
});

test('a delete is confirmed once, and only after its consequences were read', async () => {
  const read = handCalls<[], string>();
  const question = createDeleteQuestion(read);
  const { ask, cancel, press } = question.getState();
  ask();
  expect(press()).toBe(false);
  cancel();
  ask();
  // This answers the question that was cancelled. It must not be shown for the second one, which
  // is still being read.
  await read.at(0).answer('舊的');
  expect([question.getState().line, press()]).toEqual([{ state: 'reading' }, false]);
  await read.at(1).answer('資料表不會刪除。');
  // The first press uses up the confirmation, so a double press deletes only once.
  expect([press(), press()]).toEqual([true, false]);

  ask();
  await read.at(2).fail();
  // Without known consequences the delete cannot be confirmed, and `ask` has to be called again.
  expect([question.getState().line, press()]).toEqual([{ state: 'failed' }, false]);
});

test('a panel is only updated while its tab is open', () => {
  const words = createStore(() => ({ name: '' }));
  const tab = createBoxTab('names');
  // The tab that is open is `names`, while the panel belongs to `layout`, so the changes below are
  // held back.
  const followed = followedOnTab(words, tab, 'layout');
  const heard: string[] = [];
  const stop = followed.subscribe(({ name }) => heard.push(name));
  for (const name of ['書', '書籍']) words.setState({ name });
  expect([followed.getState().name, heard]).toEqual(['', []]);

  tab.getState().open('layout');
  // Opening the tab delivers only the newest state, once. The value 書 in between is skipped.
  expect([followed.getState().name, heard]).toEqual(['書籍', ['書籍']]);
  words.setState({ name: '書單' });
  stop();
  words.setState({ name: '書目' });
  // 書目 is missing because it was set after `stop`.
  expect(heard).toEqual(['書籍', '書單']);
});
