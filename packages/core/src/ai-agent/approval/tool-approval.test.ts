/*
 * Raw values go through the readers first, and what they return is handed to the functions that
 * choose the buttons and decide whether approval is refused. So these tests cover both halves
 * together: what is dropped, cut or converted while reading decides what the card offers. Only the
 * last table skips the readers and builds the card's state by hand.
 */
import { expect, test } from 'vitest';
import { readToolApproval, readToolApprovalRequests } from './tool-approval';
import {
  showsToolApprovalButtons,
  toolApprovalChoices,
  type ToolApprovalCardState,
  toolApprovalStatusLine,
  whyNotApprovable,
} from './tool-approval-card';

test('broken requests and broken fields are left out, and the rest keep their order', () => {
  // Call 1 stays but loses its broken fields: the array becomes empty arguments, and the text
  // 'true' is no takeover. An empty label is dropped, while an empty reason is kept because only
  // its type is checked.
  expect(
    readToolApprovalRequests([
      {
        id: '1',
        name: 'run',
        arguments: ['ls'],
        label: '',
        reason: '',
        takeover: 'true',
        folder_allowance: 'all',
      },
      { id: '', name: 'run' },
      { id: '2' },
      { id: '3', name: 'open', arguments: { url: 'a' }, site: 'example.com', takeover: true },
    ]),
  ).toEqual([
    { id: '1', name: 'run', arguments: {}, reason: '' },
    { id: '3', name: 'open', arguments: { url: 'a' }, site: 'example.com', takeover: true },
  ]);
  // Without a list of requests nothing counts as unreadable, so `isIncomplete` is not set.
  expect(readToolApproval({ status: 'odd' })).toEqual({ status: null, expires_at: null, requests: [] });
  expect(readToolApproval([])).toBeNull();
});

test('a question of which a call cannot be read is not approved, because the answer counts for all calls', () => {
  const ls = { id: '1', name: 'run', reason: 'ls' };
  // Passing true for having read to the end leaves the requests as the only possible ground for a
  // refusal.
  const reasonFor = (requests: unknown) =>
    whyNotApprovable(readToolApproval({ status: 'pending', requests })!, true);
  expect(reasonFor([ls])).toBeNull();
  // In the first two lists fewer calls are read than were sent, which sets `isIncomplete`. The
  // last two do not set it and are refused for having no requests.
  for (const requests of [[ls, { id: {}, name: 'run', reason: 'rm -r .' }], [{ id: '1' }], [], null])
    expect(reasonFor(requests)).toContain('不能同意');
});

test('a question whose ids are numbers can be approved', () => {
  // The id 0 is falsy as a number. It must become the text '0' before the check for a missing id,
  // or the call would be dropped.
  const sent = { id: 0, name: 'run', reason: 'ls', work_folder_id: 7, browser_tab_id: 8 };
  const approval = readToolApproval({ status: 'pending', subtask_id: 9, requests: [sent] })!;
  expect(approval).toMatchObject({
    subtask_id: '9',
    requests: [{ id: '0', work_folder_id: '7', browser_tab_id: '8' }],
  });
  expect(whyNotApprovable(approval, true)).toBeNull();
});

test('a reason of several megabytes is cut and says so, and its invisible characters are shown as codes', () => {
  const reason = `執行 ls\u202E; rm${'甲'.repeat(3_000_000)}`;
  const [request] = readToolApprovalRequests([{ id: '1', name: 'run', reason }]);
  expect(request!.reason!.length).toBeLessThan(101_000);
  // Left as it is, U+202E would make the words after it run from right to left, so the command
  // would look different.
  expect(request!.reason).toMatch(/^執行 ls\[U\+202E\]; rm甲+…\n（太長，這裡只顯示前面一部分）$/);
});

test('a question that also holds a takeover says that it approves the other calls', () => {
  const requests = [
    { id: '1', name: 'hand_over', takeover: true },
    { id: '2', name: 'run', reason: 'rm -r .', folder_allowance: 'commands', site: 'a.test' },
  ];
  // One takeover among two calls gives the mixed wording. The two middle buttons also need the
  // `subtask_id`.
  const choices = toolApprovalChoices(readToolApproval({ subtask_id: 's', requests })!);
  expect(choices.map(({ words }) => words)).toEqual([
    '我完成了，其他的也同意',
    '我完成了，其他的也同意，這個環境以後不用再問',
    '我完成了，其他的也同意，a.test 以後不用再問',
    '全部拒絕',
  ]);
});

// The first two rows differ only in the Subtask, without which no lasting permission is offered.
test.each([
  [{ folder_allowance: 'commands' }, undefined, ['同意', '拒絕']],
  [{ folder_allowance: 'commands' }, 's', ['同意', '同意，這個環境以後不用再問', '拒絕']],
  [{ site: 'a\u202E.test' }, 's', ['同意', '同意，a[U+202E].test 以後不用再問', '拒絕']],
  [{ takeover: true }, 's', ['我完成了', '不做了']],
])('the question %j of the Subtask %s has the buttons %j', (request, subtask_id, words) => {
  const approval = readToolApproval({ subtask_id, requests: [{ id: '1', name: 'tool', ...request }] })!;
  expect(toolApprovalChoices(approval).map((choice) => choice.words)).toEqual(words);
});

test('the button that allows websites for ever names each of them', () => {
  const requests = ['shop.test', 'bank.test', 'shop.test'].map((site, id) => ({ id, name: 'click', site }));
  // No call has a folder allowance, so the website button comes second. The repeated shop.test is
  // named once, at its first place.
  const choices = toolApprovalChoices(readToolApproval({ subtask_id: 's', requests })!);
  expect(choices[1]!.words).toBe('同意，shop.test、bank.test 以後不用再問');
});

// Each row changes a pending question that can be decided. The rows fix the precedence: a synced
// status beats the pressed button, which beats expiry, which beats a reply that can no longer be
// answered.
test.each<[Partial<ToolApprovalCardState> & { busy?: boolean }, string | null, boolean]>([
  [{}, null, true],
  [{ busy: true }, null, false],
  [{ status: null, isExpired: true }, null, false],
  [{ status: 'approved', decision: 'reject' }, '已同意', false],
  [{ decision: 'reject', isExpired: true }, '已拒絕', false],
  [{ isExpired: true, canDecide: false }, '已過期', false],
  [{ canDecide: false }, '已略過', false],
])('a card with %j shows %s, and its buttons: %s', (change, line, buttons) => {
  const cardState = {
    status: 'pending' as const,
    decision: null,
    isExpired: false,
    canDecide: true,
    busy: false,
    ...change,
  };
  expect([toolApprovalStatusLine(cardState), showsToolApprovalButtons(cardState)]).toEqual([line, buttons]);
});
