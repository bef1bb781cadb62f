/*
 * Plants fifteen pages whose rights, places and states differ, so that locked, shared, private,
 * archived and deleted pages all exist side by side. Nearly all of them go through `plant`, which
 * makes the page with its body, patches extra columns and then backdates it. Parents are planted
 * before their children, and rights or history are set once the page exists. The ids are fixed in
 * advance, so a body may link to a page that is planted after it.
 */
import type { BodyNode } from '@velmora/core/document/body-doc';
import type { Seed } from '../../../kit/feature';
import type { Site } from '../../../kit/site';
import {
  bullets,
  doc,
  heading,
  numbered,
  pageLink,
  paragraph,
  table,
  tasks,
} from '../../../shared/live-body/blocks';
import { pageBody } from '../body/stored-body';
import { pageHistory } from '../page-history';
import { pageRights } from '../page-rights';
import { toTheSecond, type PageRow } from '../page-row';
import type { NewPage } from '../tree/add-page';
import { handbookBody } from './handbook';
import { SEEDED_PAGES as ids } from './seeded-pages';
import { SEEDED_PROJECTS } from '../../people/seeded-projects';

/**
 * Ages here are in minutes, so `DAY` is 1440.
 */
const HOUR = 60;
const DAY = 24 * HOUR;

/** A bookshop's handbook and a few pages around it. `SEEDED_PAGES` tells what each is for. */
export const documentSeed: Seed = {
  needs: ['roles'],
  plant(site) {
    plantHandbook(site);
    plantMeeting(site);
    plantPrivatePages(site);
    plantSharedPages(site);
  },
};

function plantHandbook(site: Site): void {
  // Spread first in each chapter, so that a later field wins: the opening page replaces `personId`
  // but keeps the parent.
  const chapter = { personId: 'lin', parentId: ids.handbook };
  const root = { id: ids.handbook, title: '門市手冊', personId: 'lin', projectId: SEEDED_PROJECTS.harbour };
  plant(site, root, 25, handbookBody(site).content!, { slug: 'handbook' });
  site.tables.document_page_favorites.add({ page_id: ids.handbook, user_id: 'lin' });

  const opening = [
    heading(2, '開店'),
    numbered('開燈、開除濕機，把看板搬到門口', '清點零用金，應該是五千元', '看一遍昨天的交班紀錄'),
    heading(2, '關店'),
    tasks({ 結帳並列印日報表: false, 二樓的窗戶都關好: false }),
    paragraph('海風大的日子，看板提早收進來。'),
  ];
  plant(site, { ...chapter, id: ids.opening, title: '開店與關店', personId: 'wu' }, 3 * HOUR, opening);
  // The history calls are given no body, so the copy for each moment is stored just before them.
  // The copy grows from the first two blocks to four and then to all five, while the times run
  // from 9 days to 3 hours ago. The full body has to come last, or the page would be left showing
  // an earlier state.
  pageBody.storeCopy(site, ids.opening, doc(...opening.slice(0, 2), paragraph()));
  pageHistory.begin(site, ids.opening, site.ago(9 * DAY));
  pageBody.storeCopy(site, ids.opening, doc(...opening.slice(0, 4), paragraph()));
  pageHistory.record(site, ids.opening, { personId: 'wu' }, site.ago(2 * DAY));
  pageBody.storeCopy(site, ids.opening, doc(...opening));
  pageHistory.record(site, ids.opening, { personId: 'lin' }, site.ago(3 * HOUR));

  plant(site, { ...chapter, id: ids.stock, title: '進貨與退書' }, 2 * DAY, [
    paragraph('經銷商每週二、五送貨。先對單再拆箱，有破損就當場拍照。'),
    bullets('上架超過四個月沒有動的書，月底整理退回', '買斷的書不能退，書背貼綠色圓點'),
    paragraph(pageLink(ids.stocktaking)),
  ]);
  plant(site, { id: ids.stocktaking, title: '盤點', personId: 'wu', parentId: ids.stock }, 6 * DAY, [
    paragraph('每季最後一個週一公休盤點。兩人一組，一人唸書名，一人刷條碼。'),
  ]);
  plant(
    site,
    { ...chapter, id: ids.returns, title: '退換貨規則' },
    12 * DAY,
    [paragraph('七天內憑發票可以換書。缺頁或裝訂錯誤不限時間，一律換新。')],
    { settings: JSON.stringify({ locked: true }) },
  );
  plant(site, { ...chapter, id: ids.wages, title: '薪資與排班' }, 8 * DAY, [
    paragraph('每月二十日前排好下個月的班，薪資在五日入帳。'),
  ]);
  // A child page starts out following its parent's list. Sharing it with an empty list gives it
  // one of its own, so the handbook's readers do not come along.
  site.services.pages.share(ids.wages, []);
}

function plantMeeting(site: Site): void {
  plant(
    site,
    { id: ids.meeting, title: '工地會議紀錄', personId: 'chen', projectId: SEEDED_PROJECTS.atrium },
    50,
    [
      paragraph('鋪面改用透水磚，老樟樹周圍兩公尺不開挖。'),
      table(['項目', '負責', '期限'], ['透水磚打樣', '陳柏翰', '下週三'], ['照明配置圖', '林怡君', '下週五']),
      paragraph(pageLink(ids.summary)),
      paragraph('下次會議在現場開。'),
    ],
  );
  // Made directly from plain strings instead of through `plant`, which would pass a `body`. It
  // therefore needs its own call to `setTimes`.
  site.services.pages.make({
    id: ids.summary,
    title: '本週進度摘要',
    personId: 'chen',
    parentId: ids.meeting,
    content: ['舊鋪面已經拆除完畢。', '排水溝比預定晚兩天，不影響植栽進場。'],
  });
  setTimes(site, ids.summary, 5 * HOUR);
}

function plantPrivatePages(site: Site): void {
  const own = (id: string, title: string) => ({ id, title, personId: 'lin' });
  plant(site, own(ids.notes, '我的筆記'), DAY, [
    paragraph('二樓靠窗的位置可以辦小型讀書會。'),
    paragraph(pageLink(ids.reading)),
  ]);
  plant(site, { ...own(ids.reading, '想讀的書'), parentId: ids.notes }, 4 * DAY, [
    paragraph('先從港口的歷史讀起，再找幾本談庭園的書。'),
  ]);
  // The times have to agree with each other: created 310 days ago, last edited 300 days ago,
  // archived 200 days ago.
  plant(
    site,
    own(ids.archived, '去年的週年慶'),
    300 * DAY,
    [paragraph('三天來了六百多人，帆布袋第一天就送完。')],
    {
      archived_at: site.ago(200 * DAY),
    },
  );
  plant(site, own(ids.deleted, '舊的值班表'), 40 * DAY, [paragraph('週一公休，週末兩人值班。')], {
    deleted_at: site.ago(3 * DAY),
  });
}

function plantSharedPages(site: Site): void {
  plant(site, { id: ids.plants, title: '植栽養護筆記', personId: 'chen' }, 7 * HOUR, [
    paragraph('新種的灌木頭一個月每天清晨澆水。'),
    paragraph('蕨類放在北側的牆邊，避開午後的太陽。'),
  ]);
  // A top-level page is its own share root, so setting its list is enough. This replaces the
  // starting list.
  pageRights.lists.set(site, ids.plants, [{ kind: 'user', id: 'lin', words: ['edit'] }]);

  plant(site, { id: ids.readOnly, title: '請款須知', personId: 'wu' }, 5 * DAY, [
    paragraph('每月二十五日前交單據，次月十日撥款。'),
    bullets('發票要有統一編號', '超過三千元請先問過再買'),
    paragraph('有問題請找思穎。'),
  ]);
  pageRights.lists.set(site, ids.readOnly, [{ kind: 'user', id: 'lin', words: ['view'] }]);

  // No list is set here, so the page keeps the one it started with.
  plant(site, { id: ids.forbidden, title: '報價底稿', personId: 'chen' }, DAY, [
    paragraph('木作的報價還有一成的空間。'),
  ]);
}

/**
 * Makes a page and makes it look `editedMinutesAgo` minutes old. The times are set last, so a
 * `created_at` or `updated_at` given in `columns` would be overwritten.
 */
function plant(
  site: Site,
  page: NewPage,
  editedMinutesAgo: number,
  blocks: BodyNode[],
  columns: Partial<PageRow> = {},
): void {
  const id = site.services.pages.make({ ...page, body: doc(...blocks) });
  site.tables.document_pages.patch(id, columns);
  setTimes(site, id, editedMinutesAgo);
}

/**
 * Puts the creation ten days before the last edit. For 3 * HOUR, the page was updated 180 minutes
 * ago and created 14580 minutes ago.
 */
function setTimes(site: Site, id: string, editedMinutesAgo: number): void {
  site.tables.document_pages.patch(id, {
    created_at: toTheSecond(site.ago(editedMinutesAgo + 10 * DAY)),
    updated_at: toTheSecond(site.ago(editedMinutesAgo)),
  });
}
