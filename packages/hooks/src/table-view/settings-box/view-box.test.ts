/*
 * Checks the settings of a board view from its stores down to the stored data, without rendering
 * anything. `openBox` joins the parts through `openViewBox` and connects them to a practice site,
 * so a test edits a part's store, requests a save and then looks at the request bodies, the data
 * read back, or the calls the page received. Several tests change the site behind the open box,
 * which still holds the values it was opened with, to see how both changes are combined. Parts
 * that read their data when a tab opens must reach `ready` before they are edited.
 */
import { NO_RESPONSE_WORDS } from '@velmora/core/http/failure-lines';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { MAY_BE_SAVED } from '@velmora/core/custom-table/table-edit/table-edit-save';
import { createFieldsOverNewest } from '@velmora/core/custom-table/field-editor/field-list-over-newest';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { viewPermissionReadsOver } from '@velmora/core/table-view/field-permissions';
import { optionKeyOf } from '@velmora/core/table-view/field-lists';
import type { TableView } from '@velmora/core/table-view/table-view';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { readViews, saveView } from '@velmora/core/table-view/view-requests';
import { viewBoxRequestsOver } from '@velmora/core/table-view/view-box-requests';
import { FIELD_PERMISSION_TAB, PERMISSION_TAB } from '@velmora/core/table-view/view-setting-path';
import { VIEW_TEMPLATE_NEEDS_FIELD_EDIT } from '@velmora/core/table-view/view-share-words';
import { openSite } from '@velmora/test-kit/site/open-site';
import { loseFromPost } from '@velmora/test-kit/site/lose-from-post';
import { expect, test, vi } from 'vitest';
import {
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { holdValue } from '../../shared/hold-value';
import { createFieldsPart } from './fields-part';
import { createFieldLayoutPart } from './layout/field-layout-part';
import { openViewBox, type ViewBoxSection } from './open-view-box';
import { createFieldPermissionPart } from './permission/field-permission-part';
import { createViewPermissionPart } from './permission/view-permission-part';
import { createViewTemplateSharePart } from './permission/view-template-share-part';

const { books } = SEEDED_TABLES;

/** The settings of the example board 選書, with all their parts but without components. */
async function openBox({
  isNew = false,
  ...rights
}: { isNew?: boolean } & Partial<Pick<TableView, 'can_edit'>> = {}) {
  // Each call opens its own site, so a test that calls `openBox` twice can compare the requests of
  // each box separately.
  const opened = await openSite({ seeds: ['customData'] });
  const { http, site } = opened;
  const table = await readTable(http, books);
  const view = (await readViews(http, 'board')).data.find(({ id }) => id === SEEDED_VIEWS.picks)!;
  const told: string[] = [];
  // The mock keeps the arguments for inspection and also writes to `told`, so that the order of
  // 'saved' and 'closed' can be compared.
  const onSaved = vi.fn(() => void told.push('saved'));
  // In the app, a layout effect sets this to true once the dialog is drawn. No component runs
  // here, so it has to start as true, otherwise the page would be treated as having lost its
  // dialog.
  const shown = holdValue(true);
  // The object is filled while `sections` runs. The cast to `Required` in the returned value
  // relies on `openViewBox` having called it before it returns.
  const parts: {
    fields?: ReturnType<typeof createFieldsPart>;
    layout?: ReturnType<typeof createFieldLayoutPart>;
    lists?: ReturnType<typeof createFieldPermissionPart>;
    permission?: ReturnType<typeof createViewPermissionPart>;
    template?: ReturnType<typeof createViewTemplateSharePart>;
  } = {};

  // `rights` changes only the copy of the view that the box receives. The site keeps its own
  // rights, so a test can take `can_edit` away from the box without the site refusing the save of
  // the fields.
  const {
    basis,
    box,
    parts: made,
  } = openViewBox({
    kind: 'board',
    view: isNew ? null : { ...view, ...rights },
    table,
    requests: viewBoxRequestsOver(http),
    permissionReads: viewPermissionReadsOver(http),
    sections({ basis, basic }) {
      parts.fields = createFieldsPart(basis);
      parts.layout = createFieldLayoutPart(basis);
      parts.lists = createFieldPermissionPart({ ...basis, reads: basis.permissionReads });
      parts.permission = createViewPermissionPart(basis);
      parts.template = createViewTemplateSharePart(basis);
      // `more` is spread last, so what a part supplies itself wins over the placeholder tab, panel
      // and part given here.
      const section = (part: NonNullable<ViewBoxSection['part']>, more: object): ViewBoxSection<'board'> => ({
        tab: { value: 'any', label: '' },
        panel: () => null,
        part,
        ...more,
      });
      // The parts differ in how they join the save: the basic part has only `piece()`, so a
      // `write` that copies it into the body is added, the fields part also brings a step, and the
      // other four are passed on as they are.
      return [
        section(basic, { write: (body: object) => Object.assign(body, basic.piece()) }),
        section(parts.fields, { ...parts.fields, steps: [parts.fields.step] }),
        ...[parts.layout, parts.lists, parts.permission, parts.template].map((part) => section(part, part)),
      ];
    },
    page: () => ({
      onSaved,
      onDeleted: ({ name }) => told.push(`deleted ${name}`),
      onPublished: ({ is_public }) => told.push(`public ${is_public}`),
      onClose: () => told.push('closed'),
    }),
    shown,
  });
  return {
    http,
    site,
    table,
    view,
    told,
    onSaved,
    shown,
    basis,
    basic: made.basic,
    box,
    ...(parts as Required<typeof parts>),
    /** Presses 儲存 and waits until the save has ended. */
    async save() {
      // `saving` also becomes false when a save fails, so this returns normally then, and the
      // caller has to read `sendError`. It does not answer a question that the save may ask, which
      // is why the test about lost values works with `box.save` directly.
      box.save.getState().request();
      await expect.poll(() => box.save.getState().saving).toBe(false);
    },
    /** The bodies of all requests that save or create something. */
    sent: () =>
      [viewEndpoints.board.save, viewEndpoints.board.make].flatMap((endpoint) =>
        site.askedFor(endpoint).map(({ body }) => body),
      ),
  };
}

test('a save contains only what was changed, and is not sent if there is nothing', async () => {
  const untouched = await openBox();
  // The basic part trims both names before comparing them, so ' 選書 ' equals the saved '選書' and
  // nothing counts as changed. The dialog still reports a save and closes.
  untouched.basic.name.getState().setName(' 選書 ');
  await untouched.save();
  expect(untouched.sent()).toEqual([]);
  expect(untouched.told).toEqual(['saved', 'closed']);
  expect(untouched.onSaved).toHaveBeenCalledWith(
    { view: untouched.view, table: untouched.table },
    null,
    false,
  );

  const renamed = await openBox();
  renamed.basic.name.getState().setName(' 選書會 ');
  await renamed.save();
  expect(renamed.sent()).toEqual([{ name: '選書會' }]);
});

test('saving the fields keeps a field that a colleague added meanwhile', async () => {
  const box = await openBox({ can_edit: false });
  const { site, http, basis, table } = box;
  // The field is added after the box has loaded the table, so the box's own list does not contain
  // 預算. If that list simply replaced the stored one, the new field would be lost.
  site.services.customData.addFields(books, { 預算: { type: 'number' } });
  const { order, rename } = basis.fields.getState();
  rename(order[0]!, '新名稱');
  // The person may not change the name, so it is not sent and does not prevent saving the fields.
  box.basic.name.getState().setName('');
  await box.save();

  // Only `table` may appear. The emptied name would show up here as `name` if the basic part
  // ignored `canEdit()`.
  expect(box.sent().map((body) => Object.keys(body as object))).toEqual([['table']]);
  const names = (await readTable(http, books)).fields.map(({ name }) => name);
  expect(names).toEqual(expect.arrayContaining(['新名稱', '預算']));
  // The second argument is the table as it was when the box opened. It is null in the tests where
  // the fields were not saved.
  expect(box.onSaved).toHaveBeenCalledWith(expect.anything(), table, false);
});

test('if two people move cards, both moves and the changed settings of the cards are kept', async () => {
  const { http, layout, basis, save, table } = await openBox();
  const tokenOf = (name: string) => fieldTokenOf(table.fields.find((field) => field.name === name)!.id);
  const [price, section] = [tokenOf('定價'), tokenOf('書區')];
  const [title, ...others] = basis.openedView!.field_layout!.filter(({ entry }) => entry !== price);
  // This plays the other window: it puts 定價 directly after the title and makes it full width and
  // required, while the box still holds the earlier layout.
  await saveView(http, 'board', SEEDED_VIEWS.picks, {
    field_layout: [title!, { entry: price, width: 'full', hidden: false, required: true }, ...others],
  });
  const { slots, move, setWidth } = layout.store.getState();
  setWidth(section, 'half');
  move(
    slots.findIndex(({ key }) => key === section),
    1,
  );
  await save();

  const { field_layout: saved } = (await readViews(http, 'board')).data.find(
    ({ id }) => id === basis.openedView!.id,
  )!;
  // Both moves aimed for the place after the title. The one saved last gets it, so 書區 is at index
  // 1 with its new width, and 定價 follows at index 2 with the settings from the other window.
  expect(saved!.slice(0, 3)).toMatchObject([
    { entry: 'title' },
    { entry: section, width: 'half' },
    { entry: price, width: 'full', required: true },
  ]);
});

test('看板標題 keeps what was chosen in another window meanwhile', async () => {
  const { http, table, basis } = await openBox();
  const [one, two] = table.fields.map(({ id }) => fieldTokenOf(id)) as [string, string];
  const opened = { ...basis.openedView!, board_title_picks: ['title'] } as TableView<'board'>;
  await saveView(http, 'board', opened.id, { board_title_picks: ['title', one] });
  const { saveView: save } = viewBoxRequestsOver(http);
  const settings = { table, fields: basis.fields.getState(), fieldsOverNewest: createFieldsOverNewest() };
  // The opened picks are the common starting point. From ['title'], the other window added `one`
  // and this save put `two` in front, so the result is `two`, 'title', `one`. Without the opened
  // value, `one` would look like a pick that this person had removed.
  const { view } = await save('board', { view: opened, ...settings }, { board_title_picks: [two, 'title'] });
  expect(view.board_title_picks).toEqual([two, 'title', one]);
});

test('if a new type of a field would lose values, the person is asked before the save', async () => {
  const { fields, box, basis, sent } = await openBox();
  const { order, drafts, retype } = basis.fields.getState();
  const section = order.find((key) => drafts[key]!.name === '書區')!;
  retype(section, 'checkbox');
  box.save.getState().request();
  // The rows are read directly after `request()`, without waiting, so the question must already be
  // there when that call returns.
  expect(fields.losses.getState().rows!.length).toBeGreaterThan(0);
  box.save.getState().cancel();
  expect([fields.losses.getState().rows, sent()]).toEqual([null, []]);
  box.save.getState().request();
  box.save.getState().confirm();
  // Waits for the request itself, because the `save` helper would call `request()` a second time.
  await expect.poll(() => sent()).toHaveLength(1);
});

test('a new view whose response was lost is created once, and nobody is told that it has failed', async () => {
  const { site, http, basic, save, sent, box, told } = await openBox({ isNew: true });
  expect(basic.name.getState().name).toBe('書籍');
  // Until `bringBack()` is called, the box cannot learn what became of its request, so the first
  // save ends with an error and the page hears nothing.
  const bringBack = loseFromPost(site);
  await save();
  expect([box.save.getState().sendError, told]).toEqual([NO_RESPONSE_WORDS, []]);
  bringBack();
  basic.name.getState().setName('新書');
  // This time only one response is lost and the box can still find out that the view exists, so
  // the save ends as a success.
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  await save();
  // There is one request for each name, so the lost response did not lead to a second 新書. The 書籍
  // of the first attempt exists too, although that save was shown as failed.
  expect(sent()).toEqual(['書籍', '新書'].map((name) => ({ custom_table_id: books, name })));
  const names = (await readViews(http, 'board')).data.map(({ name }) => name);
  expect(['書籍', '新書'].map((made) => names.filter((name) => name === made).length)).toEqual([1, 1]);
  expect(told).toEqual(['saved', 'closed']);
});

test('of the responses that arrive after the dialog was removed, the page is only told about 公開分享', async () => {
  const { site, basic, save, shown, told, basis } = await openBox();
  const held = site.hold(viewEndpoints.board.save);
  basic.name.getState().setName('晚到');
  const saved = save();
  await held.arrived();
  // Does what the cleanup of the layout effect does when the dialog is removed. It has to happen
  // between the arrival of the request and the release of its response.
  shown.set(false);
  held.release();
  await saved;
  // `confirm()` does not look at `shown` and calls `onDeleted` and `close` in any case. That
  // nothing is told must therefore come from the callbacks that the box hands to it.
  await basis.removal.getState().confirm();
  basis.onPublished(true);
  expect(told).toEqual(['public true']);
});

test('after a delete, the page is told before the dialog closes', async () => {
  const { basis, told } = await openBox();
  await basis.removal.getState().confirm();
  expect(told).toEqual(['deleted 選書', 'closed']);
});

test('欄位權限 are read when their tab is opened, and only changed lists are sent', async () => {
  const { site, http, basis, lists, save, sent, onSaved, table } = await openBox();
  const reads = () => site.asked.filter(({ path }) => path.endsWith('/field-permissions')).length;
  expect([reads(), lists.editable()]).toEqual([0, false]);
  basis.tab.getState().open(FIELD_PERMISSION_TAB);
  await expect.poll(() => lists.store.getState().candidateStatus).toBe('ready');
  basis.tab.getState().open(PERMISSION_TAB);
  basis.tab.getState().open(FIELD_PERMISSION_TAB);
  // One read after opening the tab twice: going back to it must not read again, since that could
  // replace edits that are not yet saved.
  expect([reads(), lists.editable()]).toEqual([1, true]);

  const state = lists.store.getState();
  const tokenOf = (name: string) => state.entries.find((entry) => entry.name === name)!.token;
  const [price, section, created] = [
    tokenOf('定價'),
    tokenOf('書區'),
    state.entries.find((e) => e.is_system)!,
  ];
  expect(state.candidateKinds.map(({ value }) => value)).toEqual(['user', 'project_members']);

  // `own` gives a field its own Grant List, and `follow` lets it use the list of the view again.
  state.own(created.token);
  // `state` is a snapshot whose actions still work but whose data becomes old, so the lists are
  // fetched from the store each time.
  const listOf = (token: string) => lists.store.getState().current[token];
  expect(listOf(created.token)).toMatchObject([{ kind: 'project_members', words: ['view'] }]);
  state.follow(created.token);
  expect(lists.dirty()).toBe(false);

  // Adding someone to a field that follows the view's list does nothing. It stays null until `own`
  // has given the field a list.
  state.add(price, { kind: MEMBER_KIND, id: 'wu', name: '吳思穎', words: ['edit'] });
  expect(listOf(price)).toBeNull();
  state.own(price);
  state.remove(price, listOf(price)![0]!);
  state.add(price, { kind: MEMBER_KIND, id: 'wu', name: '吳思穎', words: ['view'] });
  expect(listOf(price)).toMatchObject([{ id: 'wu', member: true }]);
  state.ownOption(section, 'c1');
  expect(lists.store.getState().optionCurrent[optionKeyOf(section, 'c1')]).toMatchObject([
    { words: ['edit'] },
  ]);
  // Removing the last entry leaves an empty list of its own, which is sent as `c1: []`. That is
  // different from following another list, which is null here.
  state.removeOption(section, 'c1', lists.store.getState().optionCurrent[optionKeyOf(section, 'c1')]![0]!);

  await save();
  const sectionId = table.fields.find(({ name }) => name === '書區')!.id;
  // The system field is missing because `follow` undid its change. Fields are keyed by token, but
  // options are grouped under the plain id of their field, and the names of people are not sent.
  expect(sent()).toEqual([
    {
      field_grants: { [price]: [{ kind: MEMBER_KIND, id: 'wu', words: ['view'] }] },
      option_grants: { [sectionId]: { c1: [] } },
    },
  ]);
  expect(onSaved).toHaveBeenCalledWith(expect.anything(), null, true);
  // If a field has its own Grant List, that also applies to the owner of the view.
  const mine = (await readViews(http, 'board')).data.find(({ id }) => id === SEEDED_VIEWS.picks)!;
  expect(mine.field_words).not.toHaveProperty([price]);
  expect(mine.option_words).toEqual({ [sectionId]: expect.not.arrayContaining(['c1']) });
});

test('if two windows change one list of 欄位權限, both changes are kept', async () => {
  const { site, table, basis, lists, save } = await openBox();
  const idOf = (name: string) => table.fields.find((field) => field.name === name)!.id;
  const [price, section] = [fieldTokenOf(idOf('定價')), idOf('書區')];
  const may = (id: string, word: string) => ({ kind: MEMBER_KIND, id, words: [word] });
  const start = [may('wu', 'edit'), may('chen', 'edit')];
  const store = (list: typeof start) =>
    site.tables.tableViews.patch(SEEDED_VIEWS.picks, {
      fieldGrants: { [price]: list, content: list },
      optionGrants: { [section]: { c1: list } },
    });
  // The box has to read this first state before the list changes below. Only then can it tell that
  // 'chen' was removed by someone else and not added by this person.
  store(start);
  basis.tab.getState().open(FIELD_PERMISSION_TAB);
  await expect.poll(() => lists.store.getState().candidateStatus).toBe('ready');
  store([may('wu', 'edit')]);

  const { changePermissions, addOption } = lists.store.getState();
  changePermissions(price, { kind: MEMBER_KIND, id: 'wu' }, ['view']);
  addOption(fieldTokenOf(section), 'c1', { ...may('lin', 'edit'), name: '林' });
  await save();
  // For 定價, the change of 'wu' to view is kept and 'chen' stays removed. For the option, 'lin'
  // joins the remaining 'wu'. `content` was not edited in the box, so it keeps what the other
  // window stored.
  expect(site.tables.tableViews.get(SEEDED_VIEWS.picks)).toMatchObject({
    fieldGrants: { [price]: [may('wu', 'view')], content: [may('wu', 'edit')] },
    optionGrants: { [section]: { c1: [may('wu', 'edit'), may('lin', 'edit')] } },
  });
});

test('changing only the owner keeps the changes that others made to the Grant List', async () => {
  const { http, basis, permission, save, sent } = await openBox();
  basis.tab.getState().open(PERMISSION_TAB);
  await expect.poll(() => permission.draft.getState().candidateStatus).toBe('ready');
  expect([permission.editable(), permission.dirty()]).toEqual([true, false]);
  const grants = [{ kind: MEMBER_KIND, id: 'chen', words: ['edit'] }];
  await saveView(http, 'board', SEEDED_VIEWS.picks, { grants });
  permission.draft.getState().pickOwner({ id: 'wu', name: '吳思穎' });
  await save();
  // The other person's save uses the same site, so it is listed first. The body from the box has
  // only `owner_id`; with `grants` in it, the older list would overwrite the newer one.
  expect(sent()).toEqual([{ grants }, { owner_id: 'wu' }]);
});

test('if the response to a change of the owner was lost, that is not reported as a missing permission', async () => {
  const { site, basis, box, permission, save, sent } = await openBox();
  basis.tab.getState().open(PERMISSION_TAB);
  await expect.poll(() => permission.draft.getState().candidateStatus).toBe('ready');
  permission.draft.getState().pickOwner({ id: 'wu', name: '吳思穎' });
  site.disturb({ method: 'PATCH', path: viewEndpoints.board.save.path, loseResponse: true, times: 1 });
  await save();
  // Two requests mean that the save was repeated after the lost response. The first may already
  // have handed the view over, so a refusal of the second does not prove that nothing was saved.
  expect([sent().length, box.save.getState().sendError]).toEqual([2, MAY_BE_SAVED]);
});

test('a new view shows the Grant List that it will get', async () => {
  const { basis, permission, save, sent } = await openBox({ isNew: true });
  basis.tab.getState().open(PERMISSION_TAB);
  await expect.poll(() => permission.editable()).toBe(true);
  expect(permission.draft.getState().grants.length).toBeGreaterThan(0);
  await save();
  // The list is only shown. As nobody changed it, it is left out of the request that creates the
  // view.
  expect(sent()[0]).not.toHaveProperty('grants');
});

test('作為範本分享 can be changed by the owner of the view if they may change the fields of its table', async () => {
  const { template, basis, view, save, sent } = await openBox();
  template.turn(true);
  expect(template.switchOf(view, true)).toMatchObject({ on: true, mayChange: true, refusal: null });
  template.turn(false);
  expect(template.dirty()).toBe(false);
  const locked = { ...view, can_share: false };
  expect(template.switchOf(locked, true)).toMatchObject({
    on: false,
    refusal: VIEW_TEMPLATE_NEEDS_FIELD_EDIT,
  });
  template.turn(true);
  // `setState` merges, so the table in `live` stays. Losing the right makes the part count as
  // unchanged although the switch was turned on, and the choice takes effect again once the right
  // is back, as the save below shows.
  basis.live.setState({ view: locked });
  expect(template.dirty()).toBe(false);
  basis.live.setState({ view });
  await save();
  expect(sent()).toEqual([{ shared_as_template: true }]);
});
