/*
 * Tests documents through the same requests that a client sends, against a practice site that each
 * test opens for itself. The checks then look at three places: the answers, the stored rows, and
 * the streams that tell which pages a person gets. The groups cover who may read and write a page,
 * how pages move through the tree, and how the log of a body relates to its Cached Copy.
 */
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import { pagePermissionFieldsShape } from '@velmora/core/document/page-permission-fields';
import * as requests from '@velmora/core/document/page-requests';
import { LAST_POSITION } from '@velmora/core/document/tree/page-drop';
import { readHistory, readHistoryRecord, restoreHistory } from '@velmora/core/history/history-requests';
import { call } from '@velmora/core/http/endpoint';
import type { HttpClient } from '@velmora/core/http/http-client';
import { failureOf } from '@velmora/core/http/request-failures';
import { readPermissions, savePermissions } from '@velmora/core/permission/permission-requests';
import { openSite } from '@velmora/test-kit/site/open-site';
import { signInOn } from '@velmora/test-kit/site/site-client';
import * as v from 'valibot';
import { describe, expect, test } from 'vitest';
import { doc, linesOf, paragraph } from '../../shared/live-body/blocks';
import { updateThatAppends } from '../../shared/live-body/yjs-body';
import { pageBody } from './body/stored-body';
import { openablePagesOf } from './openable-pages';
import { SEEDED_PAGES as ids } from './seed/seeded-pages';
import { documentStreams } from './streams';

const notFound = async () => null;
/**
 * A valid update that adds one paragraph to an empty log. A test below cuts it short to get one
 * that cannot be read.
 */
const AN_UPDATE = updateThatAppends([], [paragraph('新的一行')]).payload;

/**
 * Turns a request into a status that can be compared. Any success counts as 200, and an error that
 * is not a failed request gives undefined.
 */
const statusOf = (request: Promise<unknown>) =>
  request.then(
    () => 200,
    (error: unknown) => failureOf(error)?.status,
  );

/**
 * Opens a new site with the document seeds, so that no test sees the changes of another. The
 * client lin belongs to the person of that name, and as signs in somebody else on the same site.
 */
async function open() {
  const { site, http: lin } = await openSite({ seeds: ['document'] });
  const as = async (personId: string) => (await signInOn(site, personId)).http;
  const row = (id: string) => site.tables.document_pages.get(id)!;
  // Sorted by position, because the tests compare the order of the siblings as well.
  const childrenOf = (parent_id: string) =>
    site.tables.document_pages
      .where({ parent_id })
      .toSorted((one, other) => one.position! - other.position!)
      .map(({ id }) => id);
  // Reads the stream directly and not over HTTP. Most tests of rights use it to see whether a
  // person gets a page.
  const sharedWith = (personId: string) =>
    documentStreams.page_tree_shared!.rows(site, personId, {}).document_pages!.map(({ id }) => id);
  return { site, lin, as, row, childrenOf, sharedWith, pages: site.services.pages };
}

const save = (http: HttpClient, id: string, body: Record<string, unknown>) =>
  savePermissions(http, requests.pagePermissionsAddress(id), body);

describe('rights', () => {
  // One request for each way to write to a page, so that the same set can be run against every
  // page in the table below.
  const writes: Record<string, (http: HttpClient, id: string) => Promise<unknown>> = {
    update: (http, id) => requests.sendPageUpdate(http, id, AN_UPDATE),
    copy: (http, id) => requests.savePageContent(http, id, doc(paragraph('x'))),
    claim: requests.claimPageSeed,
    rename: (http, id) => requests.renamePage(http, id, 'x'),
    move: (http, id) => requests.movePage(http, id, ids.notes, 0),
    bookmark: (http, id) => requests.createPageBookmark(http, id, 'https://example.com'),
  };

  // A page that the person may not read answers 404 to a write as well, so its existence is not
  // revealed. One that they may read but not change answers 403.
  test.each([
    ['forbidden', 404, 404],
    ['deleted', 404, 404],
    ['readOnly', 200, 403],
    ['returns', 200, 403],
    ['archived', 200, 403],
    ['opening', 200, 200],
  ] as const)('the page "%s" answers a read with %i and a write with %i', async (name, read, written) => {
    const { lin } = await open();
    expect(await statusOf(requests.readPageUpdates(lin, ids[name]))).toBe(read);
    // The name of the write is part of the compared value, so that a failure shows which one it
    // was.
    for (const [what, write] of Object.entries(writes))
      expect([what, await statusOf(write(lin, ids[name]))]).toEqual([what, written]);
  });

  test('a person who may not read a page gets neither its row nor its body', async () => {
    const { site, sharedWith } = await open();
    expect(sharedWith('lin')).toEqual([ids.meeting, ids.summary, ids.plants, ids.readOnly]);
    expect(sharedWith('wu')).toContain(ids.stocktaking);
    expect(sharedWith('wu')).not.toContain(ids.wages);
    // The body travels in two streams, for the log and for the copy. Both must hold back the page
    // 薪資與排班 from wu, while lin gets one row from each.
    for (const stream of [documentStreams.page_body_updates!, documentStreams.page_body_copy!]) {
      const rowsFor = (personId: string) =>
        Object.values(stream.rows(site, personId, { page_id: ids.wages })).flat();
      expect([rowsFor('lin').length, rowsFor('wu').length]).toEqual([1, 0]);
    }
    const { share_roots, trees } = openablePagesOf(site, 'lin');
    expect(share_roots).toContainEqual({ id: ids.readOnly, word: 'view', can_delete: false });
    expect(trees).toContainEqual({ root_id: ids.plants, group: 'shared', project_id: null });
  });

  test('a child follows the 公開 and the Grant List of its parent until it has a list of its own, and can follow again', async () => {
    const { lin, row, sharedWith } = await open();
    // The page stock follows its parent, so making it public also makes the parent handbook
    // public, and with it stocktaking. The page wages has its own Grant List and stays as it was.
    await requests.savePagePublic(lin, ids.stock, true);
    expect([ids.handbook, ids.stocktaking, ids.wages].map((id) => !!row(id).public_at)).toEqual([
      true,
      true,
      false,
    ]);

    // With its own list, stock takes its child stocktaking along: chen now gets both, and wu loses
    // the child.
    await save(lin, ids.stock, { follows: false, grants: [{ kind: 'user', id: 'chen', words: ['view'] }] });
    expect(sharedWith('chen')).toEqual([ids.stock, ids.stocktaking]);
    expect(sharedWith('wu')).not.toContain(ids.stocktaking);
    const fields = v.parse(
      pagePermissionFieldsShape,
      await readPermissions(lin, requests.pagePermissionsAddress(ids.stock)),
    );
    expect(fields).toMatchObject({ follows: false, parent_list: { title: '門市手冊' } });
    expect(fields.other_lists_lose.private!.map(({ name }) => name)).toContain('所有專案成員');

    // Following again drops the separate list, so chen loses the pages and wu gets them back.
    await save(lin, ids.stock, { follows: true });
    expect(sharedWith('chen')).toEqual([]);
    expect(sharedWith('wu')).toContain(ids.stocktaking);
  });

  test('a new owner and a new place that are saved on one page apply to its whole tree', async () => {
    const { lin, row, sharedWith } = await open();
    // The request names a child, but the owner and place belong to the whole tree. Even wages
    // changes, although it has its own Grant List.
    await save(lin, ids.opening, { follows: true, owner_id: 'chen', place: 'private' });
    for (const id of [ids.handbook, ids.stocktaking, ids.wages])
      expect(row(id)).toMatchObject({ owner_id: 'chen', project_id: null });
    // A private tree has no project, so wu no longer gets any page through it.
    expect(sharedWith('wu')).toEqual([]);
  });

  test('a Share Page opens by its Custom Link while it is public and not deleted', async () => {
    const { site, lin } = await open();
    const visit = () => fetch(`${site.address}/document-share/handbook`);
    // The Custom Link exists from the start, but does not open the page before it is public.
    expect((await visit()).status).toBe(404);
    await requests.savePagePublic(lin, ids.handbook, true);
    const shared = await (await visit()).text();
    expect(shared).toContain('歡迎來到港邊書店');
    expect(shared).toContain('<a href="https://example.com/invoice">電子發票說明</a>');
    // The child pages are public with their parent, and are linked. Only 薪資與排班 has a Grant List of its own, so it is
    // not public, and its title is not shown.
    expect(shared).toContain(`<a href="/document-share/${ids.opening}">開店與關店</a>`);
    expect(shared).not.toContain('薪資與排班');
    expect(shared).toContain('<p>私人頁面</p>');
    // The page is still public when it is deleted, so this 404 comes from the deletion alone.
    await requests.deletePage(lin, ids.handbook);
    expect((await visit()).status).toBe(404);
  });
});

describe('the tree', () => {
  test('a move renumbers the siblings, and can neither put a page under itself nor take it from its owner', async () => {
    const { lin, as, childrenOf } = await open();
    // Leaves the children as stock, returns, wages, opening. The next move puts stocktaking at
    // index 1, which shifts returns and all after it by one.
    await requests.movePage(lin, ids.opening, ids.handbook, LAST_POSITION);
    await requests.movePage(lin, ids.stocktaking, ids.handbook, 1);
    expect(childrenOf(ids.handbook)).toEqual([
      ids.stock,
      ids.stocktaking,
      ids.returns,
      ids.wages,
      ids.opening,
    ]);
    // The page stock is under handbook, so this move would close a circle.
    expect(await statusOf(requests.movePage(lin, ids.handbook, ids.stock, 0))).toBe(422);
    expect(await statusOf(requests.movePage(await as('wu'), ids.stock, ids.readOnly, 0))).toBe(403);
  });

  test('a page that moves to the top level stays open to the same people, and one that moves to another place does not', async () => {
    const { lin, row, sharedWith } = await open();
    // The subtree gets a new root, but stays in the same place, so wu keeps access to the child.
    await requests.movePage(lin, ids.stock, null, 0);
    expect(row(ids.stocktaking)).toMatchObject({ root_id: ids.stock, share_root_id: ids.stock });
    expect(sharedWith('wu')).toContain(ids.stocktaking);
    // Below notes the pages follow another root, which belongs to no project, so wu loses them.
    await requests.movePage(lin, ids.stock, ids.notes, 0);
    expect(row(ids.stocktaking)).toMatchObject({
      root_id: ids.notes,
      share_root_id: ids.notes,
      project_id: null,
    });
    expect(sharedWith('wu')).not.toContain(ids.stocktaking);
  });

  test('a restore brings back what was deleted together, and an orphan comes back at the top level', async () => {
    const { site, lin, row } = await open();
    // Two separate deletions. Restoring handbook brings back opening, which went with it, but not
    // stock, which was deleted earlier on its own.
    await requests.deletePage(lin, ids.stock);
    await requests.deletePage(lin, ids.handbook);
    await requests.restorePage(lin, ids.handbook);
    expect([ids.opening, ids.stock].map((id) => !!row(id).deleted_at)).toEqual([false, true]);

    // Its parent stock is still deleted, so the page has nowhere to return to and becomes a
    // top-level page.
    await requests.restorePage(lin, ids.stocktaking);
    expect(row(ids.stocktaking)).toMatchObject({ parent_id: null, deleted_at: null });
    // The page was restored and is not deleted now, so this request leaves it in place. For stock,
    // which is still deleted, the next one also removes the log.
    await requests.forceDeletePage(lin, ids.handbook);
    expect(row(ids.handbook)).toBeDefined();
    await requests.forceDeletePage(lin, ids.stock);
    expect(site.tables.shareable_updates.where({ shareable_id: ids.stock })).toEqual([]);

    // Archiving and its reversal both reach the child page reading.
    await requests.archivePage(lin, ids.notes, async () => false);
    expect(row(ids.reading).archived_at).toBeTruthy();
    await requests.unarchivePage(lin, ids.notes);
    expect(row(ids.reading).archived_at).toBeNull();
  });

  test('a copy has the same log, a Cached Copy that names the copied pages and files, and the list of these replacements', async () => {
    const { lin, childrenOf, sharedWith } = await open();
    const original = await requests.readPageUpdates(lin, ids.handbook);
    // Copies a copy, because the log is taken over unchanged and still names the pages and files
    // of the first original. The remap must therefore lead from those ids to the newest copies,
    // and not from the ids of the copy in between.
    const copyId = await requests.duplicatePage(
      lin,
      await requests.duplicatePage(lin, ids.handbook, notFound),
      notFound,
    );
    const copy = await requests.readPageUpdates(lin, copyId);
    // The second and third children are skipped. The copies have the same order as the originals,
    // so the first is opening and the fourth is wages.
    const [opening, , , wages] = childrenOf(copyId);

    expect(copy.updates).toEqual(original.updates);
    expect(copy.remap!.pages[ids.opening]).toBe(opening);
    const picture = original.content!.content!.find(({ type }) => type === 'image')!.attrs!.src as string;
    // The Cached Copy, unlike the log, already contains the new addresses and ids.
    expect(JSON.stringify(copy.content)).toContain(copy.remap!.media[picture]);
    expect(JSON.stringify(copy.content)).not.toContain(ids.opening);
    // The copy of wages keeps its restriction, so wu gets the copy of opening but not that one.
    expect([opening, wages].map((id) => sharedWith('wu').includes(id!))).toEqual([true, false]);

    await requests.consumePageRemap(lin, copyId);
    expect((await requests.readPageUpdates(lin, copyId)).remap).toBeNull();
  });

  test('a copy leaves out child pages that the person may not read, and is in their 私人 if they may only read the original', async () => {
    const { lin, as, row, childrenOf } = await open();
    // The original has 4 children. The copy has 3, because wu may not read wages.
    expect(childrenOf(await requests.duplicatePage(await as('wu'), ids.handbook, notFound))).toHaveLength(3);
    expect(row(await requests.duplicatePage(lin, ids.readOnly, notFound))).toMatchObject({
      owner_id: 'lin',
      parent_id: null,
    });
  });
});

describe('the body', () => {
  test('every seeded log contains the same body as its Cached Copy', async () => {
    const { site, pages } = await open();
    // The page summary is left out, because its log is empty and only its Cached Copy has content.
    for (const id of Object.values(ids).filter((each) => each !== ids.summary))
      expect(pages.body(id)).toEqual(pageBody.copy(site, id).content);
  });

  test('an update that cannot be read stays out of the log', async () => {
    const { lin } = await open();
    // The first 20 characters of a valid update are not a complete one.
    expect(await statusOf(requests.sendPageUpdate(lin, ids.notes, AN_UPDATE.slice(0, 20)))).toBe(422);
  });

  test('an imported picture or file is kept on the site, and an address that cannot be reached is refused', async () => {
    const { site, lin } = await open();
    const bytesAt = async (path: string) =>
      Buffer.from(await (await fetch(site.address + path)).arrayBuffer());
    const picture = await requests.importPageImage(lin, ids.notes, 'https://example.com/a.png');
    expect((await bytesAt(picture)).toString('latin1')).toContain('PNG');
    // Imports the picture again from the site's own address, which must give the same bytes.
    const copy = await requests.importPageImage(lin, ids.notes, site.address + picture);
    expect(await bytesAt(copy)).toEqual(await bytesAt(picture));
    const file = await requests.importPageFile(lin, ids.notes, 'https://example.com/報價.csv');
    // The address is percent-encoded, so it is decoded before the file name is compared.
    expect(decodeURI(file.url)).toMatch(/\/報價\.csv$/);
    // A host that does not answer, a scheme that is not for the web, and a path without a host.
    for (const url of ['https://down.example.com/a.png', 'file:///etc/passwd', 'a.png'])
      expect(await statusOf(requests.importPageImage(lin, ids.notes, url))).toBe(422);
  });

  test('only one window may insert a body that was written outside the editor into the log, and none after it was saved', async () => {
    const { lin, pages } = await open();
    const claim = () => call(lin, pageEndpoints.claimSeed, { params: { id: ids.notes } });
    // Writes the body outside the editor, which marks the page as waiting for a window to insert
    // it into the log.
    pages.rewrite(ids.notes, ['改寫過的']);
    expect(await claim()).toMatchObject({ claimed: true });
    // The mark is still there, but the first window holds the claim. The answer says when to try
    // again, in case that window never finishes.
    expect(await claim()).toMatchObject({ claimed: false, marked: true, retry_after: expect.any(Number) });
    // Saving the content removes the mark, so there is nothing left to claim.
    await requests.savePageContent(lin, ids.notes, doc(paragraph('改寫過的')));
    expect(await claim()).toMatchObject({ claimed: false, marked: false });
  });

  test('blocks that an agent or a workflow appends are added to the log, or only to the Cached Copy if the log is empty', async () => {
    const { pages } = await open();
    pages.append(ids.plants, ['補充']);
    expect(pages.lines(ids.plants)).toHaveLength(3);
    expect(pages.cachedLines(ids.plants)).toEqual(pages.lines(ids.plants));
    // The log of this page is empty. It stays at 0 lines, and the addition goes only to the Cached
    // Copy, which then has 3.
    pages.append(ids.summary, ['補充']);
    expect([pages.lines(ids.summary).length, pages.cachedLines(ids.summary).length]).toEqual([0, 3]);
  });

  test('a title that a colleague replaces a moment later can be found in 版本紀錄', async () => {
    const { lin, as } = await open();
    const base = requests.pageHistoryBasePath(ids.plants);
    // Two quick changes by the same person end up in one record, so 植栽 does not appear below. The
    // change by chen gets its own record, although it follows at once.
    for (const title of ['植栽', '植栽養護']) await requests.renamePage(lin, ids.plants, title);
    await requests.renamePage(await as('chen'), ids.plants, '花草');
    const records = await readHistory(lin, base);
    const titles = records.map(async ({ id }) => (await readHistoryRecord(lin, base, id)).content.title);
    expect(await Promise.all(titles)).toEqual(['花草', '植栽養護', '植栽養護筆記']);
  });

  test('a restore puts the title and the Cached Copy back, and marks the copy so that a window writes it into the log', async () => {
    const { lin, row } = await open();
    const base = requests.pageHistoryBasePath(ids.opening);
    await requests.renamePage(lin, ids.opening, '每日例行');
    // Records come newest first, so the last one has the title from before the change.
    const first = (await readHistory(lin, base)).at(-1)!;
    const answer = await restoreHistory(lin, base, first.id);

    // The restore writes only the Cached Copy. The mark tells a window that this content still has
    // to go into the log.
    const { content, bodyWrittenOutside } = await requests.readPageUpdates(lin, ids.opening);
    expect(answer).toMatchObject({ body: content, updated_at: row(ids.opening).updated_at });
    expect([row(ids.opening).title, linesOf(content).length, bodyWrittenOutside]).toEqual([
      '開店與關店',
      3,
      true,
    ]);
  });
});
