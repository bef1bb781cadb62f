/*
 * Fills the practice site with a bookshop's tables, rows and views, plus one table outside the
 * shop whose views are shared as templates. Everything goes through the `customData` service. Each
 * step hands on the table it made, with its field ids and row ids, because later tables link to
 * earlier rows and views point at fields by id. Values are written under the field's name, while
 * rollups, layouts and settings need the id or the token made from it. Times are counted from the
 * site's clock, so the events stay close to the present.
 */
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { VIEW_KINDS } from '@velmora/core/table-view/view-ref';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import type { Seed } from '../../../kit/feature';
import type { Site } from '../../../kit/site';
import { bullets, doc, heading, paragraph, tasks } from '../../../shared/live-body/blocks';
import { pathOfFile } from '../../../shared/live-body/body-files';
import { ALL_MEMBERS_KIND } from '../../../shared/permission/grantees';
import { landscapePng } from '../../asset/sample-files';
import { VIEW_TEMPLATES } from '../../table-view/view-templates';
import type { MadeTable, NewRow } from '../custom-data-service';
import { SEEDED_ROWS, SEEDED_TABLES, SEEDED_VIEWS } from './seeded-tables';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

const IN_SHOP = { projectId: SEEDED_PROJECTS.harbour } as const;

/** The bookshop of the handbook keeps its books, publishers, events and orders in tables that link to each other. */
export const customDataSeed: Seed = {
  needs: ['people'],
  // Books need the table and rows of the publishers, and events and orders need those of the
  // books, so these calls cannot change places freely. Only the templates stand apart.
  plant(site) {
    const publishers = plantPublishers(site);
    const books = plantBooks(site, publishers);
    plantEvents(site, books);
    plantOrders(site, books);
    plantTemplates(site);
  },
};

function plantPublishers({ services: { customData } }: Site): MadeTable {
  // The publishers differ in which values they have. 山與海 has no 電子郵件, so the 出版社信箱 of its books
  // has no address to show.
  const made = customData.makeTable({
    ...IN_SHOP,
    id: SEEDED_TABLES.publishers,
    name: '出版社',
    fields: {
      聯絡人: { type: 'string' },
      電子郵件: { type: 'email', is_multiple: true },
      電話: { type: 'phone' },
      網站: { type: 'url' },
    },
    rows: [
      {
        title: '浪花文化',
        values: {
          聯絡人: '許小姐',
          電子郵件: ['orders@wave.example', 'press@wave.example'],
          電話: '02 2345 6789',
          網站: 'https://wave.example',
        },
      },
      { title: '小島書房', values: { 聯絡人: '王先生', 電子郵件: ['hello@islet.example'] } },
      { title: '山與海', values: { 電話: '+886 7 123 4567' } },
    ],
  });
  customData.makeView({
    id: SEEDED_VIEWS.publishers,
    kind: 'dataset',
    tableId: made.tableId,
    name: '出版社',
  });
  return made;
}

function plantBooks(site: Site, publishers: MadeTable): MadeTable {
  const { customData } = site.services;
  // Taken by position from the rows in `plantPublishers`. Putting a publisher in between there
  // would link the books below to the wrong one without an error.
  const [wave, islet, mountain] = publishers.rowIds;
  // The table is made without rows. These follow through `addRow` once the calculated fields exist
  // and the pictures are stored. `relation_pair` also gives the publishers a field named 書籍, which
  // the average price below looks up.
  const made = customData.makeTable({
    ...IN_SHOP,
    id: SEEDED_TABLES.books,
    name: '書籍',
    fields: {
      作者: { type: 'string', is_multiple: true },
      定價: { type: 'number' },
      書區: { type: 'select', choices: { 海洋: 'blue', 地方誌: 'green', 童書: 'orange', 旅行: 'purple' } },
      標籤: {
        type: 'select',
        is_multiple: true,
        choices: { 店長推薦: 'pink', 簽名本: 'orange', 絕版: 'purple' },
      },
      上架日: { type: 'datetime', datetime_mode: 'date' },
      在架上: { type: 'checkbox', checkbox_true_text: '在架上', checkbox_false_text: '在倉庫' },
      封面: { type: 'picture' },
      介紹頁: { type: 'url' },
      選書人: { type: 'user' },
      出版社: {
        type: 'relation',
        relation_table_id: publishers.tableId,
        relation_pair: true,
        relation_pair_name: '書籍',
      },
      訂書信箱: { type: 'email' },
      訂書電話: { type: 'phone' },
      書號: { type: 'row_id' },
      登錄的人: { type: 'created_by' },
      登錄時間: { type: 'created_at' },
      更新時間: { type: 'updated_at' },
    },
  });
  // The fallback 0 applies when a name is not in the map, so a field renamed above must be renamed
  // here as well.
  const { 出版社: publisher = 0, 定價: price = 0, 書區: section = 0, 封面: cover = 0 } = made.fieldIds;
  // These fields come in a second call because the rollup needs the id of 出版社, which exists only
  // after the table is made. The formula finds 定價 by name: a price of 480 gives 432, and 399 gives
  // 359.
  customData.addFields(made.tableId, {
    出版社信箱: {
      type: 'rollup',
      rollup_relation_field_id: publisher,
      rollup_read_field: fieldTokenOf(publishers.fieldIds.電子郵件!),
      rollup_calculation: 'show_values',
    },
    會員價: { type: 'formula', formula: 'round(prop("定價") * 0.9)' },
  });
  // Reads back through the paired field, so it must come after the books table. For a reader who
  // sees both books of 浪花文化, 480 and 320 average to 400.
  customData.addFields(publishers.tableId, {
    平均定價: {
      type: 'rollup',
      rollup_relation_field_id: customData.fieldId(publishers.tableId, '書籍'),
      rollup_read_field: fieldTokenOf(price),
      rollup_calculation: 'average',
    },
  });

  // Returns the stored file itself, because the picture in a body needs its id for a path, whereas
  // a 封面 value holds a url and a name.
  const storePicture = (name: string, shift: number) =>
    site.files.put(landscapePng([176, 208, 226], [38, 92, 120], shift), {
      name: `${name}.png`,
      type: 'image/png',
    });
  const picture = (name: string, shift: number) => {
    const file = storePicture(name, shift);
    return { url: site.files.urlOf(file.id), name: file.name };
  };
  // The order matters beyond this function: events take the first three ids by position and orders
  // the first two. New books belong after those three.
  const rows: NewRow[] = [
    {
      id: SEEDED_ROWS.tidalZone,
      title: '潮間帶',
      values: {
        作者: ['周海晴', '林一帆'],
        定價: 480,
        書區: '海洋',
        標籤: ['店長推薦', '簽名本'],
        上架日: dayIn(site, -3),
        在架上: true,
        封面: picture('潮間帶', 1),
        介紹頁: 'https://wave.example/books/tidal-zone',
        選書人: 'lin',
        出版社: [wave],
        訂書信箱: 'orders@wave.example',
        訂書電話: '02 2345 6789',
      },
      body: doc(
        paragraph('退潮之後的兩個小時，能看見的比一整年的水族館還多。'),
        heading(2, '上架前'),
        tasks({ 貼書籤與定價: true, 拍封面放到粉絲專頁: false, 通知預訂的客人: false }),
      ),
    },
    {
      id: SEEDED_ROWS.lighthouse,
      title: '燈塔管理員',
      pinnedAt: site.ago(60),
      values: {
        作者: ['沈默'],
        定價: 360,
        書區: '海洋',
        標籤: ['店長推薦'],
        上架日: dayIn(site, -20),
        在架上: true,
        封面: picture('燈塔管理員', 4),
        選書人: 'wu',
        出版社: [islet],
      },
      body: doc(
        paragraph('放在櫃檯旁邊，客人等結帳的時候會翻。'),
        {
          type: 'image',
          attrs: {
            src: pathOfFile(site, storePicture('燈塔', 6).id),
            alt: '傍晚的燈塔',
            width: null,
            align: null,
          },
        },
        paragraph('作者下個月會來簽書，記得多進十本。'),
      ),
    },
    {
      id: SEEDED_ROWS.maps,
      title: '給孩子的地圖',
      ownerId: 'wu',
      values: {
        作者: ['賴小路'],
        定價: 420,
        書區: '童書',
        上架日: dayIn(site, 2),
        選書人: 'wu',
        出版社: [islet],
      },
      body: doc(
        paragraph('適合六到九歲。'),
        bullets('可以塗色', '附一張港口的大地圖', '週六說故事時間用得到'),
      ),
    },
    {
      id: SEEDED_ROWS.harbour,
      title: '漁港的早晨',
      body: Array.from(
        { length: 40 },
        (_, at) => `第 ${at + 1} 艘船進港的時候，天還沒有亮，魚市場的燈已經開了。`,
      ),
      values: {
        作者: ['周海晴'],
        定價: 320,
        書區: '地方誌',
        標籤: ['絕版'],
        上架日: dayIn(site, -200),
        出版社: [wave],
      },
    },
    {
      id: SEEDED_ROWS.byWorkflow,
      title: '環島慢車',
      content: ['出版社的新書通知：六月上市，首刷附明信片。'],
      values: { 作者: ['許遠'], 定價: 399, 書區: '旅行', 在架上: true, 選書人: 'lin', 出版社: [mountain] },
    },
    { title: '鹽田兒女的廚房', values: { 定價: 450, 書區: '地方誌', 在架上: true, 出版社: [mountain] } },
    { title: '還沒編目的書' },
    {
      id: SEEDED_ROWS.archived,
      title: '舊版旅遊指南',
      archivedAt: site.ago(30 * DAY),
      values: { 定價: 250, 書區: '旅行' },
    },
    { id: SEEDED_ROWS.trashed, title: '重複登錄的書', trashedAt: site.ago(DAY), values: { 定價: 480 } },
  ];
  // Spaces the creation times a day apart: of the nine rows, the first was made 9 days ago and the
  // last 1 day ago. The row is spread last, so a `createdAt` of its own would win.
  const rowIds = rows.map((row, at) =>
    customData.addRow(made.tableId, { createdAt: site.ago((rows.length - at) * DAY), ...row }),
  );

  // Shared by both layouts below. The board spreads it and replaces only the width.
  const priced = { entry: fieldTokenOf(price), width: 'third', hidden: false, prefix: 'NT$ ' } as const;
  customData.makeView({
    id: SEEDED_VIEWS.allBooks,
    kind: 'dataset',
    tableId: made.tableId,
    name: '全部書籍',
    field_layout: [
      { entry: 'title', width: 'full', hidden: false, required: true },
      priced,
      // Fields that are not named here stand below the body.
      { entry: 'content', width: 'full', hidden: false },
    ],
    settings: { column_statistics: { [fieldTokenOf(price)]: 'average', title: 'count_all' } },
  });
  customData.makeView({
    id: SEEDED_VIEWS.picks,
    kind: 'board',
    tableId: made.tableId,
    name: '選書',
    field_layout: [
      { entry: 'title', width: 'full', hidden: false },
      { entry: fieldTokenOf(cover), width: 'full', hidden: false },
      { entry: 'content', width: 'full', hidden: false },
      { ...priced, width: 'half' },
      { entry: fieldTokenOf(section), width: 'half', hidden: false },
    ],
    settings: { board_title_picks: ['title'], board_color_field_id: section },
  });
  // The rows were added after `makeTable` returned, so their ids must be put in here for the
  // events and orders to link to.
  return { ...made, rowIds };
}

function plantEvents({ services: { customData }, ago }: Site, books: MadeTable): void {
  // `ago` counts minutes into the past, so a time ahead needs a negative number. `hours(26, 2)`
  // starts in 26 hours and ends in 28, while `hours(-70, 52)` began 70 hours ago and ended 18
  // hours ago.
  const hours = (fromNow: number, long: number) => ({
    start: ago(-fromNow * 60),
    end: ago(-(fromNow + long) * 60),
  });
  // The first three books, in the order of the rows in `plantBooks`.
  const [tidalZone, lighthouse, maps] = books.rowIds;
  const { tableId, fieldIds } = customData.makeTable({
    ...IN_SHOP,
    id: SEEDED_TABLES.events,
    name: '活動',
    fields: {
      時間: { type: 'datetime', datetime_mode: 'range' },
      種類: { type: 'select', choices: { 講座: 'blue', 說故事: 'orange', 市集: 'green' } },
      主持: { type: 'user', is_multiple: true },
      介紹的書: {
        type: 'relation',
        is_multiple: true,
        relation_table_id: books.tableId,
        relation_pair: true,
        relation_pair_name: '活動',
      },
      報名人數: { type: 'number' },
      對外公開: { type: 'checkbox' },
    },
    rows: [
      {
        title: '海邊的一堂課',
        values: {
          時間: hours(26, 2),
          種類: '講座',
          主持: ['lin', 'wu'],
          介紹的書: [tidalZone, lighthouse],
          報名人數: 24,
          對外公開: true,
        },
      },
      {
        title: '週六說故事',
        values: { 時間: hours(50, 1), 種類: '說故事', 主持: ['wu'], 介紹的書: [maps], 報名人數: 12 },
      },
      { title: '盤點', values: { 時間: hours(2, 3) } },
      { title: '二手書市集', values: { 時間: hours(-70, 52), 種類: '市集', 報名人數: 180, 對外公開: true } },
      { title: '作者簽書會', values: { 種類: '講座', 介紹的書: [tidalZone] } },
    ],
  });
  const { 時間: time = 0, 種類: sort = 0 } = fieldIds;
  // The calendar is placed by 時間, a range, so an event has both a start and an end. 作者簽書會 has no
  // time at all.
  customData.makeView({
    id: SEEDED_VIEWS.calendar,
    kind: 'calendar',
    tableId,
    name: '活動行事曆',
    settings: { calendar_field_id: time, calendar_color_field_id: sort, calendar_title_picks: ['title'] },
  });
  customData.makeView({
    id: SEEDED_VIEWS.preparations,
    kind: 'board',
    tableId,
    name: '活動準備',
    settings: { board_title_picks: ['title', fieldTokenOf(sort)], board_color_field_id: sort },
  });
}

function plantOrders(site: Site, books: MadeTable): void {
  const { customData } = site.services;
  // Members of the project get only the right to view rows here. The table itself belongs to `wu`.
  const readers = [{ kind: ALL_MEMBERS_KIND, id: SEEDED_PROJECTS.harbour, words: ['view_rows'] }];
  // Unlike the events, this relation does not ask for a pair, so it names no field for the books
  // to link back with.
  const { tableId, fieldIds } = customData.makeTable({
    ...IN_SHOP,
    id: SEEDED_TABLES.orders,
    name: '進貨單',
    ownerId: 'wu',
    grants: readers,
    fields: {
      書: { type: 'relation', relation_table_id: books.tableId },
      數量: { type: 'number' },
      到貨日: { type: 'datetime', datetime_mode: 'date' },
      成本: { type: 'number' },
    },
    rows: [
      {
        title: '0715 浪花文化',
        values: { 書: [books.rowIds[0]], 數量: 12, 到貨日: dayIn(site, 3), 成本: 3600 },
      },
      {
        title: '0702 小島書房',
        values: { 書: [books.rowIds[1]], 數量: 6, 到貨日: dayIn(site, -10), 成本: 1420 },
      },
    ],
  });
  // The table lets members view its rows, but this view's grants for 成本 name only `wu`. The token
  // must come from the id that `makeTable` returned.
  customData.makeView({
    id: SEEDED_VIEWS.orders,
    kind: 'dataset',
    tableId,
    name: '進貨單',
    fieldGrants: { [fieldTokenOf(fieldIds.成本!)]: [{ kind: MEMBER_KIND, id: 'wu', words: ['edit'] }] },
  });
}

/** 陳柏翰 shares a board, a calendar and a dataset as templates. Nobody else reaches their table. */
function plantTemplates(site: Site): void {
  const { customData } = site.services;
  // No project is given, unlike the shop's tables, and no rows either: the views are what gets
  // shared.
  const { tableId, fieldIds } = customData.makeTable({
    name: '讀書會',
    ownerId: 'chen',
    fields: {
      日期: { type: 'datetime', datetime_mode: 'date' },
      進度: { type: 'select', choices: { 想讀: 'purple', 在讀: 'orange', 讀完: 'green' } },
      導讀人: { type: 'user' },
    },
  });
  // Makes one view of each kind. Only the calendar gets a setting, the date field to place rows
  // by. Sharing goes through the template of the same kind and needs the id that `makeView`
  // returns.
  for (const kind of VIEW_KINDS) {
    const id = customData.makeView({
      kind,
      tableId,
      name: `讀書會${VIEW_WORDS[kind]}`,
      settings: kind === 'calendar' ? { calendar_field_id: fieldIds.日期! } : {},
    });
    VIEW_TEMPLATES[kind].setShared(site, 'chen', id, true);
  }
}

/** The minutes of a day, because `site.ago` takes minutes. */
const DAY = 24 * 60;

/** The first moment of a day in Taipei, as the date picker gives a day without a time. */
function dayIn(site: Site, days: number): string {
  // Adding eight hours makes the UTC date equal the date in Taipei. At 20:00 UTC on 8 March it is
  // already 9 March there, and without the shift the result would be a day early.
  const [date] = new Date(Date.parse(site.ago(-days * DAY)) + 8 * 3_600_000).toISOString().split('T');
  // Midnight in Taipei is 16:00 UTC on the day before, so 9 March becomes 8 March at 16:00 UTC.
  return new Date(`${date}T00:00:00+08:00`).toISOString();
}
