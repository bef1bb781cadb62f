import { rowBodyEndpoints } from '@velmora/core/custom-data/row/row-body-endpoints';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import type { BodyDoc } from '@velmora/core/document/body-doc';
import { MEMBER_KIND } from '@velmora/core/permission/grantee-kinds';
import { drawRowBody, type DrawRowBodyOptions } from '@velmora/test-kit/custom-data/draw-row-body';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { createEditorSetting } from '@velmora/test-kit/editor/draw-editor';
import { pasteInto } from '@velmora/test-kit/editor/paste-into';
import { pictureFile } from '@velmora/test-kit/picture-files';
import { openDevice, type Device } from '@velmora/test-kit/site/open-device';
import { describe, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';

const { readUpdates, sendUpdate, claimSeed } = rowBodyEndpoints;

const grantOf = (id: string, word: string) => ({ kind: MEMBER_KIND, id, words: [word] });

interface TableSetting {
  /** In the Cached Copy alone, as a workflow makes a row. */
  content?: BodyDoc;
  /** Of a new row. */
  defaultBody?: string;
  requires?: 'title' | 'content';
}

/** A table with one row, whose body 林 and 陳 may edit and a third person may read. */
async function openTable({ content, defaultBody, requires }: TableSetting = {}) {
  const setting = createEditorSetting();
  const lin = await openDevice();
  const { site } = lin;
  const { customData } = site.services;
  const { tableId, rowIds, fieldIds } = await customData.makeTable({
    name: '書',
    grants: [grantOf('chen', 'edit_rows'), grantOf('wu', 'view_rows')],
    fields: { 備註: { type: 'string' } },
    rows: [{ title: '潮間帶', content }],
  });
  const rowId = rowIds[0]!;
  const entry = (name: 'title' | 'content') => ({
    entry: name,
    width: 'full' as const,
    hidden: false,
    ...(requires === name && { required: true }),
    ...(name === 'content' && defaultBody && { default_value: defaultBody }),
  });
  const viewId = await customData.makeView({
    kind: 'board',
    tableId,
    name: '書',
    field_layout: [entry('title'), entry('content')],
  });

  const draw = (device: Device = lin, options: Partial<DrawRowBodyOptions> = {}) =>
    drawRowBody(setting, device, { tableId, viewId, rowId, ...options });
  return {
    ...setting,
    lin,
    site,
    rowId,
    noteId: fieldIds.備註!,
    draw,
    drawNew: (options: Partial<DrawRowBodyOptions> = {}) => draw(lin, { rowId: undefined, ...options }),
    async open(...given: Parameters<typeof draw>) {
      const box = await draw(...given);
      await box.loaded();
      return box;
    },
    openAs: (as: string) => openDevice({ site, as }),
    lines: (id = rowId) => customData.lines(id),
    copyText: async (id = rowId) => (await site.tables.rowCachedCopies.get(id))?.content ?? '',
    count: async (endpoint: { method: string; path: string }) => (await site.askedFor(endpoint)).length,
  };
}

describe('two people in one row', () => {
  test('both write, and both end with the same body', async () => {
    const { draw, open, openAs, copyText, lines } = await openTable();
    const [mine, theirs] = [await open(), await open(await openAs('chen'))];
    await expect.poll(() => mine.body().others).toHaveLength(1);

    theirs.editor().view.focus();
    await userEvent.keyboard('abc');
    await expect.poll(mine.lines).toEqual(['abc']);
    mine.write('，好');
    await expect.poll(theirs.lines).toEqual(['abc，好']);
    await expect.poll(copyText).toContain('abc，好');
    expect(await lines()).toEqual(['abc，好']);
    await expect.poll(mine.hint).toBe('saved');

    await mine.takeAway();
    await expect.poll(() => theirs.body().others).toEqual([]);
    const again = await draw();
    await expect.poll(again.lines).toEqual(['abc，好']);
  });

  test('a row that a workflow made shows its body once, and a reader sends nothing', async () => {
    const { site, lin, open, draw, openAs, lines, count } = await openTable({ content: bodyOf('一', '二') });
    const chen = await openAs('chen');
    const reader = await open(await openAs('wu'));
    expect([reader.lines(), reader.editor().isEditable]).toEqual([['一', '二'], false]);
    await reader.modal.saves.flushEverything();
    expect([await count(sendUpdate), await count(rowEndpoints.update)]).toEqual([0, 0]);

    const reads = await site.hold(readUpdates, { at: 'response', times: 2 });
    const [mine, theirs] = [await draw(lin), await draw(chen)];
    await reads.release();
    await Promise.all([mine.loaded(), theirs.loaded()]);
    mine.write('。');
    await expect.poll(theirs.lines).toEqual(['一', '二。']);
    await expect.poll(reader.lines).toEqual(['一', '二。']);
    expect([await lines(), await count(claimSeed)]).toEqual([['一', '二。'], 0]);
  });
});

describe('a new row', () => {
  test('is made once for its title, its value, its words and a pasted picture', async () => {
    const { site, drawNew, noteId, copyText, lines, count } = await openTable();
    const box = await drawNew();
    const created = await site.hold(rowEndpoints.create);
    box.modal.saves.title.type('燈塔');
    box.modal.fields.change(noteId, '值');
    box.editor().view.focus();
    await userEvent.keyboard('abc');
    pasteInto(box.editor(), { files: [await pictureFile('a.png')] });
    await created.arrived();
    await userEvent.keyboard('def');
    await created.release();

    await expect.poll(box.hint).toBe('saved');
    const id = box.modal.birth.rowId()!;
    await expect.poll(() => copyText(id)).toContain('image');
    await expect.poll(() => copyText(id)).toContain('abcdef');
    expect(await lines(id)).toContain('abcdef');
    expect(await site.tables.customRows.get(id)).toMatchObject({
      title: '燈塔',
      values: { [noteId]: ['值'] },
    });
    expect([await count(rowEndpoints.create), document.activeElement]).toEqual([1, box.editor().view.dom]);
  });

  test('with nothing but its Default Value is not made, and keeps it once it is', async () => {
    const { drawNew, lines, copyText, count } = await openTable({ defaultBody: '甲\n乙' });
    const left = await drawNew();
    await expect.poll(left.lines).toEqual(['甲', '乙']);
    await left.modal.close.requestClose();
    expect(left.page.closes).toBe(1);
    await left.takeAway();
    expect(await count(rowEndpoints.create)).toBe(0);

    const box = await drawNew();
    await expect.poll(box.lines).toEqual(['甲', '乙']);
    box.modal.saves.title.type('燈塔');
    await box.modal.close.requestClose();
    expect([box.page.closes, await count(rowEndpoints.create)]).toEqual([1, 1]);
    const id = box.modal.birth.rowId()!;
    expect([await lines(id), await copyText(id)]).toEqual([['甲', '乙'], expect.stringContaining('乙')]);
  });
});
