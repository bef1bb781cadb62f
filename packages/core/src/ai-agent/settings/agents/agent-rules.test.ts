/*
 * Checks the rules behind the agent form and the create dialog without drawing either. Drafts,
 * rows and picks are plain values, so each test chains a few functions and compares the result.
 * The cases centre on what must not get lost or be changed unasked: typed text, saved tools and
 * picked skills.
 */
import * as v from 'valibot';
import { expect, test } from 'vitest';
import {
  createAgentPayload,
  EMPTY_AGENT_CREATE_DRAFT,
  mayCreateAgent,
  withBlankPicked,
  withNameTyped,
  withPlacePicked,
  withTemplatePicked,
  withTemplatesRead,
} from './agent-create-draft';
import { AGENT_PANE_TABS, agentPaneCount } from './agent-panes';
import { AGENT_PANES } from '../../settings-panes';
import { panesDrawn, railTabsOf } from '../lists/rail-tabs';
import { modelLabSections, withModelToggled } from '../models/model-picks';
import { customAgentShape } from './custom-agent';
import { skillPickerRows, withSkillToggled } from './skill-picks';

test('the form has the pane 權限 only for people who may read the Grant List, and counts the entries of three panes', () => {
  const counts = { tools: 0, skills: 2, knowledge: 3 };
  // False leaves out the pane 權限, so five tabs remain. 工具 shows 0 because its list is empty, while
  // 基本 shows null because it has nothing to count.
  const tabs = railTabsOf(panesDrawn(AGENT_PANES, false), AGENT_PANE_TABS, (pane) =>
    agentPaneCount(pane, counts),
  );
  expect(tabs.map(({ label, count }) => `${label} ${count}`)).toEqual([
    '基本 null',
    '模型 null',
    '工具 0',
    '技能 2',
    '知識 3',
  ]);
  expect(panesDrawn(AGENT_PANES, true).at(-1)).toBe('permission');
});

test('the create dialog never overwrites what the person typed or picked', () => {
  const card = { id: 't', name: '範本' };
  // U+3000 is the full-width space. A name of spaces counts as blank, so the template's name may
  // replace it, and that name stays when the blank card is picked afterwards.
  const blank = withNameTyped(EMPTY_AGENT_CREATE_DRAFT, '\u3000');
  expect(withBlankPicked(withTemplatePicked(blank, card))).toEqual({
    name: '範本',
    templateId: null,
    place: '',
  });

  const typed = withTemplatePicked(withNameTyped(blank, ' 小幫手 '), card);
  // The templates arrive after the person has picked a place, so `start` must not replace
  // 'project'.
  const placed = withTemplatesRead(withPlacePicked(typed, 'project'), { start: 'private' });
  expect(createAgentPayload(placed)).toEqual({ name: '小幫手', place: 'project', shared_template_id: 't' });
  // `toStrictEqual` also fails on a key that holds undefined, so `shared_template_id` has to be
  // absent.
  expect(createAgentPayload(withBlankPicked(withTemplatesRead(typed, { start: 'private' })))).toStrictEqual({
    name: '小幫手',
    place: 'private',
  });
  // The second draft has no place yet, and the third has only a space as its name.
  expect([placed, typed, withPlacePicked(blank, 'p')].map((draft) => mayCreateAgent(draft, false))).toEqual([
    true,
    false,
    false,
  ]);
  // A true second argument refuses even a complete draft.
  expect(mayCreateAgent(placed, true)).toBe(false);
});

test('an agent without lists can be read, but not one with a broken tool, because the next save would delete that tool', () => {
  const row = { id: 'a', name: '小幫手', task_point_budget: 100, tool_accounts: [] };
  expect(v.parse(customAgentShape, row)).toMatchObject({
    knowledge: [],
    can_edit: false,
    gemini_credential_id: null,
  });
  // The row has an empty list here, but the form needs an object keyed by the type of tool.
  expect(v.parse(customAgentShape, row).tool_accounts).toStrictEqual({});
  expect(v.is(customAgentShape, { ...row, tools: [{ source: 'site' }] })).toBe(false);
});

test('of several skills with the same key only one can be picked, and a deleted skill does not count', () => {
  const skill = (id: string, key: string) => ({ id, key, label: id, project: null });
  // The offered skills come first, so the rows are a, b, c and then gone, which is no longer
  // offered.
  const choices = {
    offered: [skill('a', 'report'), skill('b', 'report'), skill('c', 'old')],
    picked: [{ ...skill('gone', 'old'), counts: false, trashed: true, repeated: true }],
  };
  const ticked = ['gone', 'a'];
  const rows = skillPickerRows(choices, ticked, false);
  // Ticking a takes the key 'report' and locks b. The row c stays free although gone is ticked
  // with the same key, because a deleted skill takes no key.
  expect(rows.filter((row) => row.locked).map(({ id }) => id)).toEqual(['b']);
  // This pick is both deleted and repeated; the deletion is the reason that is given.
  expect(rows[3]).toMatchObject({ ticked: true, reason: '這個技能已經刪除，目前不會生效。' });
  // Each row is toggled from the same start. The locked b changes nothing, and gone can still be
  // removed.
  expect(rows.map((row) => withSkillToggled(ticked, row).join())).toEqual([
    'gone',
    'gone,a',
    'gone,a,c',
    'a',
  ]);
  expect(skillPickerRows(choices, ['c'], false).some((row) => row.locked)).toBe(false);
  expect(skillPickerRows(choices, ticked, true).every((row) => row.locked)).toBe(true);
});

test('each provider for which a key can be picked has a section, and the models of other providers come last', () => {
  const model = (lab: string) => ({ value: lab, label: lab, description: '', lab, allowed: true });
  // A section without models is kept, so that its key can still be picked.
  expect(modelLabSections([model('gemini')]).map(({ models }) => models.length)).toEqual([1, 0, 0, 0, 0]);
  expect(modelLabSections([model('new')]).at(-1)).toMatchObject({
    title: '其他模型',
    keyRow: null,
    models: [model('new')],
  });
  // Ticking a model again puts it at the end, not back in its old place.
  expect(withModelToggled(withModelToggled(['a', 'b'], 'a'), 'a')).toEqual(['b', 'a']);
});
