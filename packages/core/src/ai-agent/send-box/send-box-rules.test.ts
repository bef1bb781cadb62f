/*
 * Checks the rules of the send box on plain data: which Agent and model are picked, what the model
 * menu and the settings button show, and how the settings of a reply are worded. The tests share a
 * few Agents with two models, one model and no list of models. That number decides whether 自動 can
 * be picked.
 */
import { expect, test } from 'vitest';
import { messageModelDirectory, messageRunOf, subtaskRunText } from '../model-words';
import { agentOnEntry, pressedPickOf } from './agent-pick';
import { AUTO, changesThePick, exactPick, type MenuPick, type PickMenu, pickValueOf } from './menu-pick';
import { modelMenuOf, pickedModelFor, shownModelPick } from './model-pick';
import { type SendBoxControls, sendBoxSettingsOf } from './send-box-settings';

const quick = { value: 'quick', label: '快速', lab: '' };
const deep = { value: 'deep', label: '深入', lab: '' };
/**
 * The second Agent has its own label for the model 'deep', so a test can tell whose list a label
 * came from.
 */
const agents = [
  { id: 'both', name: '助理', isDefault: true, supportedModels: [quick, deep] },
  { id: 'one', name: '寫手', supportedModels: [{ ...deep, label: '寫手的' }] },
  { id: 'bare', name: '空的' },
];
/**
 * No general models are offered, so the Agent 'bare' gets as far as the last-resort model.
 */
const offer = { agents, models: [] };
const levels = [{ value: 'mid', label: '中', description: '' }];

// 'gone' is not a model of 'both', so the pick starts afresh, on 自動 because there are two models.
// 自動 does not hold for 'one', which has a single model, so that model is picked.
test.each<[string, MenuPick | null, string]>([
  ['both', null, 'auto'],
  ['both', exactPick('deep'), 'deep'],
  ['both', exactPick('gone'), 'auto'],
  ['one', AUTO, 'deep'],
  ['bare', null, 'gemini-4-hydrogen'],
])('the Agent %s with %j remembered shows the model %s', (agentId, remembered, word) => {
  expect(pickValueOf(pickedModelFor(offer, agentId, remembered))).toBe(word);
});

test('a conversation keeps its Agent, and a draft gets the Default Agent if the last pick is no longer offered', () => {
  expect(agentOnEntry(offer, { custom_agent_id: 'one' }, 'bare')).toBe('one');
  expect(agentOnEntry(offer, { custom_agent_id: 'gone' }, 'bare')).toBe('gone');
  expect(agentOnEntry(offer, null, 'gone')).toBe('both');
  // Cancelling a pick gives the id of the Default Agent and not null.
  expect(pressedPickOf('one', 'one', agents)).toBe('both');
});

test('the model menu offers 自動 only for several models, and the entry shown for an unavailable pick can be chosen', () => {
  const values = (menu: PickMenu) => [
    menu.entries.map((entry) => entry.value).join(),
    menu.shownValue,
    menu.drawn,
  ];
  const inTask = { offersAuto: false };

  expect(values(modelMenuOf([quick, deep], AUTO, { offersAuto: true }))).toEqual([
    'auto,quick,deep',
    'auto',
    true,
  ]);
  // With one model there is no 自動 entry even though it is allowed, and the check mark goes to that
  // model.
  expect(values(modelMenuOf([deep], AUTO, { offersAuto: true }))).toEqual(['deep', 'deep', false]);
  // In a task, 自動 is first replaced by the first model, 'quick', and the menu is built from that.
  expect(values(modelMenuOf([quick, deep], shownModelPick([quick, deep], AUTO, inTask), inTask))).toEqual([
    'quick,deep',
    'quick',
    true,
  ]);

  // 'gone' matches no entry, so the check mark falls on 'quick' while the picked value stays
  // 'gone'. Choosing 'quick' therefore still changes the pick.
  const stale = modelMenuOf([quick, deep], exactPick('gone'), inTask);
  expect([stale.shownValue, changesThePick(stale, 'quick')]).toEqual(['quick', true]);
});

test('the settings button names the settings of the next message', () => {
  const menu = (models: (typeof quick)[], pick: MenuPick) => modelMenuOf(models, pick, { offersAuto: true });
  const taskMode = { control: 'switch', value: 'task', refusal: null } as const;
  const settings = (change: Partial<SendBoxControls>) =>
    sendBoxSettingsOf({
      taskMode,
      environment: { shown: true, name: null, usesTheDefault: true },
      model: menu([quick, deep], AUTO),
      thinkingLevel: { entries: levels, shownValue: 'mid', pickedValue: 'mid', drawn: true },
      ...change,
    });

  // All four rows are there, and the tooltip has the environment too because task mode is on. The
  // button leaves out the level, since the model is 自動.
  expect(settings({})).toMatchObject({
    buttonWords: '自動',
    summary: '任務模式：開啟、環境：預設環境、模型：自動、思考層級：中',
    tooltip: { length: 4 },
  });
  // The value is still 'task', but the refusal makes the row read 關閉 and takes the environment out
  // of the tooltip.
  const refused = settings({ taskMode: { ...taskMode, refusal: '不能' } });
  expect(refused.rows[0]).toMatchObject({ value: '關閉', locked: true });
  expect(refused.tooltip).toEqual(['任務模式：關閉', '模型：自動', '思考層級：中']);
  // A menu with one model is not drawn and so has no row, yet the button still names the model.
  expect(
    settings({ taskMode: null, environment: null, model: menu([deep], exactPick('deep')) }),
  ).toMatchObject({
    buttonWords: '深入 · 中',
    summary: '思考層級：中',
  });
});

test('the settings of a reply are shown by their labels, or by their raw values if they are no longer offered', () => {
  const words = { models: [quick], thinkingLevels: levels, workKinds: [{ value: 'code', label: '程式' }] };
  expect(subtaskRunText({ model: 'quick', thinking_level: 'mid', work_kind: 'code' }, words)).toBe(
    '程式 · 快速（中）',
  );
  // The unknown level 'odd' does not appear in the text. Without a model the result is null, even
  // if the level and the kind of work are known.
  expect(subtaskRunText({ model: 'old', thinking_level: 'odd', work_kind: null }, words)).toBe('old');
  expect(subtaskRunText({ model: null, thinking_level: 'mid', work_kind: 'code' }, words)).toBeNull();

  const directory = messageModelDirectory(
    { isDraftAIConversation: true, selectedAgent: 'one' },
    agents,
    [deep],
    levels,
  );
  // The label comes from the list of the selected Agent and not from the general models, where
  // 'deep' is 深入. The number in auto_picked is dropped and the text is kept.
  expect(
    messageRunOf({ metadata: { model: 'deep', thinking_level: 'mid', auto_picked: [1, '模型'] } }, directory),
  ).toMatchObject({
    model: { label: '寫手的' },
    thinkingLevel: '中',
    autoPicked: ['模型'],
  });
});
