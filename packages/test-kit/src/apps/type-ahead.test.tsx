import DocumentApp from '@velmora/app-document/document-app';
import { editorLoader } from '@velmora/app-shared/editor/editor-loader';
import { pageEndpoints } from '@velmora/core/document/page-endpoints';
import type { Endpoint } from '@velmora/core/http/endpoint';
import { beforeAll, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { compose, endComposing } from '../input-method';
import { openApp, type OpenAppOptions } from './open-app';

// The program loads these when it is idle.
beforeAll(() => Promise.all([editorLoader.load(), import('@velmora/app-document/page/page-editor')]));

const MEMO = 'memo at 3 report 12';

type Opened = Awaited<ReturnType<typeof openApp>>;

interface Place extends Pick<OpenAppOptions, 'app' | 'at' | 'seed' | 'memory'> {
  press(opened: Opened): Promise<unknown>;
  /** The request that creates what the press opens. */
  creates: Endpoint;
  /** The words that the site has stored in new things. */
  stored(site: Opened['site']): Promise<(string | null | undefined)[]>;
}

const pressButton = (name: string) => () => page.getByRole('button', { name, exact: true }).first().click();

const documents = {
  app: DocumentApp,
  at: '/document',
  seed: ['document'],
  memory: { 'document:ulin:privateCollapsed': '0' },
  creates: pageEndpoints.create,
  stored: async (site) => {
    const rows = await site.tables.document_pages.all();
    return rows.filter(({ title }) => title === '' || title?.includes('memo')).map(({ title }) => title);
  },
} satisfies Partial<Place>;

/** What a press opens to write in stands there at once, with the focus in its first box. */
const PLACES: Record<string, Place> = {
  新增文件: { ...documents, press: pressButton('新增文件') },
  新增私人頁面: { ...documents, press: pressButton('新增私人頁面') },
  在專案新增頁面: { ...documents, press: pressButton('在「中庭改造」新增頁面') },
  'Add child page': { ...documents, press: pressButton('Add child page') },
};

test.each(Object.keys(PLACES))(
  '%s: what is typed right after the press is in the new thing',
  async (name) => {
    const { press, creates, stored, ...options } = PLACES[name]!;
    const opened = await openApp(options);
    const { site } = opened;
    await expect.element(page.getByRole('button', { name: '新增文件' })).toBeVisible();
    const held = await site.hold(creates);
    await press(opened);
    await userEvent.keyboard(MEMO);
    const box = document.activeElement as HTMLInputElement;
    expect(box.value).toBe(MEMO);

    // The answer arrives while a word is being composed.
    await compose('記');
    await held.release();
    await expect.poll(() => stored(site)).toHaveLength(1);
    await compose('記錄');
    await endComposing('記錄');
    expect(document.activeElement).toBe(box);
    expect(box.value).toBe(`${MEMO}記錄`);
    await expect.poll(() => stored(site)).toEqual([`${MEMO}記錄`]);
    expect(await site.askedFor(creates)).toHaveLength(1);
  },
);
