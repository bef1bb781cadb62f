/*
 * Checks the tool settings without a form or a request: editing the list of references, building
 * cards, searching the catalogue, and the states of the mailbox and account selects. The
 * references and the catalogue at the top are shared by the first three tests, and the two
 * answered reads by the tests of the selects. This works because the tested functions return new
 * values and leave their input as it was.
 */
import { expect, test } from 'vitest';
import { mailboxSlotOf, toolAccountSlotOf, type CredentialChoicesRead } from './credential-slots';
import { enabledToolCards, isMailCard, SEND_EMAIL_TOOL } from './enabled-tool-cards';
import { availableEmptyLine, availableToolGroups, type ToolCatalogue } from './tool-catalogue';
import {
  mailboxOf,
  toolReferenceKey,
  withMailbox,
  withoutTool,
  withToolAccount,
  withToolAdded,
} from './tool-references';

const mail = { source: 'site', server: null, name: SEND_EMAIL_TOOL };
const search = { source: 'mcp', server: 's1', name: 'search' };
const allOfServer = { source: 'mcp', server: 's2', name: '*' };
/**
 * The catalogue entry has the same source, server and name as the reference, so both have the same
 * key.
 */
const mailEntry = { ...mail, label: '寄送 Email', description: '', function_name: 'send_email' };
const catalogue: ToolCatalogue = {
  groups: [
    { label: '通訊', tools: [mailEntry] },
    {
      label: '倉庫',
      server: 's1',
      tag: '門市',
      tools: [{ ...search, label: '查庫存', description: '', function_name: null }],
    },
  ],
  unreachable: [],
  notOffered: [{ ...allOfServer, label: '帳務', tag: '私人', why: 'disabled' }],
};

test('a tool with another mailbox is still the same tool, and a cleared mailbox is sent as an empty object', () => {
  const key = toolReferenceKey(mail);
  const held = withToolAdded([search], mailEntry);
  const picked = withMailbox(held, key, 'm1');
  // The strict comparison also shows that the label, description and function name of the entry
  // were not copied.
  expect(held).toStrictEqual([search, mail]);
  expect(picked.map(mailboxOf)).toEqual(['', 'm1']);
  // Adding a tool that is already there returns the very same array, so its mailbox is kept too.
  expect(withToolAdded(picked, mailEntry)).toBe(picked);
  expect(withoutTool(picked, key)).toEqual([search]);
  // Index 1 is the mail tool. It ends with an empty object whether it had no options before or had
  // "m1".
  for (const tools of [held, picked]) expect(withMailbox(tools, key, '')[1]?.options).toStrictEqual({});
  expect(withToolAccount(withToolAccount({}, 'github', 'c'), 'github', '')).toStrictEqual({});
});

test("the card of each enabled tool has the text of the list that contains it, in the agent's order", () => {
  const workflow = { source: 'workflow', server: null, name: 'a:b' };
  const tools = [
    allOfServer,
    { source: 'site', server: null, name: 'unknown' },
    workflow,
    search,
    { ...mail, options: { credential_id: 'm1' } },
  ];
  // Five tools give four cards, because the one named "unknown" is in none of the three sources.
  const cards = enabledToolCards(tools, catalogue, [workflow]);
  expect(cards.map(({ kind, label, sourceTag }) => [kind, label, sourceTag])).toEqual([
    ['not-offered', '帳務：全部工具', '帳務（私人）'],
    ['not-granted', '沒有開放的工作流', null],
    ['catalogue', '查庫存', '倉庫（門市）'],
    ['catalogue', '寄送 Email', '通訊'],
  ]);
  expect(cards.filter(isMailCard).map(({ tool }) => mailboxOf(tool))).toEqual(['m1']);
});

test('the available tools are those that match and are not enabled, and an empty list says why', () => {
  const { groups } = catalogue;
  // The group "通訊" has only the mail tool, so it disappears once that tool is held.
  expect(availableToolGroups(groups, [mail], '').map(({ label }) => label)).toEqual(['倉庫']);
  // The search is trimmed and put in lower case, and "send_" is then found in the function name
  // "send_email".
  expect(availableToolGroups(groups, [], ' SEND_ ').map(({ label }) => label)).toEqual(['通訊']);
  // The three cases are an empty catalogue, a catalogue whose tools are all held, and one with
  // tools left, where only the search can be the cause.
  expect([
    availableEmptyLine([], []),
    availableEmptyLine(groups, [mail, search]),
    availableEmptyLine(groups, []),
  ]).toEqual([
    { none: '目前沒有可用的工具。' },
    { none: '所有工具都已經啟用。' },
    { none: '找不到符合的工具。' },
  ]);
});

const none: CredentialChoicesRead = { status: 'answered', choices: [] };
const one: CredentialChoicesRead = {
  status: 'answered',
  choices: [{ id: 'm1', name: '客服', status: 'reconnect_needed' }],
};

// The columns are the value, the read, the expected option values, and the kinds of the lines
// joined by spaces. Undefined means that there is no picker at all, which differs from a picker
// with an empty list.
test.each<[string, CredentialChoicesRead, string[] | undefined, string]>([
  ['m1', { status: 'loading' }, undefined, 'loading'],
  ['m1', { status: 'forbidden' }, undefined, 'refused'],
  ['m1', { status: 'failed' }, undefined, 'failed'],
  [' m1 ', one, ['m1'], ''],
  [' ', none, [], 'unpicked none'],
  ['gone', one, ['gone', 'm1'], 'dangling'],
  ['gone', none, ['gone'], 'dangling none'],
])('what is shown for the mailbox "%s" and the read %j', (value, read, options, kinds) => {
  const { picker, lines } = mailboxSlotOf(value, read);
  expect(picker?.options.map((option) => option.value)).toEqual(options);
  expect(lines.map(({ kind }) => kind).join(' ')).toBe(kinds);
});

test('a picked mailbox that cannot be read is still shown as picked', () => {
  expect(mailboxSlotOf('m1', { status: 'forbidden' }).lines[0]?.words).toContain('有設定寄件信箱');
  // Without a pick the words must not claim that a mailbox is set.
  expect(mailboxSlotOf('', { status: 'forbidden' }).lines[0]?.words).not.toContain('有設定寄件信箱');
});

test('an account select links to the credentials only if nothing is picked and there is nothing to pick', () => {
  expect(toolAccountSlotOf('', 'github', none)).toMatchObject({ picker: null, linksToCredentials: true });
  // A pick that is gone keeps the picker even without options, so the warning is about the pick
  // and not about missing accounts.
  expect(toolAccountSlotOf('gone', 'github', none)).toMatchObject({
    picker: { options: [] },
    line: { tone: 'warning' },
    linksToCredentials: false,
  });
  expect(toolAccountSlotOf('m1', 'github', one)).toMatchObject({
    picker: { options: [{ label: '客服（需要重新連結）' }] },
    line: null,
  });
  // A read that is still loading is no problem yet, so its tone is muted and not a warning.
  expect(toolAccountSlotOf('m1', 'github', { status: 'loading' })).toMatchObject({
    picker: null,
    line: { tone: 'muted' },
  });
});
