/*
 * Checks the life of an agent's form values: making a draft from a stored agent, telling whether
 * it has changed, merging it with changes from other windows, and building what a save sends. It
 * also covers the lines shown for a history record and the reading that a save does first. The
 * tests share one parsed agent and its draft, so each builds its variants with spreads and must
 * not change the shared objects.
 */
import { createHandSite } from '@velmora/test-kit/ai-agent/hand-site';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { changedTexts } from '../../../form/changed-texts';
import { wholeRecordShape } from '../../../history/history-record';
import {
  agentDraftOf,
  agentDraftShape,
  agentSavePayload,
  agentTextsOf,
  mergeAgentLists,
  type AgentDraft,
} from './agent-draft';
import { agentHistoryFields, NO_AGENT_HISTORY_LABELS } from './agent-history-fields';
import { customAgentShape } from './custom-agent';
import { saveAgent } from './save-agent';

/**
 * Neither tool has options, which lets the tests below compare missing options with empty ones.
 */
const search = { source: 'builtin', server: null, name: 'search' };
const mail = { source: 'builtin', server: null, name: 'mail' };
const row = v.parse(customAgentShape, {
  id: 'a',
  name: '小幫手',
  task_point_budget: 100,
  tools: [search, mail],
  skills: ['s1', 's2'],
  knowledge: ['p1', 'p2'],
  models: ['swift', 'deep'],
  model_choices: [{ value: 'swift', label: '快速' }],
  gemini_credential_id: 7,
});
/**
 * The draft holds the same list objects as the row, so changing a list in place would alter both
 * for every later test.
 */
const draft = agentDraftOf(row);

// The last value of each case tells whether the draft counts as changed. Options of `{}` equal
// missing options, so a mailbox that was cleared again is no change, and the offered models are
// left out of the comparison entirely.
test.each<[string, Partial<AgentDraft>, boolean]>([
  [
    'picks ticked in another order',
    { tools: [mail, search], skills: ['s2', 's1'], models: ['deep', 'swift'] },
    false,
  ],
  ['a mailbox picked and cleared again', { tools: [search, { ...mail, options: {} }] }, false],
  ["the site's list of models", { modelChoices: [] }, false],
  ['a mailbox', { tools: [search, { ...mail, options: { credential_id: 'm' } }] }, true],
  ['knowledge in another order', { knowledge: ['p2', 'p1'] }, true],
  ['a blank in a starter prompt', { starterPrompts: [' ', '', '', ''] }, true],
  ['a key', { keyPicks: { ...draft.keyPicks, gemini_credential_id: '' } }, true],
])('whether there is a change after %s', (_what, patch, isChange) => {
  expect(agentDraftShape({ ...draft, ...patch }) !== agentDraftShape(draft)).toBe(isChange);
});

test('only what was typed can be copied from the form', () => {
  // The skills and the key differ too, but they are picked and not typed, so `agentTextsOf` drops
  // them and only the name remains.
  const changed = { ...draft, name: '小幫手二號', skills: ['s3'], keyPicks: { ...draft.keyPicks, x: '8' } };
  expect(changedTexts(agentTextsOf(changed), draft)).toBe('小幫手二號');
});

test('merging a changed list keeps what others added, and drops what they removed', () => {
  const board = { ...mail, name: 'board' };
  const newest = {
    ...draft,
    tools: [{ ...search, options: { theirs: 1 } }, { ...mail, options: { theirs: 1 } }, board],
    toolAccounts: { github: '1' },
    knowledge: ['p3', 'p1'],
    skills: [],
  };
  // Both sides changed the options of mail. The ones set here must win, while search, untouched
  // here, takes the other window's options.
  const mailWithBox = { ...mail, options: { credential_id: 'm' } };
  const changed = {
    name: '新',
    tools: [mailWithBox, search],
    toolAccounts: { drive: '2' },
    knowledge: ['p4', 'p2', 'p1'],
  };
  // The page p2 was removed elsewhere and goes, p3 was added elsewhere and comes in, and p4 was
  // added here and stays. The emptied skills do not appear, because only lists present in
  // `changed` are merged.
  expect(mergeAgentLists(changed, draft, newest)).toEqual({
    name: '新',
    tools: [mailWithBox, newest.tools[0], board],
    toolAccounts: { drive: '2', github: '1' },
    knowledge: ['p4', 'p3', 'p1'],
  });
  // Search was removed here, so it stays away even though the other window changed its options.
  expect(mergeAgentLists({ tools: [mail] }, draft, newest).tools).toEqual([newest.tools[1], board]);
});

test('if two windows change different model keys or prompts, both changes stay', () => {
  // Fills up to four entries by index, since a draft has one for each box.
  const prompts = (...texts: string[]) => Object.assign(Array<string>(4).fill(''), texts);
  const opened = { ...draft, starterPrompts: prompts('報價', '交期') };
  const merge = (changed: Partial<AgentDraft>, newest: Partial<AgentDraft>) =>
    mergeAgentLists(changed, opened, { ...opened, ...newest });
  const { keyPicks } = draft;
  expect(
    merge(
      { keyPicks: { ...keyPicks, gemini_credential_id: '' } },
      { keyPicks: { ...keyPicks, openai_credential_id: '8' } },
    ),
  ).toEqual({ keyPicks: { ...keyPicks, gemini_credential_id: '', openai_credential_id: '8' } });
  // Each case lists the prompts of this window, those of the other and the expected result. If
  // both fill the same empty box, as with the third one here, the other window's text moves to the
  // next box. A box cleared here stays empty, and later boxes keep their places.
  for (const [mine, theirs, both] of [
    [
      ['報價？', '交期'],
      ['報價', '交期？'],
      ['報價？', '交期？'],
    ],
    [
      ['報價', '交期', '運費'],
      ['報價', '交期', '發票'],
      ['報價', '交期', '運費', '發票'],
    ],
    [
      ['報價', ''],
      ['報價', '交期', '發票'],
      ['報價', '', '發票'],
    ],
    // The first try of this save has succeeded, but its response was lost.
    [
      ['報價？', '交期'],
      ['報價？', '交期', '發票'],
      ['報價？', '交期', '發票'],
    ],
  ] as const)
    expect(merge({ starterPrompts: prompts(...mine) }, { starterPrompts: prompts(...theirs) })).toEqual({
      starterPrompts: prompts(...both),
    });
});

test('a save sends only what was changed, leaves out empty prompts, and sends null for a model key that is no longer picked', () => {
  const typed = {
    ...draft,
    starterPrompts: ['', ' ', ' 你好 ', ''],
    taskPointBudget: '7',
    keyPicks: { ...draft.keyPicks, gemini_credential_id: '' },
  };
  // `toStrictEqual` also fails on a key that is present but undefined, so this proves that
  // unchanged fields are absent. The budget arrives as the number 7, not as the typed text.
  expect(agentSavePayload(typed, draft, { place: 'private' })).toStrictEqual({
    starter_prompts: ['你好'],
    task_point_budget: 7,
    gemini_credential_id: null,
    place: 'private',
  });
  const owned = { ...typed, mayShare: true, sharedAsTemplate: true };
  // A draft compared with itself must send nothing, even though its prompts still hold blanks.
  expect(agentSavePayload(owned, owned)).toStrictEqual({});
  expect(agentSavePayload({ ...owned, sharedAsTemplate: false }, owned)).toStrictEqual({
    shared_as_template: false,
  });
});

test('the history leaves out the fields that are newer than the record, and names tools and skills that no longer exist', () => {
  const labels = {
    groups: [{ label: '', tools: [{ ...search, label: '搜尋', description: '', function_name: null }] }],
    skills: [{ id: 's1', key: 'sum', label: '摘要', project: null }],
  };
  // Turns the lines into an object by label, so a test can name the lines it expects. The page p1
  // has a title, p2 has an empty one and p3 has none.
  const linesOf = (content: object, names = NO_AGENT_HISTORY_LABELS) => {
    const record = v.parse(wholeRecordShape, { id: 'r', content, knowledge_titles: { p1: '規格', p2: '' } });
    return Object.fromEntries(
      agentHistoryFields(record, names, row.model_choices).map(({ label, value }) => [label, value]),
    );
  };

  // Values of the wrong type read as empty instead of throwing. The lines for starter prompts,
  // knowledge and coding are missing, because the content has no such fields.
  expect(linesOf({ name: 3, tools: 'none', default_model: 'swift' })).toEqual({
    名稱: '',
    一句話介紹: '',
    指示: '',
    回覆風格: '（空白）',
    工具: '',
    技能: '',
    '允許 AI 模型': '',
    '預設 AI 模型': '快速',
    允許對話: '否',
  });
  // The labels cover only search and s1, so mail falls back to its name and s2 to its id. The
  // entry "junk" is no tool and gets dropped.
  const newer = linesOf(
    {
      ...row,
      tools: [search, mail, 'junk'],
      knowledge: ['p1', 'p2', 'p3'],
      default_model: 'a',
      fallback_model: 'b',
    },
    labels,
  );
  expect(newer).toMatchObject({
    工具: '搜尋、mail',
    技能: '摘要（/sum）、s2',
    知識: '規格、Untitled、（已不存在的文檔）',
    '允許 AI 模型': '快速、deep',
    '允許作為 Coding Agent': '否',
  });
  expect(newer).not.toHaveProperty(['預設 AI 模型']);
  expect(linesOf({ knowledge: [] })).toHaveProperty('知識', '（沒有）');
});

test('a save keeps the lists of the opened agent that are missing when the agent is read again before the save', async () => {
  const { http, next } = createHandSite();
  // The save is not awaited, because its second request is never answered.
  void saveAgent(http, 'a', { name: '新' }, draft);
  const filled = { description: '說明', instructions: '指示', task_point_budget: 100 };
  // This first request is the reading of the agent. Its answer leaves out tools, knowledge and
  // models, but holds an empty list of skills.
  (await next()).answer({ id: 'a', name: '小幫手', ...filled, skills: [] });
  const { tools, knowledge, models, skills } = row;
  // Missing lists come from the opened draft, while the empty skills are a real value and must not
  // be refilled.
  expect((await next()).json).toMatchObject({ name: '新', tools, knowledge, models, skills: [] });
  // Makes sure that the opened agent did have skills. Otherwise the check above could not tell the
  // two sources apart.
  expect(skills).not.toEqual([]);
});
