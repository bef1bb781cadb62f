/*
 * Runs the dialogs for a new table and for a view from a template against a practice site, through
 * one flow that creates the view and updates the page. The tests lose responses on purpose and
 * then compare two things: what the site has stored, and the order of the page callbacks in
 * `told`. Both logs and site data carry over from one press to the next within a test.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { blankFieldDraft } from '@velmora/core/custom-table/field-editor/field-draft';
import {
  EMPTY_VIEW_TEMPLATE_START,
  mayStartFromTemplate,
  withNameTyped,
  withTemplatePicked,
  withTemplateUnpicked,
} from '@velmora/core/table-view/making/template-start';
import { readViews, readViewTemplates, type SavedView } from '@velmora/core/table-view/view-requests';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { openSite } from '@velmora/test-kit/site/open-site';
import { loseFromPost } from '@velmora/test-kit/site/lose-from-post';
import { expect, test } from 'vitest';
import { createTemplateStartStore } from './template-start-store';
import { openNewTableBox } from './use-new-table-box-opening';
import { createViewMakeFlow } from './view-make-flow';
import { SEEDED_PROJECTS } from '../../../../../practice-site/src/features/people/seeded-projects';

/**
 * The callbacks write to one log, so their order can be checked. `reload` is answered by hand,
 * which keeps a read of the views running until the test ends it.
 */
async function openFlow() {
  const { http, site } = await openSite({ seeds: ['customData'] });
  const told: string[] = [];
  const reload = handCalls<[], void>();
  const flow = createViewMakeFlow({
    kind: 'dataset',
    http,
    reloadTables: async () => void told.push('tables read'),
    reloadViews: reload,
    putTable: ({ name }) => told.push(`put ${name}`),
    addTable: ({ name }) => told.push(`add ${name}`),
    addView: ({ name }) => told.push(`view ${name}`),
    pickAlone: () => told.push('picked'),
  });
  return { http, site, told, reload, flow };
}

test('a new table is created once for each press, even if a response was lost, and its view is selected', async () => {
  const { http, site, told, reload, flow } = await openFlow();
  const made: SavedView<'dataset'>[] = [];
  let isShown = true;
  const { parts, save } = openNewTableBox({
    seed: { ...blankFieldDraft(0), name: '日期', type: 'datetime' },
    requires: (fields) => (fields.length < 2 ? '還少一個欄位。' : null),
    isShown: () => isShown,
    page: () => ({
      send: flow.makeWithNewTable,
      onSaved: (answer) => (made.push(answer), flow.takeMadeTable(answer)),
      onSavedAway: () => told.push('away'),
      onClose: () => told.push('closed'),
    }),
  });
  const press = async () => {
    save.getState().request();
    await expect.poll(() => save.getState().saving).toBe(false);
  };
  parts.name.getState().setName(' 點子 ');
  // With the seed as the single field the requirement is not met, so the request below must be
  // refused before saving begins.
  expect(parts.requirementOf()).toBe('還少一個欄位。');
  save.getState().request();
  expect(save.getState().saving).toBe(false);
  const { add, rename, remove } = parts.fields.getState();
  const score = add();
  rename(score, '分數');

  const bringBack = loseFromPost(site);
  save.getState().request();
  // The page reports a failure although the site has stored the table, under the trimmed name. The
  // changes that follow turn the next press into a different table, so the first one must remain
  // alone under its name.
  await expect.poll(() => save.getState().sendError).toBe(NO_RESPONSE_WORDS);
  bringBack();
  expect(site.tables.customTables.where({ name: '點子' })).toHaveLength(1);
  remove(score);
  rename(add(), '心得');
  parts.name.getState().setName('想法');
  parts.place.getState().setPlace(SEEDED_PROJECTS.harbour);
  // One response is lost again, but this press must still end with an answer and leave exactly one
  // table with the new name.
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  await press();

  const { table, view } = made[0]!;
  // The view takes the name of the table, and the added field is expected ahead of the seed field.
  expect([table.project?.id, view.name, ...table.fields.map(({ name }) => name)]).toEqual([
    SEEDED_PROJECTS.harbour,
    '想法',
    '心得',
    '日期',
  ]);
  expect(site.tables.customTables.where({ name: '想法' })).toHaveLength(1);
  // The lists were read after the lost response, because the site may have created the view.
  const listed = ['view 想法', 'add 想法'];
  expect(told).toEqual(['tables read', ...listed, 'picked', 'closed']);
  // A read that was already running may lack the view, so the view is added again when that read has ended.
  await reload.at(1).fail();
  // The first five entries are those checked above. A failed read counts as ended too, so the view
  // and the table are added once more.
  await expect.poll(() => told.slice(5)).toEqual(listed);

  isShown = false;
  // The form is unchanged, but a new press is a new creation, which is why two views of this name
  // are expected below.
  await press();
  expect(told.at(-1)).toBe('away');
  expect((await readViews(http, 'dataset')).data.filter(({ name }) => name === '想法')).toHaveLength(2);
});

test('a double press creates one view from a template, not selected if the dialog was closed meanwhile', async () => {
  const { http, site, told, flow } = await openFlow();
  const made: SavedView<'dataset'>[] = [];
  let isShown = true;
  const box = createTemplateStartStore({
    isShown: () => isShown,
    page: () => ({
      send: flow.makeFromTemplate,
      onMade: (answer) => (made.push(answer), flow.takeMadeTable(answer)),
      onMadeAway: (answer) => (made.push(answer), flow.listMadeTable(answer)),
      onClose: () => told.push('closed'),
    }),
  });
  const { change, create } = box.getState();
  // No template is picked yet, so nothing may be sent and no error or log entry may result.
  await create();
  const [card] = await readViewTemplates(http, 'dataset');
  change((draft) => withTemplatePicked(draft, card!));
  const bringBack = loseFromPost(site);
  await create();
  expect(box.getState()).toMatchObject({
    creating: false,
    error: expect.stringContaining('不確定') as string,
  });

  bringBack();
  change((draft) => withNameTyped(draft, ' 二 '));
  expect(box.getState().error).toBe('');
  const creating = create();
  // Returns at once, because the first call has already set `creating`. The dialog is then hidden
  // before the answer arrives, so the view is listed but neither picked nor followed by `closed`.
  void create();
  isShown = false;
  await creating;
  expect(told).toEqual(['tables read', 'view 二', 'add 二']);
  expect(made.map(({ view, table }) => [view.name, table.name])).toEqual([['二', '二']]);
  const mine = site.tables.tableViews.where({ ownerId: 'lin', kind: 'dataset' });
  // One view carries the name of the template, from the attempt whose response was lost, and one
  // the typed name.
  expect(mine.filter(({ name }) => [card!.name, '二'].includes(name))).toHaveLength(2);

  isShown = true;
  told.length = 0;
  // This time the dialog is visible: it closes first, and then the view is listed and picked.
  await create();
  expect(told).toEqual(['closed', 'view 二', 'add 二', 'picked']);
});

test('the name of a template is used only if the name is empty', () => {
  const card = { id: 't', name: '讀書會' };
  // A name of spaces counts as empty and gives way to the name of the template. Starting needs
  // both a name and a template, as the last expectation shows.
  const picked = withTemplatePicked(withNameTyped(EMPTY_VIEW_TEMPLATE_START, ' '), card);
  expect(picked).toMatchObject({ name: '讀書會', templateId: 't', place: 'private' });
  expect(withTemplatePicked(withNameTyped(picked, '我的'), card).name).toBe('我的');
  expect(
    [picked, withNameTyped(picked, ' '), withTemplateUnpicked(picked)].map(mayStartFromTemplate),
  ).toEqual([true, false, false]);
});
