/*
 * Exercises views of custom tables through the client's request functions against a site opened
 * with seed data. A test opens its own site, acts as the default person through `http` and often
 * as a second person through `wu`, then checks replies, refusal statuses and sometimes the stored
 * tables behind them. Field ids are looked up by name and turned into tokens, since layouts,
 * grants and column settings refer to fields by token. Many checks depend on the order of steps
 * inside a test, because later requests build on what earlier ones stored.
 */
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { newFieldTokenOf } from '@velmora/core/custom-table/field-layout/sent-field-token';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { readTable } from '@velmora/core/custom-table/table/table-requests';
import { call, callAt } from '@velmora/core/http/endpoint';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { readPermissions } from '@velmora/core/permission/permission-requests';
import { strandedViewsOf } from '@velmora/core/permission/stranded-views';
import { fieldPermissionsEndpoint } from '@velmora/core/table-view/field-permissions';
import {
  deleteView,
  readViewPublishImpact,
  readViews,
  readViewTemplates,
  saveDatasetViewColumns,
  saveView,
  saveViewPublic,
  type SavedView,
} from '@velmora/core/table-view/view-requests';
import { makeViewFromTemplate, makeViewWithTable } from '@velmora/core/table-view/make-view';
import { viewEndpoints } from '@velmora/core/table-view/view-endpoints';
import { VIEW_LIST_PATHS, type TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { HttpClient } from '@velmora/core/http/http-client';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import { expect, test } from 'vitest';
import { SEEDED_ROWS, SEEDED_TABLES, SEEDED_VIEWS } from '../custom-data/seed/seeded-tables';
import { SEEDED_PROJECTS } from '../people/seeded-projects';

/**
 * Gives a test its own seeded site with two signed-in clients: `http`, which comes from openSite,
 * and `wu`, which signs in here on the same site. Both act on the same stored data, so a change by
 * one can be checked through the other.
 */
async function open() {
  const opened = await openSite({ seeds: ['customData'] });
  const { customData } = opened.site.services;
  // Looks in the books table unless told otherwise, so most tests pass a field name alone.
  const fieldOf = (name: string, tableId: string = SEEDED_TABLES.books) => customData.fieldId(tableId, name);
  const wu = await signInOn(opened.site, 'wu');
  return { ...opened, fieldOf, wu: wu.http };
}

/**
 * Sends a body typed as a plain object, so a test can leave out settings that the typed functions
 * may insist on. The `look` callback finds nothing, and the cast restores the reply type of the
 * kind.
 */
const makeView = <Kind extends TableViewKind>(http: HttpClient, kind: Kind, body: object) =>
  call(http, viewEndpoints[kind].make, { body, look: async () => null }) as Promise<SavedView<Kind>>;

/**
 * Turns a request into a number that can be compared: a fulfilled one counts as 200 whatever it
 * returned, and a rejected one gives the status of its error. Refusals can then be listed side by
 * side without a try block.
 */
const statusOf = (request: Promise<unknown>) =>
  request.then(
    () => 200,
    (error: { status: number }) => error.status,
  );

test('a view and its table are saved together or not at all, and settings can refer to a field that the save adds', async () => {
  const { http, fieldOf } = await open();
  const { fields } = await readTable(http, SEEDED_TABLES.books);
  // The new field has no id and stands first, so index 0 is what `board_color_field_index` and
  // `newFieldTokenOf(0)` point to in the body below. Moving it within the list would make those
  // settings refer to another field. Its name has spaces around it to show that the stored name is
  // trimmed.
  const sent = [{ name: ' 心情 ', type: 'select', options: [{ id: 'good', name: '好' }] }, ...fields];
  const body = {
    name: '新的選書',
    table: { fields: sent },
    board_color_field_index: 0,
    board_title_picks: ['title', newFieldTokenOf(0)],
    field_layout: [{ entry: newFieldTokenOf(0) as 'title', width: 'half' as const, hidden: false }],
  };
  // The body is the same one that succeeds later, apart from an owner who does not exist. The 422
  // is therefore due to `owner_id` alone.
  expect(await statusOf(saveView(http, 'board', SEEDED_VIEWS.picks, { ...body, owner_id: 'nobody' }))).toBe(
    422,
  );
  // The refused save also carried the new field, so an unchanged list shows that the table part
  // was not kept on its own.
  expect((await readTable(http, SEEDED_TABLES.books)).fields).toEqual(fields);

  const { view, table } = await saveView(http, 'board', SEEDED_VIEWS.picks, body);
  // The reply keeps the order that was sent, so the field that was added is still at index 0, now
  // with an id.
  const made = table.fields[0]!;
  expect(made).toMatchObject({ name: '心情', options: [{ id: 'good', name: '好' }] });
  // Both ways of pointing at the unsaved field, by index and by token, come back as references to
  // its real id.
  expect(view).toMatchObject({
    name: '新的選書',
    board_color_field_id: made.id,
    board_title_picks: ['title', fieldTokenOf(made.id)],
  });
  // The cards that the save did not name stay where they stood.
  expect(view.field_layout!.map(({ entry }) => entry)).toEqual([
    'title',
    fieldTokenOf(fieldOf('封面')),
    'content',
    fieldTokenOf(fieldOf('定價')),
    fieldTokenOf(fieldOf('書區')),
    fieldTokenOf(made.id),
  ]);
});

test('a changed field keeps the values that it can still hold, and a removed one is removed from the settings too', async () => {
  const { http, fieldOf, site } = await open();
  // The names are destructured in the order in which they are listed, so the two lists must be
  // changed together.
  const [price, section, publisher, author] = ['定價', '書區', '出版社', '作者'].map((name) => fieldOf(name));
  const { fields } = await readTable(http, SEEDED_TABLES.books);
  const changes: Record<number, object> = {
    [price!]: { type: 'string' },
    [section!]: { type: 'string' },
    [author!]: { is_multiple: false },
    [publisher!]: { relation_pair: false },
  };
  // A field without an entry in `changes` spreads undefined, which adds nothing, and so goes back
  // as it was read.
  const next = fields.map((field) => ({ ...field, ...changes[field.id] }));
  // Builds the same two entries around a given default value. It serves first for the body with
  // the choice id `c1`, and later for the expected entry with the name of that choice.
  const layoutWith = (value: unknown) =>
    [fieldTokenOf(section!), fieldTokenOf(author!)].map((entry) => ({
      entry,
      width: 'third' as const,
      hidden: false,
      default_value: value,
    }));
  // This has to come before the table is saved: `c1` is the id of a choice only as long as 書區 is
  // still a select field.
  await saveView(http, 'board', SEEDED_VIEWS.picks, { field_layout: layoutWith('c1') });
  // Saves the table through its own endpoint, without naming a view. What changes in the board
  // afterwards is therefore a consequence of the change to the table.
  await call(http, tableEndpoints.save, { params: { id: SEEDED_TABLES.books }, body: { fields: next } });

  // The number 480 becomes the text '480', the choice becomes its name, and the field that no
  // longer takes several values holds a single one. The relation keeps its linked row although it
  // is no longer paired.
  expect((await readRow(http, SEEDED_ROWS.tidalZone)).field_values).toMatchObject({
    [price!]: '480',
    [section!]: '海洋',
    [author!]: '周海晴',
    [publisher!]: { rows: [{ title: '浪花文化' }] },
  });
  // The unpaired relation also affects the table at its other end. After the first four fields
  // exactly one is left, and it stays in the list marked as broken instead of vanishing.
  const publishers = await readTable(http, SEEDED_TABLES.publishers);
  expect(publishers.fields.map(({ name, broken }) => [name, broken]).slice(4)).toEqual([
    ['平均定價', 'relation_field_gone'],
  ]);
  const { data: boards } = await readViews(http, 'board');
  expect(boards.find(({ id }) => id === SEEDED_VIEWS.picks)).toMatchObject({
    board_color_field_id: null,
    // The field was a 選項 and is a text now. So its Default Value, which was the id of a choice, has become the name of
    // that choice.
    field_layout: expect.arrayContaining([expect.objectContaining(layoutWith('海洋')[0]!)]) as unknown,
  });

  // Starts from `next` and not from `fields`, so the earlier type changes stay and the removal of
  // 定價 is the only difference.
  const left = next.filter(({ id }) => id !== price);
  await call(http, tableEndpoints.save, {
    params: { id: SEEDED_TABLES.books },
    body: { fields: left },
  });
  // Looks into the store itself, since a reply could leave out a value that is still kept in the
  // row.
  expect(site.tables.customRows.get(SEEDED_ROWS.tidalZone)!.values[price!]).toBeUndefined();
});

test('a view is made with a table of its own, set column by column, shared as a template, and deleted', async () => {
  const { http, wu, site } = await open();
  const newTable = {
    name: '點子',
    place: SEEDED_PROJECTS.harbour,
    fields: [{ name: '分數', type: 'number' }],
  };
  // The response to one POST on this path is lost. The call below must still resolve with the view
  // and its table, and the count after it shows that the table was not made twice.
  site.disturb({ method: 'POST', path: VIEW_LIST_PATHS.dataset, loseResponse: true, times: 1 });
  const { view, table } = await makeViewWithTable(http, 'dataset', newTable);
  expect(site.tables.customTables.where({ name: '點子' })).toHaveLength(1);
  expect([view.name, table.project?.id, table.fields[0]!.name]).toEqual([
    '點子',
    SEEDED_PROJECTS.harbour,
    '分數',
  ]);

  // A dataset view names its columns by token, and the token can be built only now that the field
  // has an id.
  const column = fieldTokenOf(table.fields[0]!.id);
  // The two requests each name one setting of the column. The reply to the second must still hold
  // the sum from the first, which shows that a request leaves the settings it does not name alone.
  await saveDatasetViewColumns(http, view, { column_statistic: { column, kind: 'sum' } });
  const set = await saveDatasetViewColumns(http, view, { column_wrap: { column, on: true } });
  expect(set.view).toMatchObject({ column_statistics: { [column]: 'sum' }, wrapped_columns: [column] });

  // Two people each move a column, without having seen the other one's change.
  const score = table.fields[0]!.id;
  // The existing fields are sent along with the two new ones, because the list stands for the
  // whole table and a field left out of it would be removed.
  const { table: wide } = await saveView(http, 'dataset', view.id, {
    table: { fields: [...table.fields, { name: '甲', type: 'string' }, { name: '乙', type: 'string' }] },
  });
  // The new fields are found by leaving out the score field, which gives 甲 and 乙 in the order in
  // which they were added.
  const [first, second] = wide.fields.filter(({ id }) => id !== score).map(({ id }) => fieldTokenOf(id));
  // The first request puts the score column last. The second puts 乙 directly after the title and 甲
  // at the end, and both start from the same `view` object, which knows neither order.
  await saveDatasetViewColumns(http, view, { column_order: ['title', first!, second!, column] });
  const { view: ordered } = await saveDatasetViewColumns(http, view, {
    column_order: ['title', second!, column, first!],
  });
  // Neither request asked for exactly this order: 乙 leads as the second one wanted, while the
  // score column stays last as the first one left it.
  expect(ordered.column_order).toEqual(['title', second, first, column]);

  // Sharing comes after the columns are set and the fields added, so the template lists all three
  // fields and its copy brings the statistic along.
  await saveView(http, 'dataset', view.id, { shared_as_template: true });
  expect(
    (await readViewTemplates(wu, 'dataset')).map(({ name, field_names }) => [name, ...field_names]),
  ).toEqual([
    ['讀書會資料集', '日期', '進度', '導讀人'],
    ['點子', '分數', '甲', '乙'],
  ]);
  // The template is named by the id of the view itself, since a shared template has no separate id
  // here.
  const start = { name: '我的點子', place: 'private', shared_template_id: view.id };
  const copy = await makeViewFromTemplate(wu, 'dataset', start);
  // The copy has fields with ids of its own. A statistic still stored under the old token would
  // belong to no column of the new table, so the key has to be translated while copying.
  const copied = fieldTokenOf(copy.table.fields[0]!.id);
  expect(copied).not.toBe(column);
  expect(copy.view).toMatchObject({
    name: '我的點子',
    is_mine: true,
    column_statistics: { [copied]: 'sum' },
  });

  expect(await saveViewPublic(http, 'dataset', view.id, true)).toBe(true);
  // The elements are awaited from left to right. The refused attempt must come first, because
  // after the owner's deletion there would be no view left to refuse.
  expect([
    await statusOf(deleteView(wu, 'dataset', view.id)),
    await statusOf(deleteView(http, 'dataset', view.id)),
  ]).toEqual([403, 200]);
  // The events table exists, so the route does not choose a date field by itself as it does for a
  // calendar made with a new table. A name alone is then not enough.
  expect(
    await statusOf(
      makeView(http, 'calendar', {
        custom_table_id: SEEDED_TABLES.events,
        name: '沒有欄位',
      }),
    ),
  ).toBe(422);
});

test('a card and a choice can have Grant Lists of their own, and a new view starts with the Grant List of its place', async () => {
  const { http, wu, fieldOf } = await open();
  const [price, section] = [fieldOf('定價'), fieldOf('書區')];
  const wuMay = { kind: MEMBER_KIND, id: 'wu', words: ['view'] };
  // An empty list closes the content card and the choice `c1` to wu, while 定價 gets a list that
  // lets wu view it. 書區 has no list as a card, so it shows what wu may do without one.
  await saveView(http, 'board', SEEDED_VIEWS.picks, {
    field_grants: { content: [], [fieldTokenOf(price)]: [wuMay] },
    option_grants: { [section]: { c1: [] } },
  });
  // Read as wu, because the words describe what the asking person may do. A closed card is missing
  // from `field_words` altogether, and the choices are listed by the ids that remain.
  const seen = (await readViews(wu, 'board')).data.find(({ id }) => id === SEEDED_VIEWS.picks)!;
  expect(seen.field_words).toMatchObject({ [fieldTokenOf(price)]: 'view', [fieldTokenOf(section)]: 'edit' });
  expect(seen.field_words).not.toHaveProperty('content');
  expect(seen.option_words).toEqual({ [section]: ['c2', 'c3', 'c4'] });

  // Read again as the first person: the address in `field_permissions` is filled in only for
  // somebody who may edit the view.
  const mine = (await readViews(http, 'board')).data.find(({ id }) => id === SEEDED_VIEWS.picks)!;
  const read = await callAt(http, fieldPermissionsEndpoint, mine.field_permissions!);
  // The grant was sent with an id only, and comes back with the name of the person.
  expect(read.entries.find(({ token }) => token === fieldTokenOf(price))!.list).toMatchObject([
    { name: '吳思穎' },
  ]);

  // The table carries the address of the list that a new view would start with, so the list can be
  // read before any view is made. Its place is that of the table and cannot be changed.
  const { view_starting_list: list } = await readTable(http, SEEDED_TABLES.books);
  const starting = await readPermissions(http, list!);
  expect([starting.place?.value, starting.may_change_place, starting.grants.length > 0]).toEqual([
    SEEDED_PROJECTS.harbour,
    false,
    true,
  ]);
});

test('a save of a view is refused as a whole if it changes something that the person may not change', async () => {
  const { http, wu, fieldOf, site } = await open();
  const { customData } = site.services;
  const token = fieldTokenOf(fieldOf('定價'));
  // Adds the name 改過 to each attempt. A name that got stored although the rest was refused would
  // then show up in the check of the stored views below.
  const refused = (body: Parameters<typeof saveView>[3], by = http) =>
    statusOf(saveView(by, 'board', SEEDED_VIEWS.picks, { name: '改過', ...body }));
  const toWu = (kind: string, word: string) => ({
    field_grants: { [token]: [{ kind, id: 'wu', words: [word] }] },
  });
  // The two lists differ from an accepted one in one respect each: the first in its word, the
  // second in the kind of grantee.
  expect([await refused(toWu(MEMBER_KIND, 'manage')), await refused(toWu('project_agents', 'edit'))]).toEqual(
    [422, 422],
  );
  // wu does not own this board, and only the owner of a view may share it as a template.
  expect(await refused({ shared_as_template: true }, wu)).toBe(403);

  // A shared template publishes the fields of the table, so sharing it requires the right to change them.
  const { view } = await makeView(wu, 'board', {
    custom_table_id: SEEDED_TABLES.books,
    name: '吳的',
  });
  // Owning a view is enough to edit it. Sharing it also depends on the right to change the table's
  // fields, which wu lacks.
  expect([view.can_edit, view.can_share]).toEqual([true, false]);
  // Renaming alone would be allowed to the owner, yet the whole request is refused because of the
  // sharing.
  expect(await statusOf(saveView(wu, 'board', view.id, { name: '改過', shared_as_template: true }))).toBe(
    403,
  );
  expect(site.tables.tableViews.where({ name: '改過' })).toEqual([]);

  // A grant on a view has no effect without a right on its table.
  const { tableId, viewIds } = customData.makeTable({ name: '薪資', views: ['board'] });
  const id = viewIds['board']!;
  // The grant itself is accepted. wu still gets 404 and not 403, so the answer does not reveal
  // that the view or its table exists.
  await saveView(http, 'board', id, { grants: [{ kind: MEMBER_KIND, id: 'wu', words: ['edit'] }] });
  expect([
    await statusOf(saveView(wu, 'board', id, { name: '改過' })),
    await statusOf(readTable(wu, tableId)),
  ]).toEqual([404, 404]);
});

test('the site tells how many rows of others 公開分享 would publish, and accepts an order of views that names a deleted one', async () => {
  const { http, site } = await open();
  const { customData } = site.services;
  // One row belongs to the person who asks and two belong to wu. The expected answer is therefore
  // one person and two rows, with the person's own row left out.
  const { viewIds, tableId } = customData.makeTable({
    name: '共用',
    views: ['board'],
    rows: [{ title: '我的' }, { title: '她的', ownerId: 'wu' }, { title: '也是她的', ownerId: 'wu' }],
  });
  const first = viewIds['board']!;
  expect(await readViewPublishImpact(http, 'board', first)).toEqual({ people: 1, inheriting_rows: 2 });

  // Made after `first`, so without a saved order it would come later in the list. The order below
  // reverses the two.
  const second = customData.makeView({ kind: 'board', tableId, name: '二' });
  await call(http, viewEndpoints.board.saveOrder, { body: { ids: [second, 'deleted', first] } });
  const ids = (await readViews(http, 'board')).data.map(({ id }) => id);
  // Compares positions only, since the list also holds the seeded boards.
  expect(ids.indexOf(second)).toBeLessThan(ids.indexOf(first));
});

test('a change that takes a table from the owner of a view needs the consent to delete the view', async () => {
  const { http, wu, site } = await open();
  // wu owns this view on a table that somebody else shares, so it loses its footing once the
  // grants on the table are gone.
  await makeView(wu, 'dataset', { custom_table_id: SEEDED_TABLES.books, name: '吳的' });
  // Removes the table's own grants. Without an argument the consent is left undefined, so the same
  // request can be tried first without it and then with it.
  const take = (agreed?: true) =>
    call(http, tableEndpoints.save, {
      params: { id: SEEDED_TABLES.books },
      body: { grants: [], delete_stranded_views: agreed },
    });
  // The rejection is caught and passed on as a value, because the details of the stranded views
  // are read out of the error.
  const refused = strandedViewsOf(await take().catch((error: unknown) => error));
  expect(refused).toEqual({
    named: [{ kind: 'dataset', kind_label: '資料集', name: '吳的' }],
    unseen_count: 0,
  });
  // wu can still read the table, so the refused attempt did not remove the grants.
  expect(await statusOf(readTable(wu, SEEDED_TABLES.books))).toBe(200);
  await take(true);
  expect(site.tables.tableViews.find({ name: '吳的' })).toBeUndefined();
});

test('a field may link a table that the person cannot open, but only people with the right can add a field there', async () => {
  const { http, wu, site } = await open();
  const { customData } = site.services;
  // Belongs to a third person and has no grants, so wu has no way into it.
  const closed = customData.makeTable({ name: '薪資', ownerId: 'lin' });
  // The right to change fields is given on the linking table alone, not on the linked one.
  const grants = [{ kind: MEMBER_KIND, id: 'wu', words: ['edit_fields'] }];
  const { tableId } = customData.makeTable({
    name: '員工',
    grants,
    fields: { 薪資: { type: 'relation', relation_table_id: closed.tableId }, 姓名: { type: 'string' } },
  });
  const { fields } = await readTable(wu, tableId);
  // Varies the relation field and renames the other field each time. The name read at the end then
  // shows whether an accepted save took effect.
  const save = (change: object) =>
    statusOf(
      call(wu, tableEndpoints.save, {
        params: { id: tableId },
        body: {
          fields: [
            { ...fields[0]!, ...change },
            { ...fields[1]!, name: '名字' },
          ],
        },
      }),
    );
  // A pair would add a field to the closed table, where wu has no right to add one.
  expect(await save({ relation_pair: true })).toBe(422);
  // A link to a table that does not exist is refused, unlike the existing link to one that wu
  // merely cannot open.
  expect(await save({ relation_table_id: 'gone' })).toBe(422);
  // Sends the relation back unchanged. If this were refused, wu could not rename any other field
  // of the table either.
  expect(await save({})).toBe(200);
  expect((await readTable(http, tableId)).fields[1]!.name).toBe('名字');
  // The closed table still has no fields, so neither the refused pair nor the accepted save left
  // anything in it.
  expect((await readTable(http, closed.tableId)).fields).toEqual([]);
});
