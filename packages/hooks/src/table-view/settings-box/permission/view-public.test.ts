/*
 * Tests the store of the public switch without a component. The requests are answered by hand, so
 * that a test can press, close or type while a read or a save is still under way. Together the
 * tests follow the path from the press through the question to the save, and the points at which
 * it stops early.
 */
import type { ViewPublishImpact } from '@velmora/core/table-view/view-endpoints';
import { IMPACT_READ_FAILED } from '@velmora/core/table-view/view-share-words';
import { lateResults } from '@velmora/core/workspace/late-result';
import { recordOtherAction } from '@velmora/core/web/press/at-press';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createViewPublicStore } from './view-public-store';

/**
 * The commands are spread out for the tests to pick from. The values next to them are those of the
 * start, so later ones must be read from `store.getState()`.
 */
function openSwitch(start: boolean, isShown = () => true) {
  const save = handCalls<[boolean], boolean>();
  const readImpact = handCalls<[], ViewPublishImpact>();
  const onSaved = vi.fn();
  const store = createViewPublicStore({ start, word: '看板', save, readImpact, isShown, onSaved });
  return { ...store.getState(), store, save, readImpact, onSaved };
}

test('turning 公開分享 on first shows what becomes public, even if that is nothing', async () => {
  const { toggle, confirm, cancel, store, save, readImpact, onSaved } = openSwitch(false);
  toggle(true);
  // A second press during the read is ignored, hence the single call.
  toggle(true);
  expect([readImpact.calls.length, store.getState().reading]).toEqual([1, true]);
  await readImpact.at(0).answer({ people: 0, inheriting_rows: 0 });
  expect(store.getState().question?.message).toContain('0 筆');
  cancel();
  // `cancel` has removed the question, so `confirm` has nothing to answer and saves nothing.
  confirm();
  expect([store.getState().question, save.calls]).toEqual([null, []]);

  toggle(true);
  await readImpact.at(1).fail();
  expect(store.getState()).toMatchObject({ error: IMPACT_READ_FAILED, question: null, value: false });

  toggle(true);
  await readImpact.at(2).answer({ people: 2, inheriting_rows: 9 });
  confirm();
  // The switch shows the new value while the save is still under way.
  expect(store.getState()).toMatchObject({ error: '', saving: true, value: true });
  await save.at(0).answer(true);
  expect([onSaved.mock.calls, store.getState().saving]).toEqual([[[true]], false]);
});

test('the question does not open over what the person has begun to type meanwhile', async () => {
  const { toggle, store, readImpact } = openSwitch(false);
  toggle(true);
  // Counts as something done after the press, so the question stays away although the read
  // succeeds.
  recordOtherAction();
  await readImpact.at(0).answer({ people: 2, inheriting_rows: 9 });
  expect(store.getState()).toMatchObject({ reading: false, question: null, value: false });
});

test('nothing is offered for a dialog that was closed meanwhile', async () => {
  const showToast = vi.fn();
  lateResults.handler = { showToast, openAddress() {} };
  // The handler is shared by the whole module, so it is removed again even if the test fails.
  onTestFinished(() => void (lateResults.handler = null));
  const { toggle, readImpact } = openSwitch(false, () => false);
  toggle(true);
  // With another action recorded, only the check of `isShown` keeps the store from handing over
  // the late question.
  recordOtherAction();
  await readImpact.at(0).answer({ people: 2, inheriting_rows: 9 });
  expect(showToast).not.toHaveBeenCalled();
});

test('turning it off is saved at once, and after a refusal the last known value is shown', async () => {
  const { toggle, follow, store, save, onSaved } = openSwitch(true);
  toggle(false);
  expect(save.at(0).args).toEqual([false]);
  // The view is read again during the save and is still public, which is the value to return to
  // after the refusal.
  follow(true);
  await save.at(0).fail();
  expect(store.getState()).toMatchObject({ value: true, error: '存不起來，請再試一次。' });
  expect(onSaved).not.toHaveBeenCalled();
});
