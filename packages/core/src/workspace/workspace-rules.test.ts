import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { answerLeave, confirmSignOut, needsAsking, type LeaveQuestion } from './leave-question';
import { createLeaveQuestionSlot } from './leave-question-slot';
import { isCurrentNavigationApp } from './navigation-apps';
import { createQuickStart } from './quick-start';
import { createTypingPause } from './typing-pause';
import { userMenuMoreLinks } from './user-menu-more-links';

const unsaved: LeaveQuestion = { question: '要離開嗎？', hasUnsaved: true };

test('an app is current at its own address and below it', () => {
  const current = ['/board', '/board/7', '/boards', '/'].map((path) =>
    isCurrentNavigationApp(path, '/board'),
  );
  expect(current).toEqual([true, true, false, false]);
});

test('a move asks only when it would lose unsaved work', () => {
  expect(needsAsking(null, '/board')).toBe(false);
  expect(needsAsking({ ...unsaved, hasUnsaved: false }, '/board')).toBe(false);
  expect(needsAsking(unsaved, '/board')).toBe(true);
  const keepsItsPage = { ...unsaved, losesWork: (to: string) => !to.startsWith('/document') };
  expect(needsAsking(keepsItsPage, '/document/2')).toBe(false);
  expect(needsAsking(keepsItsPage, '/board')).toBe(true);
});

test('a move that needs no question goes within the press; a sign-out asks about any unsaved work', async () => {
  const askToConfirm = { ask: vi.fn(async () => false) };
  const keepsAll = { ...unsaved, losesWork: () => false };

  expect(answerLeave(keepsAll, '/board', askToConfirm)).toBe(true);
  expect(askToConfirm.ask).not.toHaveBeenCalled();
  expect(await answerLeave(unsaved, '/board', askToConfirm)).toBe(false);
  expect(await confirmSignOut(keepsAll, askToConfirm)).toBe(false);
  expect(askToConfirm.ask.mock.calls).toEqual([['要離開嗎？'], ['要離開嗎？']]);
  expect(await confirmSignOut({ ...unsaved, hasUnsaved: false }, askToConfirm)).toBe(true);
});

test('a late release leaves the newer question in its place, and a dialog that of the screen under it', () => {
  const slot = createLeaveQuestionSlot();
  const newer = { ...unsaved };
  const releaseOld = slot.hold(unsaved);
  const releaseNewer = slot.hold(newer);
  releaseOld();
  expect(slot.current()).toBe(newer);
  slot.hold({ ...unsaved, hasUnsaved: false })();
  const releaseDialog = slot.hold({ ...unsaved, hasUnsaved: false });
  expect(slot.current()).toBe(newer);
  releaseDialog();
  releaseNewer();
  expect(slot.current()).toBeNull();
});

test('an unload stays let go until every hold is taken back', () => {
  const slot = createLeaveQuestionSlot();
  const [first, second] = [slot.letUnloadGo(), slot.letUnloadGo()];
  first();
  first();
  expect(slot.unloadIsLetGo()).toBe(true);
  second();
  expect(slot.unloadIsLetGo()).toBe(false);
});

test('a typing pause acts once, on the last value, with the newest function', async () => {
  const timers = createHandTimers();
  const acts: string[] = [];
  const pause = createTypingPause<string | undefined>((value) => acts.push(`old ${value}`), { timers });
  for (const value of ['a', 'ab', 'abc']) {
    pause.typed(value);
    await timers.pass(100);
  }
  pause.callWith((value) => acts.push(`new ${value}`));
  await timers.pass(199);
  expect(acts).toEqual([]);
  await timers.pass(1);
  expect(acts).toEqual(['new abc']);

  pause.typed(undefined);
  pause.flush();
  pause.flush();
  pause.typed('dropped');
  pause.stop();
  await timers.pass(1000);
  expect(acts).toEqual(['new abc', 'new undefined']);
});

test('start values are taken once', () => {
  const quickStart = createQuickStart({ agent: 'a' });
  expect([quickStart.take(), quickStart.take()]).toEqual([{ agent: 'a' }, {}]);
  expect(createQuickStart().take()).toEqual({});
});

test('only a super admin sees the admin panel, at the end of the more links', () => {
  const paths = ['/download', '/privacy-policy', '/terms-and-conditions', '/docs', '/pricing'];
  expect(userMenuMoreLinks({ isSuperAdmin: false }).map(({ path }) => path)).toEqual(paths);
  expect(userMenuMoreLinks({ isSuperAdmin: true }).map(({ path }) => path)).toEqual([...paths, '/admin']);
});
